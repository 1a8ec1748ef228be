#pragma once

#include "score/items/item.h"
#include "score/text/styled_string.h"

#include <optional>

// A text that hangs on a stave: expressions, techniques, chord symbols, fingerings ... The text
// style says which, and where it stands. SystemTextItem is its form for the whole system.
class Text : public Item {
public:
    Text() = default;
    Text(int16_t position, const StyledString& text, uint8_t voices = kAllVoices, int16_t dx = 0,
         int16_t dy = 0);
    Text(const Text& other) = default;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<Text>(*this); }
    int TypeId() const override { return TypeCode::Text; }

    const StyledString& GetStyledString() const { return text_; }
    StyledString& GetStyledString() { return text_; }
    TextStyle* GetTextStyle() const { return text_.GetTextStyle(); }
    bool IsChordSymbol() const;
    bool NamesChord() const override;
    bool IsFingering() const;
    bool IsTransposed() const; // says what its players read, as chord symbols do
    // Stands at the foot of its page instead of the stave: see footnotes.h.
    bool IsFootnote() const;
    bool ShowsPartName() const; // that of the part that is drawn
    // A time signature for its stave alone. At the start of its bar, where texts don't stand, it
    // takes the place of the one that all staves have.
    bool IsTimeOfStave() const;
    // As the state's part shows it: chord symbols go with the transposition of the notes.
    StyledString GetTextForPart(const StaveState& state) const;
    // None where that is the text as it stands.
    std::optional<StyledString> GetTransposedText(const StaveState& state) const;
    // The other way round: what is typed in a part, as the score has it.
    String GetTextFromPart(const String& typed, const StaveState& state) const;

    bool IsText() const override { return true; }
    bool IsMoved(const StaveState& state, int place) const override;
    bool IsVoiced() const override { return true; }
    bool AffectsLayout() const override { return IsFootnote(); }
    bool ChangesPlayback() const override; // its messages can set the tempo
    // A multirest can begin with it. A chord within its first bar would seem to come later.
    int GetMultirestJoining(const PartSelection&, const StaveState&, bool atSystemStart,
                            bool hidden, int) const override {
        return hidden || (atSystemStart && (Position() <= 0 || !NamesChord())) ? 2 : 0;
    }
    bool ChangesDrawState(int16_t barLength) const override;
    bool IsEnabledInPart(const PartSelection&, const MusicOptions&, int) const override {
        return IsTimeOfStave();
    }
    bool GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                   int16_t& right) const override;
    bool CountsAsContent(const EditContext&) const override { return !IsTimeOfStave(); }
    // Chord symbols are transposed, in the full score's context.
    void MoveVertically(int16_t steps, int16_t quarterTones,
                        const BarEditContext& context) override;
    void MoveWithinKey(int steps, int sharps, const BarEditContext& context);
    void RemapStyles(const StyleMapper& mapper) override;
    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

    const EditableTypeOptions& DefaultPosition(const MusicOptions& rules) const override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

protected:
    void CountStyleUses(int delta) override { text_.CountStyleUse(delta > 0); }

private:
    StyledString GetTextToWrite(int32_t part) const;

    StyledString text_;
    bool atStartOfSystem_ = false;
};
