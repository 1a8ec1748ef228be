#pragma once

class TreeNode;

// Which frets a player likes.
struct FretPreferences {
    bool useOpenStrings = true;
    int lowestFret = 0;
    int highestFret = 5;
    int span = 4; // frets that one grip reaches over

    void Load(const TreeNode& preferences); // without a stored choice: as at first
    void Store(TreeNode& preferences) const;

    bool operator==(const FretPreferences&) const = default;
};
