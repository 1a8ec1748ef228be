#include "exchange/musicxml/nodes/transpose_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/notes/note.h"
#include "score/signatures/transposition.h"

#include <algorithm>

namespace {

constexpr int kSemitonesInOctave = 12;
constexpr int kMostSemitones = 48;
constexpr int kMostOctaves = 4;

// The interval that is usually meant.
int StepsOfSemitones(int semitones) {
    const int steps = StepOfPitch(2 * std::abs(semitones));
    return semitones < 0 ? -steps : steps;
}

} // namespace

TransposeNode::TransposeNode(const XMLNode& element)
    : semitones_(std::clamp(element.GetIntOf(u"chromatic"), -kMostSemitones, kMostSemitones)) {
    steps_ = std::clamp(element.GetIntOf(u"diatonic", StepsOfSemitones(semitones_)),
                        -kMostSemitones, kMostSemitones);
    isByOctaves_ = semitones_ == 0 && steps_ == 0;
    const int octaves = std::clamp(element.GetIntOf(u"octave-change"), -kMostOctaves, kMostOctaves);
    semitones_ += octaves * kSemitonesInOctave;
    steps_ += octaves * kStepsInOctave;
    staff = std::max(element.GetAttribute(u"number").ToInt(), kAllStaves);
}

// Instruments that sound octaves away are written so at concert pitch, too.
std::shared_ptr<Item> TransposeNode::CreateItem(ItemTarget& target) const {
    const int16_t place = target.MoveToBarEdge(position);
    const TransposingInterval interval{static_cast<int16_t>(steps_),
                                       static_cast<int16_t>(2 * semitones_)};
    return std::make_shared<Transposition>(interval,
                                           isByOctaves_ ? interval : TransposingInterval(), place);
}
