/*
 * Reads a key, moves it from written to sounding pitch and makes the key signature of it.
 * Transpose overwrites sharps_, so a second call would shift the key again, and it has to run
 * before CreateItem.
 */
#include "exchange/musicxml/nodes/key_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/notes/note.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/keys.h"

#include <algorithm>

std::unique_ptr<KeyNode> KeyNode::Read(const XMLNode& element) {
    if (!element.Has(u"fifths")) return nullptr;
    const int sharps = std::clamp(element.GetIntOf(u"fifths"), -kMostSharps, kMostSharps);
    auto key = std::make_unique<KeyNode>(sharps, element.GetTextOf(u"mode") != u"minor");
    key->staff = std::max(element.GetAttribute(u"number").ToInt(), kAllStaves);
    key->isHidden_ = element.GetAttribute(u"print-object") == u"no";
    return key;
}

// From the written key to the one that sounds.
void KeyNode::Transpose(int steps, int semitones) {
    if (steps == 0 && semitones == 0) return; // its notes stay as they are written, also in C sharp
    const int plainTonic = GetKeyTonic(sharps_).step + steps;
    sharps_ = TransposeKey(sharps_, -2 * semitones, -steps, true).sharps;
    // The tonics can lie most of an octave apart though their letters are neighbours. With 7 steps
    // in an octave, 6 becomes -1 and -6 becomes 1.
    const int further = (GetKeyTonic(sharps_).step - plainTonic) % kStepsInOctave;
    respelledSteps_ = further > 1    ? further - kStepsInOctave
                      : further < -1 ? further + kStepsInOctave
                                     : further;
}

std::shared_ptr<Item> KeyNode::CreateItem(ItemTarget& target) const {
    // For a key at position 0 this also lowers target.bar, so the item belongs to the bar that
    // target names afterwards.
    const int16_t place = target.MoveToBarEdge(position);
    return std::make_shared<KeySignature>(sharps_, isMajor_, place, !isForAllParts_);
}
