/*
 * The common base of pages that edit engraving rules and house styles. Each Bind function shows
 * the present value of a setting in a control and prepares a writer that carries the control's
 * value back. Nothing bound this way is written before Apply runs the writers. Text styles are the
 * exception: their buttons open a dialog at once. Music, options and edit context all come from
 * the shared sheet context.
 */
#include "dialogs/engraving/house_style_page.h"

#include "core/resources/res_id.h"
#include "core/text/typed_number.h"
#include "dialogs/controls/space_edit.h"
#include "dialogs/engraving/house_style_sheet_context.h"
#include "dialogs/styles/text_style_dialog.h"
#include "gui/controls/gui_list_box.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/style_edits.h"
#include "score/music.h"
#include "texts/gui.h"

namespace {

constexpr int kDecimals = 4;

} // namespace

HouseStylePage::HouseStylePage(HouseStyleSheetContext& context, GuiPropertySheet* sheet, int title,
                               int dialogTemplate)
    : PropertySheetPage(ResId(dialogTemplate), sheet, ResId(title).GetString()), context_(context) {
}

HouseStylePage::~HouseStylePage() = default;

const EditContext& HouseStylePage::GetEdit() const {
    return context_.GetEdit();
}

Music& HouseStylePage::GetMusic() const {
    return context_.GetMusic();
}

HouseStyle& HouseStylePage::GetHouseStyle() const {
    return GetMusic().GetHouseStyle();
}

MusicOptions& HouseStylePage::GetRules() const {
    return GetMusic().GetEngravingRules();
}

ScoreOptions& HouseStylePage::GetOptions() const {
    return context_.GetScoreOptions();
}

bool HouseStylePage::Apply() {
    // The writers run in the order in which they are stored, and none of them can stop the rest.
    for (const auto& write : writers_)
        write();
    return true;
}

SpaceEdit& HouseStylePage::BindDistance(int id, const Setting& setting) {
    auto field =
        std::make_unique<SpaceEdit>(this, nullptr, id, static_cast<int16_t>(setting.get()));
    // Taken before the pointer is moved away. The control stays at its place on the heap, so the
    // writer and the caller can go on using the reference.
    SpaceEdit& bound = *field;
    BindWriter([&bound, setting] { setting.set(bound.GetValue()); });
    Keep(std::move(field));
    return bound;
}

void HouseStylePage::BindText(int id, const Setting& setting, int decimals) {
    // Kept as the user first sees it, since the writer compares with this text and not with the
    // setting.
    const String shown(setting.get(), decimals, true);
    Keep(std::make_unique<MaskedEditControl>(
        this, nullptr, id, EditMask(ResId(Texts::SignedDecimalCharacters).GetString())));
    SetControlText(id, shown);
    BindWriter([this, id, setting, shown] {
        const float typed = static_cast<float>(TypedNumber(GetControlText(id)));
        // An untouched field is not written back, which would cut the value to the decimals shown:
        // 0.123456, shown with four decimals, keeps its last digits.
        if (typed != shown.ToFloat()) setting.set(typed);
    });
}

void HouseStylePage::BindNumber(int id, const Setting& setting) {
    BindText(id, setting, 0);
}

void HouseStylePage::BindReal(int id, const Setting& setting) {
    BindText(id, setting, kDecimals);
}

void HouseStylePage::BindCheckBox(int id, const Setting& setting) {
    CheckButton(id, setting.get() != 0);
    BindWriter([this, id, setting] { setting.set(IsButtonChecked(id)); });
}

void HouseStylePage::BindButtons(const Setting& setting, Buttons buttons) {
    const auto* checked = buttons.begin();
    // Stops at the last button at the latest, so that one is checked when no value matches: with
    // values 0, 1 and 2, a setting of 7 checks the third. The list must hold at least one button.
    while (checked + 1 != buttons.end() && checked->second != setting.get())
        ++checked;
    CheckButton(checked->first, true);
    // The writer runs long after this call, so it has its own copy of the buttons.
    BindWriter([this, setting, all = std::vector(buttons)] {
        for (const auto& [id, value] : all)
            if (IsButtonChecked(id)) return setting.set(value);
    });
}

GuiListBox& HouseStylePage::BindList(int id, const Setting& setting,
                                     std::initializer_list<int> texts, ListBoxCallback* callback) {
    auto list = std::make_unique<GuiListBox>(this, callback, id);
    for (const int text : texts)
        list->AddString(ResId(text).GetString());
    // The value is used as an index, so the texts must stand in the order of the values, starting
    // at 0.
    list->SetSelection(static_cast<int>(setting.get()));
    GuiListBox& bound = *list;
    BindWriter([&bound, setting] {
        // Without a selection the setting stays as it is.
        if (bound.GetSelection() >= 0) setting.set(bound.GetSelection());
    });
    Keep(std::move(list));
    return bound;
}

void HouseStylePage::BindPen(int id, const StyleId& penId) {
    PenStyle* const pen = GetHouseStyle().PenStyles().Find(penId);
    // A house style that lacks the pen gets a disabled field and no writer.
    if (!pen) return EnableControl(id, false);
    // The pen is captured by pointer and used again in Apply, so it has to stay in the house style
    // for as long as the page can write.
    BindDistance(id,
                 {[pen] { return pen->Width; },
                  [this, pen](double width) { SetPenWidth(*pen, static_cast<int16_t>(width)); }});
}

void HouseStylePage::SetPenWidth(PenStyle& pen, int16_t width) {
    // An untouched width causes no edit.
    if (pen.Width == width) return;
    // The new width is set in a copy, and ChangeStyle gets old and new together with the edit
    // context, instead of the pen being altered directly.
    PenStyle changed(pen);
    changed.Width = width;
    ChangeStyle(GetHouseStyle().PenStyles(), pen, changed, GetEdit());
}

void HouseStylePage::BindStyleButton(int id, std::function<StyleId()> style) {
    // Only the state of the button is settled now. The function itself is kept and asked again at
    // each click, so its answer may change while the page is open.
    EnableControl(id, GetHouseStyle().TextStyles().Find(style()) != nullptr);
    styleButtons_.emplace_back(id, std::move(style));
}

// What is changed there stays, also when the rules are cancelled.
bool HouseStylePage::OnCommand(int id, int, HWND) {
    for (const auto& [button, getStyle] : styleButtons_) {
        if (button != id) continue;
        // Looked up anew, so a style that no longer exists opens nothing.
        if (TextStyle* const style = GetHouseStyle().TextStyles().Find(getStyle()))
            EditTextStyle(this, *style, GetMusic());
    }
    return true;
}

void HouseStylePage::EnableControls(std::initializer_list<int> ids, bool isEnabled) {
    for (const int id : ids)
        EnableControl(id, isEnabled);
}
