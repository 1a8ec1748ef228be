/*
 * Keeps a pen's settings in a shared record and makes the platform's pen at the first GetHandle.
 * MakeHandle picks a null, a one-pixel or a geometric pen, and GetDeviceWidth follows the same
 * split to tell the width without making one. The settings must not change once the handle exists,
 * as it is not remade.
 */
#include "graphics/gui_pen.h"

#include "platform/gdi.h"

#include <algorithm>
#include <cmath>

namespace {

int liveCount = 0;

} // namespace

struct GuiPen::Record {
    GuiColor colour = GuiColors::None;
    int width = 1;
    int style = 1;
    float scale = 1;
    bool atLeastOne = false;
    HPEN handle = nullptr; // once it is needed
    // False for the stock pen, which is not ours to delete or count.
    bool isOwned = false;

    ~Record() {
        if (!isOwned) return;
        DeleteObject(handle);
        --liveCount;
    }

    int DeviceWidth() const {
        // Width 3 at scale 2 is 1.5 and rounds to 2; width 1 at scale 4 rounds to 0, or is raised
        // to 1 with atLeastOne.
        const int rounded = static_cast<int>(std::lround(static_cast<float>(width) / scale));
        return atLeastOne ? std::max(rounded, 1) : rounded;
    }

    void MakeHandle() {
        if (colour == GuiColors::None) {
            handle = static_cast<HPEN>(GetStockObject(NULL_PEN));
            return;
        }
        const COLORREF solid = ToColorRef(colour) | kPaletteRelative;
        const LOGBRUSH brush{BS_SOLID, solid, 0};
        // The geometric width is passed as unsigned, so a negative one is raised to 0 first.
        if (style > 1 || atLeastOne)
            handle =
                ExtCreatePen(PS_GEOMETRIC | PS_JOIN_MITER | PS_ENDCAP_FLAT,
                             static_cast<DWORD>(std::max(DeviceWidth(), 0)), &brush, 0, nullptr);
        else
            handle = CreatePen(PS_SOLID, 1, solid);
        isOwned = true;
        ++liveCount;
    }
};

GuiPen::GuiPen(std::shared_ptr<Record> record) : record_(std::move(record)) {}

GuiPen::GuiPen() {
    static const auto none = std::make_shared<Record>();
    record_ = none;
}

HPEN GuiPen::GetHandle() const {
    if (!record_->handle) record_->MakeHandle();
    return record_->handle;
}

GuiColor GuiPen::GetColour() const {
    return record_->colour;
}

int GuiPen::GetWidth() const {
    return record_->width;
}

int GuiPen::GetStyle() const {
    return record_->style;
}

int GuiPen::GetDeviceWidth() const {
    const bool isHairline = record_->style <= 1 && !record_->atLeastOne;
    return isHairline ? 1 : std::max(record_->DeviceWidth(), 1);
}

int GuiPen::LiveCount() {
    return liveCount;
}

GuiPen MakePen(GuiColor colour, int width, int style, float scale, bool atLeastOne) {
    auto record = std::make_shared<GuiPen::Record>();
    record->colour = colour;
    record->width = width;
    record->style = style;
    // DeviceWidth divides by this, so it must not be 0.
    record->scale = scale == 0 ? 1 : scale;
    record->atLeastOne = atLeastOne;
    return GuiPen(std::move(record));
}

GuiPen MakePenLike(const GuiPen& pen, GuiColor colour) {
    const GuiPen::Record& like = *pen.record_;
    return MakePen(colour, like.width, like.style, like.scale, like.atLeastOne);
}

const GuiPen& DefaultPen() {
    // Has its own record, so it does not equal GuiPen() under ==, though both are none.
    static const GuiPen pen = MakePen(GuiColors::None);
    return pen;
}
