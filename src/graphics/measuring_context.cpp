#include "graphics/measuring_context.h"

#include "platform/gdi.h"

namespace {

// One for the whole process: layout measures many thousands of texts.
HDC DisplayDC() {
    static const HDC display = CreateDC(u"DISPLAY", nullptr, nullptr, nullptr);
    return display;
}

} // namespace

MeasuringContext::MeasuringContext(HFONT font)
    : dc_(DisplayDC()), previous_(SelectObject(dc_, font)) {}

MeasuringContext::~MeasuringContext() {
    SelectObject(dc_, previous_);
}
