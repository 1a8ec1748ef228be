#include "score/engraving/beam_line.h"

#include "core/maths.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

constexpr int kLeastSlant = 8;

// Of a space, so that both ends can meet the stave lines. The slants of the rules stay as they are.
int WholeQuarters(int rise) {
    return rise / kLeastSlant * kLeastSlant;
}

int SlantOfInterval(const MusicOptions& rules, int steps) {
    switch (steps) {
    case 0:
        return 0;
    case 1:
        return rules.GetBeamSlant2nd();
    case 2:
        return rules.GetBeamSlant3rd();
    case 3:
        return rules.GetBeamSlant4th();
    case 4:
        return rules.GetBeamSlant5th();
    case 5:
        return rules.GetBeamSlant6th();
    case 6:
        return rules.GetBeamSlant7th();
    default:
        return rules.GetBeamSlant8ve();
    }
}

// The beam follows its outer notes only where the inner ones do not stand in its way.
bool IsFlat(const std::vector<BeamStem>& stems) {
    const bool rises = stems.back().position > stems.front().position;
    for (size_t i = 1; i < stems.size(); ++i) {
        const int step = stems[i].position - stems[i - 1].position;
        if (rises ? step <= 0 : step >= 0) return true;
    }
    constexpr int tolerance = 10; // 5/16 spaces
    const BeamStem& first = stems.front();
    const BeamStem& last = stems.back();
    const int width = std::max(last.x - first.x, 1);
    const int rise = last.end - first.end;
    return std::any_of(stems.begin(), stems.end(), [&](const BeamStem& stem) {
        return stem.end > first.end + rise * (stem.x - first.x) / width + tolerance;
    });
}

int ChooseRise(const std::vector<BeamStem>& stems, const MusicOptions& rules) {
    if (stems.size() < 2 || IsFlat(stems)) return 0;
    constexpr int octave = 7;
    const int steps = stems.back().position - stems.front().position;
    // Without a slant for each interval, beams rise as their notes do.
    const bool isAsWide = std::abs(steps) > octave || !rules.GetNewBeamPositionRule();
    const float gradient =
        isAsWide ? rules.GetBeamMaxGradientFloat() : rules.GetBeamMaxGradientUpTo8veFloat();
    const int wanted =
        isAsWide ? std::abs(steps) * kHalfSpace : SlantOfInterval(rules, std::abs(steps));
    const int width = std::abs(stems.back().x - stems.front().x);
    const int most = static_cast<int>(static_cast<float>(width) / std::max(gradient, 1.0f));
    const int possible = std::min(wanted, most);
    if (possible == 0 || possible < rules.GetAngledBeamThreshold()) return 0;
    int rise = std::max(possible, kLeastSlant);
    if (possible < wanted) rise = WholeQuarters(rise);
    return steps < 0 ? -rise : rise;
}

// Inside the stave, the edge of a beam lies on a line, or the line runs through its middle: else a
// sliver of white is left between them.
bool LeavesWedge(int height, int beams, int distance) {
    constexpr int outermostLine = 64;
    for (int beam = 0; beam < beams; ++beam) {
        const int middle = height - beam * distance;
        if (std::abs(middle) > outermostLine + kHalfSpace) continue;
        const int aboveLine = Modulo(middle, kSpace);
        if (aboveLine > kLeastSlant && aboveLine < kSpace - kLeastSlant) return true;
    }
    return false;
}

} // namespace

BeamLineEnds PlaceBeam(const std::vector<BeamStem>& stems, const BeamLineWishes& wishes,
                       const EngravingStyles& styles) {
    if (stems.empty()) return {};
    const MusicOptions& rules = styles.Rules();
    int rise = wishes.isLevel ? 0 : ChooseRise(stems, rules);
    const int width = std::max(stems.back().x - stems.front().x, 1);

    // As near as the stem allows that is closest to the beam.
    int start = INT16_MIN;
    for (const BeamStem& stem : stems)
        start = std::max(start, stem.end - rise * (stem.x - stems.front().x) / width);
    // Stems of notes on ledger lines reach the middle line. A beam that is held there at both ends
    // still shows which way its notes go.
    const int outer = wishes.nearest + (rise == 0 ? 0 : kLeastSlant);
    const int end = std::max(start + rise, rise > 0 ? outer : wishes.nearest);
    start = std::max(start, rise < 0 ? outer : wishes.nearest);
    if (end - start != rise) rise = WholeQuarters(end - start);
    start = std::max(start, end - rise);
    if (!rules.GetAvoidWedges() || !rules.GetNewBeamPositionRule()) return {start, start + rise};

    // Beams move in quarters of a space, out rather than in.
    const int least = (start + kLeastSlant / 2 + 1024 * kLeastSlant) / kLeastSlant * kLeastSlant -
                      1024 * kLeastSlant;
    constexpr int shifts[] = {0, 8, -8, 16, 24};
    for (int shift : shifts) {
        const int at = least + shift;
        if (!LeavesWedge(at, wishes.beams, styles.BeamDistance()) &&
            !LeavesWedge(at + rise, wishes.beams, styles.BeamDistance()))
            return {at, at + rise};
    }
    return {least, least + rise};
}
