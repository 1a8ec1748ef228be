/*
 * Keeps the stave type, clef, key, transposition, bar and open tuplets in force at one point of a
 * stave, and turns stored notes into stave positions from them. The setters for stave type, key
 * and transposition also refresh keyCorrection_, the extra step that a respelled key needs.
 * Setting the engraving rules refreshes nothing, so they have to be set before these. Positions of
 * pitched notes subtract the clef's middle line and the diatonic shift, which is the cached
 * interval plus that correction.
 */
#include "score/staves/stave_context.h"

#include "score/bars/bar.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note.h"
#include "score/options/music_options.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/keys.h"
#include "score/signatures/transposition.h"

#include <bit>

namespace {

// Voices come as a bit mask: 4 gives index 2, while 0, a mix such as 3, and anything above 8 give
// -1, which callers take as no single voice.
int VoiceIndex(uint8_t voice) {
    return std::has_single_bit(voice) && voice <= 8 ? std::countr_zero(voice) : -1;
}

// For a stave without a clef.
constexpr int kTrebleMiddleLine = 41;

} // namespace

// Entering the same bar again also answers false, but the bar is stored and the open tuplets are
// dropped either way.
bool StaveContext::SetBar(const Bar* bar) {
    const bool forwards = !bar_ || bar_->GetIndex() < bar->GetIndex();
    bar_ = bar;
    tuplets_ = {};
    return forwards;
}

void StaveContext::SetStaveType(const StaveType* type) {
    staveType_ = type;
    UpdateKeyCorrection();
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
    clefBar_ = 0;
    keyCorrection_ = 0;
    tuplets_ = {};
}

void StaveContext::SetClef(const Clef* clef, int bar) {
    clef_ = clef;
    clefBar_ = static_cast<int16_t>(bar);
}

const ClefStyle* StaveContext::GetClefStyle() const {
    return clef_ ? clef_->GetClefStyle(part_) : nullptr;
}

void StaveContext::SetKeySignature(const KeySignature* key) {
    keySignature_ = key;
    UpdateKeyCorrection();
}

bool StaveContext::ShowsKeySignatures() const {
    return !staveType_ || (staveType_->KeySignatures && staveType_->Category == StaveType::Pitched);
}

int StaveContext::GetDisplaySharps() const {
    return keySignature_ ? keySignature_->GetDisplaySharps(*this) : 0;
}

// With a null change or without rules the two cached intervals keep their last values, and the
// correction is worked out from those.
void StaveContext::SetTransposition(const Transposition* change) {
    transposition_ = change;
    if (change && rules_) {
        const bool transposed = rules_->GetTransposingScore(part_);
        diatonic_ = static_cast<int16_t>(change->GetDiatonic(part_, transposed));
        chromatic_ = static_cast<int16_t>(change->GetChromatic2(part_, transposed));
    }
    UpdateKeyCorrection();
}

bool StaveContext::AvoidsRemoteKeys(int chromatic, int diatonic) const {
    return rules_ && (chromatic != 0 || diatonic != 0) && rules_->GetTransposingScore(part_) &&
           rules_->GetRespellRemoteKeysInTransposingScore(part_);
}

// One step at most, and only when the transposed key wraps. For the clarinet the interval is -1
// step and the key arrives at D flat, five flats, so the correction is -1 and the shift -2: a
// sounding B is written two steps higher, as D flat.
int StaveContext::KeyCorrectionFor(int chromatic, int diatonic) const {
    if (!keySignature_ || !rules_ || !rules_->GetAdjustTranspositionIfKeySigWraps()) return 0;
    if (!ShowsKeySignatures()) return 0;
    const TransposedKey key = TransposeKey(keySignature_->GetSharpsOrZero(part_), chromatic,
                                           diatonic, AvoidsRemoteKeys(chromatic, diatonic));
    if (!key.wraps) return 0;
    return key.sharps > 0 ? 1 : -1;
}

void StaveContext::UpdateKeyCorrection() {
    keyCorrection_ = static_cast<int8_t>(KeyCorrectionFor(chromatic_, diatonic_));
}

int StaveContext::GetTranspositionChromatic(bool transposed) const {
    return transposition_ ? transposition_->GetChromatic2(part_, transposed) : 0;
}

int StaveContext::GetTranspositionDiatonic(bool transposed) const {
    if (!transposition_) return 0;
    const int diatonic = transposition_->GetDiatonic(part_, transposed);
    // Worked out for the view that was asked for, as keyCorrection_ only fits the cached
    // intervals.
    return diatonic + KeyCorrectionFor(GetTranspositionChromatic(transposed), diatonic);
}

int StaveContext::GetNoteStavePosition(const Note& note) const {
    // The halved line count is rounded down: with six lines string 0 stands at -3 and string 3 at
    // 0.
    if (staveType_ && staveType_->IsTab()) return note.StringNum() - staveType_->StaveLines / 2;
    const ClefStyle* const clef = GetClefStyle();
    return note.Diat() - (clef ? clef->Diat : kTrebleMiddleLine) - GetDiatonicShift();
}

// On a pitched stave step 0 stands at minus the clef's step and the shift, so the negative is the
// step on the middle line.
int StaveContext::GetMiddleStep() const {
    return -GetNoteStavePosition(Note(0, 0));
}

int StaveContext::GetStavePositionInScore(const Note& note) const {
    if (!rules_ || (staveType_ && staveType_->IsTab())) return GetNoteStavePosition(note);
    // The default selection gives the clef style outside this part, to go with the full score's
    // transposing setting below.
    const ClefStyle* const clef = clef_ ? clef_->GetClefStyle(PartSelection()) : nullptr;
    return note.Diat() - (clef ? clef->Diat : kTrebleMiddleLine) -
           GetTranspositionDiatonic(rules_->GetTransposingScore(kFullScore));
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
