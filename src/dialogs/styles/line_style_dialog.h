/*
 * Declares a modal dialog that edits a line style in place. The controls are made in
 * BuildControls, so the pointers to them are empty until then, and the dialog hears from them
 * through two callback interfaces and OnCommand. The Show methods take the state of the style to
 * the controls, while the Choose, Change, Clear, Edit and Do methods alter the style.
 */
#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/controls/edit_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <array>
#include <memory>
#include <vector>

class ArrowTypeComboBox;
class LineStyle;
class LineStyleControl;
class LineTypeComboBox;
// The fixed underlying type lets the enum be declared here without its values.
enum class LineType : uint8_t;
class Music;
class SpaceEdit;
class SymbolDef;
class VellomarCommandSet;

// Edits the caller's copy of a line style: its stroke, what stands at its ends, and its text.
class LineStyleDialog : public GuiDialog, public EditControlCallback, public ComboBoxCallback {
public:
    LineStyleDialog(GuiWindow* parent, Music& music, LineStyle& style,
                    const VellomarCommandSet* commands);
    // Defined in the source file, where the types behind the unique_ptr members are complete.
    ~LineStyleDialog() override;

    void BuildControls() override;
    void OnMeasureItem(int controlId, int& width, int& height) override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    struct Sign;
    struct Cap;
    static const Sign kSigns[];
    static const Cap kCaps[];

    void EditChanged(EditControl* edit) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;

    SpaceEdit& GetField(int id) const;
    void ShowDistance(int id);
    void EnableDistance(int id, bool isEnabled); // a field that is off is empty

    bool HasSign(const SymbolDef& sign) const;
    void ShowSign(const Sign& sign);
    void ShowSigns();
    void ClearSign(const Sign& sign);
    void ChooseSign(const Sign& sign);

    void ShowStroke();
    void ChooseStroke(LineType type);
    void ShowCap(const Cap& cap);
    void ChangeCap(const Cap& cap, int button);
    void EditCaption(bool isAtStart);

    bool DoSignCommand(int id);
    bool DoCapCommand(int id);
    bool DoSwitch(int id);

    Music& music_;
    // Refers to the caller's object, which must outlive the dialog and may have changed even after
    // a cancel.
    LineStyle& style_;
    const VellomarCommandSet* const commands_;
    bool isShowing_ = true; // fields change by themselves

    std::unique_ptr<EditControl> name_;
    std::vector<std::unique_ptr<SpaceEdit>> fields_;
    std::unique_ptr<LineTypeComboBox> types_;
    std::array<std::unique_ptr<ArrowTypeComboBox>, 2> arrows_;
    std::unique_ptr<LineStyleControl> preview_;
};
