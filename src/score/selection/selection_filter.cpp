#include "score/selection/selection_filter.h"

#include "score/bar.h"
#include "score/bit_mask192.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/text/text_item.h"

#include <algorithm>

namespace {

template <typename Style>
bool Contains(const std::vector<StyleId>& ids, const Style* style) {
    return style && std::find(ids.begin(), ids.end(), style->GetId()) != ids.end();
}

// Notes count from below.
int IndexOfNote(const NoteRest& chord, SelectionFilter::Notes which) {
    const int top = chord.NoteCount() - 1;
    switch (which) {
    case SelectionFilter::Notes::Top:
        return top;
    case SelectionFilter::Notes::Second:
        return top - 1;
    case SelectionFilter::Notes::Third:
        return top - 2;
    default:
        return 0;
    }
}

} // namespace

BitMask192 SelectionFilter::Choose(const Item& item) const {
    BitMask192 none;
    BitMask192 whole;
    whole.Set(0);
    const bool isOfVoices = isOfVoicesAlone ? (item.Voices() & ~voices & kAllVoices) == 0
                                            : (item.Voices() & voices) != 0;
    if (voices != kAllVoices && !(item.IsVoiced() && isOfVoices)) return none;

    const bool takesEverything =
        notes == Notes::None && textStyles.empty() && lineStyles.empty() && !hasLyrics;
    if (const auto* const chord = dynamic_cast<const NoteRest*>(&item)) {
        if (chord->IsRest()) return takesEverything ? whole : none;
        BitMask192 chosen;
        if (takesEverything)
            for (int i = 0; i < chord->NoteCount(); ++i)
                chosen.Set(NoteRestPart::Notes + i);
        const int index = notes == Notes::None ? -1 : IndexOfNote(*chord, notes);
        if (index >= 0) chosen.Set(NoteRestPart::Notes + index);
        return chosen;
    }
    if (item.TypeId() == TypeCode::LyricItem) {
        whole.Clear(0);
        whole.Set(LyricItem::kTextPart);
        return takesEverything || hasLyrics ? whole : none;
    }
    if (takesEverything) return whole;
    if (const auto* const text = dynamic_cast<const Text*>(&item))
        return Contains(textStyles, text->GetTextStyle()) ? whole : none;
    const auto* const line = dynamic_cast<const Line*>(&item);
    return line && Contains(lineStyles, line->GetLineStyle()) ? whole : none;
}

bool FilterSelection(Music& music, const SelectionFilter& filter, const EditContext& edit) {
    MusicSelectionList& selection = music.GetSelectionList();
    std::vector<Selection> chosen;
    MusicSelectionListIterator walk(edit, selection);
    while (const Selection* entry = walk.Next()) {
        if (!entry->IsBarItem() || !entry->GetBar()) continue;
        const BitMask192 mask = filter.Choose(*entry->GetItem());
        if (!mask.IsEmpty())
            chosen.emplace_back(entry->GetStave(), entry->GetBar(), entry->GetObject(), mask);
    }
    if (chosen.empty()) return false;
    selection.EnableNotification(false);
    selection.Clear(edit);
    for (const Selection& each : chosen)
        selection.AddItemWithMask(*each.GetStave(), *each.GetBar(), *each.GetObject(),
                                  each.GetMask(), edit);
    selection.EnableNotification(true);
    return true;
}
