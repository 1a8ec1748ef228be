/*
 * Plays a synthesiser on the sound card through SDL. Callers' work is stamped with the time and
 * queued under `mutex_`; one detached thread turns between loading sounds until there is work and
 * keeping the card open until silence or new settings. Render, on the card's thread or on that
 * one, does the queued work at its place among the frames. `synthesiser_`, `windowEnd_` and
 * `silentFrames_` have no lock: they pass to the card's thread when the card is opened and come
 * back when it is closed.
 */
#include "platform/synth/heard_synthesiser.h"

#include "platform/sound/audio.h"

#include <SDL.h>

#include <algorithm>
#include <thread>

namespace platform {
namespace {

using namespace std::chrono_literals;

constexpr int kBufferFrames = 512;
constexpr int kSilentSeconds = 10; // until the card is left alone; echoes have ended long before

} // namespace

// Never destroyed: the card's thread may ask for frames until the program has ended.
HeardSynthesiser& HeardSynthesiser::Get() {
    static auto* const synthesiser = new HeardSynthesiser;
    return *synthesiser;
}

// Until there is a thread they are only noted. Later Play ends when they differ from
// `loadedSettings_`, and WaitForEvents loads the new ones.
void HeardSynthesiser::SetSettings(const SynthesiserSettings& settings) {
    const std::lock_guard lock(mutex_);
    settings_ = settings;
    if (hasThread_) WakeThread();
}

void HeardSynthesiser::Load() {
    const std::lock_guard lock(mutex_);
    WakeThread();
}

// The lock keeps two callers from starting two threads. The thread never ends, so `hasThread_` is
// never cleared.
void HeardSynthesiser::WakeThread() {
    if (!hasThread_) std::thread([this] { Run(); }).detach();
    hasThread_ = true;
    changed_.notify_all();
}

void HeardSynthesiser::Do(Work work) {
    const std::lock_guard lock(mutex_);
    // Stamped under the lock, so the queue is in order of time; Render relies on that when it
    // looks at the front only.
    events_.push_back({Clock::now(), std::move(work)});
    if (!isPlaying_) WakeThread();
}

void HeardSynthesiser::Send(uint32_t message, int firstChannel) {
    Do([message, firstChannel](Synthesiser& synthesiser) {
        synthesiser.Send(message, firstChannel);
    });
}

void HeardSynthesiser::SelectSound(int channel, int bank, int program) {
    Do([=](Synthesiser& synthesiser) { synthesiser.SelectSound(channel, bank, program); });
}

bool HeardSynthesiser::LacksChosenFont() {
    const std::lock_guard lock(mutex_);
    return lacksChosenFont_;
}

bool HeardSynthesiser::LacksSounds() {
    const std::lock_guard lock(mutex_);
    return lacksSounds_;
}

int HeardSynthesiser::GetSampleRate() {
    const std::lock_guard lock(mutex_);
    return settings_.sampleRate;
}

// One buffer is filled while another one plays.
int HeardSynthesiser::GetLatency() {
    return 2 * kBufferFrames * 1000 / std::max(GetSampleRate(), 1);
}

void HeardSynthesiser::SetListener(Listener listener) {
    const bool isNew = listener != nullptr;
    {
        // Render calls the listener under this lock, so the old one has had its last call when
        // SetListener returns. A listener can't call SetListener itself: it would wait for its own
        // lock.
        const std::lock_guard lock(listenerMutex_);
        listener_ = std::move(listener);
    }
    if (isNew) Do([](Synthesiser&) {}); // it may stand still
}

void HeardSynthesiser::Run() {
    for (;;) {
        WaitForEvents();
        Play();
    }
}

// Loads its sounds first, and whenever others are wanted.
void HeardSynthesiser::WaitForEvents() {
    std::unique_lock lock(mutex_);
    for (;;) {
        const SynthesiserSettings wanted = settings_;
        if (!synthesiser_ || loadedSettings_ != wanted) {
            // Callers can go on queueing while the sounds load. No card is open now, so no other
            // thread uses `synthesiser_`. The loop then compares again, as the settings may have
            // changed meanwhile.
            lock.unlock();
            auto loaded = std::make_unique<Synthesiser>(wanted);
            const bool hasFont = loaded->LoadFont();
            if (synthesiser_) loaded->CopyChannels(*synthesiser_);
            synthesiser_ = std::move(loaded);
            loadedSettings_ = wanted;
            lock.lock();
            lacksChosenFont_ = !hasFont && !wanted.soundFont.empty();
            lacksSounds_ = !synthesiser_->HasFont();
            continue;
        }
        if (!events_.empty()) break;
        changed_.wait(lock);
    }
    isPlaying_ = true;
    silentFrames_ = 0;
}

// Without a sound card it looks for one from time to time: a sound server may start later.
void HeardSynthesiser::Play() {
    constexpr auto kUntilNextLook = 2s;
    std::unique_lock lock(mutex_);
    const auto isOver = [this] { return !isPlaying_ || settings_ != loadedSettings_; };
    while (!isOver()) {
        lock.unlock();
        const SDL_AudioDeviceID device = OpenCard();
        lock.lock();
        if (!device) {
            const Clock::time_point nextLook = Clock::now() + kUntilNextLook;
            while (!isOver() && Clock::now() < nextLook)
                PlayInSilence(lock);
            continue;
        }
        changed_.wait(lock, isOver);
        // Closing waits for the card's thread, which takes this lock in Render; with the lock held
        // both would wait forever.
        lock.unlock();
        SDL_CloseAudioDevice(device); // waits for the last frames
        StopAudio();
        lock.lock();
    }
    isPlaying_ = false;
}

// 0 when there is none.
unsigned HeardSynthesiser::OpenCard() {
    SDL_AudioSpec format{};
    format.freq = synthesiser_->GetSettings().sampleRate;
    format.format = AUDIO_S16SYS;
    format.channels = 2;
    format.samples = kBufferFrames;
    format.userdata = this;
    format.callback = [](void* self, Uint8* buffer, int size) {
        constexpr int kFrameSize = 2 * sizeof(int16_t);
        static_cast<HeardSynthesiser*>(self)->Render(reinterpret_cast<int16_t*>(buffer),
                                                     size / kFrameSize);
    };
    if (!StartAudio()) return 0;
    const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0);
    if (device)
        SDL_PauseAudioDevice(device, 0);
    else
        StopAudio();
    return device;
}

void HeardSynthesiser::PlayInSilence(std::unique_lock<std::mutex>& lock) {
    lock.unlock();
    int16_t frames[2 * kBufferFrames];
    Render(frames, kBufferFrames);
    std::this_thread::sleep_for(1s * kBufferFrames / synthesiser_->GetSettings().sampleRate);
    lock.lock();
}

void HeardSynthesiser::Render(int16_t* frames, int count) {
    const int rate = synthesiser_->GetSettings().sampleRate;
    const Clock::time_point start = MoveWindow(count);
    int done = 0;
    const auto renderUntil = [&](int end) {
        if (end > done) synthesiser_->Render(frames + 2 * done, end - done);
        done = std::max(done, end);
    };
    for (;;) {
        Event event;
        {
            // Held only to take an event out; its work runs without it and may call Do.
            const std::lock_guard lock(mutex_);
            if (events_.empty() || events_.front().time >= windowEnd_) break;
            event = std::move(events_.front());
            events_.pop_front();
        }
        // At 44100 Hz an event 5 ms after the start falls on frame 220: of 512 frames 220 are
        // rendered before it and 292 after. Those that came in while sounds were loading have a
        // negative offset and are done at frame 0.
        const auto offset = (event.time - start) * rate / 1s;
        renderUntil(static_cast<int>(std::clamp<int64_t>(offset, 0, count)));
        event.work(*synthesiser_);
    }
    renderUntil(count);
    {
        const std::lock_guard lock(listenerMutex_);
        if (listener_) {
            listener_(frames, count);
            silentFrames_ = 0;
        }
    }
    StopWhenSilent(count);
}

// The frames that are asked for hold what came in since the ones before. Cards ask at uneven times,
// and their clocks run a little faster or slower than ours.
HeardSynthesiser::Clock::time_point HeardSynthesiser::MoveWindow(int count) {
    constexpr auto kLongestDelay = 100ms;
    constexpr int kSlowness = 500; // buffers until a delay that isn't needed has gone
    // The cast comes before the division, which in whole seconds would give 0. At 44100 Hz 512
    // frames last 11.6 ms.
    const auto length = std::chrono::duration_cast<Clock::duration>(1s) * count /
                        synthesiser_->GetSettings().sampleRate;
    // A window that starts here ends now, so no event for it is still to come.
    const Clock::time_point latest = Clock::now() - length;
    Clock::time_point start = std::min(windowEnd_, latest);
    if (latest - start > kLongestDelay) start = latest;
    // A delay of 5 ms shrinks by 10 µs with this buffer, not in one jump.
    start += (latest - start) / kSlowness;
    windowEnd_ = start + length;
    return start;
}

void HeardSynthesiser::StopWhenSilent(int count) {
    silentFrames_ = synthesiser_->IsSounding() ? 0 : silentFrames_ + count;
    if (silentFrames_ < kSilentSeconds * synthesiser_->GetSettings().sampleRate) return;
    const std::lock_guard lock(mutex_);
    // Do queues under the same lock: either its event is found here, or it finds `isPlaying_`
    // false and wakes the thread. Play closes the card, as the card's own thread can't wait for
    // itself.
    if (!events_.empty()) return;
    isPlaying_ = false;
    changed_.notify_all();
}

} // namespace platform
