/*
 * Reads and writes the options of the sample player as children of a tree node. Both ways go
 * through ForEachOption, which ties each key to its member, so an option added there is stored and
 * read alike.
 */
#include "sounds/sampler_options.h"

#include "core/tree/tree_node.h"

namespace {

template <typename Options, typename OnBool, typename OnInt>
void ForEachOption(Options& options, OnBool onBool, OnInt onInt) {
    onBool(u"AskToResetStaves", options.asksToResetStaves);
    onBool(u"LoadSoundsWithScore", options.loadsSoundsWithScore);
    onBool(u"UnloadWhenSwitching", options.unloadsWhenSwitching);
    onBool(u"UseReverb", options.usesReverb);
    onBool(u"UseSameSlotForIdenticalSounds", options.sharesSlots);
    onInt(u"MaxNumSlots", options.maxSlots);
    onInt(u"EndGapDurationMS", options.endGap);
}

} // namespace

void SamplerOptions::Read(const TreeNode* node) {
    *this = {};
    // Each member serves as its own fallback. The reset above makes that the default, not a value
    // left from an earlier read.
    ForEachOption(
        *this,
        [&](const WChar* name, bool& value) { value = TreeNode::GetBool(node, name, value); },
        [&](const WChar* name, int32_t& value) { value = TreeNode::GetInt(node, name, value); });
}

void SamplerOptions::Write(TreeNode& node) const {
    // One generic lambda can stand for both callbacks, as writing doesn't depend on the type.
    const auto write = [&](const WChar* name, const auto& value) { node.AddChild(name, value); };
    ForEachOption(*this, write, write);
}
