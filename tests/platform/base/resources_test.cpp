/*
 * Follows resources from a text file through the packer script into an archive, and from there
 * through module loading back to texts, menus, accelerators and dialog templates. Pack builds
 * small archives in the temporary folder for the tests of format and refusal, while others read
 * the program's own archive or the test resources. ResId looks into the module given to
 * UseResourceLibrary, so that call comes first.
 */
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "core/resources/resource.h"
#include "platform/base.h"
#include "platform/base/native_text.h"
#include "platform/menus.h"
#include "platform/test_resources.h"
#include "support/program_folder.h"
#include "texts/gui.h"

namespace {

// Packs the given texts as the build does and answers the archive's path, empty when refused.
std::string Pack(const std::string& name, const std::string& texts) {
    // The folder carries the test's name, so two tests do not overwrite each other's sources.
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("vlm_" + name);
    std::filesystem::create_directories(folder / "sources/texts");
    // The stream is a temporary that closes at the end of this statement, so the text is on disk
    // before the packer runs.
    std::ofstream(folder / "sources/texts/some.txt") << texts;
    const std::string archive = folder / "packed.dll";
    // An archive from an earlier run must not pass for the result of this one.
    std::filesystem::remove(archive);
    // The script's path is relative, so the tests have to run from the folder that holds tools.
    const std::string command =
        "tools/pack_resources.py " + (folder / "sources").string() + " " + archive + " 2>/dev/null";
    return std::system(command.c_str()) == 0 ? archive : std::string();
}

TEST(Resources, TextsComeBackAsWritten) {
    const std::string path =
        Pack("texts", "# note\n7 Caf\xC3\xA9\\n\\sx\n70000 \xF0\x9D\x84\x9E\n8\n");
    HMODULE module = LoadLibrary(FromNative(path).c_str());
    ASSERT_TRUE(module);
    WCHAR text[16];
    // In the file the escapes \n and \s stand for a line end and a space, which makes seven units
    // with the x.
    EXPECT_EQ(LoadString(module, 7, text, 16), 7);
    EXPECT_EQ(std::u16string(text), u"Caf\u00E9\n x");
    // One character outside the basic plane takes two units, and the length counts units.
    EXPECT_EQ(LoadString(module, 70000, text, 16), 2);
    EXPECT_EQ(std::u16string(text), u"\U0001D11E");
    // A buffer of four holds three units and the terminating zero; the rest is cut off.
    EXPECT_EQ(LoadString(module, 7, text, 4), 3);
    EXPECT_EQ(std::u16string(text), u"Caf");
    // Zero is also the length of an empty text, so presence is asked of FindResource instead.
    EXPECT_EQ(LoadString(module, 9, text, 16), 0);
    EXPECT_TRUE(FindResource(module, 8, RT_STRING)); // an empty text is a text
    EXPECT_TRUE(FreeLibrary(module));
}

TEST(Resources, PackerRefusesWhatIsWrong) {
    EXPECT_EQ(Pack("twice", "5 one\n5 two\n"), "");
    EXPECT_EQ(Pack("no_number", "five one\n"), "");
}

TEST(Resources, DamagedArchiveIsRefused) {
    const std::string path = Pack("damaged", "5 a text that is longer than its directory\n");
    // The start of the archive stays intact, so the loader can refuse it only by noticing that the
    // end is missing.
    std::filesystem::resize_file(path, std::filesystem::file_size(path) - 8);
    EXPECT_FALSE(LoadLibrary(FromNative(path).c_str()));
}

TEST(Resources, CoreFindsTextsAndTrees) {
    HMODULE module = LoadLibrary(FromNative(ProgramFile("Resources/Resources.dll")).c_str());
    ASSERT_TRUE(module);
    UseResourceLibrary(module);
    EXPECT_EQ(ResId(Texts::ReallyCancel).GetString(), u"Do you really want to cancel?");
    EXPECT_EQ(ResId(u"14000").GetString().Length(), 29);
    // An unknown number gives an empty text, not a failure.
    EXPECT_TRUE(ResId(1).GetString().IsEmpty());
    // The number exists as a text, but a lookup under another type must not find it.
    EXPECT_FALSE(LoadRawResource(ResId(Texts::ReallyCancel), u"TreeNode").bytes);
}

TEST(Resources, MenusAndAccelerators) {
    HMENU menu = LoadMenu(TestResources(), 1);
    ASSERT_TRUE(menu);
    EXPECT_EQ(GetMenuItemCount(menu), 2);
    HMENU file = GetSubMenu(menu, 0);
    EXPECT_EQ(GetMenuItemCount(file), 4);
    // A count of 0 shows an empty submenu; for an item without one the count would be -1.
    EXPECT_EQ(GetMenuItemCount(GetSubMenu(file, 2)), 0);
    // Lookup by command searches the submenus too, so the top menu is enough.
    EXPECT_TRUE(GetMenuState(menu, 101, MF_BYCOMMAND) & MF_GRAYED);
    EXPECT_TRUE(GetMenuState(menu, 200, MF_BYCOMMAND) & MF_CHECKED);
    WCHAR text[32];
    GetMenuString(menu, 100, text, 32, MF_BYCOMMAND);
    EXPECT_EQ(std::u16string(text), u"&Open...\tCtrl+O");
    DestroyMenu(menu);

    HACCEL table = LoadAccelerators(TestResources(), 1);
    ACCEL entries[3];
    // There is room for three entries, so 2 is the table's own count and not the buffer's limit.
    ASSERT_EQ(CopyAcceleratorTable(table, entries, 3), 2);
    EXPECT_EQ(entries[0].fVirt, FVIRTKEY | FSHIFT | FCONTROL);
    EXPECT_EQ(entries[0].key, 'S');
    EXPECT_EQ(entries[1].cmd, 301);
    DestroyAcceleratorTable(table);
}

// Callers read a dialog's size straight from its template.
TEST(Resources, DialogTemplateIsBinary) {
    HMODULE module = LoadLibrary(u"Resources/Resources.dll");
    ASSERT_FALSE(module) << "a path with a folder is not looked for beside the program";
    module = LoadLibrary(FromNative(ProgramFile("Resources/Resources.dll")).c_str());
    ASSERT_TRUE(module);
    HRSRC resource = FindResource(module, u"1360", RT_DIALOG);
    ASSERT_TRUE(resource);
    // Read as 16-bit words, an extended template has its signature at index 1 and its width and
    // height, in dialog units, at 11 and 12, after help id, styles, item count and position.
    const auto* words = static_cast<const WORD*>(LockResource(LoadResource(module, resource)));
    EXPECT_EQ(words[1], 0xFFFF);
    EXPECT_EQ(words[11], 220);
    EXPECT_EQ(words[12], 84);
    EXPECT_TRUE(FindResource(nullptr, 1360, RT_DIALOG)) << "the program's own lies in the archive";
    FreeLibrary(module);
}

} // namespace
