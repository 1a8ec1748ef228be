/*
 * Decides which staves a teaching keyboard follows. A choice stored with the score wins; otherwise
 * the staves are guessed from lyrics first, and from keyboard instruments or brackets when nothing
 * is sung. The score is only read, and stave numbers are places in its list of staves, from the
 * top.
 */
#include "document/guide_staves.h"

#include "document/pellux_options.h"
#include "score/bars/bar.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/bracket_kind.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

bool HasLyrics(const Stave& stave) {
    return std::ranges::any_of(stave.Bars(), [](const auto& bar) {
        const auto& items = bar->Items();
        return std::any_of(items.begin(), items.end(),
                           [](const Item* item) { return item->TypeId() == TypeCode::LyricItem; });
    });
}

// A stave without a type counts as pitched.
bool IsPitched(const Stave& stave) {
    const StaveType* const type = stave.GetInitialStaveType();
    return !type || type->Category == StaveType::Pitched;
}

// The first keyboard, else the first two pitched staves under a bracket.
std::vector<Stave*> FindKeyboardStaves(const Music& music) {
    const BracketKind* const keyboards = FindBracketKind(u"KeyboardBracket");
    // The first keyboard ends the search even if it has one stave, so callers have to check how
    // many they get.
    for (const auto& instrument : music.GetInstruments().GetInstruments())
        if (instrument->GetBracketGroup() == keyboards) return instrument->GetStaves();
    for (const auto& bracket : music.GetInstruments().GetBrackets()) {
        const std::vector<Stave*>& staves = bracket->GetStaves();
        if (staves.size() > 1 && IsPitched(*staves[0]) && IsPitched(*staves[1]))
            return {staves[0], staves[1]};
    }
    return {};
}

} // namespace

int FindSungStave(const Music& music, int melody) {
    const auto& staves = music.Staves();
    // A stored number can be -1, or too high for this score, so it is checked before it is used as
    // an index.
    const bool isKnown = melody >= 0 && melody < music.GetNumStaves();
    if (isKnown && HasLyrics(*staves[static_cast<size_t>(melody)])) return melody;
    const auto found =
        std::ranges::find_if(staves, [](const auto& stave) { return HasLyrics(*stave); });
    return found == staves.end() ? -1 : static_cast<int>(found - staves.begin());
}

GuideStaves DefaultGuideStaves(const Music& music) {
    const int count = music.GetNumStaves();
    if (count == 0) return {};
    const int sung = FindSungStave(music, -1);
    if (sung >= 0 && count == 1) return {.melody = sung};
    // A song has its singer above the piano.
    if (sung >= 0) {
        // The hands depend on the number of staves alone: 3 or more give 1 and 2, while 2 give 0
        // and 1, as there is no stave 2.
        const int right = count > 2 ? 1 : 0;
        return {.melody = sung, .useHands = true, .rightHand = right, .leftHand = right + 1};
    }
    const std::vector<Stave*> hands = FindKeyboardStaves(music);
    // Covers both no keyboard and one with a single stave: the top stave is then followed alone.
    if (hands.size() < 2) return {.melody = 0};
    return {.melody = 0,
            .useHands = true,
            .rightHand = music.GetStaveNumber(*hands[0]),
            .leftHand = music.GetStaveNumber(*hands[1])};
}

GuideStaves GetGuideStaves(const PelluxOptions& options, const Music& music) {
    // Without the flag none of the stored numbers is read.
    if (!options.GetFlag(PelluxOptions::kGuideTracksSet)) return DefaultGuideStaves(music);
    return {.melody = options.GetStave(PelluxOptions::kMelodyStave),
            .useHands = options.GetFlag(PelluxOptions::kUseGuideTracks),
            .rightHand = options.GetStave(PelluxOptions::kRightHandStave),
            .leftHand = options.GetStave(PelluxOptions::kLeftHandStave)};
}
