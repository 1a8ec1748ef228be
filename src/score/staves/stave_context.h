#pragma once

#include "score/notes/tuplet_list.h"
#include "score/parts/part_selection.h"

#include <array>
#include <cstdint>

class Bar;
class Clef;
class ClefStyle;
class KeySignature;
class MusicOptions;
class Note;
class StaveType;
class Transposition;

// What is in force at a point of a stave while its bars are walked from left to right. Every item
// takes effect on it in its turn. Made for one part; everything it points to belongs to the score.
class StaveContext {
public:
    explicit StaveContext(const PartSelection& part) : part_(part) {}
    virtual ~StaveContext() = default;
    StaveContext(const StaveContext&) = default;
    StaveContext& operator=(const StaveContext&) = default;

    const PartSelection& GetPart() const { return part_; }
    const MusicOptions* GetEngravingRules() const { return rules_; }
    void SetEngravingRules(const MusicOptions* rules) { rules_ = rules; }

    // Enters a bar. False when it is not after the current one: the walk has to start again.
    virtual bool SetBar(const Bar* bar);
    const Bar* GetBar() const { return bar_; }
    int GetBarIndex() const; // 0 without a bar
    int32_t GetBarStartPosition() const;
    // Back to the start of the stave. The transposing intervals stay until another change is met.
    virtual void Reset();

    const StaveType* GetStaveType() const { return staveType_; }
    void SetStaveType(const StaveType* type);
    // A clef is kept with the bar that it stands in.
    const Clef* GetClef() const { return clef_; }
    int GetClefBar() const { return clefBar_; }
    void SetClef(const Clef* clef, int bar);
    const ClefStyle* GetClefStyle() const; // null without a clef
    const KeySignature* GetKeySignature() const { return keySignature_; }
    void SetKeySignature(const KeySignature* key);
    bool ShowsKeySignatures() const;
    // The key as the stave shows it: 0 where it shows none.
    int GetDisplaySharps() const;

    // Transposition: sounding minus written, in steps and quarter tones. It depends on whether the
    // part shows the music transposed.
    const Transposition* GetTransposition() const { return transposition_; }
    virtual void SetTransposition(const Transposition* change);
    int GetDiatonicTransposition() const { return diatonic_; }
    int GetChromaticTransposition() const { return chromatic_; }
    int GetTranspositionChromatic(bool transposed) const;
    // These two take in the step that written notes move when the key is respelled on its way to
    // the transposed view: a clarinet in B flat plays B major as D flat, not C sharp.
    int GetTranspositionDiatonic(bool transposed) const;
    int GetDiatonicShift() const { return diatonic_ + keyCorrection_; }
    bool AvoidsRemoteKeys(int chromatic, int diatonic) const;

    // In half spaces up from the middle line; on tablature, lines from the middle.
    int GetNoteStavePosition(const Note& note) const;
    int GetMiddleStep() const; // of a note on the middle line
    // For a note without a pitch, such as a slash: it stands in a part where the full score has it.
    int GetStavePositionInScore(const Note& note) const;

    // Open tuplets. Only those of a single voice count.
    void AddTuplet(const TupletSpan& tuplet, uint8_t voice);
    void DropEndedTuplets(int16_t position);
    const TupletList* GetTuplets(uint8_t voice) const; // null unless it is one voice

private:
    int KeyCorrectionFor(int chromatic, int diatonic) const;
    void UpdateKeyCorrection();

    PartSelection part_;
    const MusicOptions* rules_ = nullptr;
    const StaveType* staveType_ = nullptr;
    const Clef* clef_ = nullptr;
    const KeySignature* keySignature_ = nullptr;
    const Transposition* transposition_ = nullptr;
    const Bar* bar_ = nullptr;
    int16_t clefBar_ = 0;
    int16_t diatonic_ = 0;
    int16_t chromatic_ = 0;
    int8_t keyCorrection_ = 0;
    std::array<TupletList, 4> tuplets_;
};
