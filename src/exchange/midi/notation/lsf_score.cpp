/*
 * Collects items and spans in a bar and puts an attribute beside those that the score hides.
 */
#include "exchange/midi/notation/lsf_score.h"

#include "score/items/item.h"

#include <algorithm>

static LSFItem MakeHiddenMark(const LSFItem& item) {
    constexpr int kHidden = 2;
    LSFItem mark(LSFItem::Attribute, item.position, item.voice, {kHidden, 0, 0});
    // Sharing rank and sub-order keeps the mark with its sign when the timeline sorts.
    mark.rank = item.rank;
    mark.subOrder = item.subOrder;
    return mark;
}

void LSFBar::Add(LSFItem item, const Item* source) {
    items.push_back(std::move(item));
    if (source && source->IsHiddenInScore()) items.push_back(MakeHiddenMark(items.back()));
}

void LSFBar::Add(LSFSpan span, const Item& source) {
    // The mark copies the start, so it has to be made before the span is moved away.
    if (source.IsHiddenInScore()) items.push_back(MakeHiddenMark(span.start));
    spans.push_back(std::move(span));
}

int LSFScore::CountExportedStaves() const {
    return static_cast<int>(std::ranges::count(staves, true, &LSFStave::isExported));
}
