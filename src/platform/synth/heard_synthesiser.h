#pragma once

#include "platform/synth/synthesiser.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace platform {

// The program's own synthesiser, which plays on the sound card. Whatever it is told is heard a
// fixed time later, to a 64th of a buffer, and not when the card happens to ask for more. The card
// is in use only while there is something to hear; without one it plays in silence.
class HeardSynthesiser {
public:
    static HeardSynthesiser& Get();

    // Its sounds are loaded anew when they are others; what plays meanwhile is cut off.
    void SetSettings(const SynthesiserSettings& settings);
    void Load(); // its sounds, before the first message

    using Work = std::function<void(Synthesiser&)>;
    void Do(Work work);
    void Send(uint32_t message, int firstChannel = 0);
    void SelectSound(int channel, int bank, int program);

    // Known once its sounds are loaded: the font that was chosen is none, and others play.
    bool LacksChosenFont();
    bool LacksSounds(); // the same: there are none at all

    int GetSampleRate();
    int GetLatency(); // ms from a message to its sound

    // Gets all that is heard, silence too, on the thread that renders it. Null ends that.
    using Listener = std::function<void(const int16_t* frames, int count)>;
    void SetListener(Listener listener);

private:
    using Clock = std::chrono::steady_clock;
    struct Event {
        Clock::time_point time;
        Work work;
    };

    HeardSynthesiser() = default;
    void WakeThread(); // with the lock held
    void Run();
    void WaitForEvents();
    void Play();
    unsigned OpenCard();
    void PlayInSilence(std::unique_lock<std::mutex>& lock);
    void Render(int16_t* frames, int count);
    Clock::time_point MoveWindow(int count);
    void StopWhenSilent(int count);

    std::mutex mutex_; // of the members up to the empty line
    std::condition_variable changed_;
    std::deque<Event> events_;
    SynthesiserSettings settings_;
    bool hasThread_ = false;
    bool isPlaying_ = false;
    bool lacksChosenFont_ = false;
    bool lacksSounds_ = false;

    std::mutex listenerMutex_;
    Listener listener_;

    std::unique_ptr<Synthesiser> synthesiser_; // one thread at a time has it
    SynthesiserSettings loadedSettings_;
    Clock::time_point windowEnd_; // events before it have been played
    int silentFrames_ = 0;
};

} // namespace platform
