#pragma once

// A small program of a frame with menus and two document windows, as the control socket sees it.
// Runs until its frame is closed.
int RunDemoProgram();
