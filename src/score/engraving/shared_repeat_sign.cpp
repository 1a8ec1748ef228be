/*
 * Splits a run of bars with the same repeat sign into groups of as many bars as the sign repeats,
 * and tells which group a bar is in. A run counts only signs of the same voices and the same
 * symbol.
 */
#include "score/engraving/shared_repeat_sign.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/staves/stave_base.h"

#include <algorithm>

SharedRepeatSign FindSharedRepeatSign(const Bar& bar, const BarRest& sign) {
    const StaveBase& stave = bar.GetStave();
    const auto hasSign = [&](int index) {
        return std::ranges::any_of(stave.GetBarAt(index)->Items(), [&](const Item* item) {
            const auto* rest = As<BarRest>(item);
            return rest && item->Voices() == sign.Voices() && rest->GetSymbol() == sign.GetSymbol();
        });
    };
    int first = bar.GetIndex();
    while (first > 1 && hasSign(first - 1))
        --first;
    // Groups are counted from the start of the run. If it starts at bar 5 and the sign repeats 2
    // bars, bar 8 gives 8 - 3 % 2 = 7, so bars 7 and 8 share a sign. The number of repeated bars
    // is the divisor and must not be 0.
    first = bar.GetIndex() - (bar.GetIndex() - first) % sign.GetRepeatedBars();
    int count = 1;
    // The last group of a run can have fewer bars than the sign repeats.
    while (count < sign.GetRepeatedBars() && first + count < stave.GetNumBarEntries() &&
           hasSign(first + count))
        ++count;
    return {first, count};
}

bool SharesRepeatSignWithNext(const Bar& bar) {
    for (const Item* const item : bar.Items()) {
        if (item->Position() > 0) break;
        const auto* rest = As<BarRest>(item);
        if (!rest || rest->GetRepeatedBars() < 2) continue;
        const SharedRepeatSign shared = FindSharedRepeatSign(bar, *rest);
        if (bar.GetIndex() + 1 < shared.firstBar + shared.bars) return true;
    }
    return false;
}
