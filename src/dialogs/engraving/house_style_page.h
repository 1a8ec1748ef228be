#pragma once

#include "dialogs/engraving/house_style_setting.h"
#include "gui/dialogs/property_sheet_page.h"

#include <initializer_list>
#include <memory>
#include <utility>
#include <vector>

class EditControl;
class GuiListBox;
class HouseStyle;
class HouseStyleSheetContext;
class ListBoxCallback;
class PenStyle;
class SpaceEdit;

// A page of the engraving rules.
//
// BuildControls binds each control to what it shows. OK writes the controls back in the order in
// which they were bound.
class HouseStylePage : public PropertySheetPage {
public:
    // The numbers are those of the page's title and of its template.
    HouseStylePage(HouseStyleSheetContext& context, GuiPropertySheet* sheet, int title,
                   int dialogTemplate);
    ~HouseStylePage() override;

    bool Apply() override;
    bool OnCommand(int id, int code, HWND control) override;

protected:
    HouseStyleSheetContext& GetContext() const { return context_; }
    const EditContext& GetEdit() const;
    Music& GetMusic() const;
    HouseStyle& GetHouseStyle() const;
    MusicOptions& GetRules() const;
    ScoreOptions& GetOptions() const;

    using Setting = HouseStyleSetting;
    SpaceEdit& BindDistance(int id, const Setting& setting);
    // Whole numbers. What is shown may have lost something of the value: it is written only when
    // the user typed another one.
    void BindNumber(int id, const Setting& setting);
    void BindReal(int id, const Setting& setting); // the same with four decimals
    void BindCheckBox(int id, const Setting& setting);
    // Buttons and their values. A value without button checks the last; none checked writes
    // nothing.
    using Buttons = std::initializer_list<std::pair<int, int>>;
    void BindButtons(const Setting& setting, Buttons buttons);
    // The place in the list is the value.
    GuiListBox& BindList(int id, const Setting& setting, std::initializer_list<int> texts,
                         ListBoxCallback* callback = nullptr);
    // The thickness of a pen. Without the pen there is nothing to type.
    void BindPen(int id, const StyleId& pen);
    void BindWriter(std::function<void()> write) { writers_.push_back(std::move(write)); }
    // The button opens the text style that it is told when it is pressed.
    void BindStyleButton(int id, std::function<StyleId()> style);

    void SetPenWidth(PenStyle& pen, int16_t width);
    void Keep(std::unique_ptr<GuiWindow> control) { controls_.push_back(std::move(control)); }
    void EnableControls(std::initializer_list<int> ids, bool isEnabled);

private:
    void BindText(int id, const Setting& setting, int decimals);

    HouseStyleSheetContext& context_;
    std::vector<std::function<void()>> writers_;
    std::vector<std::pair<int, std::function<StyleId()>>> styleButtons_;
    std::vector<std::unique_ptr<GuiWindow>> controls_;
};
