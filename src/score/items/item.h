#pragma once

#include "core/copied_ptr.h"
#include "score/bars/bar_position.h"
#include "score/edit_context.h"
#include "score/editable.h"
#include "score/parts/part_map.h"

#include <cstdint>
#include <memory>

class Bar;
class BitMask192;
class DrawnStaveState;
class Music;
class MusicPainter;
class ScoreInStream;
class StaveState;
class StyleMapper;
class SystemItemPositions;
class SystemStaveState;
class TupletList;
struct RepeatMarker;

// Where a view shows an item. The numbers are those of the properties window.
enum class ItemVisibility : int { Hidden, Shown, ScoreOnly, PartsOnly };

// Every object that stands in a bar of a stave: it has a rhythmic position, voices, and an offset,
// a colour and a visibility that may differ between the full score and its parts. Its bar keeps it
// in order (ItemList) and shares it with the undo records that can bring it back.
//
// Setters that take a context record how to undo the change and note the bar to draw again. A
// subclass tells its stored form in Serialize and Read, both starting with those of its base.
class Item : public Editable {
public:
    ~Item() override;
    int TypeId() const override { return TypeCode::Item; }

    // A copy for another place; items are copied whole, overrides of parts included.
    virtual std::shared_ptr<Item> Clone() const = 0;

    // The bar that it stands in; null for a copy that is in none.
    Bar* GetBar() const { return bar_; }

    int16_t Position() const { return position_; }
    int32_t GetStart() const; // in the score, for an item in a bar
    uint8_t Voices() const { return voices_; }
    bool SharesVoice(uint8_t voices) const { return (voices_ & voices) != 0; }
    // 0 to 3 for an item of one voice, else -1.
    int GetSingleVoiceIndex() const;
    const PartMap<int16_t>& Dx() const { return dx_; }
    int16_t GetDx(const PartSelection& part) const { return dx_.Get(part); }
    virtual int16_t GetDy(const PartSelection& part) const { return dy_.Get(part); }
    // 0x00RRGGBB; 0 for none of its own.
    uint32_t GetColour(const PartSelection& part) const { return colour_.Get(part); }
    uint8_t PlayTimes() const { return playTimes_; }
    bool PlaysOnPass(int pass) const;
    const RepeatMarker* GetRepeatMarker() const { return repeatMarker_.get(); }

    // For building an item, before it is in a bar. Nothing is recorded, nothing is drawn again, and
    // a bar that holds the item already would not put it in its new place: the setters below do all
    // of that.
    void StorePosition(int16_t position) { position_ = position; }
    void StoreVoices(uint8_t voices) { voices_ = voices; }

    // In a bar, these two move the item to its new place in the order.
    virtual void SetPosition(int16_t position, const BarEditContext& context);
    void SetVoices(uint8_t voices, const BarEditContext& context);
    void SetDx(int16_t dx, const BarEditContext& context);
    virtual void SetDy(int16_t dy, const BarEditContext& context);
    void SetColour(uint32_t colour, const BarEditContext& context);
    virtual void SetPlayTimes(uint8_t passes, const BarEditContext& context);
    virtual void SetPlaysOnPass(int pass, bool on, const BarEditContext& context);

    // For the full score and the parts that follow it, or for the context's part alone.
    void Hide(const BarEditContext& context) { SetVisibility(ItemVisibility::Hidden, context); }
    void Show(const BarEditContext& context) { SetVisibility(ItemVisibility::Shown, context); }
    void SetVisibility(ItemVisibility visibility, const BarEditContext& context);
    void SetHiddenEverywhere(bool hidden, const BarEditContext& context);
    ItemVisibility GetVisibility(int32_t part) const;
    bool IsHiddenInScore() const { return hiddenInScore_; }
    const PartMap<bool>& HiddenInPart() const { return hiddenInPart_; }
    void RestoreVisibility(bool inScore, const PartMap<bool>& inPart,
                           const BarEditContext& context);
    bool VisibilityDiffersInParts(int32_t part, const PartIdSet& removedParts, int partCount) const;

    // Voices: an item that hangs on notes has them (IsVoiced); some can only be in one.
    virtual bool IsVoiced() const { return false; }
    virtual bool AllowsSeveralVoices() const { return true; }

    // What adding, removing or changing the item does to what was worked out from the bars.
    virtual bool AffectsLayout() const { return false; } // later bars are laid out again
    virtual bool AffectsStaveStates() const { return false; }
    // Later bars have to know the item (a clef; a line that runs on past its bar).
    virtual bool ChangesDrawState(int16_t /*barLength*/) const { return false; }
    virtual bool ChangesPlayback() const { return false; } // playback reads it

    // Order in the bar: by position, then type, then voices.
    virtual int32_t SortKey() const;
    virtual bool UsesDxTieBreak() const { return true; }
    // A new item of this kind takes the place of the one with the same voices and position, and may
    // take over settings from it first.
    virtual bool ReplacesLikeItems() const { return false; }
    virtual void TakeOverReplaced(const EditContext&, const Music&, const Item& /*old*/,
                                  int /*barIndex*/) {}
    virtual bool CanShareBarWith(const Item& /*other*/) const { return true; }

    // Horizontal spacing, in 1/32 spaces. Only items that are enabled in a part take room in it.
    virtual bool IsEnabledInPart(const PartSelection&, const MusicOptions&,
                                 int /*barIndex*/) const {
        return false;
    }
    // A note-rest that holds its position and its end open for itself; bar rests do not.
    virtual bool IsMainRhythm() const { return false; }
    // How far it reaches left (negative) and right of its point; false when it has no extent.
    virtual bool GetExtent(const PartSelection&, StaveState&, int16_t& left, int16_t& right) const;
    virtual bool CanBeAligned() const { return true; }
    virtual bool IsAtBarEnd() const { return false; }
    // Whether its bar can be part of a multirest: 0 no, 1 as the last one, 2 yes.
    virtual int GetMultirestJoining(const PartSelection&, const StaveState&, bool /*atSystemStart*/,
                                    bool hidden, int /*barIndex*/) const {
        return hidden ? 2 : 0;
    }

    // Emptying bars.
    virtual bool CountsAsContent(const EditContext&) const { return true; }
    virtual bool ClearsWithRange() const { return true; }
    virtual bool FollowsBarVisibility() const { return false; }
    virtual void TakeBarVisibility(bool /*visible*/, const BarEditContext&) {}

    // A chord symbol, diagram, numeral or figure: notes stand so far apart that two have room.
    virtual bool NamesChord() const { return false; }
    // Belongs to the whole system: it is highlighted in the colour of system objects.
    virtual bool IsSystemObject() const { return false; }
    // Where such an object stands at the staves of a system that show it.
    virtual SystemItemPositions* GetYPositions() { return nullptr; }
    // Whether somebody put it where it stands, in the part of the state that is in force there: its
    // style has another height for it. The others give way to notes and to each other. The place is
    // one of an object of the whole system.
    virtual bool IsMoved(const StaveState&, int /*place*/) const { return false; }

    // What the editing tools do to parts of an item; the mask says which are selected. False: the
    // item has no such part, and the general form of the edit applies.
    virtual bool SetPartHidden(const BitMask192& /*selected*/, bool /*hidden*/,
                               const BarEditContext&) {
        return false;
    }
    virtual bool IsPartHiddenIn(const BitMask192& /*selected*/, const PartSelection& part) const {
        return IsHiddenIn(part);
    }
    virtual bool FlipParts(const BitMask192& /*selected*/, const BarEditContext&) { return false; }
    // What names a chord names the one that far above it.
    virtual void MoveVertically(int16_t /*steps*/, int16_t /*quarterTones*/,
                                const BarEditContext&) {}
    // Items that come from another score find their styles in the new one.
    virtual void RemapStyles(const StyleMapper&) {}
    // Styles count their users. An item that only an undo record keeps is none of them, so that its
    // style can be deleted; destructors give back only what UsesStyles() says is held.
    void SetUsesStyles(bool on);

    // Walks along a stave. Each first brings the state up to the item's position.
    //
    // The item takes effect on what is in force (clef, key, open tuplets ...).
    virtual void ApplyToState(StaveState& state, int barIndex) const;
    // Before the first bar that is drawn: lines that run on into it are picked up.
    virtual void EnterDrawnRange(DrawnStaveState& state, int32_t firstPosition) const;
    // Places the item without drawing it; later items lean on it.
    virtual void Layout(StaveState& state) const;
    virtual void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const;
    // Once for a whole system, for items of the system stave.
    virtual void DrawInSystemPass(int /*x*/, MusicPainter&, SystemStaveState&) const {}
    // Keeps the list of tuplets in force for one voice up to date while a bar is walked.
    virtual void ApplyToTuplets(TupletList& tuplets, uint8_t voice) const;

    void Serialize(ScoreOutStream& stream) const override;
    virtual void Read(ScoreInStream& stream);

    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
    bool IsHiddenIn(const PartSelection& part) const override;
    uint32_t DrawColour(const PartSelection& part, bool highlighted, bool ignoreOwn) const override;
    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

protected:
    explicit Item(int16_t position = 0, uint8_t voices = kAllVoices, int16_t dx = 0,
                  int16_t dy = 0);
    Item(const Item& other);
    Item& operator=(const Item&) = delete;

    virtual void CountStyleUses(int /*delta*/) {}

    void SetRepeatMarker(std::unique_ptr<RepeatMarker> marker);
    RepeatMarker* EditRepeatMarker() { return repeatMarker_.get(); }
    void StorePlayTimes(uint8_t passes) { playTimes_ = passes; }
    PartMap<int16_t>& DyMap() { return dy_; }
    const PartMap<int16_t>& DyMap() const { return dy_; }

private:
    friend class Bar;

    uint8_t ChooseVoices(uint8_t voices) const;
    template <typename Change>
    void ChangeOrder(const EditContext& edit, Change change);
    void NoteVisibilityChange(const BarEditContext& context);
    void ReadOldFlags(ScoreInStream& stream);

    Bar* bar_ = nullptr;
    int16_t position_;
    uint8_t voices_;
    uint8_t playTimes_ = 255; // bit n - 1: takes effect on pass n of a repeat
    bool usesStyles_ = true;
    bool hiddenInScore_ = false;
    PartMap<bool> hiddenInPart_;
    PartMap<int16_t> dx_;
    PartMap<int16_t> dy_;
    PartMap<uint32_t> colour_;
    CopiedPtr<RepeatMarker> repeatMarker_;
};

// A new item of a type, for reading; null for a code that is no item.
std::shared_ptr<Item> CreateItem(int typeCode);
