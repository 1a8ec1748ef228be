#include "core/disk_file.h"
#include "core/disk_folder.h"
#include "core/logging.h"
#include "core/registry.h"
#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

// Whoever looks for faults learns how the editor's own tests went.
TEST(StartupTests, TellInALogHowTheyWent) {
    const auto switchTests = [](const WChar* value) {
        Registry::Of(RegistryRoot::CurrentUser)
            .WriteValue(u"Software\\Vellomar Software\\VellomarDiagnostics\\Miscellaneous",
                        u"TestsAtStartup", RegistryValue::OfText(value));
    };
    const DiskFile log(UserLogFolder(), u"Tests.log");
    switchTests(u"True");
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>());
    editor.Send("idle 3300\nquit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
    switchTests(u"False");
    const std::string text = log.ReadAnsiText().Chars();
    EXPECT_NE(text.find("\nOK ("), std::string::npos) << text;
}
