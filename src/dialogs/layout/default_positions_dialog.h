#pragma once

#include "gui/controls/edit_control.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/options/position_steps.h"

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <vector>

class DefaultPositionItem;
class EditContext;
class GuiListBox;
class Music;
class SpaceEdit;
struct EditableTypeOptions;

// Where new texts, lines and other objects stand, and how far objects go when they are dragged.
// Several can be edited at once; fields show what all of them share.
class DefaultPositionsDialog : public GuiDialog,
                               public EditControlCallback,
                               public ListBoxCallback {
public:
    DefaultPositionsDialog(GuiWindow* parent, Music& music);
    ~DefaultPositionsDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void EditChanged(EditControl* edit) override;
    void OnListSelectionChanged(GuiListBox* list) override;

    // After OK. Steps are the user's, for all scores.
    void ApplyAll(const EditContext& edit);

private:
    using Items = std::vector<std::unique_ptr<DefaultPositionItem>>;

    void FillItems();
    void FillList();
    void ChooseList(int list);
    void KeepSelection() const;
    std::vector<DefaultPositionItem*> GetSelected() const;
    void ShowValues();
    void ShowDistance(int id, const std::function<int(DefaultPositionItem&)>& get);
    void ShowBox(int id, bool isUsed, const std::function<bool(DefaultPositionItem&)>& get);
    void ShowSnap(bool isUsed);

    void BoxPressed(int id);
    void ForEachSelected(const std::function<void(DefaultPositionItem&)>& change);

    PositionSteps& StepsOf(const DefaultPositionItem& item);

    Music& music_;
    std::array<Items, 3> items_; // text styles, line styles, objects
    int current_;
    bool isShowing_ = true; // fields tell of their first values too
    std::map<int, PositionSteps> steps_; // that were edited, by type code
    std::map<int, std::unique_ptr<SpaceEdit>> fields_;
    std::unique_ptr<GuiListBox> list_;
};
