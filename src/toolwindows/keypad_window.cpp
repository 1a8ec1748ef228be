/*
 * Keeps the buttons in step with what is typed next or what is selected, and passes their clicks
 * on as commands of the view. Changes that may alter the buttons go to UpdateSoon, which drops a
 * search under way and starts a timer. OnTimer then asks the selection in slices and sets the
 * buttons once the search is done. GetValue reads from the tool in use if there is one, otherwise
 * from search_, so search_ has to live until the buttons are set.
 */
#include "toolwindows/keypad_window.h"

#include "commands/command.h"
#include "commands/command_table.h"
#include "commands/keypad_pages.h"
#include "commands/vellomar_command_set.h"
#include "core/resources/res_id.h"
#include "score/music.h"
#include "score/notes/note_properties.h"
#include "score/selection/common_properties.h"
#include "score/selection/music_selection_list.h"
#include "texts/tool_windows.h"
#include "toolwindows/tool_window_host.h"
#include "view/commands/keypad_commands.h"
#include "view/commands/score_view_commands.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/remembered_voice.h"
#include "view/tools/tool.h"

namespace {

constexpr int kPaletteId = 1;
// Keys never wait for the buttons (ms).
constexpr int kUpdateDelay = 20;
// Half of kUpdateDelay, so a long search leaves about 10 of every 20 ms for keys and painting.
constexpr int kSlice = 10; // of each time, for asking what is selected (ms)

} // namespace

KeypadWindow::KeypadWindow(ToolWindowHost& host)
    : VellomarToolWindow(host, {.command = Command::Keypad,
                                .settingsName = u"Keypad",
                                .size = {ToolPaletteControl::kWidth, ToolPaletteControl::kHeight},
                                .horizontal = WindowAnchors::Right,
                                .vertical = WindowAnchors::Bottom,
                                .isShown = true}),
      palette_(this, *this, kPaletteId) {
    SetText(ResId(Texts::Keypad).GetString());
    SetClientSize(ToolPaletteControl::kWidth, ToolPaletteControl::kHeight);
}

KeypadWindow::~KeypadWindow() = default;

// Changes that came while the window was hidden started no timer, so the buttons may be out of
// date. The base class goes first, because UpdateSoon does nothing until the window is visible.
void KeypadWindow::Show() {
    VellomarToolWindow::Show();
    UpdateSoon();
}

void KeypadWindow::ActiveViewChanged(ScoreView* view) {
    VellomarToolWindow::ActiveViewChanged(view);
    UpdateSoon();
}

// --- What is in force ---

void KeypadWindow::UpdateSoon() {
    // The selection may have changed under the search, so it begins again. A timer that already
    // runs is kept and serves the new search.
    search_.reset();
    if (timer_ || !IsVisible()) return;
    timer_ = GuiTimer::Start(kUpdateDelay, *this);
}

// Again and again, until all that is selected has been asked.
void KeypadWindow::OnTimer(GuiTimer*) {
    // With a tool in use no search is needed, since GetValue asks the tool.
    if (GetView() && !GetToolInUse()) {
        const MusicSelectionList& selection = GetView()->GetMusic().GetSelectionList();
        if (!search_)
            search_ = std::make_unique<CommonPropertiesSearch>(selection, GetView()->GetPart());
        // Not finished: timer_ stays, and the next tick goes on where this one stopped.
        if (!search_->Continue(kSlice)) return;
    }
    // Before search_ is dropped, because GetValue reads its results.
    UpdateButtons();
    search_.reset();
    timer_.reset();
}

ItemCreateSpec KeypadWindow::GetValue(int property) const {
    // New pitches leave the lengths as they are.
    if (property == UserProperty::Duration &&
        GetHost().GetViewOwner().GetInputMode() == Caret::Repitch)
        return ItemCreateSpec();
    if (const Tool* const tool = GetToolInUse()) return tool->GetSpec(property);
    if (!search_) return ItemCreateSpec();
    const CommonProperties& common = search_->GetProperties();
    // Selected items that differ give an empty value, just as if the property were absent.
    return common.GetState(property) == CommonProperties::State::Common ? common.GetValue(property)
                                                                        : ItemCreateSpec();
}

void KeypadWindow::UpdateButtons() {
    if (!GetView() || !IsVisible()) return;
    for (const KeypadCommandState& each :
         GetKeypadStates([this](int property) { return GetValue(property); }))
        palette_.SetButtonState(each.command, each.isInForce);
    const ItemCreateSpec voices = GetValue(UserProperty::Voice);
    const bool isAnythingSelected =
        GetView()->GetMusic().GetSelectionList().GetFirst(GetView()->GetPart());
    // With nothing selected and no voice from a tool, the flags show the voice that is remembered
    // for typing.
    palette_.ShowVoiceFlags(voices.IsEmpty() && !isAnythingSelected
                                ? GetRememberedVoice()
                                : static_cast<uint8_t>(voices.AsInt()));
}

// --- Buttons ---

void KeypadWindow::PaletteButtonUsed(int command) {
    if (GetView()) DoViewCommand(*GetView(), command);
    // The click took the focus; without this the next key would not reach the score.
    ReturnFocus();
}

String KeypadWindow::GetKeyName(int command) const {
    const VellomarCommandSet* const set = GetHost().GetViewOwner().GetCommandSet();
    const CommandState* const state = set ? set->GetCommandState(command) : nullptr;
    // Only the first of several hot keys is named.
    return state && !state->GetHotKeys().empty() ? state->GetHotKeys().front().ToString()
                                                 : String();
}

// "Crotchet (5 or Num 3)": the key that always means it, and the one of the numeric keypad that
// lies where the button does.
String KeypadWindow::GetPaletteTip(int command) const {
    String keys = GetKeyName(command);
    for (int button = 0; button < KeypadPages::kButtons; ++button) {
        if (KeypadPages::GetCommand(palette_.GetPage(), button) != command) continue;
        // Relies on the Keypad commands being numbered one after another in the order of the
        // buttons.
        const String key = GetKeyName(Command::Keypad0 + button);
        if (key.IsNotEmpty())
            keys = keys.IsEmpty() ? key : String(ResId(Texts::KeyOrKey), keys, key);
    }
    const String name = CommandTable::Get().GetCommandName(command);
    // A command without either key shows its name alone, without empty brackets.
    return keys.IsEmpty() ? name : name + u" (" + keys + u")";
}
