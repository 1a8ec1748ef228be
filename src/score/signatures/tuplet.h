#pragma once

#include "score/lines/line.h"
#include "score/notes/tuplet_list.h"
#include "score/text/styled_string.h"

#include <optional>

class MusicOptions;

// Makes the notes of its voice sound in another ratio than they are written in: three quavers in
// the time of two. It shows the number, the ratio or a bracket over or under them. A tuplet inside
// another one takes its time from there.
class Tuplet : public Line {
public:
    enum class BracketMode : uint8_t {
        None,
        Always,
        Automatic
    }; // automatic: unless they are beamed
    enum class NumberFormat : uint8_t { None, Left, Ratio, RatioAndNote, Fixed };

    // `left` notes of the length `unit` in the time of `right`.
    explicit Tuplet(int16_t position = 0, uint8_t voices = 1, int left = 3, int right = 2,
                    int unit = 128, LineStyle* style = nullptr, TextStyle* textStyle = nullptr);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<Tuplet>(*this); }
    int TypeId() const override { return TypeCode::Tuplet; }

    int GetLeft() const { return left_; }
    int GetRight() const { return right_; }
    int GetUnit() const { return unit_; }
    // The time that it takes in its bar, and where it is over.
    int GetLength() const { return length_; }
    int GetEndPosition() const { return Position() + length_; }
    TupletSpan GetSpan() const;
    // While it is made: inside other tuplets it takes another time.
    void StoreLength(int length);

    const StyledString& GetText() const { return text_; }
    // Digits are lower than the letters that their font has room for.
    static int GetDigitHeight(const TextExtents& number) { return number.height * 3 / 4; }
    BracketMode GetBracketMode() const;
    NumberFormat GetNumberFormat() const;
    // The bracket lasts as long as the tuplet, and not to its last note.
    bool HasFixedSpan() const { return flags_ & kFixedSpan; }
    bool IsAutoPositioned() const { return flags_ & kAutoPosition; }

    void SetBracketMode(BracketMode mode, const BarEditContext& context);
    void SetNumberFormat(NumberFormat format, const BarEditContext& context);
    void SetFixedSpan(bool on, const BarEditContext& context);
    void SetAutoPosition(bool on, const BarEditContext& context);
    void SetTextStyle(TextStyle* style, const BarEditContext& context);
    void SetFlipped(bool flipped, const BarEditContext& context);
    bool FlipParts(const BitMask192& selected, const BarEditContext& context) override;
    bool IsFlipped(const PartSelection& part) const override { return flipped_.Get(part); }

    // What the layout finds out: whether the notes are beamed as one group, and the side that
    // follows from their stems.
    void SetBeamed(bool on) const { beamed_ = on; }
    bool IsBeamed() const { return beamed_; }
    // Where voices share the stave, the upper and the lower one have their tuplets on their own
    // sides, whatever the rules say.
    bool ChooseSide(bool stemsUp, std::optional<bool> isUpper, const MusicOptions& rules,
                    const PartSelection& part) const;
    bool IsPlacedAbove() const { return placedAbove_; }
    void FollowNotes(std::span<const SlurAnchor> notes, const NotePlace& place,
                     const MusicOptions& rules, LinePiece& piece) const override;
    bool ShowsBracket() const;

    bool AllowsSeveralVoices() const override { return false; }
    bool AffectsLayout() const override { return true; }
    bool CanBeAligned() const override { return false; } // it stays at its notes
    // Outer tuplets come first: of two at one place, the longer one.
    bool UsesDxTieBreak() const override { return false; }
    void ApplyToTuplets(TupletList& tuplets, uint8_t voice) const override;
    void ApplyToState(StaveState& state, int barIndex) const override;
    void RemapStyles(const StyleMapper& mapper) override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

protected:
    void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                   StaveState& state) const override;
    void CountStyleUses(int delta) override;

private:
    static constexpr uint8_t kBracketMask = 0x03;
    static constexpr int kFormatShift = 2;
    static constexpr uint8_t kFormatMask = 0x1C;
    static constexpr uint8_t kFixedSpan = 0x20;
    static constexpr uint8_t kAutoPosition = 0x40;
    static constexpr uint8_t kStoredFlip = 0x80; // in files alone

    void SetFlags(uint8_t flags, const BarEditContext& context);
    void SetFlag(uint8_t flag, bool on, const BarEditContext& context) {
        SetFlags(on ? flags_ | flag : flags_ & ~flag, context);
    }
    void BuildText();
    int ChooseSpan(bool isFixed) const;
    void UpdateSpan();

    int16_t length_;
    int16_t unit_;
    uint8_t left_;
    uint8_t right_;
    uint8_t flags_;
    PartMap<bool> flipped_;
    StyledString text_;
    mutable bool beamed_ = true;
    mutable bool placedAbove_ = true;
    mutable bool isAtHeads_ = true; // and not at the beam or the stems
};
