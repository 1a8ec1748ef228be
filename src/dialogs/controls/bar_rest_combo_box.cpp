/*
 * Offers a fixed table of symbols in a drop-down list. The row is the index into that table, and
 * this one relation carries the filling, the selecting, the reading back and the drawing.
 */
#include "dialogs/controls/bar_rest_combo_box.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/symbol.h"
#include "score/music.h"

#include <algorithm>
#include <iterator>

namespace {

// Nothing, a repeat of the bar before, the rests of a semibreve and a breve.
constexpr int kSymbols[] = {0, MusicSymbol::BarRepeat, MusicSymbol::SemibreveRest,
                            MusicSymbol::BreveRest};

} // namespace

// The list is cleared first, so that a second call does not double the rows. Their text is just
// the row number; what the user sees comes from DrawEntry.
void BarRestComboBox::SetMusic(Music& music) {
    MusicComboBox::SetMusic(music);
    Clear();
    for (size_t i = 0; i < std::size(kSymbols); ++i)
        AddString(String(static_cast<int>(i)));
}

void BarRestComboBox::SetSymbol(int symbol) {
    const auto* const found = std::ranges::find(kSymbols, symbol);
    SetSelection(found == std::end(kSymbols) ? -1 : static_cast<int>(found - kSymbols));
}

int BarRestComboBox::GetSymbol() const {
    const int row = GetSelection();
    // No selection passes through as its negative row, and a row behind the table counts as its
    // last entry.
    return row < 0 ? row : kSymbols[std::min<size_t>(row, std::size(kSymbols) - 1)];
}

void BarRestComboBox::DrawEntry(MusicPainter& painter, int row, int width, int height) const {
    const Symbol& symbol = GetMusic().GetHouseStyle().Symbols().At(kSymbols[row]);
    const SymbolExtents& extents = symbol.GetExtents({});
    // DrawCentred centres only sideways, so the height is worked out here: with a row of 100 and
    // extents of 10 and 30 the symbol is drawn at 50 - 20 = 30.
    DrawCentred(painter, &symbol, width / 2, height / 2 - (extents.top + extents.bottom) / 2);
}
