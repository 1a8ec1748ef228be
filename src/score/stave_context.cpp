/*
 * Tracks what is in force along a stave as its bars are entered, with a list of open tuplets for
 * each voice. SetBar empties those lists but keeps clef, key and the like, which only Reset
 * clears. Part and engraving rules outlast both.
 */
#include "score/stave_context.h"

#include "score/bar.h"

#include <bit>

namespace {

int VoiceIndex(uint8_t voice) {
    // Voices are single bits: 1, 2, 4 and 8 give 0 to 3, while 3 gives -1.
    return std::has_single_bit(voice) && voice <= 8 ? std::countr_zero(voice) : -1;
}

} // namespace

bool StaveContext::SetBar(const Bar* bar) {
    // Compared before `bar_` is replaced; entering the same bar again gives false.
    const bool forwards = !bar_ || bar_->GetIndex() < bar->GetIndex();
    bar_ = bar;
    tuplets_ = {};
    return forwards;
}

int StaveContext::GetBarIndex() const {
    return bar_ ? bar_->GetIndex() : 0;
}

int32_t StaveContext::GetBarStartPosition() const {
    return bar_ ? bar_->GetStartPosition() : 0;
}

void StaveContext::Reset() {
    staveType_ = nullptr;
    clef_ = nullptr;
    keySignature_ = nullptr;
    transposition_ = nullptr;
    bar_ = nullptr;
    tuplets_ = {};
}

void StaveContext::AddTuplet(const TupletSpan& tuplet, uint8_t voice) {
    const int index = VoiceIndex(voice);
    if (index >= 0) tuplets_[index].Add(tuplet);
}

void StaveContext::DropEndedTuplets(int16_t position) {
    for (TupletList& tuplets : tuplets_)
        tuplets.DropAllEnded(position);
}

const TupletList* StaveContext::GetTuplets(uint8_t voice) const {
    const int index = VoiceIndex(voice);
    return index >= 0 ? &tuplets_[index] : nullptr;
}
