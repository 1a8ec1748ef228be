/*
 * Reads a time signature, brings it into range and makes its item. The order in Read matters: the
 * groups and the limit of the top number depend on the bottom one, and the signs for common and
 * cut time are considered last, when the bar length is known.
 */
#include "exchange/musicxml/nodes/time_node.h"

#include "exchange/musicxml/nodes/xml_node.h"

#include <algorithm>
#include <bit>

namespace {

constexpr int kShortestUnit = 64;

} // namespace

std::unique_ptr<TimeNode> TimeNode::Read(const XMLNode& element) {
    if (!element.Has(u"beats") && !element.Has(u"beat-type")) return nullptr;
    std::unique_ptr<TimeNode> time(new TimeNode());
    time->isHidden_ = element.GetAttribute(u"print-object") == u"no";
    const int bottom = element.GetIntOf(u"beat-type", time->bottom_);
    // First held to 1 to 64, then lowered to a power of two: 6 becomes 4, and 100 becomes 64.
    time->bottom_ = static_cast<int>(
        std::bit_floor(static_cast<unsigned>(std::clamp(bottom, 1, kShortestUnit))));
    time->topText_ = element.GetTextOf(u"beats").Trimmed();
    if (time->topText_.IsNotEmpty())
        time->top_ = BeamGroups::OfNumerator(time->topText_, time->bottom_).Top();
    const int top = std::clamp(time->top_, 1, TimeSignature::MaxNumerator(time->bottom_));
    // The text is replaced only if it is empty or its number was out of range, so "3+2" keeps its
    // groups.
    if (top != time->top_ || time->topText_.IsEmpty()) time->topText_ = String(top);
    time->top_ = top;
    // Signs are for bars of a semibreve: one on 3/4 is ignored.
    if (time->GetBarLength() != kWholeNote) return time;
    const String symbol = element.GetAttribute(u"symbol");
    if (symbol == u"common") time->ShowAs(TimeSignature::CommonTime, 4);
    if (symbol == u"cut") time->ShowAs(TimeSignature::CutTime, 2);
    return time;
}

// Each sign stands for one time alone.
void TimeNode::ShowAs(TimeSignature::Symbol symbol, int beats) {
    symbol_ = symbol;
    // The numbers follow the sign, so 8/8 marked as common becomes 4/4. topText_ keeps the old
    // numerator, which is why GetGroups passes it by when there is a sign.
    top_ = bottom_ = beats;
}

BeamGroups TimeNode::GetGroups() const {
    return symbol_ == TimeSignature::Numbers ? BeamGroups::OfNumerator(topText_, bottom_)
                                             : BeamGroups(top_, bottom_);
}

std::shared_ptr<Item> TimeNode::CreateItem(ItemTarget& target) const {
    const auto time =
        symbol_ != TimeSignature::Numbers
            ? std::make_shared<TimeSignature>(top_, bottom_, symbol_)
            : std::make_shared<TimeSignature>(
                  GetGroups(), TimeSignature::MakeStackedText(topText_, String(bottom_)));
    // Hidden rather than left out, so that the metre still holds.
    if (isHidden_) time->SetHiddenEverywhere(true, BarEditContext(EditContext(), target.bar));
    return time;
}
