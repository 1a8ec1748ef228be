#pragma once

#include "score/housestyle/style_ref.h"
#include "score/items/item.h"

#include <cstdint>
#include <span>
#include <vector>

class LineStyle;
struct PagePoint;
struct SlurAnchor;

// A shift of both coordinates.
struct LineOffset {
    int16_t x = 0;
    int16_t y = 0;
    bool operator==(const LineOffset&) const = default;
};

// The piece of a line that stands on one system, in the coordinates of its stave. Fractions are
// 255ths of the line's width: from `from` to `to`.
struct LinePiece {
    static constexpr uint8_t kWhole = 255;

    int startX = 0; // of the line's start, or of the system for a later piece
    int startY = 0; // both heights are those of the whole line's ends
    int endX = 0;   // of the line's end, or of the system's for an earlier piece
    int endY = 0;
    uint8_t from = 0;
    uint8_t to = kWhole;
    int place = 0;                // at which stave of the system: SystemItemPositions
    bool isBetweenStaves = false; // a slur that ends at notes on the stave beside
    int bulge = 0; // how far a slur has to reach out from the line between its ends, at least

    bool HasStart() const { return from == 0; }
    bool HasEnd() const { return to == kWhole; }
    bool IsWhole() const { return HasStart() && HasEnd(); }
};

// A line that starts at an item's place in its bar and lasts for a duration, over as many bars and
// systems as that takes: the plain line, and the base of slurs, hairpins, tuplets, lyrics and all
// others. Its left end stands at the item's offsets, its right end at offsets of its own. Offsets
// are 1/32 spaces, y grows upwards.
//
// Kinds of lines override Clone, TypeId, Serialize and Read (which start with those of Line), and
// DrawPiece when their style does not draw all of them.
class Line : public Item {
public:
    explicit Line(int16_t position = 0, uint8_t voices = 1, int32_t duration = 0,
                  LineStyle* style = nullptr, int16_t dx = 0, int16_t dy = 0, int16_t rhDx = 0,
                  int16_t rhDy = 0);
    Line(const Line& other);
    ~Line() override;
    std::shared_ptr<Item> Clone() const override;
    int TypeId() const override { return TypeCode::Line; }

    // Counted from the item's position. A line without a style is possible.
    int32_t GetDuration() const { return duration_; }
    int32_t GetEnd() const { return GetStart() + duration_; } // in the score
    LineStyle* GetLineStyle() const { return style_; }
    // The right end. That of a vertical line stays above the left one.
    int16_t GetRhDx(const PartSelection& part) const;
    virtual int16_t GetRhDy(const PartSelection& part) const { return rhDy_.Get(part); }
    int16_t GetDefaultRhDx() const;
    // Where a line is broken between systems: the end of the earlier piece, the start of the later.
    LineOffset GetFirstSegmentOffset(const PartSelection& part) const {
        return breakEnd_.Get(part);
    }
    LineOffset GetSecondSegmentOffset(const PartSelection& part) const {
        return breakStart_.Get(part);
    }

    void SetDuration(int32_t duration, const BarEditContext& context);
    void SetRhDx(int16_t dx, const BarEditContext& context);
    virtual void SetRhDy(int16_t dy, const BarEditContext& context);
    // Each coordinate is limited to -256..256.
    void SetFirstSegmentOffset(LineOffset offset, const BarEditContext& context);
    void SetSecondSegmentOffset(LineOffset offset, const BarEditContext& context);
    // For building a line, before it is in a bar.
    void SetDurationRaw(int32_t duration) { duration_ = duration; }

    // Placed by the notes under it instead of by the user.
    virtual bool IsMagnetic() const { return false; }
    virtual bool IsBend() const { return false; }
    virtual bool IsFlipped(const PartSelection&) const { return false; }

    void ResetSegmentOffsets(bool x, bool y, const BarEditContext& context);

    // Handles, by which the user selects and drags parts of a line; the number is the bit of the
    // selection's mask.
    enum Handle : int {
        StartHandle = 0,
        WholeHandle = 1,
        BreakEndHandle = 2,
        BreakStartHandle = 3,
        BreakMiddleHandle = 4,
        EndHandle = 5,
        NoHandle = -1,
    };
    static constexpr uint8_t kHandlePriority = 255;
    static constexpr uint8_t kBreakHandlePriority = 128;
    static constexpr uint8_t kSlurEndPriority = 191;
    virtual void AddHandle(PagePoint point, MusicPainter& painter, int handle,
                           uint8_t priority = kHandlePriority) const;

    // Moves the ends of a piece to the chords of its system, for lines that the notes place.
    struct NotePlace {
        int32_t start; // of the line, in the score
        int32_t end;
        PartSelection part;
        std::span<const SlurAnchor> notesBeyond = {}; // the system, up to the end of its slurs
    };
    virtual void FollowNotes(std::span<const SlurAnchor>, const NotePlace&, const MusicOptions&,
                             LinePiece&) const {}
    // Draws the part of the line that one system shows: finds its ends, and leaves the rest to
    // DrawPiece.
    virtual void Draw(const LinePiece& piece, MusicPainter& painter, DrawnStaveState& state) const;
    // For no line in particular: lists of styles, previews. The piece tells which ends it has.
    static void DrawStyleSample(LineStyle& style, PagePoint from, PagePoint to,
                                MusicPainter& painter, const LinePiece& piece = {});

    bool IsLine() const override { return true; }
    bool IsVoiced() const override { return true; }
    bool AllowsSeveralVoices() const override { return !IsMagnetic(); }
    bool ChangesDrawState(int16_t barLength) const override {
        return barLength < Position() + duration_;
    }
    int GetMultirestJoining(const PartSelection&, const StaveState&, bool atSystemStart,
                            bool hidden, int) const override {
        return atSystemStart || hidden ? 2 : 0;
    }
    void RemapStyles(const StyleMapper& mapper) override;

    void EnterDrawnRange(DrawnStaveState& state, int32_t firstPosition) const override;
    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;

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
    bool IsMoved(const StaveState& state, int place) const override;
    const EditableTypeOptions& DefaultPosition(const MusicOptions& rules) const override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

protected:
    // One straight piece between its final ends, with the decorations of the ends that it has.
    virtual void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to,
                           MusicPainter& painter, StaveState& state) const;
    // Where a piece begins and ends on its system.
    void FindEnds(const LinePiece& piece, const PartSelection& part, PagePoint& from,
                  PagePoint& to) const;
    void CountStyleUses(int delta) override;

private:
    StyleRef<LineStyle> style_;
    int32_t duration_ = 0;
    PartMap<int16_t> rhDx_;
    PartMap<int16_t> rhDy_;
    PartMap<LineOffset> breakEnd_;
    PartMap<LineOffset> breakStart_;
};
