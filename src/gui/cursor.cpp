/*
 * Loads a pointer shape, shows it on Set() and puts the earlier one back when the object is
 * destroyed.
 */
#include "gui/cursor.h"

#include "core/resources/res_id.h"
#include "graphics/window_exception.h"
#include "platform/base.h"
#include "platform/window.h"

#include <iterator>

namespace {

// In the order of StandardCursor.
constexpr WORD kStandardCursors[] = {IDC_WAIT,   IDC_CROSS,  IDC_HELP,     IDC_ARROW,
                                     IDC_SIZENS, IDC_SIZEWE, IDC_SIZENWSE, IDC_SIZENESW};

} // namespace

Cursor::Cursor(StandardCursor kind) {
    auto index = static_cast<size_t>(kind);
    // An unknown kind is reported and shown as the arrow, so the table is not read past its end.
    if (index >= std::size(kStandardCursors)) {
        ReportWindowFailure(u"Invalid standard cursor requested");
        index = static_cast<size_t>(StandardCursor::Arrow);
    }
    cursor_ = LoadCursor(nullptr, kStandardCursors[index]);
    if (!cursor_) ReportWindowFailure(u"Could not load cursor");
}

Cursor::Cursor(const ResId& resource)
    : cursor_(LoadCursor(static_cast<HMODULE>(resource.Module()), resource.Number())),
      isOwned_(true) {
    if (!cursor_) ReportWindowFailure(u"Could not load custom cursor");
}

Cursor::~Cursor() {
    // The pointer is switched back before the cursor is destroyed, as one in use must not be.
    // Standard cursors belong to the system and are not destroyed.
    if (isSet_) SetCursor(previous_);
    if (isOwned_ && cursor_) DestroyCursor(cursor_);
}

void Cursor::Set() {
    const HCURSOR shown = SetCursor(cursor_);
    // A second Set() finds its own cursor shown and must not record that as the earlier one.
    if (shown != cursor_) previous_ = shown;
    isSet_ = true;
}

void Cursor::ShowArrow() {
    SetCursor(LoadCursor(nullptr, IDC_ARROW));
}
