/*
 * Measures what stands before the music at the start of a bar or a system: the room that a time
 * signature and a start repeat take, the clef and key that a stave opens with, and the x of that
 * key. The three exported functions keep nothing between calls and don't depend on each other.
 */
#include "score/engraving/start_signs.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/signatures/barline_shape.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/styled_string.h"

#include <algorithm>

// Sums and numbers of two digits are wider than most.
static int GetReachOfTime(const TimeSignature& time, const PartSelection& part,
                          const Music& music) {
    // Narrower times count as 24, so a right extent of 15 gives 24 and one of 40 stays 40.
    constexpr int ofOneDigit = 24;
    int16_t left = 0;
    int16_t right = 0;
    TimeSignature::FindExtent(time.MakeText(part, music), part, music.GetEngravingRules(), left,
                              right);
    return std::max<int>(right, ofOneDigit);
}

int GetRoomOfStartSigns(const Music& music, const PartSelection& part, int bar) {
    const Bar& signs = *music.GetSystemStave().GetBarAt(bar);
    const Item* const sign = signs.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd);
    // The two add up: a time that reaches 24 and a repeat 30 wide take 54. Without either the room
    // is 0.
    const int time =
        sign ? GetReachOfTime(static_cast<const TimeSignature&>(*sign), part, music) : 0;
    // Other barlines stand at the end of a bar.
    const bool isRepeated = signs.FindItem(TypeCode::SpecialBarline, kBarStart, kBarStart);
    return isRepeated ? time + BarlinePens(music, part).GetWidth(BarlineType::StartRepeat) : time;
}

// Hidden changes are applied to a copy of the first state. Shown notes end the walk and return
// that copy; a visible change before them, or no such notes at all, returns the first state
// untouched.
StaveState GetStateAtSystemStart(const Stave& stave, int firstBar, int lastBar,
                                 const PartSelection& part) {
    const StaveState start = stave.GetPartStateAtBar(part, firstBar);
    if (stave.GetStateBars(firstBar, lastBar + 1).empty()) return start;
    const MusicOptions& rules = stave.GetMusic().GetEngravingRules();
    const auto isChange = [&](const Item& item, int bar) {
        return (item.TypeId() == TypeCode::Clef || item.TypeId() == TypeCode::KeySignature) &&
               (bar > firstBar || item.Position() > kBarStart) &&
               item.IsEnabledInPart(part, rules, bar);
    };
    StaveState state = start;
    for (int bar = firstBar; bar <= lastBar; ++bar) {
        for (const Item* const item : stave.GetBarAt(bar)->Items()) {
            const auto* const chord = As<NoteRest>(item);
            if (chord && chord->HasNotes() && !item->IsHiddenIn(part)) return state;
            if (!isChange(*item, bar)) continue;
            if (!item->IsHiddenIn(part)) return start;
            item->ApplyToState(state, bar);
        }
    }
    return start;
}

int GetStartOfKey(const MusicOptions& rules, int staveLeft, int startOfBars) {
    // With a stave at 100 and widths of 20 and 80 the key stands at 200, but at 150 if the bars
    // begin there.
    return std::min(staveLeft + rules.GetPreInitClefW() + rules.GetInitClefW(), startOfBars);
}
