#include "transcription/voice_separator.h"

#include "transcription/drum_places.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numeric>
#include <optional>
#include <utility>

namespace {

class PitchedVoiceSeparator : public VoiceSeparator {
public:
    using VoiceSeparator::VoiceSeparator;

protected:
    void AssignStaves(std::vector<NoteGroup> groups) override;
    void CorrectStretch() override;
    void AssignVoices(SeparatorStave& stave) const override;
    void BalanceVoices(std::vector<Result>& results) const override;

private:
    // The two groups that lie furthest apart.
    struct Pair {
        size_t first = 0;
        size_t second = 0;
        float spread = 0;
    };
    static Pair FindWidestPair(const std::vector<NoteGroup>& groups);

    SeparatorStave& Upper() { return staves_[0]; }
    SeparatorStave& Lower() { return staves_[1]; }
    bool TakeOutlier(std::vector<NoteGroup>& groups, const Pair& pair);
    SeparatorStave& ChooseByClef(float pitch);
    SeparatorStave& ChooseByMean(const NoteGroup& group);
    SeparatorStave& ChooseByRanges(const NoteGroup& group);
    void MoveNotes(Result& from, Result& to, bool lower, bool isCarried) const;
};

class PercussionVoiceSeparator : public VoiceSeparator {
public:
    PercussionVoiceSeparator(std::vector<SeparatorStave> staves, const Voices& voices,
                             const DrumPlaces& drums)
        : VoiceSeparator(std::move(staves), voices), drums_(drums) {}

protected:
    void AssignStaves(std::vector<NoteGroup> groups) override {
        for (NoteGroup& group : groups)
            staves_[0].AddGroup(std::move(group));
    }

    // Hands above, feet below.
    void AssignVoices(SeparatorStave& stave) const override {
        const bool hasSeveral = voices_.useSeveral && stave.GetGroups().size() > 1;
        for (NoteGroup& group : stave.GetGroups()) {
            if (group.voice) continue;
            if (hasSeveral)
                group.voice = drums_.IsLow(group.range.lowest) ? 1 : 0;
            else
                group.voice = voices_.useSeveral ? 0 : voices_.otherwise;
        }
    }

    void BalanceVoices(std::vector<Result>& results) const override {
        const bool hasFirst =
            std::ranges::any_of(results, [](const Result& each) { return each.voice == 0; });
        if (hasFirst || !voices_.useSeveral) return;
        for (Result& result : results)
            result.voice = 0;
    }

private:
    const DrumPlaces& drums_;
};

// --- Staves -----------------------------------------------------------------------------------

PitchedVoiceSeparator::Pair
PitchedVoiceSeparator::FindWidestPair(const std::vector<NoteGroup>& groups) {
    Pair widest;
    for (size_t i = 0; i < groups.size(); ++i)
        for (size_t j = i; j < groups.size(); ++j) {
            const float spread = groups[i].range.GetSpread(groups[j].range);
            if (spread > widest.spread || widest.spread == 0) widest = {i, j, spread};
        }
    return widest;
}

SeparatorStave& PitchedVoiceSeparator::ChooseByClef(float pitch) {
    const int wanted = static_cast<int>(pitch);
    const int toUpper = std::abs(Upper().GetMiddlePitch() - wanted);
    return toUpper < std::abs(Lower().GetMiddlePitch() - wanted) ? Upper() : Lower();
}

SeparatorStave& PitchedVoiceSeparator::ChooseByMean(const NoteGroup& group) {
    const auto getDistance = [&](const SeparatorStave& stave) {
        return std::fabs(std::trunc(stave.GetMeanPitch()) - group.mean);
    };
    return getDistance(Lower()) < getDistance(Upper()) ? Lower() : Upper();
}

// A group goes to the hand whose range it touches. One that touches both goes to the hand that it
// leads further outwards.
SeparatorStave& PitchedVoiceSeparator::ChooseByRanges(const NoteGroup& group) {
    const PitchRange& upper = Upper().GetRange();
    const PitchRange& lower = Lower().GetRange();
    const PitchRange& own = group.range;
    const bool isBelowUpper = own.highest < upper.lowest;
    const bool isAboveLower = lower.highest < own.lowest;
    if (isBelowUpper && isAboveLower) return ChooseByMean(group);
    if (isAboveLower) return Upper();
    const bool doHandsCross = upper.lowest < lower.highest;
    if (isBelowUpper || doHandsCross) return Lower();
    const bool leadsDown = own.lowest <= lower.lowest;
    const bool leadsUp = own.highest >= upper.highest;
    if (leadsDown == leadsUp) return ChooseByMean(group);
    return leadsUp ? Upper() : Lower();
}

// Ties have put music on the staves already. A group that lies far from there goes to the other
// stave. True: the others go by the ranges of both.
bool PitchedVoiceSeparator::TakeOutlier(std::vector<NoteGroup>& groups, const Pair& pair) {
    const auto getReach = [&](const SeparatorStave& stave) {
        if (stave.IsEmpty()) return 0.0F;
        return std::max(groups[pair.first].range.GetSpread(stave.GetRange()),
                        groups[pair.second].range.GetSpread(stave.GetRange()));
    };
    if (Upper().IsEmpty() && Lower().IsEmpty()) return false;
    const float toUpper = getReach(Upper());
    const float toLower = getReach(Lower());
    const float reach = std::max(toUpper, toLower);
    if (!Upper().IsEmpty() && !Lower().IsEmpty()) {
        const float apart = Upper().GetRange().GetSpread(Lower().GetRange());
        if (apart > reach && apart > pair.spread) return true;
    }
    if (pair.spread >= reach) return false;

    const bool goesLow = toUpper > toLower;
    SeparatorStave& target = goesLow ? Lower() : Upper();
    const SeparatorStave& other = goesLow ? Upper() : Lower();
    const bool isFirst = groups[pair.first].range.GetSpread(other.GetRange()) >=
                         groups[pair.second].range.GetSpread(other.GetRange());
    const size_t outlier = isFirst ? pair.first : pair.second;
    const SeparatorStave& measure = target.IsEmpty() ? other : target;
    const int lowest = groups[outlier].range.lowest;
    const bool fits =
        goesLow ? lowest < measure.GetRange().lowest : lowest > measure.GetRange().lowest;
    if (!fits) return false;
    target.AddGroup(std::move(groups[outlier]));
    groups.erase(groups.begin() + static_cast<ptrdiff_t>(outlier));
    return true;
}

void PitchedVoiceSeparator::AssignStaves(std::vector<NoteGroup> groups) {
    if (groups.empty()) return;
    if (staves_.size() == 1) {
        for (NoteGroup& group : groups)
            staves_[0].AddGroup(std::move(group));
        return;
    }
    if (groups.size() == 1) {
        const bool byClef = Upper().IsEmpty() || Lower().IsEmpty();
        SeparatorStave& stave = byClef ? ChooseByClef(groups[0].mean) : ChooseByMean(groups[0]);
        return stave.AddGroup(std::move(groups[0]));
    }

    const Pair pair = FindWidestPair(groups);
    if (!TakeOutlier(groups, pair)) {
        constexpr float kOneHand = 20; // a minor seventh
        if (pair.spread < kOneHand) {
            const float sum = std::accumulate(
                groups.begin(), groups.end(), 0.0F,
                [](float total, const NoteGroup& group) { return total + group.mean; });
            SeparatorStave& stave = ChooseByClef(sum / static_cast<float>(groups.size()));
            for (NoteGroup& group : groups)
                stave.AddGroup(std::move(group));
            return;
        }
        const auto getKey = [&](size_t index) {
            return std::pair(groups[index].range.lowest, groups[index].range.highest);
        };
        const bool isFirstLow = getKey(pair.first) < getKey(pair.second);
        const size_t low = isFirstLow ? pair.first : pair.second;
        const size_t high = isFirstLow ? pair.second : pair.first;
        Lower().AddGroup(groups[low]);
        if (high != low) Upper().AddGroup(groups[high]);
        groups.erase(groups.begin() + static_cast<ptrdiff_t>(std::max(low, high)));
        if (high != low) groups.erase(groups.begin() + static_cast<ptrdiff_t>(std::min(low, high)));
    }
    for (NoteGroup& group : groups)
        ChooseByRanges(group).AddGroup(std::move(group));
}

void PitchedVoiceSeparator::CorrectStretch() {
    if (staves_.size() != 2) return;
    const int inUpper = Upper().GetStretch(start_, end_);
    const int inLower = Lower().GetStretch(start_, end_);
    if ((inUpper == 0) == (inLower == 0)) return;
    SeparatorStave& wide = inUpper ? Upper() : Lower();
    SeparatorStave& other = inUpper ? Lower() : Upper();
    if (wide.GetGroups().size() < 2) return;
    const size_t nearest = inUpper ? wide.FindLowestGroup() : wide.FindHighestGroup();
    if (wide.GetGroups()[nearest].isContinued) return;

    other.AddGroup(wide.GetGroups()[nearest]);
    if (other.GetStretch(start_, end_) > std::max(inUpper, inLower))
        other.RemoveGroup(other.GetGroups().size() - 1);
    else
        wide.RemoveGroup(nearest);
}

// --- Voices -----------------------------------------------------------------------------------

void PitchedVoiceSeparator::AssignVoices(SeparatorStave& stave) const {
    std::vector<NoteGroup>& groups = stave.GetGroups();
    if (voices_.useSeveral && groups.size() > 1) {
        std::vector<NoteGroup*> bySize;
        for (NoteGroup& group : groups)
            bySize.push_back(&group);
        std::ranges::stable_sort(bySize, std::greater(),
                                 [](const NoteGroup* group) { return group->notes.size(); });
        NoteGroup& first = *bySize[0];
        NoteGroup& second = *bySize[1];
        if (!first.voice && !second.voice) {
            first.voice = first.mean >= second.mean ? 0 : 1;
            second.voice = 1 - *first.voice;
        } else if (!first.voice) {
            first.voice = *second.voice ? 0 : 1;
        } else if (!second.voice) {
            second.voice = *first.voice ? 0 : 1;
        }

        const auto getMean = [&](int voice) {
            float sum = 0;
            int count = 0;
            for (const NoteGroup& group : groups) {
                if (group.voice != voice) continue;
                sum += group.mean;
                ++count;
            }
            return count ? sum / static_cast<float>(count) : 0;
        };
        const float upper = getMean(0);
        const float lower = getMean(1);
        for (NoteGroup& group : groups)
            if (!group.voice)
                group.voice = std::fabs(group.mean - lower) < std::fabs(group.mean - upper) ? 1 : 0;
    }
    for (NoteGroup& group : groups)
        if (!group.voice) group.voice = voices_.useSeveral ? 0 : voices_.otherwise;
}

// Two-note chords give one note away to the other voice of the stave where that is silent.
void PitchedVoiceSeparator::BalanceVoices(std::vector<Result>& results) const {
    for (const SeparatorStave& stave : staves_) {
        Result* first = nullptr;
        Result* other = nullptr;
        for (Result& result : results)
            if (result.stave == stave.GetNumber()) (result.voice == 0 ? first : other) = &result;
        if (!first || !other) continue;
        const bool isCarried = !stave.GetCarriedNotes().empty();
        MoveNotes(*first, *other, true, isCarried);
        MoveNotes(*other, *first, false, isCarried);
    }
}

void PitchedVoiceSeparator::MoveNotes(Result& from, Result& to, bool lower, bool isCarried) const {
    const ChordColumns chords(from.notes, start_, end_);
    const std::vector<ChordColumn>& columns = chords.GetColumns();
    const auto goesOn = [&](const ChordCell* cell) {
        return std::ranges::any_of(cell->notes,
                                   [&](const PlayedNote* note) { return note->SoundsAt(end_); });
    };
    for (size_t i = isCarried ? 1 : 0; i < columns.size(); ++i) {
        const ChordColumn& column = columns[i];
        if (i > 0 && std::ranges::any_of(columns[i - 1].cells, goesOn)) continue;
        for (const ChordCell* const cell : column.cells) {
            const int32_t end = column.position + cell->GetLength();
            const bool isAlone = i + 1 == columns.size() || end == columns[i + 1].position;
            const bool isFree = std::ranges::none_of(to.notes, [&](const PlayedNote* note) {
                const int32_t noteEnd = note->GetEnd(end_);
                return note->start < end && noteEnd > column.position;
            });
            if (cell->notes.size() == 2 && isAlone && isFree) {
                const bool isFirst =
                    (cell->notes[0]->GetPitch() < cell->notes[1]->GetPitch()) == lower;
                const PlayedNote* const moved = cell->notes[isFirst ? 0 : 1];
                std::erase(from.notes, moved);
                to.notes.insert(
                    std::ranges::upper_bound(to.notes, moved->start, {}, &PlayedNote::start),
                    moved);
            }
            if (goesOn(cell)) break;
        }
    }
}

} // namespace

std::unique_ptr<VoiceSeparator> VoiceSeparator::Create(std::vector<SeparatorStave> staves,
                                                       const Voices& voices,
                                                       const DrumPlaces* drums) {
    if (drums) return std::make_unique<PercussionVoiceSeparator>(std::move(staves), voices, *drums);
    return std::make_unique<PitchedVoiceSeparator>(std::move(staves), voices);
}

// A line that begins with what went on over the barline stays with it.
void VoiceSeparator::ContinueTies(std::vector<NoteGroup>& groups) {
    for (SeparatorStave& stave : staves_)
        for (const SeparatorStave::CarriedNote& carried : stave.GetCarriedNotes()) {
            const auto goesOn = std::ranges::find_if(groups, [&](const NoteGroup& group) {
                const int32_t start = group.notes[0]->start;
                return std::ranges::any_of(group.notes, [&](const PlayedNote* note) {
                    return note->start == start && note->GetPitch() == carried.pitch &&
                           note->isContinuation;
                });
            });
            if (goesOn == groups.end()) continue;
            goesOn->voice = carried.voice;
            goesOn->isContinued = true;
            stave.AddGroup(std::move(*goesOn));
            groups.erase(goesOn);
        }
}

std::vector<VoiceSeparator::Result> VoiceSeparator::MergeVoices() const {
    constexpr int kVoices = 4;
    std::vector<Result> results;
    for (const SeparatorStave& stave : staves_)
        for (int voice = 0; voice < kVoices; ++voice) {
            Result merged{stave.GetNumber(), voice, {}};
            for (const NoteGroup& group : stave.GetGroups())
                if (group.voice == voice)
                    merged.notes.insert(merged.notes.end(), group.notes.begin(), group.notes.end());
            std::ranges::stable_sort(merged.notes, {}, &PlayedNote::start);
            if (!merged.notes.empty()) results.push_back(std::move(merged));
        }
    return results;
}

std::vector<VoiceSeparator::Result> VoiceSeparator::Separate(std::vector<NoteRefs> lines,
                                                             int32_t start, int32_t end) {
    start_ = start;
    end_ = end;
    std::vector<NoteGroup> groups;
    for (NoteRefs& line : lines)
        if (!line.empty()) groups.emplace_back(std::move(line));
    ContinueTies(groups);
    AssignStaves(std::move(groups));
    CorrectStretch();
    for (SeparatorStave& stave : staves_)
        AssignVoices(stave);
    std::vector<Result> results = MergeVoices();
    BalanceVoices(results);
    std::erase_if(results, [](const Result& result) { return result.notes.empty(); });
    for (SeparatorStave& stave : staves_)
        stave.EndStretch(end);
    return results;
}
