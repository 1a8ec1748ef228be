/*
 * Keeps a short list of scores, newest first, in memory and in the user's settings. Load fills it
 * from the settings, Add and Remove write it back at once, and FillMenu turns it into numbered
 * commands. A menu does not follow later changes by itself and has to be filled again.
 */
#include "app/files/recent_files.h"

#include "app/application/installation.h"
#include "app/files/desktop_recent_files.h"
#include "commands/command.h"
#include "commands/command_table.h"
#include "core/application_hook.h"
#include "core/resources/res_id.h"
#include "core/settings/settings.h"
#include "core/text/string_list.h"
#include "core/tree/tree_node.h"
#include "gui/application/gui_application.h"
#include "gui/menus/gui_menu.h"
#include "gui/menus/menu_text.h"
#include "texts/document.h"

#include <algorithm>

namespace {

SettingsStorePair& Settings() {
    return static_cast<GuiApplication*>(GetApplication())->GetSettings();
}

} // namespace

void RecentFiles::Load() {
    files_.clear();
    const TreeNode* const node = Settings().FindUser(u"RecentFiles");
    if (!node) // a newcomer starts with the examples
        files_ = Installation::GetExampleScoresFolder().ListFiles(
            {ResId(Texts::ScoreExtension).GetString()});
    // The folder of examples may hold more than the list takes.
    if (Count() > kMostFiles) files_.resize(kMostFiles);
    for (int i = 0; node && i < node->ChildCount() && Count() < kMostFiles; ++i)
        files_.push_back(DiskFile(node->GetChild(i)->Value()));
}

bool RecentFiles::Save() const {
    TreeNode section(u"RecentFiles");
    for (const DiskFile& file : files_)
        section.AddChild(u"", file.GetPathString());
    Settings().PutUser(section);
    return Settings().Save();
}

void RecentFiles::Add(const DiskFile& file) {
    if (!file.Exists()) return;
    // A score already in the list moves to the front instead of appearing twice.
    std::erase(files_, file);
    files_.insert(files_.begin(), file);
    if (Count() > kMostFiles) files_.pop_back();
    Save();
    AddToDesktopRecentFiles(file);
}

void RecentFiles::Remove(int index) {
    // The index must lie between 0 and Count() - 1.
    files_.erase(files_.begin() + index);
    Save();
}

// The digits 1 to 9 and 0 choose them.
void RecentFiles::FillMenu(GuiMenu& menu) const {
    while (menu.DeleteItemAt(0)) {
    }
    for (int i = 0; i < Count(); ++i) {
        // The first entry reads &1 and the tenth 1&0, so that 0 is its key; the list's limit of
        // ten keeps the digits unique.
        const String digit = i < 9 ? u'&' + String(i + 1) : String(u"1&0");
        menu.AppendItem(CommandTable::Get().GetId(Command::FirstRecentFile + i),
                        digit + u' ' + ToMenuText(files_[i].GetName()));
    }
}
