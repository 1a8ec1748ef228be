/*
 * Keeps pointers in nodes of their own, linked into a ring through head_. Insertions and removals
 * here go through InsertBefore and Unlink, which also forget the place that NodeAt remembers for
 * the next lookup by index.
 */
#include "core/containers/list.h"

#include <algorithm>
#include <vector>

List::Node* List::InsertBefore(Node* next, void* value) {
    Node* node = new Node{next->previous, next, value};
    next->previous->next = node;
    next->previous = node;
    ++count_;
    // Objects behind the new node have moved up by one, so the remembered index may no longer fit
    // its node.
    lastNode_ = nullptr;
    return node;
}

void List::Unlink(Node* node) {
    node->previous->next = node->next;
    node->next->previous = node->previous;
    delete node;
    --count_;
    lastNode_ = nullptr;
}

List::Node* List::NodeAt(int index) const {
    if (index < 0 || index >= count_) return nullptr;
    // From the nearest of the first, the last and the place of the last call.
    Node* node = head_.next;
    int at = 0;
    // Of 10 objects, index 7 is 2 steps from the last and 7 from the first, so the walk starts at
    // the last. If the call before asked for 6, that place is only 1 step away and wins.
    if (count_ - 1 - index < index) {
        node = head_.previous;
        at = count_ - 1;
    }
    if (lastNode_ && std::abs(index - lastIndex_) < std::abs(index - at)) {
        node = lastNode_;
        at = lastIndex_;
    }
    for (; at < index; ++at)
        node = node->next;
    for (; at > index; --at)
        node = node->previous;
    lastNode_ = node;
    lastIndex_ = index;
    return node;
}

void* List::At(int index) const {
    const Node* node = NodeAt(index);
    return node ? node->value : nullptr;
}

List::Node* List::InsertAt(int index, void* value) {
    Node* next = NodeAt(std::max(index, 0));
    // An index at or past the end finds no node, and inserting before head_ appends.
    return InsertBefore(next ? next : &head_, value);
}

List::Node* List::InsertSorted(void* value) {
    // From the end, since most objects come almost in order.
    const int key = GetSortKey(value);
    Node* next = &head_;
    // Only larger keys are passed, so equal ones keep their order of arrival: a new 3 in 1 3 3 5
    // lands just before the 5.
    while (next->previous != &head_ && GetSortKey(next->previous->value) > key)
        next = next->previous;
    return InsertBefore(next, value);
}

List::Node* List::FindNode(const void* value) const {
    for (Node* node = head_.next; node != &head_; node = node->next) {
        if (node->value == value) return node;
    }
    return nullptr;
}

int List::FindIndex(const void* value) const {
    int index = 0;
    for (const Node* node = head_.next; node != &head_; node = node->next, ++index) {
        if (node->value == value) return index;
    }
    return -1;
}

int List::IndexOf(const void* value) const {
    // An absent value gives 0, as the first one does; FindIndex tells the two apart.
    return std::max(FindIndex(value), 0);
}

void List::RemoveValue(const void* value) {
    if (Node* node = FindNode(value)) Unlink(node);
}

void List::Remove(const void* value) {
    Node* node = FindNode(value);
    if (!node) return;
    // Saved because Unlink deletes the node. The object is deleted last, when the list no longer
    // holds it.
    void* removed = node->value;
    Unlink(node);
    DeleteElement(removed);
}

void List::RemoveAt(int index) {
    Node* node = NodeAt(index);
    if (!node) return;
    void* removed = node->value;
    Unlink(node);
    DeleteElement(removed);
}

// One by one, since an object's destructor may look at the list.
void List::DeleteAll() {
    while (count_)
        RemoveAt(0);
}

void List::Clear() {
    while (count_)
        Unlink(head_.next);
}

void List::Sort() {
    std::vector<void*> values;
    values.reserve(static_cast<size_t>(count_));
    for (const Node* node = head_.next; node != &head_; node = node->next)
        values.push_back(node->value);
    // Stable, so objects that compare equal keep their order; with the CompareElements of this
    // class nothing moves.
    std::stable_sort(values.begin(), values.end(),
                     [this](const void* a, const void* b) { return CompareElements(a, b) < 0; });
    // Only the values move between the nodes. The links stay, so the remembered place remains
    // right, but a node held from before may now carry another object.
    Node* node = head_.next;
    for (void* value : values) {
        node->value = value;
        node = node->next;
    }
}

void List::DeleteElement(void*) {}
int List::GetSortKey(const void*) const {
    return 0;
}
int List::CompareElements(const void*, const void*) const {
    return 0;
}
