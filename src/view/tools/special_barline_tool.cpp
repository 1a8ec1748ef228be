/*
 * Places one of several barline types in the system stave. The command picks a row of a table,
 * which gives the base its traits and the tool its type. PlaceItem takes the place from the click
 * or from GetPlaceAtSelection, and moves a start repeat from the end of a bar to the start of the
 * next.
 */
#include "view/tools/special_barline_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/edits/item_placer.h"
#include "score/edits/song_edits.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/special_barline.h"
#include "score/staves/system_stave.h"
#include "texts/placing.h"

namespace {

constexpr PlacingToolTraits Traits(int command) {
    return {command, Texts::Barline, Texts::ClickToPlaceBarline, Texts::AddBarline, Snap::Barline};
}

struct BarlineCommand {
    PlacingToolTraits traits;
    BarlineType type;
};
// The constructor uses command minus OrdinaryBarline as the index, so the rows must follow the
// command numbers without gaps: a difference of 2 picks the start repeat.
constexpr BarlineCommand kCommands[] = {
    {Traits(Command::OrdinaryBarline), BarlineType::Normal},
    {Traits(Command::DoubleBarline), BarlineType::Double},
    {Traits(Command::StartRepeat), BarlineType::StartRepeat},
    {Traits(Command::EndRepeat), BarlineType::EndRepeat},
    {Traits(Command::DashedBarline), BarlineType::Dotted},
    {Traits(Command::FinalBarline), BarlineType::Final},
    {Traits(Command::InvisibleBarline), BarlineType::Invisible},
    {Traits(Command::BarlineBetweenStaves), BarlineType::BetweenStaves},
    {Traits(Command::TickBarline), BarlineType::Ticks},
    {Traits(Command::ShortBarline), BarlineType::Short},
};

} // namespace

// The command must be one of the table's, as the index is not checked. The base keeps a reference
// to the traits, so they have to come from the static table and not from a temporary.
SpecialBarlineTool::SpecialBarlineTool(const PartSelection& part, ToolOwner& owner, int command)
    : PlacingTool(part, owner, nullptr, kCommands[command - Command::OrdinaryBarline].traits),
      type_(kCommands[command - Command::OrdinaryBarline].type) {}

// Only a start repeat belongs to the bar after it.
std::shared_ptr<Item> SpecialBarlineTool::CreateItem() {
    return std::make_shared<SpecialBarline>(type_, type_ == BarlineType::StartRepeat ? kBarStart
                                                                                     : kBarEnd);
}

// Overrides the snap of the traits, which is Snap::Barline in every row.
Snap SpecialBarlineTool::GetSnap() const {
    return type_ == BarlineType::StartRepeat ? Snap::StartBarline : Snap::Barline;
}

PlacingTool::Placed SpecialBarlineTool::PlaceItem(const ToolTarget& target,
                                                  const EditContext& edit) {
    Music& music = target.score.GetMusic();
    BarPlace place = target.isClick ? BarPlace{target.place.bar, target.place.position}
                                    : GetPlaceAtSelection(target);
    // A start repeat at the end of bar 4 becomes one at the start of bar 5. When ReachNextBar
    // gives 0, nothing is placed.
    const bool belongsToNextBar = type_ == BarlineType::StartRepeat && place.position == kBarEnd;
    if (belongsToNextBar) {
        const int next = ReachNextBar(music, place.bar, edit);
        if (next == 0) return {};
        place = {next, kBarStart};
    }
    return {Add(target, music.GetSystemStave(), place.bar,
                std::make_shared<SpecialBarline>(type_, place.position), edit)};
}

// After the selected note; the bars of a passage are enclosed. A selected barline is replaced.
BarPlace SpecialBarlineTool::GetPlaceAtSelection(const ToolTarget& target) const {
    const Music& music = target.score.GetMusic();
    const bool isStart = type_ == BarlineType::StartRepeat;
    const MusicSelectionList& selection = music.GetSelectionList();
    const Selection* const entry = selection.GetFirst(target.part);
    const auto* chord = entry ? As<NoteRest>(entry->GetObject()) : nullptr;
    BarPlace place{target.place.bar, target.place.position};
    // A passage goes before a selected chord. Its end bar is capped at the last bar: with 12 bars,
    // 13 becomes 12.
    if (selection.IsRange()) {
        const SelectionRange& range = selection.GetRange();
        place = isStart ? BarPlace{range.GetStartBar(), kBarStart}
                        : BarPlace{std::min(range.GetEndBar(), music.GetNumBars()), kBarEnd};
    } else if (chord) {
        const Bar& bar = *entry->GetBar();
        const int end = bar.GetNoteRestEnd(*chord);
        // In a bar of length 1024, a chord that ends at 768 puts the barline there; one that ends
        // at 1024 gives kBarEnd, from which PlaceItem carries a start repeat over to the next bar.
        place.position = end < bar.GetLength() ? static_cast<int16_t>(end) : kBarEnd;
    } else if (place.position <= 0) {
        // With no chord selected, a position of 0 or less stands for the bar as a whole, so the
        // barline goes to its edge; positions above 0 stay as they are.
        place.position = isStart ? kBarStart : kBarEnd;
    }
    return place;
}
