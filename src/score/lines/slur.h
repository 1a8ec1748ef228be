#pragma once

#include "score/lines/line.h"
#include "score/lines/slur_mid_point.h"
#include "score/painting/page_geometry.h"

#include <memory>
#include <vector>

struct DrawRequest;
struct SlurShapePoint;

// A curve between two chords, shaped by its mid points: points of the curve's pieces alternate with
// the joints between them, so that one, three, five ... of them make a slur.
//
// A magnetic slur is placed by the notes at its ends, which may put it on their other side: then it
// is flipped in that part, and its heights are stored negated. The getters and setters of heights
// speak of the slur as it is seen.
//
// Guitar bends and slides are slurs too.
class Slur : public Line {
public:
    enum class Magnetic : uint8_t { No, Yes, Flipped };
    static constexpr int kFirstMidPointHandle = 17;

    explicit Slur(int16_t position = 0, uint8_t voices = 1, int32_t duration = 0,
                  LineStyle* style = nullptr, int16_t dx = 0, int16_t dy = 0, int16_t rhDx = 0,
                  int16_t rhDy = 0, Magnetic magnetic = Magnetic::No, uint8_t startNote = 0,
                  uint8_t endNote = 0, bool isBend = false);
    Slur(const Slur& other);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<Slur>(*this); }
    int TypeId() const override { return TypeCode::Slur; }

    int CountMidPoints() const { return static_cast<int>(midPoints_.size()); }
    const SlurMidPoint& GetMidPoint(int index) const { return *midPoints_[index]; }
    // The mid points as they are seen in a part. One that was never shaped has the standard curve.
    std::vector<SlurShapePoint> GetShape(const PartSelection& part) const;
    // Without undo, while a slur is built.
    void AppendMidPoint(const SlurMidPoint& point);
    void InsertMidPoint(std::shared_ptr<SlurMidPoint> point, int index,
                        const BarEditContext& context);
    void RemoveMidPoint(int index, const BarEditContext& context);
    static int GetMidPointHandle(int index) { return index + kFirstMidPointHandle; }
    // Beside the end or shape point that the handle stands for.
    void AddShapePoint(int handle, const BarEditContext& context);
    bool RemoveSelectedShapePoints(const BitMask192& handles, const BarEditContext& context);
    // Where the user takes hold of a mid point: seen from the start of the curve as it is drawn,
    // in the coordinates of its stave. The baseline leads to the curve's end.
    struct Grip {
        int index = 0;
        PagePoint baseline;
        PagePoint point;
    };
    // So that the curve passes there.
    void DragMidPoint(const Grip& to, const MusicOptions& rules, const BarEditContext& context);

    bool IsMagnetic() const override { return isMagnetic_; }
    bool IsBend() const override { return isBend_; }
    bool IsSlide() const { return isSlide_; }
    bool IsSlideFlipped() const { return isSlideFlipped_; }
    void SetSlideFlipped(bool on) { isSlideFlipped_ = on; } // without undo
    // Which note of the chord at either end it belongs to.
    int GetNoteIndex(bool atStart) const { return atStart ? startNote_ : endNote_; }
    bool IsMagneticSlurFlipped(const PartSelection& part) const { return userFlip_.Get(part); }
    void SetMagnetic(bool on, const BarEditContext& context);
    void SetMagneticSlurFlipped(bool on, const BarEditContext& context);
    void SetNoteIndex(bool atStart, uint8_t index, const BarEditContext& context);

    // Whether the notes put the slur on their other side when the part was drawn last.
    bool IsFlipped(const PartSelection& part) const override;
    void SetLayoutFlip(const PartSelection& part, bool on) const;

    int16_t GetDy(const PartSelection& part) const override;
    void SetDy(int16_t dy, const BarEditContext& context) override;
    int16_t GetRhDy(const PartSelection& part) const override;
    void SetRhDy(int16_t dy, const BarEditContext& context) override;

    // Back to the standard curve; its places come from the notes again when that is wanted.
    void ResetShape(bool makeMagnetic, const BarEditContext& context);

    // How round the curve is at its own ends, in 1/8192.
    // At the end of a system, the curve goes on to the next one: else each piece is a whole curve.
    virtual bool IsCutAtBreaks(const MusicOptions& rules) const;
    virtual int GetShoulder(const MusicOptions& rules, int width) const;
    virtual int GetThickness() const { return 5; } // half of it, in the middle

    // How one that its notes don't place lies in a part. When it has come to the other side of the
    // stave's middle, it turns over, and jumps further.
    struct Placement {
        int startDy;
        int endDy;
        std::vector<int> heights; // of its mid points
        void TurnOver();
    };
    Placement GetPlacement(const PartSelection& part) const;
    void SetPlacement(const Placement& placement, const BarEditContext& context);
    bool FlipParts(const BitMask192& selected, const BarEditContext& context) override;
    bool AllowsSeveralVoices() const override { return false; }
    void AddHandle(PagePoint point, MusicPainter& painter, int handle,
                   uint8_t priority) const override;
    void FollowNotes(std::span<const SlurAnchor> notes, const NotePlace& place,
                     const MusicOptions& rules, LinePiece& piece) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
    uint32_t DrawColour(const PartSelection& part, bool highlighted, bool ignoreOwn) const override;
    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

    // The middle of the curve that a system shows, in the coordinates of the stave.
    PointList GetCurve(const LinePiece& piece, const PartSelection& part,
                       const MusicOptions& rules) const;
    // What a new slur of a style looks like.
    static void DrawSample(const LineStyle& style, PagePoint from, PagePoint to,
                           MusicPainter& painter);

protected:
    // Whom clicks on the curve find.
    virtual DrawRequest GetDrawRequest(const MusicPainter& painter) const;
    void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                   StaveState& state) const override;

private:
    struct Curve {
        PagePoint start; // of the whole slur, also beyond the system
        PagePoint end;
        std::vector<SlurShapePoint> shape;
        int shoulder;
        PointList points; // what the system shows
    };
    Curve MakeCurve(const LinePiece& piece, PagePoint from, PagePoint to, const PartSelection& part,
                    const MusicOptions& rules) const;
    void ReadFlags(ScoreInStream& stream);
    void ReadMidPoints(ScoreInStream& stream);
    void ReadCalculatedForm(ScoreInStream& stream);
    void DrawBend(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                  const StaveState& state) const;
    void DrawBendOnTablature(const LinePiece& piece, PagePoint from, PagePoint to,
                             MusicPainter& painter, const StaveState& state) const;
    int LimitBetweenNeighbours(int index, int height, const PartSelection& part) const;
    void AddShapePointAt(int index, int position, int height, const BarEditContext& context);
    void SetMidPointHeight(SlurMidPoint& point, int height, const BarEditContext& context);

    std::vector<std::shared_ptr<SlurMidPoint>> midPoints_; // shared with undo records
    mutable PartMap<bool> layoutFlip_;
    PartMap<bool> userFlip_;
    bool isMagnetic_ = false;
    bool isBend_ = false;
    bool isSlide_ = false;
    bool isSlideFlipped_ = false;
    uint8_t startNote_ = 0;
    uint8_t endNote_ = 0;
};
