#pragma once

#include "core/text/text.h"
#include "score/editable.h"
#include "score/housestyle/style_ref.h"
#include "score/housestyle/text_style.h"
#include "score/text/text_extents.h"

#include <cstdint>
#include <memory>

class AtomicTextStyleChange;
class DrawingContext;
class FontFace;
class MusicFontSource;
class MusicPainter;
class StyleMapper;
class StyledTextLayout;
struct DrawRequest;
struct PagePoint;

// How a text is drawn at a point.
struct TextDrawing {
    TextStyle::Align alignment = TextStyle::Align::Left; // Left, Right or Centre
    bool hasAngle = false;                               // else the angle of the text style
    float angle = 0;                                     // radians
    bool marginInside = false; // the point is the edge of the box around the text
};

// Where a text came to stand.
struct DrawnText {
    int32_t left = 0;
    int32_t bottom = 0;
};

// The rich text of a score: everything written in it is one of these. Codes between backslashes
// (see text_style_change.h) change font, size, bold, italic and underline, break lines, and stand
// for values of the score; a text style gives what they change from. A backslash that is meant as
// such is written as three.
class StyledString : public Editable {
public:
    StyledString();
    explicit StyledString(const String& text, TextStyle* style = nullptr,
                          const MusicFontSource* owner = nullptr);
    StyledString(const StyledString& other);
    StyledString& operator=(const StyledString& other); // the shown flag stays
    ~StyledString() override;
    int TypeId() const override { return TypeCode::StyledString; }

    // The text with its codes, and without: lines are joined by spaces. Asked for letters, it gives
    // the meaning of characters in the fonts of chord symbols.
    const String& GetText() const { return text_; }
    String GetPlainText(const PartSelection& part, bool chordLetters = false) const;
    bool IsEmpty() const { return text_.IsEmpty(); }
    bool ContainsText(const String& text) const;
    bool HasWildcards(const PartSelection& part, bool resolvableOnly) const;

    TextStyle* GetTextStyle() const { return style_; }
    const MusicFontSource* GetOwner() const { return owner_; }
    void SetOwner(const MusicFontSource* owner) { owner_ = owner; }

    // Without undo, for building texts.
    void SetText(const String& text);
    void AppendText(const String& text) { SetText(text_ + text); }
    void AppendStyleChange(const AtomicTextStyleChange& change);
    void AppendFontCodes(const FontFace& font);
    void SetTextStyle(TextStyle* style);
    void CountStyleUse(bool on) { style_.SetCounted(on); }
    // The text comes from another score: the most similar style of this one.
    void RebindStyle(const StyleMapper& mapper);

    // Edits. Nothing is recorded when nothing changes.
    void SetTextUndoable(const String& text, const BarEditContext& context);
    void SetTextStyleUndoable(TextStyle* style, const BarEditContext& context);
    // The in-place editor hides a text while it is edited.
    bool IsShown() const { return isShown_; }
    void SetShown(bool shown, const BarEditContext& context);

    // What holds for the whole text. Mixed texts answer 0 or -1, false and the empty name.
    static constexpr int kMixedSize = -1;
    int GetUniformSize(const PartSelection& part) const;
    bool GetUniformBold(const PartSelection& part) const;
    bool GetUniformItalic(const PartSelection& part) const;
    bool GetUniformUnderline(const PartSelection& part) const;
    String GetUniformFont(const PartSelection& part) const;
    void SetSizeAll(float size, const BarEditContext& context);
    void SetBoldAll(bool on, const BarEditContext& context);
    void SetItalicAll(bool on, const BarEditContext& context);
    void SetUnderlineAll(bool on, const BarEditContext& context);
    void SetFontAll(const String& fontName, const BarEditContext& context);
    // Musical signs take the font of the score that the text belongs to.
    void RefontForScore(const BarEditContext& context);

    const StyledTextLayout& GetLayout(const PartSelection& part) const;
    // Sizes. At full size, and as a painter or a layout would draw it where it stands. All are kept
    // until the text or a text style changes.
    TextExtents Measure(const PartSelection& part) const;
    TextExtents Measure(const DrawingContext& context) const;
    TextEdgeWidths GetEdgeWidths(const PartSelection& part) const;
    // The same for East Asian characters, which syllables are centred on too.
    TextEdgeWidths GetWideEdgeWidths(const PartSelection& part) const;
    int CountWideSpan(const PartSelection& part) const; // characters from the first to the last

    // With the box, circle or erased ground of its style. Answers zeros when nothing is drawn.
    DrawnText Draw(const DrawRequest& request, MusicPainter& painter, PagePoint point,
                   const TextDrawing& drawing = TextDrawing()) const;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;

private:
    struct Cache;

    void ReplaceWholeText(const AtomicTextStyleChange& change, uint32_t replacedKinds,
                          const BarEditContext& context);

    String text_;
    StyleRef<TextStyle> style_;
    const MusicFontSource* owner_ = nullptr;
    bool isShown_ = true;
    mutable std::unique_ptr<Cache> cache_; // made when the text is measured
};
