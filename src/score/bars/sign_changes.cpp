#include "score/bars/sign_changes.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/items/as.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/staves/stave_base.h"

#include <algorithm>

// Texts, lines, symbols and whatever else stands above or below a stave; and second voices, whose
// stems turn away from the first.
static bool CanNeedHeight(Item& item) {
    constexpr uint8_t firstVoice = 1;
    if (item.IsMainRhythm()) return item.Voices() != firstVoice;
    return item.IsText() || item.IsLine() || item.NamesChord() || item.GetYPositions() ||
           item.TypeId() == TypeCode::SymbolItem;
}

void NoteSignChange(const Bar& bar, Item& item, ChangedBars& changes) {
    if (!CanNeedHeight(item)) return;
    const StaveBase& stave = bar.GetStave();
    changes.AddSign(stave, bar.GetIndex());
    const auto* const line = As<Line>(item);
    if (!line) return;
    const Music& music = stave.GetMusic();
    const int32_t end = bar.GetStartPosition() + line->Position() + line->GetDuration();
    changes.AddSign(stave, std::min(music.PositionToBar(end).bar, music.GetNumBars()));
}
