/*
 * Owns a score's symbols in one vector whose indices are their numbers, and links symbols that are
 * built from others. A part names its symbol by position; BindSymbols turns that into a plain
 * pointer, so the list has to be filled before it runs. Insert and Remove shift the numbers of
 * later symbols but leave the positions and pointers in parts as they are. RestoreBuiltInSymbols
 * pads the list first and then assigns to entries in place.
 */
#include "score/housestyle/symbol_list.h"

#include "score/housestyle/symbol_parts.h"
#include "score/housestyle/text_style.h"

#include <algorithm>

namespace {

// One more than the highest built-in position, 476, so that padding to this count makes that entry
// exist.
constexpr int kBuiltInCount = 477;

struct BuiltInSymbol {
    uint16_t position;
    const WChar* name;
    uint8_t character;
    int16_t dx;
    int16_t dy;
};

constexpr BuiltInSymbol kMarkers[] = {
    {464, u"Middle of system", 84, 0, -16},      {465, u"End of system", 237, 0, -48},
    {466, u"Middle/end of system", 239, 0, -64}, {467, u"End of page", 238, 0, -32},
    {468, u"Middle system/End page", 0, 0, 0},   {469, u"End of system/page", 237, 0, -48},
    {470, u"Good page break", 254, 0, -32},      {471, u"Bad page break", 255, 0, -32},
    {472, u"Section end", 148, -32, -64},        {473, u"Split multirest", 82, 0, 0},
    {475, u"Auto system break", 214, 0, -48},    {476, u"Suppressed break", 122, 0, -32},
};
constexpr int kEndOfPage = 467;
constexpr int kMiddleOfSystem = 464;
constexpr int kMiddleSystemEndPage = 468;

// These keep what a file has, if it has anything.
constexpr BuiltInSymbol kBreakWarning = {474, u"Bad page break warning", 83, 0, 0};
constexpr BuiltInSymbol kFourBarRepeat = {12, u"Four-bar repeat", 44, 0, 0};
constexpr BuiltInSymbol kBuzzRoll = {78, u"Buzz roll", 55, 0, 0};
constexpr BuiltInSymbol kJazzSigns[] = {{96, u"Scoop", 73, 0, 0},
                                        {97, u"Plop", 74, 0, 0},
                                        {98, u"Doit", 75, 0, 0},
                                        {99, u"Fall", 76, 0, 0},
                                        {100, u"Long fall", 77, 0, 0}};

} // namespace

// A negative position becomes a huge size_t and fails the same comparison as one past the end.
// Entry 0 has to exist: an empty list has nothing to fall back on.
Symbol& SymbolList::At(int position) const {
    return *symbols_[static_cast<size_t>(position) < symbols_.size() ? position : 0];
}

// Compares addresses and not contents, so a copy of a listed symbol gives -1.
int SymbolList::PositionOf(const Symbol& symbol) const {
    const auto place =
        std::find_if(begin(), end(), [&](const auto& s) { return s.get() == &symbol; });
    return place == end() ? -1 : static_cast<int>(place - begin());
}

int SymbolList::PositionOfName(const String& name) const {
    const auto place =
        std::find_if(begin(), end(), [&](const auto& s) { return s->GetName() == name; });
    return place == end() ? -1 : static_cast<int>(place - begin());
}

// Takes positions from 0 to Count(); the last one appends.
void SymbolList::Insert(int position, std::unique_ptr<Symbol> symbol) {
    symbols_.insert(symbols_.begin() + position, std::move(symbol));
}

// The pointer is moved out before its slot is erased, so the symbol lives on and belongs to the
// caller.
std::unique_ptr<Symbol> SymbolList::Remove(int position) {
    std::unique_ptr<Symbol> removed = std::move(symbols_[position]);
    symbols_.erase(symbols_.begin() + position);
    return removed;
}

void SymbolList::PadTo(int count) {
    while (Count() < count)
        Add(std::make_unique<Symbol>());
}

void SymbolList::Clear() {
    // Parts count as uses of other symbols: they have to go before any symbol does.
    for (const auto& symbol : symbols_)
        symbol->SubSymbols().clear();
    symbols_.clear();
}

// Files may name any symbol as a part. What would contain itself, or draw without end, stays out.
void SymbolList::BindSymbols() {
    constexpr int mostSigns = 1000; // that one symbol draws
    constexpr int mostLevels = 32;  // on the way down to a symbol that isn't bound yet
    constexpr int isBeingBound = -1;
    std::vector<int> signs(symbols_.size()); // that each draws; 0: not known yet
    // Walks down through the parts first and returns how many signs a symbol draws, itself
    // included. Each result is kept in signs, so a symbol shared by many others is worked out
    // once.
    const auto bind = [&](const auto& self, size_t place, int level) -> int {
        if (signs[place] != 0) return signs[place];
        // Marked before its parts are visited: a part that leads back here finds -1 and stays
        // unbound, which ends the recursion.
        signs[place] = isBeingBound;
        int sum = 1;
        for (SubSymbol& sub : symbols_[place]->SubSymbols()) {
            sub.symbol = nullptr;
            const size_t part = sub.position < symbols_.size() ? sub.position : 0;
            // The level limit guards the call stack. Parts whose count is known need no further
            // descent and are bound at any level.
            if (level >= mostLevels && signs[part] == 0) continue;
            const int drawn = self(self, part, level + 1);
            // With 600 signs so far, a part that draws 400 is still bound, as 1000 is allowed; one
            // that draws 401 stays null and adds nothing to the sum.
            if (drawn == isBeingBound || sum + drawn > mostSigns) continue;
            sub.symbol = symbols_[part].get();
            sum += drawn;
        }
        return signs[place] = sum;
    };
    for (size_t place = 0; place < symbols_.size(); ++place)
        bind(bind, place, 0);
}

void SymbolList::RestoreBuiltInSymbols(const StyleTable<TextStyle>& styles) {
    PadTo(kBuiltInCount);
    const auto install = [&](const BuiltInSymbol& marker, const StyleId& style) {
        At(marker.position) =
            Symbol(marker.name, marker.character, styles.Find(style), marker.dx, marker.dy);
    };
    for (const BuiltInSymbol& marker : kMarkers)
        install(marker, StyleIds::TextStaffSymbolSpecial);
    // This marker has no character of its own and is drawn from two others. Its parts are added
    // after install has put a new symbol in its place.
    Symbol& both = At(kMiddleSystemEndPage);
    both.AddSubSymbol(SubSymbol(kEndOfPage, 0, 0));
    both.AddSubSymbol(SubSymbol(kMiddleOfSystem, -5, -58));

    // Character 0 counts as a free place here and for the next two; another character keeps the
    // file's symbol.
    if (!At(kBreakWarning.position).GetCharacter())
        install(kBreakWarning, StyleIds::TextStaffSymbolSpecial);
    if (!At(kFourBarRepeat.position).GetCharacter())
        install(kFourBarRepeat, StyleIds::TextStaffSymbolSpecial);
    if (!At(kBuzzRoll.position).GetCharacter())
        install(kBuzzRoll, StyleIds::TextStaffSymbolPercussion);
    for (const BuiltInSymbol& sign : kJazzSigns)
        if (At(sign.position).IsEmpty()) install(sign, StyleIds::TextStaffSymbolPercussion);
}
