#pragma once

#include "core/text/text.h"
#include "exchange/musicxml/nodes/measure_item_node.h"
#include "exchange/musicxml/text_placement.h"

#include <vector>

class StyledString;

// Words at the stave: expressions, techniques. Words beside them in the file belong to the same
// text.
class WordsNode : public MeasureItemNode {
public:
    WordsNode(const XMLNode& element, TextSide side);
    void AddWords(const XMLNode& element);
    void AppendTo(StyledString& text) const;
    bool IsItalic() const { return runs_.front().isItalic; }
    String GetText() const; // with codes, in the style's own letters
    String GetStaveText() const override { return GetText(); }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    struct Run {
        String text; // with codes
        bool isBold;
        bool isItalic;
    };

    std::vector<Run> runs_;
    TextPlacement place_;
    TextSide side_;
};
