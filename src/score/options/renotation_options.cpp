/*
 * Loads and stores the settings for writing down played music, and works out the grid for its
 * notes. ForEachSetting is the one list of keys, used for reading and writing alike.
 */
#include "score/options/renotation_options.h"

#include "core/settings/tree_settings.h"
#include "core/text/text.h"

#include <algorithm>

namespace {

constexpr const WChar* kNode = u"QuantizeOptions";
constexpr int kSmallestTuplet = 2;
constexpr int kLeastNoteValue = 2;

// Calls `each` with every key and its value, in the order of the settings file.
template <typename Self, typename Each>
void ForEachSetting(Self& self, Each each) {
    each(u"AdjustRhythms", self.adjustRhythms);
    each(u"MinNoteValue", self.minNoteValue);
    // Makes the keys Tuplet2 to Tuplet10; entries 0 and 1 of the array are not stored.
    for (int notes = kSmallestTuplet; notes <= RenotationOptions::kMostTupletNotes; ++notes)
        each(String(u"Tuplet") + String(notes), self.tuplets[notes]);
    each(u"Flexibility", self.flexibility);
    each(u"TempoScale", self.tempoScale);
    each(u"MinimumBars", self.minimumBars);
    each(u"AutoSplitPoint", self.autoSplitPoint);
    each(u"BarsIntro", self.barsIntro);
    each(u"Staccato", self.staccato);
    each(u"Tenuto", self.tenuto);
    each(u"SplitPitch", self.splitPitch);
    each(u"Voice", self.voice);
    each(u"UseMultipleVoices", self.useMultipleVoices);
    each(u"Replace", self.replace);
    each(u"StaccatoThreshold", self.staccatoThreshold);
    each(u"TenutoThreshold", self.tenutoThreshold);
    each(u"JoinNotesOnDrumStaves", self.joinNotesOnDrumStaves);
}

} // namespace

void RenotationOptions::Load(const TreeNode& section) {
    if (!section.FindChild(kNode)) return;
    *this = {};
    // Replaces the initial 64 before reading, so a value that reading leaves alone ends up as 2.
    minNoteValue = kLeastNoteValue;
    ReadSettings(section, kNode, [&](auto each) { ForEachSetting(*this, each); });
    // Brings stored numbers into range: a note value of 0 becomes 2, and 4000 becomes 1024, four
    // crotchets. The voice is unsigned and needs only an upper limit.
    minNoteValue = std::clamp(minNoteValue, kLeastNoteValue, 1024);
    barsIntro = std::clamp(barsIntro, 0, 32767);
    minimumBars = std::clamp(minimumBars, 0, kMostBars);
    voice = std::min<uint8_t>(voice, 3);
}

void RenotationOptions::Store(TreeNode& section) const {
    WriteSettings(section, kNode, [&](auto each) { ForEachSetting(*this, each); });
}

// Without adjusting, the grid is 8, or 1/32 of a crotchet. The lower limit is applied here too
// because the member is public and can be set without Load; the grid is thus never 0.
int RenotationOptions::GetGrid() const {
    constexpr int kAsPlayed = 8;
    return adjustRhythms ? std::max(minNoteValue, kLeastNoteValue) : kAsPlayed;
}
