#pragma once

#include "core/text/string_list.h"
#include "graphics/font_lookup.h"

#include <array>
#include <vector>

class TreeNode;

// The tables of fonts that stand in for others, while the user edits them: which texts fonts stand
// for one that is missing, and which faces make up each music font.
class FontEquivalents {
public:
    struct Substitution {
        String font;
        StringList equivalents;
    };
    static constexpr int kRoles = static_cast<int>(MusicFontRole::Count);
    using MusicFont = std::array<String, kRoles>; // in the order of MusicFontRole

    void Read(const TreeNode* component); // null: empty tables
    void Write(TreeNode& component) const;

    void LoadComponent();
    // The editor uses the edited tables from now on. False when they could not be written.
    bool SaveIfChanged();

    Substitution* FindSubstitution(const String& font);
    MusicFont* FindMusicFont(const String& font);

    std::vector<Substitution> substitutions;
    std::vector<MusicFont> musicFonts;
    bool isChanged = false;
};
