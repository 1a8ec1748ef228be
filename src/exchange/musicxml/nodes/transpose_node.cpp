/*
 * Reads by how many steps and semitones a staff sounds away from its notation, and makes the item
 * for it. The semitones come first, because missing steps are worked out from them; whole octaves
 * are added to both at the end.
 */
#include "exchange/musicxml/nodes/transpose_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/notes/note.h"
#include "score/signatures/transposition.h"

#include <algorithm>

namespace {

constexpr int kSemitonesInOctave = 12;
constexpr int kMostSemitones = 48;
constexpr int kMostOctaves = 4;

// The interval that is usually meant: a semitone is a minor second, as of the piccolo in D flat.
int StepsOfSemitones(int semitones) {
    // Indexed by the semitones left after whole octaves. For -14 that is 2, giving 1 step beside
    // the octave's, and the sign is put back at the end.
    constexpr int steps[kSemitonesInOctave] = {0, 1, 1, 2, 2, 3, 3, 4, 5, 5, 6, 6};
    const int size = std::abs(semitones);
    const int distance =
        size / kSemitonesInOctave * kStepsInOctave + steps[size % kSemitonesInOctave];
    return semitones < 0 ? -distance : distance;
}

} // namespace

TransposeNode::TransposeNode(const XMLNode& element)
    : semitones_(std::clamp(element.GetIntOf(u"chromatic"), -kMostSemitones, kMostSemitones)) {
    steps_ = std::clamp(element.GetIntOf(u"diatonic", StepsOfSemitones(semitones_)),
                        -kMostSemitones, kMostSemitones);
    // Has to be asked before the octaves are added, while zero still means that nothing else is
    // transposed.
    isByOctaves_ = semitones_ == 0 && steps_ == 0;
    const int octaves = std::clamp(element.GetIntOf(u"octave-change"), -kMostOctaves, kMostOctaves);
    semitones_ += octaves * kSemitonesInOctave;
    steps_ += octaves * kStepsInOctave;
    staff = std::max(element.GetAttribute(u"number").ToInt(), kAllStaves);
}

// Instruments that sound octaves away are written so at concert pitch, too.
std::shared_ptr<Item> TransposeNode::CreateItem(ItemTarget& target) const {
    const int16_t place = target.MoveToBarEdge(position);
    // The interval takes twice the semitones: -2 goes in as -4. The clamps keep this within 192
    // either way, which fits 16 bits.
    const TransposingInterval interval{static_cast<int16_t>(steps_),
                                       static_cast<int16_t>(2 * semitones_)};
    return std::make_shared<Transposition>(interval,
                                           isByOctaves_ ? interval : TransposingInterval(), place);
}
