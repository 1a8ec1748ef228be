/*
 * Builds a toolbar from one table and keeps it in step with the score in front. The constructor,
 * Update and ShowKeys walk the same table, so a button's place, condition, pictures and tip are
 * settled by its entry. Callbacks from the window and the score lead to Update for the states and
 * ListParts for the part box, and both ask the window for its current view. Choices in the two
 * boxes go the other way, to the view's zoom or the window's parts.
 */
#include "app/mainwindow/main_toolbar.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "commands/command.h"
#include "commands/vellomar_command_set.h"
#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "dialogs/controls/zoom_combo_box.h"
#include "document/score.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"
#include "texts/score.h"
#include "view/score_view.h"

namespace {

// What must be there before a button is enabled. For IsMet, ToolWindow asks the same as Score; it
// also decides whether the button is added at all and whether Update checks it.
enum class Needs { Nothing, Score, UndoStep, RedoStep, Parts, ToolWindow };

constexpr int kControlId = 2; // in the main window
// This and the two combo numbers stand in the command field of the table, so they must differ from
// the command numbers used there.
constexpr int kSeparator = -1;
// Controls in place of commands.
constexpr int kZoomCombo = 3;
constexpr int kPartCombo = 4;
constexpr int kZoomWidth = 125;
constexpr int kPartWidth = 105;
constexpr int kListHeight = 375;

// The defaults serve the separators and combo boxes, which give no pictures and no tip. A tip of 0
// is how ShowKeys knows to pass them over.
struct ToolbarButton {
    int command;
    Needs needs = Needs::Nothing;
    GuiToolbar::PictureIds pictures{};
    int tip = 0;
    BitmapButton::Kind kind = BitmapButton::kPush;
};

constexpr ToolbarButton ToolWindow(int command, GuiToolbar::PictureIds pictures, int tip) {
    return {command, Needs::ToolWindow, pictures, tip, BitmapButton::kLatching};
}

// From left to right. tools/draw_pictures.py draws the pictures.
constexpr ToolbarButton kButtons[] = {
    {Command::NewScore,
     Needs::Nothing,
     {1000_picture, 1001_picture, 1003_picture, 1002_picture},
     1607_text},
    {Command::Open,
     Needs::Nothing,
     {1028_picture, 1029_picture, 1031_picture, 1030_picture},
     1608_text},
    {Command::Scan,
     Needs::Nothing,
     {1012_picture, 1013_picture, 1015_picture, 1014_picture},
     1707_text},
    {Command::Save,
     Needs::Score,
     {1008_picture, 1009_picture, 1011_picture, 1010_picture},
     1610_text},
    {Command::ExportAudio,
     Needs::Score,
     {1105_picture, 1106_picture, 1108_picture, 1107_picture},
     4158_text},
    {Command::Print,
     Needs::Score,
     {1036_picture, 1037_picture, 1039_picture, 1038_picture},
     1611_text},
    {Command::Undo,
     Needs::UndoStep,
     {1020_picture, 1021_picture, 1023_picture, 1022_picture},
     1705_text},
    {Command::Redo,
     Needs::RedoStep,
     {1056_picture, 1057_picture, 1059_picture, 1058_picture},
     1706_text},
    {kSeparator},
    {Command::ZoomTool,
     Needs::Score,
     {1024_picture, 1025_picture, 1027_picture, 1026_picture},
     2022_text},
    {kZoomCombo, Needs::Score},
    {Command::FocusOnStaves,
     Needs::Score,
     {1113_picture, 1114_picture, 1116_picture, 1115_picture},
     4123_text},
    {Command::TransposingScore,
     Needs::Score,
     {1016_picture, 1017_picture, 1019_picture, 1018_picture},
     4126_text,
     BitmapButton::kLatching},
    {kPartCombo, Needs::Parts},
    {Command::SwitchScoreAndPart,
     Needs::Parts,
     {3302_picture, 3303_picture, 3305_picture, 3304_picture},
     4313_text},
    {kSeparator},
    {Command::Help,
     Needs::Nothing,
     {1092_picture, 1093_picture, 1095_picture, 1094_picture},
     9002_text},
    ToolWindow(Command::Navigator, {3309_picture, 3310_picture, 3311_picture, 3309_picture},
               9208_text),
    ToolWindow(Command::Keypad, {3312_picture, 3313_picture, 3314_picture, 3312_picture},
               1620_text),
    ToolWindow(Command::Playback, {3315_picture, 3316_picture, 3317_picture, 3315_picture},
               4201_text),
    ToolWindow(Command::Mixer, {3318_picture, 3319_picture, 3320_picture, 3318_picture}, 9813_text),
    ToolWindow(Command::Parts, {3330_picture, 3331_picture, 3332_picture, 3330_picture},
               12367_text),
    ToolWindow(Command::Video, {3324_picture, 3325_picture, 3326_picture, 3324_picture}, 4195_text),
    ToolWindow(Command::Properties, {3327_picture, 3328_picture, 3329_picture, 3327_picture},
               1619_text),
    ToolWindow(Command::HideToolWindows, {3306_picture, 3307_picture, 3308_picture, 3306_picture},
               4308_text),
};

// Tests only the situation, not whether the user has switched the command off; Update adds that.
bool IsMet(Needs needs, const VellomarMainWindow& window) {
    if (needs == Needs::Nothing) return true;
    const ScoreView* const view = window.GetCurrentView();
    // The remaining needs all presuppose a score in front, so the cases below may use view freely.
    if (!view) return false;
    const EditHistory& history = view->GetMusic().GetHistory();
    switch (needs) {
    case Needs::UndoStep:
        return history.UndoSteps().Newest();
    case Needs::RedoStep:
        return history.RedoSteps().Newest();
    case Needs::Parts:
        return window.GetParts().HasParts();
    // Score and ToolWindow end here: the view that was found above is enough.
    default:
        return true;
    }
}

} // namespace

// The boxes are made before the loop because it places them among the buttons.
MainToolbar::MainToolbar(VellomarMainWindow& window)
    : GuiToolbar(&window, kControlId), window_(window),
      zoom_(new ZoomComboBox(this, this, kZoomCombo, kZoomWidth, kListHeight)),
      parts_(new GuiComboBox(this, this, kPartCombo, 0, 0, kPartWidth, kListHeight, false,
                             GuiComboBox::kDropDownList)) {
    SetOwner(&window);
    // Scan appears only with a scanning program, and tool window buttons only if the window
    // carries out their command. An entry may therefore have no button, which is why later passes
    // ask HasItem.
    for (const ToolbarButton& button : kButtons) {
        if (button.command == kSeparator)
            AddSeparator();
        else if (button.command == kZoomCombo)
            AddControl(zoom_.get());
        else if (button.command == kPartCombo)
            AddControl(parts_.get());
        else if (button.command == Command::Scan
                     ? window.HasScanningProgram()
                     : button.needs != Needs::ToolWindow || window.CarriesOut(button.command))
            AddBitmapButton(button.command, button.pictures, button.tip, true, button.kind);
    }
    ShowKeys();
    Update();
}

MainToolbar::~MainToolbar() {
    // Stops listening to the score, which would otherwise keep a pointer to a toolbar that is
    // gone. Update and ListParts still run from here, so the window must be able to answer when
    // the toolbar is destroyed.
    ActiveViewChanged(nullptr);
}

void MainToolbar::ActiveViewChanged(ScoreView* view) {
    // The old score is left before the new one is joined, so moving between two views of one score
    // still ends with a single registration.
    if (score_) score_->RemoveListener(*this);
    score_ = view ? &view->GetScore() : nullptr;
    if (score_) score_->AddListener(*this);
    SetKeyTarget(view ? static_cast<GuiWindow*>(view) : &window_);
    // Both calls ask the window for its view rather than taking this parameter, so the window must
    // have changed its current view before it calls.
    Update();
    ListParts();
    // Without a view, the box keeps the last zoom it showed.
    if (view) zoom_->SetZoom(view->GetViewTransform().zoom);
}

void MainToolbar::ViewPartChanged(ScoreView&) {
    Update();
    ListParts();
}

void MainToolbar::PartsChanged() {
    Update();
    ListParts();
}

void MainToolbar::ToolWindowShown(int command, bool isShown) {
    if (HasItem(command)) SetItemChecked(command, isShown);
}

void MainToolbar::ViewChanged(ScoreView& view, const EditContext* edit) {
    // Changes that come with an edit leave the zoom box alone, and so do views that are not in
    // front.
    if (!edit && &view == window_.GetCurrentView()) zoom_->SetZoom(view.GetViewTransform().zoom);
}

void MainToolbar::Update() {
    const ScoreView* const view = window_.GetCurrentView();
    for (const ToolbarButton& button : kButtons) {
        if (!HasItem(button.command)) continue;
        // Who may not see the parts has no list of them either.
        const int command = button.command == kPartCombo ? Command::Parts : button.command;
        // The part box has no command of its own, so the command set is asked about Parts in its
        // place.
        EnableItem(button.command,
                   IsMet(button.needs, window_) && window_.IsCommandEnabled(command));
    }
    for (const ToolbarButton& button : kButtons)
        if (button.needs == Needs::ToolWindow && HasItem(button.command))
            SetItemChecked(button.command, window_.IsToolWindowShown(button.command));
    // Null exactly when view is, so the tests of rules below also guard their uses of view.
    const MusicOptions* const rules = view ? &view->GetMusic().GetEngravingRules() : nullptr;
    SetItemChecked(Command::TransposingScore, rules && rules->GetTransposingScore(view->GetPart()));
    SetItemChecked(Command::FocusOnStaves, rules && rules->GetFocusOnStaves(view->GetPart()));
}

// The tip of a button ends with its key.
void MainToolbar::ShowKeys() {
    const VellomarCommandSet* const commands = window_.GetCommandSet();
    // The command set may not be there yet; CommandSetChanged then brings the keys later.
    if (!commands) return;
    for (const ToolbarButton& button : kButtons) {
        KeyCode key;
        if (button.tip == 0 || !HasItem(button.command)) continue;
        // The text is read from the resources each time, so keys do not pile up when shortcuts
        // change. A text like “Open...” with a key shown as K becomes “Open (K)”; without a key it
        // stays “Open”.
        String tip = ResId(button.tip).GetString().Replace(u"...", u"");
        if (commands->GetShortcutMap().FindKey(button.command, key))
            tip += u" (" + key.ToString() + u")";
        SetTip(button.command, tip);
    }
}

void MainToolbar::CommandSetChanged(const VellomarCommandSet&) {
    ShowKeys();
    Update();
}

// Keeps the rows of the box and partIds_ in the same order, the full score at 0. Parts 3 and 7
// give the ids full score, 3, 7, so row 1 means part 3. Without a view both stay empty.
void MainToolbar::ListParts() {
    parts_->Clear();
    partIds_.clear();
    const ScoreView* const view = window_.GetCurrentView();
    if (!view) return;
    const MusicParts& parts = view->GetMusic().GetParts();
    partIds_ = parts.GetPartsInScoreOrder();
    partIds_.insert(partIds_.begin(), kFullScore);
    for (const int32_t part : partIds_) {
        const String name = parts.GetName(part);
        const bool isNamelessScore = part == kFullScore && name.IsEmpty();
        parts_->AddString(isNamelessScore ? ResId(Texts::FullScore).GetString() : name);
        // The row just added is the last one, hence the count minus one.
        if (part == view->GetPart().part) parts_->SetSelection(parts_->GetCount() - 1);
    }
}

void MainToolbar::OnComboSelectionChanged(GuiComboBox* combo) {
    if (combo == zoom_.get()) return ApplyZoom();
    const int chosen = parts_->GetSelection();
    // No selection gives a negative row, and that is ignored.
    if (chosen >= 0 && chosen < static_cast<int>(partIds_.size()))
        window_.GetParts().ShowPart(partIds_[chosen]);
}

void MainToolbar::OnComboEnter(GuiComboBox* combo) {
    if (combo == zoom_.get() && !zoom_->IsDroppedDown()) ApplyZoom(); // else the list chooses
}

// Keys go on where the music is.
void MainToolbar::OnComboClosedUp(GuiComboBox*) {
    if (ScoreView* const view = window_.GetCurrentView()) view->SetFocus();
}

// A size that was typed counts, wherever the user goes next.
void MainToolbar::OnComboLostFocus(GuiComboBox* combo) {
    ScoreView* const view = window_.GetCurrentView();
    // Shows spares the view a second zoom when the box already agrees with it. The focus is not
    // moved here, because the user is already on the way elsewhere.
    if (view && combo == zoom_.get() && !zoom_->Shows(view->GetViewTransform().zoom))
        view->ZoomTo(zoom_->GetZoom());
}

void MainToolbar::ApplyZoom() {
    ScoreView* const view = window_.GetCurrentView();
    if (!view) return;
    // Zooming comes before the change of focus: that change can lead to OnComboLostFocus, which
    // compares the box with the zoom of the view.
    view->ZoomTo(zoom_->GetZoom());
    view->SetFocus();
}
