/*
 * A combo box for the zoom, either a percentage or a named mode such as the page width. Its text
 * is the only state: SetZoom turns a setting into text, GetZoom parses the text again, and Shows
 * compares texts. Both directions use the same table of modes, so a mode added there is listed,
 * shown and recognised. The key handlers limit typing to digits and deletion.
 */
#include "dialogs/controls/zoom_combo_box.h"

#include "core/resources/res_id.h"
#include "core/text/typed_number.h"
#include "platform/controls.h"
#include "platform/keys.h"
#include "platform/window.h"
#include "texts/main_window.h"
#include "texts/preferences.h"
#include "view/focus/zoom_levels.h"
#include "view/geometry/view_transform.h"

namespace {

struct ZoomModeText {
    ZoomSetting::Mode mode;
    int text;
};
constexpr ZoomModeText kModes[] = {
    {ZoomSetting::TextWidth, Texts::TextWidth},   {ZoomSetting::PageWidth, Texts::PageWidth},
    {ZoomSetting::WholePage, Texts::WholePage},   {ZoomSetting::TwoPages, Texts::TwoPages},
    {ZoomSetting::ActualSize, Texts::ActualSize},
};

constexpr int kFewSizes[] = {Texts::Percent25,  Texts::Percent50,  Texts::Percent100,
                             Texts::Percent200, Texts::Percent400, Texts::ActualSize};
constexpr int kFullSize = Texts::Percent100;

String AsPercentage(float factor) {
    constexpr int decimals = 1;
    return String::FromReal(factor * 100, decimals, true) + u'%';
}

String TextOf(const ZoomSetting& zoom) {
    for (const ZoomModeText& each : kModes)
        if (zoom.mode == each.mode) return ResId(each.text).GetString();
    // Any mode that the table lacks is shown by its factor.
    return AsPercentage(zoom.factor);
}

// Serves for characters and for key codes, since the virtual-key codes of the digit keys equal the
// characters 0 to 9.
bool IsDigit(int character) {
    return character >= u'0' && character <= u'9';
}

} // namespace

ZoomComboBox::ZoomComboBox(EventWindow* parent, ComboBoxCallback* callback, int id, int width,
                           int height)
    : GuiComboBox(parent, callback, id, 0, 0, width, height, false, kDropDown) {
    Fill(Sizes::All);
}

ZoomComboBox::ZoomComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id, Sizes sizes)
    : GuiComboBox(dialog, callback, id) {
    Fill(sizes);
}

void ZoomComboBox::Fill(Sizes sizes) {
    if (sizes == Sizes::Few) {
        for (const int text : kFewSizes)
            AddString(ResId(text).GetString());
        // The short list starts with a size in its field; the full one leaves the field to
        // SetZoom.
        SetText(ResId(kFullSize).GetString());
        return;
    }
    for (const float factor : kZoomLevels)
        AddString(AsPercentage(factor));
    for (const ZoomModeText& each : kModes)
        AddString(ResId(each.text).GetString());
}

ZoomSetting ZoomComboBox::GetZoom() const {
    const String text = GetText();
    ZoomSetting zoom;
    // The names come from the resources, so they are compared with the same resource texts that
    // Fill put into the list.
    for (const ZoomModeText& each : kModes)
        if (text == ResId(each.text).GetString()) zoom.mode = each.mode;
    const int sign = text.FindFirst(u'%');
    // A typed number has no percent sign, so the sign is cut off only where there is one: "150%"
    // and "150" both give 1.5.
    const float percentage = static_cast<float>(TypedNumber(sign > 0 ? text.First(sign) : text));
    // Text without a number above zero, such as an empty field, leaves the factors as ZoomSetting
    // starts them.
    if (percentage > 0) zoom.requested = zoom.factor = percentage / 100;
    return zoom;
}

void ZoomComboBox::SetZoom(const ZoomSetting& zoom) {
    // Nothing is selected again when the text is right already.
    if (!Shows(zoom)) SelectString(TextOf(zoom));
}

bool ZoomComboBox::Shows(const ZoomSetting& zoom) const {
    // Factors that round to the same decimal count as equal: 0.3333 and 0.3334 are both shown as
    // 33.3.
    return GetText() == TextOf(zoom);
}

bool ZoomComboBox::IsDroppedDown() const {
    return SendMessage(handle_, CB_GETDROPPEDSTATE, 0, 0) != 0;
}

bool ZoomComboBox::OnKeyDown(KeyCode key, int) {
    const int code = key.GetKey();
    // While the list is open every key is taken, so that arrows and Enter reach it.
    return IsDroppedDown() || IsDigit(code) || code == VK_BACK || code == VK_DELETE ||
           code == VK_CLEAR;
}

bool ZoomComboBox::OnKeyUp(KeyCode key) {
    return IsDigit(key.GetKey());
}

bool ZoomComboBox::OnChar(WChar character) {
    return IsDigit(character) || character == u'\b';
}

// What is typed after a click takes the place of the old size. The click still has to set the
// caret.
bool ZoomComboBox::OnParentCommand(int code) {
    // For an edit selection, start 0 and end -1 mean the whole text.
    constexpr LPARAM all = MAKELPARAM(0, -1);
    if (code == CBN_SETFOCUS) PostMessage(handle_, CB_SETEDITSEL, 0, all);
    return GuiComboBox::OnParentCommand(code);
}
