/*
 * Reads what follows a beat sign in a tempo text. ReadMetronomeMark first adds the notes tied on
 * before the sign to the beat, then scans forward past signs and words until a number or a note
 * value settles the result. The scanning helpers answer the position after what belongs, or the
 * start position if nothing does. Some look at characters at or past the end of the text, where At
 * must not answer a digit or blank.
 */
#include "score/playback/metronome_mark.h"

#include "core/text/typed_number.h"
#include "score/bars/bar_position.h"
#include "score/playback/music_keyword.h"

namespace {

bool IsNoteSign(WChar unit) {
    return String(u"yxeqhwW").FindFirst(unit) >= 0;
}

bool IsTieSign(WChar unit) {
    return unit == u'+' || unit == u'_';
}

bool IsPartOfNoteValue(WChar unit) {
    return IsNoteSign(unit) || unit == u'.' || IsTieSign(unit);
}

template <typename Belongs>
int FindEnd(const String& text, int position, Belongs belongs) {
    while (position < text.Length() && belongs(text.At(position)))
        ++position;
    return position;
}

// Half the world writes 72,5.
int FindEndOfNumber(const String& text, int position) {
    // A point counts only before a digit: "72,5" is taken whole, while "120." ends before the full
    // stop.
    const auto isPoint = [&](WChar unit) { return unit == u'.' || unit == u','; };
    while (IsDigitChar(text.At(position)) ||
           (isPoint(text.At(position)) && IsDigitChar(text.At(position + 1))))
        ++position;
    return position;
}

// Of notes that are tied to each other, with blanks round the signs for it.
int FindEndOfNotes(const String& text, int position) {
    int end = FindEnd(text, position, IsPartOfNoteValue);
    while (text.At(end) == u' ') {
        const int next = FindEnd(text, end, [](WChar unit) { return unit == u' '; });
        // Blanks are crossed only beside a tie sign: "q + e" is one value, but "q e" ends after
        // the q.
        if (!IsTieSign(text.At(end - 1)) && !IsTieSign(text.At(next))) break;
        if (!IsPartOfNoteValue(text.At(next))) break;
        end = FindEnd(text, next, IsPartOfNoteValue);
    }
    return end;
}

// Of the notes that are tied to the one at a position.
int GetLengthBefore(const String& text, int position) {
    // Walks back over note signs and blanks. For "They_q" it stops behind the T, and the letter
    // there shows that "hey_" is the end of a word, not a tied note.
    int start = position;
    while (start > 0 && (IsPartOfNoteValue(text.At(start - 1)) || text.At(start - 1) == u' '))
        --start;
    const String notes = text.Mid(start, position - start).RemoveChar(u' ');
    const bool isTied = IsTieSign(notes.Last());
    const bool isInWord = text.At(start) != u' ' && start > 0 && IsLetterChar(text.At(start - 1));
    return isTied && !isInWord ? DurationFromText(notes) : 0;
}

} // namespace

std::optional<MetronomeMark> ReadMetronomeMark(const String& text, int position,
                                               const MusicKeyword& beat) {
    // Also keeps the division by beatLength below from meeting zero.
    if (beat.beatLength <= 0) return std::nullopt;

    // Has to come before the position moves past the beat sign, as it looks back from there.
    const int beatLength = beat.beatLength + GetLengthBefore(text, position);
    position += beat.GetText().Length();
    while (position < text.Length()) {
        const WChar unit = text.At(position);
        if (IsDigitChar(unit)) {
            const int numberEnd = FindEndOfNumber(text, position);
            const auto beats =
                static_cast<float>(TypedNumber(text.Mid(position, numberEnd - position)));
            if (beats <= 0) return std::nullopt;
            // For "h_q = 40" the beat is three crotchets long, which gives a tempo of 120.
            return MetronomeMark{beats * beatLength / kQuarterNote, false};
        }
        if (!IsLetterChar(unit)) {
            ++position;
            continue;
        }
        // A letter is a note only where no word goes on, as in "q = ca. 120".
        const int noteEnd = FindEndOfNotes(text, position);
        // In "etwa 120" the e is a note sign, but the t after it makes it a word, which is skipped
        // below.
        if (noteEnd > position && !IsLetterChar(text.At(noteEnd))) {
            const int length =
                DurationFromText(text.Mid(position, noteEnd - position).RemoveChar(u' '));
            // "q = h" gives 200 percent, since the minim is twice the beat.
            if (length > 0) return MetronomeMark{100.0F * length / beatLength, true};
        }
        position = FindEnd(text, position, IsLetterChar);
    }
    return std::nullopt;
}
