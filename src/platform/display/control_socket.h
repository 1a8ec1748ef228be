#pragma once

namespace platform {

// Takes commands at a Unix socket of the user's own and hands them to the window thread, which
// answers between two messages.
class ControlSocket {
public:
    static void OpenIfWanted(); // VELLOMAR_CONTROL names its path

    // On the window thread:
    static void AnswerIdle();  // nothing is left to handle or paint
    static int TimeToAnswer(); // until a wait for idleness may end, in milliseconds; -1: none waits
};

} // namespace platform
