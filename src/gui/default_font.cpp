#include "gui/default_font.h"

#include "graphics/gui_font.h"
#include "platform/metrics.h"
#include "platform/window.h"

namespace {

std::unique_ptr<GuiFont>& DefaultFont() {
    static auto* const font = new std::unique_ptr<GuiFont>;
    return *font;
}

} // namespace

const GuiFont& GetDefaultGuiFont() {
    if (!DefaultFont()) {
        NONCLIENTMETRICS metrics{};
        metrics.cbSize = sizeof metrics;
        SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
        DefaultFont() = std::make_unique<GuiFont>(metrics.lfMenuFont);
    }
    return *DefaultFont();
}

void ForgetDefaultGuiFont() {
    DefaultFont().reset();
}
