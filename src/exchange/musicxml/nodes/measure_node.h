#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

#include <memory>
#include <optional>
#include <vector>

class EndingNode;
class NoteNode;
class PrintNode;
class TimeNode;
class XMLNode;

using MeasureItems = std::vector<std::unique_ptr<MeasureItemNode>>;

// One measure of a part, with its items at their places: notes after what hangs on them.
class MeasureNode {
public:
    // Longer ones are cut: positions in a bar stay below the mark of its end.
    static constexpr int kLongest = 31 * 1024;

    // The divisions of a crotchet hold until they change.
    MeasureNode(const XMLNode& element, int& divisions);
    MeasureNode(MeasureNode&&) noexcept;
    ~MeasureNode();

    // What doesn't fit into the longest bar.
    bool IsBehindEnd(const MeasureItemNode& item) const {
        return isTooLong && item.position >= kLongest;
    }

    int length = 0;
    bool isTooLong = false;
    bool hasOnlyBarRests = false;
    bool hasAccidentals = false;
    int staves = 1; // that it says the part has
    std::optional<int> number;
    MeasureItems items;
    // Of the whole score, if it is the first part.
    std::unique_ptr<TimeNode> time;
    MeasureItems barlines; // each followed by its ending
    std::unique_ptr<PrintNode> print;

private:
    class Reader;
};
