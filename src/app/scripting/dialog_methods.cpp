// What scripts ask the user: questions, dialogs of their own, files and folders.

#include "app/mainwindow/vellomar_main_window.h"
#include "app/plugins/plugin_host.h"
#include "app/scripting/application_methods.h"
#include "core/resources/res_id.h"
#include "gui/dialogs/file_dialog.h"
#include "gui/dialogs/folder_chooser.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_method_table.h"
#include "interpreter/tree_node_executable.h"
#include "plugins/scripted_dialog.h"
#include "scripting/file_objects.h"
#include "scripting/script_run.h"
#include "texts/document.h"
#include "texts/scripting.h"

namespace {

using Arguments = skRValueArray;
using MethodTable = skMethodTable<VellomarMainWindow&>;

// While it waits for the user, who can also stop it there.
class RunWaits {
public:
    // Members are made before the constructor body runs, so the pause has begun when the plug-in
    // host is told of the window. It ends with the scope that holds this object.
    explicit RunWaits(VellomarMainWindow& window) { window.GetPluginHost().WindowOpens(); }

private:
    const ScriptPause pause_;
};

bool ShowText(VellomarMainWindow&, const Arguments& arguments, skRValue&) {
    skInterpreter::GetCurrent()->ShowMessage(arguments[0].ToString());
    return true;
}

bool AskYesNo(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    // Needs a name: an unnamed temporary would be destroyed at the end of this line, before the
    // question is asked.
    const RunWaits waits(window);
    result = window.AskYesNo(arguments[0].ToString());
    return true;
}

// One that a plug-in describes as data; the other argument has its variables and methods. Answers
// how it ended.
bool ShowDialog(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    const TreeNodeExecutable* const description =
        TreeNodeExecutable::From(arguments[0].GetObject());
    // An argument that is no tree node opens nothing. The call still counts as done, and the
    // result is left as it was.
    if (!description) return true;
    ScriptedDialog dialog(&window, description->GetNode(), arguments[1].GetObject());
    // Declared after the dialog and so destroyed before it: the pause covers DoModal and is over
    // when the dialog is taken down.
    const RunWaits waits(window);
    result = static_cast<int32_t>(dialog.DoModal());
    return true;
}

// --- Files and folders ---

// Title, file, folder, extension, type of the files and its name, as far as they are given.
template <FileDialog::Purpose Purpose>
bool SelectFile(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    // Scripts may leave out arguments from the end. Each missing one is replaced by the given
    // default, while an empty text that was passed is kept.
    const auto get = [&](int index, const String& otherwise) {
        return arguments.Count() > index ? arguments[index].ToString() : otherwise;
    };
    const String extension = get(3, ResId(Texts::ScoreExtension));
    // The name of the type comes first here, although scripts pass it last, after the type itself.
    // Both fall back on the same text.
    const FileDialogType type{
        get(5, ResId(Texts::ScoreFileCode)), {extension}, {get(4, ResId(Texts::ScoreFileCode))}};
    // A folder from the script replaces the one that the window's chooser holds. The initial file
    // below is looked for in the same folder.
    const DiskFolder folder =
        arguments.Count() > 2 ? DiskFolder(get(2, {})) : window.GetChooser().GetFolder();

    FileDialog dialog(&window, Purpose, get(0, u"Select File"_s), {type});
    dialog.SetInitialFolder(folder);
    const String file = get(1, {});
    if (file.IsNotEmpty()) dialog.SetInitialFile(DiskFile(folder, file));
    dialog.SetDefaultExtension(extension);
    // Purpose is a template argument, so each version of this function either makes this call at
    // every use or does not make it at all.
    if (Purpose != FileDialog::Purpose::Open) FileDialog::UseInitialFolderOnce();
    const RunWaits waits(window);
    // If the user cancels, the call succeeds without setting a result, by which a script can tell.
    // Of the files chosen only the first is passed on.
    if (dialog.Run())
        result = skRValue(std::make_unique<FileObject>(dialog.GetFiles().front().GetPathString()));
    return true;
}

bool SelectFolder(VellomarMainWindow& window, const Arguments& arguments, skRValue& result) {
    // A title is taken only when it is the sole argument. With none, or with more than one, the
    // standard text is shown.
    const String title =
        arguments.Count() == 1 ? arguments[0].ToString() : ResId(Texts::ChooseFolderForScript);
    FolderChooser chooser(window, title);
    chooser.SetPath(window.GetChooser().GetFolder().GetPathString());
    const RunWaits waits(window);
    // As with files, cancelling leaves the result unset and still answers true.
    if (chooser.Run()) result = skRValue(std::make_unique<FolderObject>(chooser.GetPath()));
    return true;
}

bool GetScoresFolder(VellomarMainWindow& window, const Arguments&, skRValue& result) {
    result =
        skRValue(std::make_unique<FolderObject>(window.GetFolders().GetScores().GetPathString()));
    return true;
}

bool GetPluginsFolder(VellomarMainWindow& window, const Arguments&, skRValue& result) {
    const DiskFolder folder = window.GetPluginHost().GetPluginsFolder();
    result = skRValue(std::make_unique<FolderObject>(folder.GetPathString()));
    return true;
}

} // namespace

bool CallDialogMethod(const String& name, VellomarMainWindow& window,
                      const skRValueArray& arguments, skRValue& result) {
    constexpr int any = MethodTable::kAnyNumber;
    // Built at the first call and kept. The numbers bound the count of arguments, so ShowText,
    // AskYesNo and ShowDialog can read theirs unchecked, while those open to any number check the
    // count themselves or ignore the arguments.
    static const MethodTable methods = {
        {u"MessageBox", {1, 1, ShowText}},
        {u"YesNoMessageBox", {1, 1, AskYesNo}},
        {u"ShowDialog", {2, 2, ShowDialog}},
        {u"SelectFileToOpen", {0, any, SelectFile<FileDialog::Purpose::Open>}},
        {u"SelectFileToSave", {0, any, SelectFile<FileDialog::Purpose::SaveWithPrompt>}},
        {u"SelectFolder", {0, any, SelectFolder}},
        {u"GetScoresFolder", {0, any, GetScoresFolder}},
        {u"GetPluginsFolder", {0, any, GetPluginsFolder}},
    };
    return methods.Call(name, window, arguments, result);
}
