/*
 * Starts the framework before the base window is built, shows the frame at once and fits its
 * client to it.
 */
#pragma once

#include "gui/application/gui_framework.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/frame/mdi_frame_window.h"

// A shown window that score views fill.
class ViewFrame : public MDIFrameWindow {
public:
    ViewFrame() : MDIFrameWindow((StartGuiFramework(), u"Views")) { Show(); }
    void OnSize(int width, int height) override { GetClient()->SetBounds(0, 0, width, height); }
};
