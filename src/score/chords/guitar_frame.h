#pragma once

#include "score/chords/chord_name.h"
#include "score/chords/frame_string.h"
#include "score/housestyle/stave_type.h"
#include "score/items/item.h"
#include "score/text/styled_string.h"

#include <utility>
#include <vector>

class FrameMeasures;
class HouseStyle;
class TreeNode;
struct PagePoint;

// A chord diagram: how a chord is fingered on a fretted instrument, with the name of the chord
// above it. The tuning of a stave type gives the strings.
//
// Its point is the middle of the diagram, as high as the stave's top line by default: the grid
// begins two spaces above it, and the row of fingerings has its place between them.
class GuitarFrame : public Item {
public:
    explicit GuitarFrame(StaveType* type = nullptr, int16_t position = 0);
    // A diagram in the text styles of its score. No string is played yet.
    GuitarFrame(StaveType* type, const ChordName& chord, const HouseStyle& house);
    GuitarFrame(const GuitarFrame& other) = default;
    // At the place, and in the parts, of another item.
    GuitarFrame(const Item& place, const GuitarFrame& frame);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<GuitarFrame>(*this); }
    int TypeId() const override { return TypeCode::GuitarFrame; }
    // Looks and shape, wherever the diagrams stand.
    bool LooksLike(const GuitarFrame& other) const;

    StaveType* GetStaveType() const { return type_; }
    const FrameStringArray& GetStrings() const { return strings_; }
    int GetNumStrings() const { return static_cast<int>(strings_.size()); }
    bool SetString(int index, const FrameString& string); // whether it was so before
    void SetStrings(const FrameStringArray& strings);
    FrameString::State GetFretState(int index) const {
        return static_cast<FrameString::State>(strings_[index].fretState);
    }
    int GetStringFret(int index) const; // -1 for a string that is not played
    // The strings that are played, with their frets.
    std::vector<std::pair<int, int>> GetFrettedStrings() const;
    // Whether the other one leaves out some of the strings that are played here, and no more.
    bool ContainsShape(const GuitarFrame& other) const;

    // The chord, and its name: that of the chord, unless another one was typed.
    const ChordName& GetChord() const { return chord_; }
    void SetDescription(const ChordName& chord);
    const StyledString& GetChordName() const { return chordName_; }
    String GetChordNameText() const { return chordName_.GetPlainText({}); }
    bool HasCustomChordName() const { return customChordName_; }
    void SetCustomChordName(const String& name);
    void ResetChordName();

    bool ShowsName() const { return showName_; }
    void SetShown(bool name, bool frame) {
        showName_ = name;
        showFrame_ = frame;
    }

    // One character for every string, "-" for none.
    const String& GetFingerings() const { return fingerings_; }
    void SetFingerings(const String& fingerings);
    bool HasNoFingerings() const;
    bool ShowsFingerings() const { return showFingerings_; }
    void SetShowsFingerings(bool on) { showFingerings_ = on; }

    int GetHighestFret() const; // 0: no string is stopped
    // The fret of the top row when `frets` rows are drawn.
    int GetFirstFret(int frets) const;
    int GetLowestFret() const { return static_cast<int>(lowestFret_); }
    // Draws from this fret whatever the shape is, or from the first one that is stopped above it.
    void FixLowestFret(int fret);
    void KeepLowestFret(int fret);
    // Lists and dialogs draw in the same size whatever the engraving rules say.
    void SetDrawStandardSize(bool on) { drawStandardSize_ = on; }

    // Transposing keeps the shape playable: the chord gets the first shape that is found for it.
    // Without any, its name remains.
    void MoveVertically(int16_t steps, int16_t quarterTones,
                        const BarEditContext& context) override;
    void MoveWithinKey(int steps, int sharps, const BarEditContext& context);

    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void RemapStyles(const StyleMapper& mapper) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;

    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;
    void DrawFrame(MusicPainter& painter, PagePoint point) const;
    bool NamesChord() const override { return true; }
    // From its middle, in 1/32 spaces.
    struct Reach {
        int left = 0;
        int right = 0;
    };
    Reach GetReach(const Music& music, const PartSelection& part) const;
    int16_t GetDefaultY(const PartSelection& part, const StaveState& state) const;
    bool IsMoved(const StaveState& state, int place) const override;
    void DrawChordNameOnly(MusicPainter& painter, PagePoint point) const;
    // How high its grid begins above the point that it is drawn at.
    static constexpr int kGridAbovePoint = 64;

    // As files of diagrams for import hold them. Null for one whose strings, styles or chord the
    // house style doesn't know.
    std::unique_ptr<TreeNode> ToTreeNode() const;
    static std::shared_ptr<GuitarFrame> FromTreeNode(const TreeNode& node, const HouseStyle& house);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

protected:
    void CountStyleUses(int delta) override;

private:
    // What transposing changes.
    struct Shape {
        FrameStringArray strings;
        ChordName chord;
        String name;
        String fingerings;
        uint32_t lowestFret = 1;
        bool hasCustomName = false;
        bool showsFrame = true;
    };

    void MakeStrings();
    void ReadStrings(ScoreInStream& stream);
    void ReadOldName();
    Shape GetShape() const;
    void SetShape(const Shape& shape, const BarEditContext& context);
    template <typename Move>
    void MoveChord(Move move, const BarEditContext& context);
    StyledString GetShownName(const Music* music) const;
    void DrawGrid(MusicPainter& painter, PagePoint middle, const FrameMeasures& measures) const;
    void DrawStrings(MusicPainter& painter, PagePoint middle, const FrameMeasures& measures,
                     int firstFret) const;
    void DrawBarre(MusicPainter& painter, PagePoint middle, const FrameMeasures& measures,
                   int firstString, int lastString, int row) const;
    void DrawFirstFret(MusicPainter& painter, PagePoint middle, const FrameMeasures& measures,
                       int fret) const;
    StyledString GetFretNumber(int fret, const MusicOptions& rules) const;
    void DrawFingerings(MusicPainter& painter, PagePoint middle,
                        const FrameMeasures& measures) const;
    void DrawName(MusicPainter& painter, PagePoint point) const;

    StyleRef<StaveType> type_;
    FrameStringArray strings_;
    StyledString chordName_;
    StyledString fretNumber_;
    bool customChordName_ = false;
    bool showName_ = true;
    bool showFrame_ = true;
    bool lowestFretResetOnDraw_ = true;
    bool fixedLowestFret_ = false;
    bool drawStandardSize_ = false;
    uint32_t lowestFret_ = 1;
    String fingerings_;
    bool showFingerings_ = false;
    StyleRef<TextStyle> fingeringStyle_;
    ChordName chord_{0, 0, 0};
};
