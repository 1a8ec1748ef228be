#include "exchange/musicxml/voice_separator.h"

#include "exchange/musicxml/nodes/note_node.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>

namespace {

using NotesOfStaves = std::map<int, int>;

bool IsNote(const MeasureItemNode& item) {
    return dynamic_cast<const NoteNode*>(&item) != nullptr;
}

// Where most of the notes are; the others can only be drawn on the next one.
int FindMainStaff(const NotesOfStaves& notes) {
    const auto countOf = [](const auto& staffAndCount) { return staffAndCount.second; };
    const int most = std::ranges::max_element(notes, {}, countOf)->first;
    const int lowest = notes.rbegin()->first - 1;
    const int highest = notes.begin()->first + 1;
    return lowest <= highest ? std::clamp(most, lowest, highest) : most;
}

class Separator {
public:
    explicit Separator(std::span<const PlacedItem> items) : items_(items) {
        FindSharedNumbers();
        FindLayers();
    }

    void GiveNumbers() const {
        if (shared_.empty()) return;
        std::map<Voice, int> numbers;
        for (const PlacedItem& placed : items_)
            numbers[FindVoice(placed)] = 0;
        int next = 1;
        for (auto& [voice, number] : numbers)
            number = next++;
        for (const PlacedItem& placed : items_)
            placed.item->voice = numbers[FindVoice(placed)];
    }

private:
    // What the file calls it; its staff, and which one it is of several there: 0 where nobody
    // shares the number.
    using Voice = std::tuple<int, int, int>;
    using Layer = std::tuple<int, int, int>; // measure, number and layer

    void FindSharedNumbers() {
        std::map<int, std::pair<int, int>> staves; // the first and the last, by number
        for (const auto& [item, measure] : items_) {
            if (!IsNote(*item)) continue;
            auto& [first, last] =
                staves.try_emplace(item->voice, item->staff, item->staff).first->second;
            first = std::min(first, item->staff);
            last = std::max(last, item->staff);
            if (item->layer > 0 || last - first > 1) shared_.insert(item->voice);
        }
    }

    void FindLayers() {
        std::map<Layer, NotesOfStaves> layers;
        for (const auto& [item, measure] : items_)
            if (IsNote(*item)) ++layers[{measure, item->voice, item->layer}][item->staff];
        std::map<std::tuple<int, int, int>, int> counts; // by measure, number and staff
        std::map<std::pair<int, int>, int> staves; // of the first layer, by measure and number
        bool hasEachStaffItsOwn = false;
        for (const auto& [layer, notes] : layers) {
            const auto& [measure, number, index] = layer;
            const int staff = FindMainStaff(notes);
            voices_[layer] = {number, staff, counts[{measure, number, staff}]++};
            const int first = staves.try_emplace({measure, number}, staff).first->second;
            hasEachStaffItsOwn = hasEachStaffItsOwn || staff != first;
        }
        // Where one number sounds on two staves at once, all are counted anew on each.
        if (hasEachStaffItsOwn)
            for (const auto& [layer, voice] : voices_)
                shared_.insert(std::get<0>(voice));
    }

    // What hangs on no note goes with the first one of its staff.
    Voice FindVoice(const PlacedItem& placed) const {
        const MeasureItemNode& item = *placed.item;
        if (!shared_.contains(item.voice)) return {item.voice, 0, 0};
        const auto voice = voices_.find({placed.measure, item.voice, item.layer});
        const bool isOfNote = item.note || IsNote(item);
        return isOfNote && voice != voices_.end() ? voice->second
                                                  : Voice(item.voice, item.staff, 0);
    }

    std::span<const PlacedItem> items_;
    std::set<int> shared_;
    std::map<Layer, Voice> voices_;
};

} // namespace

void SeparateVoices(std::span<const PlacedItem> items) {
    Separator(items).GiveNumbers();
}
