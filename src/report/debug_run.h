#pragma once

#include <string>
#include <vector>

// Starts a program, or without a command the first that there is of a few, and logs what becomes of
// it and of those that it starts. At some events it leaves a dump. Returns when all have ended.
void RunProgramUnderDebugger(const std::vector<std::string>& command);
