#pragma once

#include "exchange/musicxml/nodes/measure_item_node.h"
#include "score/housestyle/stave_type.h"

class HouseStyle;

// How many lines a staff has, and the strings of tablature.
class StaffDetailsNode : public MeasureItemNode {
public:
    explicit StaffDetailsNode(const XMLNode& element);
    // Of a tablature whose file leaves out the tuning: with four lines a bass guitar's, else a
    // guitar's.
    static std::unique_ptr<StaffDetailsNode> OfGuitar(const MeasureItemNode& clef, int lines);
    // Of what follows on a tablature.
    static std::unique_ptr<StaffDetailsNode> OfPitches(const MeasureItemNode& clef);

    bool IsTuned() const { return pitches_.size() >= 2; }
    int GetLines() const { return lines_; }
    std::shared_ptr<Item> CreateItem(ItemTarget& target) const override;

private:
    StaffDetailsNode(const MeasureItemNode& clef, int lines);
    void AddString(int step, int alteration);
    StaveType* ChooseStaveType(HouseStyle& styles) const;

    StaveType::Tuning pitches_; // the lowest string first
    StaveType::Tuning steps_;
    int lines_;
    bool showsLetters_ = false;
    bool endsTablature_ = false;
};
