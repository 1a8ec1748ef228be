#pragma once

#include "core/text/text.h"
#include "score/bars/bar_position.h"
#include "score/housestyle/style_id.h"
#include "score/selection/selection_filter.h"

#include <cstdint>
#include <optional>
#include <vector>

class BitMask192;
class EditContext;
class Item;
class Music;
class NoteRest;
class SelectionRange;
struct PartSelection;

// What a search looks for, and what a filter selects. Criteria that are not set let everything
// through.
struct FilterSettings {
    struct Lengths {
        std::optional<int> shortest;
        std::optional<int> longest; // unused while exact
        bool isExact = true;        // the shortest alone
        bool takesDotted = false;   // with the notes between that have dots

        bool Accept(const NoteRest& noteRest) const;
    };
    struct Notes {
        std::optional<int> pitchClass; // 0 for C
        std::optional<int> octave;     // 4 begins with middle C
        bool isSounding = false;       // else as written
        Lengths lengths;
        std::optional<int> count;                                    // of notes in a chord
        SelectionFilter::Notes which = SelectionFilter::Notes::None; // of a chord; None: all
        bool takesWholeChord = false;
        uint16_t articulations = 0; // all of them
    };
    struct Rests {
        bool areOrdinary = true;
        bool areBarRests = false;
        Lengths lengths;
    };

    bool hasNotes = true;
    bool hasRests = false;
    bool hasText = false;
    bool hasLines = false;
    uint8_t voices = kAllVoices;
    bool isForWholeScore = false; // not in the selection alone

    Notes notes;
    Rests rests;
    String text;                     // in any case
    std::vector<StyleId> textStyles; // none: all that can be chosen
    std::vector<StyleId> lineStyles;
    bool isAnyLine = true;

    // The parts of the item that are looked for; none when it is another one. The interval is that
    // from written to sounding notes, in quarter tones.
    BitMask192 Choose(const Item& item, const PartSelection& part, int transposition) const;

private:
    BitMask192 ChooseNotes(const NoteRest& chord, int transposition) const;
    bool AcceptsText(const Item& item, const PartSelection& part) const;
    bool AcceptsLine(const Item& item) const;
};

// The others are those that the editor itself writes in.
bool CanChooseTextStyle(const StyleId& style);

// Selects what the settings ask for, or everything else. False when there is nothing: the selection
// stays as it is.
bool FilterMusic(Music& music, const FilterSettings& settings, bool isReversed,
                 const EditContext& edit);
// Selects the first match behind what is selected, and starts again at the end of the passage.
// False without any.
bool FindNext(Music& music, const FilterSettings& settings, const SelectionRange& searched,
              const EditContext& edit);
