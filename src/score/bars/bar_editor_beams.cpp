// How beams run over the rests around an edited note-rest.
#include "score/bars/bar_editor.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/duration.h"
#include "score/notes/joined_beams.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_base.h"

#include <algorithm>
#include <deque>

namespace {

// Searches from one position later so that the note-rest does not find itself; the loops below end
// on null.
NoteRest* Next(const Bar& bar, const NoteRest& noteRest) {
    return bar.FindNoteRestItem(static_cast<int16_t>(noteRest.Position() + 1), noteRest.Voices());
}

NoteRest* Previous(const Bar& bar, const NoteRest& noteRest) {
    return bar.FindNoteRest(static_cast<int16_t>(noteRest.Position() - 1), noteRest.Voices());
}

} // namespace

// The order matters: for a rest, UpdateRestBeams may replace what the meter's plain setting has
// just written.
void BarEditor::UpdateBeams(NoteRest& noteRest) {
    meter_.ApplyBeamSetting(noteRest, bar_, Context());
    UpdateRestBeams(noteRest);
}

void BarEditor::SetRestBeams(const std::vector<NoteRest*>& rests, bool allowed,
                             bool keepSubgroups) {
    for (NoteRest* rest : rests) {
        // A rest where the meter begins a subgroup keeps its beam if the caller asks for it.
        if (keepSubgroups && meter_.BeamSettingFor(*rest, bar_) == BeamSetting::Subgroup) continue;
        rest->SetBeam(allowed ? BeamSetting::Continue : BeamSetting::None, Context());
    }
}

// Collects the rests on both sides up to the nearest chord, or to a rest that cannot join what is
// before it, and then sets them together. Around a rest, both sides form one gap; around a chord,
// the rests behind it are settled first and the list starts afresh for those before it.
void BarEditor::UpdateRestBeams(NoteRest& noteRest) {
    const bool atEnds = meter_.AllowRestBeamAtGroupStartEnd();
    const bool overMiddle = meter_.AllowRestBeamOverGroupMiddle();
    const BeamSetting own = meter_.BeamSettingFor(noteRest, bar_);
    std::vector<NoteRest*> rests; // between the chords that they may join
    if (noteRest.IsRest()) {
        // A rest that can join is only noted here, since its beam depends on the chords found on
        // either side.
        if (JoinsBefore(own))
            rests.push_back(&noteRest);
        else
            noteRest.SetBeam(atEnds ? own : BeamSetting::None, Context());
    }
    // False at a rest where no beam can go on.
    const auto takeRest = [&](NoteRest& rest) {
        if (JoinsBefore(meter_.BeamSettingFor(rest, bar_))) {
            rests.push_back(&rest);
            return true;
        }
        rest.SetBeam(atEnds ? BeamSetting::Start : BeamSetting::None, Context());
        return false;
    };

    bool chordAfter = false;
    // A quarter or longer carries no beam, so the search ends there.
    for (NoteRest* next = Next(bar_, noteRest); next && next->DurationCode() < NoteValue::kQuarter;
         next = Next(bar_, *next)) {
        if (next->HasNotes()) {
            const BeamSetting setting = meter_.BeamSettingFor(*next, bar_);
            chordAfter = JoinsBefore(setting);
            if (chordAfter) next->SetBeam(setting, Context());
            break;
        }
        if (!takeRest(*next)) break;
    }
    if (noteRest.HasNotes()) {
        SetRestBeams(rests, chordAfter ? overMiddle : atEnds, chordAfter);
        rests.clear();
        // From here on this stands for the edited chord itself, which closes the gap of rests
        // before it if it is short enough for a beam.
        chordAfter = noteRest.DurationCode() < NoteValue::kQuarter;
    }

    bool chordBefore = false;
    if (JoinsBefore(own)) {
        for (NoteRest* before = Previous(bar_, noteRest);
             before && before->DurationCode() < NoteValue::kQuarter;
             before = Previous(bar_, *before)) {
            if (before->HasNotes()) {
                chordBefore = true;
                // The chord before may have been set without a beam to go on with; one that starts
                // a beam or subgroup can stay as it is.
                if (before->Beam() != BeamSetting::Start && before->Beam() != BeamSetting::Subgroup)
                    meter_.ApplyBeamSetting(*before, bar_, Context());
                break;
            }
            if (!takeRest(*before)) break;
        }
    }
    // Only rests with a joining chord on both sides count as the middle of a group; others follow
    // the rule for its ends. Without permission, rests at subgroups lose their beam too.
    const bool allowed = chordBefore && chordAfter ? overMiddle : atEnds;
    SetRestBeams(rests, allowed, allowed);
    UpdateHalfGroupBeams(noteRest);
}

// A half-note group of unequal notes, rests or tuplets is beamed in quarters.
void BarEditor::UpdateHalfGroupBeams(NoteRest& noteRest) {
    if (meter_.AllowRestBeamOverGroupMiddle() || !meter_.IsHalfNoteGroup(noteRest.Position()))
        return;
    const auto startsBeat = [&](const NoteRest& other) {
        return meter_.BeamSettingAsQuarter(other, bar_) == BeamSetting::Start;
    };
    // Earlier members are put in front, so the group stays in order of position whichever member
    // was edited.
    std::deque<NoteRest*> group{&noteRest};
    bool hasTuplet = bar_.IsInsideTupletInVoices(noteRest.Position(), noteRest.Voices());
    bool isMixed = noteRest.IsRest();
    const auto look = [&](const NoteRest& other) {
        hasTuplet = hasTuplet || bar_.IsInsideTupletInVoices(other.Position(), other.Voices());
        isMixed = isMixed || other.IsRest() || other.DurationCode() != noteRest.DurationCode();
    };
    for (NoteRest* next = Next(bar_, noteRest); next && !startsBeat(*next);
         next = Next(bar_, *next)) {
        look(*next);
        group.push_back(next);
    }
    if (meter_.BeamSettingFor(noteRest, bar_, true) != BeamSetting::Start) {
        for (NoteRest* before = Previous(bar_, noteRest); before;
             before = Previous(bar_, *before)) {
            look(*before);
            group.push_front(before);
            if (startsBeat(*before)) break;
        }
    }

    int elapsed = 0;
    size_t middle = 0;
    // Adds up lengths in the bar, so tuplet notes count with their real time. Two eighths reach a
    // quarter and the third item begins the second half; an eighth and a quarter overshoot it, and
    // nothing is changed.
    for (; middle < group.size() && elapsed < kQuarterNote; ++middle)
        elapsed += bar_.LengthAt(group[middle]->Position(), *group[middle]);
    if (elapsed != kQuarterNote || middle == group.size()) return;

    const bool atEnds = meter_.AllowRestBeamAtGroupStartEnd();
    NoteRest& second = *group[middle];
    if (second.IsRest())
        second.SetBeam(atEnds ? BeamSetting::Start : BeamSetting::None, Context());
    else if (hasTuplet || isMixed)
        second.SetBeam(BeamSetting::Start, Context());
    else
        second.SetBeam(meter_.BeamSettingFor(second, bar_, true), Context());

    const BeamSetting besides = atEnds ? BeamSetting::Continue : BeamSetting::None;
    // Rests next to the middle are set in both directions, up to the first chord on each side.
    for (size_t i = middle + 1; i < group.size() && group[i]->IsRest(); ++i)
        group[i]->SetBeam(besides, Context());
    // The test comes before the decrement, so the unsigned index does not run below zero. The very
    // first item of the group starts the beam instead of continuing one.
    for (size_t i = middle; i-- > 0 && group[i]->IsRest();)
        group[i]->SetBeam(i == 0 ? BeamSetting::Start : besides, Context());
}

void UpdateBeamsAround(NoteRest& noteRest, const EditContext& edit) {
    Bar* const bar = noteRest.GetBar();
    // Grace notes are left alone, and a note-rest outside a bar has no meter to be beamed by.
    if (!bar || noteRest.IsGraceNote()) return;
    const BeamGroups& meter = bar->GetStave().GetMusic().GetMeter(bar->GetIndex());
    BarEditor(*bar, meter, edit).UpdateBeams(noteRest);
}
