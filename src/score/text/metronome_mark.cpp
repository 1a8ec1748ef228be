/*
 * Replaces the note letters of a typed metronome mark by characters in the music font. The text is
 * split at the first note; a second one is looked for only when it is all that follows the equals
 * sign. The pieces are then joined again, with font codes around the notes.
 */
#include "score/text/metronome_mark.h"

#include "core/font_face.h"
#include "core/text/regular_expression.h"
#include "score/text/music_font_source.h"
#include "score/text/styled_string.h"
#include "score/text/text_style_change.h"

String WithNotesInMark(const StyledString& typed) {
    using Case = RegularExpression::Case;
    // A letter counts only at the start or after a space or bracket, so the end of a word is no
    // note.
    static const RegularExpression firstNote(u"(^|[ (])([yxeqhw]\\.?) *=", Case::Exact);
    static const RegularExpression otherNote(u"^ *= *([yxeqhw]\\.?) *\\)?$", Case::Exact);
    const String& text = typed.GetText();
    int start = 0, end = 0;
    if (!typed.GetOwner() || !firstNote.RegexSearch(text, start, end, 2)) return text;

    StyledString mark(text.First(start), typed.GetTextStyle(), typed.GetOwner());
    const auto appendNote = [&](const String& note) {
        mark.AppendFontCodes(typed.GetOwner()->GetMusicTextFont());
        mark.AppendText(note);
        mark.AppendStyleChange(DefaultFontChange());
    };
    // In "Andante q = 76" the note runs from 8 to 9, and " = 76" is left over.
    appendNote(text.Mid(start).First(end - start));
    String rest = text.Mid(end);
    if (otherNote.RegexSearch(rest, start, end, 1)) {
        mark.AppendText(rest.First(start));
        appendNote(rest.Mid(start).First(end - start));
        rest = rest.Mid(end);
    }
    return mark.GetText() + rest;
}
