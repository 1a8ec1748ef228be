/*
 * Stores two scores that carry a check in their text, switches the tests at startup on, runs the
 * editor once and reads the log that it leaves. The editor is a separate program, so scores and
 * switch have to be in place before it starts, and the log is read after it has ended.
 */
#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/logging/logging.h"
#include "core/settings/registry.h"
#include "document/import/score_texts.h"
#include "document/score.h"
#include "document/score_file.h"
#include "score/housestyle/style_id.h"
#include "support/driven_program.h"
#include "support/program_folder.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// The check is an ordinary system text in the saved music, so the editor finds it by reading the
// file.
void SaveScoreWithCheck(const DiskFile& file, const String& check) {
    Score score;
    BuildEmptyScore(score.GetMusic(), 1, 1);
    AddSystemText(score.GetMusic(), {1, 0}, StyleIds::TextSystemTempo, check);
    ScoreOutFile out(file);
    score.WriteDocument(out);
    out.Close();
}

} // namespace

// Whoever looks for faults learns how the editor's own tests went, and those of his scores.
TEST(StartupTests, TellInALogHowTheyWent) {
    // The value outlasts this test, so it is set back to False once the editor has ended.
    const auto switchTests = [](const WChar* value) {
        Registry::Of(RegistryRoot::CurrentUser)
            .WriteValue(u"Software\\Vellomar Software\\VellomarDiagnostics\\Miscellaneous",
                        u"TestsAtStartup", RegistryValue::OfText(value));
    };
    const DiskFile log(UserLogFolder(), u"Tests.log");
    const DiskFolder scores(
        DiskFolder(DiskFolder::GetSpecialFolder(SpecialFolder::Documents), u"Scores"),
        u"Diagnostics");
    scores.EnsureExists();
    const DiskFile right(scores, u"Right.vlm"), wrong(scores, u"Wrong.vlm");
    SaveScoreWithCheck(right, u"~@TEST return Vellomar.ActiveScore.StaffCount = 1;");
    // Only this check fails, which makes the one failure that the log has to count.
    SaveScoreWithCheck(wrong, u"@TEST Vellomar.NobodyKnowsThis();");
    switchTests(u"True");
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>());
    editor.Send("idle 3300\nkey esc\nidle\nquit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);
    switchTests(u"False");
    right.Delete();
    wrong.Delete();
    const std::string text = log.ReadAnsiText().Chars();
    EXPECT_NE(text.find("Failures: 1   Errors: 0"), std::string::npos) << text;
    EXPECT_NE(text.find("Wrong.vlm"), std::string::npos) << text;
}
