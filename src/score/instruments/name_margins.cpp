#include "score/instruments/name_margins.h"

#include "score/edit_context.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/stave_group.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/text/styled_string.h"

#include <algorithm>

namespace {

int WidestName(const Music& music, Instrument::NameKind kind, const PartSelection& part) {
    int widest = 0;
    for (const auto& instrument : music.GetInstruments().GetInstruments()) {
        const StyledString& name = instrument->GetNameText(kind, part);
        if (!name.IsEmpty()) widest = std::max<int>(widest, name.Measure(part).width);
    }
    return widest;
}

// How far a bracket reaches from the staves.
int ExtentOf(const Bracket& bracket, const MusicOptions& rules, const PartSelection& part) {
    switch (bracket.GetBracketType()) {
    case BracketType::Bracket:
        return rules.GetStaveBracketDx(part);
    case BracketType::Brace:
        return rules.GetBraceDx(part) +
               std::max(rules.GetBraceMinWidth(part), rules.GetBraceMaxWidth(part));
    case BracketType::SubBracket:
        return rules.GetStaveSubBracketDx(part);
    }
    return 0;
}

} // namespace

int GetNameGap(const Music& music, const PartSelection& part) {
    constexpr int clearance = 16;
    const MusicOptions& rules = music.GetEngravingRules();
    int gap = rules.GetInstrumentNameDx(part);
    for (const auto& bracket : music.GetInstruments().GetBrackets(part.part))
        if (!bracket->IsRedundant())
            gap = std::max(gap, ExtentOf(*bracket, rules, part) + clearance);
    return gap;
}

void UpdateNameMargins(Music& music, const EditContext& edit) {
    const EditContext scoreEdit(PartSelection(), edit);
    MusicOptions& rules = music.GetEngravingRules();
    const int gap = GetNameGap(music, scoreEdit);
    const auto margin = [gap](int name, int delta) {
        return static_cast<int16_t>(name > 0 ? gap + name + delta : delta);
    };
    const int full = WidestName(music, Instrument::FullName, scoreEdit);
    const int brief = WidestName(music, Instrument::ShortName, scoreEdit);
    rules.SetStaffLeftMarginFullNames(margin(full, rules.GetFullNameWidthDelta()), scoreEdit);
    rules.SetStaffLeftMarginShortNames(margin(brief, rules.GetShortNameWidthDelta()), scoreEdit);
    rules.SetStaffLeftMarginNoNames(
        static_cast<int16_t>((full > 0 ? gap : 0) + rules.GetNoNameWidthDelta()), scoreEdit);
}
