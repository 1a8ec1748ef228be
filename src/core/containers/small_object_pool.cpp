#include "core/containers/small_object_pool.h"

#include <mutex>
#include <new>
#include <vector>

#if defined(__SANITIZE_ADDRESS__)
#include <sanitizer/asan_interface.h>
#else
#define ASAN_POISON_MEMORY_REGION(address, size) ((void)(address), (void)(size))
#define ASAN_UNPOISON_MEMORY_REGION(address, size) ((void)(address), (void)(size))
#endif

namespace {

constexpr size_t kClassBytes = 16;
constexpr size_t kPageBytes = 32 * 1024;
constexpr size_t kClassCount = SmallObjectPool::kLargestBlock / kClassBytes + 1;

struct FreeBlock {
    FreeBlock* next;
};

// What threads that have ended leave behind, for those to come.
struct Shared {
    std::mutex mutex;
    FreeBlock* free[kClassCount] = {};
    std::vector<void*> pages; // keeps them in sight of the leak checker
};

Shared& GetShared() {
    static Shared* shared = new Shared; // outlives every static object
    return *shared;
}

// The library is loaded with the program, so the quickest way to a thread's data will do.
[[gnu::tls_model("initial-exec")]] thread_local FreeBlock* t_free[kClassCount];

// Free blocks are out of bounds for the address sanitizer, but for their link.
FreeBlock* Follow(FreeBlock* block) {
    ASAN_UNPOISON_MEMORY_REGION(block, sizeof *block);
    return block->next;
}

struct ThreadEnd {
    ~ThreadEnd() {
        Shared& shared = GetShared();
        const std::lock_guard lock(shared.mutex);
        for (size_t i = 0; i < kClassCount; ++i) {
            FreeBlock* last = t_free[i];
            if (!last) continue;
            while (FreeBlock* next = Follow(last))
                last = next;
            last->next = shared.free[i];
            shared.free[i] = t_free[i];
            t_free[i] = nullptr;
        }
    }
};

// Called whenever a thread's list was empty, so that none is left behind.
void KeepForOthersAtThreadEnd() {
    thread_local ThreadEnd atThreadEnd;
    (void)atThreadEnd;
}

void Refill(size_t index) {
    KeepForOthersAtThreadEnd();
    Shared& shared = GetShared();
    const std::lock_guard lock(shared.mutex);
    if (shared.free[index]) {
        t_free[index] = shared.free[index];
        shared.free[index] = nullptr;
        return;
    }
    char* page = static_cast<char*>(::operator new(kPageBytes));
    shared.pages.push_back(page);
    const size_t size = (index + 1) * kClassBytes;
    for (size_t i = kPageBytes / size; i-- > 0;)
        t_free[index] = new (page + i * size) FreeBlock{t_free[index]};
    ASAN_POISON_MEMORY_REGION(page, kPageBytes);
}

} // namespace

void* SmallObjectPool::Allocate(size_t size) {
    if (size == 0 || size > kLargestBlock) return nullptr;
    const size_t index = (size - 1) / kClassBytes;
    if (!t_free[index]) Refill(index);
    FreeBlock* block = t_free[index];
    t_free[index] = Follow(block);
    ASAN_UNPOISON_MEMORY_REGION(block, size);
    return block;
}

bool SmallObjectPool::Free(void* block, size_t size) {
    if (size == 0 || size > kLargestBlock) return false;
    if (!block) return true;
    const size_t index = (size - 1) / kClassBytes;
    if (!t_free[index]) KeepForOthersAtThreadEnd();
    t_free[index] = new (block) FreeBlock{t_free[index]};
    ASAN_POISON_MEMORY_REGION(block, (index + 1) * kClassBytes);
    return true;
}

void* PooledObject::operator new(size_t size) {
    void* block = SmallObjectPool::Allocate(size);
    return block ? block : ::operator new(size);
}

void PooledObject::operator delete(void* object, size_t size) noexcept {
    if (!SmallObjectPool::Free(object, size)) ::operator delete(object);
}
