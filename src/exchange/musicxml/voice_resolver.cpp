#include "exchange/musicxml/voice_resolver.h"

#include "core/diagnostics_options.h"
#include "exchange/musicxml/nodes/note_node.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kMostVoices = 4;
constexpr int kByCount = 2; // "ResolveVoicesAlgorithm"

struct Range {
    int lowest;
    int highest;
};

// The staff whose own voices have numbers around this one; else the last that begins below it.
int FindStaffByNumber(int voice, const std::map<int, Range>& ranges, int staves) {
    for (const auto& [staff, range] : ranges)
        if (range.lowest < voice && voice < range.highest) return staff;
    if (ranges.empty()) return std::min((voice - 1) / std::max(staves, 1) + 1, staves);
    int candidate = 1;
    for (const auto& [staff, range] : ranges) {
        if (voice < range.lowest) return candidate;
        candidate = staff;
    }
    return staves;
}

} // namespace

void VoiceResolver::Add(MeasureItemNode& item) {
    if (item.voice == MeasureItemNode::kNoVoice) return;
    ++voices_[item.voice][item.staff];
    items_.push_back(&item);
}

// A voice is at home where most of it is; those with the most items are the first of their stave.
std::map<int, VoiceResolver::Home> VoiceResolver::ResolveByCount() const {
    struct Weight {
        int voice;
        int items = 0;
    };
    std::map<int, std::vector<Weight>> staves;
    for (const auto& [voice, counts] : voices_) {
        Weight weight{voice};
        for (const auto& [staff, count] : counts)
            weight.items += count;
        const auto most = std::ranges::max_element(
            counts, {}, [](const auto& staffAndCount) { return staffAndCount.second; });
        staves[most->first].push_back(weight);
    }
    std::map<int, Home> homes;
    for (auto& [staff, weights] : staves) {
        std::ranges::stable_sort(weights, std::greater(), &Weight::items);
        // Two that share the stave all along keep their order: the first has its stems up, however
        // many notes the other has.
        const bool areBothMain = weights.size() > 1 && weights[1].items * 2 >= weights[0].items;
        if (areBothMain && weights[1].voice < weights[0].voice) std::swap(weights[0], weights[1]);
        int index = 0;
        for (const Weight& weight : weights)
            homes[weight.voice] = {staff, index++};
    }
    return homes;
}

std::map<int, VoiceResolver::Home> VoiceResolver::ResolveByNumber() const {
    std::map<int, Range> ranges; // of the voices that stay on one staff
    for (const auto& [voice, counts] : voices_) {
        if (counts.size() > 1) continue;
        const auto [range, isNew] = ranges.try_emplace(counts.begin()->first, Range{voice, voice});
        range->second.highest = voice;
    }
    std::map<int, Home> homes;
    Home next;
    for (const auto& [voice, counts] : voices_) {
        const int staff =
            counts.size() == 1 ? counts.begin()->first : FindStaffByNumber(voice, ranges, staves_);
        if (staff != next.staff) next = {staff, 0};
        homes[voice] = next;
        ++next.index;
    }
    return homes;
}

void VoiceResolver::Resolve() {
    const int algorithm =
        GetDiagnosticsValue(DiagnosticsGroup::Miscellaneous, u"ResolveVoicesAlgorithm", kByCount);
    const std::map<int, Home> homes = algorithm == kByCount ? ResolveByCount() : ResolveByNumber();
    for (MeasureItemNode* const item : items_) {
        const Home& home = homes.at(item->voice);
        item->voiceIndex = std::min(home.index, kMostVoices - 1);
        auto* const note = dynamic_cast<NoteNode*>(item);
        if (!note || item->staff == home.staff) continue;
        note->SetStaffShift(item->staff > home.staff ? NoteNode::StaffShift::ToStaffAbove
                                                     : NoteNode::StaffShift::ToStaffBelow);
    }
}
