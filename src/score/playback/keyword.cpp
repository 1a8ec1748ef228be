/*
 * Finds a keyword in text either literally at a position or as a regular expression, and lets its
 * settings be edited, undone and stored. The folded text and the compiled pattern are derived from
 * the text, so each path that changes the text ends in StoreText. The pattern also depends on case
 * sensitivity and is compiled at the first match after it was dropped.
 */
#include "score/playback/keyword.h"

#include "core/text/regular_expression.h"
#include "score/options/option_setters.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

namespace {

enum UndoId : int32_t {
    kTextId = TypeCode::Keyword * 1000,
    kEndOfWordId,
    kRegExpId,
    kCaseSensitiveId
};

} // namespace

void Keyword::StoreText(const String& text) {
    text_ = text;
    foldedText_ = text.ToLower();
    pattern_.reset();
}

// Compares literally, even for a keyword that is a regular expression. With endOfWord_ set, "arco"
// is found in "arco." but not in "arcos".
bool Keyword::MatchesAt(const String& text, int position) const {
    const int length = text_.Length();
    const String found = text.Mid(position, length);
    const bool isSame = isCaseSensitive_ ? found == text_ : found.ToLower() == foldedText_;
    return isSame && !(endOfWord_ && IsLetterChar(text.At(position + length)));
}

bool Keyword::MatchesRegExp(const String& text, bool removeTildes) const {
    if (!isRegExp_) return false;
    // The letter case is fixed when the pattern is compiled, so SetCaseSensitive has to drop it.
    // Copies of a keyword share the compiled object, which is const.
    if (!pattern_) {
        const auto letterCase =
            isCaseSensitive_ ? RegularExpression::Case::Exact : RegularExpression::Case::Ignored;
        pattern_ = std::make_shared<const RegularExpression>(text_, letterCase);
    }
    return pattern_->Matches(removeTildes ? text.RemoveChar(u'~') : text);
}

void Keyword::SetText(const String& text, const EditContext& edit) {
    if (SetOption(*this, text_, text, kTextId, OptionNotice::Options, edit)) StoreText(text);
}

void Keyword::SetEndOfWord(bool on, const EditContext& edit) {
    SetOption(*this, endOfWord_, on, kEndOfWordId, OptionNotice::Options, edit);
}

// The pattern can stay: it depends on the text and letter case, not on this switch.
void Keyword::SetRegExp(bool on, const EditContext& edit) {
    SetOption(*this, isRegExp_, on, kRegExpId, OptionNotice::Options, edit);
}

void Keyword::SetCaseSensitive(bool on, const EditContext& edit) {
    if (SetOption(*this, isCaseSensitive_, on, kCaseSensitiveId, OptionNotice::Options, edit))
        pattern_.reset();
}

// Goes through the setters, so undoing also refreshes the folded text and the pattern. Other ids
// belong to the base class.
void Keyword::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                  const BarEditContext& context) {
    switch (id) {
    case kTextId:
        return SetText(value.AsText(), context);
    case kEndOfWordId:
        return SetEndOfWord(value.AsBool(), context);
    case kRegExpId:
        return SetRegExp(value.AsBool(), context);
    case kCaseSensitiveId:
        return SetCaseSensitive(value.AsBool(), context);
    default:
        return Editable::ApplyPlainUndoValue(id, value, context);
    }
}

template <typename Stream, typename Self>
void Keyword::Fields(Stream& stream, Self& self) {
    stream.Text(u"String", self.text_);
    stream.Bool(u"EndOfWord", self.endOfWord_);
    stream.SizedSection([&] {
        // When a file is too old for a field, its member stays as it was: in a new keyword, no
        // regular expression and case-sensitive.
        if (stream.IsFrom(8, 20)) stream.Bool(u"RegExp", self.isRegExp_);
        if (stream.IsFrom(8, 23)) stream.Bool(u"CaseSens", self.isCaseSensitive_);
    });
}

void Keyword::Serialize(ScoreOutStream& stream) const {
    Fields(stream, *this);
}

void Keyword::Read(ScoreInStream& stream) {
    Fields(stream, *this);
    // Fields fills text_ directly, which leaves the folded text and the pattern behind.
    StoreText(text_);
}

void MIDIKeyword::Serialize(ScoreOutStream& stream) const {
    Keyword::Serialize(stream);
    stream.SizedSection([] {});
}

void MIDIKeyword::Read(ScoreInStream& stream) {
    Keyword::Read(stream);
    stream.SizedSection([] {});
}
