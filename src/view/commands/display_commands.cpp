#include "view/commands/display_commands.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "score/edits/transposing_score.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/stave.h"
#include "score/undo/edit_history.h"
#include "view/focus/goto_policies.h"
#include "view/score_view.h"

#include <algorithm>
#include <vector>

namespace {

std::vector<const StaveBase*> SelectedStaves(const ScoreView& view) {
    const Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    std::vector<const StaveBase*> staves;
    if (selection.IsRange()) {
        for (const int number : selection.GetRange().FilteredStaves(music, view.GetPart()))
            if (number >= 0) staves.push_back(&music.GetStaveAt(number));
        return staves;
    }
    MusicSelectionListIterator walk(view.GetPart(), selection);
    while (const Selection* entry = walk.Next())
        if (entry->GetStave() && music.GetStaveNumber(*entry->GetStave()) >= 0)
            staves.push_back(entry->GetStave());
    return staves;
}

} // namespace

void ToggleTransposingScore(ScoreView& view) {
    Music& music = view.GetMusic();
    const ScopedEdit edit(music, ResId(5085_text).GetString(), view.GetPart().part);
    SetTransposingScore(music, !music.GetEngravingRules().GetTransposingScore(view.GetPart()),
                        edit);
}

void ToggleFocusOnStaves(ScoreView& view) {
    Music& music = view.GetMusic();
    MusicOptions& rules = music.GetEngravingRules();
    const bool isOn = rules.GetFocusOnStaves(view.GetPart());
    const std::vector<const StaveBase*> selected = SelectedStaves(view);
    if (!isOn && selected.empty()) return view.ShowTextMessage(4165_text);
    {
        const ScopedEdit edit(music, ResId(5081_text).GetString(), view.GetPart().part);
        for (const auto& stave : music.Staves()) {
            if (isOn) break;
            const bool isSelected =
                std::find(selected.begin(), selected.end(), stave.get()) != selected.end();
            stave->SetShowInFocus(isSelected, edit);
        }
        rules.SetFocusOnStaves(!isOn, edit);
    }
    view.ApplyFocusPolicy(
        std::make_unique<GotoSelectionFocusPolicy>(GotoSelectionFocusPolicy::Start));
}

// The same staves as last time.
void ToggleFocusKeepingStaves(ScoreView& view) {
    Music& music = view.GetMusic();
    MusicOptions& rules = music.GetEngravingRules();
    const ScopedEdit edit(music, ResId(5025_text).GetString(), view.GetPart().part);
    rules.SetFocusOnStaves(!rules.GetFocusOnStaves(view.GetPart()), edit);
}
