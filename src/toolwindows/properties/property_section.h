#pragma once

#include "gui/controls/edit_control.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/custom_control.h"
#include "gui/dialogs/embeddable_dialog.h"
#include "toolwindows/properties/property_table.h"

#include <memory>
#include <vector>

class BarRestComboBox;
class Music;
class NoteheadComboBox;
class PropertySection;
class PropertySpin;

class PropertySectionParent {
public:
    virtual void SectionPressed(PropertySection& section) = 0;
    virtual void ApplyTyped() = 0; // the field was left, or an arrow beside it released
    virtual bool HandleFieldKey(KeyCode key) = 0; // false: the key is the field's own

protected:
    ~PropertySectionParent() = default;
};

// The line with a section's title, which opens and closes it.
class PropertySectionButton : public CustomControl {
public:
    static constexpr int kHeight = 16; // pixels

    PropertySectionButton(EventWindow* parent, PropertySection& section, const String& title,
                          int id);

    void OnPaint(WindowPaintSurface& surface) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) override;

private:
    PropertySection& section_;
    String title_;
};

// A part of the properties window: its title, and below it, while it is open, its controls.
class PropertySection {
public:
    PropertySection(EventWindow& window, PropertySectionParent& parent,
                    const PropertySectionSetup& setup);
    ~PropertySection();

    const PropertySectionSetup& GetSetup() const { return setup_; }
    PropertySectionDialog& GetDialog() { return dialog_; }
    bool HasControl(int id) const { return dialog_.FindControl(id) != nullptr; }
    GuiComboBox* FindList(int id) const;                       // null: it is another control
    BarRestComboBox* GetBarRests() const { return barRests_; } // null: in another section
    void ShowText(int id, const String& text);
    void EnableWithArrows(int id, bool isEnabled);

    bool IsOpen() const { return isOpen_; }
    void SetOpen(bool isOpen);
    int GetHeight() const; // pixels, with the title
    int GetWidth() const { return dialog_.GetWidth(); }
    void Place(int y);

    // Styles that the score has.
    void FillStyles(Music& music);
    void ForgetStyles(); // before the music goes

private:
    friend class PropertySectionButton;

    void MakeLists();
    void MakeFields();

    const PropertySectionSetup& setup_;
    PropertySectionParent& parent_;
    PropertySectionDialog dialog_;
    PropertySectionButton button_;
    bool isOpen_ = false;
    std::vector<std::unique_ptr<GuiComboBox>> lists_;
    NoteheadComboBox* noteheads_ = nullptr;
    BarRestComboBox* barRests_ = nullptr;
    std::vector<std::unique_ptr<EditControl>> fields_;
    std::vector<std::unique_ptr<PropertySpin>> arrows_;
};
