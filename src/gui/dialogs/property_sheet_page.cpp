#include "gui/dialogs/property_sheet_page.h"

#include "gui/dialogs/gui_property_sheet.h"
#include "platform/base.h"

#include <cstring>

namespace {

// Where the two forms of dialog templates hold their width and height.
constexpr size_t kClassicSizeAt = 14;
constexpr size_t kExtendedSizeAt = 22;
constexpr uint16_t kExtendedMark = 0xFFFF;

} // namespace

PropertySheetPage::PropertySheetPage(const ResId& dialogTemplate, GuiPropertySheet* sheet,
                                     const String& title)
    : GuiDialog(dialogTemplate, sheet), template_(dialogTemplate), sheet_(sheet), title_(title) {}

void PropertySheetPage::CreateAt(int x, int y, int width, int height) {
    Create();
    SetBounds(x, y, width, height);
}

SIZE PropertySheetPage::GetTemplateSize() const {
    const auto module = static_cast<HMODULE>(template_.Module());
    const HRSRC resource = template_.Name().IsNotEmpty()
                               ? FindResource(module, template_.Name().Chars(), RT_DIALOG)
                               : FindResource(module, template_.Number(), RT_DIALOG);
    uint16_t head[13];
    if (!resource || SizeofResource(module, resource) < sizeof head) return {};
    std::memcpy(head, LockResource(LoadResource(module, resource)), sizeof head);
    const size_t at = head[1] == kExtendedMark ? kExtendedSizeAt : kClassicSizeAt;
    return {head[at / sizeof *head], head[at / sizeof *head + 1]};
}
