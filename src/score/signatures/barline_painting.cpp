/*
 * Draws one barline down a system. DrawBarline settles the type and hands over to a BarlinePainter
 * made for this one call, whose Draw walks down the staves, gathers neighbours into vertical runs
 * and draws the lines of each run, then the repeat dots stave by stave. Which staves show a
 * barline, and how high it is there, follows from the stave types on either side of it. The
 * request, pens and position are set up once and shared by these steps.
 */
#include "score/signatures/barline_painting.h"

#include "score/bars/bar.h"
#include "score/bars/section_end.h"
#include "score/bars/system_places.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/signatures/barline_shape.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"

#include <algorithm>

namespace {

constexpr int kRepeatDot = 293; // these are positions in the score's symbols
enum Wing { StartTop = 22, StartBottom, EndTop, EndBottom };

class BarlinePainter {
public:
    BarlinePainter(int x, BarlineType type, MusicPainter& painter, const SystemStaveState& state,
                   const Editable& owner, bool goesOn)
        : x_(x), type_(type), painter_(painter), state_(state), goesOn_(goesOn),
          pens_(*painter.GetMusic(), painter.GetPart()) {
        request_.item = &owner;
        const auto* barline = As<SpecialBarline>(owner);
        const bool isAtStart = barline && barline->Position() == kBarStart;
        // A barline at the bar's start asks for the stave type there; others keep the position
        // just before the bar's end.
        if (isAtStart) position_ = kBarStart;
        // What changes there is for the next section.
        const Music& music = *painter.GetMusic();
        const int bar = state.GetBarIndex();
        // After the last bar, or before a section that is placed elsewhere, there is no next bar
        // whose stave types could matter. A barline at the start stands with its own bar, so it is
        // exempt.
        if (!isAtStart && (bar >= music.GetNumBars() ||
                           IsNextSectionElsewhere(music, bar, painter.GetPart().part)))
            goesOn_ = false;
    }

    void Draw();

private:
    // Top and bottom of the lines, in page units.
    struct Run {
        // Heights grow upwards, so top is the larger number.
        int top;
        int bottom;
    };

    // These three types are drawn for each stave by itself; the others may run through a group.
    bool IsJoined() const {
        return type_ != BarlineType::BetweenStaves && type_ != BarlineType::Ticks &&
               type_ != BarlineType::Short;
    }
    // Without a stave type the stave counts as an ordinary one of five lines, here and in the
    // measures below.
    static bool HasLines(const StaveType* type) {
        return !type || (type->StaveLines > 0 && type->Barlines);
    }
    // A stave that ends or comes back within the system does so with a barline, and five lines are
    // closed by one of their height where a single line follows.
    const StaveType* TypeOf(const DrawnStave& stave) const {
        constexpr int16_t afterChanges = 1; // which stand where a bar begins
        const StaveType* const before = state_.GetStaveTypeOf(stave, position_);
        if (position_ != kBarStart && !goesOn_) return before;
        // The bar to the right of the barline: at the end of bar 7 it is 8, so bars 7 and 8 are
        // asked for changes; at the start of bar 7 it is 7, so bars 6 and 7 are.
        const int bar = state_.GetBarIndex() + (position_ == kBarStart ? 0 : 1);
        const auto hasChanges = [&](int index) {
            return stave.stave->GetBarAt(index)->HasStaveTypeChanges();
        };
        if (!hasChanges(bar - 1) && !hasChanges(bar)) return before;
        const StaveType* const after =
            stave.stave->GetStaveTypeAt(bar, afterChanges, state_.GetPart());
        // A side without lines gives way to the one that has them; if neither has, the stave gets
        // no barline. Equal heights keep the type before.
        if (!HasLines(before) || !HasLines(after)) return HasLines(after) ? after : before;
        return HalfHeight(after) > HalfHeight(before) ? after : before;
    }
    bool IsShown(const DrawnStave& stave) const { return HasLines(TypeOf(stave)); }
    static int HalfHeight(const StaveType* type) {
        // BarlineDy changes the length at both ends. Five lines span four spaces, hence two spaces
        // where there is no type.
        return type ? type->Height() / 2 + type->BarlineDy : 2 * kSpace;
    }
    int AtSizeOf(const DrawnStave& stave, int length) const {
        const PartSelection& part = painter_.GetPart();
        if (!stave.stave->Small().Get(part)) return length;
        return painter_.GetEngravingRules()->ScaleForSize(part, length, SmallStaveSize);
    }
    int HalfHeight(const DrawnStave& stave) const {
        return AtSizeOf(stave, HalfHeight(TypeOf(stave)));
    }
    void DrawLine(const PenStyle* pen, int x, Run run, const LinePattern& pattern = {}) {
        painter_.DrawStyledLine(request_, pen, {x, run.top}, {x, run.bottom}, pattern);
    }
    void DrawWings(int x, Run run, int top, int bottom) {
        if (!painter_.GetEngravingRules()->GetWingedRepeats(painter_.GetPart())) return;
        painter_.DrawSymbolByIndex(request_, top, {x, run.top});
        painter_.DrawSymbolByIndex(request_, bottom, {x, run.bottom});
    }
    void DrawRun(Run run, const DrawnStave* above);
    // By them, the barline is drawn on to other staves.
    void DrawEnds(const Barline& group, Run run) {
        enum { Top = 0, Bottom = 2 };
        constexpr uint8_t overBarline = 1;
        painter_.DrawHandle(group, Top, overBarline, {x_, run.top});
        painter_.DrawHandle(group, Bottom, overBarline, {x_, run.bottom});
    }
    void DrawDots(const DrawnStave& stave);

    int x_;
    BarlineType type_;
    MusicPainter& painter_;
    const SystemStaveState& state_;
    bool goesOn_;
    BarlinePens pens_;
    DrawRequest request_;
    int16_t position_ = kBarEnd - 1; // before the changes that stand there for the next bar
};

// Each pass takes one run. With four shown staves and one group, over the first two, the runs are
// 0 to 1, then 2, then 3, as i jumps to the last stave taken.
void BarlinePainter::Draw() {
    const auto& groups = painter_.GetMusic()->GetInstruments().GetBarlines(painter_.GetPart().part);
    const std::vector<DrawnStave>& staves = state_.GetStaves();
    const DrawnStave* above = nullptr;
    for (size_t i = 0; i < staves.size(); ++i) {
        const DrawnStave& first = staves[i];
        if (!IsShown(first)) continue;
        const Barline* const group = IsJoined() ? FindContaining(groups, *first.stave) : nullptr;
        size_t last = i;
        const auto isJoined = [&](const DrawnStave& stave) {
            return group && group->Contains(*stave.stave) && IsShown(stave);
        };
        // A stave without a barline ends the run, so a group with such a stave in its middle is
        // drawn in two pieces.
        while (last + 1 < staves.size() && isJoined(staves[last + 1]))
            ++last;
        const Run run{first.y + HalfHeight(first), staves[last].y - HalfHeight(staves[last])};
        // Ticks cross the upper line, also where barlines are longer than the stave is high.
        const StaveType* const type = TypeOf(first);
        const int line = first.y + AtSizeOf(first, type ? type->Height() / 2 : 2 * kSpace);
        DrawRun(type_ == BarlineType::Ticks ? Run{line, run.bottom} : run, above);
        if (group) DrawEnds(*group, run);
        // Staves that are not shown never get here, so a line between staves spans them.
        above = &staves[last];
        i = last;
    }
    // Dots belong to each shown stave, also within a joined run, so they need a loop of their own.
    if (type_ != BarlineType::StartRepeat && type_ != BarlineType::EndRepeat) return;
    for (const DrawnStave& stave : staves)
        if (IsShown(stave)) DrawDots(stave);
}

void BarlinePainter::DrawRun(Run run, const DrawnStave* above) {
    const int middle = (run.top + run.bottom) / 2;
    switch (type_) {
    case BarlineType::StartRepeat: {
        // DrawLine takes the middle of a line, so half its width is added to the left edge. With
        // thick 16, thin 4 and finalGap 12, the middles lie at x_ + 8 and x_ + 30, and DrawDots
        // begins at x_ + 44.
        const int thick = x_ + pens_.thick / 2;
        DrawLine(pens_.thickPen, thick, run);
        DrawWings(thick, run, StartTop, StartBottom);
        return DrawLine(pens_.doublePen, x_ + pens_.thick + pens_.finalGap + pens_.thin / 2, run);
    }
    case BarlineType::EndRepeat: {
        // The mirror image: dots from x_, then thin, then thick. With dots 10, thick 16, thin 4
        // and finalGap 12, start is x_ + 22, the middles are x_ + 24 and x_ + 46, and the right
        // edge, x_ + 54, agrees with BarlinePens::GetWidth.
        const int start = x_ + pens_.dots + pens_.finalGap;
        const int thick = start + pens_.thin + pens_.finalGap + (pens_.thick + 1) / 2;
        DrawLine(pens_.doublePen, start + (pens_.thin + 1) / 2, run);
        DrawLine(pens_.thickPen, thick, run);
        return DrawWings(thick, run, EndTop, EndBottom);
    }
    case BarlineType::Dotted:
        return DrawLine(pens_.dashedPen, x_ + (pens_.dashed + 1) / 2, run, {.gap = 24, .dash = 16});
    case BarlineType::Double: {
        // With thin 4 and doubleGap 12 the lines cover 0 to 4 and 16 to 20 from x_. The added 1
        // rounds half of an odd width up.
        const int first = x_ + (pens_.thin + 1) / 2;
        DrawLine(pens_.doublePen, first, run);
        return DrawLine(pens_.doublePen, first + pens_.doubleGap + pens_.thin, run);
    }
    case BarlineType::Final:
        DrawLine(pens_.doublePen, x_ + (pens_.thin + 1) / 2, run);
        return DrawLine(pens_.thickPen, x_ + pens_.thin + pens_.finalGap + (pens_.thick + 1) / 2,
                        run);
    case BarlineType::Invisible: {
        // Seen only where hidden objects are shown.
        const uint8_t flags = request_.flags;
        // The request serves later runs too, so its flags are put back afterwards.
        request_.flags = DrawRequest::Selectable | DrawRequest::Hidden;
        DrawLine(pens_.plainPen, x_ + (pens_.plain + 1) / 2, run);
        request_.flags = flags;
        return;
    }
    case BarlineType::BetweenStaves:
        // The topmost shown stave has nothing above it and draws no line.
        if (above)
            DrawLine(pens_.plainPen, x_ - pens_.plain / 2,
                     {above->y - HalfHeight(*above), run.top});
        return;
    case BarlineType::Ticks:
        // Draw passes the stave's upper line as run.top here, so the tick reaches half a space to
        // either side of it.
        return DrawLine(pens_.plainPen, x_ - pens_.plain / 2,
                        {run.top + kSpace / 2, run.top - kSpace / 2});
    case BarlineType::Short:
        return DrawLine(pens_.plainPen, x_ - pens_.plain / 2, {middle + kSpace, middle - kSpace});
    default:
        // Half the pen to the left puts the right edge of the line at x_, unlike a double or final
        // barline, which begins there.
        return DrawLine(pens_.plainPen, x_ - pens_.plain / 2, run);
    }
}

// Two dots in the spaces around the middle.
void BarlinePainter::DrawDots(const DrawnStave& stave) {
    const StaveType* const type = TypeOf(stave);
    const int separation = type ? type->StaveLineSeparation : kSpace;
    const int lines = type ? type->StaveLines : 5;
    // Half a separation suits three or five lines: the dots sit on either side of the middle line.
    // From seven lines on, an odd number puts them one space further out.
    int distance = separation / 2;
    // With an even number the middle is itself a space, so the dots go to the spaces next to it;
    // where lines are two spaces apart or more, both fit into the middle one.
    if (lines % 2 == 0)
        distance = separation > 2 * kSpace - 1 ? kSpace / 2 : separation;
    else if (lines >= 7)
        distance = separation + separation / 2;

    const Symbol& dot = painter_.GetMusic()->GetHouseStyle().Symbols().At(kRepeatDot);
    const int start =
        type_ == BarlineType::StartRepeat ? x_ + pens_.thick + pens_.thin + 2 * pens_.finalGap : x_;
    // The symbol's left extent is taken off so that the dot itself, not its origin, begins at
    // start.
    const int x = start - dot.GetExtents(painter_.GetPart()).left;
    for (int y : {distance, -distance})
        painter_.DrawSymbol(request_, dot, {x, stave.y + AtSizeOf(stave, y)});
}

} // namespace

void DrawBarline(int x, MusicPainter& painter, const SystemStaveState& state, const Editable& owner,
                 bool goesOn) {
    const int32_t ordinary = painter.GetEngravingRules()->GetDefaultBarlineType();
    // The option is a plain number; one outside the enumeration counts as Normal. A special
    // barline's own type goes before it.
    const bool isKnown = ordinary >= 0 && ordinary < static_cast<int32_t>(BarlineType::Count);
    const auto* barline = As<SpecialBarline>(owner);
    BarlineType type = barline   ? barline->GetBarlineType()
                       : isKnown ? static_cast<BarlineType>(ordinary)
                                 : BarlineType::Normal;
    // The part of one singer has nothing between its staves, and bars to count all the same.
    const bool isSingleStave =
        painter.GetPart().part != kFullScore && state.GetStaves().size() == 1;
    if (type == BarlineType::BetweenStaves && isSingleStave) type = BarlineType::Normal;
    BarlinePainter(x, type, painter, state, owner, goesOn).Draw();
}
