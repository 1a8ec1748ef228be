#pragma once

#include "core/text/utf16_string.h"

class TreeNode;

// Where the user wants shapes for chords from: the diagrams of the score, the default library, a
// library of his own, and what the editor works out.
struct ChordLibrarySettings {
    bool showScore = true;
    bool showDefault = true;
    bool showAuto = false;
    bool showLib = false;
    String libName;

    void Load(const TreeNode& preferences); // without a stored choice all stays
    void Store(TreeNode& preferences) const;
};

ChordLibrarySettings& GetChordLibrarySettings();
