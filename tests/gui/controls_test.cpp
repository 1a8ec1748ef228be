/*
 * Exercises the dialog controls against real windows, mostly by calling a wrapper or sending it
 * mouse messages and then reading back its state. The Controls fixture starts the framework and
 * the gallery's resources once, then creates a new dialog for each of its tests as parent for the
 * controls. EditMask is tested without a window. Buttons and faders report to the Buttons
 * listener, whose text records the order of the calls.
 */
#include "gui/dialog_gallery.h"

#include "graphics/gui_bitmap.h"
#include "graphics/gui_font.h"
#include "gui/application/gui_framework.h"
#include "gui/controls/fader.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/gui_list_box.h"
#include "gui/controls/int_edit_control.h"
#include "gui/controls/list_view_control.h"
#include "gui/controls/masked_combo_box.h"
#include "gui/controls/progress_bar_control.h"
#include "gui/controls/tab_control.h"
#include "gui/controls/tri_state_bitmap_button.h"
#include "gui/dialogs/gui_dialog.h"
#include "platform/common_controls.h"
#include "platform/gdi.h"
#include "platform/gdi/object.h"
#include "platform/keys.h"
#include "platform/window.h"

#include <gtest/gtest.h>

namespace {

// The gallery's dialog without what the gallery does in it.
class Controls : public testing::Test {
protected:
    static void SetUpTestSuite() {
        StartGuiFramework();
        UseGalleryResources();
    }
    void SetUp() override { dialog_.Create(); }

    GuiDialog dialog_{ResId(1)};
};

int BarPosition(const ProgressBarControl& bar) {
    // Asks the control itself, so the result is what is shown after the wrapper has worked in the
    // stages.
    return static_cast<int>(SendMessage(bar.GetHandle(), PBM_GETPOS, 0, 0));
}

} // namespace

TEST_F(Controls, TextAfterKeyIsWhatTheFieldWouldHold) {
    EditControl field(&dialog_, nullptr, 11);
    const struct {
        const WChar* text;
        int start, end, key, repeat;
        const WChar* after;
    } cases[] = {
        {u"1234", 0, 2, VK_BACK, 1, u"34"},   {u"1234", 2, 2, VK_BACK, 1, u"134"},
        {u"1234", 0, 0, VK_BACK, 1, u"1234"}, {u"1234", 3, 4, VK_BACK, 9, u""},
        {u"3", 1, 1, '2', 1, u"32"},          {u"1234", 1, 3, 'x', 2, u"1xx4"},
        {u"12", 1, 1, ' ', 1, u"12"},
    };
    for (const auto& each : cases) {
        field.SetText(each.text);
        field.SetSelection(each.start, each.end);
        EXPECT_EQ(field.TextAfterKey(each.key, each.repeat), each.after) << each.key;
    }
}

TEST_F(Controls, NumbersStayWithinTheirLimits) {
    // The limits are 1 to 10, and the word stands for no number, read as -1.
    IntEditControl field(&dialog_, nullptr, 13, 1, 10, u"none");
    for (const auto& [text, value] :
         {std::pair(u"0", 1), {u"99", 10}, {u"7 bars", 7}, {u"none", -1}}) {
        field.SetText(text);
        EXPECT_EQ(field.GetValue(), value);
    }
    // A negative value shows the word; it is not raised to the lower limit. Too large a value is
    // cut to 10.
    field.SetValue(-5);
    EXPECT_EQ(field.GetText(), u"none");
    field.SetValue(50);
    EXPECT_EQ(field.GetText(), u"10");
}

TEST_F(Controls, ComboBoxFindsAndSorts) {
    GuiComboBox combo(&dialog_, nullptr, 45);
    for (const WChar* text : {u"d", u"b", u"c", u"a"})
        combo.SetItemData(combo.AddSorted(text), text[0]);
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(combo.GetItemText(i), String(static_cast<WChar>(u'a' + i)));
    EXPECT_EQ(combo.SelectString(u"c"), 2);
    // Searching for missing data leaves the selection alone. A missing text, below, clears it and
    // puts that text in the field.
    EXPECT_EQ(combo.SelectItemData('z'), -1);
    EXPECT_EQ(combo.GetText(), u"c");
    EXPECT_EQ(combo.SelectString(u"E flat"), -1);
    EXPECT_EQ(combo.GetSelection(), -1);
    EXPECT_EQ(combo.GetText(), u"E flat");
}

TEST_F(Controls, ListsFindTheirItems) {
    GuiListBox list(&dialog_, nullptr, 50);
    for (const WChar* text : {u"Viola", u"Flute", u"Harp"})
        list.AddStringSorted(text);
    // Sorted as Flute, Harp, Viola, whatever the order of adding.
    EXPECT_EQ(list.SelectString(u"Harp"), 1);
    EXPECT_EQ(list.ItemFromPoint({5, 5}), 0);
    EXPECT_EQ(list.ItemFromPoint({5, 70}), -1);

    ListViewControl table(&dialog_, nullptr, 51);
    // The first column asks for 5 but grows to fit its title.
    table.SetColumns({{5, u"A long title", 0}, {40, u"B", 0}});
    EXPECT_GT(table.GetColumnWidth(0), 60);
    for (int row = 0; row < 3; ++row)
        table.InsertItem(row, row * 10);
    table.SetItemText(1, 1, u"cell");
    // A column that does not exist is ignored and spoils no other cell.
    table.SetItemText(1, 2, u"no such column");
    EXPECT_EQ(table.GetItemText(1, 1), u"cell");
    table.SelectItem(2);
    EXPECT_EQ(table.GetSelectedIndex(), 2);
    EXPECT_EQ(table.GetItemValue(2), 20);
    const POINT cell = table.GetCellPosition(1, 1);
    int row = -1, column = -1;
    // Three pixels in from the corner of the cell, so the hit is clearly inside it.
    EXPECT_TRUE(table.HitTest({cell.x + 3, cell.y + 3}, row, column));
    EXPECT_EQ(std::pair(row, column), std::pair(1, 1));
    table.SelectItem(-1);
    EXPECT_EQ(table.GetSelectedCount(), 0);
}

TEST_F(Controls, ProgressGoesThroughItsStages) {
    ProgressBarControl bar(&dialog_, 62);
    bar.SetStages({30, 80});
    // Each SetRange enters the next stage. Half of 0..30 is 15, and half of 30..80 is 30 + 25 =
    // 55. An empty range shows the start of the third stage, 80, without dividing by zero.
    const struct { int maximum, position, shown; } stages[] = {{10, 5, 15}, {4, 2, 55}, {0, 0, 80}};
    for (const auto& stage : stages) {
        bar.SetRange(0, stage.maximum);
        bar.SetPosition(stage.position);
        EXPECT_EQ(BarPosition(bar), stage.shown);
    }
    bar.SetRange(0, 200000); // wider than the control can show
    // After the stages the value is capped, not scaled: halfway already shows 32767, the largest
    // signed 16-bit number.
    bar.SetPosition(100000);
    EXPECT_EQ(BarPosition(bar), 32767);
    bar.Advance(200000);
    EXPECT_EQ(BarPosition(bar), 32767);
}

TEST_F(Controls, TabsCountInTheirSize) {
    TabControl tabs(&dialog_, 52);
    tabs.AddTabs({u"One", u"Two"});
    EXPECT_EQ(tabs.GetTabCount(), 2);
    // The two conversions must undo each other: the window size worked out for a 200 by 100
    // display gives that display back.
    const RECT window = tabs.WindowRectForDisplay(200, 100);
    const RECT display =
        tabs.DisplayRectForWindow(window.right - window.left, window.bottom - window.top);
    EXPECT_EQ(display.right - display.left, 200);
    EXPECT_EQ(display.bottom - display.top, 100);
}

TEST_F(Controls, LeaveNothingBehind) {
    const auto round = [] {
        GuiDialog dialog(ResId(1));
        dialog.Create();
        const GuiComboBox combo(&dialog, nullptr, 37);
        const MaskedComboBox masked(&dialog, nullptr, 38, EditMask());
        const GuiListBox list(&dialog, nullptr, 50);
        // The low word of a window handle is its index in the window table. It is read before the
        // locals are destroyed, controls first and the dialog last.
        return reinterpret_cast<uintptr_t>(dialog.GetHandle()) & 0xFFFF;
    };
    // This round comes before the counts, so that whatever is made once and kept is already in
    // them.
    const uintptr_t place = round(); // in the table of windows
    const int objects = platform::GdiObject::LiveCount();
    const int fonts = GuiFont::LiveCount();
    for (int i = 0; i < 50; ++i)
        round();
    // Getting the same place again after fifty rounds shows that the earlier windows gave theirs
    // up.
    EXPECT_EQ(round(), place);
    EXPECT_EQ(platform::GdiObject::LiveCount(), objects);
    EXPECT_EQ(GuiFont::LiveCount(), fonts);
}

// Nothing of the text before is left on a dialog with a texture.
TEST_F(Controls, ANewTextStandsOnTheTextureAlone) {
    constexpr int kLine = 80;
    const GuiBitmap texture(ResId(6));
    GuiDialog::SetBackgroundTexture(&texture);
    const auto pixels = [&] {
        MSG message;
        // Handles the waiting messages first, paint messages among them; otherwise the pixels read
        // would be those from before the change.
        while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
            DispatchMessage(&message);
        std::vector<COLORREF> colours;
        const GuiWindow line(dialog_, kLine);
        HDC dc = GetDC(line.GetHandle());
        for (int y = 0; y < line.GetHeight(); ++y)
            for (int x = 0; x < 60; ++x)
                colours.push_back(GetPixel(dc, x, y));
        ReleaseDC(line.GetHandle(), dc);
        return colours;
    };
    dialog_.Show();
    const std::vector<COLORREF> empty = pixels();
    dialog_.SetControlText(kLine, u"Allegro molto");
    // Proves that the text falls within the 60 columns read, without which the last comparison
    // would say nothing.
    EXPECT_NE(pixels(), empty);
    dialog_.SetControlText(kLine, String());
    EXPECT_EQ(pixels(), empty);
    // The texture is a local, while the dialogs keep a pointer to it beyond this test.
    GuiDialog::SetBackgroundTexture(nullptr);
}

TEST(EditMask, TakesWhatCanBecomeANumberWithinTheLimits) {
    const struct {
        int minimum, maximum;
        const WChar* typed;
        bool isTaken; // the last character
    } cases[] = {
        {1, 32, u"3", true},         {1, 32, u"32", true},   {1, 32, u"35", false},
        {1, 32, u"0", false},        {12, 20, u"1", true},   {12, 20, u"2", true},
        {12, 20, u"3", false},       {12, 20, u"11", false}, {150, 160, u"1", true},
        {150, 160, u"14", false},    {-20, -5, u"-", true},  {-20, -5, u"-1", true},
        {-20, -5, u"-3", false},     {-20, -5, u"4", false}, {-9, 9, u"0", true},
        {0, 2000000000, u"9", true},
    };
    for (const auto& each : cases) {
        EditMask mask(u"-0123456789"_s);
        mask.SetRange(each.minimum, each.maximum);
        const String typed = each.typed;
        // The number passed is the one the field would hold with the new character already in it.
        EXPECT_EQ(mask.AllowsCharInRange(typed.Chars()[typed.Length() - 1], typed.ToInt()),
                  each.isTaken)
            << each.minimum << ".." << each.maximum << ": " << AnsiString(typed, -1).Chars();
        // Backspace passes even where 0 lies outside the limits, or a wrong entry could not be
        // corrected.
        EXPECT_TRUE(mask.AllowsCharInRange(u'\b', 0));
    }
    // A mask with a point accepts a comma too.
    EXPECT_TRUE(EditMask(u"0123456789."_s).AllowsChar(u','));
    EXPECT_FALSE(EditMask(u"0123456789"_s).AllowsChar(u','));
    // Key codes share their numbers with characters: VK_DELETE equals the point, which this mask
    // lacks, and yet the key must work.
    for (const int key : {VK_DELETE, VK_HOME, VK_END, VK_UP, VK_DOWN, VK_LEFT, int{u'7'}})
        EXPECT_TRUE(EditMask(u"0123456789"_s).AllowsKey(key)) << key;
}

namespace {

struct Buttons : TriStateBitmapButtonCallback, FaderCallback {
    void ButtonClicked(TriStateBitmapButton* button) override {
        // Runs before the button steps on, so the digit added is the state the click found.
        heard += String(button->GetState());
    }
    void FaderDragStarted(Fader*) override { heard += u'<'; }
    void FaderValueChanged(Fader* fader) override { heard += String(fader->GetValue()) + u' '; }
    void FaderDragEnded(Fader*) override { heard += u'>'; }
    String heard;
};

} // namespace

TEST_F(Controls, AButtonWithThreePicturesStepsOnceAClick) {
    using Clicks = TriStateBitmapButton::Clicks;
    const struct {
        Clicks clicks;
        const WChar* states; // before each of four clicks, the last two of them a double click
        // Stepping goes 0, 1, 2 and back to 0, so the fourth click leaves 1. Toggle goes between 0
        // and 2 and passes over 1.
        int last;
    } cases[] = {{Clicks::StepThroughAll, u"0120", 1},
                 {Clicks::Toggle, u"0202", 0},
                 {Clicks::ChangeNothing, u"0000", 0}};
    for (const auto& each : cases) {
        Buttons listener;
        TriStateBitmapButton button(&dialog_, listener, 200, u"S", 5, 5, {4, 4, 4}, each.clicks);
        EXPECT_GT(button.GetWidth(), 0);
        for (int click = 0; click < 4; ++click) {
            // Windows sends the second press of a double click as WM_LBUTTONDBLCLK in place of
            // WM_LBUTTONDOWN. It has to count as a click too.
            SendMessage(button.GetHandle(), click < 3 ? WM_LBUTTONDOWN : WM_LBUTTONDBLCLK, 0, 0);
            SendMessage(button.GetHandle(), WM_LBUTTONUP, 0, 0);
        }
        EXPECT_EQ(listener.heard, each.states);
        EXPECT_EQ(button.GetState(), each.last);
    }
}

TEST_F(Controls, AFadersDragAlwaysEnds) {
    Buttons listener;
    CustomSlider::Track track;
    track.place = {0, 0, 26, 12};
    track.maximum = 127;
    track.thumbSize = 9;
    auto fader =
        std::make_unique<Fader>(&dialog_, &listener, 201, track, 0, Fader::Pictures{1, 1, 4, 4});
    fader->SetSnap(64, 10);
    const auto send = [&](UINT message, int x) {
        SendMessage(fader->GetHandle(), message, 0, MAKELPARAM(x, 5));
    };
    send(WM_MOUSEMOVE, 20); // nobody holds it
    send(WM_LBUTTONDOWN, 13);
    // The thumb of 9 has 26 - 9 = 17 pixels to travel. A press at 13 puts its left edge at 13 - 4
    // = 9, and 9 * 127 / 17 is 67, though 64 is within snapping distance.
    EXPECT_EQ(fader->GetValue(), 67); // a press never snaps
    // At 12 the value would be about 60, which is within 10 of 64 and so snaps. At 30 it is past
    // the end and stays at 127.
    send(WM_MOUSEMOVE, 12);
    send(WM_MOUSEMOVE, 30);
    send(WM_LBUTTONUP, 30);
    // The press changed the value to 67 without reporting it; only the moves are heard.
    EXPECT_EQ(listener.heard, u"<64 127 >");
    listener.heard = String();
    send(WM_LBUTTONDOWN, 4);
    // Losing the mouse ends the drag just as letting go does, and the move after it changes
    // nothing.
    ReleaseCapture(); // by whatever took the mouse
    send(WM_MOUSEMOVE, 20);
    EXPECT_EQ(listener.heard, u"<>");
    EXPECT_EQ(fader->GetValue(), 0);
    send(WM_LBUTTONDOWN, 4);
    // Destroying the window in the middle of a drag must still bring the closing call, so the
    // listener is not left waiting for it.
    DestroyWindow(fader->GetHandle());
    EXPECT_EQ(listener.heard, u"<><>");
}
