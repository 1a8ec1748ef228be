/*
 * Opens an input port and hands its short messages to the listener on the driver's thread. Open
 * has to succeed before Start and Stop have any effect, and Start sets the moment from which the
 * internal stamps count. That moment and the choice of clock are atomic because the driver's
 * thread reads them.
 */
#include "midi/system/windows_midi_in_device.h"

#include "midi/system/midi_exceptions.h"
#include "platform/time.h"

#include <iterator>

namespace {

void Check(UINT result) {
    if (result == MMSYSERR_NOERROR) return;
    WCHAR text[512] = {};
    midiInGetErrorText(result, text, std::size(text));
    throw MIDIException(String(text));
}

} // namespace

WindowsMIDIInDevice::~WindowsMIDIInDevice() {
    if (handle_) midiInClose(handle_);
}

unsigned WindowsMIDIInDevice::Open() {
    // The driver keeps this pointer for its callback, so the object must stay where it is while
    // the port is open.
    return midiInOpen(&handle_, deviceIndex_, reinterpret_cast<DWORD_PTR>(&OnDriverMessage),
                      reinterpret_cast<DWORD_PTR>(this), CALLBACK_FUNCTION);
}

uint32_t WindowsMIDIInDevice::Start() {
    if (!handle_) return 0;
    // Set before the port starts, as the first message may come in before midiInStart returns.
    startTime_ = timeGetTime();
    Check(midiInStart(handle_));
    return startTime_;
}

void WindowsMIDIInDevice::Stop() {
    if (handle_) Check(midiInStop(handle_));
}

void WindowsMIDIInDevice::OnDriverMessage(HMIDIIN, UINT kind, DWORD_PTR instance, DWORD_PTR message,
                                          DWORD_PTR time) {
    constexpr int kClock = 0xf8, kActiveSensing = 0xfe;
    // The lowest byte is the status: 0x403C90 has 0x90, a note on, and gets through.
    const int status = message & 0xff;
    if (kind != MIM_DATA || message == 0 || status == kClock || status == kActiveSensing) return;
    auto& device = *reinterpret_cast<WindowsMIDIInDevice*>(instance);
    // Unsigned subtraction stays right when the system's clock wraps round to 0 after the start.
    const uint32_t stamp =
        hasInternalTimeStamps_ ? timeGetTime() - device.startTime_ : static_cast<uint32_t>(time);
    device.listener_.OnMIDIIn(device, static_cast<ShortMessage>(message), stamp);
}
