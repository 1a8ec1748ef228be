// Changes of a whole chord or rest that reach into its bar: its value, its beam, a rest in its
// place.

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/housestyle/clef_style.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/duration.h"
#include "score/notes/note_properties.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <utility>

namespace {

void StoreGraceSettings(NoteRest& noteRest, int bits, const BarEditContext& context) {
    noteRest.SetGraceNoteSize(bits & 2, context);
    noteRest.SetForcedStem(bits & 2, context);
    noteRest.SetSlashThroughStem(bits & 4, context);
    noteRest.SetPreBend(bits & 8, context);
}

} // namespace

void NoteProperties::SetVoice(int voices) {
    noteRest_.SetVoices(static_cast<uint8_t>(voices & -voices), context_);
}

void NoteProperties::SetDuration(int code, int dots) {
    if (code == noteRest_.DurationCode() && dots == noteRest_.Dots()) return;
    Bar* bar = context_.stave ? context_.stave->GetBarAt(context_.bar) : nullptr;
    if (!bar || noteRest_.IsGraceNote()) {
        noteRest_.RemoveAllTies(context_);
        return noteRest_.SetDurationCode(code, dots, context_);
    }
    const BeamGroups& meter = context_.stave->GetMusic().GetMeter(context_.bar);
    BarEditor(*bar, meter, context_).SetDuration(noteRest_, {code, dots});
}

// Neighbours that touch the note-rest take part in what its beam becomes.
void NoteProperties::SetBeam(int value) {
    if (noteRest_.DurationCode() >= NoteValue::kQuarter || value < 0 || value > 4) return;
    const auto setting = static_cast<BeamSetting>(std::min(value, 3));
    const Bar* bar = context_.stave ? context_.stave->GetBarAt(context_.bar) : nullptr;
    if (!bar) return noteRest_.SetBeam(setting, context_);

    const uint8_t voice = noteRest_.Voices();
    const auto counts = [](const NoteRest* other) {
        return other && other->DurationCode() < NoteValue::kQuarter;
    };
    NoteRest* before = bar->FindNoteRest(noteRest_.Position(), voice);
    if (!counts(before) || bar->GetNoteRestEnd(*before) != noteRest_.Position()) before = nullptr;
    NoteRest* next = bar->FindNoteRestItem(static_cast<int16_t>(noteRest_.Position() + 1), voice);
    if (!counts(next) || next->Position() != bar->GetNoteRestEnd(noteRest_)) next = nullptr;

    const BeamSetting restart = next && next->HasNotes() ? BeamSetting::Start : BeamSetting::None;
    const bool joins = value == 2 || value == 4;
    if (before && value <= 1 && before->Beam() == BeamSetting::Start)
        before->SetBeam(BeamSetting::None, context_);
    if (before && joins && before->Beam() == BeamSetting::None)
        before->SetBeam(BeamSetting::Start, context_);
    if (next && (value == 0 || (value == 4 && next->Beam() >= BeamSetting::Continue)))
        next->SetBeam(restart, context_);
    if (next && ((value == 1 && next->Beam() == BeamSetting::Start) ||
                 (value == 2 && next->Beam() <= BeamSetting::Start)))
        next->SetBeam(BeamSetting::Continue, context_);
    if (!joins) return noteRest_.SetBeam(setting, context_);
    const BeamSetting alone = value == 2 && next ? BeamSetting::Start : BeamSetting::None;
    noteRest_.SetBeam(before ? BeamSetting::Continue : alone, context_);
}

void NoteProperties::SetTremolo(int strokes) {
    const bool betweenNotes = noteRest_.DoubleTremolos() > noteRest_.SingleTremolos();
    noteRest_.SetDoubleTremolosExclusive(betweenNotes ? strokes : 0, context_);
    noteRest_.SetSingleTremolosExclusive(betweenNotes ? 0 : strokes, context_);
}

void NoteProperties::SetGraceSettings(int bits) {
    const bool isGrace = bits & 1;
    Bar* const bar = noteRest_.GetBar();
    if (isGrace == noteRest_.IsGraceNote() || noteRest_.IsRest())
        return StoreGraceSettings(noteRest_, bits, context_);
    if (bar) return isGrace ? MoveOntoGraceNote(*bar, bits) : void();
    noteRest_.SetGraceNote(isGrace, context_);
    StoreGraceSettings(noteRest_, bits, context_);
}

// Grace notes take no time: a rest keeps that of the note. The new one is selected in its place.
void NoteProperties::MoveOntoGraceNote(Bar& bar, int bits) {
    auto made = std::make_shared<NoteRest>(noteRest_);
    const BarEditContext building(EditContext(context_, nullptr), context_.bar);
    made->StoreGraceNote(true);
    made->SetDx(0, building);
    made->SetDy(0, building);
    StoreGraceSettings(*made, bits, building);
    NoteRest& grace = *made;
    const BeamGroups& meter = bar.GetStave().GetMusic().GetMeter(bar.GetIndex());
    BarEditor(bar, meter, context_).InsertNoteRest(std::move(made));
    MakeRest();

    MusicSelectionList& selection = bar.GetStave().GetMusic().GetSelectionList();
    const Selection* const entry = selection.FindEntry(context_, noteRest_);
    if (!entry) return;
    const BitMask192 selected = entry->GetMask();
    selection.RemoveItem(noteRest_, context_);
    selection.AddItemWithMask(bar.GetStave(), bar, grace, selected, context_);
}

void NoteProperties::MakeRest() {
    if (noteRest_.IsRest()) return;
    noteRest_.SetSingleTremolos(0, context_);
    noteRest_.SetDoubleTremolos(0, context_);
    noteRest_.MakeRest(context_);
    noteRest_.SetArtic(noteRest_.Artic() & 1, context_);
    noteRest_.SetFlipStem(false, context_);
    UpdateBeamsAround(noteRest_, context_);
}

// One rest for all that the voice has in the bar, asked for at its beginning.
void NoteProperties::MakeBarRest() {
    Bar* const bar = noteRest_.GetBar();
    if (!bar) return;
    StaveBase& stave = bar->GetStave();
    MusicSelectionList& selection = stave.GetMusic().GetSelectionList();
    const uint8_t voice = noteRest_.Voices();
    const NoteRest* const first = bar->FindNoteRestItem(0, voice);
    if (!first || !selection.IsSelected(context_, *first, &stave, bar)) return;
    const std::shared_ptr<Item> self = bar->Items().Share(&noteRest_); // until this is done
    const int number = stave.GetMusic().GetStaveNumber(stave);
    const int index = bar->GetIndex();
    BarEditor(*bar, stave.GetMusic().GetMeter(index), context_).ClearVoices(true, true, voice);
    if (selection.GetFirst(context_)) return;
    selection.SelectRange(SelectionRange(number, index, kBarStart, number, index, kBarEnd),
                          context_);
}

// In the middle of the stave.
void NoteProperties::MakeNote() {
    constexpr int middleOfTreble = 41;
    const ClefStyle* clef = state_ ? state_->GetClefStyle() : nullptr;
    const int step = clef ? clef->Diat + state_->GetDiatonicShift() : middleOfTreble;
    noteRest_.AddNote(Note(step, state_ ? state_->PitchInForce(step) : NaturalPitch(step)),
                      context_);
    UpdateBeamsAround(noteRest_, context_);
}
