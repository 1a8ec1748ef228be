#pragma once

#include "score/part_selection.h"
#include "score/tuplet_list.h"

#include <array>
#include <cstdint>

class Bar;
class Clef;
class KeySignature;
class MusicOptions;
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
    // Back to the start of the stave.
    virtual void Reset();

    const StaveType* GetStaveType() const { return staveType_; }
    void SetStaveType(const StaveType* type) { staveType_ = type; }
    const Clef* GetClef() const { return clef_; }
    void SetClef(const Clef* clef) { clef_ = clef; }
    const KeySignature* GetKeySignature() const { return keySignature_; }
    const Transposition* GetTransposition() const { return transposition_; }

    // Open tuplets. Only those of a single voice count.
    void AddTuplet(const TupletSpan& tuplet, uint8_t voice);
    void DropEndedTuplets(int16_t position);
    const TupletList* GetTuplets(uint8_t voice) const; // null unless it is one voice

protected:
    const KeySignature* keySignature_ = nullptr;
    const Transposition* transposition_ = nullptr;

private:
    PartSelection part_;
    const MusicOptions* rules_ = nullptr;
    const StaveType* staveType_ = nullptr;
    const Clef* clef_ = nullptr;
    const Bar* bar_ = nullptr;
    std::array<TupletList, 4> tuplets_;
};
