/*
 * Drives the tabbed, list and wizard property sheets through their buttons and checks which pages
 * are told what, and in which order. The pages append a sign and their initial to one shared
 * string, which a test compares and empties after each step. A sheet takes its page list while
 * that is still empty, because the pages need the sheet first; the list must be filled before
 * Create or DoModal. The disabled tests open the same sheets for a person to look at.
 */
#include "gui/application/gui_framework.h"
#include "gui/dialog_gallery.h"
#include "gui/dialogs/list_property_sheet.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "gui/dialogs/wizard_property_sheet.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

namespace {

constexpr int kField = 100;
constexpr WizardPropertySheet::Controls kWizardControls{12, 11, IDCANCEL, 13, 10};

void Start() {
    StartGuiFramework();
    LoadProgramResources();
    UseGalleryResources();
}

// SendMessage returns after the sheet has handled the command, so a test can check the result on
// the next line. The upper word of the parameter stays 0, which is the code of a button click.
void Press(const GuiWindow& dialog, int button) {
    SendMessage(dialog.GetHandle(), WM_COMMAND, static_cast<WPARAM>(button), 0);
}

// Writes down what it is told.
class Page : public WizardPropertySheetPage {
public:
    Page(int dialogTemplate, GuiPropertySheet* sheet, const String& title, String& told)
        : WizardPropertySheetPage(ResId(dialogTemplate), sheet, title), told(told) {}

    void Activate() override { Tell(u"+"); }
    bool Deactivate() override { return Tell(u"-"); }
    // Tell comes first, so a page that refuses is written down too.
    bool Apply() override { return Tell(u" stored:") && accepts; }
    void Cancel() override { Tell(u" dropped:"); }
    void ArrivedByNext() override { Tell(u">"); }
    bool AfterMove() override { return Tell(u"."); }
    bool CanGoNext() override { return accepts; }

    bool accepts = true;

private:
    // Puts the sign before the first letter of the title: "+" on the page Margins adds "+M". The
    // answer is true so that the overrides can return it as their own consent.
    bool Tell(const WChar* what) {
        told += what + GetTitle().First(1);
        return true;
    }
    String& told;
};

// The pages keep a reference to told, so told is declared before them and outlives them. In the
// tests this object is made after the sheet and therefore goes before it.
struct Pages {
    explicit Pages(GuiPropertySheet& sheet)
        : paper(11, &sheet, u"Paper", told), margins(12, &sheet, u"Margins", told),
          title(13, &sheet, u"Title", told) {}

    // Empties the record as well, so the next comparison sees just what happened since this call.
    String TakeTold() {
        const String result = told;
        told = String();
        return result;
    }

    String told;
    Page paper, margins, title;
};

class Listener : public TabsPropertySheetOwner {
public:
    void OnSecondExtraButton() override { ++extras; }
    void OnPagesApplied() override { ++applied; }
    int extras = 0, applied = 0;
};

} // namespace

// To look at them: start one of these with --gtest_also_run_disabled_tests.
TEST(PropertySheets, DISABLED_Tabs) {
    Start();
    PropertySheetPageList list;
    TabbedPropertySheet sheet(nullptr, u"Page Setup", list, 1, {u"Use as &Default", String()});
    Pages pages(sheet);
    list = {&pages.paper, &pages.margins, &pages.title};
    sheet.DoModal();
}

TEST(PropertySheets, DISABLED_List) {
    Start();
    PropertySheetPageList list;
    ListPropertySheet sheet(nullptr, u"Page Setup", list);
    Pages pages(sheet);
    list = {&pages.paper, &pages.margins, &pages.title};
    sheet.DoModal();
}

TEST(PropertySheets, DISABLED_Wizard) {
    Start();
    PropertySheetPageList list;
    WizardPropertySheet sheet(nullptr, u"New Score", list, ResId(14), kWizardControls, true);
    Pages pages(sheet);
    list = {&pages.paper, &pages.margins, &pages.title};
    sheet.DoModal();
}

TEST(PropertySheets, TabsStoreThePagesThatWereShown) {
    Start();
    Listener listener;
    PropertySheetPageList list;
    TabbedPropertySheet sheet(nullptr, u"Page Setup", list, 1, {String(), u"Reset"}, &listener);
    Pages pages(sheet);
    list = {&pages.paper, &pages.margins, &pages.title};
    sheet.Create();
    sheet.SelectPage(1);
    // No "-" comes before it, as no page was shown that could be left.
    EXPECT_EQ(pages.TakeTold(), u"+M");
    sheet.SelectPage(2);
    EXPECT_EQ(pages.TakeTold(), u"-M+T");
    // A page gets its window when it is first shown, and Paper has not been selected yet.
    EXPECT_FALSE(pages.paper.IsCreated());
    // Margins is hidden at this point. Its window lives on behind Title, so the text must still be
    // there when the page comes back.
    pages.margins.SetControlText(kField, u"20");
    sheet.SelectPage(1);
    EXPECT_EQ(pages.margins.GetControlText(kField), u"20");
    // Every page is as large as the largest one, and below the tabs.
    EXPECT_EQ(pages.margins.GetHeight(), pages.title.GetHeight());
    EXPECT_GT(pages.title.GetRectInParent().top, 20);

    Press(sheet, 10007);
    EXPECT_EQ(listener.extras, 1);
    pages.TakeTold();
    pages.margins.accepts = false;
    Press(sheet, IDOK);
    // Margins refuses, yet Title is still asked after it. Paper was never shown and so has nothing
    // to store.
    EXPECT_EQ(pages.TakeTold(), u" stored:M stored:T");
    EXPECT_TRUE(sheet.GetHandle()); // a page refused
    EXPECT_EQ(listener.applied, 0);
    pages.margins.accepts = true;
    Press(sheet, IDOK);
    EXPECT_FALSE(sheet.GetHandle());
    EXPECT_EQ(listener.applied, 1);
    EXPECT_EQ(sheet.GetCurrentPageIndex(), 1);
}

TEST(PropertySheets, EscapeStoresWhatCannotBeTakenBack) {
    Start();
    PropertySheetPageList list;
    TabbedPropertySheet sheet(nullptr, u"Devices", list, 0, {String(), String()});
    Pages pages(sheet);
    list = {&pages.paper};
    sheet.DisableCancel();
    sheet.Create();
    pages.TakeTold();
    // After DisableCancel the cancel command stores the page and closes the sheet, instead of
    // telling the page to drop its changes.
    Press(sheet, IDCANCEL);
    EXPECT_EQ(pages.TakeTold(), u" stored:P");
    EXPECT_FALSE(sheet.GetHandle());
}

TEST(PropertySheets, AListStoresAndClosesWhateverThePagesSay) {
    Start();
    PropertySheetPageList list;
    ListPropertySheet sheet(nullptr, u"Page Setup", list, 0, 0);
    Pages pages(sheet);
    list = {&pages.paper, &pages.margins, &pages.title};
    sheet.Create();
    const GuiWindow titles(sheet, 10000);
    EXPECT_EQ(titles.GetWidth(), 150);
    // LB_SETCURSEL does not notify the parent, so the message that a user's choice would cause is
    // sent by hand below.
    SendMessage(titles.GetHandle(), LB_SETCURSEL, 2, 0);
    SendMessage(sheet.GetHandle(), WM_COMMAND, MAKELONG(WORD(10000), WORD(LBN_SELCHANGE)),
                reinterpret_cast<LPARAM>(titles.GetHandle()));
    EXPECT_EQ(sheet.GetControlText(10004), u"Title");
    EXPECT_TRUE(sheet.IsCurrentPage(&pages.title));
    pages.title.accepts = false;
    pages.TakeTold();
    Press(sheet, IDOK);
    // Paper was shown on creation and Title by the choice in the list; Margins was not shown and
    // is left out. Title's refusal does not keep this kind of sheet open.
    EXPECT_EQ(pages.TakeTold(), u" stored:P stored:T");
    EXPECT_FALSE(sheet.GetHandle());
}

TEST(PropertySheets, AWizardStepsOnWhenThePageAllows) {
    Start();
    PropertySheetPageList list;
    WizardPropertySheet sheet(nullptr, u"New Score", list, ResId(14), kWizardControls, false);
    Pages pages(sheet);
    list = {&pages.paper, &pages.margins, &pages.title};
    sheet.Create();
    const auto buttons = [&sheet] { // of Back, Next and Finish those that can be pressed
        String usable;
        if (sheet.IsEnabled(kWizardControls.back)) usable += u'B';
        if (sheet.IsEnabled(kWizardControls.next)) usable += u'N';
        const HWND finish = sheet.GetControl(kWizardControls.finish);
        // The style bit tells the button's own state, even while the sheet around it is hidden;
        // IsWindowVisible would answer false then.
        if (GetWindowLong(finish, GWL_STYLE) & WS_VISIBLE) usable += u'F';
        return usable;
    };
    EXPECT_EQ(buttons(), u"N");
    EXPECT_FALSE(sheet.Back());
    pages.paper.accepts = false;
    // Next asks CanGoNext of the page that is to be left, so a refusal keeps the index at 0.
    EXPECT_FALSE(sheet.Next());
    EXPECT_EQ(sheet.GetCurrentPageIndex(), 0);
    pages.paper.accepts = true;
    pages.TakeTold();
    Press(sheet, kWizardControls.next);
    // In order: Paper is left, Margins is activated, hears that it was reached by Next, and is
    // told that the move is over.
    EXPECT_EQ(pages.TakeTold(), u"-P+M>M.M");
    EXPECT_EQ(buttons(), u"BN");

    // Finish takes the place of Next for a single UpdateButtons; the one after it goes by the
    // page's position again.
    sheet.RequestFinish();
    sheet.UpdateButtons();
    EXPECT_EQ(buttons(), u"BF");
    sheet.UpdateButtons(); // it held for once
    EXPECT_EQ(buttons(), u"BN");
    EXPECT_TRUE(sheet.Next());
    // On the last page Next still answers true, but the index stays at 2.
    EXPECT_TRUE(sheet.Next()); // there is no other
    EXPECT_EQ(sheet.GetCurrentPageIndex(), 2);
    pages.TakeTold();
    EXPECT_TRUE(sheet.Back());
    // The same order as on the way forward, without the ">" that belongs to Next.
    EXPECT_EQ(pages.TakeTold(), u"-T+M.M");
    // Finish is pressed on Margins, but the refusal of Paper, an earlier page, is enough to keep
    // the wizard open.
    pages.paper.accepts = false;
    Press(sheet, kWizardControls.finish);
    EXPECT_TRUE(sheet.GetHandle());
    pages.TakeTold();
    Press(sheet, IDCANCEL);
    // All three pages were shown by now, so each is told to drop its changes, in list order and
    // not just the current one.
    EXPECT_EQ(pages.TakeTold(), u" dropped:P dropped:M dropped:T");
    EXPECT_FALSE(sheet.GetHandle());
}
