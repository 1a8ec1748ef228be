/*
 * Sends messages to an output port of Windows. Short ones go out at once, while system exclusive
 * data is copied into a buffer that the driver keeps until it reports MOM_DONE, when the callback
 * frees it. Open has to succeed before anything is sent. Failures to send are thrown as an
 * InterruptMIDIException.
 */
#include "midi/system/windows_midi_out_device.h"

#include "midi/system/midi_exceptions.h"
#include "midi/system/open_error.h"

#include <memory>
#include <string>

namespace {

// An invalid handle is taken to mean that the device has gone; the error number is passed on for
// other failures alone.
void Check(UINT result) {
    if (result == MMSYSERR_NOERROR) return;
    const bool hasGone = result == MMSYSERR_INVALHANDLE;
    throw InterruptMIDIException(hasGone ? InterruptMIDIException::kDeviceHasGone
                                         : InterruptMIDIException::kCallFailed,
                                 hasGone ? 0 : result);
}

// A long message belongs to the driver until it says that it is done.
struct LongMessage {
    // It points into the bytes, so the two must live equally long.
    MIDIHDR header{};
    std::string bytes;
};

// Opening and closing the port are reported here too and are ignored. From a finished header,
// dwUser leads back to the LongMessage that holds it.
void OnDriverMessage(HMIDIOUT output, UINT message, DWORD_PTR, DWORD_PTR parameter, DWORD_PTR) {
    auto* const header = reinterpret_cast<MIDIHDR*>(parameter);
    if (message != MOM_DONE || !header) return;
    midiOutUnprepareHeader(output, header, sizeof *header);
    delete reinterpret_cast<LongMessage*>(header->dwUser);
}

} // namespace

WindowsMIDIOutDevice::~WindowsMIDIOutDevice() {
    if (handle_) midiOutClose(handle_); // waits for long messages
}

unsigned WindowsMIDIOutDevice::Open(String& error) {
    const UINT result = midiOutOpen(
        &handle_, deviceId_, reinterpret_cast<DWORD_PTR>(&OnDriverMessage), 0, CALLBACK_FUNCTION);
    if (result != MMSYSERR_NOERROR) error = GetOpenError(result, midiOutGetErrorText);
    return result;
}

void WindowsMIDIOutDevice::SendShortMessage(ShortMessage message) {
    Check(midiOutShortMsg(handle_, message));
}

void WindowsMIDIOutDevice::SendSysEx(std::span<const uint8_t> data, bool isPart) {
    constexpr char kStart = '\xf0';
    auto message = std::make_unique<LongMessage>();
    // A part gets no start byte: the bytes 43 12 go out as F0 43 12 when they are whole, and as 43
    // 12 when they are a part.
    if (!isPart) message->bytes = kStart;
    message->bytes.append(data.begin(), data.end());
    if (message->bytes.empty()) return;
    MIDIHDR& header = message->header;
    header.lpData = message->bytes.data();
    header.dwBufferLength = header.dwBytesRecorded = static_cast<DWORD>(message->bytes.size());
    header.dwUser = reinterpret_cast<DWORD_PTR>(message.get());
    Check(midiOutPrepareHeader(handle_, &header, sizeof header));
    Check(midiOutLongMsg(handle_, &header, sizeof header));
    // The callback may have deleted the message by now. That does no harm, since release only
    // forgets the pointer.
    message.release();
}
