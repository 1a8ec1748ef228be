#pragma once

#include "graphics/postscript/byte_reader.h"
#include "graphics/postscript/cff_dict.h"

#include <vector>

class SubrIndex;
struct ConvertedSubr;

// A number as Type 1 charstrings write it; fractions become a division.
void EncodeType1Number(std::vector<uint8_t>& code, double value);
void EncodeType1Operator(std::vector<uint8_t>& code, CffOperator op);

// Turns the outline of a glyph from Type 2 to Type 1 charstrings. Outlines and widths stay; hints
// are left out. What it doesn't know it refuses with a FontException.
//
// Subroutines that make sense on their own are converted once, and called. Others are expanded
// where they are called.
class CharstringConverter {
public:
    struct Widths {
        int standard = 0;
        int nominal = 0; // is added to widths that glyphs give
    };

    // For a glyph. A font without subroutines of its own has no local ones.
    CharstringConverter(const Widths& widths, SubrIndex& globalSubrs, SubrIndex* localSubrs);
    // To find out what a subroutine does that the other converter calls.
    static CharstringConverter ForSubroutine(const CharstringConverter& caller);

    void Run(FontBytes charstring);

    const std::vector<uint8_t>& GetCode() const { return code_; }
    // Once a subroutine was run: what it is alone, or nothing that can be called.
    bool MakesSenseAlone() const { return !isStopped_ && state_ != State::Start; }
    ConvertedSubr GetSubr() const;

private:
    enum class State { Start, HStem, VStem, CntrMask, HintMask, Move, Draw, End };
    enum class WidthParity { Odd, Even }; // of the operands, when one of them is the width

    void Handle(CffOperator op, ByteReader& reader);
    void Accept(State next);
    bool IsInOrder(State next) const;
    void TakeWidth(WidthParity parity);
    void BeginDrawing(bool isMove);
    void CloseFigure();

    void MoveTo(CffOperator op);
    void Stems(CffOperator op);
    void Mask(CffOperator op, ByteReader& reader);
    void EndGlyph();
    void Lines();
    void AlternatingLines(bool isHorizontal);
    void Curves(size_t count);
    void CurvesThenLine();
    void LinesThenCurve();
    void FlatCurves(bool isHorizontal);
    void AlternatingCurves(bool isHorizontal);
    void CallSubroutine(SubrIndex* subrs);
    void Call(const ConvertedSubr& subr);

    bool RequireForDrawing(bool isCountRight);
    void Write(CffOperator op) { EncodeType1Operator(code_, op); }
    void WriteNumbers(size_t first, size_t count);
    void WriteCurve(double x1, double y1, double x2, double y2, double x3, double y3);

    Widths widths_;
    SubrIndex* globalSubrs_;
    SubrIndex* localSubrs_;
    bool isSubroutine_ = false;
    int depth_ = 0;
    int steps_ = 0;

    std::vector<uint8_t> code_;
    std::vector<CffOperand> stack_;
    int stemCount_ = 0;
    bool hasPlainStems_ = false; // those that masks can't turn off
    State state_ = State::Start;
    bool hasWidth_ = false;
    bool hasMoved_ = false;
    bool isStopped_ = false; // it can't go on without what its caller has on the stack
    bool hasReturned_ = false;
    bool isFirstDrawingKnown_ = false;
    bool startsWithMove_ = false; // or with the end: a figure before it has to be closed
    bool needsOwnOperands_ = false;
};
