#include "gui/message_box.h"

#include "core/logging/crash_handler.h"
#include "core/logging/diagnostics_options.h"
#include "core/logging/errors.h"
#include "gui/application/gui_application.h"
#include "platform/dialogs.h"

namespace {

int ShowTaskModalBox(const String& text, const String& caption) {
    return MessageBox(nullptr, text.Chars(), caption.Chars(),
                      MB_OK | MB_ICONINFORMATION | MB_TASKMODAL);
}

} // namespace

int ShowMessageBox(HWND owner, const String& text, UINT kind) {
    static const bool dumpsCalls =
        GetDiagnosticsOption(DiagnosticsGroup::WindowsOptions, u"DumpMessageBoxCalls"_s, false);
    if (dumpsCalls) WriteDiagnosticDump();
    return MessageBox(owner, text.Chars(), GuiApplication::GetMessageCaption().Chars(), kind);
}

void ShowErrorsInBoxes() {
    SetMessageBoxHook(ShowTaskModalBox);
}
