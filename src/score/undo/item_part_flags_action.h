#pragma once

#include "score/parts/part_map.h"
#include "score/undo/action.h"

class Item;

// The undo record of where an item is hidden.
class ItemPartFlagsAction : public Action {
public:
    ItemPartFlagsAction(Item& item, uint16_t bar);

    void Undo(const EditContext& context) override;

private:
    Item& item_;
    bool hiddenInScore_;
    PartMap<bool> hiddenInPart_;
    uint16_t bar_;
};
