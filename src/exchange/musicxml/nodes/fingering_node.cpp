/*
 * Gathers the fingerings of a note into one string, and later writes the strings of a node as
 * lines of one text. Read gives a node for one note, with its step as the key of its fingers.
 * ChooseSide can still move it, but only where the file named no side, so it has to come before
 * CreateItem.
 */
#include "exchange/musicxml/nodes/fingering_node.h"

#include "document/import/score_texts.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "score/music.h"
#include "score/text/score_text_source.h"
#include "score/text/text_item.h"
#include "score/text/text_style_change.h"

namespace {

// Fingers of one note: "4-5" when they take turns on it, "4(5)" when the player has the choice.
void AddFinger(const XMLNode& element, String& fingers) {
    const String finger = EscapeFileText(element.GetText().Trimmed());
    if (element.GetAttribute(u"alternate") == u"yes")
        fingers += u"(" + finger + u")";
    else
        fingers += (fingers.IsEmpty() ? String() : String(u"-")) + finger;
}

} // namespace

std::unique_ptr<FingeringNode> FingeringNode::Read(const XMLNode& note, int step, int graceNumber) {
    String fingers;
    String placement;
    // Notations and fingerings may come more than once in a note; all add to the same string, and
    // the last one that isn't blank sets the placement.
    for (const auto& notations : note.GetChildren()) {
        const XMLNode* const technical =
            notations->Is(u"notations") ? notations->Find(u"technical") : nullptr;
        if (!technical) continue;
        for (const auto& child : technical->GetChildren()) {
            if (!child->Is(u"fingering") || child->GetText().Trimmed().IsEmpty()) continue;
            AddFinger(*child, fingers);
            placement = child->GetAttribute(u"placement");
        }
    }
    if (fingers.IsEmpty()) return nullptr;
    auto node = std::make_unique<FingeringNode>();
    node->fingers_.emplace(step, fingers);
    node->graceNumber_ = graceNumber;
    node->hasOwnSide_ = placement.IsNotEmpty();
    // On a staff after the first, fingers go below unless the file says above.
    const bool isLeftHand = note.GetIntOf(u"staff", 1) > 1;
    if (placement == u"below" || (placement != u"above" && isLeftHand))
        node->side_ = TextSide::Below;
    return node;
}

void FingeringNode::ChooseSide(bool isBelow) {
    if (!hasOwnSide_) side_ = isBelow ? TextSide::Below : TextSide::Above;
}

std::shared_ptr<Item> FingeringNode::CreateItem(ItemTarget& target) const {
    constexpr int graceNoteDistance = 52; // of their usual places, in 1/32 spaces
    TextPlacement place;
    place.Complete(target.music, StyleIds::TextStaffSpaceFingering, side_);
    // Grace number 2 moves the text by 104, or 3.25 spaces; 0 leaves it in place.
    place.dx = static_cast<int16_t>(place.dx - graceNumber_ * graceNoteDistance);
    String lines;
    for (const auto& [step, fingers] : fingers_)
        lines += (lines.IsEmpty() ? String() : NewLineChange().GetCode()) + fingers;
    const StyledString text(lines, place.style, &target.music.GetTextSource());
    return std::make_shared<Text>(position, text, GetVoices(), place.dx, place.dy);
}
