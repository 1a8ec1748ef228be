/*
 * Makes a tuplet from the ratio and length that the node was built with, then corrects its length
 * and its looks where they differ from the usual.
 */
#include "exchange/musicxml/nodes/tuplet_node.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/signatures/tuplet.h"

std::shared_ptr<Item> TupletNode::CreateItem(ItemTarget& target) const {
    const HouseStyle& styles = target.music.GetHouseStyle();
    auto tuplet =
        std::make_shared<Tuplet>(position, GetVoices(), ratio_.actual, ratio_.normal, ratio_.unit,
                                 styles.LineStyles().Find(StyleIds::LineStaffTuplet),
                                 styles.TextStyles().Find(StyleIds::TextStaffTuplets));
    // A triplet of quavers inside another triplet takes two thirds of a crotchet, not a whole one.
    if (tuplet->GetLength() != length_) tuplet->StoreLength(length_);
    // Number and bracket go, but the tuplet itself stays, for it tells the time of its notes.
    if (!isShown_) {
        const BarEditContext unrecorded(EditContext(), target.bar);
        tuplet->SetNumberFormat(Tuplet::NumberFormat::None, unrecorded);
        tuplet->SetBracketMode(Tuplet::BracketMode::None, unrecorded);
    }
    return tuplet;
}
