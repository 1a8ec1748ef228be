#pragma once

#include "score/housestyle/symbol.h"

#include <algorithm>

// Whether a symbol is another one, or a part of it at any depth.
inline bool ContainsSymbol(const Symbol& whole, const Symbol& part) {
    if (&whole == &part) return true;
    return std::ranges::any_of(whole.SubSymbols(), [&](const SubSymbol& sub) {
        return sub.symbol && ContainsSymbol(*sub.symbol, part);
    });
}
