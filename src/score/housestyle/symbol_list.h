#pragma once

#include "score/housestyle/style_table.h"
#include "score/housestyle/symbol.h"

#include <memory>
#include <vector>

// The symbols of a score, known by their position: files, notes and the program's own drawing rely
// on the numbers. Entry 0 is empty and stands for "no symbol".
class SymbolList {
public:
    using value_type = std::unique_ptr<Symbol>;

    ~SymbolList() { Clear(); }

    int Count() const { return static_cast<int>(symbols_.size()); }
    // Entry 0 for a position outside the list.
    Symbol& At(int position) const;
    int PositionOf(const Symbol& symbol) const;   // -1 when it is not in the list
    int PositionOfName(const String& name) const; // the first of that name; -1 when there is none
    void Add(std::unique_ptr<Symbol> symbol) { symbols_.push_back(std::move(symbol)); }
    void Insert(int position, std::unique_ptr<Symbol> symbol);
    std::unique_ptr<Symbol> Remove(int position);
    void PadTo(int count);
    void Clear();

    // Points parts of symbols at the symbols with their positions. Parts that would contain
    // themselves are left out.
    void BindSymbols();
    // The markers of breaks and the like are the program's own: whatever a file holds in their
    // places is replaced.
    void RestoreBuiltInSymbols(const StyleTable<TextStyle>& styles);

    auto begin() const { return symbols_.begin(); }
    auto end() const { return symbols_.end(); }
    // For ScoreInStream::Records.
    void push_back(std::unique_ptr<Symbol> symbol) { Add(std::move(symbol)); }

private:
    std::vector<std::unique_ptr<Symbol>> symbols_;
};
