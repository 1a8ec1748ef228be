/*
 * Merges the definitions of one house style into another. Entries of style tables find their
 * counterpart by identifier, or by name and kind when a user's identifier is taken by another
 * entry; symbols go by position or content, note styles by name. The counterpart is then changed
 * or left as it is, and an entry without one may be added, as the mode says. Additions and changes
 * receive the edit context. MergeHouseStyle runs the merges so that what an entry refers to comes
 * before the entry itself.
 */
#include "score/housestyle/house_style_merge.h"

#include "score/edit_context.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/numbered_style_edits.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/text_style.h"
#include "score/items/style_mapper.h"

#include <algorithm>
#include <type_traits>

namespace {

// For entries without kinds, such as pens and clefs. The overloads for text styles and lines win
// over this template, but only if they are declared before the templates that call them; declared
// later, they would be passed over without an error.
template <typename Entry>
bool IsSameKind(const Entry&, const Entry&) {
    return true;
}
// The exclusive or leaves the flags in which the two differ, and the mask drops those that don't
// matter. If only one of them has Lyrics, they are of different kinds; a difference in a flag
// outside the mask is ignored.
bool IsSameKind(const TextStyle& a, const TextStyle& b) {
    constexpr uint32_t kind = TextStyle::StaffText | TextStyle::AtNotes | TextStyle::Lyrics |
                              TextStyle::LyricVerse | TextStyle::TimeSignatureText;
    return ((a.GetFlags() ^ b.GetFlags()) & kind) == 0;
}
bool IsSameKind(const LineStyle& a, const LineStyle& b) {
    return a.Category == b.Category;
}

// What was placed before the last change of default positions stays, and counts as unmoved.
template <typename Entry>
void KeepPlacesOf(const Entry&, Entry&) {}
// `look` is the copy of the incoming entry. This has to happen before ChangeStyle, while the
// score's entry still has its old position.
void KeepPlacesOf(const TextStyle& old, TextStyle& look) {
    EditableTypeOptions position = look.GetDefaultPosition();
    position.KeepEarlierPlacesOf(old.GetDefaultPosition());
    look.SetDefaultPosition(position);
}
void KeepPlacesOf(const LineStyle& old, LineStyle& look) {
    look.TypeOptions.KeepEarlierPlacesOf(old.TypeOptions);
}

// Each score numbers the entries of its users: those of one number are the same only when
// they are called the same.
template <typename Entry>
bool IsAnother(const Entry& entry, const Entry& ofSameId) {
    // The program's own identifiers mean the same entry in each score, so an entry that was merely
    // renamed still matches.
    return entry.GetId().IsOfUser() && entry.GetName() != ofSameId.GetName();
}

// Null when no user's entry has this name and kind.
template <typename Entry>
Entry* FindUsersOwn(const StyleTable<Entry>& table, const Entry& like) {
    return table.FindOfName(like.GetName(), [&](const Entry& entry) {
        return entry.GetId().IsOfUser() && IsSameKind(entry, like);
    });
}

// The first style of that name, or -1.
int PositionOf(const HouseStyle::NoteStyleList& styles, const String& name) {
    const auto found = std::find_if(styles.begin(), styles.end(),
                                    [&](const auto& style) { return style->GetName() == name; });
    return found == styles.end() ? -1 : static_cast<int>(found - styles.begin());
}

// The second "Cross" of a list is "Cross (2)".
String NameInList(const HouseStyle::NoteStyleList& styles, size_t position) {
    // Counts only the earlier styles of the same name. In "Cross", "Plain", "Cross" the last one
    // has one before it, so 1 + 1 makes it "Cross (2)", while the first keeps its name.
    const String& name = styles[position]->GetName();
    const auto clashes = std::count_if(styles.begin(), styles.begin() + position,
                                       [&](const auto& style) { return style->GetName() == name; });
    return clashes == 0 ? name : name + u" (" + String(static_cast<int>(clashes) + 1) + u")";
}

// Finds or makes a place in the house style for each symbol of the source. Symbols can be built
// from others, so a symbol's parts are merged before it, and `places_` remembers the results so
// that none is merged twice.
class SymbolMerger {
public:
    SymbolMerger(HouseStyle& house, const SymbolList& source, bool replace, const EditContext& edit)
        : house_(house), source_(source), replace_(replace), edit_(edit),
          places_(static_cast<size_t>(source.Count()), kUnknown) {}

    // Moves the result out, so an object serves for one run.
    std::vector<int> Run() {
        for (int i = 0; i < source_.Count(); ++i)
            Merge(i);
        return std::move(places_);
    }

private:
    static constexpr int kUnknown = -1;

    // The range is checked first because positions also come from the parts of symbols: one beyond
    // the end of the source becomes symbol 0.
    int Merge(int position) {
        if (position >= source_.Count()) return 0;
        if (places_[position] != kUnknown) return places_[position];
        places_[position] = 0; // for a symbol that contains itself
        return places_[position] =
                   position < kBuiltInSymbolCount ? MergeBuiltIn(position) : MergeOwn(position);
    }

    // The position is the same in both lists. Run goes upwards and reaches these before any symbol
    // of a user, so the ones that are lacking are appended in order, each at its own position. An
    // equal symbol causes no edit.
    int MergeBuiltIn(int position) {
        const Symbol& symbol = source_.At(position);
        if (position >= house_.Symbols().Count())
            AddNumberedStyle(house_, std::make_unique<Symbol>(symbol), edit_);
        else if (replace_ && !house_.Symbols().At(position).SameAs(symbol))
            ChangeNumberedStyle(house_, position, symbol, edit_);
        return position;
    }

    // The parts come first: LooksLike compares their positions, which must already be those of the
    // house style.
    int MergeOwn(int position) {
        auto copy = std::make_unique<Symbol>(source_.At(position));
        for (SubSymbol& part : copy->SubSymbols())
            part.position = static_cast<uint16_t>(Merge(part.position));
        const SymbolList& symbols = house_.Symbols();
        // When replacing, a symbol at the same position with the same name counts as the same one
        // and is changed there. Symbols without a name prove nothing by that, and are compared by
        // content below.
        if (replace_ && position < symbols.Count() && copy->GetName().IsNotEmpty() &&
            copy->GetName() == symbols.At(position).GetName()) {
            if (!LooksLike(symbols.At(position), *copy))
                ChangeNumberedStyle(house_, position, *copy, edit_);
            return position;
        }
        // One that looks the same is used again; one with the same name but another look is added
        // beside it.
        for (int i = kBuiltInSymbolCount; i < symbols.Count(); ++i)
            if (LooksLike(symbols.At(i), *copy)) return i;
        // `symbols` refers to the live list, so the count includes the new symbol: with 900
        // before, it is 901 now and the answer is 900.
        AddNumberedStyle(house_, std::move(copy), edit_);
        return symbols.Count() - 1;
    }

    static bool LooksLike(const Symbol& a, const Symbol& b) {
        return a.GetName() == b.GetName() && a.GetCharacter() == b.GetCharacter() &&
               a.GetTextStyle() == b.GetTextStyle() && a.GetDx() == b.GetDx() &&
               a.GetDy() == b.GetDy() &&
               std::ranges::equal(a.SubSymbols(), b.SubSymbols(),
                                  [](const SubSymbol& one, const SubSymbol& other) {
                                      return one.position == other.position && one.Dx == other.Dx &&
                                             one.Dy == other.Dy;
                                  });
    }

    HouseStyle& house_;
    const SymbolList& source_;
    const bool replace_;
    const EditContext& edit_;
    // By position in the source: the position in the house style, or kUnknown until Merge gets
    // there.
    std::vector<int> places_;
};

} // namespace

// Example: the source has a user's entry "Solo" whose identifier belongs to "Cue" here. "Solo" is
// then looked for by name and kind. If it isn't found and the mode lets it be added, it gets a
// derived identifier, and the pair of old and new goes into the answer.
template <typename Entry>
StyleIdChanges MergeStyles(StyleTable<Entry>& table, const StyleTable<Entry>& source,
                           MergeMode mode, const EditContext& edit) {
    StyleIdChanges changes;
    for (const auto& entry : source) {
        Entry* const ofSameId = table.Find(entry->GetId());
        const bool isIdTaken = ofSameId && IsAnother(*entry, *ofSameId);
        Entry* merged = isIdTaken ? FindUsersOwn(table, *entry) : ofSameId;
        if (merged) {
            // An entry of another kind stays as it is, even when replacing.
            const bool isReplaced = mode == MergeMode::Replace && IsSameKind(*merged, *entry);
            if (isReplaced) {
                Entry look(*entry);
                KeepPlacesOf(*merged, look);
                ChangeStyle(table, *merged, look, edit);
            }
            // A replacement can bring in a name that another entry has already. Stave types are
            // checked even if they stay unchanged.
            if (isReplaced || std::is_same_v<Entry, StaveType>) table.MakeNameUnique(*merged);
        } else if (mode != MergeMode::AddCompulsory || entry->IsCompulsory()) {
            merged = AddStyle(table, std::make_unique<Entry>(*entry),
                              isIdTaken ? NewStyleId::Derive : NewStyleId::Keep, edit);
            table.MakeNameUnique(*merged);
        }
        // Entries found under their own identifier, or added with it, need no record.
        if (isIdTaken && merged) changes.emplace_back(entry->GetId(), merged->GetId());
    }
    return changes;
}

// Goes by name and kind even if the identifier exists here, since a user's identifier can mean
// something else in another score. The program's own entries are skipped.
template <typename Entry>
StyleIdChanges FindUsersStyles(const StyleTable<Entry>& table, const StyleTable<Entry>& source) {
    StyleIdChanges changes;
    for (const auto& entry : source) {
        if (!entry->GetId().IsOfUser()) continue;
        const Entry* const found = FindUsersOwn(table, *entry);
        changes.emplace_back(entry->GetId(), found ? found->GetId() : StyleId());
    }
    return changes;
}

std::vector<int> MergeSymbols(HouseStyle& house, const SymbolList& source, bool replace,
                              const EditContext& edit) {
    return SymbolMerger(house, source, replace, edit).Run();
}

void MergeNoteStyles(HouseStyle& house, const HouseStyle::NoteStyleList& source, bool replace,
                     const EditContext& edit) {
    // Without distinct names, the second "Cross" of the source would find the first one, just
    // added, and be taken for it. The search is made anew for each style for that reason.
    for (size_t i = 0; i < source.size(); ++i) {
        auto style = std::make_unique<NoteStyle>(*source[i]);
        style->SetName(NameInList(source, i));
        const int existing = PositionOf(house.NoteStyles(), style->GetName());
        if (existing < 0)
            AddNumberedStyle(house, std::move(style), edit);
        else if (replace)
            ChangeNumberedStyle(house, existing, *style, edit);
    }
}

// Each list is remapped right before its merge, so that the copies made there refer to the score's
// entries. What the merges answer isn't used here, as references go through the mapper. Spacing
// and swing patterns are left out.
void MergeHouseStyle(HouseStyle& house, HouseStyle& source, MergeMode mode,
                     const EditContext& edit) {
    const StyleMapper mapper(source, house);
    const auto remap = [&](const auto& entries) {
        for (const auto& entry : entries)
            entry->RemapStyles(mapper);
    };
    const bool replace = mode == MergeMode::Replace;

    MergeStyles(house.TextStyles(), source.TextStyles(), mode, edit);
    remap(source.Symbols());
    MergeSymbols(house, source.Symbols(), replace, edit);
    remap(source.ClefStyles());
    MergeStyles(house.ClefStyles(), source.ClefStyles(), mode, edit);
    remap(source.LineStyles());
    MergeStyles(house.LineStyles(), source.LineStyles(), mode, edit);
    remap(source.NoteStyles());
    MergeNoteStyles(house, source.NoteStyles(), replace, edit);
    MergeStyles(house.PenStyles(), source.PenStyles(), mode, edit);
    remap(source.StaveTypes());
    MergeStyles(house.StaveTypes(), source.StaveTypes(), mode, edit);
}

// The templates are defined in this file, so they can be linked only for the types listed here.
// Another type of entry needs a line of its own.
#define MERGE_OF(Entry)                                                                            \
    template StyleIdChanges MergeStyles(StyleTable<Entry>&, const StyleTable<Entry>&, MergeMode,   \
                                        const EditContext&);                                       \
    template StyleIdChanges FindUsersStyles(const StyleTable<Entry>&, const StyleTable<Entry>&);
MERGE_OF(TextStyle)
MERGE_OF(PenStyle)
MERGE_OF(LineStyle)
MERGE_OF(ClefStyle)
MERGE_OF(StaveType)
