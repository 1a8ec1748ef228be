/*
 * Links objects through their own fields into a ring closed by head_, so the ends need no special
 * case. Insertions go through LinkBefore and removals through Detach, which keep owner_ and count_
 * in step with the links.
 */
#include "core/containers/intrusive_list.h"

void IListElement::Unlink() {
    if (owner_) owner_->Detach(this);
}

void IList::LinkBefore(IListElement* next, IListElement* element) {
    if (!element || element == next) return;
    // Must come before the neighbours are read, since the object may itself stand just before
    // `next`.
    element->Unlink();
    element->previous_ = next->previous_;
    element->next_ = next;
    element->owner_ = this;
    next->previous_->next_ = element;
    next->previous_ = element;
    ++count_;
}

void IList::InsertAt(IListElement* element, int index) {
    IListElement* next = At(index < 0 ? 0 : index);
    LinkBefore(next ? next : &head_, element);
}

IListElement* IList::At(int index) const {
    if (index < 0 || index >= count_) return nullptr;
    IListElement* element = head_.next_;
    while (index--)
        element = element->next_;
    return element;
}

int IList::IndexOf(const IListElement* element) const {
    // Without this check the walk would circle the ring forever.
    if (!Contains(element)) return count_;
    int index = 0;
    for (const IListElement* each = head_.next_; each != element; each = each->next_)
        ++index;
    return index;
}

void IList::Detach(IListElement* element) {
    if (!Contains(element)) return;
    element->previous_->next_ = element->next_;
    element->next_->previous_ = element->previous_;
    element->previous_ = element->next_ = nullptr;
    element->owner_ = nullptr;
    --count_;
}

void IList::Delete(IListElement* element) {
    if (Contains(element)) delete element;
}

void IList::DeleteAll() {
    // Each destructor unlinks its object and lowers count_, which ends the loop.
    while (count_)
        delete head_.next_;
}

void IList::Clear() {
    while (count_)
        Detach(head_.next_);
}

void IList::TakeAll(IList& other) {
    if (&other == this) return;
    DeleteAll();
    // Append takes the object out of the other list, so its first is a new one each time.
    while (other.count_)
        Append(other.head_.next_);
}
