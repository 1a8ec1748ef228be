/*
 * Keeps items that are drawn beside notes at the same distance from them when an edit moves the
 * notes up or down. Before the edit, each symbol or line end is paired with the nearest note of
 * the chord at its place, and the heights of both are stored for each part. After the edit, the
 * chord is looked up again at the same place and the item is shifted by as much as its note has
 * moved. Slurs are handled once more at the end, because a start that has crossed to the other
 * side needs the whole curve turned.
 */
#include "score/edits/note_followers.h"

#include "score/bars/bar.h"
#include "score/edits/item_state.h"
#include "score/edits/new_line.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/arpeggio_reach.h"
#include "score/lines/slur.h"
#include "score/music_extras.h"
#include "score/music_parts.h"
#include "score/notes/fret_chooser.h"
#include "score/notes/note_rest.h"
#include "score/notes/pitch_spelling.h"
#include "score/options/music_options.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/symbols/symbol_item.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

// An ornament over the notes stays where it is; a bracket round a head doesn't.
constexpr int kBesideHead = 24;

// Symbols pass here without a further test, as Add sorts out those that merely stand near a note.
// A slur counts only when it is neither magnetic nor a bend, and a line without a style doesn't
// count.
bool HangsOnNotes(const Item& item) {
    if (item.TypeId() == TypeCode::SymbolItem) return true;
    const auto* line = As<Line>(item);
    if (!line) return false;
    if (line->TypeId() == TypeCode::Slur) return !line->IsMagnetic() && !line->IsBend();
    const LineStyle* const style = line->GetLineStyle();
    return style && (style->Category == LineCategory::Arpeggio ||
                     style->Category == LineCategory::Glissando);
}

// Symbols have their own test for having been moved; other items compare their height in the full
// score with the usual one.
bool IsAtDefaultHeight(const Item& item) {
    const MusicOptions& rules = item.GetBar()->GetStave().GetMusic().GetEngravingRules();
    if (As<SymbolItem>(item)) return !item.IsMoved(GetStateAt(item, PartSelection()), 0);
    return item.DefaultPosition(rules).IsUsualDy(item.GetDy(PartSelection()));
}

int GetHeight(const Item& item, bool ofRightEnd, const PartSelection& part) {
    return ofRightEnd ? static_cast<const Line&>(item).GetRhDy(part) : item.GetDy(part);
}

// Of an arpeggio that goes on to another stave.
bool IsOnNextStave(const Item& item, bool isRightEnd, int noteHeight) {
    // For a left end both signs are turned, so that the same test serves for the opposite
    // direction.
    const int height = GetHeight(item, isRightEnd, PartSelection());
    return isRightEnd ? ReachesNextStave(height, noteHeight)
                      : ReachesNextStave(-height, -noteHeight);
}

// Expects a chord with at least one note, which FindChord ensures, since the index is limited to
// the last note.
int GetNoteHeight(const NoteRest& chord, int note, const PartSelection& part) {
    const StaveState state = GetStateWhereShown(chord, part);
    // The index was chosen before the edit, and the chord can have fewer notes after it.
    note = std::min(note, chord.NoteCount() - 1);
    if (!state.IsOnTablature()) return state.GetNoteHeight(chord.Notes()[note]);
    // Notes that were moved on tablature get their strings when the edit ends: these.
    const FretChooser chooser = MakeFretChooser(state);
    // The strings are chosen in a local list, so measuring leaves the chord as it is.
    NoteList notes = chord.Notes();
    if (!chooser.IsPlayable(notes)) chooser.ChooseStrings(notes);
    return state.GetNoteHeight(notes[note]);
}

} // namespace

// Looks the chord up by place each time instead of keeping a pointer to it, because an edit can
// put another chord there. Rests and bars that aren't there give null, and the follower is then
// passed over.
const NoteRest* NoteFollowers::FindChord(const Follower& follower) {
    const Bar* const bar = follower.stave->GetBarAt(follower.place.bar);
    const NoteRest* const chord =
        bar ? bar->FindNoteRestAt(follower.place.position, follower.item->Voices()) : nullptr;
    return chord && chord->HasNotes() ? chord : nullptr;
}

void NoteFollowers::Collect(const StaveBase& stave, int firstBar, int lastBar) {
    if (stave.IsSystemStave()) return;
    const auto& of = static_cast<const Stave&>(stave);
    const PartIdSet parts = stave.GetMusic().GetParts().GetPartsOfStave(stave);
    written_.Collect(stave, firstBar, lastBar);
    // Done after the written signs were collected, so those keep to the bars that were asked for.
    firstBar = std::max(firstBar - 1, 0); // its lines can end at the next barline
    const int32_t start = stave.GetBarAt(firstBar)->GetStartPosition();
    for (const int bar : stave.GetStateBars(0, firstBar)) {
        for (const Item* item : stave.GetBarAt(bar)->Items()) {
            const auto* line = As<Line>(item);
            // Of the earlier bars, only lines that end at or after the start matter. The loop
            // below takes its bars whole.
            if (line && line->GetEnd() >= start) CollectItem(of, parts, *item);
        }
    }
    for (int bar = firstBar; bar <= std::min(lastBar, stave.GetNumBarEntries() - 1); ++bar)
        for (const Item* item : stave.GetBarAt(bar)->Items())
            CollectItem(of, parts, *item);
}

void NoteFollowers::CollectItem(const Stave& stave, const PartIdSet& parts, const Item& item) {
    const Bar& bar = *item.GetBar();
    // Sharing keeps the trill alive should the edit take it out of its bar; Follow then sees that
    // it has no bar.
    if (IsTrillOfKey(item, stave, bar.GetIndex())) trills_.push_back(bar.Items().Share(&item));
    if (!HangsOnNotes(item)) return;
    // An item that stands before the start of the bar is paired with the chord at the start.
    const int16_t position = std::max<int16_t>(item.Position(), 0);
    const std::shared_ptr<Item> shared = bar.Items().Share(&item);
    Add({shared, false, &stave, {bar.GetIndex(), position}}, parts);
    const auto* line = As<Line>(item);
    if (!line) return;
    // The right end is a follower of its own, as it can lie in another bar and beside another note
    // than the left one.
    Add({shared, true, &stave, stave.GetMusic().PositionToBar(line->GetEnd())}, parts);
}

// Chooses the note by its height in the full score. With notes at 0, 32 and 64 and an item at 40,
// the distances are 40, 8 and 24, so note 1 is taken. Of two notes equally near, the one with the
// lower index stays.
void NoteFollowers::Add(Follower follower, const PartIdSet& parts) {
    const NoteRest* const chord = FindChord(follower);
    if (!chord) return;
    const auto heightOf = [&](int note) { return GetNoteHeight(*chord, note, PartSelection()); };
    const int own = GetHeight(*follower.item, follower.isRightEnd, PartSelection());
    const auto distance = [&](int note) { return std::abs(heightOf(note) - own); };
    for (int note = 1; note < chord->NoteCount(); ++note)
        if (distance(note) < distance(follower.noteIndex)) follower.noteIndex = note;
    if (IsOnNextStave(*follower.item, follower.isRightEnd, heightOf(follower.noteIndex))) return;
    const auto* const symbol = As<SymbolItem>(*follower.item);
    // A symbol that doesn't hang at the head follows only if it was moved from its default height
    // and is at most 24 from the note.
    const bool isFree = symbol && !symbol->HangsAtHead();
    if (isFree && (IsAtDefaultHeight(*follower.item) || distance(follower.noteIndex) > kBesideHead))
        return;
    // The note is the same one in each part, but its height and the item's are read as that part
    // shows them.
    for (const int32_t part : parts) {
        const PartSelection view(part);
        follower.heights.push_back({part, GetNoteHeight(*chord, follower.noteIndex, view),
                                    GetHeight(*follower.item, follower.isRightEnd, view)});
    }
    followers_.push_back(std::move(follower));
}

// All parts are read first: those without a placement of their own follow the score.
void NoteFollowers::TurnSlur(const Follower& start, const EditContext& edit) {
    auto& slur = static_cast<Slur&>(*start.item);
    std::vector<std::pair<PartSelection, Slur::Placement>> placements;
    bool turns = false;
    for (const Height& before : start.heights) {
        Slur::Placement placement = slur.GetPlacement(PartSelection(before.part));
        // The stored height is from before the edit, the placement from after it. A start that was
        // at 16 and is now at -8 gives a negative product, so the slur turns over. A height of 0
        // on either side turns nothing.
        if (before.ofItem * placement.startDy < 0) {
            placement.TurnOver();
            turns = true;
        }
        placements.emplace_back(PartSelection(before.part), std::move(placement));
    }
    // If one view turns, the others are written too, even unchanged ones. Otherwise a part that
    // follows the score would turn along with it.
    if (!turns) return;
    for (const auto& [view, placement] : placements)
        slur.SetPlacement(placement, slur.GetBar()->Context(EditContext(view, edit)));
}

// Needs the same object that collected before the edit. Items that the edit removed have no bar
// any more and are left out.
void NoteFollowers::Follow(const EditContext& edit) const {
    written_.Write(edit);
    for (const std::shared_ptr<Item>& trill : trills_)
        if (const Bar* const bar = trill->GetBar())
            FitTrillToKey(static_cast<Line&>(*trill), static_cast<const Stave&>(bar->GetStave()),
                          bar->GetIndex(), edit);
    for (const Follower& follower : followers_) {
        Item& item = *follower.item;
        const NoteRest* const chord = item.GetBar() ? FindChord(follower) : nullptr;
        if (!chord) continue;
        // Parts without a height of their own have followed the score already.
        for (const Height& before : follower.heights) {
            const PartSelection view(before.part);
            const int moved = GetNoteHeight(*chord, follower.noteIndex, view) - before.ofNote;
            // Counted from the stored height, not from the present one, so a part that has already
            // followed isn't moved twice. A note that goes from 32 to 48 takes an item from 40 to
            // 56.
            const auto height = static_cast<int16_t>(before.ofItem + moved);
            const BarEditContext context = item.GetBar()->Context(EditContext(view, edit));
            if (follower.isRightEnd)
                static_cast<Line&>(item).SetRhDy(height, context);
            else
                item.SetDy(height, context);
        }
    }
    // Waits until both ends have their new heights, and looks at left ends only, so that a slur is
    // turned once.
    for (const Follower& follower : followers_)
        if (follower.item->TypeId() == TypeCode::Slur && !follower.isRightEnd &&
            follower.item->GetBar())
            TurnSlur(follower, edit);
}
