/*
 * Asks how to begin and keeps the answer for whoever opened the dialog. BuildControls fills the
 * two lists and checks a radio button, and later commands enable the list that belongs to the
 * checked one. OK copies the choice, the recent file's index and the help page's name into members
 * before the dialog ends, so that they can be read without its controls. The radio button is also
 * remembered for the next dialog of the same run.
 */
#include "app/newscore/quick_start_dialog.h"

#include "app/application/installation.h"
#include "core/resources/resource_number.h"
#include "graphics/gui_bitmap.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/image_static_control.h"
#include "platform/dialogs.h"
#include "texts/tips.h"

#include <algorithm>
#include <iterator>

namespace {

enum Control {
    kRecentList = 1002,
    kTip = 1003,
    kShowAtStart = 1004,
    kRecent = 1005,
    kOpen = 1006,
    kHelpPageList = 1012,
    kHelpPage = 1030,
    kPicture = 7803,
};

using Action = QuickStartDialog::Action;

struct Choice {
    int radio;
    Action action;
};
// Pairs each radio button with what it stands for. The table serves both to find the checked
// button and to turn its number into an action, so a new choice must be entered here; kOpen must
// stay, as it is the fallback.
constexpr Choice kChoices[] = {
    {kRecent, Action::OpenRecent}, {kOpen, Action::Open}, {1007, Action::NewScore},
    {1008, Action::OpenMIDIFile},  {1010, Action::Scan},  {1028, Action::Worksheet},
    {kHelpPage, Action::HelpPage},
};

int lastRadio = kRecent; // for the next time

// The texts of tips run from the first to the last number, with gaps.
String GetTip(uint32_t& next) {
    constexpr int kFirst = 12182;
    constexpr int kLast = 12334;
    constexpr int kOneMore = 12359;
    // Collected at the first call and kept. At most 153 texts come from the range, and one more is
    // added without a test, so the list is never empty and the remainder below has a divisor.
    static const std::vector<String> tips = [] {
        std::vector<String> found;
        for (int number = kFirst; number <= kLast; ++number)
            if (const String tip = ResId(number).GetString(); tip.IsNotEmpty())
                found.push_back(tip);
        found.push_back(ResId(kOneMore).GetString());
        return found;
    }();
    // The caller's number may be past the end of the list: with 100 tips, 100 becomes 0, the first
    // tip is shown and 1 is left for the next time.
    next %= tips.size();
    return tips[next++];
}

} // namespace

// The list of recent files and the number of the next tip are kept as references, so both must
// outlive the dialog.
QuickStartDialog::QuickStartDialog(GuiWindow* parent, const RecentFiles& recentFiles,
                                   bool isShownAtStart, uint32_t& nextTip)
    : GuiDialog(ResId(7801_dialog), parent), recentFiles_(recentFiles), nextTip_(nextTip),
      isShownAtStart_(isShownAtStart) {}

QuickStartDialog::~QuickStartDialog() = default;

void QuickStartDialog::BuildControls() {
    ShowPicture();
    ListRecentFiles();
    ListHelpPages();
    SetControlText(kTip, String(ResId(Texts::Tip), GetTip(nextTip_)));
    CheckButton(kShowAtStart, isShownAtStart_);
    // Without recent files their radio button is disabled, so kOpen is checked in its place.
    CheckButton(lastRadio == kRecent && recentFiles_.Count() == 0 ? kOpen : lastRadio, true);
    // Has to follow the check above, since it reads which button is checked.
    EnableChoices();
    CentreOnParent();
}

void QuickStartDialog::ShowPicture() {
    picture_ = std::make_unique<ImageStaticControl>(this, kPicture);
    picture_->SetBitmap(&GetCachedBitmap(ResId(3183_picture)));
}

void QuickStartDialog::ListRecentFiles() {
    recent_ = std::make_unique<GuiComboBox>(this, this, kRecentList);
    for (int i = 0; i < recentFiles_.Count(); ++i)
        recent_->AddString(recentFiles_.At(i).GetName());
    recent_->SetSelection(0);
    EnableControl(kRecent, recentFiles_.Count() > 0);
}

void QuickStartDialog::ListHelpPages() {
    helpPages_ = std::make_unique<GuiComboBox>(this, this, kHelpPageList);
    const DiskFolder folder = Installation::GetHelpPage().GetParent();
    for (const DiskFile& page : folder.ListFiles({u"htm", u"html"})) {
        const String name = page.GetNameWithoutExtension();
        // Only index.htm is left out, in capitals or not; a page called index.html is still
        // listed.
        const bool isOnlyList =
            name.EqualsNoCase(u"index") && page.GetExtension().EqualsNoCase(u"htm");
        if (!isOnlyList) helpPages_->AddString(name);
    }
    helpPages_->SetSelection(0);
}

int QuickStartDialog::GetCheckedRadio() const {
    const auto checked = std::ranges::find_if(
        kChoices, [this](const Choice& choice) { return IsButtonChecked(choice.radio); });
    return checked == std::end(kChoices) ? kOpen : checked->radio;
}

void QuickStartDialog::EnableChoices() {
    EnableControl(kRecentList, IsButtonChecked(kRecent) && recentFiles_.Count() > 0);
    EnableControl(kHelpPageList, IsButtonChecked(kHelpPage));
}

void QuickStartDialog::OnComboSelectionChanged(GuiComboBox*) {
    recentIndex_ = std::max(recent_->GetSelection(), 0);
}

bool QuickStartDialog::OnCommand(int id, int, HWND) {
    // Read for OK and Cancel alike, so the wish about the next start counts even if nothing is
    // chosen.
    if (id == IDOK || id == IDCANCEL) isShownAtStart_ = IsButtonChecked(kShowAtStart);
    if (id == IDOK) {
        lastRadio = GetCheckedRadio();
        // An empty list can have a selection below 0, which becomes 0 here. The index matters only
        // together with Action::OpenRecent.
        recentIndex_ = std::max(recent_->GetSelection(), 0);
        helpPage_ = helpPages_->GetText();
        // The search always finds an entry, because GetCheckedRadio returns either a button of the
        // table or kOpen, which is in it.
        action_ = std::ranges::find(kChoices, lastRadio, &Choice::radio)->action;
        EndModal(true);
    } else if (id == IDCANCEL) {
        EndModal(false);
    } else {
        EnableChoices();
    }
    return false;
}
