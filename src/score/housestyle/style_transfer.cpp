/*
 * Copies to one score the definitions it lacks from another. TransferStyles may first strip the
 * source of what nobody uses; Transfer then goes through the kinds of style, asks one shared
 * StyleMapper what the target already has, points each copy at the target's own styles and adds
 * it. The source changes as well: it can lose definitions and get new names.
 */
#include "score/housestyle/style_transfer.h"

#include "score/edit_context.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/numbered_style_edits.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/text_style.h"
#include "score/items/style_mapper.h"
#include "score/music.h"

#include <memory>
#include <vector>

namespace {

constexpr size_t kMaxNoteStyles = 64; // notes have no higher numbers

template <typename Style>
void DropUnused(StyleTable<Style>& table) {
    // Backwards, as each removal moves the later entries down by one.
    for (int i = table.Count() - 1; i >= 0; --i)
        if (!table.At(i).IsInUse()) table.Remove(table.At(i).GetId());
}

// From the styles down to what they refer to: what only unused ones need isn't needed.
void DropUnused(HouseStyle& house) {
    DropUnused(house.StaveTypes());
    DropUnused(house.LineStyles());
    DropUnused(house.ClefStyles());
    for (const auto& style : house.NoteStyles())
        for (int slot = 0; slot < NoteStyle::SlotCount && !style->IsInUse(); ++slot)
            style->SetNotehead(slot, nullptr);
    // Symbols keep their places, because parts refer to them by position. An unused one is emptied
    // instead, which ends its uses of other symbols and of its text style; emptying the one at 9
    // can so free the one at 4 later in this loop.
    for (int i = house.Symbols().Count() - 1; i >= 0; --i) {
        Symbol& symbol = house.Symbols().At(i);
        if (symbol.IsInUse()) continue;
        symbol.SubSymbols().clear();
        symbol.SetTextStyle(nullptr);
    }
    DropUnused(house.TextStyles());
}

class Transfer {
public:
    Transfer(Music& from, Music& to, StylesToTransfer which, const EditContext& edit)
        : from_(from.GetHouseStyle()), to_(to.GetHouseStyle()), mapper_(from, to), which_(which),
          edit_(edit) {}

    // The order matters: RemapStyles can only point a copy at styles that the target has by then,
    // so text styles come before the symbols drawn with them.
    void Run() {
        AddMissing(to_.TextStyles(), from_.TextStyles());
        AddMissingSymbols();
        AddMissing(to_.ClefStyles(), from_.ClefStyles());
        AddMissing(to_.LineStyles(), from_.LineStyles());
        AddMissingNoteStyles();
        AddMissing(to_.StaveTypes(), from_.StaveTypes());
    }

private:
    template <typename Style>
    void AddMissing(StyleTable<Style>& table, const StyleTable<Style>& source) {
        for (const auto& style : source) {
            const bool isNewId = !table.Find(style->GetId());
            const bool isAdded = isNewId && which_ == StylesToTransfer::All;
            // With All, an unknown identifier is reason enough to copy. Otherwise a match ends the
            // matter, and a style without one gets a derived identifier if the target already uses
            // its own for something else.
            if (!isAdded && mapper_.FindSame(*style)) continue;
            auto copy = std::make_unique<Style>(*style);
            copy->RemapStyles(mapper_);
            Style* const added = AddStyle(table, std::move(copy),
                                          isNewId ? NewStyleId::Keep : NewStyleId::Derive, edit_);
            if (!added) continue;
            table.MakeNameUnique(*added);
            style->SetName(added->GetName()); // by which the mapper finds it
        }
    }

    // Parts of symbols are known by their positions, which are others here.
    void AddMissingSymbols() {
        // New positions by old ones, complete before anything is added, since a part may refer to
        // a symbol further down. If the target has 200 symbols, the first missing one gets 200 and
        // the next 201, so the second loop must add them in the same order.
        std::vector<int> positions;
        std::vector<const Symbol*> missing;
        for (const auto& symbol : from_.Symbols()) {
            const Symbol* const same = mapper_.FindSame(*symbol);
            const bool isWanted = which_ == StylesToTransfer::All || symbol->IsInUse();
            if (same || !isWanted) {
                positions.push_back(same ? to_.Symbols().PositionOf(*same) : 0);
                continue;
            }
            positions.push_back(to_.Symbols().Count() + static_cast<int>(missing.size()));
            missing.push_back(symbol.get());
        }
        for (const Symbol* symbol : missing) {
            auto copy = std::make_unique<Symbol>(*symbol);
            copy->RemapStyles(mapper_);
            for (SubSymbol& part : copy->SubSymbols())
                if (part.position < positions.size())
                    part.position = static_cast<uint16_t>(positions[part.position]);
            AddNumberedStyle(to_, std::move(copy), edit_);
        }
    }

    void AddMissingNoteStyles() {
        for (size_t i = 0; i < from_.NoteStyles().size(); ++i) {
            const NoteStyle& style = *from_.NoteStyles()[i];
            const bool isWanted = which_ == StylesToTransfer::All || style.IsInUse();
            if (!isWanted || mapper_.MapNoteStyleIndex(static_cast<int>(i)) >= 0) continue;
            if (to_.NoteStyles().size() >= kMaxNoteStyles) return;
            auto copy = std::make_unique<NoteStyle>(style);
            copy->RemapStyles(mapper_);
            AddNumberedStyle(to_, std::move(copy), edit_);
        }
    }

    HouseStyle& from_;
    HouseStyle& to_;
    StyleMapper mapper_;
    StylesToTransfer which_;
    const EditContext& edit_;
};

} // namespace

void TransferStyles(Music& from, Music& to, StylesToTransfer which, const EditContext& edit) {
    // Has to come before Transfer, whose loops over the style tables don't ask again whether a
    // style is in use.
    if (which == StylesToTransfer::Used) DropUnused(from.GetHouseStyle());
    Transfer(from, to, which, edit).Run();
}
