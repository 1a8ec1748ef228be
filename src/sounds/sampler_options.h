#pragma once

#include <cstdint>

class TreeNode;

// How scores use the sample player, as its owner wants it.
struct SamplerOptions {
    static constexpr int32_t kAllSlots = -1;

    void Read(const TreeNode* node); // null: the usual ones
    void Write(TreeNode& node) const;

    bool asksToResetStaves = true; // before staves get other sounds
    bool loadsSoundsWithScore = true;
    bool unloadsWhenSwitching = true; // to another score
    bool usesReverb = true;
    bool sharesSlots = true; // staves with the same sound
    int32_t maxSlots = kAllSlots;
    int32_t endGap = 2000; // ms that recordings go on after the music
};
