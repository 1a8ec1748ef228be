#pragma once

#include "gui/gui_control_window.h"

// The small window that explains what lies under the pointer, for the tools of one owner window.
class ToolTipControl : public GuiControlWindow {
public:
    ToolTipControl(EventWindow* owner, int controlId);
    ~ToolTipControl() override;

    void AddTool(const GuiWindow& window, const String& text);
    void AddTool(int id, const RECT& ownerRectangle, const String& text);
    void RemoveTool(const GuiWindow& window);
    void RemoveTool(int id);
    // Asks for the text of each place that the pointer comes to, and shows it beside the pointer.
    void AddTrackingTool(ToolTipCallback* callback);

    // For tips made from now on; -1, as at the start, leaves the system's delays.
    static void SetAutomaticDelay(int milliseconds);

private:
    void SendTool(UINT message, UINT flags, UINT_PTR id, const RECT& rectangle, const WChar* text);

    EventWindow* owner_;
};
