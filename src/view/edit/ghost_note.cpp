/*
 * Keeps one preview item with the place it was made for, and paints it in a lightened colour.
 * Update asks the tool for a place, clears the preview when there is none to show, and otherwise
 * stores a new item; its answer tells whether to repaint. Draw works later from the stored place,
 * so it checks that against the music first.
 */
#include "view/edit/ghost_note.h"

#include "document/score.h"
#include "graphics/gui_color.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/engraving_styles.h"
#include "score/engraving/note_engraver.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"
#include "view/tools/note_rest_tool.h"

#include <cmath>
#include <utility>

bool GhostNote::Clear() {
    // A second call in a row answers false, so it asks for no repaint.
    return std::exchange(item_, nullptr) != nullptr;
}

bool GhostNote::Update(const Tool& tool, const ToolClick& click) {
    const std::optional<FoundPlace> found =
        tool.IsNoteInputTool() ? tool.FindPlace(click) : std::nullopt;
    const System* const system = found ? click.page.FindSystemOfBar(found->bar) : nullptr;
    if (!system) return Clear();
    const Stave& stave = click.score.GetMusic().GetStaveAt(found->stave);
    const StaveLayout* const shown = system->FindStaveLayout(stave);
    if (!shown) return Clear();
    const StaveState state = stave.GetPartStateAtBar(click.part, found->bar, found->position);
    // The cast relies on the test above: other tools have no found place and have returned by now.
    std::shared_ptr<Item> item = static_cast<const NoteRestTool&>(tool).MakePreview(*found, state);
    if (!item) return Clear();
    // Rounding to half spaces makes small pointer movements within one step compare as equal.
    const int steps = static_cast<int>(std::lround(static_cast<double>(found->dy) / kHalfSpace));
    const Place place{click.pageIndex, found->stave, found->bar, found->position, steps, shown->y};
    // Clear leaves place_ as it was, so a missing item has to count as a move by itself.
    const bool isMoved = !item_ || place != place_;
    place_ = place;
    item_ = std::move(item);
    return isMoved;
}

// The music may have lost the place since.
void GhostNote::Draw(MusicPainter& painter, int pageIndex) const {
    const Music* const music = painter.GetMusic();
    const bool isThere = item_ && place_.page == pageIndex && music &&
                         place_.stave < music->GetNumStaves() && place_.bar <= music->GetNumBars();
    if (!isThere) return;
    const PartSelection& part = painter.GetPart();
    const Stave& stave = music->GetStaveAt(place_.stave);
    const Bar& bar = *stave.GetBarAt(place_.bar);
    const StaveState state = stave.GetPartStateAtBar(part, place_.bar, place_.position);
    painter.SetStave(&stave);
    painter.SetBar(&bar);
    painter.ClearXOrigin();
    painter.SetYOrigin(place_.y, state.IsSmall() ? SmallStaveSize : 0);
    painter.ForceColour(LightenColour(LightenColour(item_->DrawColour(part, false, false))));
    if (const auto* rest = As<BarRest>(item_)) {
        rest->Draw({.flags = 0}, painter, bar, state.GetStaveType());
    } else {
        // What is not a BarRest is cast to NoteRest unchecked, so MakePreview must return one of
        // these two.
        const EngravingStyles styles(*music, part);
        NoteEngraver notes(painter, styles);
        notes.Add(static_cast<const NoteRest&>(*item_),
                  bar.GetSpacing().GetXForPosition(part.part, place_.position, true), state);
        notes.Finish();
    }
    // The painter belongs to the caller; colour, origin, bar and stave must not carry over to what
    // it draws next.
    painter.ClearForcedColour();
    painter.ClearYOrigin();
    painter.SetBar(nullptr);
    painter.SetStave(nullptr);
}
