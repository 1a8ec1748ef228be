#pragma once

#include "core/system/dynamic_library.h"
#include "gui/application/accelerator.h"
#include "gui/application/gui_application.h"
#include "gui/menus/menu_owner.h"
#include "plugins/libraries/library_interface.h"
#include "plugins/plugin.h"
#include "plugins/plugin_list_owner.h"

#include <optional>

class EventWindow;
class PluginMenu;
class ProgressDialog;

// A plug-in in C: a library with entries that the editor calls. It calls the editor too
// (library_calls.cpp), and names itself by the address of this object.
class DllPlugin : public Plugin, public MenuOwner, private MessageFilter {
public:
    DllPlugin(PluginListOwner& owner, const ComponentName& name, const FileName& file);
    ~DllPlugin() override;

    // Null when there is no such plug-in, whatever a library hands over.
    static DllPlugin* Find(const void* handle);
    // That of the plug-in made last; null before there was one.
    static PluginListOwner* GetProgram() { return program_; }

    bool IsDllPlugin() const override { return true; }
    bool IsValid() const override { return isValid_; }
    bool Initialise() override;
    bool Terminate(bool force) override;
    bool RunCommand(int commandId, bool fromToolbarPopup) override;
    bool Uninstall() override;
    bool OpenFile(const FileName& file) override;
    void AddFileTypes(std::vector<PluginFileTypeGroup>& groups) const override;
    void Resized(int width, int height) override;
    void Moved(int x, int y) override;
    void DisplayChange(int bitsPerPixel, int width, int height) override;
    void SetMenuItemChecked(int commandId, bool isOn) override;
    void SetMenuItemEnabled(int commandId, bool isOn) override;

    bool MenuCommand(GuiMenu* menu, int commandId) override;
    bool InitMenuPopup(GuiMenu* menu, HMENU popup) override;

    // --- What the library asks for ---

    void SetAccelerator(HWND window, HACCEL table);
    void ShowMenu(LibraryInt index);
    int ShowPopupMenu(HMENU menu, int alignment, int flags, int x, int y);
    ProgressDialog* GetProgress() const { return progress_.get(); }
    ProgressDialog* MakeProgress(const String& title);
    void DestroyProgress();

private:
    struct FileType {
        String group;
        String extension;
        String description;
    };

    bool FilterMessage(MSG& message) override;
    void FindOptionalEntries();
    void TakeMenuItems();
    void MakeMenuBars();
    void TakeFileTypes();
    void RefuseButtons();
    bool IsOwnCommand(LibraryInt id) const;
    void Release();

    static PluginListOwner* program_;

    std::optional<DynamicLibrary> library_;
    LibraryEntries entries_;
    LibraryWishes wishes_{};
    int firstCommand_ = 0;
    int lastCommand_ = -1;
    std::vector<PluginMenuItem> items_;
    std::vector<FileType> fileTypes_;
    std::vector<std::unique_ptr<PluginMenu>> menus_;
    std::unique_ptr<EventWindow> acceleratorWindow_;
    std::unique_ptr<Accelerator> accelerator_;
    std::unique_ptr<ProgressDialog> progress_;
    bool isValid_ = false;
};
