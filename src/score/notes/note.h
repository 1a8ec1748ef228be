#pragma once

#include "core/copied_ptr.h"
#include "score/notes/tie.h"

#include <cstdint>

class ScoreInStream;
class ScoreOutStream;
class String;

// Pitches. A diatonic pitch counts stave steps: 7 to the octave, middle C is 35. A chromatic pitch
// counts quarter tones: 24 to the octave, twice the number of the MIDI key, middle C is 120.
constexpr int kStepsInOctave = 7;
constexpr int kQuarterTonesInOctave = 24;
constexpr int kHighestStep = 74;
constexpr int kNoString = -1;

// The pitch of a step without accidental; steps beyond the range continue it by octaves.
int NaturalPitch(int step);
// The step of a pitch when nothing else is known: black keys are sharps.
int StepOfPitch(int pitch);
// Takes a step beyond the range into its lowest or highest octave.
int FoldStep(int step);

// How an accidental is shown: where it is needed, never, always, or always in brackets.
enum class AccidentalStyle : uint8_t { Automatic, Hidden, Shown, Bracketed };

// One notehead of a chord: its pitch in both spellings, its look, the tie that starts at it, and
// what a live performance recorded for it. A plain value: undo records and the clipboard copy it.
class Note {
public:
    Note() = default;
    Note(int step, int pitch, int noteStyle = 0);
    static Note FromPitch(int pitch, int noteStyle = 0);

    int Diat() const { return diat_; }
    int Chrom2() const { return chrom2_; }
    int StringNum() const { return stringNum_; }
    // In quarter tones: 2 is a sharp, -2 a flat.
    int GetAccidental() const { return chrom2_ - NaturalPitch(diat_); }

    // Both spellings change together; the string is forgotten unless it is kept.
    void SetPitch(int step, int pitch, bool keepString = false);
    void SetStringNum(int string) { stringNum_ = static_cast<int8_t>(string); }
    // Pitches that leave the range come back by octaves.
    void Transpose(int steps, int quarterTones);

    static constexpr int kCrossHead = 1; // the style of notes without pitch
    int NoteStyle() const { return flags_ & kNoteStyleMask; }
    void SetNoteStyle(int style) { flags_ = (flags_ & ~kNoteStyleMask) | (style & kNoteStyleMask); }

    AccidentalStyle GetAccidentalStyle() const { return static_cast<AccidentalStyle>(acc_ & 3); }
    void SetAccidentalStyle(AccidentalStyle style);
    // A multiple of 4 from -128 to 124, in 1/32 spaces.
    int GetAccidentalOffset() const { return acc_ & ~3; }
    void SetAccidentalOffset(int offset);

    bool IsTied() const { return flags_ & kTiedFlag; }
    bool IsTiedWithSlide() const;
    bool IsHeld() const { return IsTied() && !IsTiedWithSlide(); } // a slide leads to another note
    const Tie* GetTie() const { return tie_.get(); }
    Tie* GetTie() { return tie_.get(); }
    // The tie starts with its default look.
    void SetTied(bool tied, bool slide = false);

    // Widens its chord by 24 units on both sides.
    bool HasWideOption() const { return flags2_ & WideOption; }
    void SetWideOption(bool on) { SetFlag2(WideOption, on); }

    // The live performance; a value counts only once it was set.
    enum LiveFlag : uint8_t {
        WideOption = 1 << 0,
        UseLiveVelocity = 1 << 1,
        UseLiveStart = 1 << 2,
        UseLiveDuration = 1 << 3,
        HasLiveVelocity = 1 << 4,
        HasLiveDuration = 1 << 5,
        HasQuantizedDuration = 1 << 6,
    };
    bool HasLiveFlag(LiveFlag flag) const { return flags2_ & flag; }
    void SetLiveFlag(LiveFlag flag, bool on) { SetFlag2(flag, on); }
    int LiveVelocity() const { return originalVelocity_; }
    int LiveStart() const { return originalDeltaSr_; } // offset from the written position
    int LiveDuration() const { return originalDuration_; }
    void SetLiveVelocity(int velocity);
    void SetLiveStart(int offset) { originalDeltaSr_ = static_cast<int16_t>(offset); }
    void SetLiveDuration(int duration);

    String AccidentalText() const; // "#", "b", "x", "bb", "+" and "-" for quarter tones
    String PitchText(bool withOctave) const;

    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

    // The same notehead, whatever its tie and performance.
    bool LooksLike(const Note& other) const;
    bool operator==(const Note&) const = default;

private:
    // Values from before 8.16, which were kept in another way.
    void SkipOldLiveValues(ScoreInStream& stream);

    static constexpr uint8_t kNoteStyleMask = 0x3f;
    static constexpr uint8_t kTiedFlag = 0x80;

    void SetFlag2(uint8_t flag, bool on) { flags2_ = on ? flags2_ | flag : flags2_ & ~flag; }

    CopiedPtr<Tie> tie_; // while tied
    int16_t originalQuantizedDuration_ = 0;
    int16_t originalDeltaSr_ = 0;
    int16_t originalDuration_ = 0;
    uint8_t originalVelocity_ = 0;
    uint8_t diat_ = 0;
    uint8_t chrom2_ = 0;
    int8_t stringNum_ = kNoString;
    uint8_t flags_ = 0;
    uint8_t flags2_ = 0;
    int8_t acc_ = 0; // style in bits 0 to 1, offset above them
};
