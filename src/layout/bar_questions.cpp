/*
 * Answers questions about single bars for the layout: what may follow a bar, whether a gap stands
 * before it, whether it is irregular, and whether the music offers a reason for a new system. The
 * answers come from the bar's spacing, from items on the system stave, which HasSystemItem
 * searches by type, or from a check of the part's staves one after another. Nothing is kept
 * between calls.
 */
#include "layout/bar_questions.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/section_end.h"
#include "score/bars/songs.h"
#include "score/engraving/shared_repeat_sign.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/signatures/shown_key_change.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/text/tempo_text.h"

#include <algorithm>

namespace {

template <typename Test>
bool HasSystemItem(const Music& music, int bar, int type, Test test) {
    // A missing bar counts as one without items. SuitsSystemBreak relies on this, as it asks about
    // the bar after a step.
    const Bar* const asked = music.GetSystemStave().GetBarAt(bar);
    if (!asked) return false;
    for (const Item* item : asked->Items())
        if (item->TypeId() == type && test(*item)) return true;
    return false;
}

bool IsAtStart(const Item& item) {
    return item.Position() <= 0;
}

bool HasRehearsalMarkAtStart(const Music& music, int bar) {
    return HasSystemItem(music, bar, TypeCode::RehearsalMark, IsAtStart);
}

bool HasTempoText(const Music& music, int bar) {
    return HasSystemItem(music, bar, TypeCode::SystemTextItem, IsTempoInWords);
}

bool HasKeyChangeAtEnd(const LayoutSource& source, int bar) {
    const PartSelection& part = source.part;
    return std::ranges::any_of(
        source.music.GetParts().GetPartStaves(part.part), [&](const Stave* stave) {
            const Item* const key =
                stave->GetBarAt(bar)->FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd);
            // The width is worked out from the state just before the key signature, so a change
            // that would take no room is not counted.
            return key && key->IsEnabledInPart(part, source.Rules(), bar) &&
                   GetWidthOfKeyChange(*key, stave->GetPartStateBefore(part, bar, *key)) > 0;
        });
}

} // namespace

int AllowedAfter(const BarSpacing& bar, const LayoutSource& source) {
    // A marked break is used directly as a mask of AfterBar, so the values of BarBreak must keep
    // to those bits. Unmarked and None leave the choice to the songs: 2 | 4 = 6 before a new song,
    // otherwise 7.
    const BarBreak type = bar.GetBreakType(source.part.part, source.Rules());
    if (type != BarBreak::Unmarked && type != BarBreak::None) return static_cast<int>(type);
    // A song, or a number of an opera, has its title over a line of its own in all parts.
    return BeginsSong(source.music, bar.BarNum() + 1) ? SystemEnds | PageEnds : Anything;
}

int GapBefore(const LayoutSource& source, int bar) {
    const int indent =
        source.music.GetScoreBar(bar).GetEffectiveLhsIndent(source.part.part, source.Rules());
    return IsGapInSystem(indent) ? indent : 0;
}

bool IsInRepeatSign(const LayoutSource& source, int bar) {
    return std::ranges::any_of(
        source.music.GetParts().GetPartStaves(source.part.part),
        [bar](const Stave* stave) { return SharesRepeatSignWithNext(*stave->GetBarAt(bar)); });
}

bool EndsWith(const Music& music, int bar, BarlineType barline) {
    return HasSystemItem(music, bar, TypeCode::SpecialBarline, [barline](const Item& item) {
        return item.Position() == kBarEnd &&
               static_cast<const SpecialBarline&>(item).GetBarlineType() == barline;
    });
}

bool IsIrregular(const Music& music, int bar) {
    const SystemStave& stave = music.GetSystemStave();
    // Bar 1 is compared with 0, so it passes only with a number of 0 or less; a later bar passes
    // when its number has not risen. The length must differ as well: a full bar without a number
    // of its own stays regular.
    const int previousNumber = bar > 1 ? stave.GetBarNumber(bar - 1) : 0;
    return stave.GetBarNumber(bar) <= previousNumber &&
           music.GetBarLength(bar) != music.GetTimeSignatureInForce(bar).GetBarLength();
}

bool SuitsSystemBreak(const LayoutSource& source, const SystemStep& step) {
    const Music& music = source.music;
    const ScoreOptions& options = source.options;
    const PartSelection& part = source.part;
    // Marks and tempo texts are sought in the bar after the break, double barlines and key changes
    // in the bar before it. A tempo text counts anywhere in its bar, a rehearsal mark only at the
    // start.
    const int next = step.lastBar + 1;
    return (options.GetAutoSystemBreaksAtRehearsalMarks(part) &&
            HasRehearsalMarkAtStart(music, next)) ||
           (options.GetAutoSystemBreaksAtTempoText(part) && HasTempoText(music, next)) ||
           (options.GetAutoSystemBreaksAtDoubleBarlines(part) &&
            EndsWith(music, step.lastBar, BarlineType::Double)) ||
           (options.GetAutoSystemBreaksAtKeyChanges(part) &&
            HasKeyChangeAtEnd(source, step.lastBar)) ||
           (options.GetAutoSystemBreaksAtMultiRests(part) && step.IsMultirest() &&
            step.BarCount() >= options.GetMinAutoSystemBreakMultiRestSize(part));
}
