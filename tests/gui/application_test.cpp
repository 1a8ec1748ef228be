/*
 * Covers what surrounds a program's windows: the message loop with its filters and idle calls, the
 * question at the end of a session, the command line, stored window placements, version texts and
 * the clipboard. Tests that open windows call StartGuiFramework first and then create the
 * application before the windows. Messages are posted before Run(), which returns once the idle
 * count has called for Quit.
 */
#include "core/files/disk_file.h"
#include "core/text/string_list.h"
#include "core/tree/tree_node.h"
#include "gui/application/command_line.h"
#include "gui/application/gui_application.h"
#include "gui/application/gui_framework.h"
#include "gui/application/module_version.h"
#include "gui/clipboard.h"
#include "gui/frame/window_placement.h"
#include "gui/gui_popup_window.h"
#include "platform/window.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <thread>

namespace {

// Swallows every character and quits after the messages of the test.
struct TestApplication : GuiApplication, MessageFilter {
    int idles = 0;
    intptr_t posted = 0;
    void Run() override { RunMessageLoop(); }
    void Idle(int) override {
        // Ten window messages and one posted to the application make eleven. Were one of them not
        // followed by an idle call, Quit would not be reached and the loop would go on waiting.
        if (++idles == 11) Quit();
    }
    void OnPosted(intptr_t a, intptr_t b) override { posted = a * 100 + b; }
    // True lets a message through; false keeps it from its window.
    bool FilterMessage(MSG& message) override { return message.message != WM_CHAR; }
};

struct Window : GuiPopupWindow {
    Window() : GuiPopupWindow(String(), 0, 0, 10, 10, 0) {}
    int messages = 0;
    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override {
        messages += message == WM_CHAR || message == WM_USER;
        return GuiPopupWindow::HandleMessage(window, message, wParam, lParam, callDefault);
    }
};

} // namespace

TEST(GuiApplication, FiltersMessagesAndIsIdleAfterEachOne) {
    StartGuiFramework();
    TestApplication application;
    application.AddMessageFilter(&application);
    Window window;
    // Posted from another thread, and joined so that it is surely waiting before the loop starts.
    std::thread([] { PostToApplication(4, 2); }).join();
    for (int i = 0; i < 10; ++i)
        PostMessage(window.GetHandle(), i % 2 ? WM_CHAR : WM_USER, u'a', 0);
    application.Run();
    // OnPosted packs both values into one number: 4 * 100 + 2.
    EXPECT_EQ(application.posted, 402);
    EXPECT_EQ(application.idles, 11);
    // Even i posts WM_USER and odd i WM_CHAR, so five get through. The five swallowed ones still
    // count towards the idle calls.
    EXPECT_EQ(window.messages, 5);
}

// Windows that belong to another one leave the answer to it: a program with many asks its user once.
TEST(GuiApplication, IsAskedOnceWhenTheSessionEnds) {
    StartGuiFramework();
    struct : TestApplication {
        int asked = 0;
        // Refuses the first time and agrees afterwards, so the answers show who asked. Had the
        // owned window asked first, it would get the refusal and the main window the consent.
        bool MayEndSession() override { return ++asked > 1; }
    } application;
    const GuiPopupWindow main(String(), 0, 0, 10, 10, 0);
    const GuiPopupWindow tool(&main, String(), 0, 0, 10, 10, 0);
    EXPECT_TRUE(SendMessage(tool.GetHandle(), WM_QUERYENDSESSION, 0, 0));
    EXPECT_FALSE(SendMessage(main.GetHandle(), WM_QUERYENDSESSION, 0, 0));
    EXPECT_EQ(application.asked, 1);
}

TEST(CommandLine, KeepsTogetherWhatWasQuoted) {
    const struct {
        const WChar* line;
        std::vector<String> pieces;
    } cases[] = {
        {u"\"/opt/the program\" \"/scores/My song.vlm\"  /p",
         {u"/opt/the program", u"/scores/My song.vlm", u"/p"}},
        {u"program", {u"program"}},
        {u"program \"\" a\"b c\"d", {u"program", u"ab cd"}},
        {u"program \"never closed ", {u"program", u"never closed "}},
    };
    for (const auto& each : cases) {
        StringList pieces;
        SplitCommandLine(each.line, pieces);
        ASSERT_EQ(pieces.Count(), static_cast<int>(each.pieces.size()));
        for (int i = 0; i < pieces.Count(); ++i)
            EXPECT_EQ(pieces[i], each.pieces[i]);
    }
}

TEST(CommandLine, BringsEveryFileName) {
    const std::filesystem::path song =
        std::filesystem::temp_directory_path() / "Song \"live\" 1.vlm";
    std::ofstream(song) << "music";
    std::string words[] = {"program", song, "/p"};
    char* arguments[] = {words[0].data(), words[1].data(), words[2].data()};
    StringList pieces;
    SplitCommandLine(JoinCommandLine(3, arguments), pieces);
    ASSERT_EQ(pieces.Count(), 3);
    EXPECT_TRUE(DiskFile(pieces[1]).Exists());
    std::filesystem::remove(song);
}

TEST(WindowPlacement, ComesBackFromFarAway) {
    WindowPlacement placement;
    placement.Load(nullptr);
    EXPECT_EQ(placement.rcNormalPosition.bottom, 100);

    // Far off to the left but at a usable height: the horizontal pair falls back to 0..100, while
    // the bottom of 700 is kept.
    placement.rcNormalPosition = {-5000, 20, -4000, 700};
    placement.showCmd = SW_SHOWMAXIMIZED;
    TreeNode node;
    placement.Store(node);
    WindowPlacement loaded;
    loaded.Load(&node);
    EXPECT_EQ(loaded.showCmd, static_cast<UINT>(SW_SHOWMAXIMIZED));
    EXPECT_EQ(loaded.rcNormalPosition.left, 0);
    EXPECT_EQ(loaded.rcNormalPosition.right, 100);
    EXPECT_EQ(loaded.rcNormalPosition.bottom, 700);
}

TEST(ModuleVersion, IsShortAsPeopleSayIt) {
    // The extra parentheses keep the macro from splitting its arguments at the commas inside the
    // braces.
    EXPECT_EQ((ModuleVersion{5, 0, 0, 0}.GetShortText()), u"5");
    EXPECT_EQ((ModuleVersion{4, 1, 0, 0}.GetShortText()), u"4.1");
    // Single digits after the first point are run together, so 4.1.2 is 4.12 and 4.0.5 keeps its
    // zero. With a 10 among them the points stay, as 4100 or 4.100 would be misread.
    EXPECT_EQ((ModuleVersion{4, 1, 2, 0}.GetShortText()), u"4.12");
    EXPECT_EQ((ModuleVersion{4, 0, 5, 0}.GetShortText()), u"4.05");
    EXPECT_EQ((ModuleVersion{4, 10, 0, 0}.GetShortText()), u"4.10.0");
    EXPECT_EQ((ModuleVersion{4, 1, 2, 0}.GetNumber()), 4120);
}

TEST(Clipboard, GivesBackTexts) {
    // The temporary Clipboard is gone at the end of this line, before the text is asked for.
    Clipboard().CopyText(u"Andante\r\ncantabile");
    EXPECT_TRUE(Clipboard::HasText());
    EXPECT_EQ(Clipboard::GetText(), u"Andante\r\ncantabile");
}
