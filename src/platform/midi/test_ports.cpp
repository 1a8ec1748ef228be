/*
 * Plays the part of MIDI hardware, with one keyboard and one module whose state lives in a single
 * shared object. Messages given to Play reach the receivers of all open keyboards on the caller's
 * thread, and Record builds the log that TakeSent empties. Separate locks guard the keyboards, the
 * change listener and the module's state.
 */
#include "platform/midi/test_ports.h"

#include "platform/time.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <utility>

namespace platform {

// Holds no state and asks the shared object at each send, so plugging and breaking also act on
// modules that are already open.
class TestPorts::Module : public MidiSender {
public:
    UINT Send(const uint8_t*, size_t) override {
        const std::lock_guard lock(Get().mutex_);
        if (Get().isBroken_) return MMSYSERR_NOMEM;
        return Get().isPlugged_ ? MMSYSERR_NOERROR : MMSYSERR_INVALHANDLE;
    }
};

// Registered by address for as long as it lives. The destructor waits for a running Play, so a
// receiver must not open or close keyboards itself: Play holds the same lock.
class TestPorts::Keyboard : public MidiListener {
public:
    explicit Keyboard(Receiver receiver) : receiver_(std::move(receiver)) {
        const std::lock_guard lock(Get().keyboardMutex_);
        Get().keyboards_.push_back(this);
    }
    ~Keyboard() override {
        const std::lock_guard lock(Get().keyboardMutex_);
        std::erase(Get().keyboards_, this);
    }
    void Receive(uint32_t message, std::optional<uint32_t> time) { receiver_(message, time); }

private:
    Receiver receiver_;
};

bool TestPorts::AreWanted() {
    const char* wanted = std::getenv("VELLOMAR_MIDI");
    return wanted && std::string_view(wanted) == "test";
}

TestPorts& TestPorts::Get() {
    // Never deleted, so it is still there for whatever uses it while the program exits.
    static auto* const ports = new TestPorts;
    return *ports;
}

void TestPorts::Play(uint32_t message, std::optional<uint32_t> time) {
    const std::lock_guard lock(keyboardMutex_);
    for (Keyboard* keyboard : keyboards_)
        keyboard->Receive(message, time);
}

void TestPorts::SetPlugged(bool isPlugged) {
    {
        // Released before the listener runs, which may then list or open ports without blocking on
        // this lock.
        const std::lock_guard lock(mutex_);
        isPlugged_ = isPlugged;
        isBroken_ = false;
    }
    const std::lock_guard lock(changeMutex_);
    if (changed_) changed_();
}

void TestPorts::Break() {
    const std::lock_guard lock(mutex_);
    isBroken_ = true;
}

void TestPorts::SetChangeListener(ChangeListener listener) {
    // Waits for a call in progress, so the old listener no longer runs once this returns.
    const std::lock_guard lock(changeMutex_);
    changed_ = std::move(listener);
}

std::string TestPorts::TakeSent() {
    const std::lock_guard lock(mutex_);
    return std::exchange(sent_, {});
}

void TestPorts::Record(UINT output, const uint8_t* bytes, size_t size) {
    const std::lock_guard lock(mutex_);
    sent_ += std::to_string(timeGetTime()) + ' ' + std::to_string(output);
    for (size_t i = 0; i < size; ++i) {
        // Room for a space, two digits and the ending zero.
        char text[4];
        std::snprintf(text, sizeof text, " %02X", bytes[i]);
        sent_ += text;
    }
    sent_ += '\n';
}

std::vector<MidiPorts::Port> TestPorts::ListOutputs() {
    const std::lock_guard lock(mutex_);
    if (!isPlugged_) return {};
    return {{"Test", "Test Module"}};
}

std::vector<MidiPorts::Port> TestPorts::ListInputs() {
    return {{"Test", "Test Keyboard"}};
}

std::unique_ptr<MidiSender> TestPorts::OpenOutput(const Port&, UINT& error) {
    const std::lock_guard lock(mutex_);
    error = isPlugged_ ? MMSYSERR_NOERROR : MMSYSERR_BADDEVICEID;
    return isPlugged_ ? std::make_unique<Module>() : nullptr;
}

std::unique_ptr<MidiListener> TestPorts::OpenInput(const Port&, Receiver receiver, UINT& error) {
    error = MMSYSERR_NOERROR;
    return std::make_unique<Keyboard>(std::move(receiver));
}

} // namespace platform
