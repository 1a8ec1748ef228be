#pragma once

#include "core/text/text.h"
#include "exchange/musicxml/nodes/measure_item_node.h"

// One syllable of a verse.
class LyricNode : public MeasureItemNode {
public:
    explicit LyricNode(const XMLNode& element);

    int GetVerse() const { return verse_; }
    void MoveToNextVerse() { ++verse_; }
    bool HasExtender() const { return hasExtender_; }
    // Others only tell of the one before: at which notes it is held, and the last of them.
    bool IsSyllable() const { return text_.IsNotEmpty() || HasLine(); }
    bool EndsExtender() const { return endsExtender_; }
    // Hyphens or an extender lead on from it.
    bool HasLine() const { return hasExtender_ || !endsWord_; }
    void SetLine(int length, int notes) {
        lineLength_ = length;
        noteCount_ = notes;
    }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    String text_; // with codes
    int verse_;
    int lineLength_ = 0;
    int noteCount_ = 1; // that it is sung to
    bool isChorus_;
    bool endsWord_ = true;
    bool hasExtender_ = false;
    bool endsExtender_ = false;
};
