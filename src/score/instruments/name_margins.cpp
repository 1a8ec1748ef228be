/*
 * Derives the left margins of systems from the widest instrument names and the gap between names
 * and staves. The reach of the names in the full score is remembered in the instrument list:
 * KnowNames stores it before an edit, and MoveNameMargins afterwards shifts the margins by the
 * difference and stores the new one. FitNameMargins sets the margins afresh, and SetNameDistance
 * moves them with the gap; both keep the remembered reach in step.
 */
#include "score/instruments/name_margins.h"

#include "score/edit_context.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/stave_group.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/text/styled_string.h"

#include <algorithm>

namespace {

// How far a bracket reaches from the staves.
int ExtentOf(const Bracket& bracket, const MusicOptions& rules, const PartSelection& part) {
    switch (bracket.GetBracketType()) {
    case BracketType::Bracket:
        return rules.GetStaveBracketDx(part);
    case BracketType::Brace:
        // The minimum may be set above the maximum, so the larger of the two is taken.
        return rules.GetBraceDx(part) +
               std::max(rules.GetBraceMinWidth(part), rules.GetBraceMaxWidth(part));
    case BracketType::SubBracket:
        return rules.GetStaveSubBracketDx(part);
    }
    return 0;
}

} // namespace

int GetWidestName(const Music& music, Instrument::NameKind kind, const PartSelection& part) {
    int widest = 0;
    for (const auto& instrument : music.GetInstruments().GetInstruments()) {
        const StyledString& name = instrument->GetNameText(kind, part);
        // Empty names are left out, so a result of 0 tells the callers that there is nothing to
        // show.
        if (!name.IsEmpty()) widest = std::max<int>(widest, name.Measure(part).width);
    }
    return widest;
}

int GetNameGap(const Music& music, const PartSelection& part) {
    constexpr int clearance = 16;
    const MusicOptions& rules = music.GetEngravingRules();
    // The distance from the rules is the least; visible brackets can only widen it. With a
    // distance of 40 and a bracket reaching 50, the gap is 50 + 16 = 66.
    int gap = rules.GetInstrumentNameDx(part);
    const InstrumentList& instruments = music.GetInstruments();
    for (const auto& bracket : instruments.GetBrackets(part.part))
        if (instruments.IsSeen(*bracket, part.part))
            gap = std::max(gap, ExtentOf(*bracket, rules, part) + clearance);
    return gap;
}

static NameReach MeasureNames(const Music& music) {
    const PartSelection score;
    const int gap = GetNameGap(music, score);
    const int full = GetWidestName(music, Instrument::FullName, score);
    const int brief = GetWidestName(music, Instrument::ShortName, score);
    // Without names of a kind there is no gap for it either. A gap of 40, full names 200 wide and
    // no short ones give 240, 0 and 40.
    return {full > 0 ? gap + full : 0, brief > 0 ? gap + brief : 0, full > 0 ? gap : 0};
}

void KnowNames(const Music& music) {
    std::optional<NameReach>& known = music.GetInstruments().KnownNames();
    // A reach that is already known stays, even if names have changed since, because the margins
    // still belong to it.
    if (!known) known = MeasureNames(music);
}

static int16_t ToMargin(int width) {
    // Margins are stored in 16 bits, so a sum outside 0 to 32767 is cut to the nearer end instead
    // of wrapping round.
    return static_cast<int16_t>(std::clamp(width, 0, INT16_MAX + 0));
}

static void SetNameMargins(MusicOptions& rules, int full, int brief, int none,
                           const EditContext& edit) {
    // The default selection directs the change to the score, whichever part the caller's edit is
    // for.
    const EditContext scoreEdit(PartSelection(), edit);
    rules.SetStaffLeftMarginFullNames(ToMargin(full), scoreEdit);
    rules.SetStaffLeftMarginShortNames(ToMargin(brief), scoreEdit);
    rules.SetStaffLeftMarginNoNames(ToMargin(none), scoreEdit);
}

void FollowNameMargins(Music& music, const EditContext& partEdit) {
    PartSelection own = partEdit;
    // With clear set, the zeros below are not margins to be stored: the part's own values go, and
    // those of the score show again.
    own.clear = own.force = true;
    const EditContext edit(own, partEdit);
    MusicOptions& rules = music.GetEngravingRules();
    rules.SetStaffLeftMarginFullNames(0, edit);
    rules.SetStaffLeftMarginShortNames(0, edit);
    rules.SetStaffLeftMarginNoNames(0, edit);
}

void FitNameMargins(Music& music, const EditContext& edit) {
    const NameReach names = MeasureNames(music);
    music.GetInstruments().KnownNames() = names;
    MusicOptions& rules = music.GetEngravingRules();
    SetNameMargins(rules, names.full + rules.GetFullNameWidthDelta(),
                   names.brief + rules.GetShortNameWidthDelta(),
                   names.none + rules.GetNoNameWidthDelta(), edit);
}

void MoveNameMargins(Music& music, const EditContext& edit) {
    const NameReach names = MeasureNames(music);
    // If nothing was remembered, before equals the present reach, and the margins don't move.
    const NameReach before = music.GetInstruments().KnownNames().value_or(names);
    music.GetInstruments().KnownNames() = names;
    MusicOptions& rules = music.GetEngravingRules();
    const PartSelection score;
    // Only the difference is added, so the user's own allowance survives: a margin of 300 for a
    // reach of 240 becomes 320 when the reach grows to 260.
    SetNameMargins(rules, rules.GetStaffLeftMarginFullNames(score) + names.full - before.full,
                   rules.GetStaffLeftMarginShortNames(score) + names.brief - before.brief,
                   rules.GetStaffLeftMarginNoNames(score) + names.none - before.none, edit);
}

void SetNameDistance(Music& music, int16_t distance, const EditContext& edit) {
    MusicOptions& rules = music.GetEngravingRules();
    // The gap is measured on both sides of the change because brackets may hold it: if they need
    // 66, going from a distance of 40 to 50 moves nothing.
    const int before = GetNameGap(music, edit);
    rules.SetInstrumentNameDx(distance, edit);
    const int moved = GetNameGap(music, edit) - before;
    rules.SetStaffLeftMarginFullNames(ToMargin(rules.GetStaffLeftMarginFullNames(edit) + moved),
                                      edit);
    rules.SetStaffLeftMarginShortNames(ToMargin(rules.GetStaffLeftMarginShortNames(edit) + moved),
                                       edit);
    rules.SetStaffLeftMarginNoNames(distance, edit);
    std::optional<NameReach>& known = music.GetInstruments().KnownNames();
    // The remembered reach is that of the full score, so an edit in a part must not touch it.
    if (!known || edit.part != kFullScore) return;
    // A reach of 0 means that there are no names, and has to stay 0.
    for (int* const reach : {&known->full, &known->brief, &known->none})
        if (*reach > 0) *reach += moved; // else they would move once more
}
