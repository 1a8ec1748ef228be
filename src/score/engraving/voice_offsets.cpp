/*
 * Works out how two chords at one position stand beside each other: how far each moves right,
 * whether each needs its own stem, and whether a head covers the other chord's dots. Heads become
 * sets of bits, one bit a step, with reversed heads in a set of their own, so that unisons and
 * seconds are found by masking and shifting. SeparateVoices expects the upper chord first, as
 * IsUpper decides it. Nothing is kept between calls.
 */
#include "score/engraving/voice_offsets.h"

#include "score/bars/bar.h"
#include "score/engraving/stem_length.h"
#include "score/housestyle/note_style.h"
#include "score/notes/joined_beams.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <bitset>
#include <cstdlib>

namespace {

constexpr int kQuarterGap = 8; // 1/32 spaces
constexpr int kCloseGap = 4;
constexpr int kSemibreveCode = 10;
constexpr int kSteps = 128;

using StepSet = std::bitset<kSteps>;

// Transposed, the lowest notes are written below the lowest octave.
size_t IndexOf(const ChordHead& head) {
    // Steps from -16 to 111 have a bit of their own, so step -3 is bit 13. Those beyond share the
    // first or last bit, which keeps set() and reset() within range.
    constexpr int below = 16;
    return static_cast<size_t>(std::clamp(head.step + below, 0, kSteps - 1));
}

StepSet StepsOf(const ChordLayout& chord, bool reversed) {
    StepSet steps;
    for (const ChordHead& head : chord.heads)
        if (head.isReversed == reversed) steps.set(IndexOf(head));
    return steps;
}

// Gives the steps just above and below those in the set: {5} becomes {4, 6}. Step 5 itself is left
// out, so unisons need a separate test.
StepSet Neighbours(const StepSet& steps) {
    return steps << 1 | steps >> 1;
}

// Null when the heads of the chord differ.
const Symbol* CommonHead(const ChordLayout& chord) {
    const Symbol* const first = chord.heads.front().symbol;
    const bool isCommon = std::all_of(chord.heads.begin(), chord.heads.end(),
                                      [&](const ChordHead& head) { return head.symbol == first; });
    return isCommon ? first : nullptr;
}

// Such as C and C sharp, which need a head each.
bool HaveTwoPitchesOnOneStep(const ChordLayout& one, const ChordLayout& other) {
    return std::ranges::any_of(one.heads, [&](const ChordHead& head) {
        return std::ranges::any_of(other.heads, [&](const ChordHead& beside) {
            return head.step == beside.step && head.pitch != beside.pitch;
        });
    });
}

bool IsAsLong(const NoteRest& one, const NoteRest& other) {
    return one.DurationCode() == other.DurationCode() && one.Dots() == other.Dots();
}

// Flags, strokes and tremolos at the stem.
bool HaveSameMarks(const NoteRest& one, const NoteRest& other) {
    // A double tremolo on either chord makes the answer no, even if both have the same one.
    return CountStemMarks(one) == CountStemMarks(other) && one.ZStem() == other.ZStem() &&
           one.SlashThroughStem() == other.SlashThroughStem() && one.DoubleTremolos() == 0 &&
           other.DoubleTremolos() == 0;
}

// Whether two voices move together under one beam, as far as it goes on from there.
bool AreBeamedAlike(const NoteRest* one, const NoteRest* other, bool onwards) {
    // Takes one step along the beam and gives null where it ends. The pair is put in order of time
    // first, because the later chord's setting tells whether it joins the one before. The chord
    // must have a bar; NeedTwoStems checks that.
    const auto goOn = [onwards](const NoteRest& chord) -> const NoteRest* {
        const Bar& bar = *chord.GetBar();
        const NoteRest* const next =
            onwards
                ? bar.FindNoteRestItem(static_cast<int16_t>(chord.Position() + 1), chord.Voices())
                : bar.FindNoteRest(chord.Position(), chord.Voices());
        if (!next) return nullptr;
        const NoteRest& later = onwards ? *next : chord;
        const NoteRest& earlier = onwards ? chord : *next;
        const bool isJoined = CountFlags(earlier) > 0 && CountFlags(later) > 0 &&
                              earlier.Beam() != BeamSetting::None && JoinsBefore(later.Beam());
        return isJoined ? next : nullptr;
    };
    // Both voices advance together. The beams are alike only if they end at the same time and each
    // pair on the way agrees in position, length and marks.
    while (true) {
        one = goOn(*one);
        other = goOn(*other);
        if (!one && !other) return true;
        if (!one || !other || one->Position() != other->Position() || !IsAsLong(*one, *other) ||
            one->IsRest() != other->IsRest() || !HaveSameMarks(*one, *other))
            return false;
    }
}

} // namespace

bool IsUpper(const ChordLayout& chord, const ChordLayout& other) {
    if (chord.IsStemUp() != other.IsStemUp()) return chord.IsStemUp();
    return chord.noteRest->Voices() < other.noteRest->Voices();
}

VoiceOffsets SeparateVoices(const ChordLayout& upper, const ChordLayout& lower) {
    const int upperWidth = upper.headWidth;
    const int lowerWidth = lower.headWidth;
    const bool upperDots = upper.noteRest->Dots() > 0;
    const bool lowerDots = lower.noteRest->Dots() > 0;
    // Counted in steps: 2 or more leaves room between the chords, 1 is a second, 0 a unison where
    // they meet, and below 0 they overlap.
    const int gap = upper.Lowest().step - lower.Highest().step;
    if (gap > 1) return {};
    if (gap == 1) {
        if (upperDots && !lowerDots && !upper.Lowest().isOnLine)
            return {.upper = lowerWidth + kCloseGap};
        // Such as C and C sharp over B.
        const bool isUnderBoth = (StepsOf(upper, true) & Neighbours(StepsOf(lower, false))).any();
        // Heads a second apart may overlap a little, so the gap is taken off. With upper heads 40
        // wide the lower chord moves 36, or 76 when it must pass a reversed head as well.
        return {.lower = (isUnderBoth ? 2 : 1) * upperWidth - kCloseGap};
    }

    VoiceOffsets offsets;
    // The voices cross: their stems must not meet.
    if (gap < -1) offsets.upper = 16 + std::max(lowerWidth - upperWidth, 0);

    const StepSet upperSteps = StepsOf(upper, false);
    const StepSet lowerSteps = StepsOf(lower, false);
    const bool areNeighbours = (upperSteps & Neighbours(lowerSteps)).any();
    if (areNeighbours) offsets = {.lower = upperWidth + kQuarterGap};

    const Symbol* const upperHead = CommonHead(upper);
    const bool sameHeads = upperHead && upperHead == CommonHead(lower) &&
                           upperWidth == lowerWidth && // small notes stand beside large ones
                           !HaveTwoPitchesOnOneStep(upper, lower);
    const bool sameDots = upper.noteRest->Dots() == lower.noteRest->Dots();
    StepSet common = upperSteps & lowerSteps;
    StepSet others = common; // apart from the unison where the voices meet
    if (gap == 0) {
        const bool areSingle = upper.heads.size() == 1 && lower.heads.size() == 1;
        if (areSingle && sameHeads && sameDots) return {}; // one head with two stems
        others.reset(IndexOf(upper.Lowest()));
    }
    if (others.any()) offsets.upper = lowerWidth + kCloseGap;
    if (common.any() && !sameHeads) {
        const bool hasStems = upper.noteRest->DurationCode() < kSemibreveCode ||
                              lower.noteRest->DurationCode() < kSemibreveCode;
        offsets = {.lower = hasStems ? upperWidth + kQuarterGap : upperWidth};
    }

    const StepSet upperReversed = StepsOf(upper, true);
    const StepSet lowerReversed = StepsOf(lower, true);
    // A unison counts as touching only if heads or dots differ. Chords that do not touch keep what
    // was found so far: nothing, or the offset for crossing stems.
    const bool touch = areNeighbours || others.any() || (common.any() && !(sameHeads && sameDots));
    if (!touch) return offsets;
    if (upperDots && !lowerDots) {
        // Its dots stand behind the heads of both.
        const bool isBesideReversed = (upperReversed & (lowerSteps | Neighbours(lowerSteps))).any();
        if (common.any() || isBesideReversed)
            offsets = {.upper = lowerWidth + kCloseGap};
        else if (lowerReversed.any())
            offsets.lower = upperWidth + lowerWidth + kQuarterGap;
        return offsets;
    }
    // From here on the lower chord moves. With all heads 40 wide it goes 48 to the right, 88 if
    // either chord has reversed heads, and 128 if reversed heads of both are on one step or a
    // second apart.
    offsets = {.lower = upperWidth + kQuarterGap};
    if (upperReversed.any()) offsets.lower = 2 * upperWidth + kQuarterGap;
    if (lowerReversed.any())
        offsets.lower = std::max(offsets.lower, upperWidth + lowerWidth + kQuarterGap);
    if ((upperReversed & (lowerReversed | Neighbours(lowerReversed))).any())
        offsets.lower = lowerWidth + 2 * upperWidth + kQuarterGap;
    return offsets;
}

bool NeedTwoStems(const ChordLayout& chord, const ChordLayout& other, const Bar& bar) {
    const auto hasStem = [](const ChordLayout& one) {
        return one.style->HasStem && one.headSlot < NoteStyle::Semibreve;
    };
    if (!hasStem(chord) || !hasStem(other) || chord.IsStemUp() != other.IsStemUp()) return false;
    const NoteRest& one = *chord.noteRest;
    const NoteRest& beside = *other.noteRest;
    if (!IsAsLong(one, beside) || !HaveSameMarks(one, beside)) return true;
    const bool areInOneBar = one.GetBar() && one.GetBar() == beside.GetBar();
    if (areInOneBar &&
        (!AreBeamedAlike(&one, &beside, true) || !AreBeamedAlike(&one, &beside, false)))
        return true;
    // Voices are bits, so the union covers both chords. A rhythmic item outside it belongs to a
    // further voice, and then chords that agree so far share their stem.
    const auto voices = static_cast<uint8_t>(one.Voices() | beside.Voices());
    const bool areAlone = std::ranges::none_of(bar.Items(), [&](const Item* item) {
        return item->IsRhythmic() && !item->SharesVoice(voices);
    });
    if (!areAlone) return false;
    // With no further voice in the bar, they share a stem only if their heads match in step, side
    // and pitch.
    return StepsOf(chord, false) != StepsOf(other, false) ||
           StepsOf(chord, true) != StepsOf(other, true) || HaveTwoPitchesOnOneStep(chord, other);
}

bool HidesDots(const ChordHead& head, const ChordLayout& dotted) {
    const int outward = dotted.HasDotsBelowLines() ? -kHalfSpace : kHalfSpace;
    return std::any_of(dotted.heads.begin(), dotted.heads.end(), [&](const ChordHead& note) {
        // The dot of a note on a line moves into a space. For such a note at y 0 with dots
        // upwards, the dot is half a space up, so heads from 0 to a full space up hide it.
        const int dot = note.isOnLine ? note.y + outward : note.y;
        return std::abs(head.y - dot) <= kHalfSpace;
    });
}
