/*
 * Writes the notes of a chord on tablature as frets. GetFretText derives the fret from a note's
 * pitch and its string's tuning and picks letters or numbers with their text style; an empty
 * result means that there is nothing to draw. MeasureFret centres the text on kFretCentre, and
 * DrawFrets uses both to paint each fret at the height of its string, returning the extent of them
 * all.
 */
#include "score/engraving/fret_text.h"

#include "graphics/gui_font.h"
#include "score/engraving/chord_layout.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/notes/note_rest.h"
#include "score/painting/music_painter.h"

#include <algorithm>

namespace {

constexpr int kMargin = 4;
constexpr int kHighestLetterFret = 24;

// Rounds down below zero too: -1 gives -1, where plain division gives 0 and would show a note just
// below the open string as fret 0.
int FloorHalf(int value) {
    return value >= 0 ? value / 2 : -((1 - value) / 2);
}

String FretAsLetter(int fret) {
    if (fret < 0 || fret > kHighestLetterFret) return String(kNoFret);
    // The letter j is skipped: fret 8 is i, 9 is k, and 24 is z, the last there is.
    constexpr int leftOut = 'j' - 'a';
    const int letter = fret < leftOut ? fret : fret + 1;
    return String(static_cast<WChar>(u'a' + letter));
}

String FretAsNumber(int fret, const Note& note) {
    if (fret < 0) return String(kNoFret);
    if (note.NoteStyle() == Note::kCrossHead) return u"X"_s;
    // Pitches count in quarter tones. On a string at 80, a note at 87 is 7 higher, which halves to
    // fret 3; the odd 87 adds the rest: 3.5.
    return note.Chrom2() % 2 ? String(fret) + u".5" : String(fret);
}

// From the middle of the stave upwards.
int HeightOfString(int string, const StaveType& type) {
    const int separation = type.StaveLineSeparation;
    // String 0 is the lowest, half the stave's height below the middle.
    const int line = string * separation - type.Height() / 2;
    return type.NotesOnSpaces ? line + separation / 2 : line;
}

} // namespace

FretText GetFretText(const NoteRest& noteRest, const Note& note, const StaveType& type,
                     const EngravingStyles& styles) {
    const StaveType::Tuning* const tuning = type.GetTuning();
    const int string = note.StringNum();
    // The string indexes the tuning, so it must be checked first.
    if (!tuning || string < 0 || string >= static_cast<int>(tuning->size())) return {};
    const int fret = FloorHalf(note.Chrom2() - (*tuning)[static_cast<size_t>(string)]);
    const StyleTable<TextStyle>& table = styles.House().TextStyles();
    const bool isSmall = noteRest.GetSizeFlags(styles.GetPart()) != 0;
    if (!type.AsNumbers) return {FretAsLetter(fret), table.Find(StyleIds::TextStaffTabLetters)};
    const bool asLetters = isSmall && styles.Rules().GetDrawGraceNotesWithTabLetters();
    return {FretAsNumber(fret, note),
            table.Find(asLetters ? StyleIds::TextStaffTabLetters : StyleIds::TextStaffTabNumbers)};
}

FretsExtent MeasureFret(const FretText& fret, MusicPainter& painter) {
    if (!fret.style || fret.text.IsEmpty()) return {kFretCentre, kFretCentre};
    const GuiFont& font = painter.GetStyleFont(*fret.style);
    const int width = painter.UnscaleLength(font.GetExtent(fret.text).width);
    const int left = kFretCentre - width / 2;
    // Added to the left edge, so an odd width isn't cut: 7 gives 19 to 26.
    return {left, left + width};
}

FretsExtent DrawFrets(const NoteRest& noteRest, const StaveType& type,
                      const EngravingStyles& styles, MusicPainter& painter,
                      const std::function<uint32_t(int)>& colourOf) {
    // Starts without width at the centre, so the result includes the centre even if no fret is
    // drawn.
    FretsExtent frets{kFretCentre, kFretCentre};
    const NoteList& notes = noteRest.Notes();
    for (int i = 0; i < notes.Count(); ++i) {
        const FretText fret = GetFretText(noteRest, notes[i], type, styles);
        if (!fret.style || fret.text.IsEmpty()) continue;
        const GuiFont& font = painter.GetStyleFont(*fret.style);
        const auto [left, right] = MeasureFret(fret, painter);
        // Letters stand on one line, whatever their height.
        const GlyphBox digit = font.GetGlyphBox(type.AsNumbers ? fret.text.Chars()[0] : u'a');
        // A common height for letters keeps their baselines level on a string.
        const int height = digit.top - digit.bottom;
        const int middle = HeightOfString(notes[i].StringNum(), type);
        frets = {std::min(frets.left, left), std::max(frets.right, right)};
        // At least as high as the distance between strings, rounded up: a distance of 32 and a
        // height of 35 give (39 + 1) / 2 = 20.
        const int halfBox = (std::max<int>(type.StaveLineSeparation, height + 4) + 1) / 2;

        const DrawRequest request{.item = &noteRest, .subPart = static_cast<uint8_t>(i)};
        const PageRect box{left - kMargin, middle + halfBox, right + kMargin, middle - halfBox};
        const Colour ofChord = painter.DrawColour(request);
        // A 0 stands for no colour of its own: the note then takes that of the chord. Where the
        // chord has none, the notes aren't asked.
        const Colour ofNote = ofChord == kNoColour ? 0 : colourOf(i);
        // Has to come before the text, which it would otherwise cover.
        if (type.WhiteBehindTabNotes && ofChord != kNoColour)
            painter.FillRect(box, painter.GetBackground());
        painter.AddRegion(request, box);
        painter.AddInk(request, {left, middle + height / 2, right, middle - (height + 1) / 2});
        // Takes the glyph's own bottom off to centre it: with a height of 20 and a bottom of -2,
        // the baseline lies 8 below the middle and the glyph reaches 10 to either side.
        painter.DrawString({left, middle - height / 2 - digit.bottom}, fret.text, font,
                           ofNote != 0 ? ofNote : ofChord);
    }
    return frets;
}
