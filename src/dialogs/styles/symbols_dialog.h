#pragma once

#include "dialogs/controls/preview_painter.h"
#include "dialogs/styles/styles_dialog.h"
#include "gui/controls/list_view_control_callback.h"

#include <memory>

class SymbolListControl;
class VellomarCommandSet;

// The symbols of a score: to put one into the music, to use one in a style, or to change them.
// Every change is a step to undo.
class SymbolsDialog : public StylesDialog, public ListViewControlCallback {
public:
    enum class Form { Create, HouseStyle, Choose };

    // `chosen`: what is selected when a style's symbol is chosen; -1 for none. The commands tell
    // the keys of text styles; there may be none.
    SymbolsDialog(GuiWindow* parent, Music& music, const String& title, Form form,
                  const VellomarCommandSet* commands, int chosen = -1);
    ~SymbolsDialog() override;

    int GetChosenIndex() const { return chosen_; } // -1: no symbol
    uint8_t GetPlacement() const { return size_; } // the size, as SymbolItem has it
    bool GetFlag() const { return isForSystem_; }  // for the whole system, not for one stave

    void BuildControls() override;
    void OnMeasureItem(int controlId, int& width, int& height) override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListViewSelectionChanged(ListViewControl* list) override;
    void OnListViewDoubleClicked(ListViewControl* list) override;

private:
    void Accept() override;
    void Choose();
    void SuggestPlace();
    void EditSelected() override;
    void DeleteSelected() override;
    void MakeNew() override;
    void EditTextStyles();

    Music& music_;
    const String title_;
    const Form form_;
    const VellomarCommandSet* const commands_;
    PreviewPainter painter_;
    std::unique_ptr<SymbolListControl> list_;
    int chosen_;
    uint8_t size_ = 0;
    bool isForSystem_ = false;
    bool isJumpSign_ = false; // what is selected: all players need it
};
