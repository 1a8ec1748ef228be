/*
 * Shows what the selected items have in common, or what the tool in use has set, and turns changes
 * to the controls into edits. UpdateSoon starts a timer whose ticks search the selection in
 * slices; once the search is done, ShowValues fills the open sections. The other way, OnCommand
 * sends a choice or click straight to ApplyControl, and typed text after a pause by way of
 * ApplyTyped. Two members keep these paths apart: isFilling_ stops values that are being shown
 * from coming back as commands, and typedField_ marks text that isn't applied yet, so that an
 * update leaves it alone.
 */
#include "toolwindows/properties/properties_window.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "core/text/typed_number.h"
#include "core/tree/tree_node.h"
#include "dialogs/controls/bar_rest_combo_box.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/controls.h"
#include "platform/keys.h"
#include "platform/window.h"
#include "score/bars/changed_bars.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"
#include "texts/commands.h"
#include "texts/editing.h"
#include "texts/properties.h"
#include "toolwindows/properties/property_text.h"
#include "toolwindows/properties/stave_properties.h"
#include "toolwindows/tool_window_host.h"
#include "view/commands/score_view_commands.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/text/score_view_text.h"
#include "view/text/string_editor.h"
#include "view/tools/tool.h"

#include <algorithm>
#include <utility>

namespace {

using State = CommonProperties::State;

// Just the controls that the code below names itself; the others are reached through
// GetPropertyControls. The numbers must match the controls in the sections' dialogs.
enum Control {
    kInstrumentName = 411,
    kBarNumber = 412,
    kBeat = 445,
    kX = 446,
    kY = 448,
    kPitch = 11095,
    kStaveType = 490,
    kSmallStave = 494,
    kFont = 466,
    kTextSize = 462,
    kBold = 468,
    kItalic = 471,
    kUnderline = 474,
};

// Changes that come while the timer runs share its update.
constexpr int kUpdateDelay = 20;  // ms: keys never wait for the window
constexpr int kSlice = 10;        // ms of each time, for asking what is selected
// Each change to the text starts this wait again: with two keys 300 ms apart, the text is applied
// 700 ms after the second.
constexpr int kTypingDelay = 700; // ms after the last key
const String kMixed = u"--"_s;

constexpr int kStyle =
    GuiPopupWindow::kCaption | GuiPopupWindow::kSystemMenu | GuiPopupWindow::kToolWindow;

} // namespace

PropertiesWindow::PropertiesWindow(ToolWindowHost& host)
    : VellomarToolWindow(host, {.command = Command::Properties,
                                .settingsName = u"Properties",
                                .size = {200, 140},
                                .horizontal = WindowAnchors::Right,
                                .vertical = WindowAnchors::Centre,
                                .style = kStyle}) {
    SetText(ResId(Texts::Properties).GetString());
    // The order of the setups is also the order on screen, from the top down, and the numbering
    // under which SavePlacement stores the sections.
    for (const PropertySectionSetup& setup : GetPropertySections())
        sections_.push_back(std::make_unique<PropertySection>(*this, *this, setup));
    Arrange();
}

PropertiesWindow::~PropertiesWindow() {
    // With no field marked, an ApplyTyped that comes during the destruction applies nothing. The
    // sections are cleared here, in the body, while the window's other members still exist.
    typedField_ = 0;
    sections_.clear(); // fields lose the focus as they go
}

void PropertiesWindow::Show() {
    FitToScreen(nullptr);
    VellomarToolWindow::Show();
    // Must follow the base class's Show, because UpdateSoon does nothing while the window is
    // hidden.
    UpdateSoon();
}

void PropertiesWindow::ActiveViewChanged(ScoreView* view) {
    // Cleared before the base class changes the view. A typing timer may still run out afterwards,
    // but ApplyTyped then finds no field and only asks for an update.
    typedField_ = 0; // it was meant for another score
    house_ = nullptr;
    for (const auto& section : sections_)
        section->ForgetStyles();
    VellomarToolWindow::ActiveViewChanged(view);
    UpdateSoon();
}

void PropertiesWindow::ViewChanged(ScoreView& view, const EditContext* edit) {
    if (!edit || &view != GetView()) return;
    const ChangedBars& changes = edit->Changes();
    // ShowValues notices another house style by its address alone. A change within the same one is
    // invisible to it, so the pointer is dropped here to have the style lists filled again.
    if (changes.TextStylesChanged() || changes.StaveTypesChanged() || changes.HouseStyleChanged())
        house_ = nullptr;
    UpdateSoon();
}

void PropertiesWindow::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(GetClientRectangle(), GetSystemColour(COLOR_BTNFACE));
}

void PropertiesWindow::SavePlacement(TreeNode& node) const {
    VellomarToolWindow::SavePlacement(node);
    // Sections are stored by position, as "Section 0", "Section 1" and so on. If their order
    // changes, placements that were saved earlier open different sections.
    for (size_t i = 0; i < sections_.size(); ++i)
        node.AddChild(u"Section "_s + String(static_cast<int>(i)), sections_[i]->IsOpen());
}

void PropertiesWindow::LoadPlacement(const TreeNode& node) {
    VellomarToolWindow::LoadPlacement(node);
    for (size_t i = 0; i < sections_.size(); ++i)
        sections_[i]->SetOpen(node.GetBool(u"Section "_s + String(static_cast<int>(i))));
    // The stored sections may need more height than this screen has, so some may be closed again
    // at once.
    FitToScreen(nullptr);
}

// --- Layout ---

void PropertiesWindow::SectionPressed(PropertySection& section) {
    section.SetOpen(!section.IsOpen());
    // A section that was just opened is spared, or it could be the one that closes to make room.
    // The update afterwards is needed because ShowValues skips closed sections, so the controls of
    // a newly opened one may be out of date.
    FitToScreen(section.IsOpen() ? &section : nullptr);
    UpdateSoon();
    ReturnFocus();
}

// Closes sections that the screen has no room for.
void PropertiesWindow::FitToScreen(const PropertySection* spared) {
    const RECT area = GetWorkArea();
    // What the caption and borders add to the height of the sections.
    const int frame = GetHeight() - GetClientRectangle().bottom;
    const auto getHeight = [&] {
        int height = frame;
        for (const auto& section : sections_)
            height += section->GetHeight();
        return height;
    };
    // Each turn closes one open section, the one with the lowest closePriority, and the first of
    // equals. With 800 pixels of room, a frame of 30 and sections of 300, 300 and 250, the height
    // is 880; if one of 300 shrinks to 20, it is 600 and the loop ends.
    while (getHeight() > area.bottom - area.top) {
        PropertySection* next = nullptr;
        for (const auto& section : sections_)
            if (section->IsOpen() && section.get() != spared &&
                (!next || section->GetSetup().closePriority < next->GetSetup().closePriority))
                next = section.get();
        // Nothing is left to close but perhaps the spared section, so the window stays taller than
        // the work area.
        if (!next) break;
        next->SetOpen(false);
    }
    Arrange();
}

// Stacks the sections without gaps and fits the window around them. The first section gives the
// width, so there must be at least one. To be called after a section opens or closes, since that
// changes the height.
void PropertiesWindow::Arrange() {
    int y = 0;
    for (const auto& section : sections_) {
        section->Place(y);
        y += section->GetHeight();
    }
    SetClientSize(sections_.front()->GetWidth(), y);
    KeepOnScreen();
    Invalidate();
}

// The control must belong to one of the sections: the result of the search is used without a test.
PropertySection& PropertiesWindow::GetSection(int control) const {
    return **std::find_if(sections_.begin(), sections_.end(),
                          [&](const auto& section) { return section->HasControl(control); });
}

// --- Showing ---

void PropertiesWindow::UpdateSoon() {
    // What was found so far may no longer hold, so the next tick starts a new search. A timer that
    // already runs is kept, so that a stream of changes can't keep putting off the first tick.
    search_.reset();
    if (updating_ || !IsVisible()) return;
    updating_ = GuiTimer::Start(kUpdateDelay, *this);
}

// Serves both timers. The update timer goes on ticking until updating_ is reset, which is how an
// unfinished search gets its next slice. With a tool in use there is no search, as GetValue asks
// the tool instead.
void PropertiesWindow::OnTimer(GuiTimer* timer) {
    if (timer == typing_.get()) return ApplyTyped();
    if (GetView() && !GetToolInUse()) {
        const MusicSelectionList& selection = GetView()->GetMusic().GetSelectionList();
        if (!search_)
            search_ = std::make_unique<CommonPropertiesSearch>(selection, GetView()->GetPart());
        if (!search_->Continue(kSlice)) return; // goes on next time
        shown_ = search_->GetProperties();
        search_.reset();
    }
    updating_.reset();
    if (GetView()) ShowValues();
}

// For a tool the state is Common or Missing, never Mixed. A Missing property comes with an empty
// value, so callers must look at the state or at IsEmpty before they use the number.
ItemCreateSpec PropertiesWindow::GetValue(int property, State& state) const {
    if (const Tool* const tool = GetToolInUse()) {
        const bool isOffered = tool->GetAcceptedKinds().Contains(property);
        state = isOffered ? State::Common : State::Missing;
        return isOffered ? tool->GetSpec(property) : ItemCreateSpec();
    }
    state = shown_.GetState(property);
    return state == State::Missing ? ItemCreateSpec() : shown_.GetValue(property);
}

// The order matters: the stave and the text being edited come last, since they set the state of
// controls that the loops may have set already.
void PropertiesWindow::ShowValues() {
    isFilling_ = true;
    const HouseStyle& house = GetView()->GetMusic().GetHouseStyle();
    // The lists of styles are filled before the values are shown, because a name can only be
    // selected once it is in its list.
    if (std::exchange(house_, &house) != &house)
        for (const auto& section : sections_)
            section->FillStyles(GetView()->GetMusic());
    for (const PropertyControl& control : GetPropertyControls()) {
        if (!GetSection(control.control).IsOpen() || control.control == typedField_) continue;
        State state = State::Missing;
        const ItemCreateSpec value = GetValue(control.property, state);
        ShowControl(control, state, value);
        GetSection(control.control)
            .EnableWithArrows(control.control, state != State::Missing && CanChange());
    }
    // A second pass, because a field may depend on a switch that comes after it in the table. It
    // only disables; the first pass enables the field again when its switch is back on.
    for (const PropertyControl& each : GetPropertyControls()) {
        if (each.field.neededSwitch < 0) continue;
        PropertySection& section = GetSection(each.control);
        if (!section.GetDialog().IsButtonChecked(GetControlOfProperty(each.field.neededSwitch)))
            section.EnableWithArrows(each.control, false);
    }
    ShowStave();
    if (GetView()->GetTextEditor().IsEditing()) ShowEditedText();
    isFilling_ = false;
}

void PropertiesWindow::ShowControl(const PropertyControl& control, State state,
                                   const ItemCreateSpec& value) {
    const int id = control.control;
    PropertySection& section = GetSection(id);
    GuiComboBox* const list = section.FindList(id);
    const bool isKnown = state == State::Common && !value.IsEmpty();
    switch (control.kind) {
    case PropertyKind::Switch:
        return section.GetDialog().CheckButton(id, value.AsBool(), state == State::Mixed);
    case PropertyKind::Choice:
    case PropertyKind::Notehead:
        return list->SetSelection(isKnown ? value.AsInt() : -1);
    case PropertyKind::BarRest:
        return section.GetBarRests()->SetSymbol(isKnown ? value.AsInt() : -1);
    case PropertyKind::Visibility:
        // The list runs opposite to the value: item 0 stands for 1 and item 1 for 0. ReadControl
        // turns it back in the same way.
        return list->SetSelection(isKnown ? value.AsInt() == 0 : -1);
    case PropertyKind::Name:
        // Cleared first, so that a name missing from the list doesn't leave the previous one
        // selected.
        list->SetSelection(-1);
        if (isKnown) list->SelectString(value.AsText());
        return;
    default:
        return ShowField(control, state, value);
    }
}

void PropertiesWindow::ShowField(const PropertyControl& control, State state,
                                 const ItemCreateSpec& value) {
    const int id = control.control;
    const MusicOptions& rules = GetView()->GetMusic().GetEngravingRules();
    const PartSelection& part = GetView()->GetPart();
    PropertySection& section = GetSection(id);
    const String typed = section.GetDialog().GetControlText(id);
    const String shown =
        state == State::Mixed ? kMixed : FormatProperty(control.kind, value, rules, part);
    // "1.5" that was just typed doesn't become "1.50" under the caret.
    const bool isTyping = ::GetFocus() == section.GetDialog().GetControl(id);
    // The text stays if it already means the value. In a field without the focus it must also read
    // as the same number as the formatted text; otherwise it is rewritten. Mixed values always
    // show the mark.
    const bool isThere = state == State::Common && !value.IsEmpty() &&
                         ParseProperty(control, typed, rules, part).Equals(value) &&
                         (isTyping || TypedNumber(typed) == TypedNumber(shown));
    if (!isThere) section.ShowText(id, shown);
}

void PropertiesWindow::ShowStave() {
    const StaveProperties place(*GetView());
    SetText(GetToolInUse() ? ResId(Texts::CreateWithTool).GetString() + GetToolInUse()->GetName()
                           : place.GetTitle());
    const bool isLine = place.IsLine();
    const std::pair<int, String> labels[] = {
        {kInstrumentName, place.GetInstrumentText()},
        {kBarNumber, place.GetBarText()},
        {kBeat, place.GetBeatText()},
        {kPitch, place.GetPitchText()},
        {kX, ResId(isLine ? Texts::XOfLineStart : Texts::XOfObject)},
        {kY, ResId(isLine ? Texts::YOfLineStart : Texts::YOfObject)}};
    for (const auto& [id, text] : labels)
        GetSection(id).ShowText(id, text);

    PropertySection& section = GetSection(kStaveType);
    // A negative limit in the first list means there is no single stave to change, so the stave
    // controls are disabled together.
    const bool isOne = CanChange() && place.GetLimit(StaveProperties::kLimitLists[0]) >= 0;
    section.FindList(kStaveType)->SelectString(place.GetStaveTypeName());
    section.GetDialog().CheckButton(kSmallStave, place.IsSmall());
    for (const int id : StaveProperties::kLimitLists) {
        GuiComboBox* const list = section.FindList(id);
        // A limit that has no item of its own leaves the list blank.
        if (list->SelectItemData(place.GetLimit(id)) < 0) list->SetSelection(-1);
    }
    for (const int id : {kStaveType, kSmallStave})
        section.EnableWithArrows(id, isOne);
    for (const int id : StaveProperties::kLimitLists)
        section.EnableWithArrows(id, isOne);
}

// The characters at the caret, in place of the whole text.
void PropertiesWindow::ShowEditedText() {
    const StringEditor& editor = *GetView()->GetTextEditor().GetEditor();
    PropertySection& section = GetSection(kTextSize);
    for (const int id : {kFont, kTextSize, kBold, kItalic, kUnderline})
        section.EnableWithArrows(id, true);
    const CharacterLook look = editor.GetLook();
    section.GetDialog().CheckButton(kBold, look.bold);
    section.GetDialog().CheckButton(kItalic, look.italic);
    section.GetDialog().CheckButton(kUnderline, look.underline);
    section.FindList(kFont)->SetSelection(-1);
    section.FindList(kFont)->SelectString(editor.GetFont());
    // The size is still being typed; the other controls are up to date by now.
    if (typedField_ == kTextSize) return;
    const int size = editor.GetTextSize();
    const PropertyControl& control = *FindPropertyControl(kTextSize);
    // A size that isn't positive is passed as an empty value, which makes ShowField replace the
    // text that is there.
    ShowField(control, State::Common,
              size > 0 ? ItemCreateSpec::FromInteger(control.property, size) : ItemCreateSpec());
}

// --- Changing ---

// While a score plays, it stays as it is.
bool PropertiesWindow::CanChange() const {
    return GetView()->GetMode() == ScoreView::Normal;
}

bool PropertiesWindow::OnCommand(int id, int code, HWND) {
    // Filling the controls sends the same notifications as the user does. Without this test,
    // showing a value would apply it.
    if (isFilling_ || !GetView()) return false;
    const bool isList = GetSection(id).FindList(id) != nullptr;
    if (isList && code == CBN_CLOSEUP) ReturnFocus();
    if (code == EN_CHANGE && !isList) {
        typedField_ = id;
        typing_ = GuiTimer::Start(kTypingDelay, *this);
    } else if (isList ? code == CBN_SELCHANGE : code == BN_CLICKED) {
        ApplyControl(id);
        if (!isList) ReturnFocus();
    }
    return false;
}

void PropertiesWindow::ApplyTyped() {
    typing_.reset();
    // Cleared before the value is applied, so that the coming update may write to the field again.
    // Without typed text this only asks for an update.
    const int field = std::exchange(typedField_, 0);
    if (field && GetView()) ApplyControl(field);
    UpdateSoon(); // a field that is left shows what became of its text
}

// Whoever saves while he types goes on typing.
bool PropertiesWindow::HandleFieldKey(KeyCode key) {
    // Escape applies the text just as Return does; it doesn't discard it. Tab applies it too, but
    // is then passed on to the view.
    const bool isEnd = key.GetKey() == VK_RETURN || key.GetKey() == VK_ESCAPE;
    const bool isTab = key.GetKey() == VK_TAB;
    if (isEnd || isTab) {
        ApplyTyped();
        ReturnFocus();
    }
    if (isEnd) return true;
    ScoreView* const view = GetView();
    if (!view || !(isTab || IsShortcutWhileTyping(*view, key))) return false;
    // Queued, so that the view handles the key after this call has returned.
    view->DoLater([view, key] { HandleViewKeyDown(*view, key, 1); });
    return true;
}

// The first taker wins: the text being edited, then the stave, then the property of the selection
// or tool. Bold, for example, changes characters while a text is edited, and the selected items
// otherwise.
void PropertiesWindow::ApplyControl(int id) {
    if (GetView()->GetTextEditor().IsEditing() && ApplyToEditedText(id)) return;
    if (ApplyToStave(id)) return;
    const PropertyControl* const control = FindPropertyControl(id);
    if (!control) return;
    State state = State::Missing;
    const ItemCreateSpec current = GetValue(control->property, state);
    const ItemCreateSpec value = ReadControl(*control);
    // Over mixed values even an equal value counts as new, since some of the items still differ
    // from it.
    const bool isNew = state == State::Mixed || !value.Equals(current);
    if (!value.IsEmpty() && isNew) Apply(value);
    UpdateSoon();
}

ItemCreateSpec PropertiesWindow::ReadControl(const PropertyControl& control) const {
    const int id = control.control;
    PropertySection& section = GetSection(id);
    const GuiComboBox* const list = section.FindList(id);
    // A switch gives the opposite of the known value, not what its box shows: if the property is
    // on, the result is off.
    if (control.kind == PropertyKind::Switch) {
        State state = State::Missing; // what the box shows may be neither on nor off
        return ItemCreateSpec::FromSwitches(control.property,
                                            !GetValue(control.property, state).AsBool());
    }
    if (!list)
        return ParseProperty(control, section.GetDialog().GetControlText(id),
                             GetView()->GetMusic().GetEngravingRules(), GetView()->GetPart());
    if (control.kind == PropertyKind::Name)
        return ItemCreateSpec::FromText(control.property, list->GetText());
    const int choice = control.kind == PropertyKind::BarRest ? section.GetBarRests()->GetSymbol()
                                                             : list->GetSelection();
    // Nothing is chosen; the empty result makes ApplyControl leave the score alone.
    if (choice < 0) return {};
    const bool isVisibility = control.kind == PropertyKind::Visibility;
    return ItemCreateSpec::FromInteger(control.property, isVisibility ? choice == 0 : choice);
}

void PropertiesWindow::Apply(const ItemCreateSpec& value) {
    // A tool takes the value for what it will create, so the score isn't edited here.
    if (GetToolInUse()) return GetHost().GetViewOwner().ForwardToolInput(value);
    Music& music = GetView()->GetMusic();
    // While a new text is being written, the change is made without a step of its own to undo, and
    // is announced by hand.
    if (GetView()->GetTextEditor().IsWritingNew()) { // no step before it is in the history itself
        const EditContext edit(GetView()->GetPart(), nullptr);
        SelectionEditor(music, edit).SetProperty(value);
        return music.NotifyChanges(edit);
    }
    const ScopedEdit edit = GetView()->BeginEdit(Texts::Change);
    SelectionEditor(music, edit).SetProperty(value);
}

// False: the control means something else.
bool PropertiesWindow::ApplyToStave(int id) {
    StaveProperties place(*GetView());
    GuiComboBox* const list = GetSection(id).FindList(id);
    if (id == kStaveType)
        place.SetStaveType(list->GetText());
    else if (id == kSmallStave)
        place.SetSmall(!place.IsSmall());
    else if (std::ranges::find(StaveProperties::kLimitLists, id) !=
             std::end(StaveProperties::kLimitLists))
        place.SetLimit(id, static_cast<int>(list->GetItemData(list->GetSelection())));
    else
        return false;
    return true;
}

// The characters that are selected on the page, or typed next.
bool PropertiesWindow::ApplyToEditedText(int id) {
    StringEditor& editor = *GetView()->GetTextEditor().GetEditor();
    switch (id) {
    case kBold:
        editor.ToggleBold();
        return true;
    case kItalic:
        editor.ToggleItalic();
        return true;
    case kUnderline:
        editor.ToggleUnderline();
        return true;
    case kFont:
        editor.SetFont(GetSection(id).FindList(id)->GetText());
        return true;
    case kTextSize:
        // Text that gives no size leaves the size as it is. The answer is still true, or
        // ApplyControl would go on and try the same text on the selected items.
        if (const ItemCreateSpec size = ReadControl(*FindPropertyControl(id)); !size.IsEmpty())
            editor.SetTextSize(size.AsInt());
        return true;
    default:
        return false;
    }
}
