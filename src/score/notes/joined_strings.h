#pragma once

#include "score/notes/fret_chooser.h"

#include <array>
#include <cstdint>
#include <map>
#include <unordered_set>
#include <utility>
#include <vector>

class Bar;
class EditContext;
class Item;
class Music;
class NoteRest;
class Stave;

// Notes on tablature that the hand leads into each other: by a slide, a bend, a hammer-on or a
// pull-off. They need one string for all, so that each can't get its own.
class JoinedStrings {
public:
    // Single notes whose string is still to be chosen.
    void AddMissing(const Stave& stave, int barIndex);
    void Add(const NoteRest& chord);
    // Those that are led into each other get a string that reaches them all, where there is one.
    void Choose(const EditContext& edit) const;

private:
    struct Lead {
        const Item* line;
        int32_t start; // in the score
        int32_t end;
    };
    struct Group {
        std::vector<NoteRest*> chords;
        const FretChooser::Tuning* tuning = nullptr;
        FretChooser::Joint joint = FretChooser::Joint::None;
        int string = kNoString;
    };
    using Bars = std::pair<int, int>; // first and last

    static std::vector<Lead> FindLeads(const Stave& stave, const Bars& bars);
    static FretChooser::Joint FindJoint(const std::vector<Lead>& leads, const NoteRest& from,
                                        const NoteRest& to);
    static void Extend(Group& group, NoteRest& chord, const FretChooser::Tuning& tuning,
                       FretChooser::Joint joint, const EditContext& edit);
    static void Finish(Group& group, const EditContext& edit);
    void ChooseOnStave(const Stave& stave, const Bars& bars, const EditContext& edit) const;

    std::map<const Stave*, Bars> bars_;
    std::unordered_set<const NoteRest*> chords_;
};
