// Which break a bar has in the full score and in parts.
#include "score/bars/bar_spacing.h"
#include "score/options/music_options.h"

// A part's own break wins. The score's break is looked at only when the part has none and does not
// suppress automatic layout, and for the full score None is final.
BarBreak BarSpacing::GetBreakType(int32_t part, const MusicOptions& rules) const {
    const BarBreak own = GetOwnBreak(part);
    if (part == kFullScore || own != BarBreak::None || SuppressesAutoLayout(part)) return own;
    return GetInheritedBreakType(part, rules);
}

BarBreak BarSpacing::GetInheritedBreakType(int32_t part, const MusicOptions& rules) const {
    if (part == kFullScore) return BarBreak::None;
    const BarBreak ofScore = GetOwnBreak(kFullScore);
    // Each kind of score break has its own option in the part. EndOfSystem goes through the
    // default case, as does None, which comes out as None whatever the option says.
    switch (ofScore) {
    case BarBreak::EndOfPage:
        if (!rules.GetUseScorePageBreaksInPart(part)) return BarBreak::None;
        // Not after the first bar: a title page stays one.
        return rules.GetPageBreaksBecomeSystemBreaksInPart(part) && barNum_ > 1
                   ? BarBreak::EndOfSystemOrPage
                   : BarBreak::EndOfPage;
    case BarBreak::EndOfSystemOrPage:
        return rules.GetUseScoreSystemBreaksInPart(part) ? ofScore : BarBreak::None;
    default:
        return rules.GetUseOtherScoreBreaksInPart(part) ? ofScore : BarBreak::None;
    }
}

bool BarSpacing::EndsSystem(int32_t part, const MusicOptions& rules) const {
    const BarBreak type = GetBreakType(part, rules);
    return type == BarBreak::EndOfSystem || type == BarBreak::EndOfPage ||
           type == BarBreak::EndOfSystemOrPage;
}

bool BarSpacing::EndsSectionAndSystem(int32_t part, const MusicOptions& rules) const {
    return IsSectionEnd(part) && EndsSystem(part, rules);
}

// Where the part would get EndOfSystemOrPage at a section end, EndOfPage is set for the part
// itself. GetBreakType answers an own break before it looks at the score, so the conversion no
// longer applies there.
void BarSpacing::KeepPageBreakOfSection(const MusicOptions& rules, const EditContext& inPart) {
    if (IsSectionEnd(inPart.part) && GetOwnBreak(kFullScore) == BarBreak::EndOfPage &&
        GetBreakType(inPart.part, rules) == BarBreak::EndOfSystemOrPage)
        SetBreakType(BarBreak::EndOfPage, inPart);
}

// Asks in order of precedence: own break, break taken over from the score, then what the layout
// chose.
BreakKind BarSpacing::GetBreakKind(int32_t part, const MusicOptions& rules) const {
    if (GetOwnBreak(part) != BarBreak::None) return BreakKind::Own;
    switch (GetInheritedBreakType(part, rules)) {
    case BarBreak::EndOfPage:
        return BreakKind::ScorePage;
    case BarBreak::EndOfSystemOrPage:
        return BreakKind::ScoreSystem;
    case BarBreak::None:
        break;
    default:
        return BreakKind::ScoreOther;
    }
    const LayoutResult& layout = GetLayout(part);
    // The page flag is tested first, so a bar with both flags counts as AutoPage. Own is also the
    // answer when nothing breaks here.
    if (layout.autoPageBreak) return BreakKind::AutoPage;
    return layout.autoSystemBreak ? BreakKind::AutoSystem : BreakKind::Own;
}
