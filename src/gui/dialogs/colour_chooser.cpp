#include "gui/dialogs/colour_chooser.h"

#include "gui/gui_window.h"
#include "platform/dialogs.h"

#include <array>

namespace {

std::array<COLORREF, 16> mixedColours{};

} // namespace

ColourChooser::ColourChooser(const GuiWindow& owner, GuiColor colour)
    : owner_(owner), colour_(FromColorRef(ToColorRef(colour))) {}

bool ColourChooser::Run() {
    std::array<COLORREF, 16> mixed = mixedColours;
    CHOOSECOLOR request{};
    request.lStructSize = sizeof request;
    request.hwndOwner = owner_.GetHandle();
    request.rgbResult = ToColorRef(colour_);
    request.lpCustColors = mixed.data();
    request.Flags = CC_RGBINIT | CC_FULLOPEN | CC_ANYCOLOR;
    if (!ChooseColorA(&request)) return false;
    mixedColours = mixed;
    colour_ = FromColorRef(request.rgbResult);
    return true;
}
