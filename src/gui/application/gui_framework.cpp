/*
 * Sets up the window classes and the poster's window, and takes them down in reverse order, since
 * a class can't be unregistered while it has windows.
 */
#include "gui/application/gui_framework.h"

#include "gui/application/message_poster.h"
#include "gui/controls/rich_edit_control.h"
#include "gui/message_box.h"
#include "gui/window_classes.h"

void StartGuiFramework() {
    ShowErrorsInBoxes();
    RegisterWindowClasses();
    RegisterRichEditClass();
    CreatePosterWindow();
}

void StopGuiFramework() {
    DestroyPosterWindow();
    UnregisterRichEditClass();
    UnregisterWindowClasses();
}
