#pragma once

#include "core/text/text.h"
#include "exchange/musicxml/nodes/measure_item_node.h"
#include "score/chords/chord_name.h"

// A chord symbol. Files write it at the pitch of the notes on the page.
class HarmonyNode : public MeasureItemNode {
public:
    explicit HarmonyNode(const XMLNode& element);
    void Transpose(int steps, int semitones) override;
    String GetStaveText() const override { return GetText(chord_); }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    String GetText(const ChordName& chord) const;

    ChordName chord_;    // invalid without a root
    ChordName sounding_; // for scores that aren't transposing
    String suffix_;      // "m7"
    bool isSilence_;     // "N.C."
    bool isHidden_;
};
