/*
 * Hands out memory by handles, each a pointer to a small record with the data's address, its size
 * and a count of locks. Reallocation changes the address inside the record while the handle stays
 * the same, so an address from GlobalLock must be fetched again afterwards. Locks are only
 * counted: neither reallocating nor freeing looks at them.
 */
#include "platform/base.h"

#include <cstdlib>
#include <cstring>

struct GlobalMemory {
    void* data;
    UINT_PTR size;
    int locks;
};

namespace {

// A zero follows every block, so that a text which its maker did not end still ends.
constexpr UINT_PTR kEndSize = sizeof(WCHAR);

void WriteEnd(void* data, UINT_PTR size) {
    std::memset(static_cast<char*>(data) + size, 0, kEndSize);
}

} // namespace

HGLOBAL GlobalAlloc(UINT flags, UINT_PTR size) {
    void* data =
        flags & GMEM_ZEROINIT ? std::calloc(1, size + kEndSize) : std::malloc(size + kEndSize);
    if (!data) {
        SetLastError(ERROR_NOT_ENOUGH_MEMORY);
        return nullptr;
    }
    WriteEnd(data, size);
    return new GlobalMemory{data, size, 0};
}

HGLOBAL GlobalReAlloc(HGLOBAL block, UINT_PTR size, UINT flags) {
    // When realloc fails, the old data and the record are left as they were.
    void* data = block ? std::realloc(block->data, size + kEndSize) : nullptr;
    if (!data) {
        SetLastError(block ? ERROR_NOT_ENOUGH_MEMORY : ERROR_INVALID_HANDLE);
        return nullptr;
    }
    // Only growth is cleared: from 10 to 16 bytes, bytes 10 to 15.
    if (flags & GMEM_ZEROINIT && size > block->size)
        std::memset(static_cast<char*>(data) + block->size, 0, size - block->size);
    WriteEnd(data, size);
    block->data = data;
    block->size = size;
    return block;
}

void* GlobalLock(HGLOBAL block) {
    if (!block) {
        SetLastError(ERROR_INVALID_HANDLE);
        return nullptr;
    }
    ++block->locks;
    return block->data;
}

BOOL GlobalUnlock(HGLOBAL block) {
    if (!block || block->locks == 0) return FALSE;
    // After two locks the first unlock answers TRUE, the second FALSE.
    return --block->locks > 0;
}

UINT_PTR GlobalSize(HGLOBAL block) {
    return block ? block->size : 0;
}

HGLOBAL GlobalFree(HGLOBAL block) {
    if (!block) return nullptr;
    std::free(block->data);
    delete block;
    return nullptr;
}
