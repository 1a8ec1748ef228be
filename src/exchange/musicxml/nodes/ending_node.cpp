/*
 * Makes repeat-time lines from the endings at barlines. The start carries the passes and becomes
 * the line; the stop only tells whether the bracket closes. PlaceIn must give the position, and
 * MatchEnd the kind of end, before CreateItem is called. Its style is one whose caption names just
 * these passes, added to the house style if need be.
 */
#include "exchange/musicxml/nodes/ending_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/style_edits.h"
#include "score/lines/repeat_time_line.h"
#include "score/music.h"

#include <algorithm>

EndingNode::EndingNode(const XMLNode& element, BarlineNode::Location location)
    : numbers_(element.GetAttribute(u"number")), passes_(ParseEndingNumbers(numbers_)),
      location_(location) {
    const String type = element.GetAttribute(u"type");
    // Whatever is neither start nor stop counts as Discontinue, which leaves the bracket open.
    type_ = type == u"start" ? Type::Start : type == u"stop" ? Type::Stop : Type::Discontinue;
    voice = 1;
}

void EndingNode::PlaceIn(int barLength) {
    using Location = BarlineNode::Location;
    const int place = location_ == Location::Left     ? 0
                      : location_ == Location::Middle ? barLength / 2
                                                      : barLength;
    position = static_cast<int16_t>(place);
}

// The end must be an EndingNode, as the cast is not checked. Without a call, the bracket stays
// closed.
void EndingNode::MatchEnd(const LineItemNode& end) {
    isClosed_ = static_cast<const EndingNode&>(end).type_ == Type::Stop;
}

// Only the nearest style: passes 1 and 3 give that of the first time, and ChooseStyle then checks
// the caption.
const StyleId& EndingNode::GetUsualStyle() const {
    const auto has = [&](int pass) { return std::ranges::find(passes_, pass) != passes_.end(); };
    if (has(1)) return has(2) ? StyleIds::LineSystemRepeat1stN2nd : StyleIds::LineSystemRepeat1st;
    if (has(2))
        return isClosed_ ? StyleIds::LineSystemRepeat2ndClosed : StyleIds::LineSystemRepeat2nd;
    if (has(3)) return StyleIds::LineSystemRepeat3rd;
    return isClosed_ ? StyleIds::LineSystemRepeatClosed : StyleIds::LineSystemRepeatOpen;
}

// "1.-3.", "1.3."
String EndingNode::WritePasses() const {
    constexpr size_t shortestRange = 3;
    // Needs at least one pass; ChooseStyle returns early when there is none.
    const int first = passes_.front();
    if (first == 0) return numbers_ + u"."; // the last digit of a tenth one
    // Passes 1, 2, 3 span 3 - 1 + 1 = 3, which is their count, so they make "1.-3.". Passes 1, 2,
    // 4 span 4 and are written singly. Only the ends and the count are compared, so this relies on
    // rising passes without repeats.
    const bool isRange = passes_.size() >= shortestRange &&
                         passes_.back() - first + 1 == static_cast<int>(passes_.size());
    if (isRange) return String(first) + u".-" + String(passes_.back()) + u".";
    String text;
    for (const int pass : passes_)
        text += String(pass) + u".";
    return text;
}

// The bracket names these passes and no others. Where the score has none that does, it gets one.
LineStyle* EndingNode::ChooseStyle(HouseStyle& house) const {
    StyleTable<LineStyle>& styles = house.LineStyles();
    const auto says = [&](const LineStyle& style) {
        return ParseEndingNumbers(style.GetCaption().GetPlainText(PartSelection())) == passes_;
    };
    LineStyle* const usual = styles.Find(GetUsualStyle());
    if (!usual || passes_.empty() || says(*usual)) return usual;
    // A style made for an earlier ending can serve again here, so that like endings share one.
    for (const auto& style : styles)
        if (style->Category == LineCategory::RepeatTimeLine &&
            (style->EndCapNotchDy != 0) == isClosed_ && says(*style))
            return style.get();
    const LineStyle* const model = styles.Find(isClosed_ ? StyleIds::LineSystemRepeat2ndClosed
                                                         : StyleIds::LineSystemRepeat2nd);
    if (!model) return usual;
    // A copy, so that lines already using the model keep their caption.
    auto style = std::make_unique<LineStyle>(*model);
    StyledString caption = model->GetCaption();
    caption.SetText(WritePasses());
    style->SetCaption(caption);
    style->SetName(WritePasses());
    style->SetCompulsory(false);
    styles.MakeNameUnique(*style);
    return AddStyle(styles, std::move(style), NewStyleId::Derive, EditContext());
}

uint8_t EndingNode::GetPasses() const {
    constexpr int most = 8;
    uint8_t passes = 0;
    // Passes 1 and 3 give binary 101, or 5. Only 8 bits are there, so passes outside 1 to 8 are
    // left out.
    for (const int pass : passes_)
        if (pass >= 1 && pass <= most) passes = static_cast<uint8_t>(passes | 1 << (pass - 1));
    return passes;
}

// One that never ends lasts to the end of its bar.
std::shared_ptr<Item> EndingNode::CreateItem(ItemTarget& target) const {
    if (!IsStart()) return nullptr;
    const int length = isEnded ? lineLength : target.barLength - position;
    // The style is chosen only for a line with some length, so that one without leaves no new
    // style behind.
    LineStyle* const style = length > 0 ? ChooseStyle(target.music.GetHouseStyle()) : nullptr;
    if (!style) return nullptr;
    auto line = std::make_shared<RepeatTimeLine>(position == 0 ? kBarStart : position, length - 1,
                                                 style, int16_t{0}, SystemLine::kImportedHeight,
                                                 int16_t{0}, SystemLine::kImportedHeight);
    // With no bit set, the line keeps the play times it was made with.
    if (GetPasses() != 0)
        line->SetPlayTimes(GetPasses(), BarEditContext(EditContext(), target.bar));
    return line;
}
