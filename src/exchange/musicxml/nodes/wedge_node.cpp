/*
 * Makes a crescendo or diminuendo line from the mark that begins a hairpin, with the length found
 * for it. Marks that end one, and those that are not ended, make nothing.
 */
#include "exchange/musicxml/nodes/wedge_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/hairpin.h"
#include "score/music.h"

WedgeNode::WedgeNode(const XMLNode& element, TextSide side) : LineItemNode(element), side_(side) {
    const String type = element.GetAttribute(u"type");
    // Any other type leaves Type::Stop, so the mark does not begin a line.
    if (type == u"crescendo") type_ = Type::Crescendo;
    if (type == u"diminuendo") type_ = Type::Diminuendo;
}

std::shared_ptr<Item> WedgeNode::CreateItem(ItemTarget& target) const {
    if (!IsStart() || !isEnded) return nullptr;
    const auto& styles = target.music.GetHouseStyle().LineStyles();
    // Given for both ends below, which keeps the hairpin level; the sign puts it above or below.
    const int16_t dy =
        side_ == TextSide::Above ? Hairpin::kImportedHeight : -Hairpin::kImportedHeight;
    // The pointer is null and never read: it only tells which class to make, so that both share
    // one body.
    const auto make = [&]<typename Line>(std::shared_ptr<Line>, const StyleId& style) {
        auto line = std::make_shared<Line>(position, GetVoices(), lineLength, styles.Find(style),
                                           int16_t{0}, dy, int16_t{0}, dy);
        const BarEditContext unrecorded(EditContext(), target.bar);
        line->SetIsDelta(true, unrecorded);
        line->SetDeltaVolume(Hairpin::kUsualChange, unrecorded);
        return std::shared_ptr<Item>(std::move(line));
    };
    return type_ == Type::Crescendo
               ? make(std::shared_ptr<CrescendoLine>(), StyleIds::LineStaffHairpinCrescendo)
               : make(std::shared_ptr<DiminuendoLine>(), StyleIds::LineStaffHairpinDiminuendo);
}
