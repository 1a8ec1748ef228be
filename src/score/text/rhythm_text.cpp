/*
 * Converts between note lengths and strings of glyphs, where a glyph's place in kRhythmGlyphs
 * gives its length. Reading adds up the glyphs it knows and passes over everything else, such as
 * plus signs.
 */
#include "score/text/rhythm_text.h"

namespace {

constexpr int kShortest = 32; // of the first glyph; each next one is twice as long

String SumText(int length) {
    String text;
    // Goes from the longest glyph down: 640 takes h (512), and the remaining 128 gives "+e".
    for (int i = kRhythmGlyphs.Length() - 1; i >= 0 && length > 0; --i) {
        const int value = kShortest << i;
        if (length < value) continue;
        if (text.IsNotEmpty()) text += u'+';
        text += kRhythmGlyphs.At(static_cast<unsigned>(i));
        length %= value;
        // A rest of at least half the value becomes a dot: 384 is q (256) and 128, thus "q.".
        if (length < value / 2) continue;
        text += u'.';
        length -= value / 2;
    }
    return text;
}

} // namespace

String RhythmicLengthToText(int length, RhythmTextForm form) {
    const String text = SumText(length);
    if (form == RhythmTextForm::Sum) return text;
    const bool keepsDot = form == RhythmTextForm::DottedNoteValue && text.At(1) == u'.';
    return text.First(keepsDot ? 2 : 1);
}

int TextToRhythmicLength(const String& text) {
    int length = 0;
    for (int i = 0; i < text.Length(); ++i) {
        const int glyph = kRhythmGlyphs.FindFirst(text.At(static_cast<unsigned>(i)));
        if (glyph < 0) continue;
        const int value = kShortest << glyph;
        length += value;
        if (text.At(static_cast<unsigned>(i) + 1) == u'.') {
            length += value / 2;
            ++i;
        }
    }
    return length;
}
