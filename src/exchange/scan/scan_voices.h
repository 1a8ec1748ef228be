#pragma once

#include <array>
#include <cstdint>

// Where the next chord or rest of each voice begins. Records tell no positions: one starts with the
// last, or behind what its voice has, and a voice that was silent goes on where the others are.
class ScanVoices {
public:
    explicit ScanVoices(int version) : hasFourVoices_(version >= kFourVoicesVersion) {}
    void StartBar();

    struct Place {
        int voice = 0;
        int start = 0;
        bool coversSecond = false; // older files have rests for two voices
        uint8_t GetVoices() const { return static_cast<uint8_t>(1 << voice); }
    };
    Place Find(int voiceCode, bool startsWithLast, bool isRest) const;
    // `length` is the written one, `end` the place where it ends.
    void Advance(const Place& place, int length, int end);

    bool HasFourVoices() const { return hasFourVoices_; }
    int GetLatestEnd() const;
    int GetLatestStart() const;
    int GetPassedTime(int voice) const { return passed_[voice]; } // since the stave began

private:
    static constexpr int kFourVoicesVersion = 4;
    static constexpr int kVoices = 4;

    std::array<int, kVoices> starts_{}; // of what each has last
    std::array<int, kVoices> ends_{};
    std::array<int, kVoices> passed_{};
    int lastStart_ = 0;
    int lastVoice_ = 0;
    bool hasFourVoices_;
};
