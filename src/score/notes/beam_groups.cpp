/*
 * Turns a time signature into groups of notes at three levels, and the groups into events: a beam
 * setting at a position in the bar. SetGroups fills the level of the lower number, derives the
 * finer ones with Convert and ends in RebuildEvents; SetLevel changes one level alone.
 * BeamSettingFor takes a note's event, corrects it for tuplets and last checks that there is
 * something to join. EventFor and IsHalfNoteGroup look at the events, not at the groups, so a
 * change of groups must rebuild them.
 */
#include "score/notes/beam_groups.h"

#include "core/text/text.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/notes/duration.h"
#include "score/notes/joined_beams.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"

#include <algorithm>
#include <bit>
#include <numeric>

namespace {

constexpr int kLevelValue[BeamGroups::kLevels] = {8, 16, 32};

// Empty when the size does not divide the total: 2 into 8 gives 2,2,2,2, but 3 into 8 gives none.
BeamGroups::Groups Repeated(int size, int total) {
    if (size <= 0 || total % size != 0) return {};
    return BeamGroups::Groups(total / size, size);
}

// 5 is 3+2, 7 is 3+2+2, 11 is 3+3+3+2.
BeamGroups::Groups IrregularGroups(int beats, int beatSize) {
    // A remainder of 1 asks for two pairs below, which one beat cannot fill: the count of threes
    // would be negative.
    if (beats == 1) return {beatSize};
    const int twos = beats % 3 == 1 ? 2 : 1;
    BeamGroups::Groups groups((beats - 2 * twos) / 3, 3 * beatSize);
    groups.insert(groups.end(), twos, 2 * beatSize);
    return groups;
}

} // namespace

int UnitDuration(int denominator) {
    // Only powers of two up to 128 are note values; 3, 0 or 256 answer 1.
    const bool isNoteValue = denominator > 0 && denominator <= 128 &&
                             std::has_single_bit(static_cast<unsigned>(denominator));
    return isNoteValue ? kWholeNote / denominator : 1;
}

BeamGroups::BeamGroups(int top, int bottom) : top_(top), bottom_(bottom) {
    SetGroups(DefaultGroups());
}

BeamGroups::BeamGroups(int top, int bottom, Groups groups) : top_(top), bottom_(bottom) {
    SetGroups(std::move(groups));
}

// "2+3" over 4 becomes 4,6, since the groups count quavers there, two to the beat. Over 16 the
// division gives 0 and is raised to 1, as the groups count semiquavers themselves. A single
// number, or a lower number above 32, gets the default groups.
BeamGroups BeamGroups::OfNumerator(const String& numerator, int bottom) {
    Groups groups = FromText(numerator.Replace(u'+', u','));
    const int top = std::max(std::accumulate(groups.begin(), groups.end(), 0), 1);
    if (groups.size() < 2 || bottom > kLevelValue[DemiSemiQuavers]) return BeamGroups(top, bottom);
    const int notesInUnit = std::max(kLevelValue[Quavers] / std::max(bottom, 1), 1);
    for (int& group : groups)
        group *= notesInUnit;
    return {top, bottom, std::move(groups)};
}

BeamGroups::Level BeamGroups::OwnLevel() const {
    if (bottom_ <= kLevelValue[Quavers]) return Quavers;
    return bottom_ == kLevelValue[SemiQuavers] ? SemiQuavers : DemiSemiQuavers;
}

BeamGroups::Groups BeamGroups::DefaultGroups() const {
    if (bottom_ > kLevelValue[DemiSemiQuavers]) return {};
    // In notes of the own level: 4/4 has 4*8/4 = 8 quavers. That makes 4,4; 6/8 makes 3,3, 3/2
    // makes 4,4,4, and 5/4 makes 6,4 by way of IrregularGroups.
    const int total = top_ * kLevelValue[OwnLevel()] / std::max(bottom_, 1);
    if (top_ % 2 != 0 && top_ % 3 != 0) {
        const int beatSize = bottom_ <= 4 ? 8 / std::max(bottom_, 1) : 1;
        return IrregularGroups(top_, beatSize);
    }
    if (bottom_ > 4) return Repeated(top_ % 3 == 0 ? 3 : 2, total);
    if (bottom_ < 4) return Repeated(4, total);
    // Quarters: 6/4 beams by dotted halves, 4/4 by halves, 2/4 and 3/4 by quarters.
    if (total % 6 == 0 && total >= 7) return Repeated(6, total);
    // 3/4 has 6 quavers and 2/4 has 4, too few for the wider groups, so they get 2,2,2 and 2,2.
    return Repeated(total % 4 == 0 && total > 4 ? 4 : 2, total);
}

BeamGroups::Groups BeamGroups::GetGroups() const {
    // The own level stops at 32, so over 64 the whole bar counts as one group of its own units.
    if (bottom_ == 64) return {top_};
    return bottom_ > 64 ? Groups() : groups_[OwnLevel()];
}

int BeamGroups::GroupSizeAt(int i) const {
    const Groups groups = GetGroups();
    return groups.empty() ? 0 : groups[i % groups.size()];
}

std::vector<int> BeamGroups::GetGroupLengths() const {
    const int unit = UnitDuration(bottom_ == 64 ? 64 : kLevelValue[OwnLevel()]);
    std::vector<int> lengths = GetGroups();
    for (int& length : lengths)
        length *= unit;
    return lengths;
}

// The groups of a finer level, from those of a coarser one or of the same. The two levels are told
// by the value of their notes.
BeamGroups::Groups BeamGroups::Convert(const Groups& groups, bool subGroups, int from,
                                       int to) const {
    const int base = bottom_ <= 4 ? 8 : bottom_;
    // True for 4/4 and 2/2, false for 3/4, 5/4 and 6/8.
    const bool simple = top_ <= 4 && bottom_ <= 4 && !(bottom_ == 4 && top_ < 4);
    const int factor = to / from;
    Groups result;
    int size = 1;
    for (int group : groups) {
        const int evenSize = group % 2 == 0 ? 4 : 2;
        if (factor == 1) {
            size = group;
            // Demisemiquavers of a bar counted in quavers: even groups are cut in fours, or in
            // twos where four does not divide them. 12 gives 4,4,4 and 6 gives 2,2,2; odd groups
            // stay whole.
            if (from == 4 * base && group % 2 == 0) size = evenSize == 4 && group % 4 == 0 ? 4 : 2;
        } else if (!subGroups) {
            size = from == 4 * base ? group : 2 * group;
            // The 3 quavers of 6/8 become one group of 6 semiquavers, but the 4 of 4/4 become 4,4,
            // so that semiquavers beam by the quarter.
            if (from == base && simple && group == 4) size = 4;
        } else if (from != base || !simple) {
            // The 6 semiquavers of half a 6/8 bar become 12 demisemiquavers in 4,4,4. Odd
            // subgroups take twos, as 4 does not divide their doubled length.
            size = evenSize;
        }
        const Groups parts = Repeated(size, group * factor);
        result.insert(result.end(), parts.begin(), parts.end());
    }
    return result;
}

// Derives the finer levels anew, so what SetLevel gave them is lost: call this first. The order of
// the steps counts, as each reads lists filled just before. In 4/4, quavers 4,4 make semiquavers
// 4,4,4,4 and demisemiquavers 8,8,8,8 with subgroups of 4.
void BeamGroups::SetGroups(Groups groups) {
    constexpr int semi = kLevelValue[SemiQuavers];
    constexpr int demi = kLevelValue[DemiSemiQuavers];
    const Level level = OwnLevel();
    if (bottom_ <= demi) groups_[level] = std::move(groups);
    if (level == Quavers) {
        groups_[SemiQuavers] = Convert(groups_[Quavers], false, kLevelValue[Quavers], semi);
        subGroups_[SemiQuavers] = Convert(groups_[SemiQuavers], false, semi, semi);
        groups_[DemiSemiQuavers] = Convert(groups_[SemiQuavers], false, semi, demi);
        subGroups_[DemiSemiQuavers] = Convert(subGroups_[SemiQuavers], true, semi, demi);
    } else if (level == SemiQuavers) {
        subGroups_[SemiQuavers] = Convert(groups_[SemiQuavers], false, semi, semi);
        groups_[DemiSemiQuavers] = Convert(groups_[SemiQuavers], false, semi, demi);
        subGroups_[DemiSemiQuavers] = Convert(groups_[DemiSemiQuavers], false, demi, demi);
    } else if (bottom_ == demi) {
        subGroups_[DemiSemiQuavers] = Convert(groups_[DemiSemiQuavers], false, demi, demi);
    }
    RebuildEvents();
}

BeamGroups::Groups BeamGroups::DeriveGroups(Level level) const {
    // There is no level above quavers, so the level must be a finer one.
    const auto above = static_cast<Level>(level - 1);
    return Convert(groups_[above], false, kLevelValue[above], kLevelValue[level]);
}

BeamGroups::Groups BeamGroups::DeriveSubGroups(Level level) const {
    return Convert(groups_[level], false, kLevelValue[level], kLevelValue[level]);
}

// Neither list is checked here; GroupsFillBar and SubGroupsFitGroups tell beforehand whether they
// fit. The other levels stay as they are.
void BeamGroups::SetLevel(Level level, Groups groups, Groups subGroups) {
    groups_[level] = std::move(groups);
    subGroups_[level] = std::move(subGroups);
    RebuildEvents();
}

bool BeamGroups::GroupsFillBar(const Groups& groups, Level level) const {
    return std::accumulate(groups.begin(), groups.end(), 0) ==
           top_ * kLevelValue[level] / std::max(bottom_, 1);
}

bool BeamGroups::SubGroupsFitGroups(const Groups& groups, const Groups& subGroups) {
    if (groups.empty()) return subGroups.empty();
    auto next = subGroups.begin();
    // Every group must end where a subgroup ends: 4,4 takes 2,2,4 but not 2,4,2.
    for (int group : groups) {
        int sum = 0;
        while (sum < group && next != subGroups.end())
            sum += *next++;
        if (sum != group) return false;
    }
    return true;
}

String BeamGroups::ToText(const Groups& groups) {
    String text;
    for (int group : groups) {
        if (text.IsNotEmpty()) text += u',';
        text += String(group);
    }
    return text;
}

BeamGroups::Groups BeamGroups::FromText(const String& text) {
    constexpr int most = 4096; // notes: more than any bar holds
    Groups groups;
    int total = 0;
    // Each number is capped and reading stops once the total reaches the cap, so the sum stays
    // below 8192 however long the text is.
    for (int from = 0; from < text.Length() && total < most;) {
        int comma = text.FindFirst(u',', from);
        if (comma < 0) comma = text.Length();
        const int group = std::min(text.Mid(from, comma - from).ToInt(), most);
        if (group > 0) groups.push_back(group);
        total += std::max(group, 0);
        from = comma + 1;
    }
    return groups;
}

// 5/4 has groups of 6,4 quavers; halved they are 3,2, so beat 0 has three units and the mask is 1.
// 7/8 with 3,2,2 gives the same without dividing. Larger groups are split: 4 into two twos, 5 into
// a three and a two.
uint16_t BeamGroups::GetBeatGroupsMask() const {
    constexpr int bits = 15;
    const Groups groups = GetGroups();
    const int unit = bottom_ > 3 ? 2 : 4;
    const bool divide = bottom_ <= 4 && std::all_of(groups.begin(), groups.end(),
                                                    [&](int group) { return group % unit == 0; });
    uint16_t mask = 0;
    int beat = 0;
    int rest = 0; // of one unit, counts with the next group
    for (int group : groups) {
        rest += group;
        if (divide) rest /= unit;
        for (; rest > 1; ++beat) {
            const bool three = rest % 2 != 0;
            if (three && beat < bits) mask |= 1 << beat;
            rest -= three ? 3 : 2;
        }
    }
    return mask;
}

void BeamGroups::SetFromBeatGroupsMask(uint16_t mask) {
    if (bottom_ <= 4) return;
    Groups groups;
    int sum = 0;
    // Clear bits are twos, added until the bar is full: mask 1 over 7/8 gives 3,2,2.
    for (; mask != 0 || sum < top_; mask >>= 1) {
        groups.push_back(mask & 1 ? 3 : 2);
        sum += groups.back();
    }
    SetGroups(std::move(groups));
}

// Positions are lengths from the start of the bar, in rising order, which IsHalfNoteGroup relies
// on. Counted in demisemiquavers, 4/4 gets Start at 0, Subgroup at 4 and Start at 8 on the finest
// level.
void BeamGroups::RebuildEvents() {
    const int barLength = BarLength();
    for (int level = 0; level < kLevels; ++level) {
        std::vector<Event>& events = events_[level];
        const Groups& subGroups = subGroups_[level];
        const int unit = UnitDuration(kLevelValue[level]);
        events.clear();
        size_t nextSub = 0;
        int start = 0;
        for (int group : groups_[level]) {
            if (start >= barLength) break;
            const int end = start + group * unit;
            events.push_back({group == 1 ? BeamSetting::None : BeamSetting::Start, start});
            // The index runs on from group to group, so the subgroups must fit the groups or later
            // ones shift.
            for (int sub = start; sub < end && nextSub < subGroups.size();
                 sub += subGroups[nextSub++] * unit)
                if (sub > start) events.push_back({BeamSetting::Subgroup, sub});
            start = end;
        }
    }
}

bool BeamGroups::IsHalfNoteGroup(int position) const {
    const auto& events = events_[Quavers];
    int start = 0;
    int end = BarLength();
    // The group runs from the last event at or before the position to the next one, or to the end
    // of the bar.
    for (const Event& event : events) {
        if (event.position <= position) {
            start = event.position;
        } else {
            end = event.position;
            break;
        }
    }
    return end - start == 2 * kQuarterNote;
}

BeamSetting BeamGroups::EventFor(int durationCode, int position) const {
    const std::vector<Event>* events = nullptr;
    if (durationCode < NoteValue::kQuarter) {
        // One code below the quarter reads the quaver level, two below the semiquaver level, and
        // all shorter notes the finest.
        const int level = std::min<int>(NoteValue::kQuarter - 1 - durationCode, DemiSemiQuavers);
        events = &events_[level];
        constexpr int shortestWithGroups = 5;
        if (events->empty() && durationCode < shortestWithGroups)
            return position == 0 ? BeamSetting::Start : BeamSetting::Continue;
    }
    // Quarters and longer notes, and levels without events, use the coarsest level that has some.
    for (int level = 0; level < kLevels && (!events || events->empty()); ++level)
        events = &events_[level];
    if (events->empty()) return BeamSetting::None;

    // In a bar that is longer than its time signature says, the groups begin anew.
    if (BarLength() > 0) position %= BarLength();
    const auto event = std::find_if(events->begin(), events->end(), [&](const Event& candidate) {
        return candidate.position == position;
    });
    return event == events->end() ? BeamSetting::Continue : event->setting;
}

// A note inside a tuplet that does not begin one continues the beam, even where a group starts. A
// tuplet's first note, and the first note after a tuplet, take the edge setting if they would have
// joined what is before; otherwise the first note in the tuplet starts a beam, even where the
// event was None.
BeamSetting BeamGroups::AdjustForTuplets(BeamSetting setting, const NoteRest& noteRest,
                                         const Bar& bar) const {
    const int16_t position = noteRest.Position();
    const BeamSetting atEdge = separateTuplets_ ? BeamSetting::Start : BeamSetting::Subgroup;
    const bool joins = JoinsBefore(setting);
    if (!bar.IsInsideTupletInVoices(position, noteRest.Voices())) {
        const NoteRest* before = bar.FindNoteRest(position, noteRest.Voices());
        return joins && before && bar.IsInsideTupletInVoices(before->Position(), before->Voices())
                   ? atEdge
                   : setting;
    }
    const TupletList tuplets = bar.BuildTupletList(position, noteRest.Voices());
    const bool begins = std::any_of(tuplets.begin(), tuplets.end(), [&](const TupletSpan& tuplet) {
        return tuplet.position == position;
    });
    if (!begins) return BeamSetting::Continue;
    return joins ? atEdge : BeamSetting::Start;
}

BeamSetting BeamGroups::AdjustForNeighbours(BeamSetting setting, const NoteRest& noteRest,
                                            const Bar& bar) const {
    const int16_t position = noteRest.Position();
    const bool joins = JoinsBefore(setting);
    if (!joins || position <= 0) return setting;
    if (bar.FindNoteRest(static_cast<int16_t>(position - 1), noteRest.Voices())) return setting;
    // Nothing before it to join: it starts the beam of those after it.
    const NoteRest* next =
        bar.FindNoteRestItem(static_cast<int16_t>(position + 1), noteRest.Voices());
    // Reads the beam that the next one has now, so the answer can differ once that one is set
    // anew.
    return next && JoinsBefore(next->Beam()) ? BeamSetting::Start : BeamSetting::None;
}

BeamSetting BeamGroups::BeamSettingFor(const NoteRest& noteRest, const Bar& bar, bool plain) const {
    if (noteRest.IsGraceNote()) return BeamSetting::Continue;
    BeamSetting setting = EventFor(noteRest.DurationCode(), noteRest.Position());
    // This may answer Continue or Subgroup where nothing stands before the note, so the check of
    // the neighbours has to come last.
    if (!plain) setting = AdjustForTuplets(setting, noteRest, bar);
    return AdjustForNeighbours(setting, noteRest, bar);
}

BeamSetting BeamGroups::BeamSettingAsQuarter(const NoteRest& noteRest, const Bar& bar) const {
    return AdjustForNeighbours(EventFor(NoteValue::kQuarter, noteRest.Position()), noteRest, bar);
}

void BeamGroups::ApplyBeamSetting(NoteRest& noteRest, const Bar& bar,
                                  const BarEditContext& context) const {
    noteRest.SetBeam(BeamSettingFor(noteRest, bar), context);
}

bool BeamGroups::operator==(const BeamGroups& other) const {
    return top_ == other.top_ && bottom_ == other.bottom_ &&
           std::equal(groups_, groups_ + kLevels, other.groups_) &&
           std::equal(subGroups_, subGroups_ + kLevels, other.subGroups_) &&
           allowRestBeamAtGroupStartEnd_ == other.allowRestBeamAtGroupStartEnd_ &&
           allowRestBeamOverGroupMiddle_ == other.allowRestBeamOverGroupMiddle_ &&
           separateTuplets_ == other.separateTuplets_;
}
