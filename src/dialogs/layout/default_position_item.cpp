#include "dialogs/layout/default_position_item.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/style_edits.h"
#include "score/music.h"
#include "score/options/music_options.h"

int TextStylePositionItem::GetTypeCode() const {
    return copy_.IsStaffText() ? TypeCode::Text : TypeCode::SystemTextItem;
}

void TextStylePositionItem::Apply(Music& music, const EditContext& edit) const {
    StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    TextStyle* const style = styles.Find(copy_.GetId());
    const bool isChanged = style && (!(style->GetDefaultPosition() == copy_.GetDefaultPosition()) ||
                                     style->GetSnapType() != copy_.GetSnapType() ||
                                     style->GetFlags() != copy_.GetFlags());
    if (isChanged) ChangeStyle(styles, *style, copy_, edit);
}

void LineStylePositionItem::Apply(Music& music, const EditContext& edit) const {
    StyleTable<LineStyle>& styles = music.GetHouseStyle().LineStyles();
    LineStyle* const style = styles.Find(copy_.GetId());
    const bool isChanged = style && (!(style->TypeOptions == copy_.TypeOptions) ||
                                     style->DefaultRhsDx != copy_.DefaultRhsDx);
    if (isChanged) ChangeStyle(styles, *style, copy_, edit);
}

void EditablePositionItem::Apply(Music& music, const EditContext& edit) const {
    music.GetEngravingRules().SetDefaultPosition(typeCode_, position_, edit);
}
