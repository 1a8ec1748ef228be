/*
 * Converts Type 2 subroutines when they are first asked for and keeps the results by their
 * charstring number. Those that can stand alone also draw a Type 1 number from a counter outside
 * the object, as the standard ones do, so the order of calls decides the numbers.
 */
#include "graphics/postscript/subr_index.h"

namespace {

int BiasFor(int count) {
    // With 1000 subroutines the bias is 107, so number -107 means object 0.
    if (count < 1240) return 107;
    return count < 33900 ? 1131 : 32768;
}

} // namespace

SubrIndex::SubrIndex(FontBytes table, size_t position, int& nextNumber)
    : CffIndex(table, position), bias_(BiasFor(Count())), nextNumber_(nextNumber) {}

const ConvertedSubr& SubrIndex::FindOrAnalyse(int number, const CharstringConverter& caller) {
    const auto found = subrs_.find(number);
    if (found != subrs_.end()) return found->second;
    CharstringConverter converter = CharstringConverter::ForSubroutine(caller);
    converter.Run(GetCharstring(number));
    ConvertedSubr subr = converter.GetSubr();
    // Otherwise the number stays kExpanded, and CollectConverted passes the subroutine over.
    if (converter.MakesSenseAlone()) subr.number = nextNumber_++;
    return subrs_.emplace(number, std::move(subr)).first->second;
}

void SubrIndex::AddStandardSubrs() {
    using namespace CharstringOperators;
    // In a charstring the operands come before the operator: here 3 arguments for OtherSubr 0,
    // below none for 1 and 2.
    AddStandardSubr({3, 0}, {CallOtherSubr, Pop, Pop, SetCurrentPoint, Return});
    AddStandardSubr({0, 1}, {CallOtherSubr, Return});
    AddStandardSubr({0, 2}, {CallOtherSubr, Return});
    AddStandardSubr({}, {Return});
}

void SubrIndex::AddStandardSubr(std::initializer_list<int> numbers,
                                std::initializer_list<CffOperator> operators) {
    ConvertedSubr subr;
    subr.number = nextNumber_++;
    for (const int number : numbers)
        EncodeType1Number(subr.code, number);
    for (const CffOperator op : operators)
        EncodeType1Operator(subr.code, op);
    standardSubrs_.push_back(std::move(subr));
}

// The slots are not enlarged here, so the caller must provide one for every number given out.
void SubrIndex::CollectConverted(std::vector<const ConvertedSubr*>& slots) const {
    for (const ConvertedSubr& subr : standardSubrs_)
        slots[static_cast<size_t>(subr.number)] = &subr;
    for (const auto& [number, subr] : subrs_)
        if (subr.number != ConvertedSubr::kExpanded)
            slots[static_cast<size_t>(subr.number)] = &subr;
}
