#pragma once

#include "exchange/musicxml/voice_separator.h"

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

// Gives the voices of a part, which have any numbers and wander between its staves, their places
// among the four voices of one stave.
class VoiceResolver {
public:
    explicit VoiceResolver(int staves) : staves_(staves) {}

    void Add(MeasureItemNode& item, int measure);
    void Resolve();

private:
    struct Home {
        int staff = 1;
        int index = 0;
    };
    using Voices = std::map<int, std::map<int, int>>; // notes by voice and staff
    struct Sound {
        int64_t start;
        int64_t end;
        int step; // the highest
    };

    void CountNotes();
    std::vector<Sound> GetSounds(int voice, int staff) const;
    int64_t GetLength(int voice, int staff) const;
    bool ShareStaff(int voice, int other, int staff) const;
    bool IsAbove(int voice, int other, int staff) const;
    std::vector<int> Arrange(std::vector<int> voices, int staff) const;
    std::map<int, Home> ResolveByCount() const;
    std::map<int, Home> ResolveByNumber() const;
    void PlaceLateVoices(const std::map<int, Home>& homes) const;

    int staves_;
    Voices voices_;
    std::map<std::pair<int, int>, std::vector<Sound>> sounds_; // by voice and staff
    std::vector<PlacedItem> items_;
};
