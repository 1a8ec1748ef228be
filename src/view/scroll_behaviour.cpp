/*
 * Writes the scrolling preferences into a child node and reads them back, both by walking one
 * table that pairs a stored key with a member.
 */
#include "view/scroll_behaviour.h"

#include "core/tree/tree_node.h"

namespace {

constexpr const WChar* kNode = u"ScoreScrollBehaviour";

struct Flag {
    const WChar* key;
    bool ScoreScrollBehaviour::*value;
};
// A flag that is missing here is neither stored nor loaded. The keys are what stored settings are
// found by, so renaming one loses its saved value.
constexpr Flag kFlags[] = {
    {u"LockView", &ScoreScrollBehaviour::lockView},
    {u"KeepCentred", &ScoreScrollBehaviour::keepCentred},
    {u"AvoidToolWindows", &ScoreScrollBehaviour::avoidToolWindows},
    {u"FollowCaret", &ScoreScrollBehaviour::followCaret},
    {u"SnapVerticallyAfterSystemBreak", &ScoreScrollBehaviour::snapToSystem},
    {u"SnapHorizontallyAfterPagBreak", &ScoreScrollBehaviour::snapToPage}, // as it was stored first
};

} // namespace

void ScoreScrollBehaviour::Store(TreeNode& node) const {
    auto settings = std::make_unique<TreeNode>(kNode);
    for (const Flag& flag : kFlags)
        settings->AddChild(flag.key, this->*flag.value);
    node.SetChild(std::move(settings));
}

void ScoreScrollBehaviour::Load(const TreeNode& node) {
    const ScoreScrollBehaviour defaults;
    const TreeNode* const settings = node.FindChild(kNode);
    for (const Flag& flag : kFlags)
        this->*flag.value = TreeNode::GetBool(settings, flag.key, defaults.*flag.value);
}
