#pragma once

#include "score/bars/bar_position.h"
#include "score/edit_context.h"
#include "score/editable.h"
#include "score/items/item_list.h"
#include "score/parts/part_map.h"

#include <cstdint>
#include <memory>

class BarSpacing;
class Item;
class Music;
class MusicSelectionList;
class NoteRest;
class StaveBase;
class StaveState;
class Tuplet;
class TupletList;

// The room from the middle of a stave to that of the next one, in 1/32 spaces. What the user chose
// stays. 0 is the usual one of the score, and others can take its place, as between the hands of a
// pianist: pages add what the signs there need.
struct StaveGap {
    int16_t size;
    bool isUsual;

    StaveGap(int chosenSize = 0, bool takesPlaceOfUsual = false)
        : size(static_cast<int16_t>(chosenSize)), isUsual(takesPlaceOfUsual) {}
    bool IsChosen() const { return size != 0 && !isUsual; }
    bool operator==(const StaveGap&) const = default;
};

// One stave's share of a bar: the items that stand in it, in order. What all staves share about the
// bar (length, spacing, breaks) is its BarSpacing.
class Bar : public Editable {
public:
    Bar(StaveBase& stave, BarSpacing& spacing);
    ~Bar() override;
    int TypeId() const override { return TypeCode::Bar; }

    const ItemList& Items() const { return items_; }
    StaveBase& GetStave() const { return *stave_; }
    void SetStave(StaveBase& stave) { stave_ = &stave; }
    BarSpacing& GetSpacing() const { return *spacing_; }
    int GetIndex() const; // in the score's bar list; real bars start at 1
    int GetLength() const;
    int32_t GetStartPosition() const;
    // The context for setters of the items of this bar.
    BarEditContext Context(const EditContext& edit) const;

    // Building without undo. An item of equal order goes behind those there, or replaces the first.
    Item* AddItem(std::shared_ptr<Item> item, bool replaceEqual = false);
    void DeleteItemNoUndo(Item& item);
    void Resort();

    // Edits. Adding puts the item in its place; whatever a new item of its kind replaces goes. An
    // item that was detached can be put back, here or elsewhere (Reinsert).
    Item* InsertItem(std::shared_ptr<Item> item, const EditContext& edit, bool replaceLikeItems);
    Item* AddItemUndoable(std::shared_ptr<Item> item, const EditContext& edit);
    Item* ReinsertItem(std::shared_ptr<Item> item, const EditContext& edit);
    Item* InsertItemAt(std::shared_ptr<Item> item, int index, const EditContext& edit);
    std::shared_ptr<Item> DetachItem(Item& item, const EditContext& edit);
    // Takes the item out of the selection too.
    void RemoveItem(Item& item, const EditContext& edit);

    const PartMap<StaveGap>& GapBelowStave() const { return gapBelowStave_; }
    void SetGapBelowStave(StaveGap gap, const EditContext& edit);
    // Keeps the gap of parts that followed the full score.
    void ChangeGapBelowStave(StaveGap gap, const PartIdSet& parts, const EditContext& edit);
    // Whether the bar keeps a stave visible that is hidden where it is empty.
    bool MakesStaveVisible(const PartSelection& part) const;
    void SetMakesStaveVisible(bool visible, const EditContext& edit);
    void ChangeMakesStaveVisible(bool visible, const EditContext& edit);

    // Stave walks skip bars that change nothing for those after them.
    bool HasStaveTypeChanges() const { return hasStaveTypeChanges_; }
    bool ChangesDrawState() const;
    void MarkDrawStateUnknown() { drawStateChanges_ = kUnknownCount; }

    // Searches (bar_search.cpp). Types are TypeCode values, kAnyType for all; voices have to share
    // one with the mask. Rhythm items are notes, rests and bar rests, no grace notes.
    static constexpr int kAnyType = -1;
    enum class Filter : bool { All, RhythmOnly };
    Item* FindItem(int type, int16_t from, int16_t to) const; // both included, whatever the voices
    Item* FindNextItem(int16_t position, int type, Filter filter, uint8_t voices,
                       const Item* after = nullptr) const;
    Item* FindPrevItem(int16_t position, int type, Filter filter, uint8_t voices,
                       const Item* before = nullptr) const;
    NoteRest* FindNoteRestItem(int16_t position, uint8_t voices) const; // the first at or after
    NoteRest* FindNoteRest(int16_t position, uint8_t voices) const;     // the last before
    NoteRest* FindNoteRestAt(int16_t position, uint8_t voices) const; // all its voices in the mask
    // What sounds at the position: a note-rest, or the bar rest of those voices.
    Item* FindNoteRestCovering(int16_t position, uint8_t voices) const;
    bool IsEmpty(const EditContext& edit) const;
    bool HasStaveTypeChange() const;

    // Positions under tuplets (bar_tuplets.cpp): see TupletList.
    TupletList BuildTupletList(int16_t position, uint8_t voices) const;
    TupletList BuildTupletListBefore(const Item& item, uint8_t voices) const;
    int GetContextEnd(const TupletList& tuplets) const;
    int GetContextNotatedLength(const TupletList& tuplets) const;
    int GetNoteRestEnd(const NoteRest& noteRest) const;
    int LengthAt(int16_t position, const NoteRest& noteRest) const;
    bool IsInsideTuplet(const NoteRest& noteRest) const;
    bool IsInsideTupletInVoices(int16_t position, uint8_t voices) const;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

private:
    static constexpr uint8_t kUnknownCount = 255; // or more than fit

    Item* PutIn(std::shared_ptr<Item> item, int index);
    std::shared_ptr<Item> TakeOut(int index);
    void RemoveLikeItems(Item& item, const EditContext& edit);
    uint8_t CountDrawStateChanges() const;
    void ReadItems(ScoreInStream& stream);

    void NoteItemChange(const Item& item, const EditContext& edit);
    void NoteContentChange(const Item& item);

    ItemList items_;
    StaveBase* stave_;
    BarSpacing* spacing_;
    PartMap<StaveGap> gapBelowStave_;
    PartMap<bool> makesStaveVisible_{true};
    bool hasStaveTypeChanges_ = false;
    uint16_t tupletCount_ = 0;
    mutable uint8_t drawStateChanges_ = 0; // items that later bars have to know; counted when asked
};
