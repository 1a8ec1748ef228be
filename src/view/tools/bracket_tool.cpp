/*
 * Adds a brace, bracket or sub-bracket to the instrument list, with one table giving both the base
 * class its traits and PlaceItem its type.
 */
#include "view/tools/bracket_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "texts/placing.h"

namespace {

struct BracketCommand {
    PlacingToolTraits traits;
    BracketType type;
};
// Indexed by command minus Command::Brace, so the rows must keep the order of the command values,
// and the constructor accepts no others.
constexpr BracketCommand kCommands[] = {
    {{Command::Brace, Texts::Bracket, Texts::ClickToPlaceBracket, Texts::AddBracket, Snap::Nearest,
      false},
     BracketType::Brace},
    {{Command::SubBracket, Texts::Bracket, Texts::ClickToPlaceBracket, Texts::AddBracket,
      Snap::Nearest, false},
     BracketType::SubBracket},
    {{Command::Bracket, Texts::Bracket, Texts::ClickToPlaceBracket, Texts::AddBracket,
      Snap::Nearest, false},
     BracketType::Bracket},
};

} // namespace

BracketTool::BracketTool(const PartSelection& part, ToolOwner& owner, int command)
    : PlacingTool(part, owner, nullptr, kCommands[command - Command::Brace].traits),
      type_(kCommands[command - Command::Brace].type) {}

PlacingTool::Placed BracketTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    Music& music = target.score.GetMusic();
    std::vector<Stave*> staves{&music.GetStaveAt(target.place.stave)};
    const MusicSelectionList& selection = music.GetSelectionList();
    // A click takes one stave. Otherwise a selected range adds its staves below the target, which
    // is already in the list: target 2 with range 1 to 4 gives 2, 3 and 4.
    if (!target.isClick && selection.IsRange())
        for (int stave : selection.GetRange().FilteredStaves(music, target.part))
            if (stave > target.place.stave) staves.push_back(&music.GetStaveAt(stave));
    music.GetInstruments().PlaceBracket(type_, staves, edit);
    // PlaceBracket has done the work, so there is no placed item to report.
    return {};
}
