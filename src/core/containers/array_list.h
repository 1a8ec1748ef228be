#pragma once

#include <cstdint>

// Growing array of pointers to objects that lie elsewhere. Use it through TAList.
//
// Remove, RemoveAt, RemoveLast and Clear keep the objects, and so does the destructor; Delete,
// DeleteAt and DeleteAll delete them, through DeleteElement. A full array grows by its step, or
// doubles when the step is 0, but always by half at least.
class AList {
public:
    explicit AList(int capacity = 0, int growBy = 4);
    AList(const AList& other); // the same objects
    AList(AList&& other) noexcept;
    virtual ~AList();
    AList& operator=(const AList& other);
    AList& operator=(AList&& other) noexcept;

    int Count() const { return count_; }
    bool IsEmpty() const { return count_ == 0; }
    int Capacity() const { return capacity_; }

    void Append(void* value) {
        if (count_ == capacity_) Grow();
        items_[count_++] = value;
    }
    // An index at or past the end appends.
    void InsertAt(int index, void* value);
    void Reserve(int capacity);
    void Grow();

    // Null outside the array.
    void* At(int index) const { return index >= 0 && index < count_ ? items_[index] : nullptr; }
    void SetAt(int index, void* value) { items_[index] = value; }
    // -1 when absent.
    int Find(const void* value) const;
    bool Contains(const void* value) const { return Find(value) >= 0; }

    bool Remove(const void* value); // the first place that holds the object; keeps the object
    void* RemoveAt(int index);      // keeps the object
    void* RemoveLast() { return RemoveAt(count_ - 1); }
    void Clear() { count_ = 0; } // keeps the objects
    void Delete(const void* value);
    void DeleteAt(int index);
    void DeleteAll();

protected:
    virtual void DeleteElement(void* value);
    void Swap(AList& other);

    void** items_ = nullptr;
    int count_ = 0;

private:
    int capacity_ = 0;
    int growBy_;
};

class AListIterator {
public:
    explicit AListIterator(const AList& list) : list_(&list) {}
    void Reset() { next_ = 0; }
    // Null after the last.
    void* Next() { return list_->At(next_ < list_->Count() ? next_++ : next_); }

private:
    const AList* list_;
    int next_ = 0;
};

// AList with the type of its objects.
template <typename T>
class TAList : public AList {
public:
    using AList::AList;

    void Append(T* value) { AList::Append(Word(value)); }
    void Add(T* value) { Append(value); }
    void InsertAt(int index, T* value) { AList::InsertAt(index, Word(value)); }
    T* At(int index) const { return static_cast<T*>(AList::At(index)); }
    void SetAt(int index, T* value) { AList::SetAt(index, Word(value)); }
    T* operator[](int index) const { return static_cast<T*>(items_[index]); }
    T* Last() const { return At(count_ - 1); }
    // With the array's own type, since a derived object's address can differ from its base's.
    int Find(const T* value) const { return AList::Find(value); }
    bool Contains(const T* value) const { return AList::Contains(value); }
    bool Remove(const T* value) { return AList::Remove(value); }
    void Delete(const T* value) { AList::Delete(value); }
    T* RemoveAt(int index) { return static_cast<T*>(AList::RemoveAt(index)); }
    T* RemoveLast() { return static_cast<T*>(AList::RemoveLast()); }

    T* const* begin() const { return reinterpret_cast<T* const*>(items_); }
    T* const* end() const { return begin() + count_; }

protected:
    void DeleteElement(void* value) override { delete static_cast<T*>(value); }

private:
    static void* Word(T* value) { return const_cast<void*>(static_cast<const void*>(value)); }
};

template <typename T>
class TAListIterator {
public:
    explicit TAListIterator(const AList& list) : rest_(list) {}
    void Reset() { rest_.Reset(); }
    T* Next() { return static_cast<T*>(rest_.Next()); }

private:
    AListIterator rest_;
};

template <typename T>
using PointerArray = TAList<T>;

// A TAList that deletes its objects when it is destroyed, unless KeepObjects was called.
template <typename T>
class OwnedArray : public TAList<T> {
public:
    using TAList<T>::TAList;
    OwnedArray(const OwnedArray&) = delete;
    OwnedArray(OwnedArray&&) noexcept = default;
    OwnedArray& operator=(const OwnedArray&) = delete;
    OwnedArray& operator=(OwnedArray&& other) noexcept {
        this->Swap(other);
        return *this;
    }
    ~OwnedArray() override {
        if (!keepsObjects_) this->DeleteAll();
    }
    void KeepObjects() { keepsObjects_ = true; }

private:
    bool keepsObjects_ = false;
};
