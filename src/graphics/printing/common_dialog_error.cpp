#include "graphics/printing/common_dialog_error.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "platform/dialogs.h"

unsigned GetCommonDialogError() {
    return CommDlgExtendedError();
}

String GetCommonDialogErrorText() {
    switch (GetCommonDialogError()) {
    case 4100:
        return ResId(4140_text).GetString();
    case 4103:
        return ResId(4139_text).GetString();
    case 4104:
        return ResId(4138_text).GetString();
    default:
        return ResId(4141_text).GetString();
    }
}
