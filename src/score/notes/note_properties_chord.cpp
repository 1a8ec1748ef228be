// Changes of a whole chord or rest that reach into its bar: its value, its beam, a rest in its
// place.

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/housestyle/clef_style.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/duration.h"
#include "score/notes/held_chord.h"
#include "score/notes/joined_beams.h"
#include "score/notes/note_properties.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

// Bit 1 drives both the small size and the forced stem, bit 2 the slash, bit 3 the pre-bend. A
// clear bit switches its setting off, so bits 4 leaves the slash on and the other three off. Bit 0
// is not looked at here: SetGraceSettings deals with it.
void StoreGraceSettings(NoteRest& noteRest, int bits, const BarEditContext& context) {
    noteRest.SetGraceNoteSize(bits & 2, context);
    noteRest.SetForcedStem(bits & 2, context);
    noteRest.SetSlashThroughStem(bits & 4, context);
    noteRest.SetPreBend(bits & 8, context);
}

} // namespace

// A chord is put in a single voice: voices & -voices keeps the lowest set bit, so 6 (binary 110)
// gives 2, and 0 stays 0.
void NoteProperties::SetVoice(int voices) {
    noteRest_.SetVoices(static_cast<uint8_t>(voices & -voices), context_);
}

// An unchanged value returns at once, before ties are removed or the bar is rewritten.
void NoteProperties::SetDuration(int code, int dots) {
    if (code == noteRest_.DurationCode() && dots == noteRest_.Dots()) return;
    Bar* bar = context_.stave ? context_.stave->GetBarAt(context_.bar) : nullptr;
    // A grace note takes no time and a chord without a bar has nothing around it, so nothing needs
    // to make room. The ties go and the value is stored directly.
    if (!bar || noteRest_.IsGraceNote()) {
        noteRest_.RemoveAllTies(context_);
        return noteRest_.SetDurationCode(code, dots, context_);
    }
    const BeamGroups& meter = context_.stave->GetMusic().GetMeter(context_.bar);
    BarEditor(*bar, meter, context_).SetDuration(noteRest_, {code, dots});
}

// A neighbour is returned only if it is shorter than a quarter. For a grace note it is the nearest
// note-rest of the voice at the same position, and must be a grace note too; for others it is the
// one next to it in time.
NoteProperties::Neighbours NoteProperties::FindNeighbours() const {
    const Bar* const bar = noteRest_.GetBar();
    if (!bar) return {};
    const uint8_t voice = noteRest_.Voices();
    const auto hasFlag = [](const NoteRest* other) {
        return other && other->DurationCode() < NoteValue::kQuarter;
    };
    Neighbours found;
    if (noteRest_.IsGraceNote()) {
        const auto find = [&](int step) -> NoteRest* {
            const ItemList& items = bar->Items();
            // Walks outwards from the chord. Leaving the position ends the search, and other kinds
            // of item and other voices are skipped. The first note-rest of the voice decides: if
            // it is an ordinary note, there is no neighbour on that side.
            for (int i = items.IndexOf(&noteRest_) + step; i >= 0 && i < items.Count(); i += step) {
                Item* const item = items.At(i);
                if (item->Position() != noteRest_.Position()) return nullptr;
                auto* other = As<NoteRest>(item);
                if (!other || !item->SharesVoice(voice)) continue;
                return other->IsGraceNote() && hasFlag(other) ? other : nullptr;
            }
            return nullptr;
        };
        return {find(-1), find(1)};
    }
    // A beam can go on over a barline.
    const StaveBase& stave = bar->GetStave();
    const int index = bar->GetIndex();
    // One unit on, so that the search doesn't find the chord itself or something else at its
    // position.
    const auto next = static_cast<int16_t>(noteRest_.Position() + 1);
    found.before = bar->FindNoteRest(noteRest_.Position(), voice);
    found.next = bar->FindNoteRestItem(next, voice);
    // The index asked for is at least 1; on the other side a null bar ends the search.
    if (!found.before && index > 1)
        found.before = stave.GetBarAt(index - 1)->FindNoteRest(kBarEnd, voice);
    if (!found.next && stave.GetBarAt(index + 1))
        found.next = stave.GetBarAt(index + 1)->FindNoteRestItem(0, voice);
    // Compares positions in the whole score, so it holds over a barline too. If the bar starts at
    // 1000 and the first ends 500 into it, the second must start at exactly 1500; any gap between
    // them means that they don't touch.
    const auto touch = [](const NoteRest& first, const NoteRest& second) {
        const Bar& bar = *first.GetBar();
        return bar.GetStartPosition() + bar.GetNoteRestEnd(first) == second.GetStart();
    };
    if (!hasFlag(found.before) || !touch(*found.before, noteRest_)) found.before = nullptr;
    if (!hasFlag(found.next) || !touch(noteRest_, *found.next)) found.next = nullptr;
    return found;
}

// Notes with nothing to join them have no beam, whatever they store.
ItemCreateSpec NoteProperties::GetBeam() const {
    // 4 is only ever an answer. The stored setting has two bits, 0 to 3, so the end of a beam is
    // worked out from what follows.
    constexpr int endOfBeam = 4;
    if (noteRest_.DurationCode() >= NoteValue::kQuarter) return ItemCreateSpec();
    const auto answer = [](int value) {
        return ItemCreateSpec::FromInteger(UserProperty::Beam, value);
    };
    const auto setting = static_cast<int>(noteRest_.Beam());
    if (!noteRest_.GetBar()) return answer(setting);
    const auto [before, next] = FindNeighbours();
    const bool goesOn = next && JoinsBefore(next->Beam());
    // With no neighbour before, the stored setting is taken at its word; only a neighbour with
    // BeamSetting::None contradicts it.
    const bool comesFrom = !before || before->Beam() != BeamSetting::None;
    // A stored 2 is answered as 2 if the next chord joins on, and as 4 if not. Where the one
    // before has no beam, the same stored 2 falls through to the last line and becomes 1 or 0.
    if (setting >= 2 && comesFrom) return answer(goesOn ? setting : endOfBeam);
    return answer(setting != 0 && goesOn);
}

// Neighbours that touch the note-rest take part in what its beam becomes.
void NoteProperties::SetBeam(int value) {
    if (noteRest_.DurationCode() >= NoteValue::kQuarter || value < 0 || value > 4) return;
    const auto setting = static_cast<BeamSetting>(std::min(value, 3));
    if (!noteRest_.GetBar()) return noteRest_.SetBeam(setting, context_);
    const auto [before, next] = FindNeighbours();
    // A neighbour may be in another bar, so its change is made with the context of its own bar.
    const auto store = [&](NoteRest* noteRest, BeamSetting beam) {
        noteRest->SetBeam(beam, noteRest->GetBar()->Context(context_));
    };
    // What the next one gets when it is cut off from this chord: it starts a beam of its own, or
    // has none if it is a rest.
    const BeamSetting restart = next && next->HasNotes() ? BeamSetting::Start : BeamSetting::None;
    const bool joins = value == 2 || value == 4;
    // With 0 or 1 this chord no longer joins backwards, so a beam that started just before would
    // have nothing to lead to.
    if (before && value <= 1 && before->Beam() == BeamSetting::Start)
        store(before, BeamSetting::None);
    // The reverse: to join backwards, the one before must have a beam to join.
    if (before && joins && before->Beam() == BeamSetting::None) store(before, BeamSetting::Start);
    if (next && (value == 0 || (value == 4 && JoinsBefore(next->Beam())))) store(next, restart);
    if (next && ((value == 1 && next->Beam() == BeamSetting::Start) ||
                 (value == 2 && next->Beam() <= BeamSetting::Start)))
        store(next, BeamSetting::Continue);
    if (!joins) return noteRest_.SetBeam(setting, context_);
    // Without a neighbour before there is nothing to continue. Then 2 starts a beam if something
    // follows, and 4 leaves the chord without one.
    const BeamSetting alone = value == 2 && next ? BeamSetting::Start : BeamSetting::None;
    noteRest_.SetBeam(before ? BeamSetting::Continue : alone, context_);
}

void NoteProperties::SetTremolo(int strokes) {
    // The kind with more strokes is kept and the other goes to 0. Equal counts, such as 0 and 0,
    // make it a tremolo on the single note.
    const bool betweenNotes = noteRest_.DoubleTremolos() > noteRest_.SingleTremolos();
    noteRest_.SetDoubleTremolosExclusive(betweenNotes ? strokes : 0, context_);
    noteRest_.SetSingleTremolosExclusive(betweenNotes ? 0 : strokes, context_);
}

void NoteProperties::SetGraceSettings(int bits) {
    const bool isGrace = bits & 1;
    Bar* const bar = noteRest_.GetBar();
    // When the kind stays the same only the settings are stored. A rest ends here as well, so it
    // isn't made into a grace note.
    if (isGrace == noteRest_.IsGraceNote() || noteRest_.IsRest())
        return StoreGraceSettings(noteRest_, bits, context_);
    // In a bar only the change into a grace note is carried out; void() makes the other branch do
    // nothing.
    if (bar) return isGrace ? MoveOntoGraceNote(*bar, bits) : void();
    noteRest_.SetGraceNote(isGrace, context_);
    StoreGraceSettings(noteRest_, bits, context_);
}

// Grace notes take no time: a rest keeps that of the note. The new one is selected in its place.
void NoteProperties::MoveOntoGraceNote(Bar& bar, int bits) {
    // The copy has to be taken before MakeRest below takes the notes away.
    auto made = std::make_shared<NoteRest>(noteRest_);
    const BarEditContext building(EditContext(context_, nullptr), context_.bar);
    made->StoreGraceNote(true);
    made->SetDx(0, building);
    made->SetDy(0, building);
    StoreGraceSettings(*made, bits, building);
    // Taken before the move, which leaves made empty; the selection needs the new note afterwards.
    NoteRest& grace = *made;
    const BeamGroups& meter = bar.GetStave().GetMusic().GetMeter(bar.GetIndex());
    BarEditor(bar, meter, context_).InsertNoteRest(std::move(made));
    MakeRest();

    MusicSelectionList& selection = bar.GetStave().GetMusic().GetSelectionList();
    const Selection* const entry = selection.FindEntry(context_, noteRest_);
    if (!entry) return;
    // A copy of the mask, since removing the item may take the entry with it.
    const BitMask192 selected = entry->GetMask();
    selection.RemoveItem(noteRest_, context_);
    selection.AddItemWithMask(bar.GetStave(), bar, grace, selected, context_);
}

void NoteProperties::MakeRest() {
    if (noteRest_.IsRest()) return;
    Bar* const bar = noteRest_.GetBar();
    std::optional<TiesInto> ties;
    // Set up while the chord still has its notes; EndLoose comes last, once they are gone.
    if (bar) ties.emplace(*bar, noteRest_.Position(), noteRest_.Voices());
    // The tremolos must go before the notes do: their setters do nothing on a rest.
    noteRest_.SetSingleTremolos(0, context_);
    noteRest_.SetDoubleTremolos(0, context_);
    noteRest_.MakeRest(context_);
    // Of the articulation marks only bit 0 stays on a rest.
    noteRest_.SetArtic(noteRest_.Artic() & 1, context_);
    noteRest_.SetFlipStem(false, context_);
    UpdateBeamsAround(noteRest_, context_);
    if (ties) ties->EndLoose(context_);
}

// One rest for all that the voice has in the bar, asked for at its beginning.
void NoteProperties::MakeBarRest() {
    Bar* const bar = noteRest_.GetBar();
    if (!bar) return;
    StaveBase& stave = bar->GetStave();
    MusicSelectionList& selection = stave.GetMusic().GetSelectionList();
    const uint8_t voice = noteRest_.Voices();
    // The voice is cleared once, for its first note-rest, and only if that is selected. Calls for
    // later chords of the voice return here.
    const NoteRest* const first = bar->FindNoteRestItem(0, voice);
    if (!first || !selection.IsSelected(context_, *first, &stave, bar)) return;
    // Clearing the voice can take this note-rest out of the bar, and the reference held here would
    // then have no owner.
    const std::shared_ptr<Item> self = bar->Items().Share(&noteRest_); // until this is done
    const int number = stave.GetMusic().GetStaveNumber(stave);
    const int index = bar->GetIndex();
    BarEditor(*bar, stave.GetMusic().GetMeter(index), context_).ClearVoices(true, true, voice);
    // If clearing left nothing selected, the whole bar is selected on this stave; a selection that
    // remains is left as it is.
    if (selection.GetFirst(context_)) return;
    selection.SelectRange(SelectionRange(number, index, kBarStart, number, index, kBarEnd),
                          context_);
}

// In the middle of the stave.
void NoteProperties::MakeNote() {
    constexpr int middleOfTreble = 41;
    const ClefStyle* clef = state_ ? state_->GetClefStyle() : nullptr;
    // The step comes from the clef and its shift when both are known, and otherwise from the
    // constant.
    const int step = clef ? clef->Diat + state_->GetDiatonicShift() : middleOfTreble;
    noteRest_.AddNote(Note(step, state_ ? state_->PitchInForce(step) : NaturalPitch(step)),
                      context_);
    UpdateBeamsAround(noteRest_, context_);
}
