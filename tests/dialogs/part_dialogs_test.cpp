#include "core/errors.h"
#include "core/resource.h"
#include "dialogs/parts/virtual_part_appearance_dialog.h"
#include "dialogs/parts/virtual_part_edit_dialog.h"
#include "document/document_units.h"
#include "document/score.h"
#include "gui/application/gui_framework.h"
#include "platform/base.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"
#include "support/driven_program.h"
#include "support/program_folder.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

void Start() {
    StartGuiFramework();
    UseResourceLibrary(
        LoadLibrary(String::FromUtf8(ProgramFile("Resources/Resources.dll").c_str()).Chars()));
}

std::string ToldBy(const char* dialog, const std::string& commands) {
    DrivenProgram program(std::string("PartDialogs.DISABLED_") + dialog);
    const std::string windows = program.Send("idle\n" + commands + "\nidle\nwindows\n");
    const size_t at = windows.find("Parts: ");
    return at == std::string::npos ? "" : windows.substr(at + 7, windows.find('\n', at) - at - 7);
}

} // namespace

// Two parts, whose staves are 7 and 6 mm high.
TEST(PartDialogs, DISABLED_Look) {
    Start();
    GetDocumentUnits() = DocumentUnits::Inches;
    Score score;
    Music& music = score.GetMusic();
    BuildEmptyScore(music, 2, 4);
    const MusicOptions& rules = music.GetEngravingRules();
    const int32_t first = music.GetParts().Add({&music.GetStaveAt(0)}, EditContext());
    const int32_t second = music.GetParts().Add({&music.GetStaveAt(1)}, EditContext());
    music.GetEngravingRules().SetStaveHeightmm(6, EditContext(PartSelection(second), nullptr));
    VirtualPartAppearanceDialog(nullptr, score, {first, second}).Run();
    String told = u"Parts: ";
    for (const int32_t part : {first, second})
        told += String(rules.GetStaveHeightmm(part), 2, true) + u" mm style " +
                String(rules.GetMultiRestStyle(part)) + u", ";
    ShowMessage(told + (music.GetHistory().UndoSteps().Newest() ? u"one step" : u"no step"));
}

TEST(PartDialogs, LookChangesOnlyWhatTheUserChanges) {
    const std::string allPages = "key ctrl+tab\nidle\nkey ctrl+tab\nidle\n";
    EXPECT_EQ(ToldBy("Look", allPages + "key return"), "7 mm style 0, 6 mm style 0, no step");
}
