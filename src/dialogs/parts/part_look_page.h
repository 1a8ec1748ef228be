#pragma once

#include "document/part_appearance.h"
#include "gui/dialogs/property_sheet_page.h"

#include <optional>
#include <span>
#include <vector>

struct LookCheckBox {
    int id;
    bool PartAppearance::*value;
};

// What the pages cannot do on their own. They are steps of their own.
class PartLookActions {
public:
    virtual bool ImportHouseStyle(GuiWindow& page) = 0; // true: the looks are others now
    virtual void AutoLayout(GuiWindow& page) = 0;
    virtual void EditTextStyles(GuiWindow& page) = 0;

protected:
    ~PartLookActions() = default;
};

// Base of the pages that change the look of several parts at once. A control shows a value on which
// all parts agree, and else none; what the user leaves alone stays as it is in every part.
class PartLookPage : public PropertySheetPage {
public:
    using Looks = std::vector<PartAppearance>; // of at least one part

protected:
    PartLookPage(const ResId& dialogTemplate, GuiPropertySheet* sheet, int title, Looks& looks,
                 std::span<const LookCheckBox> boxes)
        : PropertySheetPage(dialogTemplate, sheet, ResId(title).GetString().Replace(u"...", u"")),
          looks_(looks), boxes_(boxes) {}

    template <typename Value>
    std::optional<Value> GetCommon(Value PartAppearance::*value) const {
        for (const PartAppearance& look : looks_)
            if (look.*value != looks_.front().*value) return std::nullopt;
        return looks_.front().*value;
    }
    template <typename Value>
    void Store(Value PartAppearance::*value, const Value& chosen) {
        for (PartAppearance& look : looks_)
            look.*value = chosen;
    }
    const Looks& GetLooks() const { return looks_; }
    Looks& GetLooks() { return looks_; }

    void ShowCheckBoxes();
    bool ClickCheckBox(int id); // false: the control is no check box
    void StoreCheckBoxes();     // those that the user has clicked
    bool IsOnOrMixed(int id) const { return IsButtonChecked(id) || IsButtonIndeterminate(id); }

private:
    Looks& looks_;
    const std::span<const LookCheckBox> boxes_;
    struct State {
        std::optional<bool> isOn; // none: the parts differ
        bool isClicked = false;
    };
    std::vector<State> states_; // of the boxes
};
