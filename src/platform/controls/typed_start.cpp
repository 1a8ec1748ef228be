#include "platform/controls/typed_start.h"

#include "platform/time.h"

namespace platform {

namespace {

constexpr DWORD kTypingTime = 1000; // ms

} // namespace

bool TypedStart::IsGoingOn() const {
    return !typed_.empty() && GetTickCount() - typedAt_ <= kTypingTime;
}

int TypedStart::Add(WCHAR character, const ItemList& items, int current) {
    if (!IsGoingOn()) typed_.clear();
    typedAt_ = GetTickCount();
    typed_ += character;
    // One letter again and again goes through all that start with it; a wrong one begins anew.
    const bool isRepeated = typed_.find_first_not_of(character) == std::u16string::npos;
    const int found = isRepeated ? -1 : items.FindStart(typed_, current - 1);
    if (found >= 0) return found;
    typed_ = character;
    return items.FindStart(typed_, current);
}

} // namespace platform
