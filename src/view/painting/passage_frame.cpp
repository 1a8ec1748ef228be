/*
 * Draws a coloured outline round the staves of a selected passage, once for each system of the
 * page that the passage touches. DrawPassageFrame clips the passage to a system and settles the
 * left and right edges; FrameStaves then splits the selected staves into runs of neighbours and
 * outlines each run, with HalfHeightOf giving the distance from a middle line to the edge. Nothing
 * is kept between calls: it is all worked out anew from the selection and the layout.
 */
#include "view/painting/passage_frame.h"

#include "graphics/gui_pen.h"
#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

constexpr Colour kPassageColour = 0x7C94EC;
constexpr Colour kSystemPassageColour = 0xB26AD0;

// Bars within a multirest have no place of their own: the frame goes to its edge.
int StartOf(const System& system, const LayoutSource& source, const BarPlace& place) {
    // A bar inside a multirest is replaced by the first bar of that multirest, because the spacing
    // is looked up there.
    const int first = system.StepFirstBar(place.bar);
    const bool isMultirest = system.StepLastBar(place.bar) > first;
    return source.music.GetScoreBar(first).GetXForPosition(
        source.part.part, isMultirest ? kBarStart : place.position);
}

// What begins at the end of the passage is in it: the frame goes around it.
int EndOf(const System& system, const LayoutSource& source, const BarPlace& place) {
    const int first = system.StepFirstBar(place.bar);
    const SpacingList& entries = source.music.GetScoreBar(first).GetSpacings(source.part.part);
    // With entries at positions 0, 256 and 512, an end at 256 puts the edge at the x of 512. An
    // end at 512 finds no later entry, so the edge is the end of the bar.
    const int next = entries.FindAfter(place.position);
    const bool isMultirest = system.StepLastBar(place.bar) > first;
    return isMultirest || next >= entries.Count() ? entries.GetX(kBarEnd, false)
                                                  : entries[next].GetX();
}

// From its middle line. An ossia has lines in some bars of its system alone.
int HalfHeightOf(const StaveLayout& stave, const System& system, const LayoutSource& source) {
    // Stays 0 if the stave has no type anywhere in this system; the frame then keeps only the gap
    // around the middle line.
    int highest = 0;
    for (int bar = system.GetFirstBar(); bar < system.GetEndBar(); ++bar)
        for (const int16_t position : {kBarStart, kBarEnd})
            if (const StaveType* const type =
                    stave.stave->GetStaveTypeAt(bar, position, source.part))
                highest = std::max(highest, type->Height());
    // Size 1 stands for a stave that is small in this part, 0 for one of normal size.
    const int size = stave.stave->Small().Get(source.part) ? 1 : 0;
    // Halved because stave.y is the middle line: a scaled height of 128 reaches 64 up and 64 down.
    return source.Rules().ScaleForSize(source.part, highest, size) / 2;
}

// Staves that stand together share a frame.
void FrameStaves(const System& system, const LayoutSource& source, const StaveSet& selected,
                 int left, int right, const GuiPen& pen, MusicPainter& painter) {
    const int gap = source.Rules().GetRangeSelectionGap();
    const std::vector<StaveLayout>& staves = system.GetStaves();
    const auto isSelected = [&](const StaveLayout& stave) {
        return selected.Contains(stave.index);
    };
    // Neighbours are those in the system's own list, whatever their index. If it holds staves 0, 2
    // and 5, and 0 and 2 are selected, these two share one frame.
    for (auto first = staves.begin(); first != staves.end();) {
        first = std::find_if(first, staves.end(), isSelected);
        if (first == staves.end()) return;
        const auto end = std::find_if_not(first, staves.end(), isSelected);
        // The run holds at least the stave that first points to, so end is past it and std::prev
        // is valid.
        const StaveLayout& last = *std::prev(end);
        painter.FrameRect({left, first->y + HalfHeightOf(*first, system, source) + gap, right,
                           last.y - HalfHeightOf(last, system, source) - gap},
                          pen);
        first = end;
    }
}

} // namespace

void DrawPassageFrame(const Page& page, MusicPainter& painter) {
    const Music& music = page.GetSource().music;
    const MusicSelectionList& selection = music.GetSelectionList();
    if (!selection.IsRange()) return;
    const SelectionRange& range = selection.GetRange();
    const PartSelection& part = page.GetSource().part;
    // The range may reach past the last bar, and EndOf must look up a bar that exists.
    const int endBar = std::min(range.GetEndBar(), music.GetNumBars());
    const GuiPen pen = MakePen(range.ContainsSystemStave() ? kSystemPassageColour : kPassageColour);
    for (int i = 0; i < page.GetSystemCount(); ++i) {
        const System& system = page.GetSystem(i);
        // GetEndBar of a system is one past its last bar. For a system of bars 5 to 8 it is 9: a
        // passage from bar 9 is skipped here, as is one that ends in bar 4.
        if (range.GetStartBar() >= system.GetEndBar() || endBar < system.GetFirstBar()) continue;
        // A passage that starts with the line has its clef in it.
        const bool startsHere = range.GetStartBar() > system.GetFirstBar() ||
                                (range.GetStartBar() == system.GetFirstBar() &&
                                 (range.GetStartSr() > 0 || range.IsPlace()));
        const int left = startsHere ? StartOf(system, page.GetSource(),
                                              {range.GetStartBar(), range.GetStartSr()})
                                    : system.GetStaveLeftX();
        // A passage that goes on in the next system runs to the right edge of this one.
        const int right = endBar < system.GetEndBar()
                              ? EndOf(system, page.GetSource(), {endBar, range.GetEndSr()})
                              : system.GetRightX();
        FrameStaves(system, page.GetSource(), range.FilteredStaves(music, part), left, right, pen,
                    painter);
    }
}
