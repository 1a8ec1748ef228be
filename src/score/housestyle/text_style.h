#pragma once

#include "score/housestyle/style_with_id.h"
#include "score/options/editable_type_options.h"
#include "score/parts/part_map.h"

// How a text looks and where it stands: every text of a score, and every symbol, is drawn in one.
//
// Measured texts are kept, so every change raises the version that they compare.
class TextStyle : public StyleWithId {
public:
    // Bits that files keep. Bits 0 to 4: the staves of a system over which system text is drawn.
    enum Flag : uint32_t {
        StaffText = 1 << 5, // clear: text of the whole system
        Box = 1 << 6,
        Circle = 1 << 7,
        PageAligned = 1 << 8,
        AtNotes = 1 << 9, // Space goes on to the next note
        Bold = 1 << 11,
        Italic = 1 << 12,
        Underline = 1 << 13,
        MusicFont = 1 << 14,
        Lyrics = 1 << 15,
        LyricVerse = 1 << 16,
        TimeSignatureText = 1 << 17,
        ErasesBackground = 1 << 18,
        Transposes = 1 << 19, // chord symbols
        Plays = 1 << 20,
        AddsItemDx = 1 << 21,   // on the page
        ChordSymbols = 1 << 22, // Space goes on to the next beat
        AddsSystemIndent = 1 << 23,
    };
    enum class Align : uint8_t { Left, Right, Centre, Outside, Inside, LeftMargin };
    // Where the default height counts from.
    enum class Snap : uint8_t {
        AboveStave = 1,
        BelowStave,
        PageTop,
        PageBottom,
        OverStaveHeight,
        UnderStaveHeight,
    };

    TextStyle() = default;
    TextStyle(const StyleId& id, const String& name) : StyleWithId(id, name) {}
    int TypeId() const override { return TypeCode::TextStyle; }

    bool HasFlag(Flag flag) const { return flags_ & flag; }
    uint32_t GetFlags() const { return flags_; }
    void SetFlag(Flag flag, bool on) { Change(flags_, on ? flags_ | flag : flags_ & ~flag); }
    void SetFlags(uint32_t flags) { Change(flags_, flags); }
    bool IsStaffText() const { return HasFlag(StaffText); }
    bool IsForFootnotes() const {
        return IsStaffText() && HasFlag(PageAligned) && snapType_ == Snap::PageBottom;
    }

    const String& GetFontName() const { return fontName_; }
    void SetFontName(const String& name) { Change(fontName_, name); }
    int32_t GetAngle() const { return angle_; } // 8192 to a degree
    void SetAngle(int32_t angle) { Change(angle_, angle); }
    int32_t GetSizes() const { return sizes_; } // from 2 on, texts are smaller on small staves
    void SetSizes(int32_t sizes) { Change(sizes_, sizes); }
    // Distance of lines, in percent of a line's height.
    uint8_t GetLeading() const { return leading_; }
    void SetLeading(uint8_t percent) { Change(leading_, percent); }
    Align GetAlignment() const { return alignment_; }
    void SetAlignment(Align alignment) { Change(alignment_, alignment); }
    Snap GetSnapType() const { return snapType_; }
    void SetSnapType(Snap snap) { Change(snapType_, snap); }
    bool CountsFromLines() const { // from the edges of the stave, and not from its middle
        return snapType_ == Snap::OverStaveHeight || snapType_ == Snap::UnderStaveHeight;
    }
    uint8_t GetRepeatType() const { return repeatType_; } // 1 even, 2 odd, 3 all pages
    void SetRepeatType(uint8_t type) { Change(repeatType_, type); }
    bool IsNotOnFirstPage() const { return notOnFirstPage_; }
    void SetNotOnFirstPage(bool on) { Change(notOnFirstPage_, on); }
    const String& GetMusicTerms() const { return musicTerms_; }
    void SetMusicTerms(const String& terms) { Change(musicTerms_, terms); }

    // Room between a text and its box, or what it erases, in percent of its height.
    struct Margins {
        uint8_t top = 0;
        uint8_t bottom = 10;
        uint8_t left = 30;
        uint8_t right = 30;
        bool operator==(const Margins&) const = default;
    };
    const Margins& GetMargins() const { return margins_; }
    void SetMargins(const Margins& margins) { Change(margins_, margins); }

    // Sizes, in 1/32 spaces. A fixed size keeps its height on paper: it was set for one stave
    // height (in millimetres) and follows when staves grow or shrink.
    bool HasFixedSize(const PartSelection& part) const {
        return part.part == kFullScore ? fixedInScore_ : fixedInParts_;
    }
    void SetScoreHeight(int16_t height, bool fixed = false, float staveHeight = 0);
    void SetPartHeight(int16_t height, bool fixed = false, float staveHeight = 0);
    void SetStaveHeightInForce(const PartSelection& part, float mm);
    int16_t GetScaledSize(const PartSelection& part = PartSelection()) const;

    // Where new texts stand.
    const EditableTypeOptions& GetDefaultPosition() const { return position_; }
    void SetDefaultPosition(const EditableTypeOptions& position) { Change(position_, position); }
    const EditableTypeOptions& DefaultPosition(const MusicOptions&) const override {
        return position_;
    }
    int16_t GetDefaultY(const PartSelection& part, int staveHeight) const;
    // Where texts stand that nobody moved: on their own side of the stave; as far from its middle
    // on the other side, or hanging there.
    std::array<int, 3> GetUsualHeights(const PartSelection& part, int staveHeight) const;
    bool IsDefaultY(const PartSelection& part, int staveHeight, int y) const;

    // Whether texts can change from one style to the other without becoming something else.
    bool IsCompatible(const TextStyle& other) const;
    bool IsInterchangeable(const TextStyle& other) const;

    String IdPrefix() const override;

    static uint32_t GetStylesVersion() { return stylesVersion_; }
    static void Invalidate() { ++stylesVersion_; }

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

private:
    template <typename T>
    void Change(T& field, const T& value) {
        field = value;
        Invalidate();
    }
    void SetReferenceStaveHeight(float mm, int16_t& otherHeight);

    static uint32_t stylesVersion_;

    uint32_t flags_ = StaffText;
    int16_t scoreHeight_ = 0;
    int16_t partHeight_ = 0;
    float referenceStaveHeight_ = 0;
    PartMap<float> staveHeight_{0};
    bool fixedInScore_ = false;
    bool fixedInParts_ = false;
    int32_t angle_ = 0;
    String fontName_;
    Margins margins_;
    int32_t sizes_ = 2;
    uint8_t leading_ = 100;
    Align alignment_ = Align::Left;
    Snap snapType_ = Snap::AboveStave;
    uint8_t repeatType_ = 0;
    bool notOnFirstPage_ = true;
    String musicTerms_;
    EditableTypeOptions position_;
};
