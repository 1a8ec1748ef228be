#pragma once

#include "score/undo/action.h"

#include <memory>

class Bar;
class Item;

// The undo record of an item that was put into a bar or taken out of it.
class BarItemAction : public Action {
public:
    BarItemAction(Kind kind, Bar& bar, std::shared_ptr<Item> item, int index)
        : Action(kind), bar_(bar), item_(std::move(item)), index_(index) {}

    void Undo(const EditContext& context) override;

private:
    Bar& bar_;
    std::shared_ptr<Item> item_;
    int index_;
};
