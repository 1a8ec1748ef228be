#pragma once

#include <cstdint>

// An operator of CFF dictionaries and of charstrings: one byte, or two when the first is 12.
struct CffOperator {
    static constexpr uint8_t kEscape = 12;

    uint8_t code = 0;
    uint8_t escapedCode = 0;

    constexpr bool operator==(const CffOperator& other) const {
        return code == other.code && (code != kEscape || escapedCode == other.escapedCode);
    }
};

// Type 1 and Type 2 charstrings. Where both have an operator, its code is the same.
namespace CharstringOperators {
constexpr CffOperator HStem{1};
constexpr CffOperator VStem{3};
constexpr CffOperator VMoveTo{4};
constexpr CffOperator RLineTo{5};
constexpr CffOperator HLineTo{6};
constexpr CffOperator VLineTo{7};
constexpr CffOperator RRCurveTo{8};
constexpr CffOperator ClosePath{9}; // Type 1
constexpr CffOperator CallSubr{10};
constexpr CffOperator Return{11};
constexpr CffOperator HSbw{13}; // Type 1: side bearing and width
constexpr CffOperator Div{12, 12};
constexpr CffOperator CallOtherSubr{12, 16};   // Type 1, for flex
constexpr CffOperator Pop{12, 17};             // Type 1, for flex
constexpr CffOperator SetCurrentPoint{12, 33}; // Type 1, for flex
constexpr CffOperator EndChar{14};
constexpr CffOperator HStemHM{18};
constexpr CffOperator HintMask{19};
constexpr CffOperator CntrMask{20};
constexpr CffOperator RMoveTo{21};
constexpr CffOperator HMoveTo{22};
constexpr CffOperator VStemHM{23};
constexpr CffOperator RCurveLine{24};
constexpr CffOperator RLineCurve{25};
constexpr CffOperator VVCurveTo{26};
constexpr CffOperator HHCurveTo{27};
constexpr CffOperator CallGSubr{29};
constexpr CffOperator VHCurveTo{30};
constexpr CffOperator HVCurveTo{31};
} // namespace CharstringOperators

// Dictionaries of a font, and of what is private to it.
namespace DictOperators {
constexpr CffOperator Version{0};
constexpr CffOperator Notice{1};
constexpr CffOperator Copyright{12, 0};
constexpr CffOperator FullName{2};
constexpr CffOperator FamilyName{3};
constexpr CffOperator Weight{4};
constexpr CffOperator IsFixedPitch{12, 1};
constexpr CffOperator ItalicAngle{12, 2};
constexpr CffOperator UnderlinePosition{12, 3};
constexpr CffOperator UnderlineThickness{12, 4};
constexpr CffOperator PaintType{12, 5};
constexpr CffOperator CharstringType{12, 6};
constexpr CffOperator FontMatrix{12, 7};
constexpr CffOperator FontBBox{5};
constexpr CffOperator UniqueID{13};
constexpr CffOperator StrokeWidth{12, 8};
constexpr CffOperator Charset{15};
constexpr CffOperator CharStrings{17};
constexpr CffOperator Private{18};

constexpr CffOperator BlueValues{6};
constexpr CffOperator OtherBlues{7};
constexpr CffOperator FamilyBlues{8};
constexpr CffOperator FamilyOtherBlues{9};
constexpr CffOperator StdHW{10};
constexpr CffOperator StdVW{11};
constexpr CffOperator Subrs{19};
constexpr CffOperator DefaultWidthX{20};
constexpr CffOperator NominalWidthX{21};
constexpr CffOperator BlueScale{12, 9};
constexpr CffOperator BlueShift{12, 10};
constexpr CffOperator BlueFuzz{12, 11};
constexpr CffOperator StemSnapH{12, 12};
constexpr CffOperator StemSnapV{12, 13};
constexpr CffOperator ForceBold{12, 14};
constexpr CffOperator LanguageGroup{12, 17};
constexpr CffOperator ExpansionFactor{12, 18};
} // namespace DictOperators
