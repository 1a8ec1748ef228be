/*
 * Adds a highlight over a stretch of one stave. The stretch comes from a LineSpanFinder, which
 * works from the selected passage or from a single place, and its start, duration and voices go
 * into the new item.
 */
#include "view/tools/highlight_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/edits/line_span.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/line_kinds.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{
    Command::None, Texts::Highlight, Texts::ClickToHighlight, Texts::AddLine, Snap::Symbol, false};

HighlightTool::HighlightTool(const PartSelection& part, ToolOwner& owner, const Score& score)
    : PlacingTool(part, owner, &score, kTraits) {}

PlacingTool::Placed HighlightTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    const Music& music = target.score.GetMusic();
    LineStyle* const style = music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffPlain);
    // The finder needs a style to work with, so without this one nothing is added.
    if (!style) return {};
    const MusicSelectionList& selection = music.GetSelectionList();
    const LineSpanFinder finder(music.GetStaveAt(target.place.stave), target.voices, *style);
    // A click goes by its own place even while a passage is selected; the passage counts only when
    // the tool is used without a click.
    const LineSpan span = !target.isClick && selection.IsRange()
                              ? finder.AlongPassage(selection.GetRange())
                              : finder.FromPlace({target.place.bar, target.place.position});
    return {
        Add(target, GetStave(target), span.start.bar,
            std::make_shared<HighLight>(span.start.position, target.voices, span.duration, style),
            edit)};
}
