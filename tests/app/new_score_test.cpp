// The wizard for new scores, in the real program.
#include "document/score.h"
#include "document/score_file.h"
#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

int Count(const StaveBase& stave, int bar, int type) {
    int count = 0;
    for (const Item* item : stave.GetBarAt(bar)->Items())
        count += item->TypeId() == type;
    return count;
}

// Choices show on a copy as they are made, and a finish that fails adds nothing.
TEST(NewScore, HasWhatWasChosenOnce) {
    const std::filesystem::path file = std::filesystem::temp_directory_path() / "vellomar-new.vlm";
    std::filesystem::remove(file);
    DrivenProgram editor(ProgramFile("vellomar"), std::vector<std::string>());
    editor.Send("idle 3300\nkey ctrl+n\nidle\nkey alt+n\nkey alt+n\nidle\n");
    editor.Send("key alt+p\ntext " + std::string(40, '6') + "\nidle 300\n"); // 40 semibreves
    editor.Send("key alt+n\nidle\nkey tab\nkey down\nidle 300\n");           // G major
    editor.Send("key alt+n\nidle\nkey alt+t\ntext Twice\nidle 300\nkey alt+f\nidle\n");
    editor.Send("key return\nidle\nkey alt+b\nkey alt+b\nidle\nkey alt+p\nkey alt+3\nidle 300\n");
    editor.Send("key alt+f\nidle\n");
    editor.Send("file " + file.string() + "\nkey ctrl+s\nidle\nquit\n");
    EXPECT_EQ(editor.WaitForEnd(), 0);

    ScoreInFile stream{DiskFile(String::FromUtf8(file.c_str()))};
    const Score score(stream);
    const Music& music = score.GetMusic();
    EXPECT_EQ(Count(music.GetSystemStave(), 1, TypeCode::SystemTextItem), 1);
    EXPECT_EQ(Count(music.GetSystemStave(), 1, TypeCode::TimeSignature), 1);
    // With the one that every stave begins with.
    EXPECT_EQ(Count(music.GetStaveAt(0), 0, TypeCode::KeySignature), 2);
}

} // namespace
