#pragma once

#include "core/text/text.h"
#include "exchange/musicxml/nodes/measure_item_node.h"
#include "exchange/musicxml/text_placement.h"

#include <functional>
#include <map>

// The fingers of a chord, above each other as its notes are.
class FingeringNode : public MeasureItemNode {
public:
    // Null for a note without any. The step says how high it is; grace notes count from the main
    // note.
    static std::unique_ptr<FingeringNode> Read(const XMLNode& note, int step, int graceNumber);
    void AddNote(const FingeringNode& note) {
        fingers_.insert(note.fingers_.begin(), note.fingers_.end());
    }
    TextSide GetSide() const { return side_; }
    void ChooseSide(bool isBelow) override;
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    std::multimap<int, String, std::greater<>> fingers_; // by step
    TextSide side_ = TextSide::Above;
    bool hasOwnSide_ = false;
    int graceNumber_ = 0;
};
