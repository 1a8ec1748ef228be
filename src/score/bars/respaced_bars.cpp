#include "score/bars/respaced_bars.h"

#include "score/bar.h"
#include "score/changed_bars.h"
#include "score/item.h"
#include "score/stave_base.h"

#include <algorithm>

void RespaceAfterSign(const Bar& changed, int type, ChangedBars& changes) {
    changes.AddRespacedBar(changed.GetIndex());
    bool holdsSign = true; // of the bar before: at its end, it takes room behind the barline
    for (int i = changed.GetIndex() + 1; const Bar* const bar = changed.GetStave().GetBarAt(i);
         ++i) {
        const ItemList& items = bar->Items();
        if (holdsSign || std::any_of(items.begin(), items.end(),
                                     [](const Item* item) { return item->IsMainRhythm(); }))
            changes.AddRespacedBar(i);
        if (holdsSign && i > changed.GetIndex() + 1) return;
        holdsSign = bar->FindItem(type, kBarStart, kBarEnd) != nullptr;
    }
}
