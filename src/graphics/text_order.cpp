#include "graphics/text_order.h"

#include "platform/text_direction.h"

#include <algorithm>

namespace {

// Nobody sees it, and it has signs beside it stand as in a text from right to left.
constexpr WChar kRightToLeftMark = 0x200F;
// Stands for a letter that joins, without a shape of its own.
constexpr WChar kJoiner = 0x200D;

std::u16string_view ViewOf(const String& text) {
    return {text.Chars(), static_cast<size_t>(text.Length())};
}

} // namespace

bool StartsRightToLeft(const String& text) {
    return NeedsShaping(ViewOf(text)) && StartsRightToLeft(ViewOf(text));
}

bool AreJoined(const String& before, const String& after) {
    return AreJoined(ViewOf(before), ViewOf(after));
}

String WithJoinedEnds(const String& text, bool joinsBefore, bool joinsAfter) {
    String joined = text;
    if (joinsBefore) joined = String(kJoiner) + joined;
    if (joinsAfter) joined += kJoiner;
    return joined;
}

std::vector<PlacedRunPiece> OrderRuns(const std::vector<String>& runs) {
    if (runs.size() < 2 || std::ranges::none_of(runs, NeedsShaping, ViewOf)) return {};
    String line;
    std::vector<int> ends;
    for (const String& run : runs) {
        line += run;
        ends.push_back(line.Length());
    }
    std::vector<PlacedRunPiece> pieces;
    for (const DirectionRun& part : OrderLine(ViewOf(line), StartsRightToLeft(line), ends)) {
        const auto run = std::ranges::upper_bound(ends, part.start) - ends.begin();
        String text = line.Mid(part.start, part.length);
        if (part.isRightToLeft && !StartsRightToLeft(text)) text = String(kRightToLeftMark) + text;
        pieces.push_back({static_cast<size_t>(run), text});
    }
    return pieces;
}
