/*
 * Finds the suffix of a chord symbol from the notes of a harmony. The kind gives a list of tones,
 * the degrees of the harmony change that list, and the intervals that result are looked up in
 * ChordTypeTable. If they have no name there, a chord with a thirteenth is tried again without its
 * eleventh. After that the file's own text is used, or a suffix for as many changes as possible,
 * with the shown rest in brackets.
 */
#include "exchange/musicxml/chord_kinds.h"

#include "core/maths.h"
#include "document/import/score_texts.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "score/chords/chord_type_table.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <span>
#include <vector>

namespace {

// Above the root, in quarter tones, and which degree of the scale it is.
struct Tone {
    int interval = 0;
    // 0 marks an unused place in kKinds, and also a tone that Apply has added, so that later
    // changes of a real degree don't find it.
    int degree = 0;
};

constexpr int kMostTones = 6;

// The root is left out, as FindSuffix adds it. Intervals are kept within one octave of 24 quarter
// tones, so a ninth is 4 and not 28.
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
        // Shorter rows end at their first degree 0. The chords of the thirteenth fill all six
        // places and end with the array.
        const auto end =
            std::ranges::find_if(each.tones, [](const Tone& tone) { return tone.degree == 0; });
        return {std::begin(each.tones), end};
    }
    // An unknown kind has no tones, which is how ReadChordSuffix and DescribeChord tell it.
    return {};
}

struct Change {
    String type;
    int degree;
    int alteration; // in quarter tones
    bool isShown;
};

std::vector<Change> ReadChanges(const XMLNode& harmony) {
    constexpr int kMostSemitones = 12;
    std::vector<Change> changes;
    // A degree without a value gets -1, which matches no tone and adds none. The alteration is
    // limited before it is doubled, so a huge number can't overflow. A degree counts as shown
    // unless the file says "no".
    for (const auto& child : harmony.GetChildren())
        if (child->Is(u"degree"))
            changes.push_back({child->GetTextOf(u"degree-type"),
                               child->GetIntOf(u"degree-value", -1),
                               2 * std::clamp(child->GetIntOf(u"degree-alter", -1), -kMostSemitones,
                                              kMostSemitones),
                               child->GetAttribute(u"print-object") != u"no"});
    return changes;
}

// "b9", "add4", "no3"
String GetText(const Change& change) {
    const String degree(change.degree);
    if (change.type == u"subtract") return u"no" + degree;
    if (change.alteration == 0) return u"add" + degree;
    // Only the direction is told, not how far the note is moved.
    return (change.alteration < 0 ? u"b"_s : u"#"_s) + degree;
}

// A note that is altered for the second time, or isn't there, comes to the others.
void Apply(const Change& change, const std::vector<Tone>& plain, std::vector<Tone>& tones) {
    const auto tone = std::ranges::find(tones, change.degree, &Tone::degree);
    if (change.type == u"subtract") {
        // Taking away a tone that isn't there changes nothing.
        if (tone != tones.end()) tones.erase(tone);
        return;
    }
    const auto before = std::ranges::find(plain, change.degree, &Tone::degree);
    // A tone that still has its plain interval is moved; one that was moved before stays, and a
    // new one is added. In a dominant ninth, 9 altered by -1 moves 4 to 2, and 9 altered by +1
    // then adds 4 + 2 = 6, so both ninths are there.
    const bool isAltered = change.type == u"alter" && tone != tones.end() &&
                           before != plain.end() && tone->interval == before->interval;
    if (isAltered)
        tone->interval += change.alteration;
    else if (change.degree >= 1 && change.degree <= static_cast<int>(std::size(kAddedIntervals)))
        tones.push_back({kAddedIntervals[change.degree - 1] + change.alteration});
}

// The name of exactly these notes.
std::optional<String> FindSuffix(const std::vector<Tone>& plain, std::span<const Change> changes) {
    constexpr int kMajor[] = {0, 8, 14};
    std::vector<Tone> tones = plain;
    for (const Change& change : changes)
        Apply(change, plain, tones);
    std::vector<int> intervals{0};
    for (const Tone& tone : tones)
        intervals.push_back(Modulo(tone.interval, 24)); // within the octave
    // The comparison with kMajor below goes by order, and changes append their tones at the end.
    std::ranges::sort(intervals);
    const int quality = ChordTypeTable::FindByIntervals(intervals);
    // Quality 0 is accepted just for the plain major triad; with other notes it counts as no name
    // found.
    if (quality == 0 && !std::ranges::equal(intervals, kMajor)) return {};
    return ChordTypeTable::Get().GetSuffix(quality);
}

// What the file calls it; else by its kind, with as many of the changes as have a plain name.
String DescribeChord(const XMLNode& kind, const std::vector<Tone>& tones,
                     std::span<const Change> changes) {
    String text = EscapeFileText(kind.GetAttribute(u"text"))
                      .Replace(u'\u266D', u'b')
                      .Replace(u'\u266F', u'#');
    if (text.IsEmpty() && !tones.empty()) {
        size_t named = 0;
        // Tries no change, then the first, then the first two and so on; a later hit replaces an
        // earlier one. If 0 and 2 changes have names, the name for 2 is kept and only the third
        // change is spelled out. Names with a bracket are passed over, since the degrees may bring
        // brackets of their own.
        for (size_t i = 0; i <= changes.size(); ++i)
            if (const auto suffix = FindSuffix(tones, changes.first(i));
                suffix && !suffix->Contains(u"(")) {
                text = *suffix;
                named = i;
            }
        changes = changes.subspan(named);
    }
    String degrees;
    // Hidden changes have had their part in finding the name, but aren't spelled out.
    for (const Change& change : changes)
        if (change.isShown) degrees += GetText(change);
    return degrees.IsEmpty() ? text : text + u"(" + degrees + u")";
}

} // namespace

String ReadChordSuffix(const XMLNode& harmony) {
    const XMLNode* const kind = harmony.Find(u"kind");
    if (!kind) return {};
    std::vector<Tone> tones = FindTones(kind->GetText().Trimmed());
    const std::vector<Change> changes = ReadChanges(harmony);
    // With neither tones nor changes only the root would be left to look up, so the file's own
    // text gets its chance instead.
    if (!tones.empty() || !changes.empty())
        if (const auto suffix = FindSuffix(tones, changes)) return *suffix;
    // A chord of the thirteenth is named without its eleventh.
    if (std::ranges::find(tones, 13, &Tone::degree) != tones.end()) {
        // A dominant thirteenth goes from 0 4 8 10 14 18 20 to 0 4 8 14 18 20. The shorter list is
        // also what DescribeChord gets. A change to the eleventh now adds a tone, as there is none
        // left to move.
        std::erase_if(tones, [](const Tone& tone) { return tone.degree == 11; });
        if (const auto suffix = FindSuffix(tones, changes)) return *suffix;
    }
    return DescribeChord(*kind, tones, changes);
}
