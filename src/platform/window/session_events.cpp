/*
 * Empties the display's event queue and sends each event where it belongs: changes of size, state,
 * focus or session are handled here, and kinds without a case go to the input queue. Handlers send
 * window messages synchronously, so window procedures run inside the loop and may come back into
 * this code.
 */
#include "platform/window/session_events.h"

#include "platform/display/display.h"
#include "platform/fonts/font_catalog.h"
#include "platform/shell/dropped_files.h"
#include "platform/window.h"
#include "platform/window/activation.h"
#include "platform/window/compositor.h"
#include "platform/window/input_queue.h"
#include "platform/window/placement.h"
#include "platform/window/window_tree.h"

#include <utility>

namespace platform {
namespace {

bool MaySessionEnd() {
    // Runs over a copy, because a window procedure may create or destroy windows while it answers.
    // Those destroyed meanwhile are skipped, and the first refusal ends the questions.
    for (WindowNode* window : std::vector(Desktop().children))
        if (!window->isDestroyed && !SendMessage(window->handle, WM_QUERYENDSESSION, 0, 0))
            return false;
    return true;
}

// The session may ask again while its first question is still open.
void AskToEndSession() {
    static bool isAsking = false;
    // A nested request returns here, so the windows are not asked twice and only the outer call
    // can quit.
    if (std::exchange(isAsking, true)) return;
    const bool mayEnd = MaySessionEnd();
    isAsking = false;
    if (!mayEnd) return;
    SendMessage(HWND_BROADCAST, WM_ENDSESSION, TRUE, 0);
    PostQuitMessage(0);
}

void GainFocus() {
    SetProgramActive(true);
    if (FontCatalog::Get().Refresh()) SendMessage(HWND_BROADCAST, WM_FONTCHANGE, 0, 0);
}

void Handle(const InputEvent& event) {
    switch (event.kind) {
    case InputEvent::Kind::Resize:
        return FollowDisplaySize();
    case InputEvent::Kind::Leave:
        return InputQueue::Get().TrackLeaving(nullptr);
    case InputEvent::Kind::Focus:
        return GainFocus();
    case InputEvent::Kind::Unfocus:
        return SetProgramActive(false);
    case InputEvent::Kind::StateChange:
        return FollowDisplayState();
    case InputEvent::Kind::Exposed:
        return DamageScreen(Desktop().frame);
    case InputEvent::Kind::EndSession:
        return AskToEndSession();
    case InputEvent::Kind::DropFile:
        return AddDroppedFile(event.text);
    default:
        InputQueue::Get().Push(event);
    }
}

} // namespace

void HandleSessionEvents() {
    if (!Display::IsOpen()) return;
    InputEvent event;
    while (Display::Get().NextEvent(event))
        Handle(event);
    // Comes after the loop, so that files dropped in one go are gathered first and delivered
    // together.
    DeliverDroppedFiles();
}

} // namespace platform
