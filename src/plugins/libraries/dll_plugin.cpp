#include "plugins/libraries/dll_plugin.h"

#include "commands/command_table.h"
#include "core/application_hook.h"
#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/resources/res_id.h"
#include "core/text/text_buffer.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/event_window.h"
#include "gui/toolbar/gui_toolbar.h"
#include "platform/base.h"
#include "platform/menus.h"
#include "plugins/libraries/library_calls.h"
#include "plugins/libraries/plugin_menu.h"
#include "texts/plugins.h"

#include <algorithm>

namespace {

// Each has a meaning of its own for libraries that were built for other programs of the family.
constexpr LibraryInt kInterfaceVersion = 11;
constexpr LibraryInt kProgramVersion = 8;
constexpr LibraryInt kOpensAllFiles = 6; // from this version on
constexpr int kFileMenu = 0;
constexpr int kWindowMenu = 2;
constexpr int kHelpMenu = 3;

std::vector<DllPlugin*>& Living() {
    static std::vector<DllPlugin*> plugins;
    return plugins;
}

String TextOf(const char* text) {
    return text ? String::FromUtf8(text) : String();
}

template <typename Entry>
void FindEntry(const DynamicLibrary& library, const char* name, Entry& entry) {
    entry = reinterpret_cast<Entry>(library.GetEntryPoint(name));
}

} // namespace

PluginListOwner* DllPlugin::program_ = nullptr;

DllPlugin::DllPlugin(PluginListOwner& owner, const ComponentName& name, const FileName& file)
    : Plugin(owner, name, file) {
    program_ = &owner;
    Living().push_back(this);
    KeepLibraryCalls();
    library_.emplace(DiskFile(file.ToString()));
    if (!library_->IsLoaded()) {
        owner.ShowMessage(ResId(Texts::CannotLoadPlugin).GetString() + file.ToString());
        return;
    }
    FindEntry(*library_, "VLM_INIT", entries_.init);
    FindEntry(*library_, "VLM_TERM", entries_.term);
    if (!entries_.init || !entries_.term) {
        Release();
        owner.ShowMessage(file.ToString() + ResId(Texts::IsNoPlugin).GetString());
        return;
    }
    isValid_ = !library_->GetEntryPoint("VLM_DEBUGPLUGIN");
}

DllPlugin::~DllPlugin() {
    if (accelerator_) GetApplication()->SetAccelerator(nullptr, nullptr);
    Terminate(true);
    std::erase(Living(), this);
}

DllPlugin* DllPlugin::Find(const void* handle) {
    const auto found = std::ranges::find_if(Living(), [handle](const DllPlugin* each) {
        return static_cast<const void*>(each) == handle;
    });
    return found == Living().end() ? nullptr : *found;
}

void DllPlugin::Release() {
    entries_ = {};
    isValid_ = false;
    library_.reset();
}

// --- Start and end ---

bool DllPlugin::Initialise() {
    if (!entries_.init) return false;
    const Utf8Buffer folder(GetOwner().GetPluginsFolder().GetPathString());
    const int givenId = CommandTable::NextPluginCommandId();
    const LibraryStart start{.mainWindow = GetOwner().GetMainWindowHandle(),
                             .documentArea = GetOwner().GetMDIClientHandle(),
                             .programModule = GetModuleHandle(nullptr),
                             .libraryModule = library_->GetHandle(),
                             .plugin = this,
                             .commandId = givenId,
                             .pluginsFolder = folder.Chars(),
                             .reserved = 0,
                             .interfaceVersion = kInterfaceVersion,
                             .programVersion = kProgramVersion};
    wishes_ = {};
    wishes_.version = 1;
    if (!entries_.init(&start, &wishes_)) {
        Release();
        return false;
    }
    FindOptionalEntries();
    if (wishes_.idCount > 0) {
        firstCommand_ = givenId;
        SetCommandId(CommandTable::NextPluginCommandId());
        for (LibraryInt i = 0; i < wishes_.idCount; ++i)
            lastCommand_ = CommandTable::NextPluginCommandId() - 1;
    }
    TakeMenuItems();
    MakeMenuBars();
    TakeFileTypes();
    RefuseButtons();
    if (entries_.interceptEvent) GetApplication()->AddMessageFilter(this);
    return true;
}

void DllPlugin::FindOptionalEntries() {
    FindEntry(*library_, "VLM_SETUPMENU", entries_.setupMenu);
    FindEntry(*library_, "VLM_INTERCEPTEVENT", entries_.interceptEvent);
    FindEntry(*library_, "VLM_MENUCOMMAND", entries_.menuCommand);
    FindEntry(*library_, "VLM_RESIZED", entries_.resized);
    FindEntry(*library_, "VLM_MOVED", entries_.moved);
    FindEntry(*library_, "VLM_UNINSTALL", entries_.uninstall);
    FindEntry(*library_, "VLM_UNINSTALLEX", entries_.uninstallEx);
    FindEntry(*library_, "VLM_OPENFILE", entries_.openFile);
    FindEntry(*library_, "VLM_MEASUREITEM", entries_.measureItem);
    FindEntry(*library_, "VLM_DRAWITEM", entries_.drawItem);
    FindEntry(*library_, "VLM_INITMENUPOPUP", entries_.initMenuPopup);
    FindEntry(*library_, "VLM_TOOLBARPOPUP", entries_.toolbarPopup);
    FindEntry(*library_, "VLM_DISPLAYCHANGE", entries_.displayChange);
}

bool DllPlugin::IsOwnCommand(LibraryInt id) const {
    return id >= firstCommand_ && id <= lastCommand_;
}

void DllPlugin::TakeMenuItems() {
    for (LibraryInt i = 0; wishes_.items && i < wishes_.itemCount; ++i) {
        const LibraryMenuItem& item = wishes_.items[i];
        if (item.menu == kFileMenu && IsOwnCommand(item.commandId))
            items_.push_back({kFileMenu, static_cast<int>(item.commandId), TextOf(item.text)});
    }
    if (!items_.empty()) GetOwner().AddMenuItems(items_);
}

void DllPlugin::MakeMenuBars() {
    for (LibraryInt i = 0; i < wishes_.menuCount; ++i) {
        auto menu = std::make_unique<PluginMenu>(entries_, *this);
        const HMENU file = GetSubMenu(menu->GetHandle(), kFileMenu);
        const HMENU window = GetSubMenu(menu->GetHandle(), kWindowMenu);
        const HMENU help = GetSubMenu(menu->GetHandle(), kHelpMenu);
        if (entries_.setupMenu) {
            LibraryMenuSetup setup{{0, 0, 1, 3, 2, -1, 2, 3}, file, window, nullptr, window, help};
            const int place = entries_.setupMenu(i, menu->GetHandle(), &setup);
            if (place >= 0) menu->SetWindowMenu(place);
        }
        GuiMenu fileMenu(file, this);
        for (const PluginMenuItem& item : items_)
            InsertBeforeLast(fileMenu, item);
        menus_.push_back(std::move(menu));
    }
}

void DllPlugin::TakeFileTypes() {
    for (LibraryInt i = 0; wishes_.fileTypes && i < wishes_.fileTypeCount; ++i) {
        if (wishes_.version == 1) {
            const auto& type = static_cast<const LibraryFileType*>(wishes_.fileTypes)[i];
            fileTypes_.push_back({TextOf(type.group), TextOf(type.extension), String()});
        } else {
            const auto& type = static_cast<const LibraryFileType2*>(wishes_.fileTypes)[i];
            fileTypes_.push_back(
                {TextOf(type.group), TextOf(type.extension), TextOf(type.description)});
        }
    }
}

void DllPlugin::RefuseButtons() {
    if (!GetOwner().GetPluginToolbar()) return;
    for (LibraryInt i = 0; i < wishes_.buttonCount; ++i)
        GetOwner().ShowMessage(u"Plugins can't add toolbar buttons"_s);
}

bool DllPlugin::Terminate(bool force) {
    if (!isValid_) return true;
    if (!entries_.term(force) && !force) return false;
    if (!items_.empty()) GetOwner().RemoveMenuItems(items_);
    if (entries_.interceptEvent) GetApplication()->RemoveMessageFilter(this);
    items_.clear();
    fileTypes_.clear();
    entries_ = {};
    isValid_ = false;
    return true;
}

// --- What happens in the program ---

bool DllPlugin::RunCommand(int commandId, bool fromToolbarPopup) {
    if (!isValid_ || !IsOwnCommand(commandId)) return false;
    if (!fromToolbarPopup) {
        if (entries_.menuCommand) entries_.menuCommand(commandId);
        return true;
    }
    const GuiToolbar* const toolbar = GetOwner().GetPluginToolbar();
    RECT button;
    if (entries_.toolbarPopup && toolbar && toolbar->GetItemRect(commandId, button)) {
        const RECT place = toolbar->ClientToScreenRect(button);
        entries_.toolbarPopup(commandId, place.left, place.top, place.right, place.bottom);
    }
    return true;
}

bool DllPlugin::Uninstall() {
    if (entries_.uninstallEx) return entries_.uninstallEx();
    if (!entries_.uninstall) return false;
    entries_.uninstall();
    return true;
}

bool DllPlugin::OpenFile(const FileName& file) {
    const bool takesAll = wishes_.version >= kOpensAllFiles && !fileTypes_.empty();
    const bool takesIt = takesAll || std::ranges::any_of(fileTypes_, [&](const FileType& type) {
                             return file.HasExtension(type.extension);
                         });
    return takesIt && entries_.openFile && entries_.openFile(Utf8Buffer(file.ToString()).Chars());
}

void DllPlugin::AddFileTypes(std::vector<PluginFileTypeGroup>& groups) const {
    for (const FileType& type : fileTypes_) {
        auto group = std::ranges::find(groups, type.group, &PluginFileTypeGroup::name);
        if (group == groups.end()) group = groups.insert(groups.end(), {type.group, {}, {}});
        group->extensions.Append(type.extension);
        group->descriptions.Append(type.description);
    }
}

void DllPlugin::Resized(int width, int height) {
    if (entries_.resized) entries_.resized(width, height);
}

void DllPlugin::Moved(int x, int y) {
    if (entries_.moved) entries_.moved(x, y);
}

void DllPlugin::DisplayChange(int bitsPerPixel, int width, int height) {
    if (entries_.displayChange) entries_.displayChange(bitsPerPixel, width, height);
}

void DllPlugin::SetMenuItemChecked(int commandId, bool isOn) {
    for (const auto& menu : menus_) {
        if (!menu->HasItem(commandId)) continue;
        if (isOn)
            menu->CheckItem(commandId);
        else
            menu->UncheckItem(commandId);
    }
}

void DllPlugin::SetMenuItemEnabled(int commandId, bool isOn) {
    for (const auto& menu : menus_) {
        if (!menu->HasItem(commandId)) continue;
        if (isOn)
            menu->EnableItem(commandId);
        else
            menu->DisableItem(commandId);
    }
}

bool DllPlugin::MenuCommand(GuiMenu* menu, int commandId) {
    return RunCommand(commandId, false) || GetOwner().HandleMenuCommand(menu, commandId);
}

bool DllPlugin::InitMenuPopup(GuiMenu*, HMENU popup) {
    return entries_.initMenuPopup &&
           entries_.initMenuPopup(reinterpret_cast<LibraryInt>(popup)) == 1;
}

bool DllPlugin::FilterMessage(MSG& message) {
    return !entries_.interceptEvent || entries_.interceptEvent(&message);
}

// --- What the library asks for ---

void DllPlugin::SetAccelerator(HWND window, HACCEL table) {
    if (!window) return;
    acceleratorWindow_ = std::make_unique<EventWindow>(window);
    accelerator_ = std::make_unique<Accelerator>(table);
    GetApplication()->SetAccelerator(accelerator_.get(), acceleratorWindow_.get());
}

void DllPlugin::ShowMenu(LibraryInt index) {
    if (index < 0 || index >= static_cast<LibraryInt>(menus_.size())) return;
    PluginMenu& menu = *menus_[static_cast<size_t>(index)];
    GetOwner().SetMenuBar(menu, menu.GetWindowMenu());
}

int DllPlugin::ShowPopupMenu(HMENU menu, int alignment, int flags, int x, int y) {
    PluginMenu popup(menu, entries_, *this);
    return GetOwner().ShowPopupMenu(popup, alignment, flags, x, y);
}

ProgressDialog* DllPlugin::MakeProgress(const String& title) {
    if (!progress_) progress_ = GetOwner().CreateProgressDialog(title);
    return progress_.get();
}

void DllPlugin::DestroyProgress() {
    progress_.reset();
}
