#include "score/text/styled_string_tokenizer.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr WChar kBackslash = u'\\';
constexpr WChar kTilde = u'~';

// The letters of codes without a value, in the order of their kinds.
constexpr WChar kToggleLetters[] = u"BbIiUun";

} // namespace

TextCode StyledStringTokenizer::Next() {
    start_ = position_;
    value_ = String();
    if (position_ >= source_.Length()) return TextCode::End;
    TextCode code;
    if (source_.At(position_) == kBackslash && ReadCode(code)) return code;
    return ReadRun();
}

// False when the text goes on as a run from the position, which is then behind a broken code.
bool StyledStringTokenizer::ReadCode(TextCode& code) {
    const WChar letter = source_.At(position_ + 1);
    if (letter == u'f') return ReadCodeWithValue(TextCode::Font, code);
    if (letter == u's') return ReadCodeWithValue(TextCode::Size, code);
    if (letter == u'$') return ReadCodeWithValue(TextCode::Wildcard, code);

    const auto toggle = std::find(kToggleLetters, std::end(kToggleLetters) - 1, letter);
    const bool isToggle = toggle != std::end(kToggleLetters) - 1;
    if (!isToggle && letter != kBackslash) return false;

    position_ += 2;
    if (source_.At(position_) != kBackslash) return false;
    ++position_;
    if (isToggle) {
        const auto index = static_cast<int>(toggle - kToggleLetters);
        code = static_cast<TextCode>(static_cast<int>(TextCode::BoldOn) + index);
    } else {
        value_ = String(kBackslash);
        code = TextCode::Text;
    }
    return true;
}

bool StyledStringTokenizer::ReadCodeWithValue(TextCode kind, TextCode& code) {
    const int first = position_ + 2;
    const int end = source_.FindFirst(kBackslash, first);
    if (end < 0) return false;
    value_ = source_.Mid(first, end - first);
    position_ = end + 1;
    code = kind;
    return true;
}

// Up to the next backslash or tilde: a tilde starts a run of its own.
TextCode StyledStringTokenizer::ReadRun() {
    if (position_ >= source_.Length()) return TextCode::End;
    const auto endsAt = [](WChar unit) { return unit == kBackslash || unit == kTilde; };
    const WChar* const first = source_.begin() + position_;
    const WChar* const end = std::find_if(first + 1, source_.end(), endsAt);
    value_ = String(first, static_cast<int>(end - first));
    position_ += value_.Length();
    return TextCode::Text;
}
