// Where the number and the bracket of a tuplet stand.
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/inner_signs.h"
#include "score/engraving/stem_length.h"
#include "score/lines/slur_anchor.h"
#include "score/notes/joined_beams.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/painting/page_geometry.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>
#include <utility>
#include <vector>

namespace {

constexpr int kOutermostLine = 64;

bool CanBeBeamed(const SlurAnchor& note) {
    return note.hasFlagOrBeam && note.noteRest->Beam() != BeamSetting::None;
}

// To the note before.
bool IsJoined(const SlurAnchor& note) {
    return CanBeBeamed(note) && JoinsBefore(note.noteRest->Beam());
}

// With a beam of their own, from the first to the last, which tells which notes the number means.
bool IsBeamedAlone(const std::vector<const SlurAnchor*>& notes, const SlurAnchor* before,
                   const SlurAnchor* after, const PartSelection& part) {
    if (notes.size() < 2 || !CanBeBeamed(*notes.front())) return false;
    for (const SlurAnchor* const end : {notes.front(), notes.back()})
        if (end->noteRest->IsHiddenIn(part)) return false;
    const bool areJoined = std::all_of(notes.begin() + 1, notes.end(),
                                       [](const SlurAnchor* note) { return IsJoined(*note); });
    const bool goesOn =
        (before && CanBeBeamed(*before) && IsJoined(*notes.front())) || (after && IsJoined(*after));
    return areJoined && !goesOn;
}

// Above or below, where others sound on the stave: where the notes of two staves meet by the stems,
// else by the voice. Brackets from stave to stave stay at home, away from the other hand and its
// rest.
std::optional<bool> FindOwnSide(const std::vector<const SlurAnchor*>& notes, bool isUpperVoice,
                                bool isBeamed) {
    const auto meeting = std::ranges::find_if(notes, [](const SlurAnchor* note) {
        return note->meetsOtherHand && note->noteRest->HasNotes();
    });
    const SlurAnchor* const there = meeting == notes.end() ? nullptr : *meeting;
    const bool areTogether =
        there && std::ranges::all_of(notes, [&](const SlurAnchor* note) {
            const bool isForced = note->meetsOtherHand || note->sharesStave;
            return note->noteRest->IsRest() || (note->middleThere == there->middleThere &&
                                                (!isForced || note->stemUp == there->stemUp));
        });
    if (areTogether) return there->stemUp;
    // Stave types turn the stems of a lone voice, too.
    const bool sharesStave = std::ranges::any_of(notes, [&](const SlurAnchor* note) {
        return note->sharesStave && note->stemUp == isUpperVoice;
    });
    if (sharesStave) return isUpperVoice;
    const auto visitor = std::ranges::find_if(notes, [](const SlurAnchor* note) {
        return note->isElsewhere && note->noteRest->HasNotes();
    });
    return visitor == notes.end() || isBeamed ? std::nullopt
                                              : std::optional((*visitor)->middleThere < 0);
}

// The middles of the lowest and the highest stave that show its notes, or its rests without any.
std::pair<int, int> FindStaves(const std::vector<const SlurAnchor*>& notes) {
    const bool hasNotes = std::ranges::any_of(
        notes, [](const SlurAnchor* note) { return note->noteRest->HasNotes(); });
    int lowest = INT_MAX;
    int highest = INT_MIN;
    for (const SlurAnchor* const note : notes) {
        if (hasNotes && note->noteRest->IsRest()) continue;
        lowest = std::min(lowest, note->middleThere);
        highest = std::max(highest, note->middleThere);
    }
    return {lowest, highest};
}

// The middle of a number at a beam between two staves: opposite the note in the middle, whose stem
// ends there, and clear of the stems that come from that side. Where it would stand in the lines of
// a stave it goes to the other side.
PagePoint FindPlaceAtBeam(const std::vector<const SlurAnchor*>& notes, int halfHeight,
                          int halfWidth, int distance) {
    constexpr int beamDistance = 24;
    constexpr int gap = 12; // the digits lean over
    const int middle = (notes.front()->stem + notes.back()->stem) / 2;
    const SlurAnchor* nearest = notes.front();
    int beams = 1;
    for (const SlurAnchor* const note : notes) {
        if (!note->hasStem) continue;
        if (!nearest->hasStem || std::abs(note->stem - middle) < std::abs(nearest->stem - middle))
            nearest = note;
        beams = std::max(beams, CountFlags(*note->noteRest));
    }
    const auto findPlace = [&](bool isAbove) -> PagePoint {
        int left = notes.front()->stem;
        int right = notes.back()->stem;
        for (const SlurAnchor* const note : notes) {
            if (!note->hasStem || note->stemUp == isAbove) continue;
            if (note->stem <= nearest->stem)
                left = std::max(left, note->stem + halfWidth + gap);
            else
                right = std::min(right, note->stem - halfWidth - gap);
        }
        const int innerBeams = isAbove != notes.front()->stemUp ? beams - 1 : 0;
        const int away = nearest->halfBeam + halfHeight + distance + innerBeams * beamDistance;
        return {left < right ? std::clamp(middle, left, right) : (left + right) / 2,
                nearest->stemEnd + (isAbove ? away : -away)};
    };
    const auto isInStave = [&](const PagePoint& place) {
        return std::ranges::any_of(notes, [&](const SlurAnchor* note) {
            return std::abs(place.y - note->middleThere) < kOutermostLine + halfHeight;
        });
    };
    const PagePoint opposite = findPlace(nearest->stemUp);
    const PagePoint beside = findPlace(!nearest->stemUp);
    return isInStave(opposite) && !isInStave(beside) ? beside : opposite;
}

// Works with heights away from the stave, so that tuplets above and below are one case.
struct Heights {
    const MusicOptions& rules;
    bool above;

    int EdgeOf(const SlurAnchor& note) const {
        const bool isAtStem = note.hasStem && note.stemUp == above;
        const int edge = above ? note.top : -note.bottom;
        if (isAtStem) return edge + note.halfBeam + rules.GetTupletDistanceFromStem();
        const int head = (above ? note.highestHead : -note.lowestHead) + kHalfSpace;
        return std::max(edge, head) + rules.GetTupletDistanceFromHead();
    }
    int EdgeOfSigns(const SlurAnchor& note) const {
        return EdgeOfSigns(note.topOfSigns, note.bottomOfSigns);
    }
    int EdgeOfSigns(int top, int bottom) const {
        constexpr int gap = 8;
        return (above ? top : -bottom) + gap;
    }
};

} // namespace

void Tuplet::FollowNotes(std::span<const SlurAnchor> notes, const NotePlace& place,
                         const MusicOptions& rules, LinePiece& piece) const {
    std::vector<const SlurAnchor*> own;
    std::vector<const SlurAnchor*> graceNotes;
    const SlurAnchor* before = nullptr;
    const SlurAnchor* after = nullptr;
    for (const SlurAnchor& note : notes) {
        if (!note.noteRest->SharesVoice(Voices())) continue;
        if (note.noteRest->IsGraceNote()) {
            const bool isWithin =
                note.position > place.start && note.position < place.start + length_;
            if (isWithin && !note.noteRest->IsHiddenIn(place.part)) graceNotes.push_back(&note);
            continue;
        }
        if (note.position < place.start)
            before = &note;
        else if (note.position < place.start + length_)
            own.push_back(&note);
        else if (!after)
            after = &note;
    }
    // Also without notes: the bracket depends on it.
    SetBeamed(IsBeamedAlone(own, before, after, place.part));
    if (own.empty()) return;

    const auto chord =
        std::find_if(own.begin(), own.end(), [](const SlurAnchor* note) { return note->hasStem; });
    const bool stemsUp = chord == own.end() || (*chord)->stemUp;
    const Heights heights{rules, ChooseSide(stemsUp,
                                            FindOwnSide(own, SharesVoice(kUpperVoices), IsBeamed()),
                                            rules, place.part)};
    if (!IsAutoPositioned()) return;
    const SlurAnchor& first = *own.front();
    const SlurAnchor& last = *own.back();

    // The number is centred on its line: that has to stand half the number's height farther out.
    const auto number = GetText().Measure(place.part);
    const int halfNumber = GetDigitHeight(number) / 2;
    const auto [lowest, highest] = FindStaves(own);
    if (lowest != highest && IsBeamed() && !ShowsBracket()) {
        const PagePoint at =
            FindPlaceAtBeam(own, halfNumber, number.width / 2, rules.GetTupletDistanceFromStem());
        const int moved = at.x - (first.stem + last.stem) / 2;
        if (piece.HasStart()) piece.startX = first.stem + moved + GetDx(place.part);
        if (piece.HasEnd()) piece.endX = last.stem + moved + GetRhDx(place.part);
        piece.startY = at.y + GetDy(place.part);
        piece.endY = at.y + GetRhDy(place.part);
        return;
    }
    // Notes can visit the next stave: it stands outside the outermost one that shows any. Rests
    // that stayed beyond that are none of its concern.
    const int outermost = heights.above ? highest : -lowest;
    const auto edgeOf = [&](const SlurAnchor& note) {
        const int middle = heights.above ? note.middleThere : -note.middleThere;
        return middle > outermost ? outermost : heights.EdgeOf(note);
    };
    int from = edgeOf(first);
    int to = edgeOf(last);
    const int width = std::max(last.headCentre - first.headCentre, 1);
    // Over stems in both directions, or from stave to stave, it is level.
    const bool isMixed = std::any_of(own.begin(), own.end(), [&](const SlurAnchor* note) {
        return (note->hasStem && note->stemUp != stemsUp) || note->middleThere != first.middleThere;
    });
    const int steepest = isMixed ? 0 : width / 3;
    from = std::max(from, to - steepest);
    to = std::max(to, from - steepest);
    const auto lineAt = [&](int x) { return from + (to - from) * (x - first.headCentre) / width; };
    int lift = 0;
    for (const SlurAnchor* note : own) {
        lift = std::max(lift, edgeOf(*note) - lineAt(note->headCentre));
        const bool isUnderLine = note != &first; // it begins behind the first note's accidentals
        if (isUnderLine && note->HasSigns())
            lift = std::max(lift, heights.EdgeOfSigns(*note) - lineAt(note->startOfSigns));
    }
    for (const SlurAnchor* note : graceNotes) {
        lift = std::max(lift, heights.EdgeOf(*note) - lineAt(note->headCentre));
        if (note->HasSigns())
            lift = std::max(lift, heights.EdgeOfSigns(*note) - lineAt(note->startOfSigns));
    }
    if (const Bar* const bar = GetBar()) {
        for (const InnerSign& sign : FindInnerSigns(*bar, place.part)) {
            if (sign.position <= Position() || sign.position >= Position() + length_) continue;
            const int column =
                bar->GetSpacing().GetXForPosition(place.part.part, sign.position, true);
            for (const int x : {column + sign.left, column + sign.right})
                lift = std::max(lift, heights.EdgeOfSigns(sign.top, sign.bottom) - lineAt(x));
        }
    }
    if (rules.GetTupletAvoidStaff() || outermost != 0)
        lift = std::max(lift, outermost + kOutermostLine + kHalfSpace / 2 - std::min(from, to));
    lift += halfNumber;

    const int side = heights.above ? 1 : -1;
    const bool isOnBeam = IsBeamed() && heights.above == stemsUp;
    const int beside = rules.GetTupletHorizontalDistanceFromNote();
    if (piece.HasStart())
        piece.startX = (isOnBeam ? first.stem : first.left - beside) + GetDx(place.part);
    const int end = (isOnBeam ? last.stem : last.right + beside) + GetRhDx(place.part);
    // To the end of its time it reaches the next note, or the barline.
    if (piece.HasEnd()) piece.endX = HasFixedSpan() ? std::max(end, piece.endX - beside) : end;
    piece.startY = side * (from + lift) + GetDy(place.part);
    piece.endY = side * (to + lift) + GetRhDy(place.part);
}
