#pragma once

#include "score/bit_mask192.h"
#include "score/edit_context.h"
#include "score/edits/next_song.h"

#include <memory>
#include <optional>

class Bar;
class Clef;
class Item;
class KeySignature;
class Line;
class Music;
class StaveBase;
class TimeSignature;
struct BarPlace;

// Puts items into the score, takes them out and moves them: what every tool, dialog and importer
// goes through. Signs that change what is in force go to the end of the bar before, so that they
// stand before the barline; keys reach all staves; a new time changes the bars after it.
class ItemPlacer {
public:
    enum class Select { Keep, Add, Alone };

    // What is brought back after an edit changes nothing of the music behind it: no chord symbol
    // follows it, and no later song.
    enum class Purpose { Change, BringBack };

    ItemPlacer(Music& music, const EditContext& edit, Purpose purpose = Purpose::Change)
        : music_(music), edit_(edit), purpose_(purpose) {}

    // The item as it stands in the score (a key: that of the given stave); null for notes that do
    // not fit into their bar. What belongs to the whole system goes to its stave.
    Item* Add(StaveBase& clicked, int barIndex, std::shared_ptr<Item> item,
              Select select = Select::Keep, const BitMask192& selected = BitMask192(0));
    // In a part, a sign that other parts show is only switched off there.
    void Remove(Item& item);
    // Within the stave or to another one. A key of all staves takes its copies along.
    void Move(Item& item, StaveBase& stave, int barIndex, int16_t position);
    // The same, by hand: other songs go on to begin as they did.
    void Drag(Item& item, StaveBase& stave, const BarPlace& place);
    // A key of all staves stands on each of them, and on the system stave: the given one, too.
    std::vector<KeySignature*> GetCopies(KeySignature& key) const;
    // Draws again every bar that the line crosses, or crossed.
    void SetLineDuration(Line& line, int32_t duration);

    // Bars without notes take the length of the time signature in force, up to the next one.
    void ReapplyBarLengths(int fromBar);

private:
    Item* PutIn(Bar& bar, std::shared_ptr<Item> item);
    void TakeOut(Item& item);
    Item* AddNoteRest(Bar& bar, std::shared_ptr<Item> item);
    Item* AddTimeSignature(int barIndex, std::shared_ptr<Item> item);
    Item* AddKeySignature(StaveBase& stave, int barIndex, const KeySignature& key);
    void KeepInBar(int barIndex);
    void RemoveKeySignature(KeySignature& key);
    void MoveAlone(Item& item, StaveBase& stave, int barIndex, int16_t position);
    bool DisableInPartOnly(Item& item);

    // Behind the one in which a sign stands; none for what later bars don't know.
    std::optional<NextSong> FindNextSong(const Item& sign, const BarPlace& place) const;

    Music& music_;
    EditContext edit_;
    Purpose purpose_;
};

// Parts with a clef of their own can leave out those that the score has besides its first one.
void UpdatePartClefFlag(Clef& clef, const EditContext& edit);
