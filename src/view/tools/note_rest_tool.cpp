/*
 * Enters notes, rests and bar rests where the score is clicked. The prototype, a NoteRest, holds
 * the values chosen for the next entry, and entersBarRests_ overrides it without changing its
 * notes. A click goes from OnScoreClick through FindPlace to Place, which opens one edit and hands
 * over to PlaceNote, EnterRest or EnterBarRest. Each of these selects what it made, and Place
 * reads its result back from the selection. ApplySpec and GetSpec filter the values on their way
 * to and from the prototype.
 */
#include "view/tools/note_rest_tool.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "document/score.h"
#include "gui/cursor.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/note_entry.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/chord_mark.h"
#include "score/notes/note_at_height.h"
#include "score/notes/note_properties.h"
#include "score/notes/tuplet_list.h"
#include "score/painting/view_options.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/tool_owner.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <vector>

namespace {

using namespace UserProperty;

constexpr int kGraceNoteDuration = 7; // an eighth
// A click means the note whose head it is in the middle of (1/32 spaces).
constexpr int kHalfNotehead = 20;
// Bits of the property Rest.
constexpr int kRestBit = 1;
constexpr int kBarRestBit = 2;
// What a bar rest can carry of the further marks, the first one to be told first.
constexpr int kBarRestMarks[] = {ChordMark::Fermata, ChordMark::SquareFermata,
                                 ChordMark::TriangularFermata};

// A NoteRest without notes is a rest, so this note turns it into a chord. Shape then gives it the
// pitch that is really meant.
Note DefaultNote() {
    constexpr int step = 20;
    return Note(step, NaturalPitch(step));
}

int FirstBarRestMark(int marks) {
    for (int mark : kBarRestMarks)
        if (marks & mark) return mark;
    return 0;
}

// Its notehead and tie are those of the keypad.
void Shape(NoteRest& chord, const Note& note, const StaveState& state, int accidental) {
    if (chord.IsRest()) chord.BuildNotes().Insert(DefaultNote());
    Note& made = chord.BuildNotes()[0];
    made.SetPitch(note.Diat(), note.Chrom2());
    made.SetStringNum(note.StringNum());
    // A notehead that was chosen already stays; only style 0 takes that of the note at this
    // height.
    if (made.NoteStyle() == 0) made.SetNoteStyle(note.NoteStyle());
    // Comes after SetPitch, as it alters the pitch set there.
    if (accidental != NoteRestTool::kAccidentalOfKey)
        NoteProperties(chord, 0, &state, BarEditContext(EditContext(), 0))
            .Set(ItemCreateSpec::FromInteger(Accidental, accidental));
}

// What sounded on the string of a note that joined its chord.
void StopString(const Stave& stave, const NoteEntry::CreatedList& joined, const Note& entered,
                const EditContext& edit) {
    // Looks for another pitch on the same string, so the entered note itself isn't found.
    const auto findOther = [&](const NoteRest& chord) {
        for (int i = 0; i < chord.NoteCount(); ++i)
            if (chord.Notes()[i].StringNum() == entered.StringNum() &&
                chord.Notes()[i].Chrom2() != entered.Chrom2())
                return i;
        return NoteList::kNotFound;
    };
    // Tells whether the note that was removed last was tied on, and so whether the next chord has
    // a rest of it to be removed.
    bool isHeldOn = false;
    const auto stop = [&](Bar& bar, NoteRest& chord) {
        const int other = findOther(chord);
        isHeldOn = other != NoteList::kNotFound && chord.Notes()[other].IsHeld();
        if (other != NoteList::kNotFound) chord.RemoveNote(other, bar.Context(edit));
    };
    // The list must not be empty, as its front and back are used below; PlaceNote returns before
    // the call if nothing was created.
    for (const auto& [bar, chord] : joined)
        stop(*bar, *chord);
    // Behind the new note it doesn't begin again.
    const uint8_t voice = joined.back().noteRest->Voices();
    int bar = joined.back().bar->GetIndex();
    std::vector<Bar*> shortened;
    // Follows the ties of the old note: if it was held over two more chords, it is taken out of
    // both. The walk ends at a chord without it, at one where it isn't tied on, or at the end of
    // the voice.
    for (NoteRest* last = joined.back().noteRest; isHeldOn;) {
        last = stave.FindNextNoteRest(last, voice, true, bar);
        if (!last) break;
        shortened.push_back(stave.GetBarAt(bar));
        stop(*shortened.back(), *last);
        // A chord that lost its only note has become a rest, which changes the beams beside it.
        if (last->IsRest()) UpdateBeamsAround(*last, edit);
    }
    // Emptied voices are tidied only after the walk, which still goes from chord to chord through
    // these bars.
    for (Bar* const each : shortened) {
        BarEditor editor(*each, stave.GetMusic().GetMeter(each->GetIndex()), edit);
        if (!editor.HasNotes(voice)) editor.EmptyVoice(voice);
    }

    bar = joined.front().bar->GetIndex();
    const NoteRest& first = *joined.front().noteRest;
    // In front of the new note the old one now ends: a tie there would lead to a note that is
    // gone.
    NoteRest* const before = stave.FindPrevNoteRest(&first, voice, true, bar);
    const int held = before ? findOther(*before) : NoteList::kNotFound;
    if (held != NoteList::kNotFound)
        before->SetTie(held, false, false, stave.GetBarAt(bar)->Context(edit));
}

} // namespace

NoteRestTool::NoteRestTool(const PartSelection& part, ToolOwner& owner, const Score& score)
    : Tool(part, owner, Command::Crotchet, &score, ResId(Texts::EnteringTool).GetString()) {
    // With one note in the prototype the tool starts with notes, not rests.
    auto chord = std::make_shared<NoteRest>();
    chord->BuildNotes().Insert(DefaultNote());
    SetPrototype(std::move(chord));
    TakeVoiceFromSelection(part);
}

NoteRestTool* NoteRestTool::GetChosen(const ToolOwner& owner) {
    Tool* const tool = owner.GetTool();
    // The cast relies on IsNoteInputTool being true for this class only.
    return tool && tool->IsNoteInputTool() ? static_cast<NoteRestTool*>(tool) : nullptr;
}

void NoteRestTool::StartFrom(const Item& item) {
    const auto take = [&](int id) {
        const ItemCreateSpec value = item.GetUserProperty(id, PartSelection());
        if (!value.IsEmpty()) ApplySpec(value);
    };
    // The voice is taken from any item but a lyric, length and dots only from a note or rest. What
    // the item has no value for stays as it was.
    if (item.TypeId() != TypeCode::LyricItem) take(Voice);
    if (item.TypeId() != TypeCode::NoteRest) return;
    take(Duration);
    take(Dots);
}

const NoteRest& NoteRestTool::GetModel() const {
    return static_cast<const NoteRest&>(*GetPrototype());
}

NoteRestTool::Input NoteRestTool::GetInput() const {
    // Asked first, because the prototype keeps its notes while bar rests are entered.
    if (entersBarRests_) return Input::BarRest;
    return GetModel().IsRest() ? Input::Rest : Input::Note;
}

// For notes.
void NoteRestTool::LeaveBarRests() {
    // 0 has neither bit set, so a prototype that is a rest gets a note as well.
    if (entersBarRests_) ApplySpec(ItemCreateSpec::FromSwitches(Rest, 0));
}

int NoteRestTool::GetAccidental() const {
    const ItemCreateSpec accidental = GetSpec(Accidental);
    return accidental.IsEmpty() ? kAccidentalOfKey : accidental.AsInt();
}

Cursor* NoteRestTool::GetCursor() {
    if (!GetKeptCursor())
        KeepCursor(GetOwner().LoadToolCursor(std::bit_width(unsigned(GetVoiceMask())) - 1));
    return GetKeptCursor();
}

String NoteRestTool::GetPrompt(const Score*) const {
    return ResId(Texts::ClickToEnterNote).GetString();
}

bool NoteRestTool::StaysActive() const {
    return GetScore() && GetScore()->GetMusic().GetNumStaves() > 0;
}

// --- Properties ---

ItemCreateSpec NoteRestTool::GetSpec(int id) const {
    // In this mode the prototype still has values that a bar rest can't have, such as a duration;
    // they are reported as empty.
    if (entersBarRests_) {
        if (id == Voice || id == CueSize) return Tool::GetSpec(id);
        if (id == Rest) return ItemCreateSpec::FromSwitches(id, kRestBit | kBarRestBit);
        if (id != FurtherMarks) return ItemCreateSpec();
        return ItemCreateSpec::FromSwitches(id, FirstBarRestMark(Tool::GetSpec(id).AsInt()));
    }
    const ItemCreateSpec value = Tool::GetSpec(id);
    // The prototype gives 2 or -2 for two different choices. showsAccidental_ remembers that 5 or
    // -5 was applied, and 2 is then reported as 5, -2 as -5.
    if (id != Accidental || !showsAccidental_ || std::abs(value.AsInt()) != 2) return value;
    return ItemCreateSpec::FromInteger(id, value.AsInt() > 0 ? 5 : -5);
}

void NoteRestTool::ApplySpec(const ItemCreateSpec& value) {
    const int number = value.AsInt();
    if (value.Id() == Rest) {
        // The bar rest bit goes before the rest bit, as GetSpec reports both together: 3 and 2
        // mean bar rests, 1 a rest, 0 a note.
        entersBarRests_ = number & kBarRestBit;
        if (entersBarRests_) {
            const int marks = Tool::GetSpec(FurtherMarks).AsInt();
            // Marks that a bar rest can't carry are dropped from the prototype, and don't come
            // back with the notes.
            Tool::ApplySpec(ItemCreateSpec::FromSwitches(FurtherMarks, FirstBarRestMark(marks)));
        } else if (number & kRestBit) {
            Tool::ApplySpec(value);
        } else if (GetModel().IsRest()) {
            static_cast<NoteRest&>(*GetPrototype()).BuildNotes().Insert(DefaultNote());
        }
        return;
    }
    // Stands after the handling of Rest, which must get through in this mode too: LeaveBarRests
    // ends the mode that way.
    if (entersBarRests_) return ApplyToBarRest(value);
    // Before the base class applies the settings, so that the duration which is saved is still the
    // ordinary one.
    if (value.Id() == GraceSettings) ApplyShortNotes(number & 1);
    if (value.Id() == Accidental) showsAccidental_ = std::abs(number) == 5;
    Tool::ApplySpec(value);
}

void NoteRestTool::ApplyToBarRest(const ItemCreateSpec& value) {
    switch (value.Id()) {
    case Voice:
    case CueSize:
        return Tool::ApplySpec(value);
    case Duration:
    case Dots:
        // Choosing a length means notes again. The mode is off before ApplySpec is called, so the
        // value doesn't come back here.
        LeaveBarRests();
        return ApplySpec(value);
    case FurtherMarks: { // one at a time
        int marks = value.AsInt() & NoteRest::kPlayedArticulations;
        // Takes away the mark that was set before, to leave the new one: with 1 set and 3 coming
        // in, 2 remains. A single mark is taken as it is, and 0 clears them.
        if (!std::has_single_bit(static_cast<unsigned>(marks)))
            marks &= ~Tool::GetSpec(FurtherMarks).AsInt();
        return Tool::ApplySpec(ItemCreateSpec::FromSwitches(FurtherMarks, marks));
    }
    default:
        return;
    }
}

// Grace notes are eighths; afterwards the value before them is back.
void NoteRestTool::ApplyShortNotes(bool on) {
    // An empty savedDuration_ means that grace notes are off. Switching them on twice therefore
    // doesn't save the eighth over the real value.
    if (on && savedDuration_.IsEmpty()) {
        savedDuration_ = Tool::GetSpec(Duration);
        Tool::ApplySpec(ItemCreateSpec::FromInteger(Duration, kGraceNoteDuration));
    } else if (!on && !savedDuration_.IsEmpty()) {
        Tool::ApplySpec(savedDuration_);
        savedDuration_ = ItemCreateSpec();
    }
}

// Accidentals and ties are chosen for one note at a time.
void NoteRestTool::ResetForPart(const PartSelection&) {
    // Goes straight to the base class, since ApplySpec would ignore these values while bar rests
    // are entered.
    if (GetModel().HasNotes()) {
        Tool::ApplySpec(ItemCreateSpec::FromInteger(Accidental, kAccidentalOfKey));
        Tool::ApplySpec(ItemCreateSpec::FromSwitches(Tied, 0));
        Tool::ApplySpec(ItemCreateSpec::FromSwitches(Slide, 0));
    }
    // Bar rests stay chosen through the first reset after a click; a reset without a click before
    // it ends them.
    if (!clicked_) entersBarRests_ = false;
    showsAccidental_ = false;
    clicked_ = false;
}

std::shared_ptr<Item> NoteRestTool::CreateItem() {
    // Copied before the owner is called, so that a change to the tool during the call doesn't
    // reach the new item.
    std::shared_ptr<Item> copy = GetPrototype()->Clone();
    GetOwner().SyncToolWithView();
    return copy;
}

std::shared_ptr<Item> NoteRestTool::GetPreviewItem() {
    if (entersBarRests_) return std::make_shared<BarRest>(kQuarterNote);
    return GetPrototype()->Clone();
}

// --- What was typed ---

void NoteRestTool::RememberTyped(const NoteRest& last, int pieces) {
    typed_.push_back({last.GetBar()->Items().Share(&last), pieces});
}

std::optional<int> NoteRestTool::FindTypedPieces(const NoteRest& last) const {
    // The notes are held weakly: the entry of a deleted note locks to null and can't match a new
    // note at the same address.
    const auto found = std::ranges::find_if(
        typed_, [&](const Typed& typed) { return typed.last.lock().get() == &last; });
    return found != typed_.end() ? std::optional(found->pieces) : std::nullopt;
}

// --- Places ---

std::optional<FoundPlace> NoteRestTool::FindPlace(const ToolClick& click) const {
    PlaceQuery query;
    query.x = click.x;
    query.y = click.y;
    // The scope is needed because the method Snap hides the type of that name.
    query.snap = ::Snap::Note;
    query.voices = GetVoiceMask();
    std::optional<FoundPlace> place = PlaceFinder(click.page).Find(query);
    // Rests, and all entries when snapping is off, keep the place that was found.
    if (!place || !GetModel().HasNotes() || !GetOwner().GetViewOptions().snapsMouseInput)
        return place;
    if (!FillsBar(click.score.GetMusic(), *place)) Snap(click, *place);
    return place;
}

// A click in the middle of an empty bar, where its rest stands, asks for a note in place of the
// rest, not for one that is tied to the next bar.
bool NoteRestTool::FillsBar(const Music& music, const FoundPlace& place) const {
    const Bar& bar = *music.GetStaveAt(place.stave).GetBarAt(place.bar);
    return GetModel().GetDuration() >= bar.GetLength() && !bar.FindNoteRestItem(0, GetVoiceMask());
}

// Between the notes that are there, to a multiple of the snap value, unless one of them is nearer.
void NoteRestTool::Snap(const ToolClick& click, FoundPlace& place) const {
    const Music& music = click.score.GetMusic();
    const int32_t part = click.part.part;
    const SpacingList& entries = music.GetScoreBar(place.bar).GetSpacings(part);
    const int x = click.x - kHalfNotehead;
    const Spacing* left = nullptr;
    const Spacing* right = nullptr;
    // Finds the neighbours of the click, for which the entries must run from left to right. One
    // that stands exactly at x is both left and right, which makes the width below 0.
    for (const Spacing& entry : entries) {
        if (entry.GetX() <= x) left = &entry;
        if (entry.GetX() >= x && !right) right = &entry;
    }
    if (!left || !right) return;

    const int length = entries.GetBarLength();
    // Entries can lie outside the bar's own time, so both ends are kept between 0 and its length.
    const int from = std::max<int>(left->GetPosition(), 0);
    const int to = std::min<int>(right->GetPosition(), length);
    const int start = entries.IsEmpty() ? entries.GetX(0, true) : left->GetX();
    const int width = right->GetX() - start;
    // Time is taken as even between the neighbours: from 0 to 256 over a width of 40, a click 10
    // to the right of the start means 64.
    const int position = width > 0 ? from + (to - from) * std::max(x - start, 0) / width : to;

    const int step = GetOwner().GetViewOptions().snapValue;
    // Rounds to the nearest step, which must not be 0: with 64, position 90 becomes 64 and 100
    // becomes 128.
    int snapped = (position + step / 2) / step * step;
    // The end of the bar is no place for a note: in a bar of 256, 240 rounds to 256 and goes back
    // to 192.
    if (snapped >= length) snapped -= step;
    snapped = std::max(snapped, 0);
    const Bar& bar = *music.GetStaveAt(place.stave).GetBarAt(place.bar);
    // The even grid doesn't fit the notes of a tuplet, so the found place stands.
    if (bar.IsInsideTupletInVoices(static_cast<int16_t>(snapped), kAllVoices)) return;
    const int distance = x - entries.GetX(snapped, true);
    // place.dx is still the distance to the place found first, which also wins when both are
    // equally far.
    if (std::abs(distance) >= std::abs(place.dx)) return;
    place.position = static_cast<int16_t>(snapped);
    place.dx = distance;
}

void NoteRestTool::OnScoreClick(const ToolClick& click, ToolResult& result) {
    const Music& music = click.score.GetMusic();
    if (music.GetNumStaves() == 0) return ShowMessage(Texts::ScoreHasNoStaves);
    const std::optional<FoundPlace> place = FindPlace(click);
    if (!place) return ShowMessage(Texts::ClickOnStave);
    // For ResetForPart, which keeps bar rests chosen after a click.
    clicked_ = true;
    const Bar& bar = *music.GetStaveAt(place->stave).GetBarAt(place->bar);
    // Handed to Place as the note under the click; Place then overwrites it with what was entered.
    result.item = bar.FindNoteRestAt(place->position, GetVoiceMask());
    result.mayMoveSideways = false;
    Place({click.part, click.score, *place, GetVoiceMask(), true}, result);
}

void NoteRestTool::Place(const ToolTarget& target, ToolResult& result) {
    Music& music = target.score.GetMusic();
    Stave& stave = music.GetStaveAt(target.place.stave);
    // Lives to the end of the method, so that all changes of one entry belong to one edit.
    ScopedEdit edit(music, ResId(Texts::AddNote).GetString(), target.part.part);
    switch (GetInput()) {
    case Input::Note:
        PlaceNote(target, stave, static_cast<const NoteRest*>(result.item), edit);
        break;
    case Input::Rest:
        EnterRest(stave, {target.place.bar, target.place.position}, edit);
        break;
    case Input::BarRest:
        EnterBarRest(stave, target.place.bar, edit);
        break;
    }
    // The selection tells what was entered. Only a single selected thing is handed back, with the
    // number of its part; otherwise the result has no item.
    const Selection* const entry = music.GetSelectionList().GetFirst(edit);
    const bool isOne = entry && entry->GetMask().HasExactlyOne();
    result.item = isOne ? entry->GetObject() : nullptr;
    result.itemPart = isOne ? entry->GetMask().NextBit(0) : 0;
    if (target.isClick && entry) GetOwner().ScrollViewTo(1, edit);
}

std::shared_ptr<NoteRest> NoteRestTool::MakeChord(const Note& note, const StaveState& state) {
    // Read before CreateItem, which calls the owner and may leave the tool with other values.
    const int accidental = GetAccidental();
    auto chord = std::static_pointer_cast<NoteRest>(CreateItem());
    Shape(*chord, note, state, accidental);
    return chord;
}

std::shared_ptr<Item> NoteRestTool::MakePreview(const FoundPlace& place,
                                                const StaveState& state) const {
    if (entersBarRests_) return std::make_shared<BarRest>(kQuarterNote);
    // Copied from the prototype without CreateItem, since a preview must not make the owner
    // synchronise the tool.
    auto chord = std::make_shared<NoteRest>(GetModel());
    chord->StorePosition(place.position);
    if (chord->IsRest()) return chord;
    const std::optional<Note> note = NoteAtHeight(state, place.dy);
    if (!note) return nullptr;
    Shape(*chord, *note, state, GetAccidental());
    return chord;
}

// Takes the note on that string out of the chord there. True when the chord has others.
bool NoteRestTool::FreeString(const Bar& bar, int16_t position, int string,
                              const EditContext& edit) const {
    NoteRest* const chord = bar.FindNoteRestAt(position, GetVoiceMask());
    const int other = chord ? chord->Notes().FindString(string) : NoteList::kNotFound;
    if (other != NoteList::kNotFound) chord->RemoveNote(other, bar.Context(edit));
    // Asked after the removal: a chord that had only this note counts as none, and the new note is
    // then inserted as an entry of its own.
    return chord && chord->HasNotes();
}

// A selected chord gets the note; any other music makes way for it.
void NoteRestTool::PlaceNote(const ToolTarget& target, Stave& stave, const NoteRest* under,
                             const EditContext& edit) {
    Music& music = target.score.GetMusic();
    MusicSelectionList& selection = music.GetSelectionList();
    Bar& bar = *stave.GetBarAt(target.place.bar);
    const int16_t position = target.place.position;
    const StaveState state = stave.GetPartStateAtBar(target.part, target.place.bar, position);
    const std::optional<Note> there = NoteAtHeight(state, target.place.dy);
    // Where the height gives no note, it returns before anything is changed.
    if (!there) return;

    // A chord that is merely under the click isn't enough: it must be selected too.
    bool addsToChord = under && under->HasNotes() && selection.FindEntry(target.part, *under);
    uint8_t voice = GetVoiceMask();
    const auto* const sounding =
        static_cast<const RhythmItem*>(bar.FindNoteRestCovering(position, voice));
    // True for notes that began earlier and still sound here, not for a chord that begins at this
    // position.
    const bool isHeld = sounding && sounding->NoteCount() > 0 && sounding->Position() < position;
    if (GetModel().IsGraceNote()) {
        addsToChord = false; // it stands before the chord
    } else if (state.IsOnTablature()) {
        // While a chord is held, FreeString isn't called; StopString clears the string later, once
        // the new note is in.
        addsToChord = isHeld || FreeString(bar, position, there->StringNum(), edit);
    } else if (GetOwner().GetViewOptions().autoVoicesInMouseInput && voice <= 2 && isHeld) {
        // Swaps the masks of the two voices: 1 becomes 2 and 2 becomes 1. The held note can so
        // sound on in its own voice.
        voice = voice ^ 3; // voices 1 and 2 share a stave
        GetOwner().ForwardToolInput(ItemCreateSpec::FromSwitches(Voice, voice));
        addsToChord = true;
    }

    const std::shared_ptr<NoteRest> chord = MakeChord(*there, state);
    // A copy, because the chord is still worked on before the note is looked up again below.
    const Note entered = chord->Notes()[0];
    if (addsToChord && under && under->Notes().FindStep(entered.Diat()) != NoteList::kNotFound)
        return; // it is there already
    // An added note belongs exactly where the click was; a new entry may have to begin elsewhere.
    const int16_t at = addsToChord ? position : FindEntryPosition(bar, position, voice);
    const int32_t start = FitTypedNote(music, bar, at, *chord, edit);
    NoteEntry entry(music, stave, edit, NoteEntry::Spelling::AsGiven);
    const NoteEntry::CreatedList created =
        addsToChord ? entry.AddNote(entered, voice, start, bar.LengthAt(at, *chord))
                    : entry.InsertNoteRest(*chord, start);
    // Everything below needs at least one created piece.
    if (created.empty()) return;
    if (addsToChord && isHeld && state.IsOnTablature()) StopString(stave, created, entered, edit);
    NoteRest& last = *created.back().noteRest;
    // On tablature a note is known by its string, elsewhere by its step. If it isn't found, the
    // first note is selected.
    const int index = state.IsOnTablature() ? last.Notes().FindString(entered.StringNum())
                                            : last.Notes().FindStep(entered.Diat());
    Selection* const selected = selection.SelectItem(
        stave, *created.back().bar, last, NoteRestPart::Notes + std::max(index, 0), edit);
    // A note added to a chord isn't remembered as typed. For a new entry the number of its pieces
    // is kept with the last of them, both in the selection and in typed_.
    if (addsToChord || !selected) return;
    selected->SetTypedPieces(static_cast<int>(created.size()));
    RememberTyped(last, selected->GetTypedPieces());
}

void NoteRestTool::EnterRest(Stave& stave, const BarPlace& place, const EditContext& edit) {
    Music& music = stave.GetMusic();
    Bar& bar = *stave.GetBarAt(place.bar);
    auto rest = std::static_pointer_cast<NoteRest>(CreateItem());
    // Whatever the prototype holds, no notes may be left, or it wouldn't be a rest.
    rest->BuildNotes().Clear();
    const int16_t position = FindEntryPosition(bar, place.position, rest->Voices());
    rest->StorePosition(position);
    const TupletList tuplets = bar.BuildTupletList(position, rest->Voices());
    const int room = bar.GetContextNotatedLength(tuplets) - tuplets.ToNotatedOffset(position);
    // A rest ends with its bar or tuplet: a half rest on the fourth quarter of a bar of four has
    // room for one quarter and is cut to that.
    const int length = std::min(rest->GetDuration(), room);
    // Parts count bar rests together, and they stand in the middle of their bars. An upbeat says
    // how short it is.
    const bool isUpbeat = bar.GetLength() < music.GetMeter(place.bar).BarLength();
    // A rest that fills the bar becomes a bar rest, but not inside a tuplet or in an upbeat.
    if (tuplets.Count() == 0 && length == bar.GetLength() && !isUpbeat)
        return EnterBarRest(stave, place.bar, edit);
    BarEditor editor(bar, music.GetMeter(place.bar), edit);
    NoteRest* last = rest.get();
    // A shortened length may need several rests; the last of them is selected.
    if (length < rest->GetDuration()) // not every length is one note value
        last = editor.InsertSpan(*rest, length, false).back();
    else if (!editor.InsertNoteRest(rest))
        return;
    music.GetSelectionList().SelectItem(stave, bar, *last, 0, edit);
}

void NoteRestTool::EnterBarRest(Stave& stave, int barIndex, const EditContext& edit) {
    Music& music = stave.GetMusic();
    Bar& bar = *stave.GetBarAt(barIndex);
    const uint8_t voice = GetVoiceMask();
    BarEditor(bar, music.GetMeter(barIndex), edit).ClearVoices(true, false, voice);
    // The rest isn't made here but looked for after the voice has been cleared; if there is none,
    // nothing gets selected.
    Item* const rest = bar.FindNextItem(0, TypeCode::BarRest, Bar::Filter::All, voice);
    if (!rest) return;
    // Set on the rest itself, as it wasn't copied from the prototype.
    rest->SetUserProperty(GetSpec(CueSize), bar.Context(edit));
    // A pause is that of the whole bar: it stays when none is asked for.
    const ItemCreateSpec marks = GetSpec(FurtherMarks);
    if (marks.AsInt() & NoteRest::kPlayedArticulations)
        rest->SetUserProperty(marks, bar.Context(edit));
    music.GetSelectionList().SelectItem(stave, bar, *rest, 0, edit);
}
