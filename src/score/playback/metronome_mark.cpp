#include "score/playback/metronome_mark.h"

#include "score/bars/bar_position.h"

namespace {

bool IsNoteSign(WChar unit) {
    return String(u"yxeqhwW").FindFirst(unit) >= 0;
}

bool IsPartOfNoteValue(WChar unit) {
    return IsNoteSign(unit) || unit == u'.' || unit == u'+' || unit == u'_';
}

bool IsNumberChar(WChar unit) {
    return IsDigitChar(unit) || unit == u'.';
}

template <typename Belongs>
int FindEnd(const String& text, int position, Belongs belongs) {
    while (position < text.Length() && belongs(text.At(position)))
        ++position;
    return position;
}

} // namespace

std::optional<MetronomeMark> ReadMetronomeMark(const String& text, int end, int beatLength) {
    if (beatLength <= 0) return std::nullopt;

    int position = end;
    while (position < text.Length()) {
        const WChar unit = text.At(position);
        if (IsDigitChar(unit)) {
            const int numberEnd = FindEnd(text, position, IsNumberChar);
            const float beats = text.Mid(position, numberEnd - position).ToFloat();
            if (beats <= 0) return std::nullopt;
            return MetronomeMark{beats * beatLength / kQuarterNote, false};
        }
        if (!IsLetterChar(unit)) {
            ++position;
            continue;
        }
        // A letter is a note only where no word goes on, as in "q = ca. 120".
        const int noteEnd = FindEnd(text, position, IsPartOfNoteValue);
        if (noteEnd > position && !IsLetterChar(text.At(noteEnd))) {
            const int length =
                DurationFromText(text.Mid(position, noteEnd - position).Replace(u'_', u'+'));
            if (length > 0) return MetronomeMark{100.0F * length / beatLength, true};
        }
        position = FindEnd(text, position, IsLetterChar);
    }
    return std::nullopt;
}

bool KeepsSpeed(const String& text) {
    return text == u"~q = e" || text == u"~q = h";
}
