#include "plugins/editor/results_dialog.h"

#include "core/files/new_file.h"
#include "core/resources/resource_number.h"
#include "core/text/text_buffer.h"
#include "gui/controls/list_view_control.h"
#include "gui/dialogs/file_dialog.h"
#include "platform/dialogs.h"
#include "texts/midi_files.h"
#include "texts/plugin_dialogs.h"

#include <iterator>

namespace {

enum Control { kSave = 101, kList = 103 };

struct Column {
    int title;
    int width; // pixels
};
constexpr Column kColumns[] = {{Texts::ScoreColumn, 100}, {Texts::StaveColumn, 100},
                               {Texts::KindColumn, 30},   {Texts::BarColumn, 30},
                               {Texts::BeatColumn, 30},   {Texts::MessageColumn, 1000}};
constexpr int kColumnCount = std::size(kColumns);

String TextOfKind(int kind) {
    if (kind == ResultsDialog::kError) return ResId(Texts::Error).GetString();
    return kind == ResultsDialog::kWarning ? ResId(Texts::Warning).GetString() : String();
}

String TextOfNumber(int number) {
    return number < 0 ? String() : String(number);
}

bool WriteFile(const DiskFile& target, const String& text) {
    const Utf8Buffer bytes(text);
    NewFile file(target.GetPathString());
    return file.Write(bytes.Chars(), bytes.Length()) && file.PutInPlace(true);
}

} // namespace

ResultsDialog::ResultsDialog(ResultsDialogOwner& owner, GuiWindow* parent)
    : ModelessDialog(ResId(1380_dialog), parent), owner_(owner) {}

ResultsDialog::~ResultsDialog() = default;

void ResultsDialog::BuildControls() {
    list_ = std::make_unique<ListViewControl>(this, nullptr, kList);
    ListViewColumnList columns;
    for (const Column& column : kColumns)
        columns.push_back({column.width, ResId(column.title).GetString()});
    list_->SetColumns(columns);

    layout_.emplace(*this);
    layout_->Add(kList, DialogLayout::kGrowsRight | DialogLayout::kGrowsDown);
    for (const int button : {static_cast<int>(kSave), IDOK})
        layout_->Add(button, DialogLayout::kMovesRight | DialogLayout::kMovesDown);
}

void ResultsDialog::OnSize(int, int) {
    if (layout_) layout_->Arrange();
}

void ResultsDialog::AddMessage(const String& score, const String& stave, int kind, int bar,
                               int beat, const String& message) {
    ShowInFront();
    const int row = list_->GetItemCount();
    list_->InsertItem(row, row);
    const String cells[] = {score,  stave, TextOfKind(kind), TextOfNumber(bar), TextOfNumber(beat),
                            message};
    for (int column = 0; column < kColumnCount; ++column)
        list_->SetItemText(row, column, cells[column]);
}

String ResultsDialog::ListAsText() const {
    String text;
    const auto addLine = [&](const auto& cell, const WChar* end) {
        for (int column = 0; column < kColumnCount; ++column)
            text += cell(column) + (column + 1 < kColumnCount ? u"\t" : end);
    };
    addLine([](int column) { return ResId(kColumns[column].title).GetString(); }, u"\n\n");
    for (int row = 0; row < list_->GetItemCount(); ++row)
        addLine([&](int column) { return list_->GetItemText(row, column); }, u"\n");
    return text;
}

void ResultsDialog::Save() {
    FileDialog dialog(this, FileDialog::Purpose::SaveWithPrompt,
                      ResId(Texts::SaveResults).GetString(),
                      {{ResId(Texts::TextFiles).GetString(), {u"txt"_s}, {}}});
    dialog.SetDefaultExtension(u"txt");
    if (dialog.Run() && !WriteFile(dialog.GetFiles().front(), ListAsText()))
        ShowMessage(ResId(Texts::CannotOpenForWriting).GetString());
}

bool ResultsDialog::OnCommand(int id, int, HWND) {
    if (id == kSave) {
        Save();
        return true;
    }
    if (id != IDOK && id != IDCANCEL) return false;
    owner_.ResultsDialogClosed();
    return true;
}
