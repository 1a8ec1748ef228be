#pragma once

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

// Calls `each` with every item of the score, those of the whole system first. Bars keep their items
// meanwhile.
template <typename Each>
void ForEachItem(const Music& music, Each each) {
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i)
        for (const auto& bar : music.GetStave(i).Bars())
            for (Item* const item : bar->Items())
                each(*item);
}
