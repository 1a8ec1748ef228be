/*
 * Lets the user tick kinds of objects and set criteria for each on its own page. One index ties
 * together kKindTable, the rows of the list and pages_, with a blank page at the end for when no
 * kind is ticked. Apart from the voices, the dialog itself writes to the caller's settings only in
 * Accept. A reset therefore changes just the controls and is remembered in wasReset_, so that
 * pages created later and Accept can follow it.
 */
#include "dialogs/filter/filter_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/filter/filter_lines_page.h"
#include "dialogs/filter/filter_notes_page.h"
#include "dialogs/filter/filter_rests_page.h"
#include "dialogs/filter/filter_text_page.h"
#include "platform/dialogs.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "texts/editing.h"

#include <algorithm>

namespace {

enum Control {
    // 1 and 2 are IDOK and IDCANCEL in Windows, so Escape cancels also while kGiveUp is hidden.
    kFind = 1,
    kGiveUp = 2,
    kReset = 3,
    kClose = 4,
    kSelectOthers = 1001,
    kKinds = 1038,
    kFrame = 1040,
    kWholeScore = 1117,
    kSelection = 1119,
};
// The place in this array is the voice's bit in the settings: 1005 stands third, so its value is 1
// << 2 = 4.
constexpr int kVoices[] = {1008, 1010, 1005, 1012};

struct Kind {
    int box;
    int name;
    bool FilterSettings::*isWanted;
};
// MakePages makes the pages in this order; a new kind needs its page at the same index, before the
// blank one.
constexpr Kind kKindTable[] = {
    {1016, 9437_text, &FilterSettings::hasNotes},
    {1017, 9438_text, &FilterSettings::hasRests},
    {1019, 9465_text, &FilterSettings::hasText},
    {1018, 9466_text, &FilterSettings::hasLines},
};
constexpr int kNoKind = std::size(kKindTable); // the page for none

// Find and Filter remember their pages apart. Both entries start at 0, the page for notes.
int& LastPage(FilterDialog::Purpose purpose) { // for the next time
    static int pages[2] = {};
    return pages[static_cast<int>(purpose)];
}

} // namespace

FilterDialog::FilterDialog(GuiWindow* parent, Purpose purpose, Music& music,
                           PropertySheetPageList& pages, FilterSettings& settings)
    : GuiPropertySheet(parent,
                       ResId(purpose == Purpose::Find ? Texts::Find : Texts::Filter).GetString(),
                       pages, ResId(3334_dialog)),
      purpose_(purpose), music_(music), settings_(settings), list_(pages) {}

FilterDialog::~FilterDialog() = default;

bool FilterDialog::OnInitDialog() {
    SetText(GetSheetTitle());
    MakePages(list_);
    kinds_ = std::make_unique<GuiListBox>(this, this, kKinds);
    for (const Kind& kind : kKindTable)
        kinds_->AddString(ResId(kind.name));
    for (const int id : {kSelectOthers, kGiveUp})
        ShowControl(id, !IsFinding());
    ShowControl(kClose, IsFinding());
    if (!IsFinding()) SetControlText(kFind, ResId(Texts::SelectButton));

    // The selection is the default place; without one its button is grey and the whole score is
    // chosen.
    const bool hasSelection = !music_.GetSelectionList().IsEmpty();
    EnableControl(kSelection, hasSelection);
    CheckButton(kSelection, hasSelection);
    CheckButton(kWholeScore, !hasSelection);
    // Must come before CountKinds, which reads the boxes and not the settings.
    ShowKinds(settings_);
    const RECT frame = GuiWindow(*this, kFrame).GetClientRectangle();
    SetPageArea({0, 0, frame.right - frame.left, frame.bottom - frame.top});
    ShowKindPage(CountKinds() > 0 ? LastPage(purpose_) : kNoKind);
    CentreOnParent();
    return true;
}

POINT FilterDialog::GetPageAreaOrigin() {
    const RECT frame = GuiWindow(*this, kFrame).GetRectInParent();
    return {frame.left, frame.top};
}

void FilterDialog::MakePages(PropertySheetPageList& pages) {
    pages_.push_back(std::make_unique<FilterNotesPage>(this, music_, settings_));
    pages_.push_back(std::make_unique<FilterRestsPage>(this, music_, settings_));
    pages_.push_back(std::make_unique<FilterTextPage>(this, music_, settings_));
    pages_.push_back(std::make_unique<FilterLinesPage>(this, music_, settings_));
    pages_.push_back(std::make_unique<FilterPage>(ResId(6002_dialog), this, music_, settings_));
    for (const auto& page : pages_)
        pages.push_back(page.get());
}

void FilterDialog::ShowKinds(const FilterSettings& settings) {
    for (const Kind& kind : kKindTable)
        CheckButton(kind.box, settings.*kind.isWanted);
    // With voices at 5, boxes 1008 and 1005 are ticked, as 5 >> 0 and 5 >> 2 are odd.
    for (int voice = 0; voice < 4; ++voice)
        CheckButton(kVoices[voice], settings.voices >> voice & 1);
}

int FilterDialog::CountKinds() const {
    int count = 0;
    for (const Kind& kind : kKindTable)
        count += IsButtonChecked(kind.box);
    return count;
}

void FilterDialog::EnableControls() {
    const bool hasKind = CountKinds() > 0;
    for (const int id : {kFind, kSelectOthers, kKinds})
        EnableControl(id, hasKind);
}

// They hold at once, also when the dialog is cancelled.
void FilterDialog::StoreVoices() {
    settings_.voices = 0;
    for (int voice = 0; voice < 4; ++voice)
        if (IsButtonChecked(kVoices[voice])) settings_.voices |= 1 << voice;
}

void FilterDialog::ShowKindPage(int kind) {
    if (kind != kNoKind) {
        kinds_->SetSelection(kind);
        LastPage(purpose_) = kind;
    }
    EnableControls();
    // Asked before SelectPage, after which the page exists. A new page fills itself from settings
    // that a reset has left alone, so it must be reset once it is made.
    const bool isNew = kind != kNoKind && !pages_[kind]->IsCreated();
    SelectPage(kind);
    if (isNew && wasReset_) pages_[kind]->Reset();
}

void FilterDialog::KindClicked(int kind) {
    // Clearing the last box brings the blank page and ticking one brings its own. Clearing one of
    // several stays at the row chosen in the list, which may be that of the cleared kind.
    if (CountKinds() == 0)
        ShowKindPage(kNoKind);
    else if (IsButtonChecked(kKindTable[kind].box))
        ShowKindPage(kind);
    else
        ShowKindPage(kinds_->GetSelection());
}

void FilterDialog::OnListSelectionChanged(GuiListBox*) {
    if (kinds_->GetSelection() >= 0) ShowKindPage(kinds_->GetSelection());
}

// The settings stay until they are used.
void FilterDialog::Reset() {
    // Set before ShowKindPage, which has to reset the first page if that is created only now.
    wasReset_ = true;
    for (const auto& page : pages_)
        if (page->IsCreated()) page->Reset();
    ShowKinds(FilterSettings());
    ShowKindPage(0);
}

void FilterDialog::Accept(bool isReversed) {
    // Comes before ApplyPages and StoreVoices, which write to the same settings and would lose
    // their values to it.
    if (wasReset_) settings_ = FilterSettings(); // those of pages that never showed, too
    ApplyPages();
    StoreVoices();
    for (const Kind& kind : kKindTable)
        settings_.*kind.isWanted = IsButtonChecked(kind.box);
    settings_.isForWholeScore = IsButtonChecked(kWholeScore);
    isReversed_ = isReversed;
    EndModal(true);
}

bool FilterDialog::OnCommand(int id, int, HWND) {
    for (int kind = 0; kind < kNoKind; ++kind)
        if (id == kKindTable[kind].box) KindClicked(kind);
    if (std::ranges::find(kVoices, id) != std::end(kVoices)) StoreVoices();
    if (id == kFind || id == kSelectOthers) {
        Accept(id == kSelectOthers);
    } else if (id == kReset) {
        Reset();
    } else if (id == kGiveUp || id == kClose) {
        CancelPages();
        EndModal(false);
    }
    return false;
}
