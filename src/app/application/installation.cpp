/*
 * Finds what belongs to the editor below the program's folder, tests that the files it cannot do
 * without are there, and loads the library of resources. The folder is asked of the running
 * application, so that must exist before any of these functions is called.
 */
#include "app/application/installation.h"

#include "core/files/disk_file.h"
#include "core/logging/errors.h"
#include "core/system/system.h"
#include "gui/application/gui_application.h"
#include "platform/base.h"

namespace {

const WChar* const kRequiredFiles[] = {u"Sheenpaint.dll"};

DiskFolder FolderNamed(const WChar* name) {
    const auto* const application = static_cast<const GuiApplication*>(GetApplication());
    return DiskFolder(application->GetProgramFolder(), name);
}

} // namespace

bool Installation::CheckRequiredFiles() {
    const auto* const application = static_cast<const GuiApplication*>(GetApplication());
    // Collects all names before anything is shown, so one message tells of every missing file.
    String missing;
    for (const WChar* name : kRequiredFiles)
        if (!DiskFile(application->GetProgramFolder(), name).Exists())
            missing += String(name) + u' ';
    if (missing.IsEmpty()) return true;
    // The text stands in the code because this check runs before the library with the texts is
    // loaded.
    ShowMessage(u"Vellomar cannot start because the following files are missing: " + missing);
    return false;
}

DiskFolder Installation::GetResourcesFolder() {
    return FolderNamed(u"Resources");
}

DiskFolder Installation::GetExampleScoresFolder() {
    return FolderNamed(u"Example Scores");
}

DiskFile Installation::GetHelpPage() {
    return DiskFile(FolderNamed(u"Vellomar Help"), u"index.html");
}

bool Installation::LoadResourceLibrary() {
    const DiskFile file(GetResourcesFolder(), u"Resources.dll");
    const HMODULE library = LoadLibrary(file.GetPathString().Chars());
    // Shows nothing itself: the caller tells the user and ends.
    if (!library) return false;
    UseResourceLibrary(library);
    return true;
}
