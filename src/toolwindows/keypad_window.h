#pragma once

#include "gui/application/gui_timer.h"
#include "toolwindows/tool_palette_control.h"
#include "toolwindows/vellomar_tool_window.h"

class CommonPropertiesSearch;
class ItemCreateSpec;

// The numeric keypad on the screen: its buttons choose what is typed next, or change what is
// selected, and those that are in force are down.
class KeypadWindow : public VellomarToolWindow,
                     private ToolPaletteControlCallback,
                     private TimerCallback {
public:
    explicit KeypadWindow(ToolWindowHost& host);
    ~KeypadWindow() override;

    void Show() override;
    bool StaysDuringPlayback() const override { return false; }
    void ActiveViewChanged(ScoreView* view) override;
    void PropertiesChanged() override { UpdateSoon(); }
    void ToolChanged(const Tool&) override { UpdateSoon(); }
    void ViewChanged(ScoreView&, const EditContext* edit) override {
        if (edit) UpdateSoon();
    }
    void KeypadPageChanged(int page) override { palette_.SetPage(page); }

private:
    void PaletteButtonUsed(int command) override;
    String GetPaletteTip(int command) const override;
    String GetKeyName(int command) const; // empty: it has none
    void OnTimer(GuiTimer* timer) override;

    void UpdateSoon();
    void UpdateButtons();
    ItemCreateSpec GetValue(int property) const; // in force; empty: none, or several

    ToolPaletteControl palette_;
    OwnedTimer timer_; // while an update is due
    std::unique_ptr<CommonPropertiesSearch> search_;
};
