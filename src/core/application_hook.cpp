/*
 * Holds the application and its posting function as a pair under one mutex.
 */
#include "core/application_hook.h"

#include <mutex>

namespace {

// Threads post while the application comes and goes.
std::mutex g_mutex;
GuiApplication* g_application = nullptr;
ApplicationPoster g_poster = nullptr;

} // namespace

GuiApplication* GetApplication() {
    const std::lock_guard lock(g_mutex);
    return g_application;
}

void PostToApplication(intptr_t a, intptr_t b) {
    const std::lock_guard lock(g_mutex);
    // Called under the lock, so the application cannot be taken away meanwhile; the poster must
    // not call these functions itself.
    if (g_application && g_poster) g_poster(*g_application, a, b);
}

void SetApplication(GuiApplication* application, ApplicationPoster poster) {
    const std::lock_guard lock(g_mutex);
    g_application = application;
    g_poster = poster;
}
