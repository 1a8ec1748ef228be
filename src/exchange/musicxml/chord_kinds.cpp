#include "exchange/musicxml/chord_kinds.h"

#include "core/maths.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "score/chords/chord_type_table.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace {

// Above the root, in quarter tones, and which degree of the scale it is.
struct Tone {
    int interval = 0;
    int degree = 0;
};

constexpr int kMostTones = 6;

constexpr struct {
    const WChar* name;
    Tone tones[kMostTones];
} kKinds[] = {
    {u"major", {{8, 3}, {14, 5}}},
    {u"minor", {{6, 3}, {14, 5}}},
    {u"augmented", {{8, 3}, {16, 5}}},
    {u"diminished", {{6, 3}, {12, 5}}},
    {u"dominant", {{8, 3}, {14, 5}, {20, 7}}},
    {u"major-seventh", {{8, 3}, {14, 5}, {22, 7}}},
    {u"minor-seventh", {{6, 3}, {14, 5}, {20, 7}}},
    {u"augmented-seventh", {{8, 3}, {16, 5}, {20, 7}}},
    {u"diminished-seventh", {{6, 3}, {12, 5}, {18, 7}}},
    {u"half-diminished", {{6, 3}, {12, 5}, {20, 7}}},
    {u"major-minor", {{6, 3}, {14, 5}, {22, 7}}},
    {u"major-sixth", {{8, 3}, {14, 5}, {18, 6}}},
    {u"minor-sixth", {{6, 3}, {14, 5}, {18, 6}}},
    {u"dominant-ninth", {{4, 9}, {8, 3}, {14, 5}, {20, 7}}},
    {u"major-ninth", {{4, 9}, {8, 3}, {14, 5}, {22, 7}}},
    {u"minor-ninth", {{4, 9}, {6, 3}, {14, 5}, {20, 7}}},
    {u"dominant-11th", {{4, 9}, {8, 3}, {10, 11}, {14, 5}, {20, 7}}},
    {u"major-11th", {{4, 9}, {8, 3}, {10, 11}, {14, 5}, {22, 7}}},
    {u"minor-11th", {{4, 9}, {6, 3}, {10, 11}, {14, 5}, {20, 7}}},
    {u"dominant-13th", {{4, 9}, {8, 3}, {10, 11}, {14, 5}, {18, 13}, {20, 7}}},
    {u"major-13th", {{4, 9}, {8, 3}, {10, 11}, {14, 5}, {18, 13}, {22, 7}}},
    {u"minor-13th", {{4, 9}, {6, 3}, {10, 11}, {14, 5}, {18, 13}, {20, 7}}},
    {u"suspended-second", {{4, 2}, {14, 5}}},
    {u"suspended-fourth", {{10, 4}, {14, 5}}},
    {u"power", {{14, 5}}},
};

// Of the degrees from 1 on.
constexpr int kAddedIntervals[] = {0, 4, 8, 10, 14, 18, 20, 0, 4, 8, 10, 14, 18, 20};

std::vector<Tone> FindTones(const String& kind) {
    for (const auto& each : kKinds) {
        if (!kind.Equals(each.name)) continue;
        const auto end =
            std::ranges::find_if(each.tones, [](const Tone& tone) { return tone.degree == 0; });
        return {std::begin(each.tones), end};
    }
    return {};
}

struct Change {
    String type;
    int degree;
    int alteration; // in quarter tones
};

std::vector<Change> ReadChanges(const XMLNode& harmony) {
    constexpr int kMostSemitones = 12;
    std::vector<Change> changes;
    for (const auto& child : harmony.GetChildren())
        if (child->Is(u"degree"))
            changes.push_back({child->GetTextOf(u"degree-type"),
                               child->GetIntOf(u"degree-value", -1),
                               2 * std::clamp(child->GetIntOf(u"degree-alter", -1), -kMostSemitones,
                                              kMostSemitones)});
    return changes;
}

int FindQuality(const std::vector<Tone>& tones, const std::vector<Change>& changes) {
    std::vector<int> intervals{0};
    for (const Tone& tone : tones)
        intervals.push_back(tone.interval);
    for (const Change& change : changes) {
        const bool isAdded = change.type != u"alter" && change.type != u"subtract";
        if (isAdded && change.degree >= 1 &&
            change.degree <= static_cast<int>(std::size(kAddedIntervals)))
            intervals.push_back(kAddedIntervals[change.degree - 1] + change.alteration);
    }
    for (int& interval : intervals) // within the octave
        interval = Modulo(interval, 24);
    std::ranges::sort(intervals);
    return ChordTypeTable::FindByIntervals(intervals);
}

} // namespace

int ReadChordQuality(const XMLNode& harmony) {
    const XMLNode* const kind = harmony.Find(u"kind");
    if (!kind) return 0;
    std::vector<Tone> tones = FindTones(kind->GetText());
    std::vector<Change> changes = ReadChanges(harmony);
    for (const Change& change : changes) {
        const auto tone = std::ranges::find(tones, change.degree, &Tone::degree);
        if (change.type == u"alter" && tone != tones.end()) tone->interval += change.alteration;
    }
    for (const Change& change : changes) {
        const auto tone = std::ranges::find(tones, change.degree, &Tone::degree);
        if (change.type == u"subtract" && tone != tones.end()) tones.erase(tone);
    }
    // A chord of the thirteenth is named without its eleventh. Others that have no name take that
    // of their lower notes, and don't become a plain triad.
    int quality = FindQuality(tones, changes);
    for (const int degree : {11, 13, 9}) {
        if (quality != 0) break;
        std::erase_if(tones, [&](const Tone& tone) { return tone.degree == degree; });
        quality = FindQuality(tones, changes);
    }
    for (; quality == 0 && !changes.empty(); quality = FindQuality(tones, changes))
        changes.pop_back();
    return quality;
}
