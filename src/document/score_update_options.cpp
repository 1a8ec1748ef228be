/*
 * Keeps which updates a user wants for older scores, stores them among the preferences, and
 * decides whether a score still needs one. A single table gives every update its key, its usual
 * choice and the last file version it applies to. The update's number is the index into both the
 * table and the choices.
 */
#include "document/score_update_options.h"

#include "core/text/text.h"
#include "core/tree/tree_node.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/stream/score_stream_base.h"
#include "sounds/midi_connections.h"

namespace {

constexpr uint32_t kEveryVersion = 0;

struct Row {
    const WChar* key;
    bool isUsual;
    uint32_t lastVersion; // of the files that want it
};
// In the order of the enum Update: a row out of place would give an update the key and version of
// another.
constexpr Row kRows[ScoreUpdateOptions::kCount] = {
    {u"ConvertSlurs", false, FileVersion(1, 13)},
    {u"ConvertSlursOnCross", false, FileVersion(1, 13)},
    {u"NewStemLengthRule", false, FileVersion(1, 10)},
    {u"MagneticTuplets", false, FileVersion(8, 8)},
    {u"V2VoicePositioningRule", false, FileVersion(8, 8)},
    {u"FixEnharmonics", false, FileVersion(25, 1)},
    {u"V4BeamAngleRule", false, FileVersion(26, 3)},
    {u"V4TieOptions", false, FileVersion(23, 3)},
    {u"RespaceScore", false, FileVersion(10, 24)},
    {u"ContractSpacings", false, FileVersion(19, 11)},
    {u"ResetSounds", true, kEveryVersion},
    {u"CreateVirtualParts", true, kEveryVersion},
};

constexpr const WChar* kNode = u"UpdateScoreOptions";

} // namespace

ScoreUpdateOptions::ScoreUpdateOptions() {
    for (int i = 0; i < kCount; ++i)
        Set(i, kRows[i].isUsual);
}

void ScoreUpdateOptions::Load(const TreeNode& preferences) {
    const TreeNode* const node = preferences.FindChild(kNode);
    if (!node) return;
    // Each key has its usual choice as fallback, not the choice held before. Only a missing node
    // leaves all choices untouched.
    for (int i = 0; i < kCount; ++i)
        Set(i, node->GetBool(kRows[i].key, kRows[i].isUsual));
}

void ScoreUpdateOptions::Store(TreeNode& preferences) const {
    auto node = std::make_unique<TreeNode>(kNode);
    for (int i = 0; i < kCount; ++i)
        node->AddChild(kRows[i].key, Has(i));
    preferences.SetChild(std::move(node));
}

bool IsScoreUpToDate(int update, uint32_t fileVersion, const Music& music) {
    if (update == ScoreUpdateOptions::ResetSounds) return !HasChangedDeviceTypes(music);
    if (update == ScoreUpdateOptions::CreateVirtualParts)
        return music.GetParts().GetPartIds().Count() > 1; // the full score is one of them
    return fileVersion > kRows[update].lastVersion;
}
