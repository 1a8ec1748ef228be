/*
 * Tells which text needs shaping and in which order the runs of a line stand from left to right.
 * OrderLine takes embedding levels from FriBidi, cuts the text where the level changes or the
 * caller sets a border, and turns the runs round by level. TypesOf repeats a character for both
 * halves of its pair, so that types, brackets and levels share the indexes of the text.
 */
#include "platform/text_direction.h"

#include "platform/fonts/code_point.h"

#include <fribidi.h>

#include <algorithm>

namespace {

struct UnitRange {
    char16_t first;
    char16_t last;
};
// In rising order. Scripts beyond the basic plane are told by the first half of their pairs.
constexpr UnitRange kShapedUnits[] = {
    {0x0300, 0x036F}, // marks
    {0x0590, 0x109F}, // Hebrew, Arabic, and the scripts of India and its neighbours
    {0x1100, 0x11FF}, // parts of Korean syllables
    {0x1700, 0x18AF}, {0x1900, 0x1CFF}, {0x1DC0, 0x1DFF}, {0x200B, 0x200F}, {0x202A, 0x202E},
    {0x2060, 0x2069}, {0x20D0, 0x20FF}, {0x302A, 0x302F}, {0x3099, 0x309A}, {0xA800, 0xABFF},
    {0xD7B0, 0xD7FF}, {0xD802, 0xD807}, {0xD83A, 0xD83B}, {0xFB1D, 0xFDFF}, {0xFE00, 0xFE0F},
    {0xFE20, 0xFE2F}, {0xFE70, 0xFEFE},
};

bool IsShaped(char16_t unit) {
    // Finds the first range that does not end before the unit, which needs the table sorted and
    // without overlaps. 0x0400 gets the range up to 0x109F but lies below its start, 0x0590, so it
    // is not shaped.
    const auto* const range = std::ranges::lower_bound(kShapedUnits, unit, {}, &UnitRange::last);
    return range != std::end(kShapedUnits) && unit >= range->first;
}

// One for each unit: both halves of a pair stand for the whole character.
std::vector<FriBidiCharType> TypesOf(std::u16string_view text, std::vector<FriBidiChar>& units) {
    const int length = static_cast<int>(text.size());
    units.reserve(text.size());
    // The size of `units` is also the place reached in the text, so it has to come in empty.
    while (static_cast<int>(units.size()) < length) {
        const auto at = static_cast<int>(units.size());
        const platform::CodePoint point = platform::ReadCodePoint(text.data() + at, length - at);
        units.insert(units.end(), static_cast<size_t>(point.length), point.character);
    }
    std::vector<FriBidiCharType> types(text.size());
    fribidi_get_bidi_types(units.data(), length, types.data());
    return types;
}

// Even levels run to the right, odd ones to the left.
std::vector<FriBidiLevel> LevelsOf(std::u16string_view text, bool isRightToLeft) {
    std::vector<FriBidiChar> units;
    const std::vector<FriBidiCharType> types = TypesOf(text, units);
    std::vector<FriBidiBracketType> brackets(text.size());
    const int length = static_cast<int>(text.size());
    fribidi_get_bracket_types(units.data(), length, types.data(), brackets.data());
    // The caller's choice, not found from the text. It is not const because FriBidi writes the
    // settled direction back.
    FriBidiParType paragraph = isRightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
    std::vector<FriBidiLevel> levels(text.size());
    if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &paragraph,
                                            levels.data()) == 0)
        std::ranges::fill(levels, FriBidiLevel{0}); // out of memory
    return levels;
}

struct LevelRun {
    DirectionRun run;
    FriBidiLevel level;
};

// Levels 0, 0, 1, 1, 1 with a border at 3 give runs of 2, 1 and 2 units, starting at 0, 2 and 3.
std::vector<LevelRun> CutIntoRuns(const std::vector<FriBidiLevel>& levels,
                                  std::span<const int> borders) {
    std::vector<LevelRun> runs;
    for (int i = 0; i < static_cast<int>(levels.size()); ++i) {
        const FriBidiLevel level = levels[static_cast<size_t>(i)];
        // Drops borders already passed, which needs them in rising order.
        while (!borders.empty() && borders.front() < i)
            borders = borders.subspan(1);
        const bool isBorder = !borders.empty() && borders.front() == i;
        if (runs.empty() || isBorder || runs.back().level != level)
            runs.push_back({{i, 0, level % 2 != 0}, level});
        ++runs.back().run.length;
    }
    return runs;
}

} // namespace

bool NeedsShaping(std::u16string_view text) {
    // Units below the table's start, such as plain Latin, are settled without a search.
    return std::ranges::any_of(
        text, [](char16_t unit) { return unit >= kShapedUnits[0].first && IsShaped(unit); });
}

bool StartsRightToLeft(std::u16string_view text) {
    std::vector<FriBidiChar> units;
    const std::vector<FriBidiCharType> types = TypesOf(text, units);
    // The first letter with a direction decides. Text without one, such as digits alone, counts as
    // left to right.
    return FRIBIDI_IS_RTL(fribidi_get_par_direction(types.data(), static_cast<int>(text.size())));
}

bool IsMark(char16_t unit) {
    return unit >= kShapedUnits[0].first && fribidi_get_bidi_type(unit) == FRIBIDI_TYPE_NSM;
}

// In a script that runs to the left, the next letter stands on the left, so the last letter must
// join on that side and the first one on its right. Arabic beh joins a following alef, but alef
// does not join a following beh. Marks are passed over, and a side without letters joins nothing.
bool AreJoined(std::u16string_view before, std::u16string_view after) {
    const auto last = std::find_if_not(before.rbegin(), before.rend(), IsMark);
    const auto first = std::ranges::find_if_not(after, IsMark);
    if (last == before.rend() || first == after.end()) return false;
    return fribidi_get_joining_type(*last) & FRIBIDI_MASK_JOINS_LEFT &&
           fribidi_get_joining_type(*first) & FRIBIDI_MASK_JOINS_RIGHT;
}

std::vector<DirectionRun> OrderLine(std::u16string_view text, bool isRightToLeft,
                                    std::span<const int> borders) {
    // Runs A to E at levels 0, 1, 2, 1, 0 come out as A D C B E: level 2 turns C alone, then level
    // 1 turns B, C and D.
    std::vector<LevelRun> runs = CutIntoRuns(LevelsOf(text, isRightToLeft), borders);
    FriBidiLevel highest = 0;
    for (const LevelRun& run : runs)
        highest = std::max(highest, run.level);
    // What lies deeper is turned round more often.
    for (int level = highest; level > 0; --level) {
        const auto isDeep = [level](const LevelRun& run) { return run.level >= level; };
        for (auto from = std::ranges::find_if(runs, isDeep); from != runs.end();) {
            const auto to = std::find_if_not(from, runs.end(), isDeep);
            // Whole runs change places. The units within a run keep their order, and isRightToLeft
            // tells which way they read.
            std::reverse(from, to);
            from = std::find_if(to, runs.end(), isDeep);
        }
    }
    std::vector<DirectionRun> ordered;
    for (const LevelRun& run : runs)
        ordered.push_back(run.run);
    return ordered;
}
