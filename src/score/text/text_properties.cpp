/*
 * Translates between a styled text and the values of the properties window. Reading asks the text
 * for the value that is uniform for the given part; writing applies one value to the whole text
 * through setters that take the edit context. The style goes by name and needs a search through
 * the score's house style, where the other properties map directly to one call.
 */
#include "score/text/text_properties.h"

#include "score/edit_context.h"
#include "score/housestyle/house_style.h"
#include "score/items/user_property.h"
#include "score/music.h"
#include "score/staves/stave_base.h"
#include "score/text/styled_string.h"

ItemCreateSpec GetTextProperty(const StyledString& text, int id, const PartSelection& part) {
    const TextStyle* const style = text.GetTextStyle();
    switch (id) {
    case UserProperty::TextStyleName:
        return ItemCreateSpec::FromText(id, style ? style->GetName() : String());
    case UserProperty::TextSize:
        return ItemCreateSpec::FromInteger(id, text.GetUniformSize(part));
    case UserProperty::TextFont:
        return ItemCreateSpec::FromText(id, text.GetUniformFont(part));
    case UserProperty::TextBold:
        return ItemCreateSpec::FromSwitches(id, text.GetUniformBold(part));
    case UserProperty::TextItalic:
        return ItemCreateSpec::FromSwitches(id, text.GetUniformItalic(part));
    case UserProperty::TextUnderline:
        return ItemCreateSpec::FromSwitches(id, text.GetUniformUnderline(part));
    default:
        // An id that isn't a text property gives an empty spec, so callers can try other sources.
        return {};
    }
}

// Another style of the same kind, by the name that users see.
static void SetStyleByName(StyledString& text, const String& name, const BarEditContext& context) {
    const TextStyle* const current = text.GetTextStyle();
    // The house style is reached through the stave, and the current style decides which others
    // fit; without either, the text stays as it is.
    if (!context.stave || !current) return;
    Music& music = context.stave->GetMusic();
    for (const auto& style : music.GetHouseStyle().TextStyles()) {
        // Leaving out the current style means that choosing its name again records nothing, unless
        // another interchangeable style bears the same name. The first match wins.
        const bool fits = style.get() != current && style->GetName() == name &&
                          style->IsInterchangeable(*current);
        if (!fits) continue;
        text.SetTextStyleUndoable(style.get(), context);
        return music.NotifySelectionChanged();
    }
}

void SetTextProperty(StyledString& text, const ItemCreateSpec& value,
                     const BarEditContext& context) {
    // Just 1 switches on; 0 and other values switch off. For size and font this goes unused.
    const bool isOn = value.AsInt() == 1;
    switch (value.Id()) {
    case UserProperty::TextStyleName:
        return SetStyleByName(text, value.AsText(), context);
    case UserProperty::TextSize:
        return text.SetSizeAll(static_cast<float>(value.AsInt()), context);
    case UserProperty::TextFont:
        return text.SetFontAll(value.AsText(), context);
    case UserProperty::TextBold:
        return text.SetBoldAll(isOn, context);
    case UserProperty::TextItalic:
        return text.SetItalicAll(isOn, context);
    case UserProperty::TextUnderline:
        return text.SetUnderlineAll(isOn, context);
    default:
        return;
    }
}
