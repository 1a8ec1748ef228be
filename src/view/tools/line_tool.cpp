/*
 * Draws a line of the style with the given id. The style is looked up anew each time, since it can
 * be deleted while the tool is chosen. PlaceItem takes the span of the line from the passage, the
 * selected note or the clicked place, builds the line from it, adds it and then adjusts its ends.
 * The category of the style decides where a click snaps to and how the line is treated.
 */
#include "view/tools/line_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/edits/line_span.h"
#include "score/edits/new_line.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/system_line.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::None, Texts::Line, Texts::ClickToPlaceLine,
                                           Texts::AddLine, Snap::Symbol};

LineTool::LineTool(const PartSelection& part, ToolOwner& owner, const Score& score,
                   const StyleId& style)
    : PlacingTool(part, owner, &score, kTraits), style_(style) {
    // Without its style the tool is of no use: it tells so and marks itself invalid.
    if (FindStyle()) return;
    ShowMessage(Texts::NoSuchLineStyle);
    SetInvalid();
}

LineStyle* LineTool::FindStyle() const {
    return GetScore()->GetMusic().GetHouseStyle().LineStyles().Find(style_);
}

Snap LineTool::GetSnap() const {
    const LineStyle* const style = FindStyle();
    switch (style ? style->Category : LineCategory::Plain) {
    case LineCategory::Arpeggio:
        return Snap::Arpeggio;
    case LineCategory::Slur:
        return Snap::Slur;
    case LineCategory::RepeatTimeLine:
        return Snap::RepeatEnding;
    case LineCategory::Glissando:
        return Snap::Glissando;
    default:
        return Snap::Symbol;
    }
}

void LineTool::OnScoreClick(const ToolClick& click, ToolResult& result) {
    PlacingTool::OnScoreClick(click, result);
    // After the base class has placed the line, a drag that follows takes hold of its end.
    result.itemPart = Line::EndHandle;
}

std::optional<FoundPlace> LineTool::FindPlace(const ToolClick& click) const {
    // The click for a slur may be on any side of the notehead.
    constexpr int halfNotehead = 20;
    const Snap snap = GetSnap();
    // The search for a slur is moved left and its offset moved back: a click at 120 looks at 100,
    // and adding 20 to dx measures it from the click again.
    const int toPosition = snap == Snap::Slur ? halfNotehead : 0;
    std::optional<FoundPlace> place =
        PlaceFinder(click.page)
            .Find(
                {.x = click.x - toPosition, .y = click.y, .snap = snap, .voices = GetVoiceMask()});
    if (place) place->dx += toPosition;
    return place;
}

PlacingTool::Placed LineTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    LineStyle* const style = FindStyle();
    if (!style) return {};
    Music& music = target.score.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    const bool isOverPassage = !target.isClick && selection.IsRange();
    const int next = target.place.stave + 1;
    // The line reaches into the stave below only if the passage covers that stave and both belong
    // to one instrument.
    const bool hasNext = isOverPassage && selection.GetRange().Staves().Contains(next) &&
                         music.GetStaveAt(next).GetInstrument() ==
                             music.GetStaveAt(target.place.stave).GetInstrument();
    // Selected bars have one for the notes of all their voices.
    const bool joinsVoices = isOverPassage && style->Category == LineCategory::Arpeggio;
    const uint8_t voices = joinsVoices ? kAllVoices : target.voices;
    const LineSpanFinder finder(music.GetStaveAt(target.place.stave), voices, *style);
    // Like the passage, a selected note counts only when the tool isn't clicked.
    const Selection* const entry = target.isClick ? nullptr : selection.GetFirst(target.part);
    const bool isAtNote =
        entry && As<NoteRest>(entry->GetItem()) && style->Category != LineCategory::RepeatTimeLine;
    // The passage goes before the note, and the note before the bare place. A repeat ending never
    // starts from a note.
    const LineSpan span = isOverPassage ? finder.AlongPassage(selection.GetRange())
                          : isAtNote    ? finder.FromNote(*entry)
                                     : finder.FromPlace({target.place.bar, target.place.position});

    NewLine values{span.start.position, voices, span.duration, {}, {}, span.isOnNotes};
    // A clicked line is level, both ends at the height of the click, and only its start is moved
    // sideways. A line that sits on notes gets no offsets at all.
    if (target.isClick) {
        const auto dy = static_cast<int16_t>(target.place.dy);
        values.start = {static_cast<int16_t>(target.place.dx), dy};
        values.end = {0, dy};
        if (span.isOnNotes) values.start = values.end = {};
    }
    std::shared_ptr<Line> line = MakeLine(*style, values);
    if (!line) return {};
    FitTrillToKey(*line, music.GetStaveAt(target.place.stave), span.start.bar, EditContext());
    // Asked while line still holds the item: Add takes it over below, and from then on only added
    // may be used.
    StaveBase& stave = line->IsSystemObject() ? music.GetSystemStave() : GetStave(target);
    // The arrows make others longer at once. An ending has its bars, and is moved.
    const bool isEnding = line->TypeId() == TypeCode::RepeatTimeLine;
    const BitMask192 selected(isEnding ? SystemLine::GetHandle(0, false) : Line::EndHandle);
    Item* const added = Add(target, stave, span.start.bar, std::move(line), edit, selected);
    if (!added) return {};
    AimNewLine(*added, edit);
    // This needs the bar that the line is in, so it can't be done before Add.
    if (span.endDx > 0) // in the score, which all parts follow
        static_cast<Line&>(*added).SetRhDx(
            span.endDx, added->GetBar()->Context(EditContext(PartSelection(), edit)));
    if (hasNext) finder.ReachDownTo(music.GetStaveAt(next), static_cast<Line&>(*added), edit);
    return {added};
}
