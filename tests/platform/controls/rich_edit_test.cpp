/*
 * Tests the rich edit control for character formats, composed input, size requests, streaming and
 * subclassing. The fixture puts a small multiline control into a recording parent, and its helpers
 * wrap the messages for selection, format and text. Formats go to the current selection and
 * several helpers move it, so the order of calls matters. With the caret alone, a format applies
 * to what is inserted next.
 */
#include "platform/controls.h"
#include "platform/display/control_commands.h"
#include "platform/rich_edit.h"
#include "platform/window/test_window.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

namespace {

// A parent that keeps the last wanted size and counts the changes of the selection.
struct Parent : TestWindow {
    using TestWindow::TestWindow;
    bool Handle(UINT message, WPARAM, LPARAM lParam, LRESULT&) override {
        if (message != WM_NOTIFY) return false;
        const auto* header = reinterpret_cast<const NMHDR*>(lParam);
        if (header->code == EN_REQUESTRESIZE) wanted = reinterpret_cast<REQRESIZE*>(lParam)->rc;
        // The comparison adds 1 for a matching code and 0 otherwise.
        selectionChanges += header->code == EN_SELCHANGE;
        return false;
    }
    RECT wanted{};
    int selectionChanges = 0;
};

class RichEditTest : public testing::Test {
protected:
    // The control is just 100 by 40, so the longer texts do not fit and its wish for size can be
    // told from its real one.
    RichEditTest()
        : parent(WS_POPUP | WS_VISIBLE, nullptr, RECT{0, 0, 400, 300}),
          edit(CreateWindowEx(0, u"RichEdit20W", u"",
                              WS_CHILD | WS_VISIBLE | ES_MULTILINE | ES_NOHIDESEL | ES_WANTRETURN,
                              0, 0, 100, 40, parent, nullptr, nullptr, nullptr)) {}

    // Equal ends place the caret, and 0 to -1 selects the whole text.
    void Select(int start, int end) {
        CHARRANGE range{start, end};
        SendMessage(edit, EM_EXSETSEL, 0, reinterpret_cast<LPARAM>(&range));
    }
    // Changes just the attributes named in the mask. Heights are in twentieths of a point, so 12
    // points become 240. The face is copied without its zero, which the cleared record supplies as
    // long as the name is shorter than the field.
    void Format(DWORD mask, DWORD effects, int points = 0, const WCHAR* face = u"") {
        CHARFORMAT2 format{};
        format.cbSize = sizeof format;
        format.dwMask = mask;
        format.dwEffects = effects;
        format.yHeight = points * 20;
        std::copy_n(face, std::char_traits<WCHAR>::length(face), format.szFaceName);
        SendMessage(edit, EM_SETCHARFORMAT, SCF_SELECTION, reinterpret_cast<LPARAM>(&format));
    }
    // Moves the selection to the range it asks about and leaves it there. In the answer, dwMask
    // keeps the bits of attributes that are the same over the whole range.
    CHARFORMAT2 FormatAt(int start, int end) {
        Select(start, end);
        CHARFORMAT2 format{};
        format.cbSize = sizeof format;
        SendMessage(edit, EM_GETCHARFORMAT, SCF_SELECTION, reinterpret_cast<LPARAM>(&format));
        return format;
    }
    void Insert(const WCHAR* text) {
        SendMessage(edit, EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(text));
    }
    std::u16string Text() {
        WCHAR text[100] = {};
        // The size is given in bytes, not characters, and 1200 is the code page of UTF-16.
        GETTEXTEX request{sizeof text, 0, 1200, nullptr, nullptr};
        SendMessage(edit, EM_GETTEXTEX, reinterpret_cast<WPARAM>(&request),
                    reinterpret_cast<LPARAM>(text));
        return text;
    }

    Parent parent;
    HWND edit;
};

TEST_F(RichEditTest, RunsKeepTheirFormats) {
    Format(CFM_FACE | CFM_SIZE | CFM_BOLD, 0, 12, u"Arial");
    Insert(u"plain ");
    Format(CFM_BOLD, CFE_BOLD);
    // Size follows weight in a call of its own, and both must add up at the caret before the
    // insertion.
    Format(CFM_SIZE, 0, 20);
    Insert(u"bold\r\nend");
    EXPECT_EQ(Text(), u"plain bold\rend") << "a paragraph end is one character";

    // The format at a caret is that of the character before it.
    EXPECT_EQ(FormatAt(6, 6).dwEffects & CFE_BOLD, 0u);
    // "plain " takes positions 0 to 5, so the character before 7 is the first bold one.
    EXPECT_EQ(FormatAt(7, 7).dwEffects & CFE_BOLD, CFE_BOLD);
    EXPECT_EQ(FormatAt(7, 7).yHeight, 400);
    EXPECT_EQ(std::u16string(FormatAt(3, 3).szFaceName), u"Arial");
    const CHARFORMAT2 mixed = FormatAt(0, -1);
    EXPECT_TRUE(mixed.dwMask & CFM_FACE);
    // Both runs share the face but differ in size and weight, so those two bits are missing.
    EXPECT_FALSE(mixed.dwMask & (CFM_SIZE | CFM_BOLD));

    Select(0, -1);
    Format(CFM_SIZE, 0, 9);
    // Undo must give each run its old size back, not one size to the whole text: 20 points are 400
    // again.
    SendMessage(edit, EM_UNDO, 0, 0);
    EXPECT_EQ(FormatAt(7, 7).yHeight, 400);
}

TEST_F(RichEditTest, ShowsWhatAnInputMethodComposes) {
    SetFocus(edit);
    // The assertion leaves just this lambda, so a refused command marks the test as failed but
    // does not end it.
    const auto drive = [](const char* command) {
        ASSERT_EQ(platform::RunCommand(command), "ok\n");
        PumpMessages();
    };
    Insert(u"ab");
    Select(1, 1);
    drive("compose \u304B");
    // A new composition replaces the one before it instead of adding to it.
    drive("compose \u304B\u306A");
    EXPECT_EQ(Text(), u"a\u304B\u306Ab");
    // Without a text the command ends the composition, and what was shown goes away; the next
    // command enters the final character.
    drive("compose");
    drive("text \u4EEE");
    EXPECT_EQ(Text(), u"a\u4EEEb");
    drive("compose \u304B");
    // Moving the caret drops the open composition.
    Select(0, 0);
    EXPECT_EQ(Text(), u"a\u4EEEb") << "it was no part of the text yet";
    // Undo takes back the entered character in one step, so the compositions have left no steps of
    // their own.
    SendMessage(edit, EM_UNDO, 0, 0);
    EXPECT_EQ(Text(), u"ab");
}

TEST_F(RichEditTest, AsksForTheSizeOfItsText) {
    // The control sends these notifications only when the event mask asks for them.
    SendMessage(edit, EM_SETEVENTMASK, 0, ENM_REQUESTRESIZE | ENM_SELCHANGE);
    Insert(u"short");
    const RECT one = parent.wanted;
    Insert(u" and a good deal longer than the control is wide");
    EXPECT_GT(parent.wanted.right, 200) << "the width is that of the unwrapped line";
    // The height is unchanged, since the longer text is still one unwrapped line.
    EXPECT_EQ(parent.wanted.bottom, one.bottom);
    Insert(u"\r\n");
    EXPECT_GT(parent.wanted.bottom, one.bottom);
    const int before = parent.selectionChanges;
    Select(2, 3);
    EXPECT_EQ(parent.selectionChanges, before + 1);
    // With an empty mask, neither the selection nor the insertion below is counted.
    SendMessage(edit, EM_SETEVENTMASK, 0, 0);
    Select(0, 0);
    Insert(u"x");
    EXPECT_EQ(parent.selectionChanges, before + 1);
}

// The callback tells "there is more" and "that was all" by the bytes that it moves.
struct Source {
    std::u16string text;
    // Counts UTF-16 units, while the callback's sizes are in bytes; hence the factors of two in
    // Read.
    size_t at = 0;
};

// Hands out the next piece of the Source behind the cookie, at most as much as the buffer takes.
// With 10 bytes left and room for 4096 it moves 10 and answers 0; a filled buffer gives 1. At the
// end it moves nothing.
DWORD Read(DWORD_PTR cookie, BYTE* buffer, LONG size, LONG* moved) {
    auto& source = *reinterpret_cast<Source*>(cookie);
    const size_t bytes =
        std::min<size_t>(static_cast<size_t>(size), (source.text.size() - source.at) * 2);
    std::memcpy(buffer, source.text.data() + source.at, bytes);
    source.at += bytes / 2;
    *moved = static_cast<LONG>(bytes);
    return bytes == static_cast<size_t>(size);
}

// Appends each piece to the string behind the cookie and reports the whole piece as taken.
DWORD Write(DWORD_PTR cookie, BYTE* buffer, LONG size, LONG* moved) {
    reinterpret_cast<std::u16string*>(cookie)->append(reinterpret_cast<WCHAR*>(buffer),
                                                      static_cast<size_t>(size) / 2);
    *moved = size;
    return 0;
}

TEST_F(RichEditTest, LongTextsStreamWhole) {
    // The lengths run from nothing before the line end to 10000 bytes, so pieces of different
    // number and size pass through the callbacks.
    for (const size_t length : {0, 5, 2048, 5000}) {
        Source source{std::u16string(length, u'x') + u"\r\nend"};
        EDITSTREAM in{reinterpret_cast<DWORD_PTR>(&source), 0, Read};
        // The stream replaces the control's whole text, so the rounds do not add up in the shared
        // control.
        SendMessage(edit, EM_STREAMIN, SF_TEXT | SF_UNICODE, reinterpret_cast<LPARAM>(&in));
        std::u16string back;
        EDITSTREAM out{reinterpret_cast<DWORD_PTR>(&back), 0, Write};
        SendMessage(edit, EM_STREAMOUT, SF_TEXT | SF_UNICODE, reinterpret_cast<LPARAM>(&out));
        // The line end comes back as CR LF, although the control counts it as one character.
        EXPECT_EQ(back, source.text) << length;
    }
}

// The framework puts a class of its own on top of this one.
TEST_F(RichEditTest, ClassCanBeBuiltUpon) {
    WNDCLASS record;
    ASSERT_TRUE(GetClassInfo(nullptr, u"RichEdit20W", &record));
    record.lpszClassName = u"OwnRichEdit";
    // A lambda turns into a window procedure only if it captures nothing, so the original has to
    // be static to be reached from within.
    static WNDPROC previous;
    previous = record.lpfnWndProc;
    record.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        return CallWindowProc(previous, window, message, wParam, lParam);
    };
    ASSERT_TRUE(RegisterClass(&record));
    HWND own = CreateWindowEx(0, u"OwnRichEdit", u"text", WS_CHILD, 0, 0, 50, 50, parent, nullptr,
                              nullptr, nullptr);
    // User data belongs to whoever builds on the class, so the control must not lose its text when
    // this value is set.
    SetWindowLong(own, GWL_USERDATA, 1234);
    WCHAR text[8];
    EXPECT_EQ(GetWindowText(own, text, 8), 4);
    // A class cannot be unregistered while a window of it exists, so the window goes first.
    DestroyWindow(own);
    EXPECT_TRUE(UnregisterClass(u"OwnRichEdit", nullptr));
}

} // namespace
