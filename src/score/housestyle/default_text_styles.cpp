/*
 * Builds the default text styles of a house style, one from each row of a table. A row gives the
 * id, name, height, flags and place, and the row type supplies defaults for what is left out.
 * AddDefaultTextStyles copies these values into a new TextStyle, works out from flags and position
 * what the table does not state, such as repetition on every page or the shift over a notehead,
 * and hands the finished style to the house. AddDefaultSymbols looks up some of these styles by
 * id, so they have to be there before it runs.
 */
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"

#include <utility>

namespace {

using Align = TextStyle::Align;
using Snap = TextStyle::Snap;

// Rows that name no font get this one through the default in TextRow.
constexpr const WChar* kTextFont = u"Times New Roman";
// The rows that name this font also carry TextStyle::MusicFont. The reverse does not hold: the 1st
// and 2nd endings have the flag but keep the text font.
constexpr const WChar* kMusicFont = u"Orlan";

// This is the lowest bit of kSystem, so a test against kSystem also finds the styles that stand
// over the top stave alone.
constexpr uint32_t kTopStave = 1;
// Drawn over the top stave of a system, and over those that the score names beside it.
constexpr uint32_t kSystem = 0b1111;
// Two flags in one, so "flags & kPage" is true as soon as either of them is set. The footnote
// combines it with kStaff.
constexpr uint32_t kPage = TextStyle::PageAligned | TextStyle::AddsItemDx;
constexpr uint32_t kStaff = TextStyle::StaffText;
constexpr uint32_t kBold = TextStyle::Bold;
constexpr uint32_t kItalic = TextStyle::Italic;
constexpr uint32_t kPlays = TextStyle::Plays;
// Both flags are needed for a symbol style: it belongs to a stave and is drawn from a music font.
constexpr uint32_t kSymbol = kStaff | TextStyle::MusicFont;
// Does not say which staves it is for. The row for one stave only adds kStaff, and the huge one
// adds kSystem.
constexpr uint32_t kTimeSignature = TextStyle::TimeSignatureText | TextStyle::MusicFont;
// For lyrics set syllable by syllable; block lyrics use plain kStaff. It contains all of kByNotes
// and more, so the comparison with kByNotes in AddDefaultTextStyles leaves lyrics out.
constexpr uint32_t kLyrics =
    kStaff | TextStyle::AtNotes | TextStyle::Lyrics | TextStyle::LyricVerse;
// AddDefaultTextStyles compares a row's flags with this as a whole. One more flag in the fingering
// row would end its shift over the notehead.
constexpr uint32_t kByNotes = kStaff | TextStyle::AtNotes;
constexpr uint32_t kChords = kStaff | TextStyle::Transposes | TextStyle::ChordSymbols;

// In units of 1/32 space this is 4 * 32 = 128, the height of a five-line stave.
constexpr int16_t kSymbolHeight = 128; // one em is four spaces
// Half of the usual 100. With a height of 128 the lines are 64 apart, which is two spaces, so two
// rows of digits fill the four spaces of the stave.
constexpr uint8_t kDigitLeading = 50;  // time signatures: the lower digits touch the upper ones

// The members with defaults come last so that a row can stop early. To set one of them, a row has
// to spell out those before it, which is why the symbol rows state a y of 0 and Align::Left just
// to reach the font.
struct TextRow {
    // The address of the id, read only when the styles are built, so the table does not depend on
    // when the ids get their values.
    const StyleId* id;
    const WChar* name;
    // The factor comes from 7 mm = 19.84 points = 128 units, and 128 / 19.84 = 6.45. So 65 is
    // about 10 points, 77 is 12 and 155 is 24.
    int16_t height; // 1/32 spaces, as all lengths; 6.45 to a point on a 7 mm stave
    uint32_t flags;
    // Decides where y is measured from and which way it grows.
    Snap snap = Snap::AboveStave;
    // At a stave it counts from the middle line, outwards: the tempo's 230 is 166 above the top
    // line, which lies at 64. Verses follow each other at 232, 300, 368 and so on, 68 apart for a
    // height of 65. At a page edge it counts from the margin into the page, so a negative value
    // lies in the margin itself: -64 is two spaces outside it.
    int16_t y = 0;
    Align align = Align::Left;
    const WChar* font = kTextFont;
    uint8_t leading = 100;
};

// The words that are offered while such a text is typed.
const std::pair<const StyleId*, const WChar*> kWordMenus[] = {
    {&StyleIds::TextStaffExpression, u"Expression"},
    {&StyleIds::TextStaffTechnique, u"Technique"},
    {&StyleIds::TextSystemTempo, u"Tempo"},
    {&StyleIds::TextSystemMetronome, u"Metronome"},
    {&StyleIds::TextSystemRepeat, u"Repeats"},
    {&StyleIds::TextStaffSpaceFingering, u"Fingering"},
    {&StyleIds::TextStaffSpaceHypenLyricsVerse1, u"Lyrics"},
    {&StyleIds::TextStaffSpaceHypenLyricsVerse2, u"Lyrics"},
    {&StyleIds::TextStaffSpaceHypenLyricsVerse3, u"Lyrics"},
    {&StyleIds::TextStaffSpaceHypenLyricsVerse4, u"Lyrics"},
    {&StyleIds::TextStaffSpaceHypenLyricsVerse5, u"Lyrics"},
    {&StyleIds::TextStaffSpaceHypenLyricsChorus, u"Lyrics"},
};

using namespace StyleIds;

// The distances from the middle of the stave let one text of each kind stand on the same note:
// above it technique, chord symbol and tempo, below it expression and the verses. A metronome mark
// stands where a tempo does: any higher it would seem to belong to the system above.
// clang-format off
const TextRow kStyles[] = {
    {&TextStaffSymbolCommon, u"Common symbols", kSymbolHeight, kSymbol, Snap::AboveStave, 0, Align::Left, kMusicFont},
    {&TextStaffSymbolNoteheadsSpecial, u"Special noteheads", kSymbolHeight, kSymbol, Snap::AboveStave, 0, Align::Left, kMusicFont},
    {&TextStaffSymbolNoteflags, u"Note flags", kSymbolHeight, kSymbol, Snap::AboveStave, 0, Align::Left, kMusicFont},
    {&TextStaffSymbolSpecial, u"Special symbols", kSymbolHeight, kSymbol, Snap::AboveStave, 0, Align::Left, u"Orlan Special"},
    {&TextStaffSymbolPercussion, u"Percussion instruments", kSymbolHeight, kSymbol, Snap::AboveStave, 0, Align::Left, u"Orlan Percussion"},
    {&TextStaffSymbolFiguredBassExtras, u"Figured bass extras", kSymbolHeight, kSymbol, Snap::AboveStave, 0, Align::Left, u"Orlan Figured Bass Extras"},

    {&TextSystemTimesigNormal, u"Time signatures", kSymbolHeight, kTimeSignature, Snap::AboveStave, 0, Align::Centre, kMusicFont, kDigitLeading},
    {&TextStaffTimesigOnestaffonly, u"Time signatures (one stave only)", kSymbolHeight, kStaff | kTimeSignature, Snap::AboveStave, 0, Align::Centre, kMusicFont, kDigitLeading},
    {&TextSystemTimesigLarge, u"Time signatures (large)", 192, kTimeSignature, Snap::AboveStave, 0, Align::Centre, kMusicFont, kDigitLeading},
    {&TextSystemTimesigHuge, u"Time signatures (huge)", 256, kTimeSignature | kSystem, Snap::AboveStave, 0, Align::Centre, kMusicFont, kDigitLeading},
    {&TextSystemMultirestnumbers, u"Multirests (numbers)", kSymbolHeight, TextStyle::MusicFont, Snap::AboveStave, 16, Align::Centre, kMusicFont},
    {&TextStaffMultirestsTacet, u"Multirests (tacet)", 65, kStaff, Snap::AboveStave, 0, Align::Centre},

    // Down from the top margin.
    {&TextSystemPageAlignedTitle, u"Title", 155, kPage | kBold, Snap::PageTop, 60, Align::Centre},
    {&TextSystemPageAlignedTitleOntitlepage, u"Title (on title page)", 232, kPage | kBold, Snap::PageTop, 1500, Align::Centre},
    {&TextSystemPageAlignedSubtitle, u"Subtitle", 90, kPage, Snap::PageTop, 235, Align::Centre},
    {&TextSystemPageAlignedDedication, u"Dedication", 71, kPage | kItalic, Snap::PageTop, -16, Align::Centre},
    {&TextSystemPageAlignedComposer, u"Composer", 71, kPage, Snap::PageTop, 190, Align::Right},
    {&TextSystemPageAlignedComposerOntitlepage, u"Composer (on title page)", 116, kPage, Snap::PageTop, 2000, Align::Centre},
    {&TextSystemPageAlignedLyricist, u"Lyricist", 71, kPage, Snap::PageTop, 190, Align::Left},
    {&TextSystemPageAlignedInstrnametopleft, u"Instrument name at top left", 90, kPage, Snap::PageTop, 16, Align::Left},
    {&TextSystemPageAlignedHeader, u"Header", 65, kPage, Snap::PageTop, -64, Align::Centre},
    {&TextSystemPageAlignedHeaderNotp1, u"Header (after first page)", 65, kPage, Snap::PageTop, -64, Align::Centre},
    {&TextSystemPageAlignedHeaderWorksheetLeft, u"Worksheet header (left)", 65, kPage, Snap::PageTop, -64, Align::Left},
    {&TextSystemPageAlignedHeaderWorksheetRight, u"Worksheet header (right)", 65, kPage, Snap::PageTop, -64, Align::Right},
    {&TextSystemPageAlignedPagenumber, u"Page numbers", 71, kPage, Snap::PageTop, -64, Align::Outside},
    // Up from the bottom margin.
    {&TextSystemPageAlignedCopyright, u"Copyright", 58, kPage, Snap::PageBottom, -64, Align::Centre},
    {&TextSystemPageAlignedFooterOutside, u"Footer (outside edge)", 65, kPage, Snap::PageBottom, -128, Align::Outside},
    {&TextSystemPageAlignedFooterInside, u"Footer (inside edge)", 65, kPage, Snap::PageBottom, -128, Align::Inside},
    {&TextSystemPageAlignedFooterWorksheetLeft, u"Worksheet footer (left)", 65, kPage, Snap::PageBottom, -128, Align::Left},
    {&TextSystemPageAlignedFooterWorksheetRight, u"Worksheet footer (right)", 65, kPage, Snap::PageBottom, -128, Align::Right},

    {&TextSystemTempo, u"Tempo", 77, kSystem | kBold | kPlays, Snap::AboveStave, 230},
    {&TextSystemMetronome, u"Metronome mark", 72, kSystem | kPlays, Snap::AboveStave, 230},
    {&TextSystemRehearsalmarks, u"Rehearsal mark", 90, kSystem | kBold | TextStyle::Box, Snap::AboveStave, 224, Align::Centre},
    {&TextSystemBarnumber, u"Bar numbers", 55, kTopStave | kItalic, Snap::AboveStave, 148},
    {&TextSystemRepeat, u"Repeat (D.C./D.S./To Coda)", 77, kSystem | kItalic | kPlays, Snap::AboveStave, 112, Align::Right},
    {&TextSystemTimecode, u"Timecode", 52, kTopStave, Snap::AboveStave, 160},
    {&TextSystemTimecodeHitpoints, u"Hit points", 52, kTopStave | TextStyle::Box, Snap::AboveStave, 160},
    {&TextSystemTimecodeDuration, u"Duration at end of score", 52, kTopStave, Snap::AboveStave, 160, Align::Right},

    {&TextStaffExpression, u"Dynamics and expression", 65, kStaff | kItalic | kPlays, Snap::BelowStave, 160},
    {&TextStaffTechnique, u"Technique", 65, kStaff | kPlays, Snap::AboveStave, 104},
    {&TextStaffPlain, u"Plain text", 65, kStaff, Snap::AboveStave, 112},
    {&TextStaffBoxed, u"Boxed text", 65, kStaff | TextStyle::Box, Snap::AboveStave, 112},
    {&TextStaffSmall, u"Small text", 52, kStaff, Snap::AboveStave, 112},
    {&TextStaffTiny, u"Tiny text", 39, kStaff, Snap::AboveStave, 112},
    {&TextStaffFootnote, u"Footnote", 52, kStaff | kPage, Snap::PageBottom},
    {&TextStaff1stN2ndEndings, u"1st and 2nd endings", 65, kStaff | TextStyle::MusicFont, Snap::AboveStave, 112},
    {&TextStaffTuplets, u"Tuplets", 58, kStaff | kItalic, Snap::AboveStave, 0, Align::Centre},
    {&TextStaffTabNumbers, u"Tablature numbers", 58, kStaff, Snap::AboveStave, 0, Align::Centre},
    {&TextStaffTabLetters, u"Tablature letters", 58, kStaff, Snap::AboveStave, 0, Align::Centre},
    {&TextStaffAutopagebreakWarnings, u"Automatic page break warnings", 65, kStaff | kBold, Snap::AboveStave, 0},
    {&TextStaffFingeringChordDiagrams, u"Chord diagram fingering", 52, kStaff, Snap::AboveStave, 0, Align::Centre},
    {&TextInstrumentname, u"Instrument names", 71, kStaff, Snap::AboveStave, 0, Align::Right},

    {&TextStaffSpaceChordsymbol, u"Chord symbol", 84, kChords, Snap::AboveStave, 152, Align::Left, u"Orlan Chords"},
    {&TextStaffSpaceNashvillechords, u"Nashville chord numbers", 84, kChords, Snap::AboveStave, 152, Align::Left, u"Orlan PlainChords"},
    {&TextStaffSpaceRomannumerals, u"Roman numerals", 84, kByNotes, Snap::BelowStave, 168, Align::Left, u"Orlan Roman Chords"},
    {&TextStaffSpaceFiguredbass, u"Figured bass", 65, kByNotes, Snap::BelowStave, 168, Align::Left, u"Orlan Figured Bass"},
    {&TextStaffSpaceFingering, u"Fingering", 45, kByNotes, Snap::AboveStave, 96, Align::Centre},
    {&TextStaffSpaceFretnumbers, u"Fret numbers", 52, kByNotes, Snap::AboveStave, 96},
    {&TextStaffSpacePercussionStickings, u"Percussion stickings", 52, kByNotes, Snap::BelowStave, 112, Align::Centre},

    {&TextStaffSpaceHypenLyricsVerse1, u"Lyrics line 1", 65, kLyrics, Snap::BelowStave, 232},
    {&TextStaffSpaceHypenLyricsVerse2, u"Lyrics line 2", 65, kLyrics, Snap::BelowStave, 300},
    {&TextStaffSpaceHypenLyricsVerse3, u"Lyrics line 3", 65, kLyrics, Snap::BelowStave, 368},
    {&TextStaffSpaceHypenLyricsVerse4, u"Lyrics line 4", 65, kLyrics, Snap::BelowStave, 436},
    {&TextStaffSpaceHypenLyricsVerse5, u"Lyrics line 5", 65, kLyrics, Snap::BelowStave, 504},
    {&TextStaffSpaceHypenLyricsChorus, u"Lyrics (chorus)", 65, kLyrics | kItalic, Snap::BelowStave, 232},
    {&TextStaffSpaceHypenLyricsAbove, u"Lyrics above stave", 65, kLyrics, Snap::AboveStave, 112},
    {&TextStaffLyricsBlock, u"Block lyrics", 65, kStaff, Snap::BelowStave, 192},
};
// clang-format on

} // namespace

// Adds the styles in table order and does not look for one with the same id first, so it belongs
// to a house that has not been given them yet.
void AddDefaultTextStyles(HouseStyle& house) {
    for (const TextRow& row : kStyles) {
        auto style = std::make_unique<TextStyle>(*row.id, row.name);
        style->SetCompulsory(true);
        style->SetFlags(row.flags);
        style->SetFontName(row.font);
        // The table has a single height, so scores and parts start out alike.
        style->SetScoreHeight(row.height);
        style->SetPartHeight(row.height);
        style->SetLeading(row.leading);
        style->SetAlignment(row.align);
        style->SetSnapType(row.snap);
        // One common bit is enough here: bar numbers pass with kTopStave alone, just as the tempo
        // does with all four bits.
        if (row.flags & kSystem) style->SetSizes(1); // they are for all players
        // Signs of single notes stand over the middle of the head.
        constexpr int16_t halfHead = 19;
        // Equality, not a test for single bits. Fingering and percussion stickings meet it; fret
        // numbers drop out because they are aligned left, and lyrics because of their further
        // flags.
        const bool isOverHead = row.flags == kByNotes && row.align == Align::Centre;
        // 19 units are about 0.6 of a space. Without the shift the text would be centred on the
        // note's own position instead of the middle of its head.
        const int16_t x = isOverHead ? halfHead : 0;
        // The same x and y are given twice, so both positions in the list start out equal.
        style->SetDefaultPosition({x, row.y, x, row.y, 0});
        // True for one row, the header that starts after the first page.
        style->SetNotOnFirstPage(*row.id == TextSystemPageAlignedHeaderNotp1);
        // Reads as (flags & kPage) && y < 0. The header at -64 lies in the margin; the title at 60
        // and the footnote at 0 do not.
        const bool isInMargin = row.flags & kPage && row.y < 0;
        // These four lie in the margin too, but are not to be repeated. That leaves seven rows
        // that are: the two plain headers, the page numbers and the four footers.
        const bool comesOnce = *row.id == TextSystemPageAlignedDedication ||
                               *row.id == TextSystemPageAlignedCopyright ||
                               *row.id == TextSystemPageAlignedHeaderWorksheetLeft ||
                               *row.id == TextSystemPageAlignedHeaderWorksheetRight;
        constexpr uint8_t everyPage = 3;
        // The other styles keep the repeat type that they were constructed with.
        if (isInMargin && !comesOnce) style->SetRepeatType(everyPage);
        // The ids are compared by value. Each id is listed once, so going on after a match changes
        // nothing, and a style that is not listed is given no words.
        for (const auto& [id, words] : kWordMenus)
            if (*id == *row.id) style->SetMusicTerms(words);
        // The move leaves the local pointer null, so everything has to be set before this line.
        house.TextStyles().Add(std::move(style));
    }
}
