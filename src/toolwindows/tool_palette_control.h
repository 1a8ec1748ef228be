#pragma once

#include "commands/keypad_pages.h"
#include "gui/custom_control.h"

#include <unordered_set>
#include <vector>

class ToolPaletteControlCallback {
public:
    virtual void PaletteButtonUsed(int command) = 0;
    virtual String GetPaletteTip(int command) const = 0;

protected:
    ~ToolPaletteControlCallback() = default;
};

// The buttons of the keypad as they lie on the keyboard: above them the five pages, below them the
// voices. Buttons are named by the commands that they run, and stay as they are told to.
class ToolPaletteControl : public CustomControl {
public:
    static constexpr int kWidth = 112;
    static constexpr int kHeight = 196;

    ToolPaletteControl(EventWindow* parent, ToolPaletteControlCallback& listener, int id);

    void SetPage(int page); // of KeypadPages
    int GetPage() const { return page_; }
    void SetButtonState(int command, bool isDown);

    void ShowVoiceFlags(uint8_t voices);

    void OnPaint(WindowPaintSurface& surface) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) override;
    String GetToolTipText(POINT client) override;

private:
    struct Button {
        int command;
        RECT place;
    };
    void Arrange();
    const Button* FindButton(POINT at) const;
    bool IsDown(int command) const;
    void DrawButton(GraphicSurface& surface, const Button& button);

    ToolPaletteControlCallback& listener_;
    std::vector<Button> buttons_;
    std::unordered_set<int> down_; // commands, of the other pages too
    int page_ = 0;
    uint8_t voices_ = 0;
};
