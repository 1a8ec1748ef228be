/*
 * Carries messages from the platform to the window objects and keeps exceptions from crossing back
 * into it. PlainWindowProcedure asks the object first and calls the platform's default only if
 * callDefault is still true afterwards.
 */
#include "gui/window_procedure.h"

#include "core/logging/errors.h"
#include "gui/event_window.h"
#include "gui/window_classes.h"
#include "platform/window.h"

LRESULT HandleByObject(HWND window, UINT message, WPARAM wParam, LPARAM lParam, bool& callDefault) {
    EventWindow* const object = FindWindowObject(window);
    if (!object || object->IsBeingDestroyed()) return 0;
    try {
        return object->HandleMessage(window, message, wParam, lParam, callDefault);
    } catch (...) {
        ShowCaughtException();
        return 0;
    }
}

void ShowCaughtException() {
    try {
        // Throws the current exception again to sort it by type. That needs a catch block around
        // the call; without one, the program would be terminated.
        throw;
    } catch (const Exception& error) {
        ShowMessage(error.GetMessage());
    } catch (const InterruptException&) {
    } catch (const std::exception& error) {
        ShowExceptionMessage(error);
    }
}

LRESULT PlainWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    bool callDefault = true;
    const LRESULT answer = HandleByObject(window, message, wParam, lParam, callDefault);
    return callDefault ? DefWindowProc(window, message, wParam, lParam) : answer;
}
