#include "exchange/musicxml/voice_resolver.h"

#include "core/logging/diagnostics_options.h"
#include "exchange/musicxml/nodes/measure_node.h"
#include "exchange/musicxml/nodes/note_node.h"

#include <algorithm>
#include <set>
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

void VoiceResolver::Add(MeasureItemNode& item, int measure) {
    if (item.voice != MeasureItemNode::kNoVoice) items_.push_back({&item, measure});
}

void VoiceResolver::CountNotes() {
    for (const auto& [item, measure] : items_) {
        const auto* const note = dynamic_cast<const NoteNode*>(item);
        if (!note) continue;
        ++voices_[note->voice][note->staff];
        if (note->IsRest() || note->IsGrace()) continue;
        const int64_t start = int64_t{measure} * MeasureNode::kLongest + note->position;
        sounds_[{note->voice, note->staff}].push_back(
            {start, start + note->GetLength(), note->GetHighestStep()});
    }
}

std::vector<VoiceResolver::Sound> VoiceResolver::GetSounds(int voice, int staff) const {
    const auto found = sounds_.find({voice, staff});
    std::vector<Sound> sounds = found == sounds_.end() ? std::vector<Sound>() : found->second;
    std::ranges::stable_sort(sounds, {}, &Sound::start);
    return sounds;
}

int64_t VoiceResolver::GetLength(int voice, int staff) const {
    int64_t length = 0;
    for (const Sound& sound : GetSounds(voice, staff))
        length += sound.end - sound.start;
    return length;
}

// Both are there all along: neither joins in for a while only.
bool VoiceResolver::ShareStaff(int voice, int other, int staff) const {
    const auto [shorter, longer] = std::minmax({GetLength(voice, staff), GetLength(other, staff)});
    return shorter * 2 >= longer;
}

// Most of the time that they sound together.
bool VoiceResolver::IsAbove(int voice, int other, int staff) const {
    const std::vector<Sound> own = GetSounds(voice, staff);
    const std::vector<Sound> others = GetSounds(other, staff);
    int64_t timeAbove = 0; // less the time below
    for (auto a = own.begin(), b = others.begin(); a != own.end() && b != others.end();) {
        const int64_t together = std::min(a->end, b->end) - std::max(a->start, b->start);
        if (together > 0 && a->step != b->step)
            timeAbove += a->step > b->step ? together : -together;
        a->end < b->end ? ++a : ++b;
    }
    return timeAbove == 0 ? voice < other : timeAbove > 0;
}

// The first voice and the third have their stems up. Those that share the staff all along stand by
// their height, whatever their numbers are and however many notes they have; others, that join in
// for a while, come behind them.
std::vector<int> VoiceResolver::Arrange(std::vector<int> voices, int staff) const {
    const int longest =
        std::ranges::max(voices, {}, [&](int voice) { return GetLength(voice, staff); });
    const auto others = std::ranges::stable_partition(
        voices, [&](int voice) { return ShareStaff(voice, longest, staff); });
    const auto sharing = std::ranges::subrange(voices.begin(), others.begin());
    const std::vector<int> all(sharing.begin(), sharing.end());
    std::ranges::stable_sort(sharing, std::greater(), [&](int voice) {
        return std::ranges::count_if(
            all, [&](int other) { return other != voice && IsAbove(voice, other, staff); });
    });
    // From the highest to the lowest they are the first, the third, the fourth and the second.
    if (all.size() > 2 && all.size() <= kMostVoices)
        std::rotate(sharing.begin() + 1, sharing.end() - 1, sharing.end());
    return voices;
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
        std::vector<int> voices;
        for (const Weight& weight : weights)
            voices.push_back(weight.voice);
        int index = 0;
        for (const int voice : Arrange(std::move(voices), staff))
            homes[voice] = {staff, index++};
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

// From the fifth on, they take a place that is free in their bar.
void VoiceResolver::PlaceLateVoices(const std::map<int, Home>& homes) const {
    using Bar = std::pair<int, int>;        // its measure and staff
    std::map<Bar, std::map<int, int>> late; // places by voice
    std::map<Bar, std::set<int>> taken;
    for (const auto& [item, measure] : items_) {
        if (!dynamic_cast<const NoteNode*>(item)) continue;
        const Home& home = homes.at(item->voice);
        if (home.index < kMostVoices)
            taken[{measure, home.staff}].insert(home.index);
        else
            late[{measure, home.staff}][item->voice] = kMostVoices - 1;
    }
    for (auto& [bar, voices] : late)
        for (auto& [voice, place] : voices)
            for (int i = 0; i < kMostVoices; ++i)
                if (taken[bar].insert(i).second) {
                    place = i;
                    break;
                }
    for (const auto& [item, measure] : items_) {
        const auto home = homes.find(item->voice);
        if (home == homes.end() || home->second.index < kMostVoices) continue;
        const auto bar = late.find({measure, home->second.staff});
        if (bar != late.end() && bar->second.contains(item->voice))
            item->voiceIndex = bar->second.at(item->voice);
    }
}

void VoiceResolver::Resolve() {
    SeparateVoices(items_);
    CountNotes();
    const int algorithm =
        GetDiagnosticsValue(DiagnosticsGroup::Miscellaneous, u"ResolveVoicesAlgorithm", kByCount);
    const std::map<int, Home> homes = algorithm == kByCount ? ResolveByCount() : ResolveByNumber();
    for (const auto& [item, measure] : items_) {
        const auto home = homes.find(item->voice);
        if (home == homes.end()) continue; // nobody sings it
        auto* const note = dynamic_cast<NoteNode*>(item);
        const bool isAtHome = item->staff == home->second.staff;
        if (isAtHome || note || item->note)
            item->voiceIndex = std::min(home->second.index, kMostVoices - 1);
        if (!note || isAtHome) continue;
        note->SetStaffShift(item->staff > home->second.staff ? NoteNode::StaffShift::ToStaffAbove
                                                             : NoteNode::StaffShift::ToStaffBelow);
    }
    PlaceLateVoices(homes);
}
