#pragma once

#include "exchange/musicxml/nodes/note_node.h"

// The tuplet that begins with a note. Files can tell the time of its notes alone: then nothing is
// to be seen of it.
class TupletNode : public MeasureItemNode {
public:
    // The length is the time that it takes: less than its own inside another one.
    TupletNode(const NoteNode::TupletPlace& place, int length, bool isShown)
        : first_(place.first), ratio_(place.ratio), length_(length), isShown_(isShown) {}
    const NoteNode& GetFirstNote() const { return *first_; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    const NoteNode* first_; // also for notes beside it on another staff
    TupletRatio ratio_;
    int length_;
    bool isShown_;
};
