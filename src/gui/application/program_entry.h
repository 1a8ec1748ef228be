#pragma once

#include <memory>

class GuiApplication;

// What the framework asks of a program.
struct ProgramParts {
    // Before any window class is registered: logs, diagnostics, the icons of frames and documents.
    void (*start)() = nullptr;
    std::unique_ptr<GuiApplication> (*createApplication)() = nullptr;
    void (*end)() = nullptr; // after everything else is gone
};

// Runs a program from its main function and answers its exit code. Unless several copies may run, a
// second one gives its command line to the first and ends.
int WinMain(int argumentCount, char** arguments, const ProgramParts& parts);
