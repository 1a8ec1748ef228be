/*
 * Packs the test resources by a script on the first call and keeps the loaded module, or nullptr
 * after a failure, for later calls; the relative paths need the project's root as working folder.
 */
#include "platform/test_resources.h"

#include <cstdlib>
#include <string>

#include "platform/base/native_text.h"
#include "support/program_folder.h"

HMODULE TestResources() {
    static const HMODULE module = [] {
        const std::string archive = ProgramFile("Resources/Test.dll");
        const std::string command =
            "tools/pack_resources.py tests/platform/data/resources " + archive;
        return std::system(command.c_str()) == 0 ? LoadLibrary(FromNative(archive).c_str())
                                                 : nullptr;
    }();
    return module;
}
