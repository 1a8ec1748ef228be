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
    const bool isRepeated =
        !typed_.empty() && typed_.find_first_not_of(character) == std::u16string::npos;
    if (!typed_.empty() && !isRepeated) {
        typed_ += character;
        const int whole = items.FindWhole(typed_, current - 1);
        const int found = whole >= 0 ? whole : items.FindStart(typed_, current - 1);
        if (found >= 0) return found;
    }
    // One letter again and again goes through all that start with it; a wrong one begins anew.
    typed_ = character;
    const int whole = items.FindWhole(typed_, current - 1); // "D" means D, though Db comes first
    if (whole >= 0 && !(isRepeated && whole == current)) return whole;
    return items.FindStart(typed_, current);
}

} // namespace platform
