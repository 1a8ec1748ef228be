/*
 * Stores objects in reusable slots and hands out numbers that combine a slot with its generation.
 * Add raises the generation whenever it fills a slot, and Find and Remove go through Index, which
 * rejects a handle whose generation no longer matches.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace platform {

// Objects behind opaque handles. A handle whose object is gone is never taken for a newer one.
template <class Object, class Handle>
class HandleTable {
public:
    Handle Add(std::unique_ptr<Object> object) {
        size_t index = 0;
        while (index < slots_.size() && slots_[index].object)
            index++;
        if (index == slots_.size()) slots_.emplace_back();
        Slot& slot = slots_[index];
        slot.object = std::move(object);
        // Runs from 1 to 0x7FFF and then starts at 1 again, never 0. The first object in slot 0
        // gets the handle 0x10001.
        slot.generation = slot.generation % kGenerations + 1;
        return reinterpret_cast<Handle>(static_cast<uintptr_t>(slot.generation) << kIndexBits |
                                        (index + 1));
    }

    Object* Find(Handle handle) const {
        size_t index = Index(handle);
        return index < slots_.size() ? slots_[index].object.get() : nullptr;
    }

    std::unique_ptr<Object> Remove(Handle handle) {
        size_t index = Index(handle);
        return index < slots_.size() ? std::move(slots_[index].object) : nullptr;
    }

private:
    struct Slot {
        std::unique_ptr<Object> object;
        uint32_t generation = 0;
    };
    static constexpr int kIndexBits = 16;
    static constexpr uint32_t kGenerations = 0x7FFF;

    size_t Index(Handle handle) const {
        auto number = reinterpret_cast<uintptr_t>(handle);
        // A null handle wraps round to SIZE_MAX here and fails the range check.
        size_t index = (number & ((1u << kIndexBits) - 1)) - 1;
        bool isCurrent = index < slots_.size() && slots_[index].generation == number >> kIndexBits;
        return isCurrent ? index : SIZE_MAX;
    }

    std::vector<Slot> slots_;
};

} // namespace platform
