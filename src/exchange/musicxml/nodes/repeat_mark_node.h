#pragma once

#include "core/text/text.h"
#include "exchange/musicxml/nodes/measure_item_node.h"

class WordsNode;

// What tells players where to go on: a segno or a coda, or words such as "D.S. al Fine". All parts
// show it, wherever the file has it.
class RepeatMarkNode : public MeasureItemNode {
public:
    // Null for other elements than signs. Their sound tells from where and to where they lead.
    static std::unique_ptr<RepeatMarkNode> ReadSign(const XMLNode& element, const XMLNode* sound);
    // Null for words that say something else, and have no such sound.
    static std::unique_ptr<RepeatMarkNode> ReadWords(const WordsNode& words, const XMLNode* sound);
    // The sign of the place that a sound names; null when it names none.
    static std::unique_ptr<RepeatMarkNode> MakeSign(const XMLNode& sound);

    bool IsSameAs(const RepeatMarkNode& other) const {
        return isSign_ == other.isSign_ && text_.Equals(other.text_);
    }
    bool IsCodaSign() const; // where the coda begins
    bool ShowsCoda() const { // or leads there
        return isSign_ && (IsCodaSign() || LeadsToCoda());
    }
    bool LeadsToCoda() const; // by itself
    bool AimsAtCoda() const;  // as "D.S. al Coda" does
    void MakeLeadToCoda();
    bool IsSystemItem() const override { return true; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    RepeatMarkNode(String text, bool isSign);

    String text_; // the name of the sign, or words with codes
    bool isSign_;
};
