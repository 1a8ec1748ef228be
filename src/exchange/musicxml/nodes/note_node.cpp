/*
 * Reads a note element into a node, lets its measure correct and complete it, and makes a bar rest
 * or a chord of it. The constructor takes what the XML says. Calls from outside then settle the
 * written value, the chord notes, the tuplets, the staff and the transposition, all kept in the
 * node's fields. CreateItem reads the outcome, so they have to come before it. ShowAccidental
 * comes last, for it looks for this note in the chord that was made.
 */
#include "exchange/musicxml/nodes/note_node.h"

#include "exchange/musicxml/articulation_marks.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "exchange/musicxml/note_value_names.h"
#include "exchange/musicxml/pitch_reading.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/stem_length.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/duration.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int kGraceNoteCode = 7; // a quaver, when the file doesn't say
constexpr int kMostDots = 3;
constexpr int kMostQuarterTones = 4; // that an accidental alters
constexpr int kB4 = 41;
constexpr int kHighestPitch = 255; // that notes store, in quarter tones
constexpr int kMostNotesInRatio = 255;

// Counts that are missing give a triplet, 3 in the time of 2. Without a normal type the unit stays
// 0, which stands for the value of the note itself.
std::optional<TupletRatio> ReadTimeModification(const XMLNode& note) {
    const XMLNode* const element = note.Find(u"time-modification");
    if (!element) return {};
    TupletRatio ratio;
    // At least 1 keeps GetSoundingLength from dividing by zero, and at most 255 fits the uint8_t
    // into which BuildTuplets puts it.
    ratio.actual = std::clamp(element->GetIntOf(u"actual-notes", 3), 1, kMostNotesInRatio);
    ratio.normal = std::clamp(element->GetIntOf(u"normal-notes", 2), 1, kMostNotesInRatio);
    if (element->Has(u"normal-type")) {
        const int dots = std::min(element->Count(u"normal-dot"), kMostDots);
        ratio.unit = NoteValue{FindNoteValue(element->GetTextOf(u"normal-type")), dots}.Duration();
    }
    return ratio;
}

NoteNode::BeamValue ReadBeam(const XMLNode& beam) {
    using Value = NoteNode::BeamValue;
    constexpr struct {
        const WChar* text;
        Value value;
    } values[] = {{u"continue", Value::Continue},
                  {u"end", Value::End},
                  {u"forward hook", Value::ForwardHook},
                  {u"backward hook", Value::BackwardHook}};
    for (const auto& each : values)
        if (beam.GetText().Equals(each.text)) return each.value;
    // Besides "begin" itself, text that the table doesn't have ends up here.
    return Value::Begin;
}

// A forward hook reaches towards the next note, so it opens a group as a begin does. A backward
// hook belongs to what came before.
bool Begins(NoteNode::BeamValue beam) {
    return beam == NoteNode::BeamValue::Begin || beam == NoteNode::BeamValue::ForwardHook;
}

Notehead ReadNotehead(const XMLNode& note) {
    const String name = note.GetTextOf(u"notehead");
    // This has to be asked before the table, where each slash becomes a beat with a stem.
    if (name == u"slash" && note.GetTextOf(u"stem") == u"none") return Notehead::BeatWithoutStem;
    constexpr struct {
        const WChar* name;
        Notehead head;
    } heads[] = {{u"x", Notehead::Cross},
                 {u"cross", Notehead::Cross},
                 {u"diamond", Notehead::Diamond},
                 {u"slash", Notehead::Beat},
                 {u"triangle", Notehead::Triangle},
                 {u"none", Notehead::Headless},
                 {u"circle-x", Notehead::CircledCross},
                 {u"back slashed", Notehead::BackSlanted}};
    for (const auto& each : heads)
        if (name.Equals(each.name)) return each.head;
    return Notehead::Ordinary;
}

} // namespace

NoteNode::NoteNode(const XMLNode& element)
    : timeModification_(ReadTimeModification(element)), duration_(element.GetIntOf(u"duration")),
      valueCode_(static_cast<int8_t>(FindNoteValue(element.GetTextOf(u"type")))),
      dots_(static_cast<int8_t>(std::min(element.Count(u"dot"), kMostDots))),
      isChordNote_(element.Has(u"chord")), isGrace_(element.Has(u"grace")),
      isCue_(element.Has(u"cue")), isRest_(element.Has(u"rest")),
      isHidden_(element.GetAttribute(u"print-object") == u"no"),
      namesStaff_(element.Has(u"staff")) {
    // Both are 1 when the file names none, and both stay in the range of int16_t. A staff is never
    // below 1, while a voice may be.
    staff = std::clamp<int>(element.GetIntOf(u"staff", 1), 1, INT16_MAX);
    voice = std::clamp<int>(element.GetIntOf(u"voice", 1), INT16_MIN, INT16_MAX);
    if (const XMLNode* const grace = element.Find(u"grace"))
        isSlashed_ = grace->GetAttribute(u"slash").Trimmed() == u"yes";
    // The pitch comes before the notations, which put the string and the tie on the first head. It
    // comes before the accidental below, too, whose sign replaces one that ReadPitch chose. A rest
    // gets no head at all.
    if (!isRest_) ReadPitch(element);
    ReadBeams(element);
    ReadNotations(element);

    const String stem = element.GetTextOf(u"stem");
    // Other words, such as "none", leave the wish empty rather than down.
    if (stem == u"up" || stem == u"down") stemUp_ = stem == u"up";
    if (const XMLNode* const accidental = element.Find(u"accidental")) {
        const String& text = accidental->GetText();
        const bool hasNatural = text == u"natural-sharp" || text == u"natural-flat";
        const auto is = [&](const WChar* name) {
            return accidental->GetAttribute(name).Trimmed() == u"yes";
        };
        // Brackets win over a natural: a bracketed natural-sharp is stored as InBrackets alone.
        const bool isInBrackets = is(u"parentheses") || is(u"bracket") || is(u"editorial");
        accidental_ = isInBrackets ? AccidentalSign::InBrackets
                      : hasNatural ? AccidentalSign::WithNatural
                                   : AccidentalSign::Plain;
    }
}

// Drums stand where they would in the treble clef.
void NoteNode::ReadPitch(const XMLNode& element) {
    // Without a pitch or a display step the note stays on B4, the middle line of the treble clef.
    Head head{kB4, NaturalPitch(kB4), kNoString, false, ReadNotehead(element)};
    if (const XMLNode* const pitch = element.Find(u"pitch")) {
        head.step = ReadStep(pitch->GetTextOf(u"step"), pitch->GetIntOf(u"octave"));
        const int alteration = ReadAlteration(pitch->GetFloatOf(u"alter"));
        // The pitch is settled before the step may change below, so that the note sounds the same
        // under its new name.
        head.pitch = NaturalPitch(head.step) + alteration;
        // No sign stands for three sharps or flats: the next step needs fewer.
        if (std::abs(alteration) > kMostQuarterTones) {
            // F with three sharps has an alteration of 6 quarter tones. It moves to G, whose
            // natural pitch is 4 above that of F, so 2 remain: one sharp.
            head.step += alteration > 0 ? 1 : -1;
            accidental_ = AccidentalSign::Plain;
        }
        const bool isTooLow = head.step < 0 || head.pitch < 0;
        if (isTooLow || head.step > kHighestStep || head.pitch > kHighestPitch) {
            // Step and pitch move by an octave together, which keeps the name of the note and its
            // alteration.
            head.step += isTooLow ? kStepsInOctave : -kStepsInOctave;
            head.pitch += isTooLow ? kQuarterTonesInOctave : -kQuarterTonesInOctave;
        }
    } else if (const XMLNode* const drum = element.Find(u"unpitched");
               drum && drum->Has(u"display-step")) {
        head.step = ReadStep(drum->GetTextOf(u"display-step"), drum->GetIntOf(u"display-octave"));
        head.pitch = NaturalPitch(head.step);
    }
    heads_.push_back(head);
}

// The first beam in the file says how the note joins its group. The others only matter if one
// begins here: a note with "continue" and then "begin" starts a subgroup inside the beam.
void NoteNode::ReadBeams(const XMLNode& element) {
    for (const auto& child : element.GetChildren()) {
        if (!child->Is(u"beam")) continue;
        const BeamValue value = ReadBeam(*child);
        if (firstBeam_ == BeamValue::None)
            firstBeam_ = value;
        else
            innerBeamBegins_ = innerBeamBegins_ || Begins(value);
    }
}

void NoteNode::ReadNotations(const XMLNode& element) {
    const XMLNode* const first = element.Find(u"notations");
    if (!first) return;
    articulations_ = ReadArticulations(*first);
    for (const auto& notations : element.GetChildren()) {
        if (!notations->Is(u"notations")) continue;
        const XMLNode* const technical = notations->Find(u"technical");
        // The first head is this element's own note, as chord notes are added later. A rest has no
        // head to carry a string or a tie.
        if (technical && technical->Has(u"string") && !heads_.empty())
            heads_[0].string = std::clamp(technical->GetIntOf(u"string"), 0, INT8_MAX);
        for (const auto& child : notations->GetChildren()) {
            const String type = child->GetAttribute(u"type");
            if (child->Is(u"tied") && type == u"start" && !heads_.empty()) heads_[0].isTied = true;
            // The count stops at the largest int8_t instead of overflowing.
            if (child->Is(u"tuplet") && type == u"stop" && tupletEnds_ < INT8_MAX) ++tupletEnds_;
        }
        // A note can have several notations, so this runs for each of them; without a ratio of its
        // own the note is in no tuplet.
        if (timeModification_) ReadOuterTuplet(*notations);
        const XMLNode* const ornaments = notations->Find(u"ornaments");
        const XMLNode* const tremolo = ornaments ? ornaments->Find(u"tremolo") : nullptr;
        if (tremolo && !isRest_) ReadTremolo(*tremolo);
    }
}

// Strokes without a type, or with "single", belong to the note's own stem. Of a tremolo between
// two notes only the first keeps the strokes, so that they aren't set twice. The second is just
// marked, since HalveTremolo has to shorten both.
void NoteNode::ReadTremolo(const XMLNode& tremolo) {
    constexpr int mostStrokes = 5;
    const String type = tremolo.GetAttribute(u"type");
    const int strokes = std::clamp(tremolo.GetText().ToInt(), 0, mostStrokes);
    if (type.IsEmpty() || type == u"single") strokes_ = static_cast<int8_t>(strokes);
    isOfTremolo_ = type == u"start" || type == u"stop";
    if (type == u"start") strokesToNext_ = static_cast<int8_t>(strokes);
}

// The outer one has the lower number.
void NoteNode::ReadOuterTuplet(const XMLNode& notations) {
    const XMLNode* outer = nullptr;
    int starts = 0;
    for (const auto& child : notations.GetChildren()) {
        if (!child->Is(u"tuplet") || child->GetAttribute(u"type") != u"start") continue;
        ++starts;
        // Of two with the same number the earlier one stays.
        if (!outer ||
            child->GetAttribute(u"number").ToInt() < outer->GetAttribute(u"number").ToInt())
            outer = child.get();
    }
    const XMLNode* const actual = outer ? outer->Find(u"tuplet-actual") : nullptr;
    const XMLNode* const normal = outer ? outer->Find(u"tuplet-normal") : nullptr;
    // With fewer than two starts nothing is nested from this note on, and the outer ratio stays
    // empty.
    if (starts < 2 || !actual || !normal) return;
    const auto countOf = [](const XMLNode& notes, int usual) {
        return std::clamp(notes.GetIntOf(u"tuplet-number", usual), 1, kMostNotesInRatio);
    };
    // The unit measures the normal notes, so their type goes first and that of the actual ones is
    // the substitute. With neither, the unit would be 0 and the tuplet would have no length.
    const XMLNode& value = normal->Has(u"tuplet-type") ? *normal : *actual;
    if (!value.Has(u"tuplet-type")) return;
    const int dots = std::min(value.Count(u"tuplet-dot"), kMostDots);
    outerTuplet_ = {countOf(*actual, 3), countOf(*normal, 2),
                    NoteValue{FindNoteValue(value.GetTextOf(u"tuplet-type")), dots}.Duration()};
}

// Each note of a tremolo between two is written with the length of both. Newer files have a ratio
// for it.
void NoteNode::HalveTremolo(int divisions) {
    if (!isOfTremolo_) return;
    const int64_t written = int64_t{GetDottedLength()} * divisions;
    // With 4 divisions, a minim of duration 4 lasts only a crotchet: 4 * 2 crotchets equal 2
    // crotchets * 4, so it is halved. Files with a ratio show the same by 2:1. The products are in
    // 64 bits because divisions come from the file.
    const bool isHalf = timeModification_
                            ? timeModification_->actual == 2 * timeModification_->normal
                            : HasType() && int64_t{duration_} * 2 * kQuarterNote == written;
    if (!isHalf) return;
    // The ratio only stood for the halving. Left in place, it would shorten the note a second
    // time.
    timeModification_.reset();
    // One code less is half the length: a minim becomes a crotchet.
    if (HasType()) --valueCode_;
}

// In a bar of 3/4 with 2 divisions, a whole rest of duration 6 isn't the 8 of a real semibreve, so
// it loses its value. HasType is false from then on, and the length comes from the duration units.
// With a duration of 8, or none, it remains a semibreve.
void NoteNode::FindBarRestValue(int divisions) {
    const bool isWholeRest =
        isRest_ && HasType() && dots_ == 0 && !timeModification_ && GetDottedLength() == kWholeNote;
    constexpr int kCrotchetsInWhole = kWholeNote / kQuarterNote;
    if (isWholeRest && duration_ > 0 && duration_ != int64_t{kCrotchetsInWhole} * divisions)
        valueCode_ = 0;
}

// The written value goes first, then a quaver for a grace note, and otherwise the note value for
// the duration units. At least 1 unit is asked for, as they are 0 until set. The dots of the file
// don't count in that last case.
int NoteNode::GetDottedLength() const {
    const int code = HasType() ? valueCode_ : isGrace_ ? kGraceNoteCode : 0;
    if (code > 0) return NoteValue{code, dots_}.Duration();
    return NoteValue::FromDuration(std::max(durationUnits_, 1)).Duration();
}

bool NoteNode::IsTied() const {
    return std::ranges::any_of(heads_, &Head::isTied);
}

int NoteNode::GetHighestStep() const {
    return heads_.empty() ? 0 : std::ranges::max(heads_, {}, &Head::step).step;
}

// Merges a later note of the chord into this one. The chord is hidden only if all its notes are,
// while articulations add up and the larger number of strokes wins.
void NoteNode::AddChordNote(const NoteNode& note) {
    isHidden_ = isHidden_ && note.isHidden_;
    articulations_ |= note.articulations_;
    strokes_ = std::max(strokes_, note.strokes_);
    strokesToNext_ = std::max(strokesToNext_, note.strokesToNext_);
    if (heads_.size() < NoteRest::kMaxNotes)
        heads_.insert(heads_.end(), note.heads_.begin(), note.heads_.end());
}

void NoteNode::StandBeside(const NoteNode& chord) {
    isChordNote_ = false;
    position = chord.position;
    valueCode_ = chord.valueCode_;
    firstBeam_ = chord.firstBeam_;
    innerBeamBegins_ = chord.innerBeamBegins_;
    timeModification_ = chord.timeModification_;
    tuplets_ = chord.tuplets_;
}

// Without tuplets the ratio is applied directly: 256 units in 3:2 take 256 * 2 / 3 = 170, rounded
// down. Multiplying first loses less. Inside tuplets all of them are laid out, and the note's end
// in them is measured from its position.
int NoteNode::GetSoundingLength() const {
    if (!HasType()) return 0;
    const int written = GetDottedLength();
    if (!timeModification_) return written;
    if (tuplets_.empty()) return written * timeModification_->normal / timeModification_->actual;
    return BuildTuplets(tuplets_.size()).PositionPlusDuration(position, written) - position;
}

// Only the tuplets before this index are built, which are those around it. Its own nominal length,
// the normal notes times the unit, is then measured inside them.
int NoteNode::GetTupletLength(size_t index) const {
    const int start = tuplets_[index].GetPosition();
    return BuildTuplets(index).PositionPlusDuration(start, tuplets_[index].ratio.GetLength()) -
           start;
}

// Builds the first so many tuplets, from the outside in. The end of each depends on those already
// in the list, so the order can't change. Positions are asked of the first notes anew each time,
// and those nodes must still exist.
TupletList NoteNode::BuildTuplets(size_t count) const {
    TupletList list;
    for (size_t i = 0; i < count; ++i) {
        const TupletRatio& ratio = tuplets_[i].ratio;
        const int16_t start = tuplets_[i].GetPosition();
        const int end = list.PositionPlusDuration(start, ratio.GetLength());
        list.Add({.position = start,
                  .end = static_cast<int16_t>(end),
                  .left = static_cast<uint8_t>(ratio.actual),
                  .right = static_cast<uint8_t>(ratio.normal),
                  .unit = static_cast<uint16_t>(ratio.unit),
                  .tuplet = nullptr});
    }
    return list;
}

// Staves are numbered downwards, so the one below has the next higher number. The field itself
// keeps the staff that the file gave.
int NoteNode::GetStaff() const {
    if (shift_ == StaffShift::None) return staff;
    return shift_ == StaffShift::ToStaffBelow ? staff + 1 : staff - 1;
}

// Replaces an earlier transposition instead of adding to it.
void NoteNode::Transpose(int steps, int semitones) {
    steps_ = static_cast<int8_t>(steps);
    semitones_ = static_cast<int8_t>(semitones);
}

// Adds to the transposition that is there, so it has to follow Transpose. One step and 2
// semitones, shifted by -1 octave, become -6 steps and -10 semitones.
void NoteNode::ShiftByOctaves(int octaves) {
    constexpr int steps = 7;
    constexpr int semitones = 12;
    Transpose(steps_ + octaves * steps, semitones_ + octaves * semitones);
}

// The pitch is taken anew from the step, which drops any alteration. That suits drums alone.
void NoteNode::MoveOnStave(int steps) {
    for (Head& head : heads_) {
        head.step += steps;
        head.pitch = NaturalPitch(head.step);
    }
}

// With 6 lines, string 1 at the top becomes 5 and string 6 becomes 0. A second call would turn
// them round again. Notes without a string are passed over, or they would seem to have one.
void NoteNode::CountStringsFromBelow(int lines) {
    for (Head& head : heads_)
        if (head.string != kNoString) head.string = std::clamp(lines - head.string, 0, INT8_MAX);
}

// A rest without a beam of its own can still let the beam run across it. Ends and backward hooks
// simply continue, as the group closes where nothing carries it on.
BeamSetting NoteNode::GetBeamSetting() const {
    if (firstBeam_ == BeamValue::None)
        return isBeamedRest_ ? BeamSetting::Continue : BeamSetting::None;
    if (Begins(firstBeam_)) return BeamSetting::Start;
    return innerBeamBegins_ ? BeamSetting::Subgroup : BeamSetting::Continue;
}

// Files write such rests without a value, or with that of the bar. A silent upbeat has a rest of
// its own length instead: the players would count it as a bar.
bool NoteNode::FillsBar(const ItemTarget& target) const {
    if (!isRest_ || !heads_.empty() || isGrace_) return false;
    const bool isAsLong = position == 0 && GetDottedLength() == target.barLength;
    // In 4/4, a crotchet rest in an upbeat of one crotchet fills its bar, but the bar is shorter
    // than the meter, so an ordinary rest is made.
    if (isAsLong && target.barLength < target.music.GetMeter(target.bar).BarLength()) return false;
    if (HasType()) return isAsLong;
    // Without a value, it is enough to be alone in the voice or to last exactly as long as the bar
    // from its start.
    return isAloneInVoice_ || (position == 0 && durationUnits_ == target.barLength);
}

std::shared_ptr<Item> NoteNode::CreateItem(ItemTarget& target) const {
    const BarEditContext unrecorded(EditContext(), target.bar);
    if (FillsBar(target)) {
        auto rest = std::make_shared<BarRest>(target.barLength, GetVoices());
        rest->SetMakesStaveVisible(true, unrecorded);
        if (isCue_) rest->SetCueSize(true, unrecorded);
        if (isHidden_) rest->SetHiddenEverywhere(true, unrecorded);
        // The pause is set on the bar of the score, not on the rest.
        if (const int pause = GetPauseOfBar(articulations_))
            target.music.GetScoreBar(target.bar).SetPauseType(pause, EditContext());
        return rest;
    }
    auto chord = std::make_shared<NoteRest>(position, GetVoices(), GetDottedLength());
    NoteList& notes = chord->BuildNotes();
    for (const Head& head : heads_) {
        Note note(head.step, head.pitch);
        // Pitches are in quarter tones, hence twice the semitones. ShowAccidental repeats this to
        // find the note again.
        note.Transpose(steps_, 2 * semitones_);
        note.SetStringNum(head.string);
        note.SetNoteStyle(static_cast<int>(head.notehead));
        if (head.isTied) note.SetTied(true);
        notes.Insert(std::move(note));
    }
    chord->StoreGraceNote(isGrace_);
    if (isGrace_) chord->SetGraceNoteSize(true, unrecorded);
    chord->SetSlashThroughStem(isSlashed_, unrecorded);
    if (isCue_) chord->SetCueNoteSize(true, unrecorded);
    if (articulations_ != 0) chord->SetArtic(articulations_, unrecorded);
    if (strokes_ > 0) chord->SetSingleTremolos(strokes_, unrecorded);
    if (strokesToNext_ > 0) {
        // Half as long as in the file, short notes have a beam in place of a stroke.
        const int beams = CountFlags(*chord) > 0 ? 1 : 0;
        // Three strokes between crotchets stay three. Between quavers the beam stands for one of
        // them, which leaves two. A single stroke never falls to none.
        chord->SetDoubleTremolosExclusive(std::max(strokesToNext_ - beams, 1), unrecorded);
    }
    // The stave that it is written on.
    constexpr uint32_t crossStaveTypes[] = {0, 3, 2};
    // The table is indexed by StaffShift, so its entries have to keep the order of that enum:
    // none, below, above.
    chord->SetCrossStaveType(crossStaveTypes[static_cast<int>(shift_)], unrecorded);
    chord->SetBeam(GetBeamSetting(), unrecorded);
    if (isHidden_) chord->SetHiddenEverywhere(true, unrecorded);
    return chord;
}

void NoteNode::ShowAccidental(NoteRest& chord, const StaveState& state) const {
    if (heads_.empty()) return;
    // The chord may hold notes of several nodes. This one is known by its transposed step and
    // pitch, its string and its tie, so the transposition must be the one that CreateItem used.
    Note own(heads_[0].step, heads_[0].pitch);
    own.Transpose(steps_, 2 * semitones_);
    for (Note& note : chord.BuildNotes()) {
        const bool isOwn = note.Diat() == own.Diat() && note.Chrom2() == own.Chrom2() &&
                           note.StringNum() == heads_[0].string &&
                           note.IsTied() == heads_[0].isTied;
        if (!isOwn) continue;
        // In C major, an F sharp without a sign in the file isn't in force, and its accidental is
        // hidden. In G major it is in force, so a sign in the file has to be shown expressly. A
        // plain sign on a note that isn't in force needs no style, as it appears anyway.
        const bool isInForce = note.Chrom2() == state.PitchInForce(note.Diat());
        if (accidental_ == AccidentalSign::InBrackets)
            note.SetAccidentalStyle(AccidentalStyle::Bracketed);
        else if (accidental_ == AccidentalSign::None && !isInForce)
            note.SetAccidentalStyle(AccidentalStyle::Hidden);
        else if (accidental_ == AccidentalSign::WithNatural ||
                 (accidental_ == AccidentalSign::Plain && isInForce))
            note.SetAccidentalStyle(AccidentalStyle::Shown);
    }
}

// The direction in the file doesn't count for a note kept on another stave or under a beam between
// staves.
std::optional<bool> NoteNode::GetWantedStem() const {
    return shift_ == StaffShift::None && !beamSpansStaves_ ? stemUp_ : std::nullopt;
}
