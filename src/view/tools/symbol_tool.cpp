/*
 * Makes the item for one symbol and adds it to the score. The symbol is looked up by its index in
 * the house style when it is placed, and the item then refers to it there. From that point
 * PlaceItem follows one of two paths: onto the system stave at a default height, or onto the stave
 * of the target at the height of the place, with the voices that FindVoices picks.
 */
#include "view/tools/symbol_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/engraving/chord_surroundings.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/symbol_list.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/system_stave.h"
#include "score/symbols/symbol_item.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{
    Command::SymbolTool, Texts::Symbol, Texts::ClickToPlaceSymbol, Texts::AddSymbol, Snap::Symbol};

// A sign at a note belongs to its voice where several share the stave.
static uint8_t FindVoices(const ToolTarget& target, const Bar& bar) {
    // A rest or an empty place leaves the sign to all voices, and the test for null comes first
    // because Find needs a real note.
    const NoteRest* const note = bar.FindNoteRestAt(target.place.position, target.voices);
    const bool sharesStave =
        note && note->HasNotes() && SurroundingsFinder(target.part).Find(*note, bar).sharesStave;
    return sharesStave ? note->Voices() : kAllVoices;
}

SymbolTool::SymbolTool(const PartSelection& part, ToolOwner& owner, const Score& score, int symbol,
                       uint8_t size, bool isForSystem)
    : PlacingTool(part, owner, &score, kTraits), symbol_(symbol), size_(size),
      isForSystem_(isForSystem) {}

PlacingTool::Placed SymbolTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    const Music& music = target.score.GetMusic();
    Symbol& symbol = music.GetHouseStyle().Symbols().At(symbol_);
    const auto [stave, bar, position, dx, dy] = target.place;
    if (isForSystem_) {
        // The dy of the place is not used for the system: the height follows from the symbol and
        // the engraving rules, so the place only decides the bar, the position and dx.
        const int height = SystemSymbolItem::GetDefaultDy(&symbol, music.GetEngravingRules());
        return {Add(target, music.GetSystemStave(), bar,
                    std::make_shared<SystemSymbolItem>(&symbol, position, static_cast<int16_t>(dx),
                                                       height, size_),
                    edit)};
    }
    StaveBase& own = GetStave(target);
    const uint8_t voices = FindVoices(target, *own.GetBarAt(bar));
    return {Add(target, own, bar,
                std::make_shared<SymbolItem>(&symbol, position, voices, static_cast<int16_t>(dx),
                                             static_cast<int16_t>(dy), size_),
                edit)};
}
