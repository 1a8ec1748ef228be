#include "view/tools/tuplet_tool.h"

#include "commands/command.h"
#include "core/resource_number.h"
#include "document/score.h"
#include "score/bar.h"
#include "score/bar_editor.h"
#include "score/beam_groups.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/stave.h"
#include "view/tool_owner.h"

#include <algorithm>
#include <bit>

static constexpr PlacingToolTraits kTraits{Command::Tuplet, 18024_text,   4503_text,
                                           5033_text,       Snap::Tuplet, false};

TupletTool::TupletTool(const PartSelection& part, ToolOwner& owner, const Ratio& ratio)
    : PlacingTool(part, owner, nullptr, kTraits), ratio_(ratio) {}

void TupletTool::OnScoreClick(const ToolClick& click, ToolResult& result) {
    if (!FindPlace(click)) return ShowMessage(4023_text);
    PlacingTool::OnScoreClick(click, result);
}

PlacingTool::Placed TupletTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    Music& music = target.score.GetMusic();
    Stave& stave = music.GetStaveAt(target.place.stave);
    Bar& bar = *stave.GetBarAt(target.place.bar);
    const int16_t position = std::max<int16_t>(target.place.position, 0);
    const auto voice = static_cast<uint8_t>(std::bit_floor(unsigned{target.voices}));
    BarEditor editor(bar, music.GetMeter(bar.GetIndex()), edit);
    Tuplet* const tuplet =
        editor.CreateTuplet(position, voice, ratio_.notes, ratio_.inTimeOf, ratio_.unit);
    if (!tuplet) return {nullptr, 4022_text};
    const BarEditContext context = bar.Context(edit);
    tuplet->SetNumberFormat(ratio_.format, context);
    tuplet->SetBracketMode(ratio_.bracket, context);
    tuplet->SetFixedSpan(ratio_.hasFixedSpan, context);
    // What is typed next goes into the tuplet.
    if (GetOwner().IsNoteInputActive())
        GetOwner().ViewToolFeedback(edit, target.place.stave, {bar.GetIndex(), position});
    else
        music.GetSelectionList().SelectItem(stave, bar, *tuplet, 0, edit);
    return {tuplet};
}
