/*
 * Shows symbols as a grid inside a list view whose items are whole rows of cells. A symbol's index
 * is row * columns_ + column, and clicks, keys and drawing all convert with that formula. Each row
 * is painted once, without a selection, into a cached picture, and the selected cell is then drawn
 * over it on the screen. The painter is borrowed from the dialog, so its surface and forced colour
 * are reset after use. When symbols are added or removed, Fill has to run again, since the number
 * of rows is fixed there.
 */
#include "dialogs/styles/symbol_list_control.h"

#include "graphics/gui_font.h"
#include "graphics/memory_surface.h"
#include "platform/common_controls.h"
#include "platform/window.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/symbol_category.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/painting/music_painter.h"

#include <algorithm>

namespace {

constexpr int kSymbolColumns = 16;
constexpr int kColumnsOfNames = 3;
// Names take 3 cells and symbols 16, so one of the 20 is left over. A control 600 pixels wide gets
// cells of 30, names of 90 and a grid of 480, with 30 to spare.
constexpr int kCellsInWidth = 20; // with room for the scroll bar
constexpr int kCharacters = 256;
constexpr int kPageRows = 6;
constexpr int kNameMargin = 4;
constexpr int kBaseline = 4; // of a name, below the middle of its letters

constexpr float kScale = 4;       // 1/32 spaces a pixel
constexpr float kRoomInCell = 28; // eighths of a pixel that a symbol may fill, in 1/32 spaces
constexpr GuiColor kSelectedColour = 0xE01C1C;

} // namespace

SymbolListControl::SymbolListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                                     MusicPainter& painter, Content content)
    : ListViewControl(dialog, callback, id), painter_(painter), content_(content) {
    if (content == Content::Symbols) {
        columns_ = kSymbolColumns;
        cellWidth_ = GetWidth() / kCellsInWidth;
        namesWidth_ = kColumnsOfNames * cellWidth_;
    } else {
        cellWidth_ = kUsualCellWidth;
        // At least one column, because Fill and Select divide by columns_.
        columns_ = std::max((GetWidth() - GetSystemMetrics(SM_CXVSCROLL)) / cellWidth_, 1);
        namesWidth_ = 0;
        // The counter is an int because a uint8_t would wrap after 255 and the loop would not end.
        // The symbols have no text style until SetCharacterStyle gives them one.
        for (int code = 0; code < kCharacters; ++code)
            characters_.push_back(std::make_unique<Symbol>(String(), static_cast<uint8_t>(code),
                                                           nullptr, int16_t{0}, int16_t{0}));
    }
    SetColumns({{namesWidth_ + columns_ * cellWidth_, String(), ListViewColumn::kLeft}});
    Fill();
}

SymbolListControl::~SymbolListControl() = default;

// For symbols this is read from the house style at each call, so it can already differ from the
// rows that the last Fill inserted.
int SymbolListControl::GetCount() const {
    return content_ == Content::Characters ? kCharacters
                                           : painter_.GetMusic()->GetHouseStyle().Symbols().Count();
}

const Symbol& SymbolListControl::GetSymbol(int index) const {
    return content_ == Content::Characters
               ? *characters_[static_cast<size_t>(index)]
               : painter_.GetMusic()->GetHouseStyle().Symbols().At(index);
}

void SymbolListControl::Fill() {
    selected_ = -1;
    pictures_.clear();
    SetRedraw(false);
    ClearItems();
    // Rounds up, so that a partly filled last row counts: 33 symbols in 16 columns give (33 + 15)
    // / 16 = 3 rows.
    const int rows = (GetCount() + columns_ - 1) / columns_;
    for (int row = 0; row < rows; ++row)
        InsertItem(row, 0);
    SetRedraw(true);
}

void SymbolListControl::SetCharacterStyle(TextStyle* style, int selected) {
    for (const auto& character : characters_)
        character->SetTextStyle(style);
    // The cached rows still show the characters in the previous font.
    pictures_.clear();
    Select(selected);
}

// --- Which one is selected ---

void SymbolListControl::Select(int index) {
    // An index past the end selects nothing, so callers may pass a remembered index or one whose
    // symbol has just been deleted. The callback is not told; ItemClicked and MoveByKey do that
    // themselves.
    selected_ = index < GetCount() ? index : -1;
    SelectItem(selected_ < 0 ? -1 : selected_ / columns_); // scrolls to it
    Invalidate();
}

void SymbolListControl::ItemClicked(POINT client, KeyCode) {
    int row = 0, unused = 0;
    int clicked = -1;
    // The names are excluded before dividing, because integer division rounds towards zero: with
    // names of 90 pixels and cells of 30, a click at 85 would give -5 / 30 = 0, the first column.
    if (client.x >= namesWidth_ && HitTest(client, row, unused)) {
        const int column = (client.x - namesWidth_) / cellWidth_;
        // Without this test, a click to the right of the grid would count as a cell of the next
        // row.
        if (column < columns_) clicked = row * columns_ + column;
    }
    // The last row may have fewer symbols than columns. A click on no symbol clears the selection
    // and is reported too.
    selected_ = clicked < GetCount() ? clicked : -1;
    Invalidate();
    NotifyChanged();
}

bool SymbolListControl::MoveByKey(WPARAM key) {
    const int last = GetCount() - 1;
    int index = std::max(selected_, 0);
    switch (key) {
    case VK_LEFT:
        index -= 1;
        break;
    case VK_RIGHT:
        index += 1;
        break;
    case VK_UP:
        index -= columns_;
        break;
    case VK_DOWN:
        index += columns_;
        break;
    case VK_PRIOR:
        // Stops in the top row of the same column: from 40 with 16 columns, 40 - 96 is negative,
        // so 40 % 16 = 8 is taken.
        index = std::max(index - kPageRows * columns_, index % columns_);
        break;
    case VK_NEXT:
        index = std::min(index + kPageRows * columns_, last);
        break;
    case VK_HOME:
        index = 0;
        break;
    case VK_END:
        index = last;
        break;
    default:
        return false;
    }
    // A step off either end is dropped, not clamped. In an empty list last is -1, so no key
    // selects anything.
    if (index >= 0 && index <= last) {
        // With nothing selected, index started from 0 as if the first symbol were selected; Right
        // would skip to the second one without this.
        Select(selected_ < 0 && key != VK_END ? 0 : index);
        NotifyChanged();
    }
    return true;
}

LRESULT SymbolListControl::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // Keys that move the selection are kept from the base class even when the selection stays put,
    // since the list view would otherwise move by whole rows.
    if (message == WM_KEYDOWN && MoveByKey(wParam)) return 0;
    return ListViewControl::HandleControlMessage(message, wParam, lParam);
}

// --- Drawing ---

RECT SymbolListControl::GetCell(int column, int height) const {
    const int left = namesWidth_ + column * cellWidth_;
    return {left, 0, left + cellWidth_, height};
}

void SymbolListControl::OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT,
                                   UINT_PTR) {
    const SIZE size{place.right - place.left, place.bottom - place.top};
    if (row < 0 || size.cx <= 0 || size.cy <= 0) return;
    surface.CopyFrom(place, GetPicture(row, surface, size), POINT{0, 0});
    if (selected_ >= 0 && selected_ / columns_ == row) DrawSelectedCell(surface, place);
}

const MemorySurface& SymbolListControl::GetPicture(int row, const GraphicSurface& like, SIZE size) {
    // A changed text style can alter any row, so all pictures go. This lets a dialog that changed
    // text styles merely invalidate the list.
    if (stylesVersion_ != TextStyle::GetStylesVersion()) pictures_.clear();
    stylesVersion_ = TextStyle::GetStylesVersion();
    // The lookup inserts an empty entry for a row not seen before, which is then painted below.
    std::unique_ptr<MemorySurface>& picture = pictures_[row];
    if (!picture) {
        picture = std::make_unique<MemorySurface>(like, size.cx, size.cy);
        DrawRow(row, *picture, size);
    }
    return *picture;
}

void SymbolListControl::DrawRow(int row, MemorySurface& picture, SIZE size) {
    picture.FillRect(RECT{0, 0, size.cx, size.cy}, GuiColors::White);
    if (content_ == Content::Symbols) DrawCategory(row, picture, size);
    const int first = row * columns_;
    const int count = std::min(columns_, GetCount() - first);
    for (int column = 0; column < count; ++column)
        picture.DrawRectangle(GetCell(column, size.cy), MakePen(GuiColors::Black, 1));
    painter_.SetSurface(&picture);
    for (int column = 0; column < count; ++column)
        DrawSymbol(GetSymbol(first + column), size, GetCell(column, size.cy));
    // The painter outlives the pictures, so it must not keep pointing at one of them.
    painter_.SetSurface(nullptr);
}

void SymbolListControl::DrawCategory(int row, MemorySurface& picture, SIZE size) {
    const GuiFont font(GetFont());
    for (const auto& category : painter_.GetMusic()->GetHouseStyle().SymbolCategories()) {
        // A name appears only beside a row that its category begins: with 16 columns, a start
        // index of 32 puts it at row 2.
        if (category->StartIndex != row * columns_) continue;
        const int width = font.MeasureStringWidth(picture, category->Name);
        picture.DrawString(std::max(namesWidth_ - width - kNameMargin, 0), size.cy / 2 + kBaseline,
                           category->Name, font, GuiColors::Black);
    }
}

// In the middle of its cell; smaller when it would not fit.
void SymbolListControl::DrawSymbol(const Symbol& symbol, SIZE picture, const RECT& cell) {
    const SymbolExtents& extents = symbol.GetExtents(painter_.GetPart());
    const float room = kRoomInCell / 8;
    // The scale is units per pixel, so a larger one draws smaller. A cell of 30 pixels has room
    // for 30 * 3.5 = 105 units at scale 4; a symbol 210 units wide gets scale 8 and fills the same
    // 26 pixels.
    const float scale = std::max({kScale, extents.Width() * kScale / (cellWidth_ * room),
                                  extents.Height() * kScale / ((cell.bottom - cell.top) * room)});
    const auto units = [&](int pixels) {
        return static_cast<int>(static_cast<float>(pixels) * scale);
    };
    painter_.SetViewport(picture.cx, picture.cy, units(picture.cx), units(picture.cy));
    painter_.SetOrigin(0, 0);
    const int x = units(cell.left + cell.right) / 2;
    // Pixels count down from the top and the painter's units up from the bottom, hence twice the
    // height minus both edges, halved.
    const int y = units(2 * picture.cy - cell.top - cell.bottom) / 2; // upwards
    painter_.DrawSymbol(
        {}, symbol,
        {x - (extents.left + extents.right) / 2, y - (extents.bottom + extents.top) / 2});
}

void SymbolListControl::DrawSelectedCell(GraphicSurface& surface, const RECT& row) {
    const SIZE size{cellWidth_, row.bottom - row.top};
    // The cell gets a picture of its own, so the cached row stays free of the selection and need
    // not be repainted when that moves.
    MemorySurface picture(surface, size.cx, size.cy);
    const RECT all{0, 0, size.cx, size.cy};
    picture.FillRect(all, GuiColors::White);
    picture.DrawRectangle(all, MakePen(GuiColors::Black, 1));
    picture.DrawRectangle(RECT{1, 1, size.cx - 1, size.cy - 1}, MakePen(kSelectedColour, 1));
    painter_.SetSurface(&picture);
    painter_.ForceColour(kSelectedColour);
    DrawSymbol(GetSymbol(selected_), size, all);
    painter_.ClearForcedColour();
    painter_.SetSurface(nullptr);
    const int left = row.left + GetCell(selected_ % columns_, size.cy).left;
    surface.CopyFrom(RECT{left, row.top, left + size.cx, row.bottom}, picture, POINT{0, 0});
}
