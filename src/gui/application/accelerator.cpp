/*
 * Wraps a shortcut table and destroys it only when it was loaded here from a resource.
 */
#include "gui/application/accelerator.h"

#include "core/resources/res_id.h"
#include "graphics/window_exception.h"
#include "platform/base.h"
#include "platform/menus.h"

Accelerator::Accelerator(const ResId& resource)
    : table_(LoadAccelerators(static_cast<HMODULE>(resource.Module()), resource.Number())),
      isOwned_(true) {
    if (!table_) ReportWindowFailure(u"Could not load accelerator");
}

Accelerator::~Accelerator() {
    Destroy();
}

void Accelerator::SetHandle(HACCEL table) {
    // Must come first: isOwned_ still speaks of the old table here.
    Destroy();
    table_ = table;
    isOwned_ = false;
}

void Accelerator::Destroy() {
    if (isOwned_ && table_) DestroyAcceleratorTable(table_);
}
