/*
 * Searches texts with Boost's wide-character expressions. Matches and RegexSearch both go through
 * Compile, which keeps its result even when the pattern is bad, so that the error is logged once
 * and later searches fail at once. Texts are widened one unit to one wchar_t, so positions in a
 * match are positions in the String.
 */
#include "core/text/regular_expression.h"

#include <boost/regex.hpp>
#include <locale>
#include <stdexcept>
#include <string>

#include "core/logging/errors.h"

struct RegularExpression::Compiled {
    boost::wregex expression;
    bool valid = false;
};

namespace {

std::wstring WideText(const String& text) {
    return {text.begin(), text.end()};
}

// Letters outside ASCII have their case in this locale, whatever the user's is.
std::locale CaseLocale() {
    try {
        return std::locale("C.UTF-8");
    } catch (const std::runtime_error&) {
        return std::locale::classic();
    }
}

} // namespace

RegularExpression::RegularExpression(const String& pattern, Case letterCase)
    : pattern_(pattern), letterCase_(letterCase) {}

RegularExpression::~RegularExpression() = default;

const RegularExpression::Compiled& RegularExpression::Compile() const {
    if (compiled_) return *compiled_;
    compiled_ = std::make_unique<Compiled>();
    // Clearing this flag lets a backslash escape inside brackets too: [\]a] is a set of two
    // characters.
    auto syntax = boost::wregex::egrep & ~boost::regex_constants::no_escape_in_lists;
    if (letterCase_ == Case::Ignored) syntax |= boost::regex_constants::icase;
    try {
        // The locale comes first, because imbue discards an expression that is already compiled.
        compiled_->expression.imbue(CaseLocale());
        compiled_->expression.assign(WideText(pattern_), syntax);
        // Reached only when assign has not thrown.
        compiled_->valid = true;
    } catch (const std::runtime_error& error) {
        LogErrorf(u"Bad pattern \"%s\": %s", pattern_, String(error.what()));
    }
    return *compiled_;
}

bool RegularExpression::Matches(const String& text) const {
    int start = 0;
    int end = 0;
    return RegexSearch(text, start, end);
}

bool RegularExpression::RegexSearch(const String& text, int& start, int& end, int part) const {
    const Compiled& compiled = Compile();
    if (!compiled.valid) return false;
    const std::wstring wide = WideText(text);
    boost::wsmatch match;
    try {
        if (!boost::regex_search(wide, match, compiled.expression)) return false;
    } catch (const std::runtime_error& error) { // the search would take for ever
        LogErrorf(u"Pattern \"%s\": %s", pattern_, String(error.what()));
        return false;
    }
    // A part that does not exist or did not match still answers true: (a)|b on "b" gives 0 and 0
    // for part 1.
    const bool hasPart = part >= 0 && part < static_cast<int>(match.size()) && match[part].matched;
    start = hasPart ? static_cast<int>(match.position(part)) : 0;
    end = hasPart ? start + static_cast<int>(match.length(part)) : 0;
    return true;
}
