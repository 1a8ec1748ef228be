/*
 * Turns the error of the last common dialog into a text for the user. Codes without a text of
 * their own, 0 included, get the general one about the print dialog.
 */
#include "graphics/printing/common_dialog_error.h"

#include "core/resources/res_id.h"
#include "platform/dialogs.h"
#include "texts/printing.h"

unsigned GetCommonDialogError() {
    return CommDlgExtendedError();
}

String GetCommonDialogErrorText() {
    switch (GetCommonDialogError()) {
    case 4100:
        return ResId(Texts::CannotLoadPrinterDriver).GetString();
    case 4103:
        return ResId(Texts::DialogHasNoPrinter).GetString();
    case 4104:
        return ResId(Texts::DialogHasNoDefaultPrinter).GetString();
    default:
        return ResId(Texts::CannotOpenPrintDialog).GetString();
    }
}
