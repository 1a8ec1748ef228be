/*
 * Hands the program's two entry points, diagnostics and the creation of the application, to
 * WinMain with the arguments.
 */
#include "app/application/vellomar_application.h"
#include "gui/application/program_entry.h"

int main(int argumentCount, char** arguments) {
    ProgramParts parts;
    parts.start = &VellomarApplication::InitialiseDiagnostics;
    parts.createApplication = &VellomarApplication::Create;
    return WinMain(argumentCount, arguments, parts);
}
