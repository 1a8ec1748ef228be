/*
 * Lists the parts of the score in front with their numbers of copies, and runs the commands for
 * them. Follow copies the part numbers of the active view's score into listed_ and the table,
 * where each row carries its part number as its value; names and copies are not stored but fetched
 * from the score by GetTableCellText. Buttons and double clicks go through OnCommand, which lets
 * one operation run at a time. Operations that change the score here do so within a ScopedEdit,
 * and ViewChanged refills or repaints the table when an edit makes that necessary.
 */
#include "toolwindows/parts/virtual_parts_window.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "dialogs/parts/virtual_part_appearance_dialog.h"
#include "dialogs/parts/virtual_part_edit_dialog.h"
#include "document/layout_editor.h"
#include "document/open_score.h"
#include "document/score.h"
#include "gui/dialogs/not_again_messages.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/message_box.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "score/bars/changed_bars.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/instrument_parts.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/undo/edit_history.h"
#include "texts/commands.h"
#include "texts/parts.h"
#include "toolwindows/parts/part_extractor.h"
#include "toolwindows/parts/parts_host.h"
#include "toolwindows/tool_window_host.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>

namespace {

// Entries after kNewPart count on from 128, so one inserted in the middle shifts the ids behind
// it. kViewParts and kShowFullScore have no button in kButtons; OnCommand takes them all the same.
enum Control {
    kTable = 100,
    kNewPart = 128,
    kEditPart,
    kDeleteParts,
    kAppearance,
    kExtractParts,
    kPrintParts,
    kViewParts,
    kShowFullScore,
    kCopyLayout,
};

enum Column { kName, kCopies };
constexpr int kNameColumn = 1034;
constexpr int kCopiesColumn = 1035;
constexpr int kMostCopies = 99;

struct Button {
    int id;
    int firstPicture; // pressed; then under the pointer, disabled, normal
    int tip;
    bool beginsGroup = false;
};
// From left to right. tools/draw_parts.py draws the pictures.
constexpr Button kButtons[] = {
    {kPrintParts, 3250_picture, 12376_text},   {kAppearance, 3254_picture, 12374_text},
    {kCopyLayout, 3387_picture, 4448_text},    {kNewPart, 3242_picture, 12371_text, true},
    {kEditPart, 3234_picture, 12372_text},     {kDeleteParts, 3230_picture, 12373_text},
    {kExtractParts, 3238_picture, 12375_text},
};

constexpr int kGap = 20; // pixels, between the groups of buttons
constexpr int kCopiesWidth = 60;
// Pixels that the columns leave free in the table's width.
constexpr int kBesideColumns = 4;
constexpr SIZE kFirstSize{200, 400};

// The four pictures of a button have consecutive numbers, but ButtonPictures wants them in another
// order. With a first picture of 3250, it gets 3253 for normal, 3250 for pressed, 3252 for
// disabled and 3251 for under the pointer. The button is made at 0, 0 and Arrange puts it in its
// place.
std::unique_ptr<BitmapButton> MakeButton(EventWindow* window, const Button& button) {
    const auto picture = [&](int offset) {
        return GetCachedBitmap(ResId(button.firstPicture + offset));
    };
    auto made = std::make_unique<BitmapButton>(
        window, nullptr, button.id, 0, 0, BitmapButton::kPush,
        ButtonPictures{picture(3), picture(0), picture(2), picture(1)});
    made->SetText(ResId(button.tip).GetString());
    made->SetToolTip(false);
    return made;
}

} // namespace

// The order matters: GetLeastSize and Arrange measure the first button, so the buttons are made
// before the size is set, and Arrange needs the table as well. OnSize does nothing while table_ is
// still null.
VirtualPartsWindow::VirtualPartsWindow(ToolWindowHost& host)
    : VellomarToolWindow(host, {.command = ::Command::Parts,
                                .settingsName = u"VirtualPartsWindow",
                                .size = kFirstSize,
                                .horizontal = WindowAnchors::Left,
                                .vertical = WindowAnchors::Top,
                                .style = kUsualStyle | kSizingBorder}) {
    SetText(ResId(Texts::Parts).GetString());
    for (const Button& button : kButtons)
        buttons_.push_back(MakeButton(this, button));
    table_ =
        std::make_unique<TableViewControl>(this, this, kTable, 0, 0, kFirstSize.cx, kFirstSize.cy);
    table_->InsertColumn(kName, TableViewControl::kText, ResId(Texts::PartColumn).GetString(),
                         kNameColumn);
    table_->InsertColumn(kCopies, TableViewControl::kNumber, ResId(Texts::CopiesColumn).GetString(),
                         kCopiesColumn);
    // A smaller one would be given another height when the program starts again.
    SetSize(std::max<int>(kFirstSize.cx, GetLeastSize().cx), kFirstSize.cy);
    Arrange();
    UpdateButtons();
}

VirtualPartsWindow::~VirtualPartsWindow() = default;

// --- Size ---

SIZE VirtualPartsWindow::GetLeastSize() const {
    // The difference between window and client size is the frame, which is added so that the
    // result is a window size. With buttons of 24 by 24 and a frame of 16 each way, the width is
    // 20 + 7 * 24 + 24 + 16 = 228 and the height 3 * 24 + 16 = 88.
    const RECT client = GetClientRectangle();
    const int height = buttons_.front()->GetHeight();
    // One kGap is enough while a single entry of kButtons begins a group; a second group needs
    // another one here.
    const int width = kGap + static_cast<int>(buttons_.size()) * buttons_.front()->GetWidth();
    return {width + height + GetWidth() - client.right, 3 * height + GetHeight() - client.bottom};
}

void VirtualPartsWindow::OnGetMinMaxInfo(int& minWidth, int& maxWidth, int& minHeight,
                                         int& maxHeight) {
    VellomarToolWindow::OnGetMinMaxInfo(minWidth, maxWidth, minHeight, maxHeight);
    if (buttons_.empty()) return; // it is being made
    const SIZE least = GetLeastSize();
    minWidth = least.cx;
    minHeight = least.cy;
}

void VirtualPartsWindow::OnSize(int, int) {
    if (table_) Arrange();
}

// Lines the buttons up along the bottom edge and gives the table the rest. buttons_ was filled
// from kButtons in order, so the same index serves both.
void VirtualPartsWindow::Arrange() {
    const RECT client = GetClientRectangle();
    const int y = client.bottom - buttons_.front()->GetHeight();
    int x = 0;
    for (size_t i = 0; i < buttons_.size(); ++i) {
        if (kButtons[i].beginsGroup) x += kGap;
        buttons_[i]->SetPosition(x, y);
        x += buttons_[i]->GetWidth();
    }
    table_->SetBounds(0, 0, client.right, y);
    // The name column takes what is left: in a client area 200 wide it gets 200 - 60 - 4 = 136.
    table_->SetColumnWidth(kName, client.right - kCopiesWidth - kBesideColumns);
    table_->SetColumnWidth(kCopies, kCopiesWidth);
    Invalidate();
}

void VirtualPartsWindow::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(GetClientRectangle(), GetSystemColour(COLOR_BTNFACE));
}

// LoadPlacement reads the same two names back, so they must be changed together.
void VirtualPartsWindow::SavePlacement(TreeNode& node) const {
    VellomarToolWindow::SavePlacement(node);
    node.AddChild(u"HorzSize", GetWidth());
    node.AddChild(u"VertSize", GetHeight());
}

// A missing value is read as -1 and so counts as too small. If either measure is below the least
// size, both are dropped, and the window gets the least width and twice the least height.
void VirtualPartsWindow::LoadPlacement(const TreeNode& node) {
    VellomarToolWindow::LoadPlacement(node);
    const SIZE least = GetLeastSize();
    const int width = node.GetInt(u"HorzSize", -1);
    const int height = node.GetInt(u"VertSize", -1);
    const bool fits = width >= least.cx && height >= least.cy;
    SetSize(fits ? width : least.cx, fits ? height : 2 * least.cy);
}

// --- What it shows ---

Music& VirtualPartsWindow::GetMusic() const {
    // Needs an active view; callers check GetView first or run under OnCommand, which does.
    return GetView()->GetMusic();
}

PartsHost& VirtualPartsWindow::GetPartsHost() const {
    return GetHost().GetPartsHost();
}

// The list is brought up to date before the window appears.
void VirtualPartsWindow::Show() {
    Follow();
    VellomarToolWindow::Show();
}

void VirtualPartsWindow::ActiveViewChanged(ScoreView* view) {
    table_->EndEdit(false); // the view before has what was typed
    VellomarToolWindow::ActiveViewChanged(view);
    Follow();
}

void VirtualPartsWindow::ViewPartChanged(ScoreView& view) {
    if (&view == GetView()) Follow();
}

// Only edits to the score of the active view count. A changed set or order of parts rebuilds the
// rows; for a new name or changed options repainting is enough, since the cells fetch their text
// anew.
void VirtualPartsWindow::ViewChanged(ScoreView& view, const EditContext* edit) {
    if (!edit || &view != GetView()) return;
    if (GetMusic().GetParts().GetPartsInScoreOrder() != listed_) return Follow();
    const ChangedBars& changes = edit->Changes();
    if (changes.PartNameChanged() || changes.OptionsChanged()) table_->Invalidate();
}

// Without a view the list becomes empty. Rows are rebuilt only if the part numbers differ, but the
// selection goes back to the viewed part every time. isFilling_ keeps TableSelectionChanged quiet
// meanwhile, so the buttons are updated once, at the end.
void VirtualPartsWindow::Follow() {
    const std::vector<int32_t> parts =
        GetView() ? GetMusic().GetParts().GetPartsInScoreOrder() : std::vector<int32_t>();
    isFilling_ = true;
    if (parts != listed_) {
        listed_ = parts;
        table_->ClearRows();
        for (const int32_t part : listed_)
            table_->AddRow(part);
    }
    table_->Invalidate(); // they may be another score's
    SelectViewedPart();
    isFilling_ = false;
    UpdateButtons();
}

void VirtualPartsWindow::SelectViewedPart() {
    // AddRow stored the part number as the row's value, so the row can be found by it.
    if (GetView()) table_->SelectOnly(table_->FindRow(GetView()->GetPart().part));
}

// The row values are part numbers that the table keeps as intptr_t; here they become int32_t
// again. The result is a copy, so it stays the same when an operation changes the table.
std::vector<int32_t> VirtualPartsWindow::GetSelectedParts() const {
    const std::vector<intptr_t> values = table_->GetSelectedRowValues();
    return {values.begin(), values.end()};
}

// isReady is tested before isEnabled below, and that order is needed: the case for kCopyLayout
// uses the view without a check of its own.
void VirtualPartsWindow::UpdateButtons() {
    const bool isReady = GetView() && !isBusy_;
    const int selected = table_->GetSelectedCount();
    const auto isEnabled = [&](int id) {
        switch (id) {
        case kNewPart:
            return true;
        case kEditPart:
            return selected == 1;
        case kDeleteParts:
            return selected > 0;
        case kCopyLayout:
            // The layout is copied from the viewed part, so the full score cannot be the source.
            return GetView()->GetPart().part != kFullScore;
        default:
            // No selection is needed here: printing and appearance, for instance, turn to all
            // parts when none is selected.
            return !listed_.empty();
        }
    };
    for (const auto& button : buttons_)
        button->SetEnabled(isReady && isEnabled(button->GetControlId()));
    // While an operation runs, the table is locked along with the buttons.
    table_->Enable(isReady);
}

// The value is the part number that Follow gave to AddRow. Without a view the text is left as it
// came.
void VirtualPartsWindow::GetTableCellText(intptr_t value, int column, String& text) {
    if (!GetView()) return;
    const auto part = static_cast<int32_t>(value);
    const ScoreOptions& options = GetPartsHost().GetCurrentScore()->GetScore().GetScoreOptions();
    text = column == kName ? GetMusic().GetParts().GetName(part)
                           : String(options.GetPartCopies(PartSelection(part)));
}

// Whoever set one of these flags updates the buttons itself when it is done: Follow after filling,
// OnCommand after the operation.
void VirtualPartsWindow::TableSelectionChanged(TableViewControl*) {
    if (!isFilling_ && !isBusy_) UpdateButtons();
}

// Goes through OnCommand and not straight to ViewParts, to get its checks for a view and for a
// running operation.
void VirtualPartsWindow::TableCellDoubleClicked(TableViewControl*, int, int) {
    OnCommand(kViewParts, 0, nullptr);
}

// --- Names and copies ---

// As it is stored, with the codes that styled text has.
bool VirtualPartsWindow::MayEditTableCell(TableViewControl*, int column, int row,
                                          TableCellEdit& edit) {
    if (column == kName) {
        // Row and index agree because Follow adds the rows in the order of listed_.
        const PartSelection part(listed_[static_cast<size_t>(row)]);
        edit.text = GetMusic().GetMusicSummary().Get(MusicSummary::PartName, part);
    } else {
        edit.hasRange = true;
        // SetCopies checks against the same limit again.
        edit.maximum = kMostCopies;
    }
    return true;
}

// Whoever goes on in the score has done with the name.
LRESULT VirtualPartsWindow::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                          bool& callDefault) {
    const bool isLeft = message == WM_ACTIVATE && LOWORD(wParam) == WA_INACTIVE;
    // table_ is null while the window is being built, and messages can come that early. Here the
    // typed text is kept, whereas ActiveViewChanged throws it away.
    if (isLeft && table_ && table_->IsEditing()) table_->EndEdit(true);
    return VellomarToolWindow::HandleMessage(window, message, wParam, lParam, callDefault);
}

// Keys belong to the score again, unless they are for the cell.
void VirtualPartsWindow::TableCellClicked(TableViewControl* table, int, int) {
    if (!table->IsEditing()) ReturnFocus();
}

void VirtualPartsWindow::TableCellEdited(TableViewControl* table, int row, int column,
                                         const String& text) {
    // The row comes from the table and the index below is unchecked, so it has to lie within
    // listed_ as it is now.
    if (!GetView() || row < 0 || row >= static_cast<int>(listed_.size())) return;
    const PartSelection part(listed_[static_cast<size_t>(row)]);
    if (column == kName)
        Rename(part, text);
    else
        SetCopies(part, text.ToInt());
    // If the table is already editing a cell again, the focus has to stay with it.
    if (!table->IsEditing()) ReturnFocus();
}

void VirtualPartsWindow::Rename(const PartSelection& part, const String& name) {
    MusicSummary& summary = GetMusic().GetMusicSummary();
    // Compares the stored form, the one MayEditTableCell put into the cell, so leaving a cell
    // untouched makes no edit.
    if (name == summary.Get(MusicSummary::PartName, part)) return;
    const ScopedEdit edit(GetMusic(), ResId(Texts::RenamePart).GetString(), part.part);
    GetMusic().GetParts().Rename(name, edit);
}

// Takes 0 to 99, both included; 100 or -1 brings the message and leaves the score alone. An
// unchanged number makes no edit.
void VirtualPartsWindow::SetCopies(const PartSelection& part, int copies) {
    ScoreOptions& options = GetPartsHost().GetCurrentScore()->GetScore().GetScoreOptions();
    if (copies < 0 || copies > kMostCopies) {
        table_->EndEdit(false); // an open cell would be taken again when the message comes
        return ShowMessage(String(ResId(Texts::CopiesOutOfRange), String(0), String(kMostCopies)));
    }
    if (copies == options.GetPartCopies(part)) return;
    const ScopedEdit edit(GetMusic(), ResId(Texts::ChangePartCopies).GetString(), part.part);
    options.SetPartCopies(copies, edit);
}

// --- What can be done ---

const VirtualPartsWindow::Command VirtualPartsWindow::kCommands[] = {
    {kNewPart, &VirtualPartsWindow::NewPart},
    {kEditPart, &VirtualPartsWindow::EditPart},
    {kDeleteParts, &VirtualPartsWindow::DeleteParts},
    {kAppearance, &VirtualPartsWindow::EditPartAppearance},
    {kExtractParts, &VirtualPartsWindow::ExtractPartsAfterQuestion},
    {kPrintParts, &VirtualPartsWindow::PrintParts},
    {kViewParts, &VirtualPartsWindow::ViewParts},
    {kShowFullScore, &VirtualPartsWindow::ShowFullScore},
    {kCopyLayout, &VirtualPartsWindow::CopyPartLayout},
};

// Returns false only for ids that are not in kCommands. A known command that comes while another
// runs, or without a view, is swallowed: it returns true and does nothing.
bool VirtualPartsWindow::OnCommand(int id, int, HWND) {
    const auto command = std::ranges::find(kCommands, id, &Command::id);
    if (command == std::end(kCommands)) return false;
    if (isBusy_ || !GetView()) return true;
    // Operations open dialogs, which handle messages while they wait, so another command can
    // arrive in the middle of one. The scope's destructor unlocks the window on every way out,
    // early returns and exceptions included.
    struct Scope {
        VirtualPartsWindow& window;
        explicit Scope(VirtualPartsWindow& owner) : window(owner) {
            // Set before UpdateButtons, which reads it to disable everything; the destructor
            // clears it first for the same reason.
            window.isBusy_ = true;
            window.UpdateButtons();
        }
        ~Scope() {
            window.isBusy_ = false;
            window.UpdateButtons();
            window.ReturnFocus();
        }
    } scope(*this);
    (this->*command->operation)();
    return true;
}

// Gives IDYES, IDNO or IDCANCEL. NewPart and EditPartAppearance go on after No and stop on Cancel;
// callers that compare with IDYES alone treat both as a refusal.
int VirtualPartsWindow::Ask(int text) const {
    return ShowMessageBox(GetHost().GetFrame().GetHandle(), ResId(text).GetString(),
                          MB_YESNOCANCEL | MB_ICONQUESTION);
}

void VirtualPartsWindow::MakePartsForInstruments() {
    ProgressDialog progress(&GetHost().GetFrame(), ResId(Texts::CreatingParts).GetString(),
                            ProgressDialog::Cancelling::AtOnce);
    // One edit spans all the parts made here.
    const ScopedEdit edit(GetMusic(), ResId(Texts::NewParts).GetString());
    CreatePartsForInstrumentsWithoutParts(GetMusic(), GetInstrumentsWithParts(GetMusic()), edit,
                                          &progress);
}

// Offers first to make the parts that instruments still lack, then lets the user choose staves for
// a single one.
void VirtualPartsWindow::NewPart() {
    Music& music = GetMusic();
    const int instruments = music.GetInstruments().GetInstruments().Count();
    // With 5 instruments of which 3 have parts, 3 < 5 and the question comes; when all have one,
    // the dialog opens directly.
    if (static_cast<int>(GetInstrumentsWithParts(music).size()) < instruments) {
        const int answer =
            Ask(listed_.empty() ? Texts::MakePartForEachInstrument : Texts::MakeMissingParts);
        // Yes makes the missing parts and ends here, No goes on to the dialog, and Cancel leaves
        // without doing anything.
        if (answer == IDYES) MakePartsForInstruments();
        if (answer != IDNO) return;
    }
    VirtualPartEditDialog dialog(&GetHost().GetFrame(), music);
    if (!dialog.DoModal()) return;
    if (!dialog.HasChanged()) return ShowMessage(ResId(Texts::PartNeedsStave).GetString());
    // Opened only after the dialog, so a cancelled dialog leaves no edit behind.
    const ScopedEdit edit(music, ResId(Texts::NewParts).GetString());
    music.GetParts().Add(dialog.GetChosenStaves(), edit);
}

void VirtualPartsWindow::EditPart() {
    const std::vector<int32_t> selected = GetSelectedParts();
    // The command needs exactly one part; its id can reach OnCommand without the button, so the
    // button's state alone is not relied on.
    if (selected.size() != 1) return;
    const int32_t part = selected.front();
    Music& music = GetMusic();
    VirtualPartEditDialog dialog(&GetHost().GetFrame(), music, part);
    if (!dialog.DoModal() || !dialog.HasChanged()) return;
    // A part left without staves is not stored that way: the user is asked, and only Yes removes
    // it. Any other answer leaves the part as it was.
    if (!dialog.GetChosenStaves().empty()) {
        const ScopedEdit edit(music, ResId(Texts::ChangePart).GetString());
        music.GetParts().SetStaves(part, dialog.GetChosenStaves(), edit);
        return;
    }
    if (Ask(Texts::DeletePartWithoutStaves) != IDYES) return;
    const ScopedEdit edit(music, ResId(Texts::DeleteParts).GetString());
    music.GetParts().Remove(part, edit);
}

void VirtualPartsWindow::DeleteParts() {
    // Taken before the first removal, since each removal can change the list and with it the
    // selection.
    const std::vector<int32_t> selected = GetSelectedParts();
    if (selected.empty() || Ask(Texts::DeleteSelectedParts) != IDYES) return;
    Music& music = GetMusic();
    ProgressDialog progress(&GetHost().GetFrame(), ResId(Texts::DeletingParts).GetString(),
                            ProgressDialog::Cancelling::AtOnce);
    progress.SetRange(0, static_cast<int>(selected.size()));
    const ScopedEdit edit(music, ResId(Texts::DeleteParts).GetString());
    // SetPosition tells of a cancel before each part, so the loop stops between two removals.
    for (size_t i = 0; i < selected.size() && progress.SetPosition(static_cast<int>(i)); ++i)
        music.GetParts().Remove(selected[i], edit);
}

void VirtualPartsWindow::EditPartAppearance() {
    std::vector<int32_t> parts = GetSelectedParts();
    // The question comes only for a real choice. With 2 of 5 parts selected, Yes means all 5, No
    // just the 2; with none or all 5 selected, all are taken without asking.
    const bool areSome = !parts.empty() && parts.size() < listed_.size();
    const int answer = areSome ? Ask(Texts::ChangeAllParts) : IDYES;
    if (answer == IDCANCEL) return;
    if (answer == IDYES) parts = listed_;
    Score& score = GetPartsHost().GetCurrentScore()->GetScore();
    VirtualPartAppearanceDialog(&GetHost().GetFrame(), score, parts, &GetHost().GetViewOwner())
        .Run();
}

void VirtualPartsWindow::ExtractPartsAfterQuestion() {
    ExtractParts(true, DiskFolder());
}

// Without questions both the warning here and the extractor's dialog are left out. True means that
// a part was opened, not that all were written.
bool VirtualPartsWindow::ExtractParts(bool asks, const DiskFolder& folder) {
    if (asks && !GetHost().GetNotAgainMessages().AskYesNoNotAgain(
                    ResId(Texts::ExtractPartsAnyway).GetString()))
        return false;
    // Checked here because callers other than OnCommand, which has made sure of a view, may come
    // when no score is open.
    OpenScore* const score = GetPartsHost().GetCurrentScore();
    return score && PartExtractor(*score, GetPartsHost(), GetHost().GetFrame()).Run(asks, folder);
}

void VirtualPartsWindow::PrintParts() {
    std::vector<int32_t> parts = GetSelectedParts();
    // With nothing selected all parts are printed, but only after a question; a selection goes to
    // the host directly.
    if (parts.empty()) {
        const String question = ResId(Texts::PrintAllParts).GetString();
        if (!GetHost().GetNotAgainMessages().AskYesNoNotAgain(question)) return;
        parts = listed_;
    }
    GetPartsHost().PrintParts(parts);
}

void VirtualPartsWindow::ViewParts() {
    GetPartsHost().ShowParts(GetSelectedParts());
}

void VirtualPartsWindow::ShowFullScore() {
    GetPartsHost().ShowFullScore();
}

// Copies from the part in view to the other selected parts, or to all others if none is left. With
// part 3 in view, a selection of 3 and 5 changes only 5; a selection of 3 alone leads to the
// question about all parts.
void VirtualPartsWindow::CopyPartLayout() {
    const int32_t source = GetView()->GetPart().part;
    if (source == kFullScore) return;
    std::vector<int32_t> targets = GetSelectedParts();
    // The source must not be its own target, so it is taken out here and again after listed_
    // replaces the selection.
    std::erase(targets, source);
    if (!targets.empty()) {
        const String question = ResId(Texts::CopyLayoutToSelectedParts).GetString();
        if (!GetHost().GetNotAgainMessages().AskYesNoNotAgain(question)) return;
    } else {
        if (Ask(Texts::CopyLayoutToAllParts) != IDYES) return;
        targets = listed_;
        std::erase(targets, source);
    }
    const ScopedEdit edit(GetMusic(), ResId(Texts::CopyPartLayout).GetString());
    Score& score = GetPartsHost().GetCurrentScore()->GetScore();
    // Each target gets its own context around the one shared edit, so all the copies belong to the
    // same edit.
    for (const int32_t target : targets)
        LayoutEditor(score, EditContext(PartSelection(target), edit)).CopyFromPart(source);
}
