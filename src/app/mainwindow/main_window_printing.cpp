// Printing scores and their parts.

#include "app/mainwindow/vellomar_main_window.h"
#include "app/printing/part_printer.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "dialogs/print_dialog.h"
#include "document/score.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "view/score_view.h"

// The settings stay with the score, for the next time.
void VellomarMainWindow::PrintCurrentScore() {
    if (!currentScore_) return;
    const int32_t part = currentView_->GetPart().part;
    Score& score = currentScore_->GetScore();
    PrintDialog dialog(this, score.GetPrintSettings(part));
    if (!dialog.DoModal()) return;
    score.SetPrintSettings(part, dialog.GetSettings());
    PrintParts(*currentScore_, {part});
}

void VellomarMainWindow::PrintAllParts() {
    if (!currentScore_) return;
    const std::vector<int32_t> parts = currentScore_->GetMusic().GetParts().GetPartsInScoreOrder();
    if (parts.empty()) return ShowMessage(ResId(8042_text).GetString());
    PrintParts(*currentScore_, parts);
}

void VellomarMainWindow::PrintParts(const OpenScore& score, const std::vector<int32_t>& parts) {
    const PartPrinter::Result result = PartPrinter(score, chooser_).Print(parts);
    if (result == PartPrinter::Result::NothingToPrint) ShowMessage(ResId(8021_text).GetString());
    if (result == PartPrinter::Result::Failed) ShowMessage(ResId(8027_text).GetString());
}

// Without showing it.
void VellomarMainWindow::PrintFile(const DiskFile& file) {
    if (const std::unique_ptr<OpenScore> score = ReadFile(file)) PrintParts(*score, {kFullScore});
}
