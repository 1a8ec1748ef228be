/*
 * Fills a page with facts about a score and its file when the controls are built. Size and dates
 * come from the file on disk, the counts from the score in memory, so the two need not describe
 * the same state.
 */
#include "dialogs/properties/file_properties.h"

#include "core/resources/resource_number.h"
#include "document/score.h"
#include "score/music.h"
#include "texts/document.h"

namespace {

enum Control {
    kName = 200,
    kCreated = 201,
    kChanged = 202,
    kSize = 203,
    kPages = 205,
    kStaves = 206,
    kBars = 207,
};

} // namespace

FileProperties::FileProperties(GuiPropertySheet* sheet, Score& score, const DiskFile& file)
    : PropertySheetPage(ResId(930_dialog), sheet, ResId(Texts::FilePage).GetString()),
      score_(score), file_(file) {}

void FileProperties::BuildControls() {
    SetControlText(kName, file_.GetName());
    // Without a file on disk, the size and both dates are left unset, while the name and the
    // counts still appear.
    if (file_.Exists()) {
        SetControlText(kSize, String(file_.GetSize()) + ResId(Texts::Bytes).GetString());
        SetControlText(kCreated, file_.GetCreationTimeText());
        SetControlText(kChanged, file_.GetLastWriteTimeText());
    }
    SetControlText(kPages, String(score_.GetPages().GetPageCount(PartSelection())));
    SetControlText(kStaves, String(score_.GetMusic().GetNumStaves()));
    SetControlText(kBars, String(score_.GetMusic().GetNumBars()));
}
