#pragma once

#include "app/preferences/preferences_page.h"
#include "gui/controls/edit_control.h"
#include "gui/controls/hot_key_control.h"
#include "gui/controls/list_box_callback.h"

#include <memory>

class DialogOwner;
class GuiListBox;
struct MusicTerm;
struct MusicTerms;

// The words that are offered while texts are typed. Menus change at once; OK keeps them for the
// next start.
class PreferencesDialogMusicTerms : public PreferencesPage,
                                    public ListBoxCallback,
                                    public EditControlCallback,
                                    public HotKeyControlCallback {
public:
    PreferencesDialogMusicTerms(GuiPropertySheet* sheet, Preferences& preferences,
                                DialogOwner& dialogs);
    ~PreferencesDialogMusicTerms() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void EditChanged(EditControl*) override { EnableControls(); }
    void EditLostFocus(EditControl*) override { NameNewEntries(); }
    LRESULT OnHotKey(HotKeyControl* control, KeyCode key, int repeat) override;
    bool Apply() override;

private:
    MusicTerms* GetMenu() const; // the selected one; null: none
    MusicTerm* GetTerm() const;
    void ListMenus(int selected);
    void ListTerms(int selected);
    void ShowTerm();
    void EnableControls();

    void AddMenu();
    void DeleteMenu();
    void RenameMenu();
    void AddTerm();
    void DeleteTerm();
    void RenameTerm();
    void NameNewEntries();
    void MoveTerm(int distance);

    std::unique_ptr<GuiListBox> menus_;
    std::unique_ptr<GuiListBox> terms_;
    std::unique_ptr<EditControl> menuName_;
    std::unique_ptr<EditControl> text_;
    std::unique_ptr<HotKeyControl> key_;
    bool isChanged_ = false;
    DialogOwner& dialogs_;
};
