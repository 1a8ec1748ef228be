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
#include "score/music.h"
#include "score/notes/note.h"
#include "toolwindows/properties/stave_properties.h"

namespace {

constexpr int kStyleList = 455;
constexpr int kFontList = 466;
constexpr int kNoteheadList = 432;
constexpr int kBarRestList = 447;
constexpr int kStaveTypeList = 490;

constexpr int kTitleX = 16; // pixels
constexpr int kTitleBaseline = 12;
constexpr int kTitleSize = 11;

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

class PropertyField : public EditControl {
public:
    PropertyField(EventWindow* dialog, PropertySectionParent& parent, int id)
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
    PropertySpin(EventWindow* dialog, PropertySectionParent& parent, const PropertyArrows& arrows)
        : SpinHelper(dialog, arrows.arrows, arrows.field, arrows.steps), parent_(parent) {}
    void UpDownButtonUp(int) override { parent_.ApplyTyped(); }

private:
    PropertySectionParent& parent_;
};

// --- The title ---

PropertySectionButton::PropertySectionButton(EventWindow* parent, PropertySection& section,
                                             const String& title, int id)
    : CustomControl(parent, title, id, 0, 0, 0, kHeight), section_(section), title_(title) {}

void PropertySectionButton::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    surface.FillRect(client, GetSystemColour(COLOR_BTNSHADOW));
    surface.FillRect(RECT{0, 0, client.right, client.bottom - 1},
                     GetSystemColour(section_.IsOpen() ? COLOR_BTNHIGHLIGHT : COLOR_3DLIGHT));
    // A triangle: to the right while it is closed, else down.
    constexpr int kTriangle = 4;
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

void PropertySectionButton::OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) {
    OnMouseDown(button, modifiers, x, y);
}

// --- The section ---

PropertySection::PropertySection(EventWindow& window, PropertySectionParent& parent,
                                 const PropertySectionSetup& setup)
    : setup_(setup), parent_(parent), dialog_(ResId(setup.dialog), &window),
      button_(&window, *this, ResId(setup.title).GetString(), setup.dialog) {
    dialog_.CreateIn(&window);
    dialog_.Hide();
    MakeLists();
    MakeFields();
}

PropertySection::~PropertySection() = default;

void PropertySection::MakeLists() {
    for (const PropertyList& list : GetPropertyLists()) {
        if (list.dialog != setup_.dialog) continue;
        lists_.push_back(std::make_unique<GuiComboBox>(&dialog_, nullptr, list.control));
        for (const int* text = list.texts; *text; ++text)
            lists_.back()->AddString(ResId(*text).GetString());
    }
    const auto addMusicList = [&]<typename List>(List*& list, int id) {
        if (!HasControl(id)) return;
        auto made = std::make_unique<List>(&dialog_, nullptr, id);
        list = made.get();
        lists_.push_back(std::move(made));
    };
    addMusicList(noteheads_, kNoteheadList);
    addMusicList(barRests_, kBarRestList);
    for (const int id : {kStyleList, kStaveTypeList})
        if (HasControl(id)) lists_.push_back(std::make_unique<GuiComboBox>(&dialog_, nullptr, id));
    if (HasControl(kFontList))
        lists_.push_back(std::make_unique<FontNameComboBox>(&dialog_, nullptr, kFontList));
    for (const int id : StaveProperties::kLimitLists) {
        if (!HasControl(id)) continue;
        lists_.push_back(std::make_unique<GuiComboBox>(&dialog_, nullptr, id));
        StaveProperties::FillWithPitches(*lists_.back());
    }
}

void PropertySection::MakeFields() {
    for (const PropertyArrows& arrows : GetPropertyArrows()) {
        if (arrows.dialog != setup_.dialog) continue;
        fields_.push_back(std::make_unique<PropertyField>(&dialog_, parent_, arrows.field));
        arrows_.push_back(std::make_unique<PropertySpin>(&dialog_, parent_, arrows));
    }
}

GuiComboBox* PropertySection::FindList(int id) const {
    for (const auto& list : lists_)
        if (list->GetHandle() == dialog_.GetControl(id)) return list.get();
    return nullptr;
}

void PropertySection::ShowText(int id, const String& text) {
    if (dialog_.GetControlText(id) != text) dialog_.SetControlText(id, text);
}

void PropertySection::EnableWithArrows(int id, bool isEnabled) {
    dialog_.EnableControl(id, isEnabled);
    for (const PropertyArrows& arrows : GetPropertyArrows())
        if (arrows.field == id) dialog_.EnableControl(arrows.arrows, isEnabled);
}

void PropertySection::SetOpen(bool isOpen) {
    if (isOpen == isOpen_) return;
    isOpen_ = isOpen;
    button_.Invalidate();
}

int PropertySection::GetHeight() const {
    return PropertySectionButton::kHeight + (isOpen_ ? dialog_.GetHeight() : 0);
}

void PropertySection::Place(int y) {
    button_.SetPositionInParent(0, y);
    button_.SetSize(GetWidth(), PropertySectionButton::kHeight);
    if (!isOpen_) return dialog_.Hide();
    dialog_.SetPositionInParent(0, y + PropertySectionButton::kHeight);
    dialog_.Show();
}

void PropertySection::FillStyles(Music& music) {
    const auto fill = [&](int id, const auto& styles) {
        GuiComboBox* const list = FindList(id);
        if (!list) return;
        list->Clear();
        for (const auto& style : styles)
            list->AddString(style->GetName());
    };
    const HouseStyle& house = music.GetHouseStyle();
    fill(kStyleList, house.TextStyles());
    fill(kStaveTypeList, house.StaveTypes());
    if (noteheads_) noteheads_->SetMusic(music);
    if (barRests_) barRests_->SetMusic(music);
}

void PropertySection::ForgetStyles() {
    if (noteheads_) noteheads_->ForgetMusic();
    if (barRests_) barRests_->ForgetMusic();
}
