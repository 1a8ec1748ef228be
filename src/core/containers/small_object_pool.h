#pragma once

#include <cstddef>

// Memory for small objects that come and go in great numbers. Every thread has its own pools, so
// there is no lock; a block may be freed by another thread, which keeps it for itself.
//
// Blocks of 1 to 99 bytes are served, in classes of 16 bytes. Pages are never given back.
class SmallObjectPool {
public:
    static constexpr size_t kLargestBlock = 99;

    // Null for a size that is not served.
    static void* Allocate(size_t size);
    // `size` is the one that was asked for. False when the block is not the pool's; then the caller
    // hands it to the global heap.
    static bool Free(void* block, size_t size);
};

// Base of classes whose objects come from the pool; larger derived ones come from the heap.
class PooledObject {
public:
    static void* operator new(size_t size);
    static void* operator new(size_t, void* place) noexcept { return place; }
    static void operator delete(void* object, size_t size) noexcept;

protected:
    ~PooledObject() = default;
};
