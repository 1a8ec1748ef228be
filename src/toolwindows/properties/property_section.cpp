/*
 * Builds one section of the window from a title that draws itself and an embedded dialog below it.
 * The dialog is created first, then the rows of the property table whose controls it has are
 * wrapped in lists, fields and arrows. Presses on the title, typed text and keys are handed to the
 * PropertySectionParent, which decides what they do; nothing here changes the score. Opening a
 * section only sets a flag, and the dialog appears or goes when Place is called next.
 */
#include "toolwindows/properties/property_section.h"

#include "core/resources/res_id.h"
#include "dialogs/controls/bar_rest_combo_box.h"
#include "dialogs/controls/notehead_combo_box.h"
#include "graphics/gui_font.h"
#include "gui/controls/font_name_combo_box.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/controls.h"
#include "platform/keys.h"
#include "platform/window.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/items/user_property.h"
#include "score/music.h"
#include "score/notes/note.h"
#include "toolwindows/properties/stave_properties.h"

namespace {

// This list has no row in the property table, so it is made and filled by its number here.
constexpr int kStaveTypeList = 490;

constexpr int kTitleX = 16; // pixels
constexpr int kTitleBaseline = 12;
constexpr int kTitleSize = 11;

// Both fonts are made at the first call and kept until the program ends, so the references stay
// valid for every title.
const GuiFont& GetTitleFont(bool isBold) {
    const auto make = [](bool bold) {
        FontSpec spec;
        spec.faceName = u"Tahoma";
        spec.size = kTitleSize;
        spec.bold = bold;
        return new GuiFont(spec);
    };
    static const GuiFont& plain = *make(false);
    static const GuiFont& bold = *make(true);
    return isBold ? bold : plain;
}

// A field that reports to the parent when it loses the focus, and offers it each key before the
// edit control sees it. It is subclassed for the sake of the keys.
class PropertyEdit : public EditControl {
public:
    PropertyEdit(EventWindow* dialog, PropertySectionParent& parent, int id)
        : EditControl(dialog, nullptr, id), parent_(parent) {
        Subclass();
    }

    bool OnParentCommand(int code) override {
        if (code == EN_KILLFOCUS) parent_.ApplyTyped();
        return EditControl::OnParentCommand(code);
    }

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        const bool isKey = message == WM_KEYDOWN || message == WM_SYSKEYDOWN;
        // A key that the parent has used stops here; otherwise the edit control would act on it as
        // well.
        if (isKey && parent_.HandleFieldKey(KeyCode::FromKeyMessage(wParam, lParam))) return 0;
        return EditControl::HandleControlMessage(message, wParam, lParam);
    }

private:
    PropertySectionParent& parent_;
};

} // namespace

// They change the field while they are held.
class PropertySpin : public SpinHelper {
public:
    PropertySpin(EventWindow* dialog, PropertySectionParent& parent, const PropertyControl& control)
        : SpinHelper(dialog, control.field.arrows, control.control, control.field.steps),
          parent_(parent) {}
    // The text is applied when the arrow is let go, not at each step while it is held.
    void UpDownButtonUp(int) override { parent_.ApplyTyped(); }

private:
    PropertySectionParent& parent_;
};

// --- The title ---

PropertySectionButton::PropertySectionButton(EventWindow* parent, PropertySection& section,
                                             const String& title, int id)
    : CustomControl(parent, title, id, 0, 0, 0, kHeight), section_(section), title_(title) {}

// The darker colour fills the whole title first, and the lighter one leaves its lowest row free,
// which makes a line one pixel high along the bottom.
void PropertySectionButton::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    surface.FillRect(client, GetSystemColour(COLOR_BTNSHADOW));
    surface.FillRect(RECT{0, 0, client.right, client.bottom - 1},
                     GetSystemColour(section_.IsOpen() ? COLOR_BTNHIGHLIGHT : COLOR_3DLIGHT));
    // A triangle: to the right while it is closed, else down.
    constexpr int kTriangle = 4;
    // Four strips, 7, 5, 3 and 1 pixels long, form the triangle. For i = 0 the strip across runs
    // from x = 4 up to 11, for i = 3 from 7 up to 8, each one row lower, so it points down; the
    // upright strips do the same to the right.
    for (int i = 0; i < kTriangle; ++i) {
        const RECT across{8 - kTriangle + i, 6 + i, 7 + kTriangle - i, 7 + i};
        const RECT down{6 + i, 8 - kTriangle + i, 7 + i, 7 + kTriangle - i};
        surface.FillRect(section_.IsOpen() ? across : down, 0x404040);
    }
    surface.DrawString(kTitleX, kTitleBaseline, title_, GetTitleFont(section_.IsOpen()), 0);
}

void PropertySectionButton::OnMouseDown(int, KeyCode, int, int) {
    section_.parent_.SectionPressed(section_);
}

// Windows reports the second of two quick presses as a double click, so without this a section
// clicked twice would change only once.
void PropertySectionButton::OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) {
    OnMouseDown(button, modifiers, x, y);
}

// --- The section ---

PropertySection::PropertySection(EventWindow& window, PropertySectionParent& parent,
                                 const PropertySectionSetup& setup)
    : setup_(setup), parent_(parent), dialog_(ResId(setup.dialog), &window),
      button_(&window, *this, ResId(setup.title).GetString(), setup.dialog) {
    // The dialog must exist before the lists and fields are made, because HasControl looks for
    // their controls in it. It stays hidden until Place shows it, as a section begins closed.
    dialog_.CreateIn(&window);
    dialog_.Hide();
    MakeLists();
    MakeFields();
}

// Defined here, where PropertySpin is a complete type; the header only declares it, and the vector
// of arrows has to delete its elements.
PropertySection::~PropertySection() = default;

// Makes a list object for each control of this dialog that needs one. All are owned by lists_;
// noteheads_ and barRests_ only point into it, and stay null in a section without these controls.
void PropertySection::MakeLists() {
    // Returns the pointer with its own type, which would be lost in a vector of plain combo boxes.
    const auto add = [&]<typename List>(std::unique_ptr<List> list) {
        List* const added = list.get();
        lists_.push_back(std::move(list));
        return added;
    };
    for (const PropertyControl& each : GetPropertyControls()) {
        const int id = each.control;
        if (!HasControl(id)) continue;
        if (each.kind == PropertyKind::Notehead) {
            noteheads_ = add(std::make_unique<NoteheadComboBox>(&dialog_, nullptr, id));
        } else if (each.kind == PropertyKind::BarRest) {
            barRests_ = add(std::make_unique<BarRestComboBox>(&dialog_, nullptr, id));
        } else if (each.property == UserProperty::TextFont) {
            // The font list is of kind Name too, so it has to be tested before the plain lists
            // below.
            add(std::make_unique<FontNameComboBox>(&dialog_, nullptr, id));
        } else if (each.kind == PropertyKind::Name || each.texts[0]) {
            GuiComboBox* const list = add(std::make_unique<GuiComboBox>(&dialog_, nullptr, id));
            // Unused places at the end of the array are 0 and add no entry: three texts out of six
            // places make three entries. Lists of names have no texts and are filled by
            // FillStyles.
            for (const int text : each.texts)
                if (text) list->AddString(ResId(text).GetString());
        }
    }
    if (HasControl(kStaveTypeList))
        add(std::make_unique<GuiComboBox>(&dialog_, nullptr, kStaveTypeList));
    for (const int id : StaveProperties::kLimitLists)
        if (HasControl(id))
            StaveProperties::FillWithPitches(
                *add(std::make_unique<GuiComboBox>(&dialog_, nullptr, id)));
}

// A row without arrows is a check box or a list and gets no edit field.
void PropertySection::MakeFields() {
    for (const PropertyControl& each : GetPropertyControls()) {
        if (!each.field.arrows || !HasControl(each.control)) continue;
        fields_.push_back(std::make_unique<PropertyEdit>(&dialog_, parent_, each.control));
        arrows_.push_back(std::make_unique<PropertySpin>(&dialog_, parent_, each));
    }
}

// Compares window handles, so a control of this dialog that is no list, such as a check box, gives
// null.
GuiComboBox* PropertySection::FindList(int id) const {
    for (const auto& list : lists_)
        if (list->GetHandle() == dialog_.FindControl(id)) return list.get();
    return nullptr;
}

// Setting the text of an edit control moves its caret, so an equal text is left alone.
void PropertySection::ShowText(int id, const String& text) {
    if (dialog_.GetControlText(id) != text) dialog_.SetControlText(id, text);
}

void PropertySection::EnableWithArrows(int id, bool isEnabled) {
    dialog_.EnableControl(id, isEnabled);
    // Null for a control without a row in the table, such as the list of stave types.
    const PropertyControl* const control = FindPropertyControl(id);
    if (control && control->field.arrows) dialog_.EnableControl(control->field.arrows, isEnabled);
}

// Neither moves nor shows the dialog: after a change the sections have to be placed again, since
// the height differs.
void PropertySection::SetOpen(bool isOpen) {
    if (isOpen == isOpen_) return;
    isOpen_ = isOpen;
    button_.Invalidate();
}

int PropertySection::GetHeight() const {
    return PropertySectionButton::kHeight + (isOpen_ ? dialog_.GetHeight() : 0);
}

// y is the top of the title. With y = 40 an open dialog begins at 56, and the next section belongs
// at y + GetHeight().
void PropertySection::Place(int y) {
    button_.SetPositionInParent(0, y);
    button_.SetSize(GetWidth(), PropertySectionButton::kHeight);
    if (!isOpen_) return dialog_.Hide();
    dialog_.SetPositionInParent(0, y + PropertySectionButton::kHeight);
    dialog_.Show();
}

void PropertySection::FillStyles(Music& music) {
    // Skips a list that is in another section, so the same calls serve all sections. Old entries
    // are cleared first, and the new ones follow the order of the house style.
    const auto fill = [&](int id, const auto& styles) {
        GuiComboBox* const list = FindList(id);
        if (!list) return;
        list->Clear();
        for (const auto& style : styles)
            list->AddString(style->GetName());
    };
    const HouseStyle& house = music.GetHouseStyle();
    fill(GetControlOfProperty(UserProperty::TextStyleName), house.TextStyles());
    fill(kStaveTypeList, house.StaveTypes());
    if (noteheads_) noteheads_->SetMusic(music);
    if (barRests_) barRests_->SetMusic(music);
}

// These two lists are given the music itself, while the others were filled with names and have
// nothing to let go.
void PropertySection::ForgetStyles() {
    if (noteheads_) noteheads_->ForgetMusic();
    if (barRests_) barRests_->ForgetMusic();
}
