/*
 * Keeps the floating windows around the score and decides which are on the screen. That depends on
 * two things: what the user asked for, kept by each window, and areHidden_, which covers them all.
 * SetShown and ToggleAll change these and report to the main window's observers. The rest passes
 * requests of the tool windows on to the main window, which has to outlive the list.
 */
#include "app/mainwindow/tool_window_list.h"

#include "app/application/vellomar_application.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/playback/vellomar_main_window_play.h"
#include "commands/command.h"
#include "core/tree/tree_node.h"
#include "gui/frame/mdi_client_window.h"
#include "toolwindows/keypad_window.h"
#include "toolwindows/mixer.h"
#include "toolwindows/parts/virtual_parts_window.h"
#include "toolwindows/properties/properties_window.h"
#include "toolwindows/radar.h"
#include "toolwindows/transport_window.h"
#include "toolwindows/video_window.h"

#include <algorithm>

namespace {

template <typename Window>
std::unique_ptr<Window> Make(ToolWindowList& owner, const WChar* name) {
    // Logged before the window is made, so that the log names the one at which a start got stuck.
    VellomarApplication::StartupLog(u"Creating tool windows: "_s + name);
    return std::make_unique<Window>(owner);
}

} // namespace

// Each window gets the list while it is still being filled: window_ and areHidden_ are set by
// then, but Find knows only the windows made before.
ToolWindowList::ToolWindowList(VellomarMainWindow& window) : window_(window) {
    windows_.push_back(Make<KeypadWindow>(*this, u"Keypad"));
    windows_.push_back(Make<PropertiesWindow>(*this, u"Properties"));
    windows_.push_back(Make<VirtualPartsWindow>(*this, u"Virtual Parts"));
    windows_.push_back(Make<Radar>(*this, u"Radar"));
    windows_.push_back(Make<TransportWindow>(*this, u"Transport"));
    windows_.push_back(Make<Mixer>(*this, u"Mixer"));
    windows_.push_back(Make<VideoWindow>(*this, u"Video"));
}

ToolWindowList::~ToolWindowList() = default;

VellomarToolWindow* ToolWindowList::Find(int command) const {
    const auto found = std::find_if(windows_.begin(), windows_.end(), [&](const auto& window) {
        return window->GetCommand() == command;
    });
    return found == windows_.end() ? nullptr : found->get();
}

// Goes by what is on the screen and not by the user's wish, so a window that is hidden along with
// the others gets shown.
void ToolWindowList::Toggle(VellomarToolWindow& window) {
    SetShown(window, !window.IsVisible());
}

// One that is asked for while all are hidden comes alone.
void ToolWindowList::SetShown(VellomarToolWindow& window, bool isShown) {
    if (isShown && areHidden_) {
        // The wishes are cleared before areHidden_ is lifted: otherwise the windows that were open
        // before would count as wanted again.
        for (const auto& each : windows_)
            each->SetShownByUser(false);
        areHidden_ = false;
        window_.GetObservers().ToolWindowShown(Command::HideToolWindows, false);
    }
    // Hiding a window while all are hidden skips the step above and changes only its own wish, so
    // it stays away when the others return.
    window.SetShownByUser(isShown);
    window.UpdateVisibility();
    if (window.IsVisible()) window.KeepOnScreen();
    window_.GetObservers().ToolWindowShown(window.GetCommand(), isShown);
}

bool ToolWindowList::IsShown(int command) const {
    if (command == Command::HideToolWindows) return areHidden_;
    const VellomarToolWindow* const window = Find(command);
    return window && window->IsVisible();
}

std::vector<const GuiWindow*> ToolWindowList::GetVisible() const {
    std::vector<const GuiWindow*> visible;
    for (const auto& window : windows_)
        if (window->IsVisible()) visible.push_back(window.get());
    return visible;
}

void ToolWindowList::ToggleAll() {
    // Flipped before the loop, because the windows can read it through AreToolWindowsHidden when
    // they update. Their own wishes stay untouched, which is how a second call finds the former
    // state again.
    areHidden_ = !areHidden_;
    for (const auto& window : windows_) {
        window->UpdateVisibility();
        // Asks the window instead of reporting the opposite of areHidden_: one that the user had
        // closed stays hidden when the others return.
        window_.GetObservers().ToolWindowShown(window->GetCommand(), window->IsVisible());
    }
    window_.GetObservers().ToolWindowShown(Command::HideToolWindows, areHidden_);
}

void ToolWindowList::SetAlpha(int alpha, int videoAlpha) {
    for (const auto& window : windows_)
        window->SetLayeredAlpha(window->GetCommand() == Command::Video ? videoAlpha : alpha);
}

void ToolWindowList::Load(const TreeNode& preferences) {
    // A window without a stored node keeps the placement it has.
    for (const auto& window : windows_)
        if (const TreeNode* const stored = preferences.FindChild(window->GetSettingsName()))
            window->LoadPlacement(*stored);
}

void ToolWindowList::Store(TreeNode& preferences) const {
    for (const auto& window : windows_) {
        auto stored = std::make_unique<TreeNode>(window->GetSettingsName());
        window->SavePlacement(*stored);
        preferences.SetChild(std::move(stored));
    }
}

// --- For the windows ---

GuiWindow& ToolWindowList::GetFrame() {
    return window_;
}

ScoreViewOwner& ToolWindowList::GetViewOwner() {
    return window_;
}

TransportHost& ToolWindowList::GetTransport() {
    // GetPlay follows a pointer, so playback has to exist before a tool window asks for it. The
    // main window starts it before it makes this list.
    return window_.GetPlay();
}

PlaybackPreferences& ToolWindowList::GetPlaybackPreferences() {
    return window_.GetPreferences().playback;
}

SamplerManager& ToolWindowList::GetSamplePlayer() const {
    return window_.GetSamplePlayer();
}

PartsHost& ToolWindowList::GetPartsHost() {
    return window_.GetParts();
}

NotAgainMessages& ToolWindowList::GetNotAgainMessages() {
    return window_.GetNotAgainMessages();
}

bool ToolWindowList::CarriesOut(int command) const {
    return window_.CarriesOut(command);
}

OpenScore* ToolWindowList::FindScore(const ScoreView& view) const {
    return window_.GetScores().FindOf(view);
}

VideoClip* ToolWindowList::GetFilm(const OpenScore& score) const {
    return window_.GetFilm(score);
}

// Menu and toolbar stay free.
RECT ToolWindowList::GetToolWindowArea() const {
    return window_.GetClient()->GetScreenRectangle();
}

void ToolWindowList::AddObserver(VellomarMainWindowCallback& observer) {
    window_.GetObservers().Add(observer);
}

void ToolWindowList::RemoveObserver(VellomarMainWindowCallback& observer) {
    window_.GetObservers().Remove(observer);
}
