/*
 * Checks the bar lengths of a score on request, and edits the list of instruments in its web page
 * options. The list is worked on in instruments_, read when the controls are built, and reaches
 * the score only through Apply. The check just reads the score and reports.
 */
#include "dialogs/properties/pellux_properties.h"

#include "core/resources/resource_number.h"
#include "dialogs/instruments/choose_instrument_dialog.h"
#include "document/score.h"
#include "gui/dialogs/gui_property_sheet.h"
#include "score/music.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "texts/document.h"

namespace {

enum Control { kCheckBars = 1000, kHasInstruments = 322, kChooseInstruments = 323 };

} // namespace

PelluxProperties::PelluxProperties(GuiPropertySheet* sheet, Score& score)
    : PropertySheetPage(ResId(1860_dialog), sheet, ResId(Texts::WebPagePage).GetString()),
      score_(score) {}

void PelluxProperties::BuildControls() {
    instruments_ = score_.GetPelluxOptions().GetInstruments();
    // No flag of its own is stored for the check box: a list with names means checked, an empty
    // one unchecked.
    const bool hasInstruments = instruments_.Count() > 0;
    CheckButton(kHasInstruments, hasInstruments);
    EnableControl(kChooseInstruments, hasInstruments);
}

// An upbeat is not counted, and may be as short as it likes.
void PelluxProperties::CheckBars() {
    const Music& music = score_.GetMusic();
    String bars;
    for (int bar = 1; bar <= music.GetNumBars(); ++bar) {
        // The loop counts places from 1, but the message gives bar numbers. If the first bar is an
        // upbeat with number 0, it is skipped, and a fault in the second bar is reported as bar 1.
        const int number = music.GetSystemStave().GetBarNumber(bar);
        const int expected = music.GetTimeSignatureInForce(bar).GetBarLength();
        if (number > 0 && music.GetBarLength(bar) != expected) bars += String(number) + u", ";
    }
    ShowMessage(bars.IsEmpty() ? u"Score OK\n"_s
                               : u"Incorrect time signature/bar length at bar: " + bars + u"\n");
}

void PelluxProperties::ChooseInstruments() {
    ChooseInstrumentDialog dialog(GetSheet(), instruments_);
    if (!dialog.DoModal()) return;
    // Begins with an empty list, so that names dropped in the dialog do not stay behind.
    instruments_ = StringList();
    dialog.GetChosenNames(instruments_);
}

bool PelluxProperties::OnCommand(int id, int, HWND) {
    if (id == kCheckBars) CheckBars();
    // Unchecking leaves instruments_ alone, so checking the box again brings back the same names
    // while the page is open.
    if (id == kHasInstruments) EnableControl(kChooseInstruments, IsButtonChecked(id));
    if (id == kChooseInstruments) ChooseInstruments();
    return false;
}

bool PelluxProperties::Apply() {
    PelluxOptions& options = score_.GetPelluxOptions();
    const PelluxOptions before = options;
    // Here an unchecked box counts as an empty list, which clears the names in the score.
    options.SetInstruments(IsButtonChecked(kHasInstruments) ? instruments_ : StringList());
    if (!options.Equals(before)) score_.SetModified(true);
    return true;
}
