#pragma once

#include "components/chord_diagram_library.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class GuiListBox;

// Copies, renames and deletes libraries of chord diagrams.
class ChordLibraryDialog : public GuiDialog, public ListBoxCallback {
public:
    ChordLibraryDialog(GuiWindow* parent, const String& currentLibrary);
    ~ChordLibraryDialog() override;

    // The one that was given, by the name that it has now; empty when it was deleted.
    const String& GetCurrentLibrary() const { return currentLibrary_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;

private:
    void ListLibraries(const String& selected);
    void UpdateButtons();
    void Copy(const String& name);
    void Rename(const String& name);
    void Delete(const String& name);

    std::unique_ptr<GuiListBox> list_;
    String currentLibrary_;
};
