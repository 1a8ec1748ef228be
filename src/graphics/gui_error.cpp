/*
 * Passes platform errors to a single process-wide handler, which is held by bare pointer and not
 * owned, so it must be replaced or unset before it is destroyed.
 */
#include "graphics/gui_error.h"

#include "core/logging/errors.h"

namespace {

GuiErrorHandler* currentHandler = nullptr;

} // namespace

int GuiErrorLogger::Handle(int number, const char* message, SourcePosition where) {
    LogError(String(u"Gui Error: Num = ") + String(number) + u", Message: " + String(message),
             where);
    return 0;
}

void SetGuiErrorHandler(GuiErrorHandler* handler) {
    currentHandler = handler;
}

int ReportGuiError(int number, const char* message, SourcePosition where) {
    return currentHandler ? currentHandler->Handle(number, message, where) : 0;
}
