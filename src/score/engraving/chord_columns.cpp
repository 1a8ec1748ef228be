/*
 * Chords at one position of a stave are set side by side, with their accidentals and dots around
 * them. PlaceColumns gathers runs of such chords from the ordered input, and PlaceColumn brings
 * differing sizes to one measure. Heads are placed first, since accidentals and dots read their
 * offsets. Offsets count from an origin common to the column, while accidentals and dots end up
 * relative to their own chord. Chords that share a stem are joined into a temporary chord for the
 * placing and get its result back.
 */
#include "score/engraving/chord_columns.h"

#include "score/bars/bar.h"
#include "score/engraving/engraved_chord.h"
#include "score/engraving/engraving_styles.h"
#include "score/engraving/stem_length.h"
#include "score/engraving/voice_offsets.h"
#include "score/notes/note_rest.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <utility>
#include <vector>

namespace {

using Column = std::vector<EngravedChord*>; // chords of one position

// Of all heads, those on the other side of the stem among them.
int LeftOf(const EngravedChord& chord) {
    // With the stem down, reversed heads stand left of the chord's origin, by a full head width
    // here.
    const ChordLayout& layout = chord.layout;
    return chord.offset - (layout.hasReversedHeads && !layout.IsStemUp() ? layout.headWidth : 0);
}

int RightOf(const EngravedChord& chord) {
    const ChordLayout& layout = chord.layout;
    const int columns = layout.hasReversedHeads && layout.IsStemUp() ? 2 : 1;
    return chord.offset + columns * layout.headWidth;
}

// A stem through a head that has none: semibreves are wider than what sounds beside them.
bool StrikesThrough(const EngravedChord& stem, const EngravedChord& other) {
    if (!stem.hasStem || other.hasStem) return false;
    const ChordLayout& layout = stem.layout;
    const bool isUp = layout.IsStemUp();
    const int side = isUp ? 1 : -1;
    const int start = side * layout.StemSideHead().position;
    // Positions are counted in the direction of the stem, so one test serves both directions. A
    // stem up without flags from -12 would reach -4, but goes on to the middle line, so heads from
    // -11 to 1 are struck.
    const int reach = CountFlags(stem.Item()) > 0 ? 9 : 8; // half spaces, and to the middle line
    const bool isBeside =
        isUp ? stem.offset + layout.headWidth > other.offset + other.layout.headWidth
             : stem.offset < other.offset;
    return !isBeside && std::ranges::any_of(other.layout.heads, [&](const ChordHead& head) {
        const int position = side * head.position;
        return position > start && position <= std::max(start + reach, 1);
    });
}

// Heads that would cover each other, or two voices at what looks like one stem.
bool RunInto(const EngravedChord& one, const EngravedChord& other) {
    const ChordLayout& layout = one.layout;
    const ChordLayout& there = other.layout;
    if (LeftOf(one) >= RightOf(other) || LeftOf(other) >= RightOf(one)) return false;
    const bool haveStems = one.hasStem && other.hasStem;
    const bool areOfTwoSizes = one.size != other.size && layout.IsStemUp() == there.IsStemUp();
    if (haveStems && (areOfTwoSizes || NeedTwoStems(layout, there, *one.bar))) return true;
    if (StrikesThrough(one, other) || StrikesThrough(other, one)) return true;
    const bool isAsLong = one.Item().DurationCode() == other.Item().DurationCode() &&
                          one.Item().Dots() == other.Item().Dots();
    return std::ranges::any_of(layout.heads, [&](const ChordHead& head) {
        return std::ranges::any_of(there.heads, [&](const ChordHead& beside) {
            // Seconds always collide. Heads on one step may cover each other only if symbol,
            // pitch, duration and dots agree, so that one head can stand for both. Heads two or
            // more steps apart have room.
            const int distance = std::abs(head.step - beside.step);
            return distance == 1 || (distance == 0 && (head.symbol != beside.symbol ||
                                                       head.pitch != beside.pitch || !isAsLong));
        });
    });
}

// Chords go right until they stand beside the others.
void MoveClear(std::span<EngravedChord* const> chords, std::span<EngravedChord* const> others) {
    constexpr int gap = 4;
    // One index goes through all pairs of the two groups, the others fastest. After a move the
    // search starts again, as the new place may hit a chord already passed. It ends because
    // RunInto needs an overlap, so each move goes right.
    for (size_t i = 0; i < others.size() * chords.size();) {
        const EngravedChord& other = *others[i % others.size()];
        const EngravedChord& chord = *chords[i++ / others.size()];
        if (!RunInto(chord, other)) continue;
        // With the other's right edge at 40 and this chord's left at 10, all move by 34, which
        // puts this one at 44. Moving them together keeps the distances between them.
        const int distance = RightOf(other) + gap - LeftOf(chord);
        for (EngravedChord* const each : chords)
            each->offset += distance;
        i = 0;
    }
}

// One of the chords whose stem another one can share; null without any.
EngravedChord* FindStemFor(const EngravedChord& chord, std::span<EngravedChord* const> others) {
    // An owner has neither a sharer nor an owner itself, so at most two chords meet at a stem.
    const auto owner = std::ranges::find_if(others, [&](const EngravedChord* one) {
        return one->hasStem && chord.hasStem && !one->stemSharer && !one->sharesStemOf &&
               one->bar == chord.bar && one->size == chord.size &&
               one->Item().Dx() == chord.Item().Dx() && // as the user moved them
               one->layout.IsStemUp() == chord.layout.IsStemUp() &&
               !NeedTwoStems(one->layout, chord.layout, *chord.bar);
    });
    return owner == others.end() ? nullptr : *owner;
}

bool IsSameNote(const ChordHead& one, const ChordHead& other) {
    return one.step == other.step && one.pitch == other.pitch;
}

// Two voices at one stem stand there as one chord, whose seconds are on both sides.
EngravedChord Join(const EngravedChord& owner, const EngravedChord& sharer) {
    EngravedChord joint = owner;
    std::vector<ChordHead>& heads = joint.layout.heads;
    for (const ChordHead& head : sharer.layout.heads)
        if (std::ranges::none_of(owner.layout.heads, std::bind_front(IsSameNote, head)))
            heads.push_back(head);
    // PlaceHeadsAtStem compares each head with its neighbour, so the heads must be in order of
    // step first. It then sets the sides anew for both voices together.
    std::ranges::stable_sort(heads, {}, &ChordHead::step);
    joint.layout.headWidth = std::max(owner.layout.headWidth, sharer.layout.headWidth);
    PlaceHeadsAtStem(joint.layout);
    return joint;
}

void StandAs(const EngravedChord& joint, EngravedChord& chord) {
    chord.offset = joint.offset;
    chord.layout.hasReversedHeads = false;
    for (ChordHead& head : chord.layout.heads) {
        // Join keeps a note that both voices have only once, but leaves out no other, so the
        // search finds a match for each head of either chord and is used unchecked.
        head.isReversed =
            std::ranges::find_if(joint.layout.heads, std::bind_front(IsSameNote, head))->isReversed;
        chord.layout.hasReversedHeads |= head.isReversed;
    }
}

// All voices in one stack; signs that they share are drawn once.
void PlaceAccidentals(const Column& column, const EngravingStyles& styles) {
    AccidentalList all;
    AccidentalObstacles obstacles;
    obstacles.left = INT16_MAX;
    const bool upperFirst = styles.Rules().GetTopVoiceAccidentalsAtRight();
    for (EngravedChord* const chord : column) {
        obstacles.left = std::min(obstacles.left, chord->offset);
        obstacles.AddChord(chord->layout);
        // The list holds only signs of the chords before this one, so a sign goes if an earlier
        // chord has the same symbol at the same position.
        std::erase_if(chord->accidentals, [&](const Accidental& accidental) {
            return std::ranges::any_of(all, [&](const Accidental& other) {
                return other.symbol == accidental.symbol && other.position == accidental.position;
            });
        });
        all.insert(upperFirst ? all.begin() : all.end(), chord->accidentals.begin(),
                   chord->accidentals.end());
        chord->accidentals.clear();
    }
    const auto chordOf = [&](const Accidental& accidental) -> EngravedChord& {
        return **std::ranges::find(column, accidental.noteRest,
                                   [](const auto* each) { return &each->Item(); });
    };
    const auto headX = [&](const Accidental& accidental) {
        const EngravedChord& chord = chordOf(accidental);
        const bool isReversed = chord.layout.heads[static_cast<size_t>(accidental.note)].isReversed;
        return chord.offset + (isReversed ? chord.layout.ReversedX(styles.StemWidth()) : 0);
    };
    // Two signs on one step stand in the order of their heads: the last one is placed at the right.
    for (size_t i = 1; i < all.size(); ++i)
        for (size_t j = 0; j < i; ++j)
            if (all[i].position == all[j].position && headX(all[i]) < headX(all[j]))
                std::swap(all[i], all[j]);
    StackVisibleAndHidden(all, obstacles, styles);
    for (Accidental& accidental : all) {
        // The stack was placed from the column's origin; each sign is kept relative to its own
        // chord.
        EngravedChord& chord = chordOf(accidental);
        accidental.x -= chord.offset;
        chord.accidentals.push_back(accidental);
    }
}

// Dots of all voices stand in one line.
void PlaceDots(const Column& column, const EngravingStyles& styles) {
    int right = 0;
    for (const EngravedChord* chord : column) {
        if (chord->Item().Dots() == 0) continue;
        const ChordLayout& layout = chord->layout;
        int edge = chord->offset + layout.headWidth;
        if (layout.hasReversedHeads && layout.IsStemUp())
            edge += layout.headWidth - styles.StemWidth();
        right = std::max(right, edge);
        // Heads of a chord without dots count too, where they would hide the dots of this one.
        for (const EngravedChord* other : column) {
            const int reversedX = std::max(other->layout.ReversedX(styles.StemWidth()), 0);
            for (const ChordHead& head : other->layout.heads)
                if (other != chord && HidesDots(head, layout))
                    right = std::max(right, other->offset + other->layout.headWidth +
                                                (head.isReversed ? reversedX : 0));
        }
    }
    // Each offset is taken off again, so that the dots line up: with right at 84, chords at 0 and
    // 44 get 84 and 40, plus the gap, which is one place for both.
    for (EngravedChord* chord : column)
        chord->dotsX = right - chord->offset + styles.Rules().GetNoteDotGap();
}

// Each has a stem of its own.
void PlaceBesideEachOther(const Column& column) {
    // Chords are paired as they come, 0 with 1 and 2 with 3. Each pair is settled in itself before
    // later pairs move as a whole.
    for (size_t i = 0; i + 1 < column.size(); i += 2) {
        // The first voice and the third: one stem would hold both.
        if (column[i]->layout.IsStemUp() == column[i + 1]->layout.IsStemUp()) {
            MoveClear(std::span(column).subspan(i + 1, 1), std::span(column).subspan(i, 1));
            continue;
        }
        const bool isUpper = IsUpper(column[i]->layout, column[i + 1]->layout);
        EngravedChord& upper = *column[isUpper ? i : i + 1];
        EngravedChord& lower = *column[isUpper ? i + 1 : i];
        const VoiceOffsets offsets = SeparateVoices(upper.layout, lower.layout);
        upper.offset = offsets.upper;
        lower.offset = offsets.lower;
    }
    // Each later pair clears all chords before it. Of five chords, 2 and 3 move past 0 and 1, then
    // 4 alone moves past the other four.
    for (size_t i = 2; i < column.size(); i += 2)
        MoveClear(std::span(column).subspan(i, std::min<size_t>(2, column.size() - i)),
                  std::span(column).first(i));
}

void PlaceHeads(const Column& column) {
    // Only earlier chords can be owners. Both links are set at once, so that the next chord sees
    // the stem as taken.
    for (size_t i = 1; i < column.size(); ++i) {
        column[i]->sharesStemOf = FindStemFor(*column[i], std::span(column).first(i));
        if (column[i]->sharesStemOf) column[i]->sharesStemOf->stemSharer = column[i];
    }
    std::vector<EngravedChord> joints;
    // Pointers into this vector are kept in atStems, so it must not grow past the reserve. Each
    // joint takes two chords, hence half the column is enough.
    joints.reserve(column.size() / 2);
    Column atStems;
    for (EngravedChord* const chord : column) {
        if (chord->sharesStemOf) continue;
        atStems.push_back(chord->stemSharer ? &joints.emplace_back(Join(*chord, *chord->stemSharer))
                                            : chord);
    }
    PlaceBesideEachOther(atStems);
    // A joint was copied from its owner after the links were set, so it leads back to both chords.
    for (const EngravedChord& joint : joints) {
        StandAs(joint, *joint.stemSharer->sharesStemOf);
        StandAs(joint, *joint.stemSharer);
    }
}

void PlaceAtOneSize(const Column& column, const EngravingStyles& styles) {
    if (column.front()->layout.hasFrets)
        return PlaceDots(column, styles); // voices have strings of their own
    if (column.size() > 1) PlaceHeads(column);
    PlaceAccidentals(column, styles);
    PlaceDots(column, styles);
}

// Chords of several sizes are placed at that of the stave. Each then counts at its own again.
void PlaceColumn(const Column& column, const EngravingStyles& styles) {
    const auto isOther = [&](const auto* chord) { return chord->size != column.front()->size; };
    if (std::ranges::none_of(column, isOther)) return PlaceAtOneSize(column, styles);
    std::vector<int> widths;
    for (EngravedChord* chord : column) {
        int& width = chord->layout.headWidth;
        widths.push_back(std::exchange(width, styles.Scale(width, chord->size)));
        for (Accidental& accidental : chord->accidentals)
            accidental.size = chord->size;
    }
    PlaceAtOneSize(column, styles);
    for (size_t i = 0; i < column.size(); ++i) {
        EngravedChord& chord = *column[i];
        chord.layout.headWidth = widths[i];
        // For a chord at three quarters, a width of 40 counted as 30 during the placing. An offset
        // of 33 becomes 44 here, so that scaling it gives 33 again.
        chord.offset = styles.Unscale(chord.offset, chord.size);
        chord.dotsX = styles.Unscale(chord.dotsX, chord.size);
        for (Accidental& accidental : chord.accidentals)
            accidental.x = styles.Unscale(accidental.x, chord.size);
    }
}

} // namespace

void PlaceColumns(std::span<EngravedChord* const> standing, const EngravingStyles& styles) {
    Column column;
    for (EngravedChord* const chord : standing) {
        const NoteRest& noteRest = chord->Item();
        if (noteRest.IsRest()) continue;
        // Placed alone, these push no other chord aside, and the column that is being gathered
        // stays open.
        if (noteRest.IsGraceNote() || noteRest.IsHiddenIn(styles.GetPart())) {
            PlaceColumn({chord}, styles);
            continue;
        }
        // The input is in order of place, so comparing with the first chord of the column is
        // enough to find where it ends.
        const bool isNew = column.empty() || column.front()->stave != chord->stave ||
                           column.front()->Item().Position() != noteRest.Position() ||
                           column.front()->bar->GetIndex() != chord->bar->GetIndex();
        if (isNew && !column.empty()) {
            PlaceColumn(column, styles);
            column.clear();
        }
        column.push_back(chord);
    }
    // No chord follows to close the last column.
    if (!column.empty()) PlaceColumn(column, styles);
}
