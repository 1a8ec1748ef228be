/*
 * Tests the ready-made dialogs in two ways. Those that wait for a user are run by disabled tests
 * in a process of their own, which at the end shows a message starting with "Told "; the function
 * Told sends the input and cuts out the rest of that message. The others run within the test
 * process, where a posted message, a sent click or a timer takes the user's part. Start has to
 * come before the first window or dialog.
 */
#include "core/logging/errors.h"
#include "gui/application/gui_framework.h"
#include "gui/dialogs/colour_chooser.h"
#include "gui/dialogs/embeddable_dialog.h"
#include "gui/dialogs/file_dialog.h"
#include "gui/dialogs/message_check_dialog.h"
#include "gui/dialogs/print_dialog_hook.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/gui_popup_window.h"
#include "platform/base.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/printing.h"
#include "platform/time.h"
#include "platform/window.h"
#include "support/driven_program.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

void Start() {
    StartGuiFramework();
    UseProgramResources();
}

// Writes the index of the type, counted from 0, and then each file with its folder. For c.mid with
// the second type chosen this gives "1: vellomar-dialogs/c.mid".
String NamesOf(const FileDialog& dialog) {
    String names = String(dialog.GetTypeIndex()) + u':';
    for (const DiskFile& file : dialog.GetFiles())
        names += u' ' + file.GetParent().GetName() + u'/' + file.GetName();
    return names;
}

// Set up at the first call in a process and kept after it ends; a later run writes the same three
// files again.
const std::filesystem::path& Folder() {
    static const std::filesystem::path folder = [] {
        const auto path = std::filesystem::temp_directory_path() / "vellomar-dialogs";
        std::filesystem::create_directories(path);
        for (const char* name : {"a.vlm", "b.vlm", "c.mid"})
            std::ofstream(path / name) << name;
        return path;
    }();
    return folder;
}

// What a program of this file tells after the commands.
std::string Told(const char* test, const std::string& commands) {
    DrivenProgram program(test);
    const std::string windows = program.Send("idle\n" + commands + "\nidle\nwindows\n");
    // Finds the message in the list of windows and takes what follows the five characters of "Told
    // " up to the end of the line. An empty result means that no message was there, unlike
    // "nothing", which the program says itself after a cancel.
    const size_t at = windows.find("Told ");
    return at == std::string::npos ? "" : windows.substr(at + 5, windows.find('\n', at) - at - 5);
}

} // namespace

TEST(FileDialog, DISABLED_Runs) {
    Start();
    const FileDialogTypeList types{{u"Score", {u"vlm", u"vls"}, {}}, {u"MIDI", {u"mid"}, {}}};
    // MIDI is chosen at the start, which is index 1. The expected answers keep that 1 even for the
    // vlm files, because typing names does not change the type.
    FileDialog dialog(nullptr, FileDialog::Purpose::Open, u"Open", types, u"MIDI");
    dialog.SetInitialFolder(DiskFolder(String::FromUtf8(Folder().c_str())));
    const bool isChosen = dialog.Run();
    ShowMessage(isChosen ? u"Told " + NamesOf(dialog) : u"Told nothing"_s);
}

TEST(FileDialog, AnswersFilesAndTheirType) {
    const char* const kProgram = "FileDialog.DISABLED_Runs";
    // The name is typed without an extension, and the answer has the one of the MIDI type.
    EXPECT_EQ(Told(kProgram, "text c\nkey enter"), "1: vellomar-dialogs/c.mid");
    EXPECT_EQ(Told(kProgram, "text \"a.vlm\" \"b.vlm\"\nkey enter"),
              "1: vellomar-dialogs/a.vlm vellomar-dialogs/b.vlm");
    EXPECT_EQ(Told(kProgram, "key escape"), "nothing");
}

TEST(MessageCheckDialog, DISABLED_Runs) {
    Start();
    MessageCheckDialog dialog(nullptr, u"Caption", u"The message");
    dialog.DoModal();
    ShowMessage(dialog.KeepShowing() ? u"Told again"_s : u"Told once"_s);
}

TEST(MessageCheckDialog, ShowsAMessageUntilTheUserHasHadEnough) {
    const char* const kProgram = "MessageCheckDialog.DISABLED_Runs";
    EXPECT_EQ(Told(kProgram, "key enter"), "again");
    // A tick counts only when the dialog is confirmed: after Escape the message goes on being
    // shown, after Enter it does not.
    EXPECT_EQ(Told(kProgram, "key alt+d\nkey escape"), "again");
    EXPECT_EQ(Told(kProgram, "key alt+d\nkey enter"), "once");
}

TEST(ProgressDialog, StopsTheWorkOnceWhenTheUserCancels) {
    Start();
    ProgressDialog dialog(nullptr, u"Printing", ProgressDialog::Cancelling::AtOnce);
    dialog.SetRange(0, 10);
    EXPECT_TRUE(dialog.SetPositionAndMessage(1, u"Page 1"));
    EXPECT_EQ(dialog.GetControlText(101), u"Page 1");
    // Posted and not sent, so the cancel waits in the queue until a call of SetPosition handles
    // messages, as a real click during work would.
    PostMessage(dialog.GetHandle(), WM_COMMAND, IDCANCEL, 0);
    int calls = 1;
    // The bound ends the loop even if the cancel never gets through; the check below then fails
    // instead of hanging.
    while (dialog.SetPosition(2) && calls < 100'000'000)
        ++calls;
    EXPECT_LT(calls, 100'000'000);
    // The cancel is reported by a single false. After that the dialog answers true again.
    EXPECT_TRUE(dialog.Advance(1));
}

TEST(EmbeddableDialog, ASectionsCommandsAreThoseOfItsWindow) {
    class Window : public GuiPopupWindow {
    public:
        Window() : GuiPopupWindow(String(), 0, 0, 300, 300, 0) {}
        bool OnCommand(int id, int code, HWND) override {
            // Packs both numbers into one: a click, code 0, on control 101 gives 101000.
            heard = id * 1000 + code;
            return true;
        }
        int heard = 0;
    };
    Start();
    Window window;
    PropertySectionDialog section(ResId(1360), &window);
    // The section has no window before CreateIn, so its width is still 0.
    EXPECT_EQ(section.GetWidth(), 0);
    section.CreateIn(&window);
    EXPECT_GT(section.GetWidth(), 100);
    // The button belongs to the section, so the window can hear of it only if the section passes
    // the command on.
    SendMessage(section.GetControl(101), BM_CLICK, 0, 0);
    EXPECT_EQ(window.heard, 101 * 1000 + BN_CLICKED);
}

// The framework's dialog stands behind the print dialog's own template.
TEST(PrintDialogHook, HandsTheDialogToItsObject) {
    class Options : public GuiDialog {
    public:
        Options() : GuiDialog(nullptr) {}
        void BuildControls() override { SetControlText(100, u"Copies"); }
        bool OnCommand(int id, int, HWND) override {
            // Read while the dialog still stands, as its controls are gone when PrintDlg returns.
            if (id == IDOK) text = GetControlText(100);
            return false; // the print dialog closes
        }
        String text;
    };
    Start();
    Options options;
    PRINTDLG request{};
    request.Flags = PD_ENABLEPRINTHOOK | PD_ENABLEPRINTTEMPLATE;
    request.printTemplate = 1360;
    request.lpfnPrintHook = PrintDialogHook;
    // The number carries no type, and turning it back into a pointer adjusts nothing. So the
    // address has to be that of the GuiDialog base before it is converted.
    request.lCustData = reinterpret_cast<LPARAM>(static_cast<GuiDialog*>(&options));
    // Static, so that the lambda can use it without a capture; with one it would not convert to a
    // timer function.
    static HWND dialog;
    // PrintDlg returns only when its dialog closes, so OK has to be pressed from inside its
    // message loop. A tick does nothing until the active window has a control 101.
    const UINT_PTR timer = SetTimer(nullptr, 0, 10, [](HWND, UINT, UINT_PTR, DWORD) {
        dialog = GetActiveWindow();
        if (GetDlgItem(dialog, 101)) PostMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    EXPECT_TRUE(PrintDlg(&request));
    KillTimer(nullptr, timer);
    EXPECT_EQ(options.text, u"Copies");
    // PrintDlg leaves these two memory blocks to its caller.
    GlobalFree(request.hDevMode);
    GlobalFree(request.hDevNames);
}

TEST(ColourChooser, DISABLED_Runs) {
    Start();
    const GuiWindow none;
    ColourChooser chooser(none, 0xFF8040);
    const bool isChosen = chooser.Run();
    ShowMessage((isChosen ? u"Told "_s : u"Told no "_s) +
                String(static_cast<int>(chooser.GetColour())));
}

TEST(ColourChooser, AnswersRedGreenAndBlueInTheProgramsOrder) {
    // Red and blue differ, so an exchange of the two on the way through the dialog would show as
    // 0x4080FF. The program tells the number in decimal, 16744512.
    const std::string colour = std::to_string(0xFF8040);
    EXPECT_EQ(Told("ColourChooser.DISABLED_Runs", "key enter"), colour);
    EXPECT_EQ(Told("ColourChooser.DISABLED_Runs", "key escape"), "no " + colour);
}
