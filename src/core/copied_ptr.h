#pragma once

#include <memory>
#include <utility>

// Owns an object as unique_ptr does, but belongs to values: whoever copies it has an object of his
// own, and two are equal when their objects are.
template <typename T>
class CopiedPtr : public std::unique_ptr<T> {
public:
    CopiedPtr() = default;
    CopiedPtr(std::unique_ptr<T> object) : std::unique_ptr<T>(std::move(object)) {}
    CopiedPtr(const CopiedPtr& other)
        : CopiedPtr(other ? std::make_unique<T>(*other) : std::unique_ptr<T>()) {}
    CopiedPtr(CopiedPtr&&) noexcept = default;
    CopiedPtr& operator=(CopiedPtr other) noexcept {
        this->swap(other);
        return *this;
    }

    bool operator==(const CopiedPtr& other) const {
        return *this && other ? **this == *other : this->get() == other.get();
    }
};
