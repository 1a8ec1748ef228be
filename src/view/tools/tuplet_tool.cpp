/*
 * Turns the notes from a clicked or selected place on into a tuplet. OnScoreClick turns away
 * clicks without a place and leaves the others to PlacingTool. PlaceItem finds the bar and the
 * voice, has MakeTuplet create the tuplet and give it the look of the ratio, and then moves note
 * input on or selects the tuplet. MakeTuplet is static, so it works without a tool object.
 */
#include "view/tools/tuplet_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "texts/editing.h"
#include "texts/placing.h"
#include "view/tool_owner.h"
#include "view/tools/note_rest_tool.h"

#include <algorithm>
#include <bit>

static constexpr PlacingToolTraits kTraits{
    Command::Tuplet,  Texts::Tuplet, Texts::ClickToPlaceTuplet,
    Texts::AddTuplet, Snap::Tuplet,  false};

TupletTool::TupletTool(const PartSelection& part, ToolOwner& owner, const Ratio& ratio)
    : PlacingTool(part, owner, nullptr, kTraits), ratio_(ratio) {}

void TupletTool::OnScoreClick(const ToolClick& click, ToolResult& result) {
    if (!FindPlace(click)) return ShowMessage(Texts::ClickOnStave);
    PlacingTool::OnScoreClick(click, result);
}

int TupletTool::GetUsualTime(int notes) {
    // An even power of two gets half as many again: 4 notes stand in the time of 6, 8 in that of
    // 12. Other numbers get the largest power of two within them: 9 gives 8. Numbers below 2 give
    // 0 before the cast, so a negative one never becomes a huge unsigned value.
    if (notes == 2 || notes == 4 || notes == 8) return notes / 2 * 3;
    return notes > 1 ? static_cast<int>(std::bit_floor(static_cast<unsigned>(notes))) : 0;
}

TupletTool::Ratio& TupletTool::LastRatio() {
    static Ratio last;
    return last;
}

// Whether a chord is the end of a longer one that was just typed across a barline. The tuplet would
// have to begin with the whole note.
static bool IsEndOfTypedNote(const Bar& bar, int16_t position, uint8_t voice,
                             const ToolOwner& owner) {
    const NoteRestTool* const tool = NoteRestTool::GetChosen(owner);
    if (!owner.IsNoteInputActive() || !tool) return false;
    const NoteRest* const chord = bar.FindNoteRestAt(position, voice);
    const int typed = tool->GetModel().GetDuration();
    return chord && typed > chord->GetDuration() && IsHeldChord(*chord);
}

Tuplet* TupletTool::MakeTuplet(Bar& bar, int16_t position, uint8_t voice, const Ratio& ratio,
                               const ToolOwner& owner, const EditContext& edit) {
    // This comes before the editor is made, so a refusal leaves the bar as it is.
    if (IsEndOfTypedNote(bar, position, voice, owner)) return nullptr;
    BarEditor editor(bar, bar.GetStave().GetMusic().GetMeter(bar.GetIndex()), edit);
    Tuplet* const tuplet = editor.CreateTuplet(position, voice, ratio.notes, ratio.inTimeOf);
    if (!tuplet) return nullptr;
    const BarEditContext context = bar.Context(edit);
    tuplet->SetNumberFormat(ratio.format, context);
    tuplet->SetBracketMode(ratio.bracket, context);
    tuplet->SetFixedSpan(ratio.hasFixedSpan, context);
    return tuplet;
}

PlacingTool::Placed TupletTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    Music& music = target.score.GetMusic();
    Stave& stave = music.GetStaveAt(target.place.stave);
    Bar& bar = *stave.GetBarAt(target.place.bar);
    const int16_t position = std::max<int16_t>(target.place.position, 0);
    // One voice is needed, so only the highest bit that is set stays: 6 (binary 110) gives 4.
    const auto voice = static_cast<uint8_t>(std::bit_floor(unsigned{target.voices}));
    Tuplet* const tuplet = MakeTuplet(bar, position, voice, ratio_, GetOwner(), edit);
    if (!tuplet) return {nullptr, Texts::NoRoomForTuplet};
    // What is typed next goes into the tuplet, behind the note that it begins with.
    const NoteRest* const first = bar.FindNoteRestAt(position, voice);
    // A rest at the beginning is still to be filled, so input stays at the position itself.
    const int next = first && first->HasNotes() ? bar.GetNoteRestEnd(*first) : position;
    if (GetOwner().IsNoteInputActive())
        GetOwner().ViewToolFeedback(edit, target.place.stave,
                                    {bar.GetIndex(), static_cast<int16_t>(next)});
    else
        music.GetSelectionList().SelectItem(stave, bar, *tuplet, 0, edit);
    return {tuplet};
}
