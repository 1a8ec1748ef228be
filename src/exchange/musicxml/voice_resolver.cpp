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

// The first voice has its stems up: of two that share the staff all along, it is the upper one,
// whatever their numbers are and however many notes they have. A voice that joins in for a while
// comes second.
bool VoiceResolver::GoesFirst(int voice, int other, int staff) const {
    const auto find = [&](int number) {
        const auto found = sounds_.find({number, staff});
        std::vector<Sound> sounds = found == sounds_.end() ? std::vector<Sound>() : found->second;
        std::ranges::stable_sort(sounds, {}, &Sound::start);
        return sounds;
    };
    const auto measure = [](const std::vector<Sound>& sounds) {
        int64_t length = 0;
        for (const Sound& sound : sounds)
            length += sound.end - sound.start;
        return length;
    };
    const std::vector<Sound> own = find(voice);
    const std::vector<Sound> others = find(other);
    const int64_t ownLength = measure(own);
    const int64_t otherLength = measure(others);
    if (std::min(ownLength, otherLength) * 2 < std::max(ownLength, otherLength))
        return ownLength > otherLength;
    int64_t timeAbove = 0; // less the time below
    for (auto a = own.begin(), b = others.begin(); a != own.end() && b != others.end();) {
        const int64_t together = std::min(a->end, b->end) - std::max(a->start, b->start);
        if (together > 0 && a->step != b->step)
            timeAbove += a->step > b->step ? together : -together;
        a->end < b->end ? ++a : ++b;
    }
    return timeAbove == 0 ? voice < other : timeAbove > 0;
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
        if (weights.size() > 1 && GoesFirst(weights[1].voice, weights[0].voice, staff))
            std::swap(weights[0], weights[1]);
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
