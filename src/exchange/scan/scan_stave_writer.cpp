/*
 * Walks through the records of one scanned stave and fills the bars of the score stave with the
 * same index. The place in the score moves with barlines and runs of bar rests, while the voices
 * keep the time inside the bar, which decides where a chord, rest or clef goes. Lines, tuplets and
 * fingerings are kept until the chord that they belong to. Stems are turned when a bar is
 * finished, so FinishBar has to run before the place moves on and StartBar after it. Chord lengths
 * are handed from stave to stave, for tablature that gives none of its own.
 */
#include "exchange/scan/scan_stave_writer.h"

#include "exchange/bar_items.h"
#include "exchange/scan/scan_chord.h"
#include "exchange/stem_turner.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/longest_bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type_lookup.h"
#include "score/notes/beam_groups.h"
#include "score/notes/duration.h"
#include "score/notes/note_rest.h"
#include "score/notes/rhythm_notation.h"
#include "score/signatures/clef.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

// The first match wins, so the rows for a certain octave have to stand before the one of their
// kind that takes any. Kind 0x38 with octave 2 gives the bass clef up 8, with 0 the plain one.
// What is not listed becomes a treble clef.
const StyleId& FindClef(int kind, int octave) {
    constexpr int kAny = -1;
    static const struct {
        int kind;
        int octave;
        const StyleId& clef;
    } clefs[] = {{0x00, kAny, StyleIds::ClefViolinFrench}, {0x08, 1, StyleIds::ClefTrebleDown8},
                 {0x08, 2, StyleIds::ClefTrebleUp8},       {0x08, 4, StyleIds::ClefTrebleUp15},
                 {0x10, kAny, StyleIds::ClefSoprano},      {0x18, kAny, StyleIds::ClefSopranoMezzo},
                 {0x20, kAny, StyleIds::ClefAlto},         {0x28, 1, StyleIds::ClefTenorDown8},
                 {0x28, kAny, StyleIds::ClefTenor},        {0x30, kAny, StyleIds::ClefBaritoneF},
                 {0x38, 1, StyleIds::ClefBassDown8},       {0x38, 2, StyleIds::ClefBassUp8},
                 {0x38, 4, StyleIds::ClefBassUp15},        {0x38, kAny, StyleIds::ClefBass},
                 {0x40, kAny, StyleIds::ClefTabSmall},     {0x48, kAny, StyleIds::ClefTab}};
    for (const auto& each : clefs)
        if (each.kind == kind && (each.octave == kAny || each.octave == octave)) return each.clef;
    return StyleIds::ClefTreble;
}

} // namespace

// The lines keep a reference to the voices of this object, and so see each advance at once.
ScanStaveWriter::ScanStaveWriter(Music& music, const ScanFile& file, const ScanStructure& structure,
                                 int stave, const EngravingStyles& styles)
    : music_(music), structure_(structure), source_(file.GetStaves()[static_cast<size_t>(stave)]),
      styles_(styles), stave_(stave), place_(structure.GetStart(stave)), voices_(file.GetVersion()),
      pitches_(music.GetStaveAt(stave)), lines_(music, stave, voices_),
      texts_(music, stave, file.GetVersion()) {}

Bar& ScanStaveWriter::GetBar() const {
    return *music_.GetStaveAt(stave_).GetBarAt(place_.GetBar());
}

void ScanStaveWriter::Write(ScanChordLengths& lengths) {
    if (source_.isTablature) twin_ = &lengths;
    StartBar();
    for (const ScanRecord& record : source_.records) {
        // A scan can hold more bars than the score. What lies behind the last one is left out, as
        // there is no bar to put it in.
        if (place_.GetBar() > music_.GetNumBars()) break;
        place_.PassRecord(record);
        switch (record.GetType()) {
        case ScanRecord::Barline:
            PassBarline(record.GetSubtype());
            break;
        case ScanRecord::Clef:
            WriteClef(record);
            break;
        case ScanRecord::Chord:
            WriteChord(record);
            break;
        case ScanRecord::Rest:
            WriteRest(record);
            break;
        case ScanRecord::Line:
            lines_.Read(record);
            break;
        case ScanRecord::Extended:
            WriteExtended(record);
            break;
        case ScanRecord::Key: // all staves have them already
        case ScanRecord::Time:
            break;
        }
    }
    // The last bar need not have a barline behind it, so it is finished here.
    if (place_.GetBar() <= music_.GetNumBars()) FinishBar();
    // The lengths of this stave replace those of the one above. Tablature leaves the list to the
    // next stave, less what it took.
    if (!source_.isTablature) lengths = std::move(lengths_);
}

void ScanStaveWriter::StartBar() {
    voices_.StartBar();
    hasRhythm_ = false;
    if (place_.GetBar() <= music_.GetNumBars()) pitches_.StartBar(place_.GetBar());
}

// Works on the whole bar at once, when the chords of all its voices are there. The state starts
// before the bar and takes in each item after its position has been reached, so a chord is turned
// under the clef that holds for it. The stems point to chords of this bar only and have to be
// cleared before the next.
void ScanStaveWriter::FinishBar() {
    if (stems_.empty()) return;
    const int bar = place_.GetBar();
    StaveState state =
        music_.GetStaveAt(stave_).GetPartStateAtBar(PartSelection(), bar, kBeforeBarStart);
    StemTurner turner(styles_);
    for (Item* const item : GetBar().Items()) {
        state.ReachPosition(item->Position());
        const auto stem = std::ranges::find(stems_, item, &Stem::chord);
        if (stem != stems_.end()) turner.Add(*stem->chord, GetBar(), state, stem->isUp);
        item->ApplyToState(state, bar);
    }
    turner.Finish();
    stems_.clear();
}

void ScanStaveWriter::PassBarline(int kind) {
    const int bar = place_.GetBar();
    // Has to come before the place moves, because GetBar follows the place and would give the next
    // bar.
    FinishBar();
    const ScanBarline barline = place_.PassBarline(kind);
    ApplyBarline(barline, bar);
    if (!barline.endsBar && place_.GetBar() > bar) HideSkippedBars(bar);
    if (place_.GetBar() > bar) StartBar();
}

// All staves have the same barlines.
void ScanStaveWriter::ApplyBarline(const ScanBarline& barline, int endedBar) {
    const auto add = [&](int bar, BarlineType type, int16_t position) {
        if (bar > music_.GetNumBars()) return;
        Bar& systemBar = *music_.GetSystemStave().GetBarAt(bar);
        systemBar.AddItem(std::make_shared<SpecialBarline>(type, position), true);
    };
    if (barline.atEnd) add(endedBar, *barline.atEnd, kBarEnd);
    if (barline.startsRepeat) add(place_.GetBar(), BarlineType::StartRepeat, kBarStart);
    // The place has moved on already, so the break goes to the bar before it: in bar 5, to bar 4.
    // Bar 1 has none before it, and behind the end of the score the last bar takes it.
    if (place_.GetBar() > 1)
        music_.GetScoreBar(std::min(place_.GetBar() - 1, music_.GetNumBars()))
            .SetBreakType(barline.breakType, EditContext());
}

// Other staves have more bars in this system than this one: there is nothing here.
void ScanStaveWriter::HideSkippedBars(int from) {
    // The bar that the place has reached is not hidden: going from 3 to 6 hides the rests of 3, 4
    // and 5.
    const int end = std::min(place_.GetBar(), music_.GetNumBars() + 1);
    for (int i = from; i < end; ++i) {
        const Bar& bar = *music_.GetStaveAt(stave_).GetBarAt(i);
        for (Item* const item : bar.Items())
            if (item->TypeId() == TypeCode::BarRest)
                item->SetHiddenEverywhere(true, bar.Context(EditContext()));
    }
}

void ScanStaveWriter::WriteClef(const ScanRecord& record) {
    const StyleId& id = FindClef(record.code & 0x78, record.GetByte(0) & 7);
    ClefStyle* const style = music_.GetHouseStyle().ClefStyles().Find(id);
    // A clef that only repeats the last one adds nothing. The ids are compared by address, which
    // works because FindClef returns references to the ids themselves.
    if (!style || clef_ == &id) return;
    clef_ = &id;
    const int position = voices_.GetLatestEnd();
    const bool isAtBarline = position == 0; // then it stands at the end of the bar before
    const int bar = place_.GetBar() - isAtBarline;
    const auto clef =
        std::make_shared<::Clef>(style, isAtBarline ? kBarEnd : static_cast<int16_t>(position));
    PutSign(*music_.GetStaveAt(stave_).GetBarAt(bar), clef);
    // The state for reading notes was taken when the bar started and does not look at the bar
    // again, so it has to be told of the clef.
    pitches_.PassClef(*clef);
}

// New bars have a rest.
void ScanStaveWriter::MakeRoomForRhythm() {
    // Once for each bar only: a bar rest that WriteBarRests adds later for one voice must survive
    // when another voice writes its rhythm.
    if (!hasRhythm_) RemoveItemsOfType(GetBar(), TypeCode::BarRest);
    hasRhythm_ = true;
}

// Of the chords that this bar of the stave above still has.
int ScanStaveWriter::GetTwinLength(size_t index) const {
    constexpr int unknown = 64;
    const auto lengths = twin_ ? twin_->find(place_.GetBar()) : ScanChordLengths::iterator();
    const bool isKnown = twin_ && lengths != twin_->end() && index < lengths->second.size();
    return isKnown ? lengths->second[index] : unknown;
}

// Takes lengths from the front of the list, so each chord without its own gets the next one: of
// 256, 128, 128 the first chord takes 256 and leaves 128, 128. A stave that is not tablature notes
// its lengths here for the one below.
int ScanStaveWriter::TakeLength(const ScanChord& chord) {
    if (chord.lengthCode != ScanChord::kTwinLength) {
        const int length = GetScanLength(chord.lengthCode, chord.dots);
        if (!source_.isTablature) lengths_[place_.GetBar()].push_back(length);
        return length;
    }
    const int length = GetTwinLength(0);
    if (!twin_) return length;
    std::vector<int>& lengths = (*twin_)[place_.GetBar()];
    if (!lengths.empty()) lengths.erase(lengths.begin());
    return length;
}

// Depends on the tuplets that the bar has by now, so PlaceTuplets has to come first. Within three
// in the time of two, a length of 256 takes only two thirds of that.
int ScanStaveWriter::GetEnd(const ScanVoices::Place& place, int length) const {
    const auto start = static_cast<int16_t>(place.start);
    return GetBar().BuildTupletList(start, place.GetVoices()).PositionPlusDuration(start, length);
}

// A chord that would still sound is over.
void ScanStaveWriter::CutChordBefore(const ScanVoices::Place& place) {
    const Bar& bar = GetBar();
    const auto start = static_cast<int16_t>(place.start);
    NoteRest* const before = bar.FindNoteRest(start, place.GetVoices());
    const bool isInTuplet = before && bar.IsInsideTuplet(*before);
    // A chord at 0 that lasts 512 is cut to 256 when the next starts at 256. Chords in tuplets are
    // left alone, as there the distance between positions is not the written length, and grace
    // notes take no time.
    if (before && before->HasNotes() && !before->IsGraceNote() && !isInTuplet &&
        bar.GetNoteRestEnd(*before) > start)
        before->SetDuration(start - before->Position(), bar.Context(EditContext()));
}

// Inner voices can begin inside a bar.
void ScanStaveWriter::HideRestsBeforeFirstChord(const ScanVoices::Place& place) const {
    std::vector<Item*> rests;
    for (Item* const item : GetBar().Items()) {
        const auto* chord = As<NoteRest>(item);
        const bool isBefore =
            chord && item->Voices() == place.GetVoices() && item->Position() < place.start;
        if (!isBefore) continue;
        // One chord with notes before this place means that the voice has begun already, and its
        // rests stay visible. That is why nothing is hidden until the loop is through.
        if (chord->HasNotes()) return;
        rests.push_back(item);
    }
    for (Item* const rest : rests)
        rest->SetHiddenEverywhere(true, GetBar().Context(EditContext()));
}

void ScanStaveWriter::WriteChord(const ScanRecord& record) {
    constexpr int kFirstNote = ScanChord::kNotesAt;
    const ScanChord chord(record);
    const ScanVoices::Place place = voices_.Find(chord.voiceCode, chord.startsWithLast, false);
    const int length = TakeLength(chord);
    // Comes after TakeLength, so that a chord that is left out still uses up its length and later
    // ones keep theirs. It also has to come before the start is narrowed to 16 bits.
    if (place.start > kLongestBar) return;
    MakeRoomForRhythm();
    lines_.PlaceTuplets(place_.GetBar(), place);
    const auto item = chord.MakeItem(static_cast<int16_t>(place.start), place.GetVoices(), length);
    NoteList& notes = item->BuildNotes();
    for (size_t i = kFirstNote; i < record.data.size(); ++i) {
        // Read also when the note turns out to be a duplicate, since its accidental counts for the
        // rest of the bar.
        Note note = pitches_.Read(record.data[i]);
        note.SetNoteStyle(chord.headStyle);
        if (notes.Find(note) == NoteList::kNotFound) notes.Insert(std::move(note));
    }
    startsBeam_[place.voice] = chord.startsBeam;
    if (place.voice > 0) HideRestsBeforeFirstChord(place);
    CutChordBefore(place);
    NoteRest& placed = PutChord(GetBar(), item);
    lines_.PlaceArpeggio(placed, chord.arpeggio);
    const int time = chord.isGrace ? 0 : length;
    // Grace notes take no time and end where they start. The order from here on matters: EndSlurs
    // compares with the time after this chord, and PlaceLines takes the chord's length off that
    // time again for new slurs.
    voices_.Advance(place, time, chord.isGrace ? place.start : GetEnd(place, length));
    lines_.EndSlurs(place_.GetBar(), place);
    texts_.PlaceFingerings({place_.GetBar(), static_cast<int16_t>(place.start)});
    lines_.PlaceLines(place_.GetBar(), place, chord, placed, time);
    // PutChord can give back another chord than the new one. Then no stem is added, so that a
    // chord is not listed twice.
    if (placed.HasNotes() && &placed == item.get()) stems_.push_back({&placed, chord.isStemUp});
}

void ScanStaveWriter::WriteRest(const ScanRecord& record) {
    ScanChord rest(record);
    const ScanVoices::Place place = voices_.Find(rest.voiceCode, rest.startsWithLast, true);
    const int bars = GetBarRestRun(record);
    if (bars > 1) return WriteBarRests(bars, place);
    const int length = GetScanLength(rest.lengthCode, rest.dots);
    const int barLength = GetBar().GetLength();
    const bool isUpbeat = barLength < music_.GetMeter(place_.GetBar()).BarLength();
    // In an upbeat of 256, a rest of 256 is an ordinary one, and only a longer one stands for the
    // whole bar. In a full bar of 768, a rest of 768 or 1024 fills it.
    const bool fillsBar = isUpbeat ? length > barLength : length >= barLength;
    if (bars == 1 || (place.start == 0 && fillsBar)) {
        const int notes = MeasureNotesBehind(record, place);
        return notes > 0 ? WriteRestBefore(notes, place) : WriteBarRests(1, place);
    }
    if (place.start > kLongestBar) return;
    // A rest this long that runs over the barline gets only the time that the notes behind it
    // leave.
    if (length >= kWholeNote && place.start + length > barLength)
        return WriteRestBefore(MeasureNotesBehind(record, place), place);
    MakeRoomForRhythm();
    lines_.PlaceTuplets(place_.GetBar(), place);
    rest.isBeamed = startsBeam_[place.voice];
    PutChord(GetBar(), rest.MakeItem(static_cast<int16_t>(place.start), place.GetVoices(), length));
    voices_.Advance(place, length, GetEnd(place, length));
    lines_.EndSlurs(place_.GetBar(), place);
}

// The time that they take in its voice, with the rests between them.
int ScanStaveWriter::MeasureNotesBehind(const ScanRecord& rest,
                                        const ScanVoices::Place& place) const {
    int time = 0;
    bool hasNotes = place.start > 0; // before it
    size_t twins = 0;
    // The rest must be an element of the stave's own records and not a copy, as its index comes
    // from its address.
    const auto first = source_.records.begin() + (&rest - source_.records.data()) + 1;
    for (auto record = first; record != source_.records.end(); ++record) {
        const ScanRecord::Type type = record->GetType();
        if (type == ScanRecord::Barline) break;
        if (const auto tuplet = lines_.ReadTuplet(*record);
            tuplet && tuplet->voices & place.GetVoices())
            time -= (tuplet->number - tuplet->space) * tuplet->unit;
        if (type != ScanRecord::Chord && type != ScanRecord::Rest) continue;
        const ScanChord chord(*record);
        // Looks ahead without taking anything from the list. The index also counts chords of other
        // voices, because the list has the lengths of them all.
        const int length = chord.lengthCode == ScanChord::kTwinLength
                               ? GetTwinLength(twins++)
                               : GetScanLength(chord.lengthCode, chord.dots);
        const bool isOfVoice =
            voices_.Find(chord.voiceCode, false, chord.isRest).voice == place.voice;
        if (!isOfVoice || chord.isGrace) continue;
        hasNotes = hasNotes || !chord.isRest;
        if (!chord.startsWithLast) time += length;
    }
    return hasNotes ? std::max(time, 0) : 0; // damaged files have tuplets without notes
}

// A half rest can be taken for a whole one: it has the room that the notes of its voice leave.
void ScanStaveWriter::WriteRestBefore(int notesBehind, const ScanVoices::Place& place) {
    MakeRoomForRhythm();
    // With 512 of notes behind it in a bar of 1024, the rest ends at 512, whatever length was
    // read. RhythmNotation then splits that room into rests that suit the meter.
    const int end = GetBar().GetLength() - notesBehind;
    if (end <= place.start) return;
    const RhythmNotation rhythm(music_.GetMeter(place_.GetBar()), GetBar().GetLength());
    for (const RhythmNotation::Piece& piece : rhythm.GetRests(place.start, end))
        GetBar().AddItem(std::make_shared<NoteRest>(static_cast<int16_t>(piece.position),
                                                    place.GetVoices(), piece.value.Duration()));
    voices_.Advance(place, end - place.start, end);
}

// The bars behind the first one have theirs already.
void ScanStaveWriter::WriteBarRests(int count, const ScanVoices::Place& place) {
    Bar& bar = GetBar();
    MakeRoomForRhythm();
    // A voice that already has something at the start of the bar gets no second rest.
    if (!bar.FindNoteRestCovering(0, place.GetVoices()))
        bar.AddItem(std::make_shared<BarRest>(bar.GetLength(), place.GetVoices()));
    voices_.Advance(place, bar.GetLength(), 0);
    if (count == 1) return;
    // A single rest leaves the bar open for other voices. A run of 4 closes it and skips 3 more,
    // again with FinishBar before the place moves.
    FinishBar();
    place_.SkipBars(count - 1);
    StartBar();
}

// Words stand with the chord that came last.
BarPlace ScanStaveWriter::GetTextPlace() const {
    return {place_.GetBar(), static_cast<int16_t>(voices_.GetLatestStart())};
}

void ScanStaveWriter::WriteExtended(const ScanRecord& record) {
    constexpr int kFingering = 0x78;
    constexpr int kCrescendo = 0x90;
    constexpr int kDiminuendo = 0x98;
    const int subtype = record.GetSubtype();
    // Fingerings and hairpins are kept for the next chord, while other texts are written at once,
    // at the start of the last one.
    if (subtype == kFingering)
        texts_.ReadFingering(record);
    else if (subtype == kCrescendo || subtype == kDiminuendo)
        lines_.ReadHairpin(record, structure_.GetSystemLength(place_.GetSystem()));
    else
        texts_.Write(record, GetTextPlace());
}
