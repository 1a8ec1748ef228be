/*
 * Tests a report list of three columns and twenty rows through its messages and through driven
 * mouse and keys. The fixture fills the list with rows whose first text is left to a callback; the
 * parent answers that callback and records the other notifications for comparison. Codes from the
 * setup are cleared, so a test sees just what it caused.
 */
#include "platform/common_controls.h"
#include "platform/window/test_window.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// Answers requests for texts, remembering the last cell asked for as "row:column", and collects
// the remaining notification codes in order of arrival.
struct Parent : TestWindow {
    using TestWindow::TestWindow;
    bool Handle(UINT message, WPARAM, LPARAM lParam, LRESULT&) override {
        if (message != WM_NOTIFY) return false;
        const auto* header = reinterpret_cast<const NMHDR*>(lParam);
        const int code = static_cast<int>(header->code);
        if (code == LVN_GETDISPINFO) {
            LVITEM& item = reinterpret_cast<NMLVDISPINFO*>(lParam)->item;
            asked = std::to_string(item.iItem) + ":" + std::to_string(item.iSubItem);
            // The literal outlives the message, so the list may still read it after Handle has
            // returned.
            item.pszText = const_cast<WCHAR*>(u"asked");
        } else if (code != NM_CUSTOMDRAW && code != NM_SETFOCUS && code != LVN_GETDISPINFO) {
            // Painting and focus codes are kept out, as their number and moment would make the
            // comparisons unsteady.
            codes.push_back(code);
        }
        return false;
    }
    std::vector<int> codes;
    std::string asked;
};

class ListViewTest : public testing::Test {
protected:
    ListViewTest()
        : parent(WS_POPUP | WS_VISIBLE, nullptr, RECT{0, 0, 400, 300}),
          list(CreateWindowEx(0, u"SysListView32", u"",
                              WS_CHILD | WS_VISIBLE | LVS_REPORT | LVS_SHOWSELALWAYS, 0, 0, 300,
                              120, parent, nullptr, nullptr, nullptr)) {
        for (int i = 0; i < 3; ++i) {
            LVCOLUMN column{};
            column.mask = LVCF_WIDTH | LVCF_TEXT;
            column.cx = 100;
            column.pszText = const_cast<WCHAR*>(u"Title");
            Send(LVM_INSERTCOLUMN, i, &column);
        }
        for (int i = 0; i < 20; ++i) {
            LVITEM item{};
            item.mask = LVIF_TEXT | LVIF_PARAM;
            item.iItem = i;
            // The list stores no text for these cells and asks the parent with LVN_GETDISPINFO
            // when it needs one.
            item.pszText = LPSTR_TEXTCALLBACK;
            // The offset of 100 keeps an item's data from being mistaken for its index.
            item.lParam = 100 + i;
            Send(LVM_INSERTITEM, 0, &item);
        }
        PumpMessages();
        parent.codes.clear();
    }
    template <typename Record>
    LRESULT Send(UINT message, int wParam, Record* record) {
        return SendMessage(list, message, static_cast<WPARAM>(wParam),
                           reinterpret_cast<LPARAM>(record));
    }
    LRESULT Send(UINT message, int wParam = 0, LPARAM lParam = 0) {
        return SendMessage(list, message, static_cast<WPARAM>(wParam), lParam);
    }
    POINT Middle(int row, int column) {
        // The rectangle is input as well: top carries the column and left the part wanted, before
        // the answer overwrites both.
        RECT place{0, column, 0, 0};
        Send(LVM_GETSUBITEMRECT, row, &place);
        return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }

    // Declared before the list, because members are initialised in this order and the list is
    // created as a child of this window.
    Parent parent;
    HWND list;
};

TEST_F(ListViewTest, TextsDataAndCallbacks) {
    EXPECT_EQ(Send(LVM_GETITEMCOUNT), 20);
    LVITEM item{};
    WCHAR text[20] = {};
    item.iSubItem = 1;
    item.pszText = const_cast<WCHAR*>(u"cell");
    // The row comes from wParam here and the column from iSubItem, whereas LVM_GETITEM below reads
    // both from the record.
    Send(LVM_SETITEMTEXT, 4, &item);
    item = {};
    item.mask = LVIF_TEXT | LVIF_PARAM;
    item.iItem = 4;
    item.iSubItem = 1;
    item.pszText = text;
    item.cchTextMax = 20;
    EXPECT_TRUE(Send(LVM_GETITEM, 0, &item));
    EXPECT_EQ(std::u16string(text), u"cell");
    // The data belongs to the whole row, so asking through column 1 still gives 100 + 4.
    EXPECT_EQ(item.lParam, 104);
    item.iSubItem = 0;
    Send(LVM_GETITEMTEXT, 7, &item);
    EXPECT_EQ(std::u16string(text), u"asked");
    EXPECT_EQ(parent.asked, "7:0");
}

TEST_F(ListViewTest, DoubleClickIsAClickFirst) {
    const POINT at = Middle(2, 1);
    const std::string move = "click " + std::to_string(at.x) + " " + std::to_string(at.y);
    // Without full row selection a click in column 1 would not select the row. The first value is
    // the mask of the styles to change, the second their new state.
    Send(LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_FULLROWSELECT, LVS_EX_FULLROWSELECT);
    Drive({(move + " double").c_str()});
    EXPECT_EQ(parent.codes, (std::vector<int>{LVN_ITEMCHANGED, NM_CLICK, NM_DBLCLK}));
    EXPECT_EQ(Send(LVM_GETNEXTITEM, -1, LVNI_SELECTED), 2);
    // The first key moves from row 2 to 3, and the one with Shift extends to 4, so two rows are
    // selected and the focus is on the last.
    Drive({"key down", "keydown shift", "key down", "keyup shift"});
    EXPECT_EQ(Send(LVM_GETSELECTEDCOUNT), 2);
    EXPECT_EQ(Send(LVM_GETNEXTITEM, -1, LVNI_FOCUSED), 4);
}

TEST_F(ListViewTest, CellsAreWhereTheyAreHit) {
    // Twenty rows do not fit into 120 pixels, so this scrolls; Middle must be asked afterwards to
    // get the new places.
    Send(LVM_ENSUREVISIBLE, 15);
    for (const int column : {0, 2}) {
        LVHITTESTINFO hit{};
        hit.pt = Middle(15, column);
        EXPECT_EQ(Send(LVM_SUBITEMHITTEST, 0, &hit), 15);
        EXPECT_EQ(hit.iSubItem, column);
    }
    EXPECT_EQ(parent.codes, (std::vector<int>{LVN_BEGINSCROLL, LVN_ENDSCROLL}));
    LVHITTESTINFO header{};
    // This point lies in the header, which belongs to no row.
    header.pt = {10, 3};
    EXPECT_EQ(Send(LVM_HITTEST, 0, &header), -1);
}

TEST_F(ListViewTest, HeaderSizesAndReportsColumns) {
    // The first column is 100 wide, so x = 100 is its right border; dragging by 30 makes it 130.
    Drive({"move 100 5", "press left", "move 130 5", "release left"});
    EXPECT_EQ(Send(LVM_GETCOLUMNWIDTH, 0), 130);
    Drive({"click 60 5"});
    // The drag must not count as a click on the column; that comes from the press at 60, away from
    // the border.
    EXPECT_EQ(parent.codes, (std::vector<int>{HDN_BEGINTRACK, LVN_COLUMNCLICK}));
}

} // namespace
