/*
 * Ties the GPO settings to named entries of a settings tree and keeps their numbers within bounds.
 * ForEachSetting is the one list of names, values and ranges; loading, storing and clamping run
 * through it with different callbacks, so a new setting has to be entered there once. Loading
 * clamps at the end, while storing writes the values as they stand.
 */
#include "playback/libraries/gpo_playback_settings.h"

#include "core/settings/tree_settings.h"

#include <algorithm>
#include <climits>
#include <memory>

namespace {

constexpr const WChar* kNode = u"GPOPlaybackSettings";

constexpr int kHighest = 127;

struct Range {
    int lowest = 0;
    int highest = kHighest;
};
// An offset may also take away from an attack, hence the negative half.
constexpr Range kOffset{-kHighest, kHighest};

// Calls `each` with every key, its value and range, in the order of the settings file.
template <typename Self, typename Each>
void ForEachSetting(Self& self, Each each) {
    // The names stand in the order of Dynamic, which indexes the arrays. Swapping two of them
    // would load the level of one dynamic into another.
    constexpr const WChar* volumes[] = {u"PPPVolume", u"PPVolume", u"PVolume",  u"MPVolume",
                                        u"MFVolume",  u"FVolume",  u"FFVolume", u"FFFVolume"};
    constexpr const WChar* attacks[] = {u"PPPAttack", u"PPAttack", u"PAttack",  u"MPAttack",
                                        u"MFAttack",  u"FAttack",  u"FFAttack", u"FFFAttack"};
    for (size_t i = 0; i < self.volumes.size(); ++i)
        each(volumes[i], self.volumes[i], Range());
    for (size_t i = 0; i < self.attacks.size(); ++i)
        each(attacks[i], self.attacks[i], Range());
    // Switches and shares are given a range too, so that the calls have one form; their overloads
    // of Limit ignore it.
    each(u"ChangeAttackWithDynamics", self.changeAttackWithDynamics, Range());
    each(u"ModifyArticulationAttack", self.modifyArticulationAttack, Range());
    each(u"ConvertLiveVelocitiesToVolume", self.convertLiveVelocitiesToVolume, Range());
    each(u"StaccatissimoAttackOffset", self.staccatissimoAttackOffset, kOffset);
    each(u"StaccatoAttackOffset", self.staccatoAttackOffset, kOffset);
    each(u"MarcatoAttackOffset", self.marcatoAttackOffset, kOffset);
    each(u"TenutoAttackOffset", self.tenutoAttackOffset, kOffset);
    each(u"AccentAttackOffset", self.accentAttackOffset, kOffset);
    each(u"WedgeAttackOffset", self.wedgeAttackOffset, kOffset);
    each(u"FPDecay", self.fpDecay, Range());
    each(u"FZBoost", self.fzBoost, Range());
    each(u"FZDecay", self.fzDecay, Range());
    each(u"SFZBoost", self.sfzBoost, Range());
    each(u"SFZDecay", self.sfzDecay, Range());
    // A count of strokes is no MIDI value, so it is kept from being negative but has no upper
    // limit of its own.
    each(u"MinUnmeasuredTremolos", self.minUnmeasuredTremolos, Range{0, INT_MAX});
    each(u"TrillAndTremoloAttack", self.trillAndTremoloAttack, Range());
    each(u"ConvertLiveVelocitiesToAttack", self.convertLiveVelocitiesToAttack, Range());
    each(u"DefaultAttack", self.defaultAttack, Range());
}

void Limit(bool&, const Range&) {}
// Both ends belong to the range: an attack of 140 becomes 127, and an offset of -200 becomes -127.
void Limit(int32_t& value, const Range& range) {
    value = std::clamp(value, range.lowest, range.highest);
}
void Limit(float& share, const Range&) {
    share = share > 0 ? std::min(share, 1.0F) : 0; // also what is no number
}

} // namespace

void GPOPlaybackSettings::Load(const TreeNode& section) {
    ReadSettings(section, kNode, [&](auto each) { ForEachSetting(*this, each); });
    // Has to follow the reading, since the tree may hold numbers that are out of range.
    Clamp();
}

// Self is deduced as const here, so the same list serves without a second copy for reading.
void GPOPlaybackSettings::Store(TreeNode& section) const {
    WriteSettings(section, kNode, [&](auto each) { ForEachSetting(*this, each); });
}

void GPOPlaybackSettings::Clamp() {
    ForEachSetting(*this,
                   [](const WChar*, auto& value, const Range& range) { Limit(value, range); });
}
