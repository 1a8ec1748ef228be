#pragma once

#include "core/text/text.h"
#include "score/editable.h"

#include <memory>

class RegularExpression;

// A word of the score's text that means something to playback, and how it is found.
class Keyword : public Editable {
public:
    Keyword() = default;
    Keyword(const String& text, bool endOfWord, bool isRegExp, bool isCaseSensitive)
        : endOfWord_(endOfWord), isRegExp_(isRegExp), isCaseSensitive_(isCaseSensitive) {
        StoreText(text);
    }
    int TypeId() const override { return TypeCode::Keyword; }

    const String& GetText() const { return text_; }
    const String& GetFoldedText() const { return foldedText_; } // in small letters
    bool IsEndOfWord() const { return endOfWord_; }             // no letter may follow it
    bool IsRegExp() const { return isRegExp_; }
    bool IsCaseSensitive() const { return isCaseSensitive_; }

    // Whether the text has the word at the position. Patterns are found anywhere instead; there,
    // tildes can be left out of the text, which hide playback words from readers.
    bool MatchesAt(const String& text, int position) const;
    bool MatchesRegExp(const String& text, bool removeTildes) const;

    void SetText(const String& text, const EditContext& edit);
    void SetEndOfWord(bool on, const EditContext& edit);
    void SetRegExp(bool on, const EditContext& edit);
    void SetCaseSensitive(bool on, const EditContext& edit);

    void Serialize(ScoreOutStream& stream) const override;
    virtual void Read(ScoreInStream& stream);
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);
    void StoreText(const String& text);

    String text_;
    String foldedText_;
    bool endOfWord_ = false;
    bool isRegExp_ = false;
    bool isCaseSensitive_ = true;
    mutable std::shared_ptr<const RegularExpression> pattern_; // made when first matched
};

// A keyword without a meaning of its own.
class MIDIKeyword : public Keyword {
public:
    MIDIKeyword() = default;
    MIDIKeyword(const String& text, bool endOfWord) : Keyword(text, endOfWord, false, true) {}
    int TypeId() const override { return TypeCode::MIDIKeyword; }
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
};
