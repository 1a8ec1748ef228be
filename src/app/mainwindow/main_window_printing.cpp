// Printing scores and their parts.

#include "app/files/import_dialogs.h"
#include "app/files/picture_exporter.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/printing/part_printer.h"
#include "core/resources/res_id.h"
#include "dialogs/files/print_dialog.h"
#include "document/filters/file_filter.h"
#include "document/printed_sheet.h"
#include "document/score.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "texts/application.h"
#include "view/score_view.h"

// Of the largest one: the dialog tells when the printer has no paper for it.
static PrintedPageSize LargestPageOf(const Score& score, const std::vector<int32_t>& parts) {
    // Starts from a size of zero, which is also the result for an empty list.
    PrintedPageSize largest{};
    for (const int32_t part : parts) {
        const PrintedPageSize size = GetPrintedPageSize(score.GetMusic().GetEngravingRules(), part);
        // Compared by area: 200 by 300 gives 60000 and loses to 300 by 400 with 120000. Of equal
        // areas the first stays.
        if (size.width * size.height > largest.width * largest.height) largest = size;
    }
    return largest;
}

static PrintSettings GetSettingsOf(const Score& score, int32_t part) {
    // The number of copies of a part is kept in the score options and overrides the one in its
    // print settings; the full score keeps its own.
    PrintSettings settings = score.GetPrintSettings(part);
    if (part != kFullScore)
        settings.copies =
            static_cast<int16_t>(score.GetScoreOptions().GetPartCopies(PartSelection(part)));
    return settings;
}

// All the same way, and whole.
static PrintSettings GetSettingsOfParts(const Score& score) {
    PrintSettings settings = score.GetPrintSettings(kFullScore);
    // Page ranges chosen for the full score would cut pages out of the parts, so they are widened
    // to everything.
    settings.SetAllPages(true);
    settings.normalSubRange = settings.bookletSubRange = PrintSettings::SubRange::All;
    // Parts are not printed together as a booklet; that format becomes single pages, and other
    // formats stay.
    if (settings.format == PrintSettings::Format::Booklet)
        settings.format = PrintSettings::Format::Single;
    return settings;
}

// Prints what is in front with its stored settings and without a dialog. PrintParts does not sort
// out parts without copies here, so the message about them comes from the result in Print.
void VellomarMainWindow::PrintAtOnce() {
    if (!currentScore_) return;
    const int32_t part = currentView_->GetPart().part;
    Print(*currentScore_, {part}, GetSettingsOf(currentScore_->GetScore(), part));
}

void VellomarMainWindow::PrintCurrentScore() {
    if (currentScore_) PrintParts({currentView_->GetPart().part});
}

void VellomarMainWindow::PrintAllParts() {
    if (!currentScore_) return;
    // The full score's own command is PrintCurrentScore; an empty list here means that there is
    // nothing to offer.
    const std::vector<int32_t> parts = currentScore_->GetMusic().GetParts().GetPartsInScoreOrder();
    if (parts.empty()) return ShowMessage(ResId(Texts::ScoreHasNoParts).GetString());
    PrintParts(parts);
}

// Players of a part with 0 copies need none. The settings stay with the score, for the next time.
void VellomarMainWindow::PrintParts(const std::vector<int32_t>& wanted) {
    // There must be a current score; the commands above check that before they call.
    Score& score = currentScore_->GetScore();
    std::vector<int32_t> parts = wanted;
    std::erase_if(parts, [&](int32_t part) { return GetSettingsOf(score, part).copies <= 0; });
    if (parts.empty()) return ShowMessage(ResId(Texts::AllPartsHaveNoCopies).GetString());

    const bool isAlone = parts.size() == 1;
    // A single part has settings of its own. Several share those of the full score, from which the
    // dialog starts and to which its result goes back.
    const int32_t owner = isAlone ? parts.front() : kFullScore;
    PrintDialog dialog(this, isAlone ? GetSettingsOf(score, owner) : GetSettingsOfParts(score),
                       LargestPageOf(score, parts));
    if (!isAlone) dialog.SetPrintsParts();
    // Cancelling neither prints nor changes the stored settings.
    if (!dialog.DoModal()) return;
    score.SetPrintSettings(owner, dialog.GetSettings());
    Print(*currentScore_, parts, dialog.GetSettings());
}

void VellomarMainWindow::Print(const OpenScore& score, const std::vector<int32_t>& parts,
                               const PrintSettings& settings) {
    // A result without a message below ends silently; at most one of the three appears.
    const PartPrinter::Result result =
        PartPrinter(score, chooser_, preferences_.view).Print(parts, settings);
    if (result == PartPrinter::Result::NoCopies)
        ShowMessage(ResId(Texts::AllPartsHaveNoCopies).GetString());
    if (result == PartPrinter::Result::NoPages) ShowMessage(ResId(Texts::NoSuchPages).GetString());
    if (result == PartPrinter::Result::Failed)
        ShowMessage(ResId(Texts::NotEverythingPrinted).GetString());
}

// Without showing it.
void VellomarMainWindow::PrintFile(const DiskFile& file) {
    // request keeps a pointer to the dialogs, so they must live until TellIfUnknown has run.
    ImportDialogs dialogs(*this, preferences_.updates);
    ImportRequest request;
    request.file = file;
    request.host = &dialogs;
    // ReadFile gives null when no score came of the file. Otherwise the score lives just for this
    // statement, never joins the open ones and is gone after printing.
    if (const std::unique_ptr<OpenScore> score = ReadFile(request))
        Print(*score, {kFullScore}, score->GetScore().GetPrintSettings(kFullScore));
    // Runs whether or not a score was read.
    dialogs.TellIfUnknown(request);
}

void VellomarMainWindow::ExportGraphics() {
    if (currentView_ && currentScore_)
        PictureExporter(*this, folders_, preferences_.view).Ask(*currentView_, *currentScore_);
}
