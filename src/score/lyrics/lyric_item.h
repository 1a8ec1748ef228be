#pragma once

#include "score/lines/line.h"
#include "score/text/styled_string.h"

// One syllable of a song text: it stands under its note, and leads on to the next one with hyphens,
// or with a line while the last syllable of a word is held.
class LyricItem : public Line {
public:
    static constexpr uint8_t kTextPart = 6; // for selections: the rest is the line
    // The last line of a house style is also the style of all further verses, each a line below, as
    // are the words of a lower voice.
    static constexpr int kLineDistance = 68; // in 1/32 spaces
    static constexpr int kMostFurtherLines = 15;
    enum class Syllable : uint8_t { WithinWord, EndOfWord };

    LyricItem() = default;
    // The duration reaches to the next syllable, or to the end of the line.
    LyricItem(int16_t position, const StyledString& text, int32_t duration = 0,
              LineStyle* style = nullptr, int16_t dy = 0);
    LyricItem(const LyricItem& other) = default;
    // An empty syllable that goes on with the verse of another one.
    static std::shared_ptr<LyricItem> MakeNext(const LyricItem& previous, int16_t position);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<LyricItem>(*this); }
    int TypeId() const override { return TypeCode::LyricItem; }

    const StyledString& GetStyledString() const { return text_; }
    StyledString& GetStyledString() { return text_; }
    TextStyle* GetTextStyle() const { return text_.GetTextStyle(); }
    Syllable GetSyllableType() const { return syllable_; }
    void SetSyllableType(Syllable type, const BarEditContext& context);
    int32_t GetNumNotes() const { return numNotes_; }
    void SetNumNotes(int32_t count, const BarEditContext& context);
    void SetText(const String& text, const BarEditContext& context);

    // The verse says which voices sing it.
    void UpdateVoicesFromStyle();
    // The syllable of the verse to which hyphens lead; null: none.
    const LyricItem* FindNext() const;

    // Syllables of one note are centred on it; those that are held start with it.
    bool IsCentred(const PartSelection& part, const MusicOptions& rules) const;
    // How far the syllable reaches from its note's left edge, with room for a hyphen.
    int GetLeftExtent(const PartSelection& part, const Music& music) const;
    int GetRightExtent(const PartSelection& part, const Music& music) const;

    void RemapStyles(const StyleMapper& mapper) override;
    void EnterDrawnRange(DrawnStaveState& state, int32_t firstPosition) const override;
    void AddHandle(PagePoint point, MusicPainter& painter, int handle,
                   uint8_t priority) const override;
    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;
    void Draw(const LinePiece& piece, MusicPainter& painter, DrawnStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
    bool IsMoved(const StaveState& state, int place) const override;
    const EditableTypeOptions& DefaultPosition(const MusicOptions& rules) const override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

protected:
    void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                   StaveState& state) const override;
    void CountStyleUses(int delta) override;

private:
    int GetFurtherLine(const PartSelection& part, int defaultY) const; // 0: its style's own
    // Which of two syllables in this one's style belongs to its verse: the one at the same height,
    // or else the later one.
    const LyricItem* ChooseOfVerse(const LyricItem* before, const LyricItem& next) const;
    bool HasLinePart() const;
    int GetNumberLength() const;
    StyledString GetWithoutNumber() const;
    int GetNumberWidth(const PartSelection& part) const;
    int GetNumberStart(const PartSelection& part, const Music& music) const;
    void DrawWords(PagePoint point, int start, MusicPainter& painter) const;
    int GetTextStart(int width, const PartSelection& part, const Music& music) const;
    const LyricItem* FindPrevious() const; // in the verse; null: none, or too far away
    const StyledString& GetDrawnText() const;
    void DrawHyphens(PagePoint from, int end, MusicPainter& painter) const;
    void DrawWideTie(PagePoint textStart, MusicPainter& painter, DrawnStaveState& state) const;

    StyledString text_;
    mutable std::shared_ptr<StyledString> joinedText_; // with letters shaped as in the whole word
    Syllable syllable_ = Syllable::EndOfWord;
    int32_t numNotes_ = 1;
};
