#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// Divides what is played at a keyboard between an upper and a lower part: two hands, or two voices.
// At every moment the keys are divided somewhere, the higher ones for the upper part. Of all ways
// through the moments, the one that is the least trouble for both parts is taken.
class PartDivider {
public:
    enum Part : uint8_t { Upper, Lower };

    virtual ~PartDivider() = default;

protected:
    // Pitches are in quarter tones, times are positions of the whole score.
    struct Key {
        int pitch;
        int32_t end;
        size_t note; // whose it is
    };
    // What is struck at once, the lowest first.
    struct Moment {
        int32_t start;
        std::vector<Key> keys;
    };
    // Where a part is.
    struct Place {
        static constexpr int32_t kNever = INT32_MIN / 2;

        int lowest = 0; // of the keys that it struck last
        int highest = 0;
        size_t count = 0;
        int32_t struck = kNever;
        int32_t end = kNever; // of one of them
        int reachFrom = 0;    // where it has been playing, a tenth at most
        int reachTo = 0;
        std::vector<Key> held;

        void Strike(std::span<const Key> keys, int32_t start);
        bool IsHolding(int32_t position) const;
    };
    using Places = std::array<Place, 2>;

    // The trouble it is to strike the keys up to `split` with the lower part, and the others with
    // the upper one.
    virtual float Judge(const Places& before, const Moment& moment, size_t split) const = 0;

    // How many keys of each moment are for the lower part.
    std::vector<size_t> Divide(std::span<const Moment> moments, const Places& before) const;
    static void Advance(Places& places, const Moment& moment, size_t split);

private:
    struct Path;
    struct Step;
    std::vector<Path> Continue(const std::vector<Path>& paths, const Moment& moment,
                               std::vector<Step>& steps) const;
};
