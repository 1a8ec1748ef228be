#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

class StyleId;

// A line starts and ends with nodes of the same kind and number.
class LineItemNode : public MeasureItemNode {
public:
    enum class Kind { Slur, Wedge, OctaveShift, Pedal, Ending, Glissando, Slide, Dashes };

    LineItemNode() = default;
    explicit LineItemNode(const XMLNode& element);

    virtual Kind GetKind() const = 0;
    virtual bool IsStart() const = 0;
    // Of the grace note that it hangs on, counted back from the main note.
    virtual int GetGraceNumber() const { return 0; }
    // For the start: the node that ends it.
    virtual void MatchEnd(const LineItemNode& /*end*/) {}

    int number = 1;
    int lineLength = 0;
    bool isEnded = false; // its end is found
    bool goesOn = false;  // "continue": a further end follows

protected:
    // At the style's own height. Null when the score lacks the style.
    std::shared_ptr<Item> MakeStaveLine(const ItemTarget& target, const StyleId& id) const {
        return MakeStaveLine(target, id, lineLength);
    }
    std::shared_ptr<Item> MakeStaveLine(const ItemTarget& target, const StyleId& id,
                                        int length) const;
};
