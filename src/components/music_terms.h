#pragma once

#include "core/text/text.h"
#include "gui/key_code.h"

#include <vector>

class TreeNode;

// A word that can be chosen while a text is typed.
struct MusicTerm {
    String text;
    bool usesMusicFont = false; // dynamics and notes are drawn as signs
    KeyCode hotKey;             // types it; 0: none
    int32_t macHotKey = 0;      // goes along for editors on other systems
};

// The words of one menu. Text styles name theirs.
struct MusicTerms {
    String name;
    std::vector<MusicTerm> terms;
};

// All menus: those of the user, and what they lack of the editor's own and of those in further
// files. What the user took out of those stays away.
class MusicTermsList {
public:
    static MusicTermsList& Get();

    // From all files of word menus.
    void LoadComponent();
    // From now on the user's, in one file. False when they could not be written.
    bool SaveComponent() const;

    // Null: there is none. Without defaults everything stays as it was.
    void Load(const TreeNode* stored, const TreeNode* defaults);
    void Save(TreeNode& root) const;

    const MusicTerms* FindByName(const String& name) const;
    // To be changed; not while a menu is open.
    std::vector<MusicTerms>& GetMenus() { return menus_; }

private:
    std::vector<MusicTerms> menus_;
    std::vector<MusicTerms> defaults_;
};
