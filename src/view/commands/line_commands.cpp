/*
 * Creates lines and moves their ends along the notes. CreateLine chooses by style: slurs, bends
 * and hairpins can be attached at once to a note that is selected alone, and other styles go to
 * the line tool. AddToNote leaves the new line selected by its end, which is the state that
 * ExtendLine looks for, so a line can be created and then lengthened key by key. ExtendLine asks
 * FindNeighbour for the next place, and ShortenLine is the same movement backwards.
 */
#include "view/commands/line_commands.h"

#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/edits/line_span.h"
#include "score/edits/new_line.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/slur.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/undo/edit_history.h"
#include "texts/placing.h"
#include "view/focus/goto_policies.h"
#include "view/score_view.h"
#include "view/tools/line_tool.h"
#include "view/tools/tool_use.h"

#include <algorithm>

namespace {

// The entry of a note or rest that is selected alone; null otherwise.
const Selection* GetSelectedNoteRest(const ScoreView& view) {
    // A rest passes as well, so a caller that needs notes must ask HasNotes.
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    if (selection.IsRange() || selection.GetNumEntries() != 1) return nullptr;
    const Selection* const entry = selection.GetFirst(view.GetPart());
    return entry && entry->GetObject()->TypeId() == TypeCode::NoteRest ? entry : nullptr;
}

// Counted back from the chord that the grace notes belong to; 0 for others.
uint8_t GetGraceNumber(const NoteRest& note) {
    // Goes through the bar in order and begins counting at the note itself, taking in later grace
    // notes at the same position that share a voice. Of three grace notes before a chord, the
    // first gets 3 and the last 1. The chord adds nothing.
    if (!note.IsGraceNote()) return 0;
    uint8_t number = 0;
    for (const Item* item : note.GetBar()->Items()) {
        const auto* chord = As<NoteRest>(item);
        if (item->Position() != note.Position() || !chord || !item->SharesVoice(note.Voices()))
            continue;
        // A number above 0 also serves as the sign that the note has been passed, which works
        // because the note is a grace note and counts itself.
        if (item == &note || number > 0) number += chord->IsGraceNote() ? 1 : 0;
    }
    return number;
}

// Along the selected note, and then selected with its end: further keys take that on.
void AddToNote(ScoreView& view, const Selection& entry, const StyleId& styleId, int nameText) {
    // The entry must hold a note or rest, as the casts below do not check it; GetSelectedNoteRest
    // sees to that.
    Music& music = view.GetMusic();
    LineStyle* const style = music.GetHouseStyle().LineStyles().Find(styleId);
    if (!style) return view.ShowTextMessage(Texts::NoSuchLineStyle);
    // Taken from the entry now, because adding the line replaces the selection that the entry
    // belongs to.
    const auto& note = static_cast<const NoteRest&>(*entry.GetObject());
    Stave& stave = static_cast<Stave&>(*entry.GetStave());
    const uint8_t voices = note.Voices();
    LineSpan span = LineSpanFinder(stave, voices, *style).FromNote(entry);
    const int bar = span.start.bar;
    // Slurs and bends of grace notes lead to their chord.
    if (note.IsGraceNote() && style->Category == LineCategory::Slur) span.duration = 0;

    const ScopedEdit edit = view.BeginEdit(nameText);
    // Selecting the end handle is what lets ExtendLine carry on from here.
    Item* const line =
        ItemPlacer(music, edit)
            .Add(stave, bar,
                 MakeLine(*style,
                          {span.start.position, voices, span.duration, {}, {}, span.isOnNotes}),
                 ItemPlacer::Select::Alone, BitMask192(Line::EndHandle));
    // The placer may add nothing, and then there is no line to adjust.
    if (!line) return;
    // Ties the start of the slur to its grace note, since grace notes of one chord share a
    // position and could not be told apart by it. Other notes get 0.
    if (auto* slur = As<Slur>(line))
        slur->SetNoteIndex(true, GetGraceNumber(note), stave.GetBarAt(bar)->Context(edit));
    const EditContext inAll(PartSelection(), edit); // the parts share its place
    line->ResetPosition(BitMask192::All(), GetStateAt(*line, inAll),
                        stave.GetBarAt(bar)->Context(inAll), true, true);
}

// Borrowed pointers to the line and the bar that its entry stands in. A null line means that no
// end can be moved.
struct LineEnd {
    Line* line = nullptr;
    Bar* bar = nullptr;
    bool isStart = false;
};

// Tuplets reach over their notes, and the words of a syllable stay at theirs.
bool HasMovableEnd(const Item& line, bool isStart) {
    return line.TypeId() != TypeCode::Tuplet && (line.TypeId() != TypeCode::LyricItem || !isStart);
}

// The end of a line that is selected alone.
LineEnd GetSelectedEnd(const ScoreView& view) {
    // A slur can also be held at its start by this handle, so it counts like StartHandle.
    constexpr int startOfSlur = 6;
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    if (selection.IsRange() || selection.GetNumEntries() != 1) return {};
    const Selection* const entry = selection.GetFirst(view.GetPart());
    Item* const item = entry ? entry->GetItem() : nullptr;
    auto* line = As<Line>(item);
    if (!line) return {};
    const BitMask192& mask = entry->GetMask();
    const bool isStart = mask.Test(Line::StartHandle) || mask.Test(startOfSlur);
    // One of the two ends must be selected. If the mask holds both, the start is taken.
    if (!HasMovableEnd(*item, isStart) || (!isStart && !mask.Test(Line::EndHandle))) return {};
    return {line, entry->GetBar(), isStart};
}

// Where the next note or rest of the song begins, or the one before; its end counts too.
int32_t FindNeighbour(const Bar& lineBar, int32_t from, uint8_t voices, bool forwards) {
    // Gives a position in the whole score, not in the bar. With notes at 0, 256 and 512 in a song
    // that ends at 1024, going forwards from 256 gives 512, and from 512 gives 1024. With nothing
    // earlier in the song, going backwards gives the position it was passed, which ExtendLine
    // takes as no movement.
    const StaveBase& stave = lineBar.GetStave();
    const Music& music = stave.GetMusic();
    // Lines of the system follow the first stave.
    const StaveBase& notes =
        stave.IsSystemStave() && music.GetNumStaves() > 0 ? music.GetStaveAt(0) : stave;
    const BarSpan song = FindSong(music, lineBar.GetIndex());
    // The song ends where bar song.end starts, so that bar is no longer part of it.
    const int32_t songEnd = music.GetBarStartPosition(song.end);
    if (forwards && from >= songEnd) return songEnd;
    // One is added so that a note starting exactly at the old position is not found again.
    const BarPlace place = music.PositionToBar(forwards ? from + 1 : from);
    // The end of the score lies past its last bar. In a score of 4 bars, a place in bar 5 becomes
    // the end of bar 4, from where the search can go back.
    int bar = std::min(place.bar, music.GetNumBars());
    const int16_t position = place.bar > bar ? kBarEnd : place.position;
    const NoteRest* const found = forwards ? notes.FindNoteRestFrom(position, voices, bar)
                                           : notes.FindNoteRestBefore(position, voices, bar);
    // The search may run into the next song, so the result is held at the end of this one.
    if (forwards) return found ? std::min(found->GetStart(), songEnd) : songEnd;
    return found && found->GetBar()->GetIndex() >= song.first ? found->GetStart() : from;
}

void AddSlur(ScoreView& view, const StyleId& style) {
    if (const Selection* const entry = GetSelectedNoteRest(view))
        AddToNote(view, *entry, style, Texts::AddSlur);
    else
        UseLineTool(view, style);
}

// A rest that is selected alone does not qualify, unlike for a slur, and leads to the message. The
// null test must stay ahead of the cast.
void AddHairpin(ScoreView& view, const StyleId& style) {
    const Selection* const entry = GetSelectedNoteRest(view);
    const bool isCrescendo = style == StyleIds::LineStaffHairpinCrescendo;
    if (entry && static_cast<const NoteRest&>(*entry->GetObject()).HasNotes())
        AddToNote(view, *entry, style, isCrescendo ? Texts::AddCrescendo : Texts::AddDiminuendo);
    else if (view.GetMusic().GetSelectionList().IsRange())
        UseLineTool(view, style);
    else
        view.ShowTextMessage(Texts::SelectNoteOrPassage);
}

} // namespace

void UseLineTool(ScoreView& view, const StyleId& style) {
    UseTool<LineTool>(view, view.GetScore(), style);
}

// The choice goes by style identifier, so a style that is not one of these five goes to the line
// tool, whatever kind of line it describes.
void CreateLine(ScoreView& view, const StyleId& style) {
    using namespace StyleIds;
    if (style == LineStaffSlurUp || style == LineStaffSlurDown || style == LineStaffBend)
        AddSlur(view, style);
    else if (style == LineStaffHairpinCrescendo || style == LineStaffHairpinDiminuendo)
        AddHairpin(view, style);
    else
        UseLineTool(view, style);
}

// False means that no movable end is selected. It is true even when the end stays where it is, so
// the result does not tell whether the line changed.
bool ExtendLine(ScoreView& view, bool forwards) {
    const auto [line, bar, isStart] = GetSelectedEnd(view);
    if (!line) return false;
    Music& music = view.GetMusic();
    const int32_t start = line->GetStart();
    const int32_t end = line->GetEnd();
    const int32_t moved = FindNeighbour(*bar, isStart ? start : end, line->Voices(), forwards);
    // Ends may not pass each other: for a line from 256 to 512, a start that would go to 768 is
    // refused. An unmoved end also stops here, before an edit is begun.
    if (isStart ? moved > end || moved == start : moved < start || moved == end) return true;
    // Other lines can stand over a single note.
    constexpr int leadOn[] = {TypeCode::Slur, TypeCode::CrescendoLine, TypeCode::DiminuendoLine};
    // The moved end would meet the other one and leave a length of 0, as when the end of a slur
    // from 256 to 512 goes back to 256.
    const bool isEmptied = moved == (isStart ? end : start);
    if (isEmptied && std::ranges::count(leadOn, line->TypeId()) > 0) return true;
    {
        // The block closes the edit before the view is taken to the selection.
        const ScopedEdit edit = view.BeginEdit(Texts::ExtendLine);
        ItemPlacer placer(music, edit);
        if (isStart) {
            const BarPlace place = music.PositionToBar(moved);
            placer.Move(*line, bar->GetStave(), place.bar, place.position);
        }
        // Moving the start must leave the end in place, so the length is worked out from the
        // positions read before the move. For a line from 256 to 1024 whose start goes to 512, it
        // becomes 512.
        placer.SetLineDuration(*line, isStart ? end - moved : moved - start);
    }
    view.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
    return true;
}

void ShortenLine(ScoreView& view) {
    MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    const Selection* const entry = selection.GetFirst(view.GetPart());
    // ExtendLine needs a selected end, so a line selected as a whole first has its selection
    // changed to the end handle. Tuplets are left out because their ends do not move.
    const bool isWholeLine = !selection.IsRange() && selection.GetNumEntries() == 1 &&
                             entry->GetItem() && entry->GetItem()->IsLine() &&
                             HasMovableEnd(*entry->GetItem(), false) &&
                             entry->GetMask() == BitMask192(Line::WholeHandle);
    if (isWholeLine)
        selection.SelectItem(*entry->GetStave(), *entry->GetBar(), *entry->GetObject(),
                             Line::EndHandle, EditContext(view.GetPart(), nullptr));
    // Moves whichever end is selected one place back.
    ExtendLine(view, false);
}

void AddSlurArc(ScoreView& view) {
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    const Selection* const entry = selection.GetFirst(view.GetPart());
    const bool isAlone = entry && !selection.IsRange() && selection.GetNumEntries() == 1;
    auto* slur = isAlone ? As<Slur>(entry->GetObject()) : nullptr;
    if (!slur) return view.ShowTextMessage(Texts::SelectOneSlur);
    // The point decides where the arc is added, so the mask must hold a single bit. NextBit(0)
    // below then finds that very one: a mask with just bit 3 gives 3.
    if (!entry->GetMask().HasExactlyOne()) return view.ShowTextMessage(Texts::SelectPointOfSlur);
    const ScopedEdit edit = view.BeginEdit(Texts::AddSlurArc);
    slur->AddShapePoint(entry->GetMask().NextBit(0), entry->GetBar()->Context(edit));
}
