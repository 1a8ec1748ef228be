/*
 * Sends short messages at once while nothing waits; otherwise they queue behind the long ones,
 * which a thread sends in parts. `mutex_` guards the queue but is free while a long message
 * leaves, so that callers can go on adding to it. Closing lets the thread empty the queue first.
 */
#include "platform/midi/midi_output.h"

#include "platform/midi/test_ports.h"

#include <algorithm>

using namespace platform;

namespace {

constexpr size_t kPartSize = 256;
// A full part of 256 bytes thus takes 81.92 ms.
constexpr auto kTimePerByte = std::chrono::microseconds(320); // 3125 bytes a second

size_t MessageSize(uint8_t status) {
    constexpr uint8_t kSystemSizes[] = {1, 2, 3, 2};
    // 0xf2 has 2 in its low bits and so 3 bytes; from 0xf4 on the status stands alone.
    if (status >= 0xf0) return status < 0xf4 ? kSystemSizes[status & 3] : 1;
    const bool hasOneDataByte = (status & 0xe0) == 0xc0; // program change, channel pressure
    return hasOneDataByte ? 2 : 3;
}

} // namespace

MidiOutput::MidiOutput(UINT number, std::unique_ptr<MidiSender> sender, MIDIOUTPROC callback,
                       DWORD_PTR instance)
    : number_(number), sender_(std::move(sender)), callback_(callback), instance_(instance) {}

MidiOutput::~MidiOutput() {
    {
        const std::lock_guard lock(mutex_);
        isClosing_ = true;
        changed_.notify_all();
    }
    // Without a long message there was never a thread, and nothing can be waiting.
    if (thread_.joinable()) thread_.join();
}

UINT MidiOutput::Send(uint32_t message) {
    const std::lock_guard lock(mutex_);
    if (waiting_.empty()) return SendNow(message);
    waiting_.push_back({message});
    return MMSYSERR_NOERROR;
}

UINT MidiOutput::Send(MIDIHDR& message) {
    if (!(message.dwFlags & MHDR_PREPARED)) return MIDIERR_UNPREPARED;
    const std::lock_guard lock(mutex_);
    message.dwFlags = MHDR_PREPARED | MHDR_INQUEUE;
    waiting_.push_back({0, &message});
    if (!thread_.joinable()) thread_ = std::thread([this] { Run(); });
    changed_.notify_all();
    return MMSYSERR_NOERROR;
}

void MidiOutput::Run() {
    std::unique_lock lock(mutex_);
    for (;;) {
        changed_.wait(lock, [this] { return isClosing_ || !waiting_.empty(); });
        // Closing ends the loop only here, once the queue is empty.
        if (waiting_.empty()) return;
        const Waiting next = waiting_.front();
        if (next.header) {
            lock.unlock();
            SendParts(*next.header);
            lock.lock();
        } else {
            SendNow(next.message);
        }
        // Removed only after sending: until then the queue isn't empty, and a short message sent
        // meanwhile lines up instead of landing inside the long one.
        waiting_.pop_front();
    }
}

UINT MidiOutput::SendNow(const uint8_t* bytes, size_t size) {
    if (TestPorts::AreWanted()) TestPorts::Get().Record(number_, bytes, size);
    return sender_->Send(bytes, size);
}

UINT MidiOutput::SendNow(uint32_t message) {
    const uint8_t bytes[] = {static_cast<uint8_t>(message), static_cast<uint8_t>(message >> 8),
                             static_cast<uint8_t>(message >> 16)};
    return SendNow(bytes, MessageSize(bytes[0]));
}

// The device may go meanwhile; the message comes back to its owner all the same.
void MidiOutput::SendParts(MIDIHDR& message) {
    const auto* const bytes = reinterpret_cast<const uint8_t*>(message.lpData);
    const size_t size = std::min(message.dwBytesRecorded, message.dwBufferLength);
    for (size_t sent = 0; sent < size;) {
        const size_t part = std::min(kPartSize, size - sent);
        std::this_thread::sleep_until(cableIsFree_);
        if (SendNow(bytes + sent, part) != MMSYSERR_NOERROR) break;
        // The next part, even of another message, waits until a cable would have carried this one.
        cableIsFree_ = std::chrono::steady_clock::now() + part * kTimePerByte;
        sent += part;
    }
    // Set before the callback, in which the owner may already unprepare or free the header; it
    // isn't touched afterwards.
    message.dwFlags = MHDR_PREPARED | MHDR_DONE;
    if (callback_) callback_(this, MOM_DONE, instance_, reinterpret_cast<DWORD_PTR>(&message), 0);
}
