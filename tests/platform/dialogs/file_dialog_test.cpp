#include "platform/base/native_text.h"
#include "platform/dialogs.h"
#include "platform/dialogs/dialog_user.h"
#include "platform/dialogs/file_types.h"
#include "platform/display/control_commands.h"
#include "platform/window/test_window.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

namespace {

namespace fs = std::filesystem;

// A folder with some files, and a dialog whose user is a list of commands.
class FileDialogTest : public testing::Test {
protected:
    FileDialogTest() : folder(fs::temp_directory_path() / "vlm_file_dialog") {
        fs::remove_all(folder);
        fs::create_directories(folder / "Parts");
        for (const char* name : {"Alto.vlm", "Bass.vlm", "Notes.txt", "Parts/Flute.vlm"})
            std::ofstream(folder / name) << "x";
    }
    ~FileDialogTest() override { fs::remove_all(folder); }

    BOOL Ask(bool isSave, DWORD flags, std::initializer_list<std::string> commands) {
        const DialogUser user(commands);
        const std::u16string start = FromNative(folder.string());
        request = {};
        request.lStructSize = sizeof request;
        request.lpstrFile = file;
        request.nMaxFile = static_cast<DWORD>(std::size(file));
        request.lpstrFilter = u"Scores\0*.vlm;*.vls\0All\0*.*\0";
        request.nFilterIndex = 1;
        request.lpstrInitialDir = start.c_str();
        request.lpstrDefExt = u"vlm";
        request.Flags = flags;
        request.lpfnHook = hook;
        return isSave ? GetSaveFileName(&request) : GetOpenFileName(&request);
    }
    std::string Chosen() const { return ToNative(file); }
    std::string In(const char* name) const { return (folder / name).string(); }

    fs::path folder;
    OPENFILENAME request{};
    DLGPROC hook = nullptr;
    WCHAR file[1000] = {};
};

TEST_F(FileDialogTest, OpensTypedNamesAndFolders) {
    EXPECT_TRUE(Ask(false, OFN_FILEMUSTEXIST,
                    {"text Parts", "key enter", "text flute", "key enter", "key enter",
                     "key ctrl+a", "text Flute", "key enter"}));
    EXPECT_EQ(Chosen(), In("Parts/Flute.vlm")) << "after a complaint about the wrong name";
    EXPECT_EQ(request.nFileOffset, Chosen().size() - 9);
}

TEST_F(FileDialogTest, SeveralFilesFollowTheirFolder) {
    EXPECT_TRUE(Ask(false, OFN_ALLOWMULTISELECT | OFN_FILEMUSTEXIST,
                    {"text \"Alto.vlm\" \"Bass.vlm\"", "key enter"}));
    std::vector<std::string> parts;
    for (const WCHAR* part = file; *part; part += std::char_traits<WCHAR>::length(part) + 1)
        parts.push_back(ToNative(part));
    EXPECT_EQ(parts, (std::vector<std::string>{folder.string(), "Alto.vlm", "Bass.vlm"}));
}

TEST_F(FileDialogTest, QuotesCanBelongToAName) {
    const char* const song = "\"Heroes\" in G.vlm";
    EXPECT_TRUE(Ask(true, 0, {"text \"Heroes\" in G", "key enter"}));
    EXPECT_EQ(Chosen(), In(song));
    std::ofstream(folder / song) << "x";
    file[0] = 0;
    EXPECT_TRUE(Ask(false, OFN_ALLOWMULTISELECT | OFN_FILEMUSTEXIST,
                    {std::string("text ") + song, "key enter"}));
    EXPECT_EQ(Chosen(), In(song));
    file[0] = 0;
    EXPECT_TRUE(Ask(false, OFN_ALLOWMULTISELECT | OFN_FILEMUSTEXIST,
                    {"key shift+tab", "key end", "key shift+home", "key tab", "key enter"}));
    EXPECT_EQ(Chosen(), folder.string()) << "all of the list";
    const std::u16string first(file + folder.string().size() + 1);
    EXPECT_EQ(ToNative(first), song);
}

TEST_F(FileDialogTest, SavingAsksBeforeReplacing) {
    EXPECT_TRUE(Ask(true, OFN_OVERWRITEPROMPT, {"text Op. 3", "key enter"}));
    EXPECT_EQ(Chosen(), In("Op. 3.vlm"));
    file[0] = 0;
    EXPECT_TRUE(Ask(true, OFN_OVERWRITEPROMPT,
                    {"text Alto", "key enter", "key enter", "key enter", "key y"}))
        << "No is the first answer";
    EXPECT_EQ(Chosen(), In("Alto.vlm"));
}

TEST_F(FileDialogTest, CancelKeepsTheFileAndTellsTheType) {
    EXPECT_FALSE(Ask(false, 0, {"key alt+t", "key down", "key esc"}));
    EXPECT_EQ(Chosen(), "");
    EXPECT_EQ(request.nFilterIndex, 2u);
    EXPECT_EQ(CommDlgExtendedError(), 0u);
}

HWND g_hooked;

TEST_F(FileDialogTest, HookFindsTheDialogAsParent) {
    g_hooked = nullptr;
    hook = [](HWND window, UINT message, WPARAM, LPARAM) -> intptr_t {
        if (message != WM_INITDIALOG) return 0;
        g_hooked = GetParent(window);
        SetWindowLong(g_hooked, DWL_USER, 1); // the slot is the program's
        return 0;
    };
    EXPECT_FALSE(Ask(false, OFN_ENABLEHOOK, {"key esc"}));
    EXPECT_TRUE(g_hooked);
}

TEST_F(FileDialogTest, ScriptsAnswerBeforehand) {
    platform::RunCommand("file /tmp/some score.vlm");
    EXPECT_TRUE(Ask(true, OFN_OVERWRITEPROMPT, {}));
    EXPECT_EQ(Chosen(), "/tmp/some score.vlm");
}

TEST(FileTypes, PatternsMatchWholeNames) {
    struct Case {
        const WCHAR* name;
        const WCHAR* pattern;
        bool matches;
    };
    const Case cases[] = {
        {u"Score.VLM", u"*.vlm", true},
        {u"Score.vlmx", u"*.vlm", false},
        {u"README", u"*.*", true},
        {u"a.b.xml", u"*.xml", true},
        {u"part1", u"part?", true},
        {u"part", u"part?", false},
        {u"", u"*", true},
        {u"ab.ab.abc", u"*ab?", true},
    };
    for (const Case& each : cases)
        EXPECT_EQ(platform::MatchesPattern(each.name, each.pattern), each.matches)
            << ToNative(each.name) << " " << ToNative(each.pattern);
}

} // namespace
