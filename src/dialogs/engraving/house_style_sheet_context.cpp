/*
 * Shows the engraving rules as one modal sheet and marks the score as changed when it closes. Run
 * makes the sheet first, then the pages, which are given the sheet and this context. The sheet
 * gets a list of plain pointers, while the vector in Run owns the pages. As the pages share the
 * context, they share edit_, which the constructor opens for the chosen part.
 */
#include "dialogs/engraving/house_style_sheet_context.h"

#include "dialogs/engraving/hs_articulation_dialog.h"
#include "dialogs/engraving/hs_bar_number_dialog.h"
#include "dialogs/engraving/hs_barline_dialog.h"
#include "dialogs/engraving/hs_bracket_dialog.h"
#include "dialogs/engraving/hs_frame_dialog.h"
#include "dialogs/engraving/hs_instrument_dialog.h"
#include "dialogs/engraving/hs_key_signature_dialog.h"
#include "dialogs/engraving/hs_line_dialog.h"
#include "dialogs/engraving/hs_multi_rest_dialog.h"
#include "dialogs/engraving/hs_note2_dialog.h"
#include "dialogs/engraving/hs_note_dialog.h"
#include "dialogs/engraving/hs_note_stems_and_beams_dialog.h"
#include "dialogs/engraving/hs_page_number_dialog.h"
#include "dialogs/engraving/hs_rehearsal_mark_dialog.h"
#include "dialogs/engraving/hs_slurs_and_ties_dialog.h"
#include "dialogs/engraving/hs_system_break_dialog.h"
#include "dialogs/engraving/hs_text_dialog.h"
#include "dialogs/engraving/hs_tie2_dialog.h"
#include "dialogs/engraving/hs_tie_dialog.h"
#include "dialogs/engraving/hs_time_signature_dialog.h"
#include "dialogs/engraving/hs_tuplet_dialog.h"
#include "document/score.h"
#include "gui/dialogs/list_property_sheet.h"
#include "score/bars/changed_bars.h"
#include "score/music.h"
#include "texts/engraving.h"

namespace {

constexpr int kListWidth = 135; // pixels

// Place in the list of the page shown last. It outlives the sheet, so the next sheet in the same
// run of the program opens there; the first one opens on the page of notes.
int lastPage = 0;

// The fold over the comma operator runs from left to right, so the pages stand in the order of the
// type arguments.
template <typename... Pages>
std::vector<std::unique_ptr<PropertySheetPage>> MakeEach(HouseStyleSheetContext& context,
                                                         GuiPropertySheet* sheet) {
    std::vector<std::unique_ptr<PropertySheetPage>> pages;
    (pages.push_back(std::make_unique<Pages>(context, sheet)), ...);
    return pages;
}

} // namespace

HouseStyleSheetContext::HouseStyleSheetContext(GuiWindow* parent, Score& score,
                                               const PartSelection& part)
    : parent_(parent), score_(score),
      edit_(score.GetMusic(), ResId(Texts::ChangeEngravingRules).GetString(), part.part) {}

HouseStyleSheetContext::~HouseStyleSheetContext() = default;

Music& HouseStyleSheetContext::GetMusic() const {
    return score_.GetMusic();
}

ScoreOptions& HouseStyleSheetContext::GetScoreOptions() const {
    return score_.GetScoreOptions();
}

std::vector<std::unique_ptr<PropertySheetPage>>
HouseStyleSheetContext::MakePages(GuiPropertySheet* sheet) {
    return MakeEach<HS_NoteDialog, HS_ArticulationDialog, HS_BarNumberDialog, HS_MultiRestDialog,
                    HS_BarlineDialog, HS_NoteStemsAndBeamsDialog, HS_BracketDialog,
                    HS_KeySignatureDialog, HS_FrameDialog, HS_InstrumentDialog, HS_LineDialog,
                    HS_Note2Dialog, HS_PageNumberDialog, HS_RehearsalMarkDialog,
                    HS_SlursAndTiesDialog, HS_SystemBreakDialog, HS_TextDialog, HS_TieDialog,
                    HS_Tie2Dialog, HS_TimeSignatureDialog, HS_TupletDialog>(*this, sheet);
}

// Text styles that were changed while the sheet stood open stay, also after Cancel.
void HouseStyleSheetContext::Run() {
    PropertySheetPageList shown;
    ListPropertySheet sheet(parent_, ResId(Texts::EngravingRules).GetString(), shown, lastPage,
                            kListWidth);
    // The pages need the sheet and the sheet needs its list, so the list stays empty until here
    // and must be filled before DoModal. Being declared after the sheet, the pages are destroyed
    // before it.
    const auto pages = MakePages(&sheet);
    for (const auto& page : pages)
        shown.push_back(page.get());
    sheet.DoModal();
    lastPage = sheet.GetCurrentPageIndex();

    // Set without asking how the sheet was closed, and while edit_ is still open.
    ChangedBars& changes = edit_.Changes();
    changes.SetTextStylesChanged(true);
    changes.SetHouseStyleChanged(true);
    changes.SetOptionsChanged(true);
}
