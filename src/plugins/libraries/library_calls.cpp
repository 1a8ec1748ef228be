// What libraries can call. They find these by their names in the running program.

#include "plugins/libraries/library_calls.h"

#include "core/application_hook.h"
#include "core/files/disk_file.h"
#include "core/logging/errors.h"
#include "gui/application/gui_application.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/toolbar/gui_toolbar.h"
#include "plugins/libraries/dll_plugin.h"

// C linkage leaves each name unmangled, so that a lookup by the plain name finds it. Default
// visibility exports it even where the build hides symbols, and "used" makes the compiler emit it
// although nothing here refers to it.
#define LIBRARY_CALL extern "C" __attribute__((visibility("default"), used))

namespace {

constexpr int kShortWork = 100; // percent of the whole in its first stage

// Null, after a message, for what is no plug-in.
DllPlugin* FindPlugin(const void* handle) {
    // The entries that take a handle check it here first, so an unknown one ends in a message and
    // is not dereferenced.
    DllPlugin* const plugin = DllPlugin::Find(handle);
    if (!plugin) ShowMessage(u"Invalid plugin handle passed to Vellomar!");
    return plugin;
}

// Lets a library pass null for a title or a message: it counts as an empty text.
String TextOf(const char* text) {
    return text ? String::FromUtf8(text) : String();
}

LibraryInt OpenScoreFile(const char* path, bool isTemporary) {
    PluginListOwner* const program = DllPlugin::GetProgram();
    // The chain ends as 1 or 0. Without a program or a path the answer is 0 and no file is tried.
    return program && path && program->OpenScoreFile(DiskFile(TextOf(path)), isTemporary);
}

} // namespace

// Empty because the reference alone does the work: a linker takes an object file out of a static
// library when something needs a symbol in it, and the other calls come along.
void KeepLibraryCalls() {}

LIBRARY_CALL void VLM_DESTROYED() {
    if (DllPlugin::GetProgram()) DllPlugin::GetProgram()->PluginWindowDestroyed();
}

LIBRARY_CALL void VLM_SETACCELERATOR(void* handle, void* window, void* table) {
    if (DllPlugin* const plugin = FindPlugin(handle))
        plugin->SetAccelerator(static_cast<HWND>(window), static_cast<HACCEL>(table));
}

LIBRARY_CALL void VLM_REMOVEACCELERATOR() {
    // No handle comes with this call, so the nulls go straight to the application, whichever
    // plug-in set the table.
    if (GetApplication()) GetApplication()->SetAccelerator(nullptr, nullptr);
}

LIBRARY_CALL void VLM_ENABLETOOLBARBUTTON(int commandId, int state) {
    GuiToolbar* const toolbar =
        DllPlugin::GetProgram() ? DllPlugin::GetProgram()->GetPluginToolbar() : nullptr;
    // Exactly 1 enables the button; 0, 2 or -1 disable it.
    if (toolbar) toolbar->EnableItem(commandId, state == 1);
}

LIBRARY_CALL LibraryInt VLM_GETTOOLBARHEIGHT() {
    const GuiToolbar* const toolbar =
        DllPlugin::GetProgram() ? DllPlugin::GetProgram()->GetPluginToolbar() : nullptr;
    // A hidden toolbar counts as 0, like a missing one.
    return toolbar && toolbar->IsVisible() ? toolbar->GetHeight() : 0;
}

LIBRARY_CALL LibraryInt VLM_CHOOSETRANSPOSINGINSTRUMENTS(void* records, int count) {
    PluginListOwner* const program = DllPlugin::GetProgram();
    // The records are the library's own array, cast and not copied, so each has to be laid out as
    // the 268 bytes of ScannedInstrumentRecord.
    return program && records && count > 0 &&
           program->ChooseTransposingInstruments(static_cast<ScannedInstrumentRecord*>(records),
                                                 count);
}

LIBRARY_CALL void VLM_SHOWMENU(void* handle, int menu) {
    if (DllPlugin* const plugin = FindPlugin(handle)) plugin->ShowMenu(menu);
}

LIBRARY_CALL LibraryInt VLM_SHOWPOPUPMENU(void* handle, void* menu, int alignment, int flags, int x,
                                          int y) {
    DllPlugin* const plugin = FindPlugin(handle);
    return plugin ? plugin->ShowPopupMenu(static_cast<HMENU>(menu), alignment, flags, x, y) : 0;
}

LIBRARY_CALL void VLM_STATUSBARTEXT(const char* text) {
    // Null leaves the status bar as it is, while an empty text is passed on.
    if (DllPlugin::GetProgram() && text) DllPlugin::GetProgram()->SetStatusText(TextOf(text));
}

LIBRARY_CALL void VLM_RESULTSDIALOGMESSAGE(const char* score, const char* stave, int kind, int bar,
                                           int beat, const char* message) {
    if (DllPlugin::GetProgram())
        DllPlugin::GetProgram()->AddResultsMessage(TextOf(score), TextOf(stave), kind, bar, beat,
                                                   TextOf(message));
}

LIBRARY_CALL LibraryInt VLM_LOADFILE(const char* path) {
    return OpenScoreFile(path, false);
}

LIBRARY_CALL LibraryInt VLM_LOADTEMPFILE(const char* path) {
    return OpenScoreFile(path, true);
}

// --- Progress ---

LIBRARY_CALL void VLM_CREATEPROGRESSDIALOG(void* handle, const char* title, int low, int high) {
    DllPlugin* const plugin = FindPlugin(handle);
    if (ProgressDialog* const dialog = plugin ? plugin->MakeProgress(TextOf(title)) : nullptr)
        dialog->SetRange(low, high);
}

// The library's own work ends at that percentage, what the editor does with it follows.
LIBRARY_CALL void VLM_CREATEPROGRESSDIALOG_2(void* handle, const char* title, int low, int high,
                                             int firstStage) {
    DllPlugin* const plugin = FindPlugin(handle);
    ProgressDialog* const dialog = plugin ? plugin->MakeProgress(TextOf(title)) : nullptr;
    if (!dialog) return;
    // The second mark lies three fifths of the way from the first to 100: for 50 it is 50 + 150 /
    // 5 = 80. The division drops fractions, so 99 gives 99 twice. From 100 on there is nothing
    // left to divide, and no stages are set.
    if (firstStage < kShortWork)
        dialog->SetStages({firstStage, firstStage + (300 - 3 * firstStage) / 5});
    dialog->SetRange(low, high);
}

// Answers 0 when the user wants it to end.
LIBRARY_CALL LibraryInt VLM_UPDATEPROGRESSDIALOG(void* handle, int position, const char* message) {
    const DllPlugin* const plugin = FindPlugin(handle);
    ProgressDialog* const dialog = plugin ? plugin->GetProgress() : nullptr;
    // Without a dialog this is false too, so the library gets the same 0 as when the user wants to
    // stop.
    const bool goesOn = dialog && dialog->SetPositionAndMessage(position, TextOf(message));
    // Runs whatever the answer is, even for an unknown handle.
    if (PluginListOwner* const program = DllPlugin::GetProgram()) {
        program->UpdateResults();
        program->UpdateProgress();
    }
    return goesOn;
}

LIBRARY_CALL void VLM_DESTROYPROGRESSDIALOG(void* handle) {
    if (DllPlugin* const plugin = FindPlugin(handle)) plugin->DestroyProgress();
}
