/*
 * Reaches the ports of other programs and of devices as one client of the ALSA sequencer. Each
 * open output or input has a port of its own, connected to the other side, and its Sender or
 * Listener deletes that port again. Outgoing bytes become events that are written directly.
 * Incoming events are read by a single detached thread, which finds the receiver by the port they
 * were addressed to. `receiverMutex_` is held while a receiver or the change listener runs, so
 * that removing one from another thread waits for it. Without a sequencer the lists stay empty,
 * and there is nothing to open.
 */
#include "platform/midi/sequencer_ports.h"

#include "platform/sound/audio.h"

#include <alsa/asoundlib.h>
#include <poll.h>

#include <cerrno>

namespace platform {
namespace {

// Both are needed: the port can be written to, and others may subscribe it. The program's own
// inputs are made with the same set.
constexpr unsigned kTakesMessages = SND_SEQ_PORT_CAP_WRITE | SND_SEQ_PORT_CAP_SUBS_WRITE;
constexpr unsigned kGivesMessages = SND_SEQ_PORT_CAP_READ | SND_SEQ_PORT_CAP_SUBS_READ;
constexpr unsigned kPortType = SND_SEQ_PORT_TYPE_MIDI_GENERIC | SND_SEQ_PORT_TYPE_APPLICATION;
constexpr uint8_t kSystemExclusive = 0xf0;
constexpr uint8_t kEndOfExclusive = 0xf7;
constexpr size_t kLongestMessage = 16; // of those that are not system exclusive

// Between the bytes of a message and the sequencer's events.
class Converter {
public:
    Converter() {
        snd_midi_event_new(kLongestMessage, &converter_);
        // Otherwise decoding leaves out a status equal to the one before, and a data byte would
        // stand in its place.
        snd_midi_event_no_status(converter_, 1); // every message has its status byte
    }
    ~Converter() { snd_midi_event_free(converter_); }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;

    bool Encode(const uint8_t* bytes, size_t size, snd_seq_event_t& event) {
        // Forgets what an unfinished message left behind.
        snd_midi_event_reset_encode(converter_);
        // Bytes may be taken without completing a message; the type is then still NONE.
        return snd_midi_event_encode(converter_, bytes, static_cast<long>(size), &event) > 0 &&
               event.type != SND_SEQ_EVENT_NONE;
    }
    uint32_t Decode(const snd_seq_event_t& event) { // 0: no short message
        uint8_t bytes[kLongestMessage] = {};
        if (event.type == SND_SEQ_EVENT_SYSEX) return 0;
        if (snd_midi_event_decode(converter_, bytes, sizeof bytes, &event) <= 0) return 0;
        // Data bytes that are missing stay 0: 90 3c 40 becomes 0x403c90. A status is at least
        // 0x80, so no real message is 0.
        return bytes[0] | bytes[1] << 8 | bytes[2] << 16;
    }

private:
    snd_midi_event_t* converter_ = nullptr;
};

UINT OpenError(int error) {
    return error == -EBUSY ? MMSYSERR_ALLOCATED : MMSYSERR_BADDEVICEID;
}

} // namespace

class SequencerPorts::Sender : public MidiSender {
public:
    Sender(SequencerPorts& ports, int ownPort, const Port& port)
        : ports_(ports), ownPort_(ownPort), port_(port) {}
    // Deleting the port also ends its connection.
    ~Sender() override { snd_seq_delete_simple_port(ports_.sequencer_, ownPort_); }

    UINT Send(const uint8_t* bytes, size_t size) override {
        return ports_.Send(ownPort_, port_, bytes, size);
    }

private:
    SequencerPorts& ports_;
    int ownPort_;
    Port port_;
};

class SequencerPorts::Listener : public MidiListener {
public:
    Listener(SequencerPorts& ports, int ownPort) : ports_(ports), ownPort_(ownPort) {}
    ~Listener() override {
        // The port goes first, so that nothing new arrives. The lock then waits for a receiver
        // that is running, and events already read find no receiver any more.
        snd_seq_delete_simple_port(ports_.sequencer_, ownPort_);
        const std::lock_guard lock(ports_.receiverMutex_);
        ports_.receivers_.erase(ownPort_);
    }

private:
    SequencerPorts& ports_;
    int ownPort_;
};

SequencerPorts::SequencerPorts() {
    MuteSoundLibrary();
    // Without blocking, reading answers -EAGAIN when nothing is there, and sending does so when
    // the sequencer has no room.
    if (snd_seq_open(&sequencer_, "default", SND_SEQ_OPEN_DUPLEX, SND_SEQ_NONBLOCK) < 0)
        sequencer_ = nullptr;
    else
        snd_seq_set_client_name(sequencer_, "Vellomar");
}

std::vector<MidiPorts::Port> SequencerPorts::ListOutputs() {
    return List(kTakesMessages);
}

std::vector<MidiPorts::Port> SequencerPorts::ListInputs() {
    return List(kGivesMessages);
}

std::vector<MidiPorts::Port> SequencerPorts::List(unsigned capabilities) const {
    std::vector<Port> ports;
    if (!sequencer_) return ports;
    snd_seq_client_info_t* client = nullptr;
    snd_seq_port_info_t* port = nullptr;
    // Both live on this function's stack and need no freeing.
    snd_seq_client_info_alloca(&client);
    snd_seq_port_info_alloca(&port);
    // The query looks for the next higher number, so -1 starts it at the first client; the same
    // goes for ports below.
    snd_seq_client_info_set_client(client, -1);
    while (snd_seq_query_next_client(sequencer_, client) >= 0) {
        const int number = snd_seq_client_info_get_client(client);
        // The sequencer's own timer and announcements are no instruments, and neither are we.
        if (number == SND_SEQ_CLIENT_SYSTEM || number == snd_seq_client_id(sequencer_)) continue;
        // Devices belong to clients in the kernel.
        const bool isOfProgram = snd_seq_client_info_get_type(client) == SND_SEQ_USER_CLIENT;
        snd_seq_port_info_set_client(port, number);
        snd_seq_port_info_set_port(port, -1);
        while (snd_seq_query_next_port(sequencer_, port) >= 0) {
            const unsigned offered = snd_seq_port_info_get_capability(port);
            // One matching bit isn't enough: a port that can be written to but not subscribed is
            // left out.
            if ((offered & capabilities) != capabilities || offered & SND_SEQ_PORT_CAP_NO_EXPORT)
                continue;
            ports.push_back({snd_seq_client_info_get_name(client), snd_seq_port_info_get_name(port),
                             number, snd_seq_port_info_get_port(port), isOfProgram});
        }
    }
    return ports;
}

std::unique_ptr<MidiSender> SequencerPorts::OpenOutput(const Port& port, UINT& error) {
    // Our port is the one that is read from, hence the opposite capabilities of the port it
    // connects to.
    const int ownPort = snd_seq_create_simple_port(sequencer_, "Output", kGivesMessages, kPortType);
    int result = ownPort;
    if (ownPort >= 0)
        result = snd_seq_connect_to(sequencer_, ownPort, port.clientNumber, port.number);
    error = result < 0 ? OpenError(result) : MMSYSERR_NOERROR;
    if (result >= 0) return std::make_unique<Sender>(*this, ownPort, port);
    // The port was made but not connected, and no Sender will delete it.
    if (ownPort >= 0) snd_seq_delete_simple_port(sequencer_, ownPort);
    return nullptr;
}

// Each message is addressed to its port, so that we hear when that has gone. Subscribers that
// nobody listens to would take it in silence.
UINT SequencerPorts::Send(int ownPort, const Port& port, const uint8_t* bytes, size_t size) {
    // One for each thread, as encoding changes its state and happens before the lock is taken.
    thread_local Converter converter;
    snd_seq_event_t event;
    snd_seq_ev_clear(&event);
    // Later parts of a long message begin with a data byte, or with the end byte alone: 257 bytes
    // are sent as 256 and 1. They all go out as system exclusive.
    const bool isShort =
        bytes[0] >= 0x80 && bytes[0] != kSystemExclusive && bytes[0] != kEndOfExclusive;
    if (!isShort)
        snd_seq_ev_set_sysex(&event, size, const_cast<uint8_t*>(bytes));
    else if (!converter.Encode(bytes, size, event))
        return MMSYSERR_NOERROR; // an undefined message
    snd_seq_ev_set_source(&event, ownPort);
    snd_seq_ev_set_dest(&event, port.clientNumber, port.number);
    // Delivered at once, past any queue.
    snd_seq_ev_set_direct(&event);

    const std::lock_guard lock(sendMutex_);
    const int result = snd_seq_event_output_direct(sequencer_, &event);
    if (result >= 0) return MMSYSERR_NOERROR;
    // No room for now can be tried again; other errors count as the device having gone.
    return result == -EAGAIN || result == -ENOMEM ? MMSYSERR_NOMEM : MMSYSERR_INVALHANDLE;
}

std::unique_ptr<MidiListener> SequencerPorts::OpenInput(const Port& port, Receiver receiver,
                                                        UINT& error) {
    const int ownPort = snd_seq_create_simple_port(sequencer_, "Input", kTakesMessages, kPortType);
    if (ownPort < 0) return error = OpenError(ownPort), nullptr;
    {
        const std::lock_guard lock(receiverMutex_);
        // Registered before the connection is made, so that the first message already finds its
        // receiver.
        receivers_[ownPort] = std::move(receiver);
        StartReading();
    }
    // Made before connecting, so that on failure its destructor removes both port and receiver.
    // That takes the lock, which has to be free again by now.
    auto listener = std::make_unique<Listener>(*this, ownPort);
    const int result = snd_seq_connect_from(sequencer_, ownPort, port.clientNumber, port.number);
    error = result < 0 ? OpenError(result) : MMSYSERR_NOERROR;
    return result < 0 ? nullptr : std::move(listener);
}

void SequencerPorts::StartReading() {
    // Callers hold `receiverMutex_`, so two of them can't both start a thread. One serves all
    // inputs and the announcements.
    if (!isReading_) std::thread([this] { Read(); }).detach();
    isReading_ = true;
}

// The sequencer announces every port to those who subscribe to that.
void SequencerPorts::SetChangeListener(ChangeListener listener) {
    if (!sequencer_) return;
    const std::lock_guard lock(receiverMutex_);
    changed_ = std::move(listener);
    // With no listener the port stays and its announcements are ignored; the next listener uses it
    // again.
    if (!changed_ || announcements_ >= 0) return;
    constexpr unsigned kPrivate = SND_SEQ_PORT_CAP_WRITE | SND_SEQ_PORT_CAP_NO_EXPORT;
    announcements_ = snd_seq_create_simple_port(sequencer_, "Changes", kPrivate, kPortType);
    // The number stays negative, so a later call tries again.
    if (announcements_ < 0) return;
    snd_seq_connect_from(sequencer_, announcements_, SND_SEQ_CLIENT_SYSTEM,
                         SND_SEQ_PORT_SYSTEM_ANNOUNCE);
    StartReading();
}

bool SequencerPorts::TellsOfChange(const snd_seq_event_t& event) const {
    const bool isAnnouncement = event.source.client == SND_SEQ_CLIENT_SYSTEM &&
                                event.source.port == SND_SEQ_PORT_SYSTEM_ANNOUNCE;
    // Opening and closing makes and deletes ports of ours, which would otherwise be reported as
    // changes.
    const bool isOwn = event.data.addr.client == snd_seq_client_id(sequencer_);
    return isAnnouncement && !isOwn &&
           (event.type == SND_SEQ_EVENT_PORT_START || event.type == SND_SEQ_EVENT_PORT_EXIT);
}

void SequencerPorts::Read() {
    Converter converter;
    std::vector<pollfd> files(snd_seq_poll_descriptors_count(sequencer_, POLLIN));
    snd_seq_poll_descriptors(sequencer_, files.data(), files.size(), POLLIN);
    for (;;) {
        snd_seq_event_t* event = nullptr;
        const int result = snd_seq_event_input(sequencer_, &event);
        if (result == -EAGAIN) {
            // Sleeps without a limit until there is something to read.
            poll(files.data(), files.size(), -1);
            continue;
        }
        constexpr int kMessagesWereLost = -ENOSPC;
        // After an overflow the lost events are gone, but later ones can still be read.
        if (result == kMessagesWereLost || result == -EINTR) continue;
        if (result < 0) return;
        const bool isChange = TellsOfChange(*event);
        const uint32_t message = isChange ? 0 : converter.Decode(*event);
        // Taken for each event and kept during the calls, so that a Listener's destructor can't
        // return while its receiver runs.
        const std::lock_guard lock(receiverMutex_);
        if (isChange && changed_) changed_();
        const auto receiver = receivers_.find(event->dest.port);
        // No time is given, so MidiInput takes it from the clock on arrival.
        if (message && receiver != receivers_.end()) receiver->second(message, std::nullopt);
    }
}

} // namespace platform
