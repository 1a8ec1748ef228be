#pragma once

#include "score/notes/note.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

class Item;
class NoteRest;

// Something that is to be written into a score: a copy of an item, with its place counted from the
// start of the score. Times are in positions, 256 to a crotchet.
class PendingItem {
public:
    // The stave and bar that it was taken from; 0 for new music.
    PendingItem(const Item& item, int32_t position, int sourceStave = 0, int sourceBar = 0);

    Item& GetItem() const { return *item_; }
    // For the bar that it is written into.
    std::shared_ptr<Item> CopyItem() const;
    const NoteRest* GetNoteRest() const; // null for other items
    const Note* GetFirstNote() const;    // of a chord of one note

    int32_t position;
    int sourceStave;
    int sourceBar;
    // How long a note sounds where its value doesn't tell: before it has one, and in tuplets.
    std::optional<int32_t> workingLength;
    bool isEnded = true; // false: the key is still down
    bool isStartQuantised = false;
    bool isContinuation = false; // of a note that was cut
    bool keepsListEnd = false;   // its list doesn't grow longer by it

    int32_t GetEndPosition() const;
    // Of the music there: of a whole tuplet, or as a chord's value says.
    int32_t GetEndInMusic() const;
    // Ties hold a note up to, and with, the place where it ends; slides do not.
    bool SoundsAt(int32_t place) const;

private:
    // Copies copy the item.
    class OwnItem {
    public:
        explicit OwnItem(std::shared_ptr<Item> item) : item_(std::move(item)) {}
        OwnItem(const OwnItem& other);
        OwnItem(OwnItem&&) noexcept = default;
        OwnItem& operator=(const OwnItem& other) { return *this = OwnItem(other); }
        OwnItem& operator=(OwnItem&&) noexcept = default;

        Item& operator*() const { return *item_; }
        Item* operator->() const { return item_.get(); }

    private:
        std::shared_ptr<Item> item_;
    };

    OwnItem item_;
};
