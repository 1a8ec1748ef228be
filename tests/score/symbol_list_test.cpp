#include "score/housestyle/symbol_list.h"

#include "score/housestyle/text_style.h"

#include <gtest/gtest.h>

// Each symbol of a file has the next one twice, and the last one the first: drawn as told, they
// would never end.
TEST(SymbolList, PartsAreLeftOutThatWouldDrawWithoutEnd) {
    constexpr int count = 5000;
    SymbolList symbols;
    for (int i = 0; i < count; ++i) {
        auto symbol = std::make_unique<Symbol>();
        const auto next = static_cast<uint16_t>((i + 1) % count);
        symbol->AddSubSymbol(SubSymbol(next, 0, 0));
        symbol->AddSubSymbol(SubSymbol(next, 10, 0));
        symbols.Add(std::move(symbol));
    }
    symbols.Add(std::make_unique<Symbol>());
    symbols.Add(std::make_unique<Symbol>());
    symbols.At(count).AddSubSymbol(SubSymbol(count + 1, 0, 0));
    symbols.BindSymbols();
    const auto countSigns = [](const auto& self, const Symbol& symbol) -> int {
        int signs = 1;
        for (const SubSymbol& part : symbol.SubSymbols())
            if (part.symbol) signs += self(self, *part.symbol);
        return signs;
    };
    for (const auto& symbol : symbols)
        EXPECT_LE(countSigns(countSigns, *symbol), 1000);
    EXPECT_TRUE(symbols.At(count).SubSymbols()[0].symbol);
}
