#pragma once

#include "core/files/wave_file.h"
#include "sampler/sampler_interface.h"

#include <array>
#include <map>
#include <memory>
#include <mutex>

// Slots with a sound each, which the program's synthesiser plays on the channels that it keeps for
// them. Any thread may call; false means that there is no such slot or sound.
class SamplePlayer {
public:
    static constexpr int kSlots = 64;

    static SamplePlayer& Get();
    static int GetLatency(); // ms

    void Open();
    void Close();

    bool LoadSlot(int slot, int program, int bank);
    bool EraseSlot(int slot);
    void Mute(bool isOn);
    bool Play(const SamplerSlotMessage& message);
    bool SetParameter(int slot, int parameter, int value);
    int GetParameter(int slot, int parameter);

    void SetNotifyProc(SamplerNotifyProc proc, void* context);
    void BeginPlayback(); // tells of a latency that has changed

    // A sound file of all that is heard between the two.
    bool PrepareRecord(const char* path);
    bool StartRecord();
    bool StopRecord();

private:
    struct Slot {
        bool isLoaded = false;
        std::map<int, int> parameters;
    };

    Slot* FindSlot(int slot);
    void Send(int slot, int status, int data1, int data2 = 0);
    void Silence(int slot);

    std::mutex mutex_;
    std::array<Slot, kSlots> slots_;
    bool isMuted_ = false;

    SamplerNotifyProc notify_ = nullptr;
    void* context_ = nullptr;
    int knownLatency_ = 0;

    std::unique_ptr<WaveFile> recording_;
    bool isRecording_ = false;
    bool hasFailed_ = false; // the disk may be full
};
