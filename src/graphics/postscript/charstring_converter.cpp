#include "graphics/postscript/charstring_converter.h"

#include "graphics/postscript/font_exception.h"
#include "graphics/postscript/subr_index.h"

#include <cmath>

using namespace CharstringOperators;

namespace {

constexpr int kMostNested = 10;
// PostScript has no longer strings. It also ends what damaged subroutines repeat without end.
constexpr int kMostSteps = 65535;
constexpr uint8_t kFixed = 255; // a number with 16 bits after the point

void EncodeInteger(std::vector<uint8_t>& code, int value) {
    const auto append = [&](int byte) { code.push_back(static_cast<uint8_t>(byte)); };
    if (value >= -107 && value <= 107) {
        append(value + 139);
    } else if (value >= 108 && value <= 1131) {
        append((value - 108) / 256 + 247);
        append((value - 108) % 256);
    } else if (value >= -1131 && value <= -108) {
        append((-value - 108) / 256 + 251);
        append((-value - 108) % 256);
    } else {
        append(kFixed);
        for (int shift = 24; shift >= 0; shift -= 8)
            append(value >> shift);
    }
}

bool IsOperand(uint8_t byte) {
    return byte == kFixed || IsCffInteger(byte);
}

CffOperand ReadOperand(ByteReader& reader, uint8_t first) {
    if (first != kFixed) return ReadCffInteger(reader, first);
    return static_cast<int32_t>(reader.ReadLong()) / 65536.0;
}

} // namespace

void EncodeType1Number(std::vector<uint8_t>& code, double value) {
    constexpr int largestDivisor = 32767;
    if (value == std::floor(value)) return EncodeInteger(code, static_cast<int>(value));
    for (int divisor = 2; divisor <= largestDivisor; ++divisor) {
        const double dividend = value * divisor;
        if (dividend != std::floor(dividend)) continue;
        EncodeInteger(code, static_cast<int>(dividend));
        EncodeInteger(code, divisor);
        return EncodeType1Operator(code, Div);
    }
    throw FontException("Cannot represent rational in Type 1");
}

void EncodeType1Operator(std::vector<uint8_t>& code, CffOperator op) {
    code.push_back(op.code);
    if (op.code == CffOperator::kEscape) code.push_back(op.escapedCode);
}

CharstringConverter::CharstringConverter(const Widths& widths, SubrIndex& globalSubrs,
                                         SubrIndex* localSubrs)
    : widths_(widths), globalSubrs_(&globalSubrs), localSubrs_(localSubrs) {}

CharstringConverter CharstringConverter::ForSubroutine(const CharstringConverter& caller) {
    CharstringConverter converter(caller.widths_, *caller.globalSubrs_, caller.localSubrs_);
    converter.isSubroutine_ = true;
    converter.depth_ = caller.depth_;
    converter.hasWidth_ = true; // it is only called after the width is known
    return converter;
}

ConvertedSubr CharstringConverter::GetSubr() const {
    ConvertedSubr subr;
    subr.code = code_;
    if (state_ != State::End) EncodeType1Operator(subr.code, Return);
    subr.endState = static_cast<int>(state_);
    subr.hasMoved = hasMoved_;
    subr.startsWithMove = startsWithMove_;
    subr.needsOwnOperands = needsOwnOperands_;
    subr.leftOperands = stack_;
    return subr;
}

void CharstringConverter::Run(FontBytes charstring) {
    if (++depth_ > kMostNested) throw FontException("Type 2 subroutine nest limit");
    ByteReader reader(charstring);
    while (!reader.IsAtEnd() && !isStopped_) {
        if (hasReturned_) throw FontException("Data in subroutine after return operator");
        if (++steps_ > kMostSteps) throw FontException("Outline too long for Type 1");
        const uint8_t first = reader.ReadByte();
        if (IsOperand(first)) {
            stack_.push_back(ReadOperand(reader, first));
            continue;
        }
        const uint8_t escaped = first == CffOperator::kEscape ? reader.ReadByte() : 0;
        Handle({first, escaped}, reader);
    }
    --depth_;
    if (isStopped_ && isSubroutine_) return;
    if (isStopped_)
        throw FontException("This is not a subroutine and yet the number of parameters were wrong");
    if (depth_ > 0 && !hasReturned_ && state_ != State::End)
        throw FontException("Subroutine exit without first having seen return operator");
    if (depth_ == 0 && state_ != State::End)
        throw FontException("Type 2 char exit without endchar operator");
}

void CharstringConverter::Handle(CffOperator op, ByteReader& reader) {
    if (op == CallSubr) return CallSubroutine(localSubrs_);
    if (op == CallGSubr) return CallSubroutine(globalSubrs_);
    if (op == Return) {
        if (depth_ < 2) throw FontException("Return seen in non-subroutine Type 2 code");
        hasReturned_ = true;
        return;
    }
    if (op == RMoveTo || op == HMoveTo || op == VMoveTo)
        MoveTo(op);
    else if (op == HStem || op == VStem || op == HStemHM || op == VStemHM)
        Stems(op);
    else if (op == HintMask || op == CntrMask)
        Mask(op, reader);
    else if (op == EndChar)
        EndGlyph();
    else if (op == RLineTo)
        Lines();
    else if (op == HLineTo || op == VLineTo)
        AlternatingLines(op == HLineTo);
    else if (op == RRCurveTo)
        Curves(stack_.size());
    else if (op == RCurveLine)
        CurvesThenLine();
    else if (op == RLineCurve)
        LinesThenCurve();
    else if (op == HHCurveTo || op == VVCurveTo)
        FlatCurves(op == HHCurveTo);
    else if (op == HVCurveTo || op == VHCurveTo)
        AlternatingCurves(op == HVCurveTo);
    else
        throw FontException("Type 2 operator not yet implemented", op.code << 8 | op.escapedCode);
    if (!isStopped_) stack_.clear();
}

// --- Order and width ---

bool CharstringConverter::IsInOrder(State next) const {
    switch (next) {
    case State::HStem:
        return state_ == State::Start;
    case State::VStem:
        return state_ <= State::VStem;
    case State::CntrMask:
        return state_ != State::HintMask && state_ != State::End;
    case State::Move:
        return state_ != State::Move && state_ != State::End;
    case State::Draw:
        return state_ != State::End && hasMoved_;
    default:
        return state_ != State::End;
    }
}

void CharstringConverter::Accept(State next) {
    // A subroutine is only a part of a charstring.
    if (!isSubroutine_ && !IsInOrder(next))
        throw FontException("Operator appears out of order in Type 2 char string");
    state_ = next;
}

// The first operator that clears the stack may have one operand more: how much wider the glyph is
// than usual.
void CharstringConverter::TakeWidth(WidthParity parity) {
    if (hasWidth_) return;
    hasWidth_ = true;
    int width = widths_.standard;
    if (!stack_.empty() && (stack_.size() % 2 == 1) == (parity == WidthParity::Odd)) {
        width = widths_.nominal + stack_.front().AsInt();
        stack_.erase(stack_.begin());
    }
    EncodeType1Number(code_, 0);
    EncodeType1Number(code_, width);
    Write(HSbw);
}

void CharstringConverter::BeginDrawing(bool isMove) {
    if (isFirstDrawingKnown_) return;
    isFirstDrawingKnown_ = true;
    startsWithMove_ = isMove;
    needsOwnOperands_ = !isMove;
}

void CharstringConverter::CloseFigure() {
    if (state_ == State::Draw) Write(ClosePath);
}

// --- Operators ---

void CharstringConverter::MoveTo(CffOperator op) {
    const size_t most = op == RMoveTo ? 2 : 1;
    TakeWidth(op == RMoveTo ? WidthParity::Odd : WidthParity::Even);
    if (stack_.size() > most) {
        // With a width, it only makes sense at the start of a glyph.
        if (isSubroutine_ && stack_.size() == most + 1) {
            isStopped_ = true;
            return;
        }
        throw FontException("Too many parameters for moveto type operator");
    }
    BeginDrawing(true);
    CloseFigure();
    Accept(State::Move);
    hasMoved_ = true;
    WriteNumbers(0, stack_.size());
    Write(op);
}

void CharstringConverter::Stems(CffOperator op) {
    if (isSubroutine_) {
        isStopped_ = true;
        return;
    }
    TakeWidth(WidthParity::Odd);
    if (stack_.size() < 2 || stack_.size() % 2 != 0)
        throw FontException("Insufficient number of operands to hint operator");
    Accept(op == HStem || op == HStemHM ? State::HStem : State::VStem);
    hasPlainStems_ |= op == HStem || op == VStem;
    stemCount_ += static_cast<int>(stack_.size() / 2);
}

void CharstringConverter::Mask(CffOperator op, ByteReader& reader) {
    if (isSubroutine_) {
        isStopped_ = true;
        return;
    }
    TakeWidth(WidthParity::Odd);
    if (!stack_.empty()) Stems(VStemHM);
    if (stemCount_ == 0)
        throw FontException("hintmask or cntrmask operators used where no stem hints used");
    if (op == HintMask && hasPlainStems_)
        throw FontException(
            "hintmask operators used with hstem or vstem instead of hstemhm or vstemhm");
    Accept(op == HintMask ? State::HintMask : State::CntrMask);
    const size_t maskSize = static_cast<size_t>(stemCount_ + 7) / 8;
    reader.Slice(reader.GetPosition(), maskSize);
    reader.SetPosition(reader.GetPosition() + maskSize);
}

void CharstringConverter::EndGlyph() {
    TakeWidth(WidthParity::Odd);
    BeginDrawing(true);
    CloseFigure();
    Accept(State::End);
    Write(EndChar);
}

bool CharstringConverter::RequireForDrawing(bool isCountRight) {
    isStopped_ = !isCountRight;
    if (isStopped_) return false;
    BeginDrawing(false);
    Accept(State::Draw);
    return true;
}

void CharstringConverter::Lines() {
    const size_t count = stack_.size();
    if (!RequireForDrawing(count >= 2 && count % 2 == 0)) return;
    for (size_t i = 0; i < count; i += 2) {
        WriteNumbers(i, 2);
        Write(RLineTo);
    }
}

void CharstringConverter::AlternatingLines(bool isHorizontal) {
    if (!RequireForDrawing(!stack_.empty())) return;
    for (size_t i = 0; i < stack_.size(); ++i) {
        WriteNumbers(i, 1);
        Write(isHorizontal == (i % 2 == 0) ? HLineTo : VLineTo);
    }
}

void CharstringConverter::Curves(size_t count) {
    if (!RequireForDrawing(count % 6 == 0)) return;
    for (size_t i = 0; i < count; i += 6) {
        WriteNumbers(i, 6);
        Write(RRCurveTo);
    }
}

void CharstringConverter::CurvesThenLine() {
    const size_t count = stack_.size();
    if (!RequireForDrawing(count >= 8 && count % 6 == 2)) return;
    Curves(count - 2);
    WriteNumbers(count - 2, 2);
    Write(RLineTo);
}

void CharstringConverter::LinesThenCurve() {
    const size_t count = stack_.size();
    if (!RequireForDrawing(count >= 8 && count % 2 == 0)) return;
    for (size_t i = 0; i < count - 6; i += 2) {
        WriteNumbers(i, 2);
        Write(RLineTo);
    }
    WriteNumbers(count - 6, 6);
    Write(RRCurveTo);
}

// Curves that begin and end in the same direction, but for the start of the first one.
void CharstringConverter::FlatCurves(bool isHorizontal) {
    const size_t count = stack_.size();
    if (!RequireForDrawing(count >= 4 && count % 4 <= 1)) return;
    double aside = count % 4 == 1 ? stack_[0].value : 0;
    for (size_t i = count % 4; i < count; i += 4) {
        const double start = stack_[i].value, x2 = stack_[i + 1].value, y2 = stack_[i + 2].value,
                     end = stack_[i + 3].value;
        if (isHorizontal)
            WriteCurve(start, aside, x2, y2, end, 0);
        else
            WriteCurve(aside, start, x2, y2, 0, end);
        aside = 0;
    }
}

// Curves that begin in one direction and end in the other, in turns.
void CharstringConverter::AlternatingCurves(bool isHorizontal) {
    const size_t count = stack_.size();
    if (!RequireForDrawing(count >= 4 && count % 4 <= 1)) return;
    bool startsHorizontal = isHorizontal;
    for (size_t i = 0; i + 4 <= count; i += 4, startsHorizontal = !startsHorizontal) {
        if (count - i != 5) {
            WriteNumbers(i, 4);
            Write(startsHorizontal ? HVCurveTo : VHCurveTo);
            continue;
        }
        const double start = stack_[i].value, x2 = stack_[i + 1].value, y2 = stack_[i + 2].value,
                     end = stack_[i + 3].value, aside = stack_[i + 4].value;
        if (startsHorizontal)
            WriteCurve(start, 0, x2, y2, aside, end);
        else
            WriteCurve(0, start, x2, y2, end, aside);
    }
}

// --- Subroutines ---

void CharstringConverter::CallSubroutine(SubrIndex* subrs) {
    if (!subrs) throw FontException("Call to non-existent subroutines");
    if (stack_.empty()) {
        // The number comes from the caller.
        isStopped_ = true;
        return;
    }
    const int number = stack_.back().AsInt();
    stack_.pop_back();
    const ConvertedSubr& subr = subrs->FindOrAnalyse(number, *this);
    const bool isExpanded = subr.number == ConvertedSubr::kExpanded || !hasWidth_ ||
                            (subr.needsOwnOperands && !stack_.empty());
    if (!isExpanded) return Call(subr);
    Run(subrs->GetCharstring(number));
    hasReturned_ = false;
}

void CharstringConverter::Call(const ConvertedSubr& subr) {
    BeginDrawing(subr.startsWithMove);
    if (subr.startsWithMove) CloseFigure();
    WriteNumbers(0, stack_.size());
    EncodeType1Number(code_, subr.number);
    Write(CallSubr);
    // It follows with what it begins with, not with what it ends with.
    if (!subr.startsWithMove) Accept(State::Draw);
    hasMoved_ |= subr.hasMoved;
    state_ = static_cast<State>(subr.endState);
    stack_ = subr.leftOperands;
}

// --- Output ---

void CharstringConverter::WriteNumbers(size_t first, size_t count) {
    for (size_t i = first; i < first + count; ++i)
        EncodeType1Number(code_, stack_[i].value);
}

void CharstringConverter::WriteCurve(double x1, double y1, double x2, double y2, double x3,
                                     double y3) {
    for (const double value : {x1, y1, x2, y2, x3, y3})
        EncodeType1Number(code_, value);
    Write(RRCurveTo);
}
