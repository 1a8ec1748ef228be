/*
 * Gives strings to the tablature chords that were collected with Add() or AddMissing(). Choose()
 * walks each stave and puts single notes that are joined by ties, slurs or bends on a common
 * string, as far as one reaches them all. PartVoices() then moves held notes within reach of the
 * others and separates voices that meet on one string. It leaves the notes that Choose() has led
 * alone, so it has to run after it. The chords are kept as pointers and must live until both are
 * done.
 */
#include "score/notes/joined_strings.h"

#include "score/bars/bar.h"
#include "score/edit_context.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/slur.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <set>

using Joint = FretChooser::Joint;

static constexpr int kVoices = 4;

void JoinedStrings::AddMissing(const Stave& stave, int barIndex) {
    // The type at the start of the bar decides here for all of its chords; the later steps ask
    // again at the position of each.
    const StaveType* const type = stave.GetStaveTypeAt(barIndex, kBarStart, PartSelection());
    if (!type || !type->IsTab()) return;
    const FretChooser chooser(*type->GetTuning(), frets_);
    for (const Item* item : stave.GetBarAt(barIndex)->Items()) {
        const auto* chord = As<NoteRest>(item);
        if (!chord) continue;
        if (chord->HasNotes() && !chooser.IsPlayable(chord->Notes())) Add(*chord);
    }
}

void JoinedStrings::Add(const NoteRest& chord) {
    const Bar& bar = *chord.GetBar();
    const int index = bar.GetIndex();
    const auto [place, isNew] =
        bars_.try_emplace(&static_cast<const Stave&>(bar.GetStave()), index, index);
    Bars& bars = place->second;
    // Chords in bars 7 and 3 make this {3, 7}. The bars between are walked, too, but only chords
    // in chords_ get new strings.
    bars = {std::min(bars.first, index), std::max(bars.second, index)};
    chords_.insert(&chord);
}

void JoinedStrings::Choose(const EditContext& edit) {
    for (const auto& [stave, bars] : bars_)
        ChooseOnStave(*stave, bars, edit);
}

// Slurs with fixed ends and glissandi stand beside the strings that the notes had.
std::vector<JoinedStrings::Lead> JoinedStrings::FindLeads(const Stave& stave, const Bars& bars) {
    std::vector<Lead> leads;
    // Begins one bar early, so that a slur from there into the first bar is found.
    for (int index = std::max(bars.first - 1, 1); index <= bars.second; ++index) {
        for (const Item* item : stave.GetBarAt(index)->Items()) {
            const auto* slur = As<Slur>(item);
            if (!slur) continue;
            if (!slur->IsMagnetic() && !slur->IsBend()) continue;
            leads.push_back({slur, slur->GetStart(), slur->GetEnd()});
        }
    }
    return leads;
}

// Both chords have a single note. A tie decides by itself; without one, the slurs over both notes
// do.
Joint JoinedStrings::FindJoint(const std::vector<Lead>& leads, const NoteRest& from,
                               const NoteRest& to) {
    const Note& note = from.Notes()[0];
    if (note.IsTied()) return note.IsTiedWithSlide() ? Joint::Stopped : Joint::Legato;
    const int32_t start = from.GetStart();
    const int32_t end = to.GetStart();
    Joint joint = Joint::None;
    for (const Lead& lead : leads) {
        // The slur has to span both notes: one from 0 to 512 joins notes at 256 and 512, but not
        // those at 512 and 768.
        if (lead.start > start || lead.end < end || !lead.line->SharesVoice(from.Voices()))
            continue;
        const auto& slur = static_cast<const Slur&>(*lead.line);
        // Relies on the order of Joint: where several slurs lie over the notes, the strictest
        // wins.
        joint = std::max(joint, slur.IsBend() || slur.IsSlide() ? Joint::Stopped : Joint::Legato);
    }
    return joint;
}

void JoinedStrings::ChooseOnStave(const Stave& stave, const Bars& bars, const EditContext& edit) {
    const std::vector<Lead> leads = FindLeads(stave, bars);
    // The items of the voices are mixed within a bar, so each voice has an open group of its own,
    // which also goes on over barlines.
    std::array<Group, kVoices> groups;
    for (int index = bars.first; index <= bars.second; ++index) {
        const Bar& bar = *stave.GetBarAt(index);
        for (Item* item : bar.Items()) {
            // Items without rhythm stand between notes without parting them.
            if (!item->IsRhythmic()) continue;
            Group& group = groups[static_cast<size_t>(
                std::clamp(item->GetSingleVoiceIndex(), 0, kVoices - 1))];
            const StaveType* const type =
                stave.GetStaveTypeAt(index, item->Position(), PartSelection());
            auto* chord = As<NoteRest>(item);
            // Anything else with rhythm, such as a rest, a chord of several notes or one that
            // wasn't collected, ends the group of its voice.
            const bool isFree = chord && type && type->IsTab() && chord->NoteCount() == 1 &&
                                chords_.contains(chord);
            if (!isFree) {
                Finish(group, edit);
                continue;
            }
            const Joint joint =
                group.chords.empty() ? Joint::None : FindJoint(leads, *group.chords.back(), *chord);
            Extend(group, *chord, *type->GetTuning(), joint, edit);
        }
    }
    for (Group& group : groups)
        Finish(group, edit);
}

// Where no string reaches the next note as well, the hand changes over to another one.
void JoinedStrings::Extend(Group& group, NoteRest& chord, const FretChooser::Tuning& tuning,
                           Joint joint, const EditContext& edit) {
    // Tunings are compared by address, so a group ends where the stave changes to another tuning
    // object.
    if (joint != Joint::None && group.tuning == &tuning) {
        // The string is sought anew for all notes so far: when a third note is out of reach on the
        // string of the first two, all three may move to another one.
        std::vector<int> pitches;
        for (const NoteRest* each : group.chords)
            pitches.push_back(each->Notes()[0].Chrom2());
        pitches.push_back(chord.Notes()[0].Chrom2());
        // One slide or bend is enough to bind the whole group to its stricter rule.
        const Joint closest = std::max(group.joint, joint);
        const int string = FretChooser(tuning, frets_).ChooseCommonString(pitches, closest);
        if (string != kNoString) {
            group.chords.push_back(&chord);
            group.joint = closest;
            group.string = string;
            return;
        }
    }
    // The old group keeps the string that was found before this note. The new one has no common
    // string until a second note joins.
    Finish(group, edit);
    group = {{&chord}, &tuning};
}

void JoinedStrings::Finish(Group& group, const EditContext& edit) {
    if (group.string != kNoString) {
        // Notes that are on the right string already are entered as well, or PartVoices() could
        // move them away from their group.
        led_.insert(group.chords.begin(), group.chords.end());
        for (NoteRest* chord : group.chords) {
            if (chord->Notes()[0].StringNum() == group.string) continue;
            NoteList notes = chord->Notes();
            notes[0].SetStringNum(group.string);
            chord->SetNoteList(notes, chord->GetBar()->Context(edit));
        }
    }
    group = {};
}

void JoinedStrings::PartVoices(const EditContext& edit) const {
    for (const auto& [stave, bars] : bars_) {
        for (int index = bars.first; index <= bars.second; ++index) {
            const Bar& bar = *stave->GetBarAt(index);
            PlaceHeldNotes(*stave, bar, edit);
            // The set gives each position once and in rising order. Notes that got their strings
            // at an earlier position then count as held at the later ones.
            std::set<int16_t> starts;
            for (const Item* item : bar.Items())
                if (const auto* chord = As<NoteRest>(item); chord && chords_.contains(chord))
                    starts.insert(item->Position());
            for (const int16_t position : starts) {
                const StaveType* const type =
                    stave->GetStaveTypeAt(index, position, PartSelection());
                if (type && type->IsTab()) PartVoicesAt(bar, position, *type->GetTuning(), edit);
            }
        }
    }
}

// A bass that is held while others play lies where the hand can reach their notes, too.
void JoinedStrings::PlaceHeldNotes(const Stave& stave, const Bar& bar,
                                   const EditContext& edit) const {
    std::vector<NoteRest*> chords;
    for (Item* item : bar.Items())
        if (auto* chord = As<NoteRest>(item); chord && !chord->IsGraceNote())
            chords.push_back(chord);
    for (NoteRest* const held : chords) {
        if (held->NoteCount() != 1 || !chords_.contains(held) || led_.contains(held)) continue;
        const StaveType* const type =
            stave.GetStaveTypeAt(bar.GetIndex(), held->Position(), PartSelection());
        if (!type || !type->IsTab()) continue;
        std::vector<FretChooser::Held> others;
        // For a half note at the start of the bar, quarters of other voices on the first two beats
        // count, but neither one on the third nor another half note. Notes without a string have
        // no place to compare.
        for (const NoteRest* const other : chords)
            if (other != held && other->Position() >= held->Position() &&
                other->Position() < bar.GetNoteRestEnd(*held) &&
                other->GetDuration() < held->GetDuration())
                for (const Note& note : other->Notes())
                    if (note.StringNum() >= 0) others.push_back({note.Chrom2(), note.StringNum()});
        NoteList notes = held->Notes();
        Note& note = notes[0];
        if (note.StringNum() < 0) continue;
        const int string = FretChooser(*type->GetTuning(), frets_)
                               .ChooseForHeld({note.Chrom2(), note.StringNum()}, others);
        if (string == note.StringNum()) continue;
        note.SetStringNum(string);
        held->SetNoteList(notes, bar.Context(edit));
    }
}

// The voices may have the same note: it is played once.
void JoinedStrings::PartVoicesAt(const Bar& bar, int16_t position,
                                 const FretChooser::Tuning& tuning, const EditContext& edit) const {
    // held gets the notes that keep their strings: those begun earlier, not collected or led.
    // chosen gets the strings of the chords that may move.
    std::map<int, int> held; // strings by pitches
    std::map<int, int> chosen;
    std::vector<NoteRest*> moving;
    for (Item* item : bar.Items()) {
        auto* chord = As<NoteRest>(item);
        if (!chord || item->Position() > position) continue;
        if (chord->IsGraceNote() || bar.GetNoteRestEnd(*chord) <= position) continue;
        const bool isFree =
            chord->Position() == position && chords_.contains(chord) && !led_.contains(chord);
        if (isFree) moving.push_back(chord);
        for (const Note& note : chord->Notes())
            if (note.StringNum() >= 0) (isFree ? chosen : held)[note.Chrom2()] = note.StringNum();
    }
    std::set<int> strings;
    std::vector<FretChooser::Held> others;
    for (const auto& [pitch, string] : held) {
        // A pitch that sounds already needs no string of its own: the moving note takes over that
        // of the held one below.
        chosen.erase(pitch);
        if (strings.insert(string).second) others.push_back({pitch, string});
    }
    std::vector<int> pitches;
    bool isShared = false;
    for (const auto& [pitch, string] : chosen) {
        pitches.push_back(pitch);
        // Set once a string is taken twice. With a held note on string 2 and a moving one of
        // another pitch there, new strings are needed; without such a clash everything stays.
        isShared |= !strings.insert(string).second;
    }
    if (!isShared) return;
    const std::vector<int> found = FretChooser(tuning, frets_).ChooseBeside(others, pitches);
    // No hand can play them all, so the strings stay as they were.
    if (found.empty()) return;
    // From here on held has every pitch of the moving notes, either from before or from this loop,
    // so the lookup below finds each one.
    for (size_t i = 0; i < found.size(); ++i)
        held[pitches[i]] = found[i];
    for (NoteRest* chord : moving) {
        NoteList notes = chord->Notes();
        for (Note& note : notes)
            if (note.StringNum() >= 0) note.SetStringNum(held[note.Chrom2()]);
        // Chords whose strings came out the same are not edited.
        if (!(notes == chord->Notes())) chord->SetNoteList(notes, bar.Context(edit));
    }
}
