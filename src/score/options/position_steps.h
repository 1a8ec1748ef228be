#pragma once

#include <array>
#include <cstdint>

#include "score/items/type_codes.h"

class TreeNode;

// How far objects of one type move when the user drags or nudges them, in 1/32 spaces.
struct PositionSteps {
    struct Pair {
        int16_t x;
        int16_t y;
        bool operator==(const Pair&) const = default;
    };

    Pair Threshold{48, 48}; // a drag has to go this far
    Pair Step{1, 1};
    Pair LargeStep{32, 32};

    // As children of a node of the preferences. A pair that is missing stays.
    void WriteNode(TreeNode& node) const;
    void ReadNode(const TreeNode& node);

    bool operator==(const PositionSteps&) const = default;
};

// The user's steps for every type of object, by type code.
using PositionStepsTable = std::array<PositionSteps, TypeCode::Count>;
PositionStepsTable& GetPositionSteps();
// As the child "DefaultPositions" of the preferences.
void LoadPositionSteps(const TreeNode& preferences);
void StorePositionSteps(TreeNode& preferences);
