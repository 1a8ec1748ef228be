/*
 * Tells whether the music after a section's last bar stands apart from it, through a new system, a
 * gap within the system or room left at the bar's end. A bar that ends no section gives false
 * throughout.
 */
#include "score/bars/section_end.h"

#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/options/music_options.h"

bool IsSectionBegunAnew(const Music& music, int lastBar, int32_t part) {
    const BarSpacing& last = music.GetScoreBar(lastBar);
    if (!last.IsSectionEnd(part)) return false;
    const MusicOptions& rules = music.GetEngravingRules();
    if (last.EndsSectionAndSystem(part, rules)) return true;
    // Behind the last bar there is no next one to ask for its indent.
    if (lastBar >= music.GetNumBars()) return false;
    const BarSpacing& next = music.GetScoreBar(lastBar + 1);
    const bool keepsGap = part != kFullScore && rules.GetKeepGapsBeforeCodasInPart(part);
    // The part's own indent counts first, the full score's only where the part keeps such gaps.
    return IsGapInSystem(next.GetLhsIndent(part)) ||
           (keepsGap && IsGapInSystem(next.GetLhsIndent(kFullScore)));
}

bool IsRoomForSignsLeftOut(const Music& music, int lastBar, int32_t part) {
    const BarSpacing& last = music.GetScoreBar(lastBar);
    if (!last.IsSectionEnd(part)) return false;
    const SpacingList& entries = last.GetSpacings(part);
    const Spacing& end = entries[entries.Count() - 1];
    // The last entry asks for a gap before it, yet stands right at the bar's end.
    return end.GetGapBefore() > 0 && end.GetX() == entries.BarEnd().GetX();
}

bool IsNextSectionElsewhere(const Music& music, int lastBar, int32_t part) {
    return IsSectionBegunAnew(music, lastBar, part) || IsRoomForSignsLeftOut(music, lastBar, part);
}
