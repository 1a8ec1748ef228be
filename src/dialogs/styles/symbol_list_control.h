#pragma once

#include "gui/controls/list_view_control.h"

#include <memory>
#include <unordered_map>

class MemorySurface;
class MusicPainter;
class Symbol;
class TextStyle;

// A grid of symbols, of which one can be selected: those of a score with the names of their
// categories, or the characters of a music font.
class SymbolListControl : public ListViewControl {
public:
    enum class Content : bool { Symbols, Characters };
    static constexpr int kUsualCellWidth = 30; // pixels, as all here
    static constexpr int kUsualRowHeight = 48;

    // The painter stays the dialog's; it names the score.
    SymbolListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                      MusicPainter& painter, Content content);
    ~SymbolListControl() override;

    void Fill(); // again, after the symbols changed; nothing is selected then
    // Characters: those of the style's font; none without a style.
    void SetCharacterStyle(TextStyle* style, int selected);

    void Select(int index); // -1: none
    int GetSelectedIndex() const { return selected_; }

    void ItemClicked(POINT client, KeyCode modifiers) override;
    void OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                    UINT_PTR data) override;

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    int GetCount() const;
    const Symbol& GetSymbol(int index) const;
    RECT GetCell(int column, int height) const; // within its row
    bool MoveByKey(WPARAM key);

    const MemorySurface& GetPicture(int row, const GraphicSurface& like, SIZE size);
    void DrawRow(int row, MemorySurface& picture, SIZE size);
    void DrawCategory(int row, MemorySurface& picture, SIZE size);
    void DrawSymbol(const Symbol& symbol, SIZE picture, const RECT& cell);
    void DrawSelectedCell(GraphicSurface& surface, const RECT& row);

    MusicPainter& painter_;
    const Content content_;
    int columns_;
    int cellWidth_;
    int namesWidth_; // of the categories
    int selected_ = -1;
    std::vector<std::unique_ptr<Symbol>> characters_;
    // Of the rows that were seen, with nothing selected, until a style changes.
    std::unordered_map<int, std::unique_ptr<MemorySurface>> pictures_;
    uint32_t stylesVersion_ = 0;
};
