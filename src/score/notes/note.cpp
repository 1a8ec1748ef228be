/*
 * Keeps the values of one notehead within what their bytes can hold, names them as text and
 * carries them through the score stream. Outside Read, step and pitch are set by SetPitch, which
 * shifts both by the same octaves, so that the accidental, the difference between them, survives.
 * The tie flag and the tie object change together. Read must take the fields in the order of
 * Write, since the flags tell which fields follow.
 */
#include "score/notes/note.h"

#include "core/text/text.h"
#include "score/items/type_codes.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

// Quarter tones above C of the seven steps, and the step of each semitone.
constexpr int kStepPitch[kStepsInOctave] = {0, 4, 8, 10, 14, 18, 22};
// Black keys 1, 6 and 8 take the step below them as sharps, 3 and 10 the one above as flats: pitch
// 126 is key 3 of its octave and becomes step 37, E flat.
constexpr int kSemitoneStep[12] = {0, 0, 1, 2, 2, 3, 3, 4, 4, 5, 6, 6};

// From four quarter tones down to four up.
constexpr const WChar* kAccidentals[] = {u"bb", u"b-", u"b", u"-", u"", u"+", u"#", u"#+", u"x"};

constexpr int kHighestPitch = 255;

} // namespace

int NaturalPitch(int step) {
    int octave = step / kStepsInOctave;
    int inOctave = step % kStepsInOctave;
    // Division rounds towards zero, so a negative remainder is moved up and the octave down: step
    // -1 becomes place 6 of octave -1, pitch -24 + 22 = -2.
    if (inOctave < 0) {
        inOctave += kStepsInOctave;
        --octave;
    }
    return octave * kQuarterTonesInOctave + kStepPitch[inOctave];
}

// The pitch must not be negative, as its remainder picks a table entry. An odd quarter tone falls
// to the semitone below: 121 gives step 35, like 120.
int StepOfPitch(int pitch) {
    return pitch / kQuarterTonesInOctave * kStepsInOctave + kSemitoneStep[pitch / 2 % 12];
}

int FoldStep(int step) {
    constexpr int lowestOfHighestOctave = kHighestStep + 1 - kStepsInOctave;
    // Step -1 gives 6 and -8 gives 6 again; above the top, 75 gives 68 and so does 82.
    if (step < 0) return kStepsInOctave - 1 - (-step - 1) % kStepsInOctave;
    if (step > kHighestStep)
        return lowestOfHighestOctave + (step - kHighestStep - 1) % kStepsInOctave;
    return step;
}

Note::Note(int step, int pitch, int noteStyle) {
    SetPitch(step, pitch);
    SetNoteStyle(noteStyle);
}

Note Note::FromPitch(int pitch, int noteStyle) {
    return Note(StepOfPitch(pitch), pitch, noteStyle);
}

// G sharp on step 74 would need pitch 256, so it drops to step 67 and pitch 232, still two quarter
// tones above its natural. Step and pitch have to belong together, since one that is out of range
// drags the other along.
void Note::SetPitch(int step, int pitch, bool keepString) {
    while (step < 0 || pitch < 0) {
        step += kStepsInOctave;
        pitch += kQuarterTonesInOctave;
    }
    while (step > kHighestStep || pitch > kHighestPitch) {
        step -= kStepsInOctave;
        pitch -= kQuarterTonesInOctave;
    }
    diat_ = static_cast<uint8_t>(step);
    chrom2_ = static_cast<uint8_t>(pitch);
    if (!keepString) stringNum_ = kNoString;
}

void Note::Transpose(int steps, int quarterTones) {
    // A move by nothing must not reach SetPitch, which would forget the string.
    if (steps != 0 || quarterTones != 0) SetPitch(diat_ + steps, chrom2_ + quarterTones);
}

void Note::SetAccidentalStyle(AccidentalStyle style) {
    acc_ = static_cast<int8_t>(GetAccidentalOffset() | static_cast<int>(style));
}

void Note::SetAccidentalOffset(int offset) {
    // Clearing the two style bits rounds downwards: 127 becomes 124 and -5 becomes -8.
    const int steps = std::clamp<int>(offset, INT8_MIN, INT8_MAX) & ~3;
    acc_ = static_cast<int8_t>(steps | static_cast<int>(GetAccidentalStyle()));
}

bool Note::IsTiedWithSlide() const {
    return tie_ && tie_->isSlide;
}

void Note::SetTied(bool tied, bool slide) {
    flags_ = tied ? flags_ | kTiedFlag : flags_ & ~kTiedFlag;
    // A note that is already tied gets a new tie too, so earlier adjustments of its curve are
    // lost.
    tie_ = tied ? std::make_unique<Tie>() : nullptr;
    if (tied) tie_->isSlide = slide;
}

void Note::SetLiveVelocity(int velocity) {
    constexpr int loudest = 127;
    originalVelocity_ = static_cast<uint8_t>(std::clamp(velocity, 0, loudest));
    flags2_ |= HasLiveVelocity;
}

void Note::SetLiveDuration(int duration) {
    originalDuration_ = static_cast<int16_t>(std::clamp<int>(duration, 0, INT16_MAX));
    flags2_ |= HasLiveDuration;
}

String Note::AccidentalText() const {
    constexpr int widest = 4;
    const int accidental = GetAccidental();
    return accidental >= -widest && accidental <= widest ? kAccidentals[accidental + widest] : u"";
}

String Note::PitchText(bool withOctave) const {
    String text(static_cast<WChar>(u'A' + (diat_ + 2) % kStepsInOctave));
    text += AccidentalText();
    // The octave comes from the pitch, not the step: middle C is C4, but the C flat on the same
    // step has pitch 118 and reads Cb3.
    if (withOctave) text += String(chrom2_ / kQuarterTonesInOctave - 1);
    return text;
}

bool Note::LooksLike(const Note& other) const {
    return diat_ == other.diat_ && chrom2_ == other.chrom2_ && NoteStyle() == other.NoteStyle() &&
           acc_ == other.acc_ && stringNum_ == other.stringNum_;
}

void Note::Write(ScoreOutStream& stream) const {
    stream.BeginObject(TypeCode::Note);
    if (stream.IsTextForm()) stream.Text(u"Pitch", PitchText(true));
    stream.UInt8(u"Flags", flags_);
    if (tie_) {
        stream.WriteKeyName(u"Tie");
        tie_->Write(stream);
        stream.EndLine();
    }
    stream.UInt8(u"Diat", diat_);
    stream.UInt8(u"Chrom2", chrom2_);
    stream.Int8(u"Acc", acc_);
    stream.SizedSection([&] {
        stream.UInt8(u"Flags2", flags2_);
        if (flags2_ & HasLiveVelocity) stream.UInt8(u"OriginalVelocity", originalVelocity_);
        stream.Int16(u"OriginalDeltaSr", originalDeltaSr_);
        if (flags2_ & HasLiveDuration) stream.Int16(u"OriginalDuration", originalDuration_);
        if (flags2_ & HasQuantizedDuration)
            stream.Int16(u"OriginalQuantizedDuration", originalQuantizedDuration_);
        stream.Int8(u"StringNum", stringNum_);
    });
    stream.EndObject();
}

void Note::SkipOldLiveValues(ScoreInStream& stream) {
    uint8_t velocity = 0;
    int16_t start = 0;
    stream.UInt8(u"OriginalVelocity", velocity);
    stream.Int16(u"OriginalDeltaSr", start);
    stream.Int16(u"OriginalDuration", originalDuration_);
}

void Note::Read(ScoreInStream& stream) {
    constexpr uint8_t oldLiveValuesFlag = 0x40;
    const bool hasLiveValues = stream.IsFrom(8, 16);

    stream.BeginObject(TypeCode::Note);
    stream.UInt8(u"Flags", flags_);
    if (flags_ & kTiedFlag) {
        tie_ = std::make_unique<Tie>();
        stream.BeginKey(u"Tie");
        tie_->Read(stream);
        stream.EndKey();
    }
    if (!hasLiveValues && flags_ & oldLiveValuesFlag) SkipOldLiveValues(stream);
    flags_ &= ~oldLiveValuesFlag;
    stream.UInt8(u"Diat", diat_);
    stream.UInt8(u"Chrom2", chrom2_);
    stream.Int8(u"Acc", acc_);
    diat_ = std::min<uint8_t>(diat_, kHighestStep);
    stream.SizedSection([&] {
        if (stream.IsFrom(2, 2)) stream.UInt8(u"Flags2", flags2_);
        // Old streams keep only the wide option here, so a duration that SkipOldLiveValues took in
        // has no flag that makes it count.
        flags2_ &= hasLiveValues ? 0x7f : WideOption;
        if (hasLiveValues) {
            if (flags2_ & HasLiveVelocity) stream.UInt8(u"OriginalVelocity", originalVelocity_);
            stream.Int16(u"OriginalDeltaSr", originalDeltaSr_);
            if (flags2_ & HasLiveDuration) stream.Int16(u"OriginalDuration", originalDuration_);
            if (flags2_ & HasQuantizedDuration)
                stream.Int16(u"OriginalQuantizedDuration", originalQuantizedDuration_);
        }
        if (stream.IsFrom(9, 7)) stream.Int8(u"StringNum", stringNum_);
    });
    stream.EndObject();
}
