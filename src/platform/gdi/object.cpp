#include "platform/gdi/object.h"

#include <unordered_set>

namespace platform {
namespace {

int liveCount = 0;

// What callers have not deleted yet. Never destroyed: objects are still deleted after main has
// ended.
std::unordered_set<HGDIOBJ>& Handles() {
    static auto& handles = *new std::unordered_set<HGDIOBJ>;
    return handles;
}

} // namespace

GdiObject::GdiObject(UINT kind) : kind_(kind) {
    ++liveCount;
    Handles().insert(this);
}

GdiObject::~GdiObject() {
    --liveCount;
}

void GdiObject::MakeStock() {
    isStock_ = true;
    Handles().erase(this);
    --liveCount;
}

void GdiObject::Release() {
    if (--references_ == 0) delete this;
}

bool GdiObject::Delete(HGDIOBJ handle) {
    if (Handles().erase(handle) == 0) return false;
    Of(handle)->Release();
    return true;
}

int GdiObject::LiveCount() {
    return liveCount;
}

} // namespace platform
