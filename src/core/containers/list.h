#pragma once

#include "core/non_copyable.h"

// Doubly linked list of pointers to objects that lie elsewhere. Use it through TList.
//
// Remove, RemoveAt and DeleteAll delete the objects, through DeleteElement; RemoveValue and Clear
// keep them, and so does the destructor. At remembers its last place, so that a loop over all
// indices is linear; therefore two threads cannot read one list at a time.
class List : NonCopyable {
public:
    struct Node {
        Node* previous;
        Node* next;
        void* value;
    };

    List() : head_{&head_, &head_, nullptr} {}
    virtual ~List() { Clear(); }

    int Count() const { return count_; }
    bool IsEmpty() const { return count_ == 0; }

    Node* Append(void* value) { return InsertBefore(&head_, value); }
    Node* Prepend(void* value) { return InsertBefore(head_.next, value); }
    // An index at or past the end appends.
    Node* InsertAt(int index, void* value);
    // Keeps the order of GetSortKey; goes after the objects with an equal key.
    Node* InsertSorted(void* value);

    // Null past the end.
    void* At(int index) const;
    // The node of the first place that holds the object, or null.
    Node* FindNode(const void* value) const;
    bool Contains(const void* value) const { return FindNode(value) != nullptr; }
    // 0 when absent, as for the first object. FindIndex tells the two apart with -1.
    int IndexOf(const void* value) const;
    int FindIndex(const void* value) const;

    void RemoveValue(const void* value); // keeps the object
    void Remove(const void* value);      // deletes the object
    void RemoveAt(int index);            // deletes the object
    void DeleteAll();                    // deletes every object
    void Clear();                        // keeps the objects
    // Ascending by CompareElements; equal objects keep their order.
    void Sort();

    const Node* FirstNode() const { return head_.next; }

protected:
    virtual void DeleteElement(void* value);
    virtual int GetSortKey(const void* value) const;
    // Negative, 0 or positive.
    virtual int CompareElements(const void* a, const void* b) const;

private:
    Node* InsertBefore(Node* next, void* value);
    Node* NodeAt(int index) const;
    void Unlink(Node* node);

    Node head_; // before the first and after the last
    int count_ = 0;
    // Where At was last; null when anything has changed since.
    mutable Node* lastNode_ = nullptr;
    mutable int lastIndex_ = 0;
};

// Walks a list from its first object. It stands one ahead, so the object that Next has given may be
// removed. A null entry ends the walk.
class ListIterator {
public:
    explicit ListIterator(const List& list) : list_(&list), next_(list.FirstNode()) {}
    void Reset() { next_ = list_->FirstNode(); }
    void* Next() {
        void* value = next_->value; // the list's head holds null
        if (value) next_ = next_->next;
        return value;
    }

private:
    const List* list_;
    const List::Node* next_;
};

// List with the type of its objects. A sorted list needs `T::GetSortKey() const`.
template <typename T>
class TList : public List {
public:
    Node* Append(T* value) { return List::Append(Word(value)); }
    Node* Add(T* value) { return Append(value); }
    Node* Prepend(T* value) { return List::Prepend(Word(value)); }
    Node* InsertAt(int index, T* value) { return List::InsertAt(index, Word(value)); }
    Node* InsertSorted(T* value) { return List::InsertSorted(Word(value)); }
    T* At(int index) const { return static_cast<T*>(List::At(index)); }
    T* First() const { return At(0); }
    T* Last() const { return At(Count() - 1); }
    // With the list's own type, since a derived object's address can differ from its base's.
    bool Contains(const T* value) const { return List::Contains(value); }
    int IndexOf(const T* value) const { return List::IndexOf(value); }
    int FindIndex(const T* value) const { return List::FindIndex(value); }
    void RemoveValue(const T* value) { List::RemoveValue(value); }
    void Remove(const T* value) { List::Remove(value); }

    // A range-based for may remove the object that it stands at.
    class Iterator {
    public:
        explicit Iterator(const List& list) : rest_(list), value_(rest_.Next()) {}
        T* operator*() const { return static_cast<T*>(value_); }
        Iterator& operator++() {
            value_ = rest_.Next();
            return *this;
        }
        bool operator!=(decltype(nullptr)) const { return value_ != nullptr; }

    private:
        ListIterator rest_;
        void* value_;
    };
    Iterator begin() const { return Iterator(*this); }
    decltype(nullptr) end() const { return nullptr; }

protected:
    void DeleteElement(void* value) override { delete static_cast<T*>(value); }
    int GetSortKey(const void* value) const override {
        if constexpr (requires(const T* object) { object->GetSortKey(); })
            return static_cast<const T*>(value)->GetSortKey();
        else
            return List::GetSortKey(value);
    }
    int CompareElements(const void* a, const void* b) const final {
        return Compare(*static_cast<const T*>(a), *static_cast<const T*>(b));
    }
    // The order that Sort makes.
    virtual int Compare(const T&, const T&) const { return 0; }

private:
    static void* Word(T* value) { return const_cast<void*>(static_cast<const void*>(value)); }
};

// A TList that deletes its objects when it is destroyed.
template <typename T>
class TOwnedList : public TList<T> {
public:
    ~TOwnedList() override { this->DeleteAll(); }
};

template <typename T>
class TListIterator {
public:
    explicit TListIterator(const List& list) : rest_(list) {}
    void Reset() { rest_.Reset(); }
    T* Next() { return static_cast<T*>(rest_.Next()); }

private:
    ListIterator rest_;
};
