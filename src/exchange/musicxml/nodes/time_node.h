/*
 * Keeps a metre as two numbers, with the text of the numerator beside them for its groups.
 */
#pragma once

#include "core/text/text.h"
#include "exchange/musicxml/nodes/measure_item_node.h"
#include "score/signatures/time_signature.h"

class TimeNode : public MeasureItemNode {
public:
    // Null for music without a metre.
    static std::unique_ptr<TimeNode> Read(const XMLNode& element);

    // Groups make no difference to the length, so the two numbers are enough.
    int GetBarLength() const { return BeamGroups(top_, bottom_).BarLength(); }
    BeamGroups GetGroups() const;
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    TimeNode() = default;
    void ShowAs(TimeSignature::Symbol symbol, int beats);

    int top_ = 4;
    // Stands if the file gives no beat-type: 3 beats alone are read as 3/4.
    int bottom_ = 4;
    String topText_; // "3+2"
    TimeSignature::Symbol symbol_ = TimeSignature::Numbers;
    bool isHidden_ = false;
};
