#pragma once

#include "arranging/arrange_section.h"

// How lines are shared out among the instruments of an ensemble: its sections, from the first
// choice to the last, and which lines they get.
struct ArrangeStyle {
    ArrangeStyle() = default;
    ArrangeStyle(const TreeNode& node, const String& componentName);
    void Write(TreeNode& node) const;
    ArrangeStyle Copy() const; // without a name

    // Which groups of lines come first.
    enum class Order : int32_t { Highest, LongestSounding, Busiest, MostNotes };
    // Lines that play the same become one: never, always, or also when nearly all is the same.
    enum class Bunch : int32_t { Never, Equal, Similar };

    Order sectionize = Order::Highest;
    Bunch bunching = Bunch::Never;
    String shortDescription; // what users choose it by
    String longDescription;
    String name; // of its file; empty until it is saved
    std::vector<ArrangeSection> sections;

    // One place towards the start or the end. Answers where it is now.
    int MoveSection(int index, bool towardsEnd);

    bool operator==(const ArrangeStyle&) const = default;
};
