#pragma once

#include <map>
#include <vector>

class MeasureItemNode;

// Gives the voices of a part, which have any numbers and wander between its staves, their places
// among the four voices of one stave.
class VoiceResolver {
public:
    explicit VoiceResolver(int staves) : staves_(staves) {}

    void Add(MeasureItemNode& item);
    void Resolve();

private:
    struct Home {
        int staff = 1;
        int index = 0;
    };
    using Voices = std::map<int, std::map<int, int>>; // items by voice and staff

    std::map<int, Home> ResolveByCount() const;
    std::map<int, Home> ResolveByNumber() const;

    int staves_;
    Voices voices_;
    std::vector<MeasureItemNode*> items_;
};
