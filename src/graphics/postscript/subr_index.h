#pragma once

#include "graphics/postscript/cff_index.h"
#include "graphics/postscript/charstring_converter.h"

#include <map>

// A subroutine of Type 2 charstrings as one of Type 1, which several glyphs may call.
struct ConvertedSubr {
    static constexpr int kExpanded = -1;

    int number = kExpanded; // in the Type 1 font
    std::vector<uint8_t> code;
    int endState = 0;
    bool hasMoved = false;
    bool startsWithMove = false;
    bool needsOwnOperands = false;
    std::vector<CffOperand> leftOperands; // on the stack of whoever calls it
};

// The subroutines of a font. Numbers in charstrings are counted from the middle of the index.
class SubrIndex : public CffIndex {
public:
    // `nextNumber` counts the Type 1 subroutines of the whole font.
    SubrIndex(FontBytes table, size_t position, int& nextNumber);

    FontBytes GetCharstring(int number) const { return GetObject(number + bias_); }
    const ConvertedSubr& FindOrAnalyse(int number, const CharstringConverter& caller);
    // The four that every Type 1 font with subroutines begins with.
    void AddStandardSubrs();
    // Each in the place of its number.
    void CollectConverted(std::vector<const ConvertedSubr*>& slots) const;

private:
    void AddStandardSubr(std::initializer_list<int> numbers,
                         std::initializer_list<CffOperator> operators);

    int bias_;
    int& nextNumber_;
    std::map<int, ConvertedSubr> subrs_; // by their number in charstrings
    std::vector<ConvertedSubr> standardSubrs_;
};
