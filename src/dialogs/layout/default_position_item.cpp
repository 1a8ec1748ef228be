/*
 * Writes the edited copies of default positions back to the score. Each Apply looks up the present
 * values, returns if the copy matches them, and otherwise adds the old places to the new position
 * before storing it, so that objects at an old place still count as unmoved.
 */
#include "dialogs/layout/default_position_item.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_edits.h"
#include "score/music.h"
#include "score/options/music_options.h"

int TextStylePositionItem::GetTypeCode() const {
    return copy_.IsStaffText() ? TypeCode::Text : TypeCode::SystemTextItem;
}

// Their heights depend on the stave and on the size of the font.
static void KeepPlacesOf(const TextStyle& style, const HouseStyle& house,
                         EditableTypeOptions& position) {
    // Besides the stored offsets, the heights that the old style gives on each stave type are
    // kept, both for the full score and for a part.
    position.KeepPlacesOf(style.GetDefaultPosition());
    constexpr int32_t anyPart = 0;
    for (const auto& type : house.StaveTypes())
        for (const int32_t part : {kFullScore, anyPart})
            for (const int dy : style.GetUsualHeights(PartSelection(part), type->Height()))
                position.KeepDy(dy);
}

void TextStylePositionItem::Apply(Music& music, const EditContext& edit) {
    StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    TextStyle* const style = styles.Find(copy_.GetId());
    if (!style) return;
    // Another snap type moves the text even when the offsets are equal, so it counts as a move
    // too.
    const bool isMoved = !(style->GetDefaultPosition() == copy_.GetDefaultPosition()) ||
                         style->GetSnapType() != copy_.GetSnapType();
    // Changed flags alone are stored without keeping any places.
    if (!isMoved && style->GetFlags() == copy_.GetFlags()) return;
    if (isMoved) {
        EditableTypeOptions position = copy_.GetDefaultPosition();
        KeepPlacesOf(*style, music.GetHouseStyle(), position);
        copy_.SetDefaultPosition(position);
    }
    ChangeStyle(styles, *style, copy_, edit);
}

void LineStylePositionItem::Apply(Music& music, const EditContext& edit) {
    StyleTable<LineStyle>& styles = music.GetHouseStyle().LineStyles();
    LineStyle* const style = styles.Find(copy_.GetId());
    const bool isChanged = style && (!(style->TypeOptions == copy_.TypeOptions) ||
                                     style->DefaultRhsDx != copy_.DefaultRhsDx);
    if (!isChanged) return;
    copy_.TypeOptions.KeepPlacesOf(style->TypeOptions);
    // The right end has its own default outside TypeOptions, so its old value is kept separately.
    copy_.TypeOptions.KeepDx(style->DefaultRhsDx);
    ChangeStyle(styles, *style, copy_, edit);
}

void EditablePositionItem::Apply(Music& music, const EditContext& edit) {
    MusicOptions& rules = music.GetEngravingRules();
    const EditableTypeOptions& before = rules.GetDefaultPosition(typeCode_);
    if (position_ == before) return;
    // Must come before the rules are given the new position, while the old one can still be read.
    position_.KeepPlacesOf(before);
    rules.SetDefaultPosition(typeCode_, position_, edit);
}
