/*
 * Holds the notes, value, beam, tremolos, marks and look of one chord or rest, and changes, saves
 * and loads them. The setters record the old value for undo under an id before storing the new
 * one, and tell the context when the bar must be spaced again or playback has changed. Undo hands
 * the id and the old value back, and the two Apply methods pass them through the same setters.
 * Plain fields hold one value, while those in a PartMap can differ from part to part. Serialize
 * and Read go through the fields in the same order, with the format version deciding which of them
 * are there.
 */
#include "score/notes/note_rest.h"

#include "score/bars/changed_bars.h"
#include "score/bit_mask192.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/duration.h"
#include "score/notes/tie.h"
#include "score/stream/part_map_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

// Each id is the type code times 1000 plus an offset: kDurnId has 1, kArticId 2, and from kBeamId
// at 4 they run on to kPlayTremoloId at 21. An id put in the middle would shift those after it, so
// new ones belong at the end.
enum UndoId : int32_t {
    kDurnId = TypeCode::NoteRest * 1000 + 1,
    kArticId,
    kBeamId = TypeCode::NoteRest * 1000 + 4,
    kFlipStemId,
    kDoubleTremolosId,
    kSingleTremolosId,
    kZStemId,
    kCrossStaveTypeId,
    kArticDyId,
    kDotDxId,
    kPreBendId,
    kForcedStemId,
    kSlashThroughStemId,
    kGraceNoteSizeId,
    kCueNoteSizeId,
    kFlipArticulationId,
    kHideBeamId,
    kFlipSlidesId,
    kFlipFractionalBeamId,
    kPlayTremoloId,
};

// trem_ packs three values into a byte: the beam in bits 0 and 1, single tremolos in bits 2 to 4
// and double ones in bits 5 to 7. Beam setting 2 with three single strokes is 2 | 3 << 2, which is
// 14.
constexpr uint8_t kBeamBits = 0x03;
constexpr uint8_t kSingleTremoloBits = 0x1c;
constexpr uint8_t kDoubleTremoloBits = 0xe0;
// The most that three bits can hold.
constexpr int kMaxTremolos = 7;

// The field must still hold the old value when it is recorded, so recording comes before the
// assignment. An equal value leaves no undo step.
template <typename T>
void SetAndRedraw(NoteRest& owner, T& field, T value, int32_t id, const BarEditContext& context) {
    if (field == value) return;
    RecordProperty(owner, id, field, context);
    field = value;
}

// The same for values that parts can override. The context takes part in deciding whether anything
// changes and where the value is stored.
template <typename T>
void SetPartAndRedraw(NoteRest& owner, PartMap<T>& map, T value, int32_t id,
                      const BarEditContext& context) {
    if (!ChangesPartValue(map, value, context)) return;
    StorePartValue(owner, map, value, id, context);
}

} // namespace

// Takes the length in units and stores it without undo, as the object is only being made.
NoteRest::NoteRest(int16_t position, uint8_t voices, int duration) : RhythmItem(position, voices) {
    StoreDuration(duration);
}

// A copy with one note in place of the chord's. The vertical offsets go, with those of the parts,
// since they belonged to the old chord.
NoteRest::NoteRest(const NoteRest& other, const Note& note, int16_t position) : NoteRest(other) {
    StorePosition(position);
    DyMap() = PartMap<int16_t>();
    notes_.Clear();
    notes_.Insert(note);
}

// Copies only the notes whose heads are selected. The mask goes in with the note numbers of the
// other chord and comes out with those of the copy.
NoteRest::NoteRest(const NoteRest& other, BitMask192& selected) : NoteRest(other) {
    constexpr int noteParts[] = {NoteRestPart::Notes, NoteRestPart::Accidentals,
                                 NoteRestPart::TieLeftEnds, NoteRestPart::TieMiddles,
                                 NoteRestPart::TieRightEnds};
    notes_.Clear();
    // Starts from the whole mask so that parts which don't belong to single notes, such as the
    // stem, stay selected; the bits of the notes are cleared and set anew below.
    BitMask192 ofCopy = selected;
    const int count = std::min(other.NoteCount(), kMaxNotes);
    for (int i = 0; i < count; ++i)
        for (int part : noteParts)
            ofCopy.Clear(part + i);
    for (int i = 0; i < count; ++i) {
        // A note of which only the accidental or tie is selected is left out, and its bits with
        // it.
        if (!selected.Test(NoteRestPart::Notes + i)) continue;
        for (int part : noteParts)
            if (selected.Test(part + i)) ofCopy.Set(part + notes_.Count());
        notes_.Insert(other.notes_[i]);
    }
    selected = ofCopy;
}

// Needs at least one note. Without strings it is the last in the list; by string it is the highest
// number, and of several on that string the last one. Strings 2, 4, 4 give the third note.
const Note& NoteRest::GetTopNote(bool byString) const {
    if (!byString) return notes_[notes_.Count() - 1];
    const Note* top = &notes_[0];
    for (const Note& note : notes_)
        if (note.StringNum() >= top->StringNum()) top = &note;
    return *top;
}

// Also needs a note. By string, the later of two on the lowest one wins here too: strings 1, 1, 3
// give the second note.
const Note& NoteRest::GetBottomNote(bool byString) const {
    const Note* bottom = &notes_[0];
    if (!byString) return *bottom;
    for (const Note& note : notes_)
        if (note.StringNum() <= bottom->StringNum()) bottom = &note;
    return *bottom;
}

// A grace note keeps its written value in durn_, which its name still shows, but takes no time.
int NoteRest::GetDuration() const {
    return IsGraceNote() ? 0 : NoteValue{DurationCode(), Dots()}.Duration();
}

String NoteRest::DurationName() const {
    return ::DurationName({DurationCode(), Dots()});
}

// Bit 2 is the grace note size and bit 1 the cue size, so both together give 6. Only the cue size
// depends on the part.
int NoteRest::GetSizeFlags(const PartSelection& part) const {
    return graceNoteSize_ << 2 | cueNoteSize_.Get(part) << 1;
}

// durn_ has the code in its low four bits and the dots in bits 4 and 5. The top two bits are kept:
// code 8 with one dot gives 0x18 below them. Nothing is recorded for undo.
void NoteRest::StoreDuration(int units) {
    const NoteValue value = NoteValue::FromDuration(units);
    durn_ = (durn_ & 0xc0) | value.dots << 4 | value.code;
}

void NoteRest::SetDurn(uint8_t durn, const BarEditContext& context) {
    // Spacing and playback are marked only for a real change, while SetAndRedraw below does its
    // own comparison.
    if (durn != durn_) {
        context.Changes().AddRespacedBar(context.bar);
        if (ChangesPlayback()) context.Changes().SetPlaybackChanged();
    }
    SetAndRedraw(*this, durn_, durn, kDurnId, context);
}

void NoteRest::SetDuration(int units, const BarEditContext& context) {
    const NoteValue value = NoteValue::FromDuration(units);
    SetDurationCode(value.code, value.dots, context);
}

void NoteRest::SetDurationCode(int code, int dots, const BarEditContext& context) {
    // The top two bits stay, and the new byte goes through SetDurn in one step, so code and dots
    // are undone together.
    SetDurn((durn_ & 0xc0) | dots << 4 | code, context);
}

// Changes only the flag. The written value stays, and comes back into force in GetDuration when
// the flag is cleared.
void NoteRest::SetGraceNote(bool on, const BarEditContext& context) {
    SetDurn(on ? durn_ | kGraceNoteFlag : durn_ & ~kGraceNoteFlag, context);
}

void NoteRest::SetArtic(uint16_t marks, const BarEditContext& context) {
    if (marks == artic_) return;
    // Old and new marks are both looked at, because taking a played mark away changes the sound as
    // much as adding one.
    if ((marks | artic_) & kPlayedArticulations) context.Changes().SetPlaybackChanged();
    SetAndRedraw(*this, artic_, marks, kArticId, context);
}

// The id names the value that is being changed, but the whole byte is recorded, with the beam and
// both tremolo counts in it.
void NoteRest::SetTrem(uint8_t trem, int32_t undoId, const BarEditContext& context) {
    if (trem == trem_) return;
    context.Changes().AddRespacedBar(context.bar); // flags are wider than beams
    RecordProperty(*this, undoId, trem_, context);
    trem_ = trem;
}

void NoteRest::SetBeam(BeamSetting beam, const BarEditContext& context) {
    // Keeps the tremolo bits. Unlike the tremolo setters this works on rests too, which can stand
    // within a beam.
    SetTrem((trem_ & ~kBeamBits) | static_cast<uint8_t>(beam), kBeamId, context);
}

void NoteRest::SetSingleTremolos(int strokes, const BarEditContext& context) {
    if (IsRest()) return;
    // The clamp keeps the strokes inside their three bits: 9 becomes 7, where 9 << 2 would reach
    // into the double tremolos.
    strokes = std::clamp(strokes, 0, kMaxTremolos);
    SetTrem((trem_ & ~kSingleTremoloBits) | strokes << 2, kSingleTremolosId, context);
}

void NoteRest::SetDoubleTremolos(int strokes, const BarEditContext& context) {
    if (IsRest()) return;
    strokes = std::clamp(strokes, 0, kMaxTremolos);
    SetTrem((trem_ & ~kDoubleTremoloBits) | strokes << 5, kDoubleTremolosId, context);
}

void NoteRest::SetZStem(bool on, const BarEditContext& context) {
    if (HasNotes()) SetAndRedraw(*this, zStem_, on, kZStemId, context);
}

// Zero strokes leave the Z on the stem alone, so clearing a tremolo doesn't take it away.
void NoteRest::SetSingleTremolosExclusive(int strokes, const BarEditContext& context) {
    if (strokes != 0) SetZStem(false, context);
    SetSingleTremolos(strokes, context);
}

void NoteRest::SetDoubleTremolosExclusive(int strokes, const BarEditContext& context) {
    if (strokes != 0) SetZStem(false, context);
    SetDoubleTremolos(strokes, context);
}

// The tremolos are cleared only when the Z is switched on; switching it off brings none back.
void NoteRest::SetZStemExclusive(bool on, const BarEditContext& context) {
    if (on) {
        SetSingleTremolos(0, context);
        SetDoubleTremolos(0, context);
    }
    SetZStem(on, context);
}

void NoteRest::SetCrossStaveType(uint32_t type, const BarEditContext& context) {
    // The bar is marked for spacing even if the type turns out to be the same.
    context.Changes().AddRespacedBar(context.bar);
    SetAndRedraw(*this, crossStaveType_, type, kCrossStaveTypeId, context);
}

void NoteRest::SetPreBend(bool on, const BarEditContext& context) {
    SetAndRedraw(*this, preBend_, on, kPreBendId, context);
}

void NoteRest::SetForcedStem(bool on, const BarEditContext& context) {
    SetAndRedraw(*this, forcedStem_, on, kForcedStemId, context);
}

void NoteRest::SetSlashThroughStem(bool on, const BarEditContext& context) {
    SetAndRedraw(*this, slashThroughStem_, on, kSlashThroughStemId, context);
}

void NoteRest::SetGraceNoteSize(bool on, const BarEditContext& context) {
    context.Changes().AddRespacedBar(context.bar);
    SetAndRedraw(*this, graceNoteSize_, on, kGraceNoteSizeId, context);
}

// Hiding the beam asks for no new spacing, unlike the size and stem setters around it that mark
// the bar.
void NoteRest::SetHideBeam(bool on, const BarEditContext& context) {
    SetAndRedraw(*this, hideBeam_, on, kHideBeamId, context);
}

void NoteRest::SetFlipSlides(bool on, const BarEditContext& context) {
    SetAndRedraw(*this, flipSlides_, on, kFlipSlidesId, context);
}

void NoteRest::SetFlipFractionalBeam(bool on, const BarEditContext& context) {
    SetAndRedraw(*this, flipFractionalBeam_, on, kFlipFractionalBeamId, context);
}

// Only heard, not seen: the old value is recorded with DrawAgain::Nothing, which is why this
// doesn't go through SetAndRedraw.
void NoteRest::SetPlayTremolo(bool on, const BarEditContext& context) {
    if (on == playTremolo_) return;
    RecordProperty(*this, kPlayTremoloId, playTremolo_, context, DrawAgain::Nothing);
    playTremolo_ = on;
}

void NoteRest::SetFlipStem(bool on, const BarEditContext& context) {
    context.Changes().AddRespacedBar(context.bar);
    SetPartAndRedraw(*this, flipStem_, on, kFlipStemId, context);
}

void NoteRest::SetArticDy(int dy, const BarEditContext& context) {
    // The range is the same both ways, so -200 becomes -127 and -128 isn't stored here. SetDotDx
    // below does use the full range of the type.
    constexpr int limit = 127;
    SetPartAndRedraw(*this, articDy_, static_cast<int8_t>(std::clamp(dy, -limit, limit)),
                     kArticDyId, context);
}

void NoteRest::SetDotDx(int dx, const BarEditContext& context) {
    SetPartAndRedraw(*this, dotDx_, static_cast<int8_t>(std::clamp<int>(dx, INT8_MIN, INT8_MAX)),
                     kDotDxId, context);
}

void NoteRest::SetCueNoteSize(bool on, const BarEditContext& context) {
    context.Changes().AddRespacedBar(context.bar);
    SetPartAndRedraw(*this, cueNoteSize_, on, kCueNoteSizeId, context);
}

void NoteRest::SetFlipArticulation(bool on, const BarEditContext& context) {
    SetPartAndRedraw(*this, flipArticulation_, on, kFlipArticulationId, context);
}

bool NoteRest::CanShareBarWith(const Item& other) const {
    // Grace notes take no time, so they can stand at the position of something else.
    if (Position() != other.Position() || IsGraceNote()) return true;
    return GetSingleVoiceIndex() < other.GetSingleVoiceIndex();
}

// Tells whether the piece of the chord numbered by index has a value of its own in a part. Asked
// for the full score, it looks through the parts that still exist; asked for one part, it looks at
// that part's own override.
bool NoteRest::DiffersInParts(const PartSelection& part, const Music& music, int index) const {
    const PartIdSet& removed = music.GetParts().GetRemovedPartIds();
    const auto differs = [&](const auto& map) {
        return part.part == kFullScore ? map.HasOverrideOutside(removed)
                                       : map.HasOverride(part.part);
    };
    const auto partDiffers = [&] {
        // Index 0 counts even without notes, as it stands for the rest itself. The horizontal
        // offset is left out for grace notes, and the vertical one counts here only for rests; for
        // chords it goes with the stem.
        if (index == 0 || (index > 0 && index < NoteCount()))
            return differs(cueNoteSize_) || (!IsGraceNote() && differs(Dx())) ||
                   (IsRest() && differs(DyMap()));
        if (index == NoteRestPart::Stem) return differs(flipStem_) || differs(DyMap());
        if (index == NoteRestPart::Dots) return differs(dotDx_);
        // Must come before the ties below, whose test has no upper limit of its own.
        if (index >= NoteRestPart::Articulations)
            return differs(flipArticulation_) || differs(articDy_);
        // Each kind of tie part has one index per note, so the remainder is the note's number. It
        // is checked against the count before notes_ is read, and the note must be tied before its
        // tie is asked.
        const int note = index % kMaxNotes;
        return index >= NoteRestPart::TieLeftEnds && note < NoteCount() && notes_[note].IsTied() &&
               notes_[note].GetTie()->HasPartValues(part, removed);
    };
    return partDiffers() ||
           VisibilityDiffersInParts(part.part, removed, music.GetParts().GetPartIds().Count()) ||
           Editable::DiffersInParts(part, music, index);
}

// Undo for fields with one value. Going through the setters marks the bar and playback again, just
// as the first change did.
void NoteRest::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                   const BarEditContext& context) {
    switch (id) {
    case kDurnId:
        return SetDurn(static_cast<uint8_t>(value.AsInt()), context);
    case kArticId:
        return SetArtic(static_cast<uint16_t>(value.AsInt()), context);
    case kBeamId:
    case kDoubleTremolosId:
    case kSingleTremolosId:
        // The recorded value is the whole byte, so the three ids share one path. It also avoids
        // the tremolo setters, which would do nothing if the chord is a rest at this moment.
        return SetTrem(static_cast<uint8_t>(value.AsInt()), id, context);
    case kZStemId:
        // Stored directly, since SetZStem ignores rests and the notes may not be back yet.
        return SetAndRedraw(*this, zStem_, value.AsBool(), id, context);
    case kCrossStaveTypeId:
        return SetCrossStaveType(static_cast<uint32_t>(value.AsInt64()), context);
    case kPreBendId:
        return SetPreBend(value.AsBool(), context);
    case kForcedStemId:
        return SetForcedStem(value.AsBool(), context);
    case kSlashThroughStemId:
        return SetSlashThroughStem(value.AsBool(), context);
    case kGraceNoteSizeId:
        return SetGraceNoteSize(value.AsBool(), context);
    case kHideBeamId:
        return SetHideBeam(value.AsBool(), context);
    case kFlipSlidesId:
        return SetFlipSlides(value.AsBool(), context);
    case kFlipFractionalBeamId:
        return SetFlipFractionalBeam(value.AsBool(), context);
    case kPlayTremoloId:
        return SetPlayTremolo(value.AsBool(), context);
    default:
        return RhythmItem::ApplyPlainUndoValue(id, value, context);
    }
}

// Undo for values that parts can override; other ids go on to the base class.
void NoteRest::ApplyUndoValue(int32_t id, const PropertyValue& value,
                              const BarEditContext& context) {
    switch (id) {
    case kFlipStemId:
        return SetFlipStem(value.AsBool(), context);
    case kArticDyId:
        return SetArticDy(value.AsInt(), context);
    case kDotDxId:
        return SetDotDx(value.AsInt(), context);
    case kCueNoteSizeId:
        return SetCueNoteSize(value.AsBool(), context);
    case kFlipArticulationId:
        return SetFlipArticulation(value.AsBool(), context);
    default:
        return RhythmItem::ApplyUndoValue(id, value, context);
    }
}

// The order of the fields must match Read.
void NoteRest::Serialize(ScoreOutStream& stream) const {
    RhythmItem::Serialize(stream);
    // The older forms hold the switches in two bytes, and only for the full score.
    const bool hasOldFlags = stream.GetFormatVersion() < kCurrentSaveKind;
    // Only written for whoever reads the text: Read doesn't ask for it and takes the value from
    // Durn.
    if (stream.IsTextForm()) stream.Text(u"Duration", DurationName());
    stream.UInt8(u"Durn", durn_);
    stream.UInt8(u"Trem", trem_);
    if (hasOldFlags) {
        // Only the low two bits of the cross-stave type fit in here; the whole number follows in
        // the section below.
        stream.UInt8(u"Flags", preBend_ << 7 | forcedStem_ << 6 | (crossStaveType_ & 3) << 4 |
                                   flipStem_.Default() << 3 | slashThroughStem_ << 2 |
                                   graceNoteSize_ << 1 | cueNoteSize_.Default());
    }
    stream.UInt16(u"Artic", artic_);
    notes_.Write(stream);
    stream.SizedSection([&] {
        if (hasOldFlags) {
            stream.UInt8(u"Flags2",
                         flipArticulation_.Default() | hideBeam_ << 1 | flipSlides_ << 2);
        }
        stream.PerPart(u"ArticDy", articDy_);
        stream.PerPart(u"DotDx", dotDx_);
        stream.UInt32(u"CrossStaveType", crossStaveType_);
        stream.Bool(u"PreBend", preBend_);
        stream.Bool(u"ForcedStem", forcedStem_);
        stream.PerPart(u"FlipStem", flipStem_);
        stream.Bool(u"SlashThroughStem", slashThroughStem_);
        stream.Bool(u"GraceNoteSize", graceNoteSize_);
        stream.PerPart(u"CueNoteSize", cueNoteSize_);
        stream.PerPart(u"FlipArticulation", flipArticulation_);
        stream.Bool(u"HideBeam", hideBeam_);
        stream.Bool(u"FlipSlides", flipSlides_);
        stream.Bool(u"FlipFractionalBeam", flipFractionalBeam_);
        stream.Bool(u"ZStem", zStem_);
        stream.Bool(u"PlayTremolo", playTremolo_);
    });
}

// The reverse of the Flags byte in Serialize. 0x5a, for example, is a forced stem, cross-stave
// type 1, a flipped stem and the small size. The new PartMaps hold one value for the score and its
// parts, as the byte has no overrides.
void NoteRest::ReadOldFlags(ScoreInStream& stream) {
    uint8_t flags = 0;
    stream.UInt8(u"Flags", flags);
    preBend_ = flags & 0x80;
    forcedStem_ = flags & 0x40;
    crossStaveType_ = flags >> 4 & 3;
    flipStem_ = PartMap<bool>((flags & 8) != 0);
    slashThroughStem_ = flags & 4;
    graceNoteSize_ = flags & 2;
    cueNoteSize_ = PartMap<bool>((flags & 1) != 0);
}

void NoteRest::Read(ScoreInStream& stream) {
    RhythmItem::Read(stream);
    const bool tree = stream.IsTreeNodeMode();
    // Before 11.0 the flag bytes are part of the stream. In a tree they are found by name instead,
    // so there the key decides.
    const bool hasOldFlags = !tree && !stream.IsFrom(11, 0);
    stream.UInt8(u"Durn", durn_);
    stream.UInt8(u"Trem", trem_);
    if (hasOldFlags || stream.HasKey(u"Flags")) ReadOldFlags(stream);
    stream.UInt16(u"Artic", artic_);
    // The notes must be read before the section, where IsRest() depends on them.
    notes_.Read(stream);
    stream.SizedSection([&] {
        if ((hasOldFlags && stream.IsFrom(3, 16)) || stream.HasKey(u"Flags2")) {
            uint8_t flags = 0;
            stream.UInt8(u"Flags2", flags);
            flipArticulation_ = PartMap<bool>((flags & 1) != 0);
            hideBeam_ = flags & 2;
            flipSlides_ = flags & 4;
        }
        if (stream.IsFrom(3, 16)) stream.PerPart(u"ArticDy", articDy_);
        if (stream.IsFrom(3, 18)) stream.PerPart(u"DotDx", dotDx_);
        // The offset is read first, so that the stream moves past it, and then dropped for rests.
        if (IsRest() && !stream.IsFrom(22, 1)) dotDx_ = PartMap<int8_t>();
        // These come after the flag bytes and replace what was taken from them, this time with the
        // values of the parts.
        if (stream.IsFrom(11, 0)) {
            stream.UInt32(u"CrossStaveType", crossStaveType_);
            stream.Bool(u"PreBend", preBend_);
            stream.Bool(u"ForcedStem", forcedStem_);
            stream.PerPart(u"FlipStem", flipStem_);
            stream.Bool(u"SlashThroughStem", slashThroughStem_);
            stream.Bool(u"GraceNoteSize", graceNoteSize_);
            stream.PerPart(u"CueNoteSize", cueNoteSize_);
            stream.PerPart(u"FlipArticulation", flipArticulation_);
            stream.Bool(u"HideBeam", hideBeam_);
            stream.Bool(u"FlipSlides", flipSlides_);
        }
        // Fields that an older file lacks keep the value they had before reading.
        if (stream.IsFrom(26, 4)) stream.Bool(u"FlipFractionalBeam", flipFractionalBeam_);
        if (stream.IsFrom(26, 17)) stream.Bool(u"ZStem", zStem_);
        if (stream.IsFrom(27, 19)) stream.Bool(u"PlayTremolo", playTremolo_);
    });
}
