/*
 * Hands a file or address to the desktop, and names it in a message when that fails.
 */
#include "app/files/open_outside.h"

#include "app/mainwindow/dialog_owner.h"
#include "core/resources/res_id.h"
#include "core/system/desktop_open.h"
#include "texts/web_pages.h"

void OpenOutside(const String& fileOrUrl, DialogOwner& dialogs) {
    if (!OpenInDesktop(fileOrUrl))
        dialogs.ShowMessage(String(ResId(Texts::NoProgramOpens), fileOrUrl));
}
