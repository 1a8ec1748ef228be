/*
 * Turns a chord symbol element into a text item of the score. The constructor reads root, bass and
 * suffix once and keeps the chord twice, as written and as a sounding copy. Transpose shifts only
 * the copy, and CreateItem picks one of the two by the score's transposing setting, so a shift has
 * to come before it.
 */
#include "exchange/musicxml/nodes/harmony_node.h"

#include "exchange/musicxml/chord_kinds.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "exchange/musicxml/pitch_reading.h"
#include "exchange/musicxml/text_placement.h"
#include "score/chords/note_spelling.h"
#include "score/music.h"
#include "score/notes/note.h"
#include "score/options/music_options.h"
#include "score/text/score_text_source.h"
#include "score/text/text_item.h"

#include <algorithm>

namespace {

int ReadSpelling(const XMLNode& element, const WChar* step, const WChar* alter) {
    // The remainder drops any octave, as a spelling needs the letter alone.
    const int letter = ReadStep(element.GetTextOf(step), 0) % kStepsInOctave;
    return NoteSpelling::FromNote(letter,
                                  ReadAlteration(static_cast<float>(element.GetIntOf(alter))));
}

constexpr int kAnyQuality = 0; // the suffix tells

ChordName ReadChord(const XMLNode& element) {
    const XMLNode* const root = element.Find(u"root");
    if (!root) return {};
    const XMLNode* const bass = element.Find(u"bass");
    const int rootSpelling = ReadSpelling(*root, u"root-step", u"root-alter");
    // Without a bass element the root stands in as the bass, spelled the same.
    return {rootSpelling, kAnyQuality,
            bass ? ReadSpelling(*bass, u"bass-step", u"bass-alter") : rootSpelling};
}

} // namespace

HarmonyNode::HarmonyNode(const XMLNode& element)
    : chord_(ReadChord(element)), sounding_(chord_), suffix_(ReadChordSuffix(element)),
      isSilence_(element.GetTextOf(u"kind").Trimmed() == u"none"),
      isHidden_(element.GetAttribute(u"print-object") == u"no") {}

void HarmonyNode::Transpose(int steps, int semitones) {
    // Starts from the written chord again, so a second call replaces the first shift and doesn't
    // add to it.
    sounding_ = chord_;
    // The pitch goes in doubled: 2 semitones are passed as 4.
    if (chord_.IsValid()) sounding_.Transpose(steps, 2 * semitones);
}

String HarmonyNode::GetText(const ChordName& chord) const {
    // This wins over any root and suffix that the element has as well.
    if (isSilence_) return u"N.C.";
    return chord.GetTextWithSuffix(suffix_);
}

std::shared_ptr<Item> HarmonyNode::CreateItem(ItemTarget& target) const {
    const bool isAsWritten = target.music.GetEngravingRules().GetTransposingScore(kFullScore);
    const String name = GetText(isAsWritten ? chord_ : sounding_);
    if (name.IsEmpty()) return nullptr;
    TextPlacement place;
    place.Complete(target.music, StyleIds::TextStaffSpaceChordsymbol, TextSide::OfStyle);
    auto text = std::make_shared<Text>(
        position, StyledString(name, place.style, &target.music.GetTextSource()), kAllVoices,
        place.dx, place.dy);
    // A hidden symbol still becomes an item, so the score keeps it.
    if (isHidden_) text->SetHiddenEverywhere(true, BarEditContext(EditContext(), target.bar));
    return text;
}
