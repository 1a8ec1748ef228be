/*
 * Works out the area to keep in view while a text is edited: the selection's rectangle, widened
 * when there are no words yet and stretched over the stave when that is near. The item is only
 * pointed to, so it must still exist when GetFocusRect runs.
 */
#include "view/focus/text_edit_focus_policy.h"

#include "document/score_layout_view.h"
#include "score/housestyle/text_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/text/text_item.h"
#include "view/geometry/score_geometry.h"

#include <cstdlib>

namespace {

constexpr int32_t kEmptyTextWidth = 320;
constexpr int32_t kNearStave = 320; // a text that far away belongs to it

// An empty text has room to be written.
void GiveWidth(ScoreRect& area, const TextStyle* style) {
    // The side or middle that the alignment fixes stays put. An empty centred text at x = 1000
    // gets 840 to 1160, a left-aligned one 1000 to 1320.
    const TextStyle::Align align = style ? style->GetAlignment() : TextStyle::Align::Left;
    if (align == TextStyle::Align::Right) area.left = area.right - kEmptyTextWidth;
    if (align == TextStyle::Align::Centre) area.left -= kEmptyTextWidth / 2;
    area.right = area.left + kEmptyTextWidth;
}

const StyledString* GetWords(const Item& item) {
    if (const auto* const lyric = As<LyricItem>(item)) return &lyric->GetStyledString();
    const auto* const text = As<Text>(item);
    return text ? &text->GetStyledString() : nullptr;
}

} // namespace

ScoreRect TextEditFocusPolicy::GetFocusRect(const ScoreLayoutView& view) const {
    if (!item_) return {};
    const ScoreGeometry& geometry = view.GetGeometry();
    ScoreRect area = geometry.GetSelectionRect(ScoreGeometry::SelectionEnd);
    const StyledString* const words = GetWords(*item_);
    if (!words || words->GetPlainText(view.GetPart()).IsEmpty())
        GiveWidth(area, words ? words->GetTextStyle() : nullptr);
    if (stave_ < 0) return area;
    const ScoreRect stave = geometry.GetStaveRect(stave_, bar_);
    // As y grows upwards, the larger top and the smaller bottom join the two heights; the width
    // stays that of the text. Centres 300 apart are joined, 320 apart are not.
    if (std::abs(area.CentreY() - stave.CentreY()) < kNearStave) {
        area.top = std::max(area.top, stave.top);
        area.bottom = std::min(area.bottom, stave.bottom);
    }
    return area;
}
