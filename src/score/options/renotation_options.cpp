#include "score/options/renotation_options.h"

#include "core/text.h"
#include "core/tree_node.h"

#include <algorithm>
#include <memory>
#include <type_traits>

namespace {

constexpr const WChar* kNode = u"QuantizeOptions";
constexpr int kSmallestTuplet = 2;
constexpr int kLeastNoteValue = 2;

// Calls `each` with every key and its value, in the order of the settings file.
template <typename Self, typename Each>
void ForEachSetting(Self& self, Each each) {
    each(u"AdjustRhythms", self.adjustRhythms);
    each(u"MinNoteValue", self.minNoteValue);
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

void Read(const TreeNode& node, const String& key, bool& value) {
    value = node.GetBool(key, value);
}
void Read(const TreeNode& node, const String& key, float& value) {
    value = node.GetFloat(key, value);
}
template <typename Number>
void Read(const TreeNode& node, const String& key, Number& value) {
    value = static_cast<Number>(node.GetInt(key, static_cast<int32_t>(value)));
}

template <typename Value>
void Write(TreeNode& node, const String& key, Value value) {
    if constexpr (std::is_same_v<Value, bool>)
        node.AddChild(key, value);
    else if constexpr (std::is_same_v<Value, float>)
        node.AddChild(key, double{value});
    else
        node.AddChild(key, static_cast<int32_t>(value));
}

} // namespace

void RenotationOptions::Load(const TreeNode& section) {
    const TreeNode* const node = section.FindChild(kNode);
    if (!node) return;
    *this = {};
    minNoteValue = kLeastNoteValue;
    ForEachSetting(*this, [&](const String& key, auto& value) { Read(*node, key, value); });
    minNoteValue = std::clamp(minNoteValue, kLeastNoteValue, 1024);
    barsIntro = std::clamp(barsIntro, 0, 32767);
    voice = std::min<uint8_t>(voice, 3);
}

void RenotationOptions::Store(TreeNode& section) const {
    auto node = std::make_unique<TreeNode>(kNode);
    ForEachSetting(*this, [&](const String& key, const auto& value) { Write(*node, key, value); });
    section.SetChild(std::move(node));
}

int RenotationOptions::GetGrid() const {
    constexpr int kAsPlayed = 8;
    return adjustRhythms ? std::max(minNoteValue, kLeastNoteValue) : kAsPlayed;
}

RenotationOptions& GetRenotationOptions() {
    static RenotationOptions options;
    return options;
}
