/*
 * Holds the staves of the system being drawn and answers which of them are shown at the current
 * bar. BeginSystem has to come first for each system; the queries then combine its list with the
 * bar and part of the base class. Staves that GetSystemObjectStave returns point into that list,
 * so they don't outlast the next BeginSystem.
 */
#include "score/bars/system_stave_state.h"

#include "score/bars/system_item_positions.h"
#include "score/housestyle/stave_type.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"

#include <algorithm>

const DrawnStave* FindDrawn(std::span<const DrawnStave> staves, const StaveBase* stave) {
    const auto drawn = std::ranges::find(staves, stave, &DrawnStave::stave);
    return drawn == staves.end() ? nullptr : &*drawn;
}

void SystemStaveState::BeginSystem(std::vector<DrawnStave> staves, int firstBar, int startX,
                                   bool startsSection, int pageNumber) {
    staves_ = std::move(staves);
    firstBar_ = firstBar;
    startX_ = startX;
    startsSection_ = startsSection;
    pageNumber_ = pageNumber;
}

const StaveType* SystemStaveState::GetStaveTypeOf(const DrawnStave& drawn,
                                                  int16_t position) const {
    return drawn.stave->GetStaveTypeAt(GetBarIndex(), position, GetPart());
}

bool SystemStaveState::IsShown(const DrawnStave& drawn) const {
    const StaveType* const type = GetStaveTypeOf(drawn);
    // Only a type with no lines hides a stave; one without any type is shown.
    return !type || type->StaveLines > 0;
}

const DrawnStave* SystemStaveState::GetSystemObjectStave(int place) const {
    const MusicOptions* const rules = GetEngravingRules();
    const bool atBottom =
        place == SystemItemPositions::kBelowSystem && rules && rules->GetBottomSection(GetPart());
    // The last stave is taken here whatever its place bits say. Without staves there is nothing
    // before the end to step back to, hence the check.
    auto drawn = atBottom && !staves_.empty()
                     ? std::prev(staves_.end())
                     : std::find_if(staves_.begin(), staves_.end(), [place](const auto& stave) {
                           return stave.places >> place & 1;
                       });
    // Goes on downwards only: if the last stave is hidden, the result is null, even when staves
    // above it are shown.
    drawn =
        std::find_if(drawn, staves_.end(), [this](const auto& stave) { return IsShown(stave); });
    return drawn == staves_.end() ? nullptr : &*drawn;
}
