#include "plugins/editor/script_dialog.h"

#include "core/resources/resource_number.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_parse_exception.h"
#include "interpreter/sk_runtime_exception.h"
#include "interpreter/sk_rvalue_array.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "plugins/plugin_list_owner.h"
#include "plugins/plugin_run.h"

namespace {

constexpr int kLine = 100;

} // namespace

ScriptDialog::ScriptDialog(PluginListOwner& owner, GuiWindow* parent)
    : ModelessDialog(ResId(1010_dialog), parent), owner_(owner) {}

bool ScriptDialog::OnCommand(int id, int, HWND) {
    if (id == IDCANCEL) {
        Hide();
        return true;
    }
    if (id != IDOK) return false;
    const String line = GetControlText(kLine);
    if (line.IsNotEmpty()) RunLine(line);
    if (IsVisible()) ::SetFocus(GetControl(kLine)); // a score may have come to the front
    return true;
}

// As if it stood in a method of the program's own object.
void ScriptDialog::RunLine(const String& line) {
    skInterpreter& interpreter = *skInterpreter::GetCurrent();
    skRValue program, result;
    interpreter.GetGlobal(u"Vellomar", program);
    try {
        const PluginRun run(owner_, line);
        interpreter.RunMethod(String(), program.GetObject(), line, skRValueArray(), result);
    } catch (const skParseException& errors) {
        ShowMessage(errors.Describe());
    } catch (const skRuntimeException& error) {
        ShowMessage(error.Describe());
    }
}
