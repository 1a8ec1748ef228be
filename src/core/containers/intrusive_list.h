#pragma once

#include "core/non_copyable.h"

class IList;

// Base of objects that carry their own links. An object is in one list at a time and leaves it when
// it is destroyed. Copying an object copies no links.
class IListElement {
public:
    IListElement() = default;
    IListElement(const IListElement&) {}
    IListElement& operator=(const IListElement&) { return *this; }
    virtual ~IListElement() { Unlink(); }

    // Null at the ends and outside any list.
    inline IListElement* Next() const;
    inline IListElement* Previous() const;
    IList* Owner() const { return owner_; }
    // Leaves its list, if it is in one.
    void Unlink();

private:
    friend class IList;
    friend class IListHeadElement;

    IListElement* previous_ = nullptr;
    IListElement* next_ = nullptr;
    IList* owner_ = nullptr;
};

// The place before the first and after the last object of a list.
class IListHeadElement : public IListElement {
public:
    IListHeadElement() { previous_ = next_ = this; }
};

// Doubly linked list of objects derived from IListElement. Use it through TIList. Destroying a list
// sets its objects free without deleting them; TOwnedIList deletes them.
class IList : NonCopyable {
public:
    IList() = default;
    virtual ~IList() { Clear(); }

    int Count() const { return count_; }
    bool IsEmpty() const { return count_ == 0; }

    // The object leaves the list it was in. Null is ignored.
    void Append(IListElement* element) { LinkBefore(&head_, element); }
    void Prepend(IListElement* element) { LinkBefore(head_.next_, element); }
    // After the first min(index, count) objects.
    void InsertAt(IListElement* element, int index);
    void InsertBefore(IListElement* next, IListElement* element) { LinkBefore(next, element); }

    // Null outside the list.
    IListElement* At(int index) const;
    IListElement* First() const { return count_ ? head_.next_ : nullptr; }
    IListElement* Last() const { return count_ ? head_.previous_ : nullptr; }
    bool Contains(const IListElement* element) const { return element && element->owner_ == this; }
    // The count when the object is not in this list.
    int IndexOf(const IListElement* element) const;

    // Takes the object out and keeps it; does nothing when it is not in this list.
    void Detach(IListElement* element);
    void Delete(IListElement* element);
    void DeleteAll();
    // Keeps the objects.
    void Clear();
    // Deletes this list's objects and takes over all of the other's.
    void TakeAll(IList& other);

private:
    friend class IListElement;
    void LinkBefore(IListElement* next, IListElement* element);

    IListHeadElement head_;
    int count_ = 0;
};

inline IListElement* IListElement::Next() const {
    return owner_ && next_ != &owner_->head_ ? next_ : nullptr;
}
inline IListElement* IListElement::Previous() const {
    return owner_ && previous_ != &owner_->head_ ? previous_ : nullptr;
}

// Walks a list. It stands one ahead, so the object that Next has given may leave the list.
class IListIterator {
public:
    explicit IListIterator(const IList& list) : list_(&list), next_(list.First()) {}
    void Reset() { next_ = list_->First(); }
    // Null at the end.
    IListElement* Next() {
        IListElement* current = next_;
        if (current) next_ = current->Next();
        return current;
    }

private:
    const IList* list_;
    IListElement* next_;
};

// IList with the type of its objects.
template <typename T>
class TIList : public IList {
public:
    T* At(int index) const { return static_cast<T*>(IList::At(index)); }
    T* First() const { return static_cast<T*>(IList::First()); }
    T* Last() const { return static_cast<T*>(IList::Last()); }

    // A range-based for may take out the object that it stands at.
    class Iterator {
    public:
        explicit Iterator(const IList& list) : rest_(list), element_(rest_.Next()) {}
        T* operator*() const { return static_cast<T*>(element_); }
        Iterator& operator++() {
            element_ = rest_.Next();
            return *this;
        }
        bool operator!=(decltype(nullptr)) const { return element_ != nullptr; }

    private:
        IListIterator rest_;
        IListElement* element_;
    };
    Iterator begin() const { return Iterator(*this); }
    decltype(nullptr) end() const { return nullptr; }
};

// A TIList that deletes its objects when it is destroyed.
template <typename T>
class TOwnedIList : public TIList<T> {
public:
    ~TOwnedIList() override { this->DeleteAll(); }
};

template <typename T>
class TIListIterator {
public:
    explicit TIListIterator(const IList& list) : rest_(list) {}
    void Reset() { rest_.Reset(); }
    T* Next() { return static_cast<T*>(rest_.Next()); }

private:
    IListIterator rest_;
};
