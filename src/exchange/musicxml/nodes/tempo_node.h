#pragma once

#include "core/text/text.h"
#include "exchange/musicxml/nodes/measure_item_node.h"

#include <vector>

class WordsNode;

// A tempo of the whole score: a metronome mark, or what the file plays at. Words beside it are
// shown with it.
class TempoNode : public MeasureItemNode {
public:
    // Null for other elements, and for those that tell no tempo.
    static std::unique_ptr<TempoNode> Read(const XMLNode& element);
    // "rit." and the like, without a tempo of their own.
    static std::unique_ptr<TempoNode> OfWords(std::unique_ptr<WordsNode> words);
    ~TempoNode() override;

    bool IsOfWords() const { return pieces_.empty(); }
    void DropNumber() { pieces_.clear(); }
    const WordsNode* GetWords() const { return words_.get(); }
    // As they stand without the tempo.
    std::unique_ptr<WordsNode> TakeWords();
    void SetWords(std::unique_ptr<WordsNode> words);
    bool IsSystemItem() const override { return true; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    struct Piece {
        String text;
        bool isNote; // signs of the music font
    };

    TempoNode();
    void AddMetronomeMark(const XMLNode& element);

    std::vector<Piece> pieces_;
    std::unique_ptr<WordsNode> words_;
};
