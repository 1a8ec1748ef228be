/*
 * Packs the accidental of a step into four bits, one word to an octave, and lists the steps whose
 * accidental outlasts a barline. A bar begins with ResetToKey, which spares the steps listed by
 * Carry; ExpireCarried later gives them back to the key. A key's word has the same layout, so it
 * can fill every octave as it is.
 */
#include "score/notes/accidental_memory.h"

#include "core/maths.h"

#include <algorithm>

namespace {

constexpr int kStepsInOctave = 7;
constexpr int kFieldBits = 4;
constexpr uint32_t kFieldMask = 15;
constexpr int kNatural = 8; // fields hold this + the accidental

int FieldShift(int step) {
    return kFieldBits * Modulo(step, kStepsInOctave);
}

} // namespace

int AccidentalOfKeyWord(uint32_t keyWord, int step) {
    return static_cast<int>(keyWord >> FieldShift(step) & kFieldMask) - kNatural;
}

int AccidentalMemory::Get(int step) const {
    if (step < 0 || step >= kOctaves * kStepsInOctave) return 0;
    const uint32_t word = words_[step / kStepsInOctave];
    // A word of 0 means that all is natural; decoded, its fields would give -8.
    return word == 0 ? 0 : AccidentalOfKeyWord(word, step);
}

int AccidentalMemory::Set(int step, int accidental) {
    const int previous = Get(step);
    if (step < 0 || step >= kOctaves * kStepsInOctave) return previous;
    uint32_t& word = words_[step / kStepsInOctave];
    // Seven fields of 8, all natural, so that the octave's other steps do not turn into -8.
    if (word == 0) word = 0x8888888;
    const uint32_t field = std::clamp(accidental + kNatural, 0, 15);
    word = (word & ~(kFieldMask << FieldShift(step))) | field << FieldShift(step);
    return previous;
}

void AccidentalMemory::ResetToKey(uint32_t keyWord) {
    const AccidentalMemory before = *this;
    words_.fill(keyWord);
    for (const PendingStepMark& mark : carried_)
        RestoreStep(mark.step, before);
}

// A step has one mark, and the later position wins. The limit only keeps out steps that are not
// carried yet.
void AccidentalMemory::Carry(int step, int32_t position, int32_t limit) {
    const auto same = std::find_if(carried_.begin(), carried_.end(),
                                   [&](const auto& mark) { return mark.step == step; });
    if (same != carried_.end()) {
        if (same->position >= position) return;
        carried_.erase(same);
    } else if (position < limit) {
        return;
    }
    const auto later = std::find_if(carried_.begin(), carried_.end(),
                                    [&](const auto& mark) { return mark.position > position; });
    carried_.insert(later, {static_cast<uint8_t>(step), position});
}

void AccidentalMemory::ExpireCarried(int32_t position, uint32_t keyWord) {
    // A mark at the position itself stays; only earlier ones expire.
    const auto kept = std::find_if(carried_.begin(), carried_.end(),
                                   [&](const auto& mark) { return mark.position >= position; });
    for (auto mark = carried_.begin(); mark != kept; ++mark)
        Set(mark->step, AccidentalOfKeyWord(keyWord, mark->step));
    carried_.erase(carried_.begin(), kept);
}
