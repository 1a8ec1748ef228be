/*
 * Keeps bars out of the count with hidden bar numbers that repeat the number before. An
 * UncountedBars is built before bars come or go and remembers those numbers; CountOn afterwards
 * compares them with the new count and adds hidden numbers where they no longer fit.
 */
#include "score/bars/uncounted_bars.h"

#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/songs.h"
#include "score/music.h"
#include "score/staves/system_stave.h"

static const BarNumber* FindNumber(const Music& music, int bar) {
    return static_cast<const BarNumber*>(
        music.GetSystemStave().GetBarAt(bar)->FindItem(TypeCode::BarNumber, kBarStart, kBarEnd));
}

static int GetNumberBefore(const Music& music, int bar) {
    // A first bar after bar 1 doesn't go on from the bar before it: its number before is 0.
    return bar > 1 && IsFirstBar(music, bar) ? 0 : music.GetSystemStave().GetBarNumber(bar - 1);
}

bool IsUncounted(const Music& music, int bar) {
    const BarNumber* const number = FindNumber(music, bar);
    // After a bar 4, a hidden 4 makes this bar uncounted; a hidden 7 or a visible 4 doesn't.
    return number && number->IsHiddenInScore() &&
           number->GetNumber() == GetNumberBefore(music, bar);
}

void LeaveUncounted(const Music& music, int bar, const EditContext& edit) {
    if (IsUncounted(music, bar)) return;
    AddHiddenNumber(*music.GetSystemStave().GetBarAt(bar), GetNumberBefore(music, bar), edit);
}

UncountedBars::UncountedBars(const Music& music, int fromBar) : music_(music) {
    for (int bar = std::max(fromBar, 1); bar <= music.GetNumBars(); ++bar)
        if (IsUncounted(music, bar))
            numbers_.push_back(
                music.GetSystemStave().GetBarAt(bar)->Items().Share(FindNumber(music, bar)));
}

void UncountedBars::CountOn(const EditContext& edit) const {
    // A number that has no bar any more is passed over. The index is asked for now, as it may have
    // moved.
    for (const std::shared_ptr<Item>& number : numbers_)
        if (const Bar* const bar = number->GetBar()) LeaveUncounted(music_, bar->GetIndex(), edit);
}
