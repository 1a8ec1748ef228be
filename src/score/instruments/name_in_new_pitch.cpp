/*
 * Cuts the pitch behind the first " in " out of a name, transposes it as a chord symbol and puts
 * it back with the rest of the name untouched. A name in which no pitch follows is returned as it
 * is.
 */
#include "score/instruments/name_in_new_pitch.h"

#include "score/text/chord_symbol_transposer.h"
#include "score/text/styled_string.h"

String NameInNewPitch(const String& name, int steps, int quarterTones) {
    constexpr WChar accidentalMark = u'~';
    const String before = u" in ";
    const int found = name.Find(before);
    if (found < 0) return name;
    const int start = found + before.Length();
    // Zero past the end lets the tests below look ahead without checking the length.
    const auto at = [&](int index) {
        return index < name.Length() ? name.At(static_cast<unsigned>(index)) : WChar(0);
    };
    if (at(start) < u'A' || at(start) > u'G') return name;
    const bool isMarked = at(start + 1) == accidentalMark;
    int end = start + 1 + isMarked;
    if (at(end) == u'b' || at(end) == u'#') ++end;
    // A small letter shows that a word goes on, so the B of "in Blue" is no pitch.
    if (at(end) >= u'a' && at(end) <= u'z') return name;

    const String old = name.Mid(static_cast<unsigned>(start), static_cast<unsigned>(end - start))
                           .RemoveChar(accidentalMark);
    String pitch = TransposeChordSymbol(StyledString(old), steps, quarterTones);
    // The mark returns if the old pitch had it or had no accidental to show the habit: A becomes
    // "B~b", while a plain "Bb" gives accidentals without a mark.
    if (pitch.Length() > 1 && (isMarked || old.Length() == 1))
        pitch = pitch.First(1) + accidentalMark + pitch.Mid(1);
    return name.First(start) + pitch + name.Mid(static_cast<unsigned>(end));
}
