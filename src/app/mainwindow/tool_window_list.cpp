#include "app/mainwindow/tool_window_list.h"

#include "commands/command.h"
#include "core/tree/tree_node.h"
#include "toolwindows/keypad_window.h"
#include "toolwindows/mixer.h"
#include "toolwindows/parts/virtual_parts_window.h"
#include "toolwindows/properties/properties_window.h"
#include "toolwindows/radar.h"
#include "toolwindows/transport_window.h"
#include "toolwindows/video_window.h"

#include <algorithm>

ToolWindowList::ToolWindowList(ToolWindowHost& host, VellomarMainWindowCallback& followers)
    : followers_(followers) {
    windows_.push_back(std::make_unique<KeypadWindow>(host));
    windows_.push_back(std::make_unique<PropertiesWindow>(host));
    windows_.push_back(std::make_unique<VirtualPartsWindow>(host));
    windows_.push_back(std::make_unique<Radar>(host));
    windows_.push_back(std::make_unique<TransportWindow>(host));
    windows_.push_back(std::make_unique<Mixer>(host));
    windows_.push_back(std::make_unique<VideoWindow>(host));
}

ToolWindowList::~ToolWindowList() = default;

VellomarToolWindow* ToolWindowList::Find(int command) const {
    const auto found = std::find_if(windows_.begin(), windows_.end(), [&](const auto& window) {
        return window->GetCommand() == command;
    });
    return found == windows_.end() ? nullptr : found->get();
}

void ToolWindowList::Toggle(VellomarToolWindow& window) {
    SetShown(window, !window.IsVisible());
}

// One that is asked for while all are hidden comes alone.
void ToolWindowList::SetShown(VellomarToolWindow& window, bool isShown) {
    if (isShown && areHidden_) {
        for (const auto& each : windows_)
            each->SetShownByUser(false);
        areHidden_ = false;
        followers_.ToolWindowShown(Command::HideToolWindows, false);
    }
    window.SetShownByUser(isShown);
    window.UpdateVisibility();
    if (window.IsVisible()) window.KeepOnScreen();
    followers_.ToolWindowShown(window.GetCommand(), isShown);
}

std::vector<const GuiWindow*> ToolWindowList::GetVisible() const {
    std::vector<const GuiWindow*> visible;
    for (const auto& window : windows_)
        if (window->IsVisible()) visible.push_back(window.get());
    return visible;
}

void ToolWindowList::ToggleAll() {
    areHidden_ = !areHidden_;
    for (const auto& window : windows_) {
        window->UpdateVisibility();
        followers_.ToolWindowShown(window->GetCommand(), window->IsVisible());
    }
    followers_.ToolWindowShown(Command::HideToolWindows, areHidden_);
}

void ToolWindowList::SetAlpha(int alpha, int videoAlpha) {
    for (const auto& window : windows_)
        window->SetLayeredAlpha(window->GetCommand() == Command::Video ? videoAlpha : alpha);
}

void ToolWindowList::Load(const TreeNode& preferences) {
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
