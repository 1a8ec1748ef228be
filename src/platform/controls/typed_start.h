#pragma once

#include "platform/controls/item_list.h"

#include <string>

namespace platform {

// Letters that are typed at a list in quick succession, to go to the item that begins with them.
class TypedStart {
public:
    void Forget() { typed_.clear(); }
    bool IsGoingOn() const;
    // The item that the user means now, or -1.
    int Add(WCHAR character, const ItemList& items, int current);

private:
    std::u16string typed_;
    DWORD typedAt_ = 0;
};

} // namespace platform
