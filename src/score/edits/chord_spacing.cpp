#include "score/edits/chord_spacing.h"

#include "score/bars/bar.h"
#include "score/bars/spacing.h"
#include "score/chords/guitar_frame.h"
#include "score/engraving/sign_kind.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

constexpr int kGap = 28; // between two symbols, in 1/32 spaces

struct Extent {
    int position;
    int left; // how far it reaches from its position
    int right;
};

// Symbols stand above diagrams, or below, and numerals below figures: each kind has a row of its
// own.
std::map<std::pair<int, SignKind>, std::vector<Extent>>
CollectRows(const Bar& bar, const Music& music, const PartSelection& part) {
    std::map<std::pair<int, SignKind>, std::vector<Extent>> rows;
    for (const Item* item : bar.Items()) {
        if (!item->NamesChord() || item->IsHiddenIn(part)) continue;
        const int type = item->TypeId();
        const int dx = item->GetDx(part);
        if (const auto* frame = As<GuitarFrame>(item)) {
            const GuitarFrame::Reach reach = frame->GetReach(music, part);
            rows[{type, SignKind::Chords}].push_back(
                {item->Position(), reach.left - dx, reach.right + dx});
        } else if (type == TypeCode::Text) {
            const StyledString& text = static_cast<const Text&>(*item).GetStyledString();
            rows[{type, GetSignKind(*text.GetTextStyle())}].push_back(
                {item->Position(), -dx, text.Measure(part).width + dx});
        }
    }
    return rows;
}

// Symbols can stand between the columns, at beats without a note: they get their share of the room
// there.
void MakeRoom(SpacingList& list, int from, int to, int width) {
    if (from >= to || width <= 0) return;
    int first = 0;
    int last = list.Count() - 1;
    for (int i = 0; i < list.Count(); ++i) {
        if (list[i].GetPosition() <= from) first = i;
        if (list[i].GetPosition() >= to) {
            last = i;
            break;
        }
    }
    const int start = std::max<int>(list[first].GetPosition(), 0);
    const int end = std::min<int>(list[last].GetPosition(), list.GetBarLength());
    if (start >= end) return;
    const int room = width * (end - start) / (to - from);
    list.DistributeWidth(start, end, room, room, 0, SpaceKind::Auto); // justifying leaves it
}

} // namespace

void MakeRoomForChords(SpacingList& list, const std::vector<const Bar*>& bars, const Music& music,
                       const PartSelection& part) {
    const int startGap = music.GetHouseStyle().Spacing().GetDefaultStartOfBarGap(part);
    for (const Bar* bar : bars) {
        for (const auto& [kind, symbols] : CollectRows(*bar, music, part)) {
            for (size_t i = 1; i < symbols.size(); ++i)
                MakeRoom(list, symbols[i - 1].position, symbols[i].position,
                         symbols[i - 1].right + symbols[i].left + kGap);
            // The next bar has none before its first note, but a diagram stands over the middle of
            // that: it reaches back as far as this one.
            const Extent& last = symbols.back();
            const int reachesBack = kind.first == TypeCode::GuitarFrame ? last.left : 0;
            MakeRoom(list, last.position, list.GetBarLength(),
                     last.right + kGap + reachesBack - startGap);
        }
    }
}
