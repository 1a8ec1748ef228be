#include "platform/midi.h"

#include <algorithm>
#include <string_view>

namespace {

struct ErrorText {
    UINT error;
    std::u16string_view text;
};

constexpr ErrorText kErrorTexts[] = {
    {MMSYSERR_NOERROR, u"There is no error."},
    {MMSYSERR_BADDEVICEID, u"There is no such MIDI device."},
    {MMSYSERR_ALLOCATED, u"The MIDI device is in use by another program."},
    {MMSYSERR_INVALHANDLE, u"The MIDI device is not open."},
};

UINT CopyErrorText(UINT error, WCHAR* text, UINT capacity) {
    const auto* found = std::ranges::find(kErrorTexts, error, &ErrorText::error);
    if (found == std::end(kErrorTexts) || capacity == 0) return MMSYSERR_BADDEVICEID;
    text[found->text.copy(text, capacity - 1)] = 0;
    return MMSYSERR_NOERROR;
}

} // namespace

UINT midiInGetNumDevs() {
    return 0;
}

UINT midiInGetDevCaps(UINT_PTR, MIDIINCAPS*, UINT) {
    return MMSYSERR_BADDEVICEID;
}

UINT midiInGetErrorText(UINT error, WCHAR* text, UINT capacity) {
    return CopyErrorText(error, text, capacity);
}

UINT midiInOpen(HMIDIIN*, UINT, DWORD_PTR, DWORD_PTR, DWORD) {
    return MMSYSERR_BADDEVICEID;
}

UINT midiInClose(HMIDIIN) {
    return MMSYSERR_INVALHANDLE;
}

UINT midiInStart(HMIDIIN) {
    return MMSYSERR_INVALHANDLE;
}

UINT midiInStop(HMIDIIN) {
    return MMSYSERR_INVALHANDLE;
}

UINT midiOutGetNumDevs() {
    return 0;
}

UINT midiOutGetDevCaps(UINT_PTR, MIDIOUTCAPS*, UINT) {
    return MMSYSERR_BADDEVICEID;
}

UINT midiOutGetErrorText(UINT error, WCHAR* text, UINT capacity) {
    return CopyErrorText(error, text, capacity);
}

UINT midiOutOpen(HMIDIOUT*, UINT, DWORD_PTR, DWORD_PTR, DWORD) {
    return MMSYSERR_BADDEVICEID;
}

UINT midiOutClose(HMIDIOUT) {
    return MMSYSERR_INVALHANDLE;
}

UINT midiOutShortMsg(HMIDIOUT, DWORD) {
    return MMSYSERR_INVALHANDLE;
}

UINT midiOutLongMsg(HMIDIOUT, MIDIHDR*, UINT) {
    return MMSYSERR_INVALHANDLE;
}

UINT midiOutPrepareHeader(HMIDIOUT, MIDIHDR*, UINT) {
    return MMSYSERR_INVALHANDLE;
}

UINT midiOutUnprepareHeader(HMIDIOUT, MIDIHDR*, UINT) {
    return MMSYSERR_INVALHANDLE;
}
