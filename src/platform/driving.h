#pragma once

// For those who drive the program from outside (display/control_commands.h): while the program
// starts, "idle" waits, even when there is nothing to handle or paint.
void HoldIdleAnswers(bool on);
