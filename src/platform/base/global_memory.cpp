#include "platform/base.h"

#include <cstdlib>
#include <cstring>

struct GlobalMemory {
    void* data;
    UINT_PTR size;
    int locks;
};

HGLOBAL GlobalAlloc(UINT flags, UINT_PTR size) {
    void* data = flags & GMEM_ZEROINIT ? std::calloc(1, size + 1) : std::malloc(size + 1);
    if (!data) {
        SetLastError(ERROR_NOT_ENOUGH_MEMORY);
        return nullptr;
    }
    return new GlobalMemory{data, size, 0};
}

HGLOBAL GlobalReAlloc(HGLOBAL block, UINT_PTR size, UINT flags) {
    void* data = block ? std::realloc(block->data, size + 1) : nullptr;
    if (!data) {
        SetLastError(block ? ERROR_NOT_ENOUGH_MEMORY : ERROR_INVALID_HANDLE);
        return nullptr;
    }
    if (flags & GMEM_ZEROINIT && size > block->size)
        std::memset(static_cast<char*>(data) + block->size, 0, size - block->size);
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
