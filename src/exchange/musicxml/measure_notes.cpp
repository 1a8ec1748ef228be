/*
 * Makes the notes of a measure from its element and finds out how they relate. The constructor
 * goes through the children once, with the divisions and the time as they stand at each, and gives
 * the main notes to a tuplet grouper for their voice. Three passes over all notes follow, since
 * bar rests, grace numbers and beams depend on notes further on. Grace numbers are kept by
 * address, so they can still be asked for once TakeNext has given a note away.
 */
#include "exchange/musicxml/measure_notes.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "exchange/musicxml/note_layers.h"
#include "exchange/musicxml/tuplet_grouper.h"

#include <algorithm>
#include <utility>

namespace {

using Voice = std::pair<int, int>; // its number and layer

Voice VoiceOf(const NoteNode& note) {
    return {note.voice, note.layer};
}

} // namespace

// Lengths are divided by this, so a 0 in the file becomes 1.
int ReadDivisions(const XMLNode& attributes, int former) {
    return std::max(attributes.GetIntOf(u"divisions", former), 1);
}

MeasureNotes::MeasureNotes(const XMLNode& measure, int divisions) {
    NoteLayers layers;
    std::map<Voice, TupletGrouper> tuplets;
    for (const auto& child : measure.GetChildren()) {
        if (child->Is(u"attributes")) divisions = ReadDivisions(*child, divisions);
        // In crotchets: a duration of 6 with 4 divisions is 1.5. Negative durations count as 0.
        const double length = std::max(child->GetIntOf(u"duration"), 0) / double(divisions);
        if (child->Is(u"forward")) layers.GoOn(length);
        if (child->Is(u"backup")) layers.GoBack(length);
        if (!child->Is(u"note")) continue;
        haveAccidentals_ = haveAccidentals_ || child->Has(u"accidental");
        NoteNode& note = *notes_.emplace_back(std::make_unique<NoteNode>(*child));
        note.FindBarRestValue(divisions);
        note.HalveTremolo(divisions);
        // The beginning of the note, so it has to be read before the note is added.
        const double start = layers.GetTime();
        layers.Add(note, length);
        // Notes of a chord sound with the one before and grace notes take no time: a grouper would
        // count either twice or for nothing.
        if (note.IsChordNote() || note.IsGrace()) continue;
        tuplets[VoiceOf(note)].Add(note, start, start + length);
    }
    for (auto& [voice, grouper] : tuplets)
        grouper.Finish(layers.GetEnd());
    FindBarRests();
    NumberGraceNotes();
    FindBeamsOverStaves();
}

void MeasureNotes::FindBarRests() {
    std::map<Voice, int> notesOfVoices;
    for (const auto& note : notes_) {
        const bool isFirst = ++notesOfVoices[VoiceOf(*note)] == 1;
        // A second note in a voice is enough to make this false for the measure, even one of a
        // chord.
        areAllBarRests_ = areAllBarRests_ && isFirst && note->IsRest() && !note->HasType();
        // Adds 0 for a sounding note, which still gives its staff an entry.
        if (note->NamesStaff() && !note->IsGrace()) restsOfStaves_[note->staff] += note->IsRest();
    }
    // Needs a second round, as the counts are complete only after the first.
    for (const auto& note : notes_)
        note->SetAloneInVoice(notesOfVoices[VoiceOf(*note)] == 1);
}

// The length of such a rest is what the file says: its value is only for the eye. In a tuplet it
// counts, or rounding would draw the notes behind into it.
bool MeasureNotes::IsOnlyRestOfStaff(const NoteNode& note) const {
    const auto staff = restsOfStaves_.find(note.staff);
    return note.IsRest() && !note.GetTimeModification() && staff != restsOfStaves_.end() &&
           staff->second == 1;
}

// Goes backwards, so that of two grace notes before a main note the second gets 1 and the first 2.
// A chord note is met before the note it belongs to and does not raise the count, so both get the
// same number.
void MeasureNotes::NumberGraceNotes() {
    std::map<Voice, int> counts;
    for (auto note = notes_.rbegin(); note != notes_.rend(); ++note) {
        int& count = counts[VoiceOf(**note)];
        if (!(*note)->IsGrace()) {
            count = 0;
            continue;
        }
        graceNumbers_[note->get()] = count + 1;
        if (!(*note)->IsChordNote()) ++count;
    }
}

int MeasureNotes::GetGraceNumber(const NoteNode& note) const {
    const auto number = graceNumbers_.find(&note);
    return number == graceNumbers_.end() ? 0 : number->second;
}

// Stems of such beams go their own ways. A beam reaches from the note that begins it to the one
// that ends it; notes that name no staff bound it, too.
void MeasureNotes::FindBeamsOverStaves() {
    using Value = NoteNode::BeamValue;
    const auto isInBeam = [](const NoteNode& note) {
        const Value beam = note.GetFirstBeam();
        return beam == Value::Begin || beam == Value::Continue || beam == Value::End;
    };
    // For a beam over staves 1, 1, 2, 2 the way forward marks the last two notes and the way back
    // the first two. One walk alone would miss those before the change of staff.
    const auto walk = [&](auto from, auto to, Value edge) {
        std::vector<int> staves; // that the beam has come by: two are enough
        for (auto place = from; place != to; ++place) {
            NoteNode& note = **place;
            if (!note.NamesStaff()) {
                staves.clear();
                continue;
            }
            if (isInBeam(note) && note.GetFirstBeam() != edge &&
                std::ranges::any_of(staves, [&](int staff) { return staff != note.staff; }))
                note.SetBeamSpansStaves(true);
            if (note.GetFirstBeam() == edge) staves.clear();
            // Once two different staves are known, a note on whichever staff differs from one of
            // them.
            if (staves.size() < 2 && std::ranges::find(staves, note.staff) == staves.end())
                staves.push_back(note.staff);
        }
    };
    walk(notes_.begin(), notes_.end(), Value::Begin);
    walk(notes_.rbegin(), notes_.rend(), Value::End);
}
