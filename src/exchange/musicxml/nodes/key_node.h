#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"

#include <set>
#include <utility>

class KeyNode : public MeasureItemNode {
public:
    KeyNode(int sharps, bool isMajor) : sharps_(sharps), isMajor_(isMajor) {}
    // Null for an element that names no key.
    static std::unique_ptr<KeyNode> Read(const XMLNode& element);

    void Transpose(int steps, int semitones) override;
    // How much further its notes go when it sounds: 1 for C sharp that is written as D flat.
    int GetRespelledSteps() const { return respelledSteps_; }
    bool HasSameKey(const KeyNode& other) const {
        return position == other.position && sharps_ == other.sharps_ && isMajor_ == other.isMajor_;
    }
    // Nobody sees a key that sounds on where the player takes another instrument.
    bool SoundsOn() const { return soundsOn_; }
    void SetSoundsOn() { soundsOn_ = true; }
    int GetSharps() const { return sharps_; }
    bool IsForAllParts() const { return isForAllParts_; }
    void SetForAllParts(std::set<int> hiddenOn) {
        isForAllParts_ = true;
        hiddenOn_ = std::move(hiddenOn);
    }
    bool IsHidden() const { return isHidden_; }
    // A key of all parts is seen on some staves and not on others.
    bool IsHiddenOn(int stave) const {
        return isForAllParts_ ? hiddenOn_.contains(stave) : isHidden_;
    }
    std::unique_ptr<MeasureItemNode> Copy() const override {
        return std::make_unique<KeyNode>(*this);
    }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    int sharps_;
    bool isMajor_;
    int respelledSteps_ = 0;
    bool isForAllParts_ = false;
    bool soundsOn_ = false;
    bool isHidden_ = false;
    std::set<int> hiddenOn_;
};
