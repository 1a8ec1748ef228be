/*
 * An edit control set up for program text: a fixed-width font, narrow tab stops, and the Tab key
 * kept for the field.
 */
#include "plugins/editor/code_field.h"

#include "graphics/gui_font.h"
#include "platform/messages.h"

namespace {

constexpr int kTabWidth = 4; // characters

const GuiFont& CodeFont() {
    // Made at first use and shared by all fields.
    static const GuiFont font(FontSpec{.faceName = u"Courier New"_s, .size = 11});
    return font;
}

} // namespace

CodeField::CodeField(EventWindow* dialog, int id)
    : EditControl(dialog, nullptr, id, TextInput::Yes) {
    SetFont(CodeFont());
    SetTabStops(kTabWidth);
    Subclass();
}

String CodeField::GetLines() const {
    // Windows edit controls separate lines with CR LF.
    return GetText().RemoveChar(u'\r');
}

LRESULT CodeField::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT answer = EditControl::HandleControlMessage(message, wParam, lParam);
    // Without this flag a dialog uses Tab to move the focus.
    return message == WM_GETDLGCODE ? answer | DLGC_WANTTAB : answer;
}
