/*
 * Turns a typed time signature such as "3/8+2/4" into one sum in a common unit and the two rows
 * that are shown. ReadTimeSum hands text without a slash straight back; otherwise ReadTerms splits
 * it at the pluses and settles the unit of each term. Text that yields no term with beats falls
 * back on the plain result too.
 */
#include "score/signatures/time_sum.h"

#include <algorithm>
#include <bit>
#include <vector>

namespace {

constexpr int kMostBeats = 126;
constexpr int kShortestUnit = 64;

struct Term {
    int beats;
    int unit;       // a number of a time signature: 8 for quavers
    bool tellsUnit; // others have that of the next one that does
};

std::vector<Term> ReadTerms(const String& text, int denominator) {
    std::vector<Term> terms;
    for (int from = 0; from < text.Length();) {
        int plus = text.FindFirst(u'+', from);
        if (plus < 0) plus = text.Length();
        const String term = text.Mid(from, plus - from);
        const int slash = term.FindFirst(u'/', 0);
        const int beats =
            std::clamp((slash < 0 ? term : term.Mid(0, slash)).ToInt(), 0, kMostBeats);
        const int unit =
            slash < 0 ? denominator : term.Mid(slash + 1, term.Length() - slash - 1).ToInt();
        // Units become powers of two from 1 to 64, 12 turning into 8, so that the division in
        // ReadTimeSum leaves no remainder.
        const auto known = static_cast<int>(
            std::bit_floor(static_cast<unsigned>(std::clamp(unit, 1, kShortestUnit))));
        if (beats > 0) terms.push_back({beats, known, slash >= 0});
        from = plus + 1;
    }
    // Going backwards lets a unit pass over several terms: in "3+2/8" the 3 gets 8 as well. Terms
    // after the last slash keep `denominator`.
    for (size_t i = terms.size(); i-- > 1;)
        if (!terms[i - 1].tellsUnit) terms[i - 1].unit = terms[i].unit;
    return terms;
}

void Append(String& sum, int beats) {
    if (sum.IsNotEmpty()) sum += u'+';
    sum += String(beats);
}

} // namespace

TimeSum ReadTimeSum(const String& text, int denominator) {
    const TimeSum plain{text, denominator, text, String(denominator)};
    if (text.FindFirst(u'/', 0) < 0) return plain;
    const std::vector<Term> terms = ReadTerms(text, denominator);
    if (terms.empty()) return plain;

    TimeSum sum;
    sum.denominator = std::ranges::max(terms, {}, &Term::unit).unit;
    constexpr WChar underPlus = u' ';
    for (const Term& term : terms) {
        // "3/8+2/4" counts in eighths: the 3 stays, and each of the two quarters adds a 2.
        const int inTerm = sum.denominator / term.unit;
        if (inTerm == 1)
            Append(sum.numerator, term.beats);
        else // each beat is a group
            for (int beat = 0; beat < term.beats; ++beat)
                Append(sum.numerator, inTerm);
        if (sum.bottom.IsNotEmpty()) sum.bottom += underPlus;
        sum.bottom += String(term.unit);
        Append(sum.top, term.beats);
    }
    return sum;
}
