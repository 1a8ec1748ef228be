#include "score/options/position_steps.h"

#include "core/tree_node.h"
#include "score/editable.h"

namespace {

constexpr const WChar* kKeys[] = {u"Threshold", u"Step", u"LargeStep"};
constexpr PositionSteps::Pair PositionSteps::*kPairs[] = {
    &PositionSteps::Threshold, &PositionSteps::Step, &PositionSteps::LargeStep};

PositionStepsTable MakeTable() {
    PositionStepsTable table;
    table[TypeCode::Instrument].Threshold = {96, 128};
    table[TypeCode::Bar].Threshold = {8, 32};
    table[TypeCode::SpecialBarline].Threshold = {64, 192};
    table[TypeCode::TimeSignature].Threshold = {128, 192};
    table[TypeCode::KeySignature].Threshold = {64, 192};
    table[TypeCode::Tuplet].Threshold = {80, 24};
    table[TypeCode::BarRest] = {{16, 32}, {4, 32}, {16, 48}};
    return table;
}

} // namespace

void PositionSteps::WriteNode(TreeNode& node) const {
    for (int i = 0; i < 3; ++i) {
        const Pair& pair = this->*kPairs[i];
        TreeNode* const child = node.AddChild(kKeys[i]);
        child->AddChild(u"X", int32_t{pair.x});
        child->AddChild(u"Y", int32_t{pair.y});
    }
}

void PositionSteps::ReadNode(const TreeNode& node) {
    for (int i = 0; i < 3; ++i)
        if (const TreeNode* const child = node.FindChild(kKeys[i]))
            this->*kPairs[i] = {static_cast<int16_t>(child->GetInt(u"X")),
                                static_cast<int16_t>(child->GetInt(u"Y"))};
}

PositionStepsTable& GetPositionSteps() {
    static PositionStepsTable table = MakeTable();
    return table;
}

const PositionSteps& Editable::TypeInfo() const {
    return GetPositionSteps()[TypeId()];
}
