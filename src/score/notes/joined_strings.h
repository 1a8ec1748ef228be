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

// Chords on tablature that get strings each for itself, although the hand plays them together.
// Notes that it leads into each other, by a slide, a bend, a hammer-on or a pull-off, need one
// string for all; voices that sound at the same time need a string each.
class JoinedStrings {
public:
    explicit JoinedStrings(const FretPreferences& frets) : frets_(frets) {}

    // Those whose strings are still to be chosen.
    void AddMissing(const Stave& stave, int barIndex);
    void Add(const NoteRest& chord);
    // Those that are led into each other get a string that reaches them all, where there is one.
    void Choose(const EditContext& edit);
    // When all have strings: of two that share one, the added one gets another, where a hand can
    // reach it.
    void PartVoices(const EditContext& edit) const;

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
    void Extend(Group& group, NoteRest& chord, const FretChooser::Tuning& tuning,
                FretChooser::Joint joint, const EditContext& edit);
    void Finish(Group& group, const EditContext& edit);
    void ChooseOnStave(const Stave& stave, const Bars& bars, const EditContext& edit);
    void PlaceHeldNotes(const Stave& stave, const Bar& bar, const EditContext& edit) const;
    void PartVoicesAt(const Bar& bar, int16_t position, const FretChooser::Tuning& tuning,
                      const EditContext& edit) const;

    const FretPreferences& frets_;
    std::map<const Stave*, Bars> bars_;
    std::unordered_set<const NoteRest*> chords_;
    std::unordered_set<const NoteRest*> led_; // they share a string with their neighbours
};
