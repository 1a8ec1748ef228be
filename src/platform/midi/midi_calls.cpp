/*
 * Turns the plain MIDI calls into work on MidiInput, MidiOutput and the ports behind MidiPorts.
 * Device numbers are places in the lists that midiInGetNumDevs and midiOutGetNumDevs stored last,
 * so a count has to come before names are asked for or ports opened; until then only the
 * synthesiser is there. A handle is a pointer that lives from its open call to its close call, and
 * a null one is answered with MMSYSERR_INVALHANDLE.
 */
#include "platform/midi.h"

#include "platform/midi/midi_input.h"
#include "platform/midi/midi_output.h"
#include "platform/midi/midi_ports.h"
#include "platform/midi/synthesiser_sender.h"

#include <algorithm>
#include <string_view>

using namespace platform;

namespace {

struct ErrorText {
    UINT error;
    std::u16string_view text;
};

constexpr ErrorText kErrorTexts[] = {
    {MMSYSERR_NOERROR, u"There is no error."},
    {MMSYSERR_BADDEVICEID, u"There is no such MIDI device."},
    {MMSYSERR_ALLOCATED, u"The MIDI device is in use by another program."},
    {MMSYSERR_INVALHANDLE, u"The MIDI device is not open, or has been taken away."},
    {MMSYSERR_NOMEM, u"The MIDI device takes no more messages at the moment."},
    {MIDIERR_UNPREPARED, u"The MIDI message was not prepared."},
    {MIDIERR_STILLPLAYING, u"The MIDI message is still being sent."},
};

UINT CopyErrorText(UINT error, WCHAR* text, UINT capacity) {
    const auto* found = std::ranges::find(kErrorTexts, error, &ErrorText::error);
    // Without room for the final 0 nothing is written; `capacity - 1` would wrap round to a huge
    // number.
    if (found == std::end(kErrorTexts) || capacity == 0) return MMSYSERR_BADDEVICEID;
    // `copy` answers how many characters it took, so the 0 lands right behind them: a capacity of
    // 6 gives "There" and the 0.
    text[found->text.copy(text, capacity - 1)] = 0;
    return MMSYSERR_NOERROR;
}

constexpr std::u16string_view kSynthesiserName = u"Vellomar Synthesiser";
constexpr UINT kSynthesiser = 0; // the first output

// The ports as they were counted last.
struct Numbering {
    std::vector<MidiPorts::Port> outputs, inputs;
};
Numbering& Ports() {
    static auto* const ports = new Numbering;
    return *ports;
}

// Keeps at most 31 characters, so that the 0 fits.
void SetName(WCHAR (&name)[32], std::u16string_view text) {
    name[text.copy(name, std::size(name) - 1)] = 0;
}

} // namespace

void midiSetChangeProc(MIDICHANGEPROC changed, void* context) {
    // Null has to become an empty function: a lambda around it would count as a listener and be
    // called.
    MidiPorts::Get().SetChangeListener(changed ? [=] { changed(context); }
                                               : std::function<void()>());
}

bool midiIsOfProgram(const WCHAR* name) {
    // Callers know a port by the name they were given, so each name is cut to 31 characters here
    // too before it is compared. The lists of the last count are searched.
    const auto isMeant = [&](const std::vector<MidiPorts::Port>& ports) {
        const std::vector<std::u16string> names = GetPortNames(ports);
        for (size_t i = 0; i < ports.size(); ++i) {
            WCHAR listed[32];
            SetName(listed, names[i]);
            if (ports[i].isOfProgram && std::u16string_view(listed) == name) return true;
        }
        return false;
    };
    return isMeant(Ports().inputs) || isMeant(Ports().outputs);
}

UINT midiInGetNumDevs() {
    Ports().inputs = MidiPorts::Get().ListInputs();
    return static_cast<UINT>(Ports().inputs.size());
}

UINT midiInGetDevCaps(UINT_PTR device, MIDIINCAPS* capabilities, UINT) {
    const std::vector<std::u16string> names = GetPortNames(Ports().inputs);
    if (device >= names.size()) return MMSYSERR_BADDEVICEID;
    *capabilities = {};
    SetName(capabilities->szPname, names[device]);
    return MMSYSERR_NOERROR;
}

UINT midiInGetErrorText(UINT error, WCHAR* text, UINT capacity) {
    return CopyErrorText(error, text, capacity);
}

UINT midiInOpen(HMIDIIN* input, UINT device, DWORD_PTR callback, DWORD_PTR instance, DWORD) {
    *input = nullptr;
    if (device >= Ports().inputs.size()) return MMSYSERR_BADDEVICEID;
    auto opened = std::make_unique<MidiInput>(reinterpret_cast<MIDIINPROC>(callback), instance);
    UINT error = MMSYSERR_NOERROR;
    // Holds a bare pointer, which works because the input owns the listener and ends it before it
    // is deleted.
    const auto receive = [to = opened.get()](uint32_t message, std::optional<uint32_t> time) {
        to->Receive(message, time);
    };
    // If this fails, the new input is deleted on return, the handle stays null and `error` has the
    // reason.
    opened->listener = MidiPorts::Get().OpenInput(Ports().inputs[device], receive, error);
    if (opened->listener) *input = opened.release();
    return error;
}

UINT midiInClose(HMIDIIN input) {
    if (!input) return MMSYSERR_INVALHANDLE;
    // Has to happen before the delete: `listener` is the first member and would be destroyed last,
    // after the mutex that Receive locks.
    input->listener = nullptr; // waits for a message that is being received
    delete input;
    return MMSYSERR_NOERROR;
}

UINT midiInStart(HMIDIIN input) {
    if (!input) return MMSYSERR_INVALHANDLE;
    input->Start();
    return MMSYSERR_NOERROR;
}

UINT midiInStop(HMIDIIN input) {
    if (!input) return MMSYSERR_INVALHANDLE;
    input->Stop();
    return MMSYSERR_NOERROR;
}

UINT midiOutGetNumDevs() {
    Ports().outputs = MidiPorts::Get().ListOutputs();
    // One more for the synthesiser: three ports make four outputs, 0 to 3.
    return static_cast<UINT>(Ports().outputs.size()) + 1;
}

UINT midiOutGetDevCaps(UINT_PTR device, MIDIOUTCAPS* capabilities, UINT) {
    const std::vector<std::u16string> names = GetPortNames(Ports().outputs);
    // The last number equals the size, as the ports begin at 1: with three ports, 3 is valid and
    // reads `names[2]`.
    if (device > names.size()) return MMSYSERR_BADDEVICEID;
    *capabilities = {};
    SetName(capabilities->szPname, device == kSynthesiser ? kSynthesiserName : names[device - 1]);
    return MMSYSERR_NOERROR;
}

UINT midiOutGetErrorText(UINT error, WCHAR* text, UINT capacity) {
    return CopyErrorText(error, text, capacity);
}

UINT midiOutOpen(HMIDIOUT* output, UINT device, DWORD_PTR callback, DWORD_PTR instance, DWORD) {
    *output = nullptr;
    if (device > Ports().outputs.size()) return MMSYSERR_BADDEVICEID;
    UINT error = MMSYSERR_NOERROR;
    std::unique_ptr<MidiSender> sender;
    if (device == kSynthesiser)
        sender = std::make_unique<SynthesiserSender>();
    else
        sender = MidiPorts::Get().OpenOutput(Ports().outputs[device - 1], error);
    if (sender)
        *output = new MidiOutput(device, std::move(sender), reinterpret_cast<MIDIOUTPROC>(callback),
                                 instance);
    return error;
}

UINT midiOutClose(HMIDIOUT output) {
    if (!output) return MMSYSERR_INVALHANDLE;
    // Blocks until the queue has left: 6250 bytes still waiting take about two seconds.
    delete output;
    return MMSYSERR_NOERROR;
}

UINT midiOutShortMsg(HMIDIOUT output, DWORD message) {
    return output ? output->Send(message) : MMSYSERR_INVALHANDLE;
}

UINT midiOutLongMsg(HMIDIOUT output, MIDIHDR* header, UINT) {
    return output ? output->Send(*header) : MMSYSERR_INVALHANDLE;
}

UINT midiOutPrepareHeader(HMIDIOUT output, MIDIHDR* header, UINT) {
    if (!output) return MMSYSERR_INVALHANDLE;
    // Sets all flags anew, so MHDR_DONE from an earlier sending is gone.
    header->dwFlags = MHDR_PREPARED;
    return MMSYSERR_NOERROR;
}

UINT midiOutUnprepareHeader(HMIDIOUT output, MIDIHDR* header, UINT) {
    if (!output) return MMSYSERR_INVALHANDLE;
    // The sending thread still reads the header and its data, so the owner must keep both until
    // MOM_DONE.
    if (header->dwFlags & MHDR_INQUEUE) return MIDIERR_STILLPLAYING;
    header->dwFlags &= ~MHDR_PREPARED;
    return MMSYSERR_NOERROR;
}
