#include "platform/test_resources.h"

#include <cstdlib>
#include <string>

#include "platform/base/native_text.h"

HMODULE TestResources() {
    static const HMODULE module = [] {
        const std::string archive = std::string(PROGRAM_FOLDER) + "/Resources/Test.dll";
        const std::string command =
            "tools/pack_resources.py " TEST_DATA_FOLDER "/resources " + archive;
        return std::system(command.c_str()) == 0 ? LoadLibrary(FromNative(archive).c_str())
                                                 : nullptr;
    }();
    return module;
}
