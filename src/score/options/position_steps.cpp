/*
 * Keeps one table of drag and nudge steps, indexed by type code, for the whole program. It starts
 * with built-in values, the preferences are laid over them, and editable objects look up their row
 * through TypeInfo.
 */
#include "score/options/position_steps.h"

#include "core/tree/tree_node.h"
#include "score/editable.h"

namespace {

constexpr const WChar* kTable = u"DefaultPositions";
// Runs parallel to kPairs: the same index must mean the same pair in both.
constexpr const WChar* kKeys[] = {u"Threshold", u"Step", u"LargeStep"};
constexpr PositionSteps::Pair PositionSteps::*kPairs[] = {
    &PositionSteps::Threshold, &PositionSteps::Step, &PositionSteps::LargeStep};

// Pairs not named here keep the values of the struct. A bar has to be dragged 8/32, a quarter of a
// space, sideways but a whole space up or down.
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

// A pair that is found is replaced as a whole, both X and Y.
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

// Types without a stored node keep their present steps; they aren't reset.
void LoadPositionSteps(const TreeNode& preferences) {
    const TreeNode* const stored = preferences.FindChild(kTable);
    PositionStepsTable& table = GetPositionSteps();
    for (int type = 0; stored && type < static_cast<int>(table.size()); ++type)
        if (const TreeNode* const steps = stored->FindChild(String(type)))
            table[type].ReadNode(*steps);
}

// The keys are the type codes as numbers, so renumbering the codes would give stored steps to
// other types.
void StorePositionSteps(TreeNode& preferences) {
    auto stored = std::make_unique<TreeNode>(kTable);
    int type = 0;
    for (const PositionSteps& steps : GetPositionSteps())
        steps.WriteNode(*stored->AddChild(String(type++)));
    preferences.SetChild(std::move(stored));
}

// TypeId has to be below TypeCode::Count, the size of the table.
const PositionSteps& Editable::TypeInfo() const {
    return GetPositionSteps()[TypeId()];
}
