#pragma once

#include "score/bars/bar_position.h"
#include "score/housestyle/style_id.h"

#include <algorithm>
#include <cstdint>
#include <vector>

class BitMask192;
class EditContext;
class Item;
class Music;
class NoteRest;
class Selection;

// Which of the selected objects stay selected.
struct SelectionFilter {
    enum class Notes : uint8_t { None, Top, Second, Third, Bottom };
    // What one of several players reads who share a stave: all of it but the notes of the others. A
    // note that stands alone is everybody's.
    enum class Player : uint8_t { All, FirstOfTwo, SecondOfTwo, Top, Second };

    uint8_t voices = kAllVoices;
    bool isOfVoicesAlone = false; // what belongs to other voices too goes
    // Nothing of these: every kind of object.
    Notes notes = Notes::None; // of every chord; rests go
    std::vector<StyleId> textStyles{};
    std::vector<StyleId> lineStyles{};
    bool hasLyrics = false;
    bool hasStaveTexts = false;
    bool hasRests = false;
    Player player = Player::All; // alone: the other wishes don't count

    // The parts of the item that stay selected; none when it goes.
    BitMask192 Choose(const Item& item) const;

private:
    BitMask192 ChooseForPlayer(const Item& item) const;
};

// What belongs to notes, and words to those who sing them: where several voices do, to the first of
// them unless all are asked for.
uint8_t GetVoicesOf(const Item& item, bool withAllSingers = false);

// Whether a chosen style is the object's, which may have none.
template <typename Style>
bool HasStyle(const std::vector<StyleId>& chosen, const Style* style) {
    return style && std::ranges::find(chosen, style->GetId()) != chosen.end();
}

// Notes count from below. Below 0: the chord has no such note.
int IndexOfNote(const NoteRest& chord, SelectionFilter::Notes which);

// Both: false when nothing would be left; the selection stays as it is.
bool SelectInstead(Music& music, const std::vector<Selection>& chosen, const EditContext& edit);
bool FilterSelection(Music& music, const SelectionFilter& filter, const EditContext& edit);
