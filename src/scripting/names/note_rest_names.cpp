/*
 * Builds the table through which scripts read and change notes, chords and rests. A place names an
 * item and perhaps the index of a note in it; getters turn that into a value, setters and methods
 * edit the chord. Reads of a single note pass through NoteOf, so an object whose note is gone
 * answers false. Pitch, style and live playback values are changed through ChangeNote, which edits
 * a copy of the note list and puts it back whole, while ties, tremolos, beams and articulations go
 * straight to the chord.
 */
#include "interpreter/sk_rvalue_array.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/edits/note_followers.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_state.h"
#include "scripting/editable_script_object.h"
#include "scripting/names/note_arguments.h"
#include "scripting/names/script_names.h"
#include "scripting/script_place.h"

namespace {

constexpr int kMostStrokes = 7;
// SetArticulation stores the marks in 16 bits, so they are numbered 0 to 15; a higher limit would
// lose marks in its cast.
constexpr int kArticulations = 16;
// What StringNum gives for a note without a string. MakeNote takes strings 0 to 126, so a script
// that hands 255 on to AddNote sets no string by it.
constexpr int kNoStringForScripts = 255;

// The cast is unchecked, so the item of the place must be a chord or a rest.
NoteRest& ChordOf(const ScriptPlace& place) {
    return static_cast<NoteRest&>(*place.item);
}

// Null when the object stands for the chord, or for a note that is gone.
const Note* NoteOf(const ScriptPlace& place) {
    // The answer points into the chord's own list and must not be used after an edit of that list.
    // With three notes, indexes 0 to 2 give a note, while -1 and 3 give null.
    const NoteList& notes = ChordOf(place).Notes();
    return place.note >= 0 && place.note < notes.Count() ? &notes[place.note] : nullptr;
}

// Without a note the value stays as it was and the answer is false, so read may count on having a
// note.
template <typename Read>
bool ReadNote(const ScriptPlace& place, skRValue& value, Read read) {
    const Note* const note = NoteOf(place);
    if (note) value = read(*note);
    return note != nullptr;
}

// As a transposing instrument reads it.
Note WrittenNote(const ScriptPlace& place, const Note& note) {
    // Negating both shifts undoes the transposition on a copy, so the chord keeps its sounding
    // pitch. The state is used unchecked: the place must be on a stave that has one.
    const StaveState state = *place.GetState();
    Note written = note;
    written.Transpose(-state.GetDiatonicShift(), -state.GetChromaticTransposition());
    return written;
}

// The argument is there for its type alone. The getter makes a new Read{} at each call, so the
// lambda passed in must have no captures.
template <typename Read>
ScriptNames::Getter GetterOfNote(Read) {
    return [](const ScriptPlace& place, skRValue& value) { return ReadNote(place, value, Read{}); };
}

// Read gets the transposed copy, so the same lambda can serve a sounding property and its written
// counterpart.
template <typename Read>
ScriptNames::Getter GetterOfWrittenNote(Read) {
    return [](const ScriptPlace& place, skRValue& value) {
        return ReadNote(place, value,
                        [&](const Note& note) { return Read{}(WrittenNote(place, note)); });
    };
}

// The change answers false when it cannot be made.
template <typename Change>
bool ChangeNote(const ScriptPlace& place, Change change) {
    if (!NoteOf(place)) return false;
    // The change is tried on a copy. If it answers false, the chord has not been touched and no
    // edit has begun.
    NoteList notes = ChordOf(place).Notes();
    if (!change(notes[place.note])) return false;
    NoteFollowers followers;
    const Bar& bar = *ChordOf(place).GetBar();
    // The followers of this one bar are collected while the chord still has its old notes, and
    // follow once SetNoteList has put in the new ones. Collecting them later would start from the
    // changed list.
    followers.Collect(bar.GetStave(), bar.GetIndex(), bar.GetIndex());
    ChordOf(place).SetNoteList(notes, place.BarEdit());
    followers.Follow(place.Edit());
    return true;
}

// The accidental that was asked for is printed, also where the key has it.
bool SetPitchOf(const ScriptPlace& place, int pitch, const String& where) {
    return ChangeNote(place, [&](Note& note) {
        // In half semitones the highest pitch is 2 * 127 + 1 = 255, a quarter tone above key 127.
        if (pitch < 0 || pitch > 2 * kHighestKey + 1) return ReportScriptError(where, kOutOfRange);
        // The step is kept and the pitch alone moves, so the accidental is what changes.
        note.SetPitch(note.Diat(), pitch);
        note.SetAccidentalStyle(AccidentalStyle::Shown);
        return true;
    });
}

bool SetAccidental(const ScriptPlace& place, const skRValue& value) {
    const Note* const note = NoteOf(place);
    // Counts from the natural pitch of the step, not from the present one, so setting 1 twice
    // still gives a single sharp. From a natural pitch of 120, 1 gives 122 and -1 gives 118. The
    // sum is made in 64 bits and clamped, so a huge value is found out of range by SetPitchOf
    // instead of wrapping into it.
    const int64_t pitch = note ? NaturalPitch(note->Diat()) + int64_t{2} * value.ToInteger() : 0;
    return note && SetPitchOf(place, ClampToInteger(pitch), u"Note.Accidental"_s);
}

bool SetWrittenAccidental(const ScriptPlace& place, const skRValue& value) {
    const Note* const note = NoteOf(place);
    if (!note) return false;
    const StaveState state = *place.GetState();
    // Goes the way of WrittenNote backwards: takes the natural pitch of the written step, then
    // adds the transposition to get the sounding pitch. With a shift of -1 and a transposition of
    // -4, a written step whose natural pitch is 120 and an accidental of 1 give 120 - 4 + 2 = 118.
    const int64_t pitch = NaturalPitch(note->Diat() - state.GetDiatonicShift()) +
                          state.GetChromaticTransposition() + int64_t{2} * value.ToInteger();
    return SetPitchOf(place, ClampToInteger(pitch), u"Note.WrittenAccidental"_s);
}

bool SetNoteStyle(const ScriptPlace& place, const skRValue& value) {
    const int style = value.ToInteger();
    const auto count = static_cast<int>(place.music.GetHouseStyle().NoteStyles().size());
    // An unknown style changes nothing, and the answer tells just whether there is a note.
    // SetAccidentalStyle answers false in that case.
    if (style < 0 || style >= count) return NoteOf(place) != nullptr;
    return ChangeNote(place, [&](Note& note) {
        note.SetNoteStyle(style);
        return true;
    });
}

bool SetAccidentalStyle(const ScriptPlace& place, const skRValue& value) {
    const int style = value.ToInteger();
    // Bracketed is taken as the highest style; one placed after it in the enumeration would be
    // refused here.
    if (style < 0 || style > static_cast<int>(AccidentalStyle::Bracketed)) return false;
    return ChangeNote(place, [&](Note& note) {
        note.SetAccidentalStyle(static_cast<AccidentalStyle>(style));
        return true;
    });
}

template <void (NoteRest::*Set)(int, const BarEditContext&)>
bool SetTremolos(const ScriptPlace& place, const skRValue& value) {
    const int strokes = value.ToInteger();
    if (strokes < 0 || strokes > kMostStrokes) return false;
    // On a rest a valid number of strokes is accepted without effect.
    if (ChordOf(place).HasNotes()) (ChordOf(place).*Set)(strokes, place.BarEdit());
    return true;
}

bool SetBeam(const ScriptPlace& place, const skRValue& value) {
    const int beam = value.ToInteger();
    // Scripts count one higher than BeamSetting, so 1, 2 and 4 are stored as 0, 1 and 3. Other
    // numbers, 3 among them, become Continue.
    const bool isKnown = beam == 1 || beam == 2 || beam == 4;
    ChordOf(place).SetBeam(isKnown ? static_cast<BeamSetting>(beam - 1) : BeamSetting::Continue,
                           place.BarEdit());
    return true;
}

// What a live performance recorded.
template <void (Note::*Set)(int), int Recorded>
bool SetLive(const ScriptPlace& place, const skRValue& value) {
    // The value is held to 16 bits, so 40000 becomes 32767.
    return ChangeNote(place, [&](Note& note) {
        (note.*Set)(std::clamp<int>(value.ToInteger(), INT16_MIN, INT16_MAX));
        // Setting a value also marks it as present, within the same edit. A Recorded of 0 means
        // that there is no such mark to set, as for OriginalDeltaSr.
        if constexpr (Recorded != 0) note.SetLiveFlag(static_cast<Note::LiveFlag>(Recorded), true);
        return true;
    });
}

template <Note::LiveFlag Flag>
bool GetLiveFlag(const ScriptPlace& place, skRValue& value) {
    return ReadNote(place, value, [](const Note& note) { return note.HasLiveFlag(Flag); });
}

template <Note::LiveFlag Flag>
bool SetLiveFlag(const ScriptPlace& place, const skRValue& value) {
    return ChangeNote(place, [&](Note& note) {
        note.SetLiveFlag(Flag, value.ToBool());
        return true;
    });
}

template <int (Note::*Get)() const>
bool GetOfNote(const ScriptPlace& place, skRValue& value) {
    return ReadNote(place, value, [](const Note& note) { return (note.*Get)(); });
}

bool AddNote(const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
    const String where = u"NoteRest.AddNote"_s;
    if (arguments.Count() < 1 || arguments.Count() > 4)
        return ReportScriptError(where, kWrongCount);
    // The order is pitch, tie, step, string. What is left out keeps the default of NoteArguments,
    // so a lone 60 asks for an untied note spelled by the key.
    NoteArguments values;
    values.pitch = arguments[0].ToInteger();
    values.isTied = arguments.Count() > 1 && arguments[1].ToBool();
    if (arguments.Count() > 2) values.step = arguments[2].ToInteger();
    if (arguments.Count() > 3) values.string = arguments[3].ToInteger();
    const std::optional<Note> note = MakeNote(values, place.GetState());
    if (!note) {
        ReportScriptError(where, kOutOfRange);
        return true;
    }
    NoteRest& chord = ChordOf(place);
    // Must be asked before the note goes in, since afterwards the chord has notes either way. The
    // beams are updated just when a rest has become a chord.
    const bool wasRest = !chord.HasNotes();
    result = place.Object(chord, chord.AddNote(*note, place.BarEdit()));
    if (wasRest) UpdateBeamsAround(chord, place.Edit());
    return true;
}

bool RemoveNote(const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
    if (arguments.Count() != 1) return false;
    const EditableScriptObject* const object = EditableScriptObject::From(arguments[0].GetObject());
    if (!object) return ReportScriptError(u"NoteRest.RemoveNote"_s, kOutOfRange);
    // The argument brings its own place, whose index says which note goes.
    const ScriptPlace removed = object->GetPlace();
    // The chord itself, or a note of another one, is none that it could remove.
    if (removed.item != place.item || !NoteOf(removed)) {
        ReportScriptError(u"NoteRest.RemoveNote"_s, kOutOfRange);
        return true;
    }
    ChordOf(place).RemoveNote(removed.note, place.BarEdit());
    // Without its last note the chord is a rest, the reverse of the case in AddNote.
    if (!ChordOf(place).HasNotes()) UpdateBeamsAround(ChordOf(place), place.Edit());
    return true;
}

bool IsArticulation(const skRValueArray& arguments, int count, const String& where) {
    if (arguments.Count() != count) return ReportScriptError(where, kWrongCount);
    // Both articulation methods shift by this number, so they call this check before they use it.
    const int mark = arguments[0].ToInteger();
    return (mark >= 0 && mark < kArticulations) || ReportScriptError(where, kOutOfRange);
}

bool SetArticulation(const ScriptPlace& place, const skRValueArray& arguments, skRValue&) {
    if (!IsArticulation(arguments, 2, u"NoteRest.SetArticulation"_s)) return false;
    // Mark 3 is bit 8: with marks 5, switching it on gives 13, and switching it off again gives
    // back 5.
    const int bit = 1 << arguments[0].ToInteger();
    const int marks = ChordOf(place).Artic();
    ChordOf(place).SetArtic(
        static_cast<uint16_t>(arguments[1].ToBool() ? marks | bit : marks & ~bit), place.BarEdit());
    return true;
}

ScriptNames MakeNames() {
    ScriptNames names{&ItemNames(), {}, {}, {}};
    // Pitches and accidentals are halved in whole numbers, so quarter tones are lost: a Chrom2 of
    // 121 reads as Pitch 60, and an accidental of 1 or -1 as 0.
    names.getters = {
        {u"Tied", GetterOfNote([](const Note& note) { return note.IsHeld(); })},
        {u"NoteCount",
         MakeGetter([](const ScriptPlace& place) { return ChordOf(place).NoteCount(); })},
        {u"Duration",
         MakeGetter([](const ScriptPlace& place) { return ChordOf(place).GetDuration(); })},
        {u"Lowest",
         MakeGetter([](const ScriptPlace& place) { return place.Object(*place.item, 0); })},
        {u"Highest", MakeGetter([](const ScriptPlace& place) {
             // For a rest the index is -1, which NoteOf takes as no note.
             return place.Object(*place.item, ChordOf(place).NoteCount() - 1);
         })},
        {u"Pitch", GetterOfNote([](const Note& note) { return note.Chrom2() / 2; })},
        {u"StringNum", GetterOfNote([](const Note& note) {
             return note.StringNum() == kNoString ? kNoStringForScripts : note.StringNum();
         })},
        {u"NoteStyle", GetOfNote<&Note::NoteStyle>},
        {u"DiatonicPitch", GetOfNote<&Note::Diat>},
        {u"WrittenPitch", GetterOfWrittenNote([](const Note& note) { return note.Chrom2() / 2; })},
        {u"StemFlipped",
         [](const ScriptPlace& place, skRValue& value) {
             // Stems are flipped for each part separately, so the answer depends on the part the
             // place belongs to.
             value = ChordOf(place).FlipStem().Get(place.part);
             return true;
         }},
        {u"Name", GetterOfNote([](const Note& note) { return note.PitchText(false); })},
        {u"WrittenName",
         GetterOfWrittenNote([](const Note& note) { return note.PitchText(false); })},
        {u"SingleTremolos",
         [](const ScriptPlace& place, skRValue& value) {
             value = ChordOf(place).SingleTremolos();
             return true;
         }},
        {u"DoubleTremolos",
         MakeGetter([](const ScriptPlace& place) { return ChordOf(place).DoubleTremolos(); })},
        {u"Beam", MakeGetter([](const ScriptPlace& place) {
             // The counterpart of the subtraction in SetBeam.
             return static_cast<int>(ChordOf(place).Beam()) + 1;
         })},
        {u"Accidental", GetterOfNote([](const Note& note) { return note.GetAccidental() / 2; })},
        {u"WrittenAccidental",
         GetterOfWrittenNote([](const Note& note) { return note.GetAccidental() / 2; })},
        {u"AccidentalStyle", GetterOfNote([](const Note& note) {
             return static_cast<int>(note.GetAccidentalStyle());
         })},
        {u"GraceNote",
         [](const ScriptPlace& place, skRValue& value) {
             value = ChordOf(place).IsGraceNote();
             return true;
         }},
        {u"OriginalVelocity", GetOfNote<&Note::LiveVelocity>},
        {u"OriginalDeltaSr", GetOfNote<&Note::LiveStart>},
        {u"OriginalDuration", GetOfNote<&Note::LiveDuration>},
        {u"UseOriginalVelocityForPlayback", GetLiveFlag<Note::UseLiveVelocity>},
        {u"UseOriginalDeltaSrForPlayback", GetLiveFlag<Note::UseLiveStart>},
        {u"UseOriginalDurationForPlayback", GetLiveFlag<Note::UseLiveDuration>},
        {u"ParentNoteRest",
         [](const ScriptPlace& place, skRValue& value) {
             if (!NoteOf(place)) return false;
             // Made without a note index, so the object stands for the whole chord.
             value = place.Object(*place.item);
             return true;
         }},
    };
    names.setters = {
        {u"Tied",
         [](const ScriptPlace& place, const skRValue& value) {
             if (!NoteOf(place)) return false;
             // The chord sets the tie by index, so this needs no copy of the list as in
             // ChangeNote.
             ChordOf(place).SetTie(place.note, value.ToBool(), false, place.BarEdit());
             return true;
         }},
        {u"Accidental", SetAccidental},
        {u"WrittenAccidental", SetWrittenAccidental},
        {u"AccidentalStyle", SetAccidentalStyle},
        {u"NoteStyle", SetNoteStyle},
        {u"SingleTremolos", SetTremolos<&NoteRest::SetSingleTremolos>},
        {u"DoubleTremolos", SetTremolos<&NoteRest::SetDoubleTremolos>},
        {u"Beam", SetBeam},
        {u"OriginalVelocity", SetLive<&Note::SetLiveVelocity, Note::HasLiveVelocity>},
        {u"OriginalDeltaSr", SetLive<&Note::SetLiveStart, 0>},
        {u"OriginalDuration", SetLive<&Note::SetLiveDuration, Note::HasLiveDuration>},
        {u"UseOriginalVelocityForPlayback", SetLiveFlag<Note::UseLiveVelocity>},
        {u"UseOriginalDeltaSrForPlayback", SetLiveFlag<Note::UseLiveStart>},
        {u"UseOriginalDurationForPlayback", SetLiveFlag<Note::UseLiveDuration>},
    };
    names.methods = {
        {u"AddNote", AddNote},
        {u"RemoveNote", RemoveNote},
        {u"FlipStem",
         [](const ScriptPlace& place, const skRValueArray&, skRValue&) {
             // Toggles what this part shows now, so two calls restore it.
             ChordOf(place).SetFlipStem(!ChordOf(place).FlipStem().Get(place.part),
                                        place.BarEdit());
             return true;
         }},
        {u"GetArticulation",
         [](const ScriptPlace& place, const skRValueArray& arguments, skRValue& result) {
             if (!IsArticulation(arguments, 1, u"NoteRest.GetArticulation"_s)) return false;
             // The shift binds tighter than the &, so this picks out one bit: marks 13 and mark 2
             // give 13 >> 2 = 3, whose lowest bit is set.
             result = (ChordOf(place).Artic() >> arguments[0].ToInteger() & 1) != 0;
             return true;
         }},
        {u"SetArticulation", SetArticulation},
    };
    return names;
}

} // namespace

const ScriptNames& NoteRestNames() {
    // Built at the first call and kept until the program ends, so callers may hold the reference.
    static const ScriptNames names = MakeNames();
    return names;
}
