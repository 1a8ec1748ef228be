#include "score/text/styled_string.h"

#include "core/font_face.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/music_summary.h"
#include "score/options/music_options.h"
#include "score/text/break_lines.h"
#include "score/text/caret_text.h"
#include "score/text/chord_symbol_transposer.h"
#include "score/text/metronome_mark.h"
#include "score/text/score_text_source.h"
#include "score/text/styled_string_copier.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "score/undo/transaction.h"
#include "stored_item.h"

#include <gtest/gtest.h>

namespace {

const PartSelection kScore;

class TitleSource : public MusicFontSource {
public:
    const FontFace& GetMusicTextFont() const override { return font; }
    // The value is written even for a name that isn't known, so callers must go by the result.
    bool ResolveWildcard(const String& name, const PartSelection&, String& value) const override {
        value = title;
        return name == u"Title";
    }
    FontFace font{u"Signs"};
    String title = u"Song ^f";
};

// The style belongs to the house style of the music, and a test may change it freely because every
// test gets a fixture of its own.
class StyledStringTest : public testing::Test {
protected:
    StyledStringTest() {
        FillDefaultHouseStyle(music.GetHouseStyle());
        style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTechnique);
    }
    StyledString Make(const WChar* text) const { return StyledString(String(text), style); }

    Music music;
    TextStyle* style;
};

TEST_F(StyledStringTest, LettersOfMetronomeMarksBecomeNotes) {
    const TitleSource source;
    const struct {
        const WChar* typed;
        const WChar* stored;
    } cases[] = {
        {u"Andante q. = 76", u"Andante @q.| = 76"},
        {u"(h=60)", u"(@h|=60)"},
        {u"q = h", u"@q| = @h|"},
        {u"Tempo = 76", u"Tempo = 76"},
        {u"piu mosso", u"piu mosso"},
    };
    // An empty string that gets the font codes yields the very text that stands for @ in the
    // table; | stands for the return to the default font.
    StyledString font(String(), style);
    font.AppendFontCodes(source.font);
    for (const auto& [typed, stored] : cases) {
        const String expected = String(stored)
                                    .Replace(u"@", font.GetText())
                                    .Replace(u"|", DefaultFontChange().GetCode());
        EXPECT_EQ(WithNotesInMark(StyledString(String(typed), style, &source)), expected);
        // A mark that has its notes already must come back unchanged, so converting twice does no
        // harm.
        EXPECT_EQ(WithNotesInMark(StyledString(expected, style, &source)), expected);
    }
}

// Writes each token as the number of its code, a colon and its value, so the expected texts depend
// on the order of TextCode. "\B\bold" gives "2: 9:bold ".
String Tokens(const WChar* text) {
    String tokens;
    StyledStringTokenizer tokenizer{String(text)};
    for (;;) {
        const TextCode code = tokenizer.Next();
        if (code == TextCode::End) return tokens;
        tokens += String(static_cast<int>(code)) + u":" + tokenizer.GetValue() + u" ";
    }
}

// A tilde begins a new piece of text, so a~b gives a and ~b. A size without its closing backslash
// stays text, as does a single backslash at the end.
TEST(StyledStringTokenizer, ReadsCodesAndBrokenOnes) {
    const struct {
        const WChar* text;
        const WChar* tokens;
    } cases[] = {
        {u"\\Bbold", u"9:bold "},
        {u"\\B\\bold", u"2: 9:bold "},
        {u"a~b", u"9:a 9:~b "},
        {u"~~", u"9:~ 9:~ "},
        {u"\\x\\B\\y", u"9:\\x 2: 9:y "},
        {u"\\\\\\", u"9:\\ "},
        {u"\\\\a", u"9:a "},
        {u"\\f\\x", u"0: 9:x "},
        {u"\\s12", u"9:\\s12 "},
        {u"\\s12\\\\$Title\\\\n\\", u"1:12 11:Title 8: "},
        {u"a\\", u"9:a 9:\\ "},
        {u"", u""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Tokens(c.text), String(c.tokens));
}

// A line break reads as a space, and three backslashes in a row stand for one that is meant as a
// character.
TEST_F(StyledStringTest, PlainTextLeavesOutCodes) {
    EXPECT_EQ(Make(u"A\\n\\\\B\\B").GetPlainText(kScore), String(u"A B"));
    EXPECT_EQ(Make(u"c:\\\\\\x").GetPlainText(kScore), String(u"c:\\x"));
    // The signs of a chord font are spelled out only where that font is set; in the font of the
    // style, C% stays as typed.
    EXPECT_EQ(Make(u"\\fOrlan Chords\\C%").GetPlainText(kScore, true), String(u"C6/9"));
    EXPECT_EQ(Make(u"C%").GetPlainText(kScore, true), String(u"C%"));
    // Within a chord a comma reads as "ma" and a full stop as "mi", so C.,7 gives Cmima7. The
    // stops of N.C., D.C., Fine. and alt. are punctuation and must survive, and so must a %
    // without a root before it.
    constexpr const WChar* chords[][2] = {
        {u"C,7", u"Cma7"},
        {u"Bb.", u"Bbmi"},
        {u"Cm(,7)", u"Cm(ma7)"},
        {u"C.,7", u"Cmima7"},
        {u"C7:3", u"C7OMIT3"},
        {u"C'9", u"Cadd9"},
        {u"N.C.", u"N.C."},
        {u"(N.C.)", u"(N.C.)"},
        {u"D.C.", u"D.C."},
        {u"F7(b9,#5)", u"F7(b9,#5)"},
        {u"Solo: A,7", u"Solo: Ama7"},
        {u"G7 alt.", u"G7 alt."},
        {u"Fine.", u"Fine."},
        {u"%", u"%"},
        {u"Gsus.", u"Gsus."},
    };
    for (const auto& [typed, read] : chords)
        EXPECT_EQ(StyledString(u"\\fOrlan Chords\\"_s + typed, style).GetPlainText(kScore, true),
                  String(read));
}

TEST_F(StyledStringTest, ReadingKeepsBackslashesAndDropsCodesThatChangeNothing) {
    const struct {
        const WChar* text;
        const WChar* read;
    } cases[] = {
        {u"a\\\\\\b", u"a\\\\\\b"},
        {u"\\b\\plain\\B\\\\B\\bold", u"plain\\B\\bold"},
        {u"x\\f_\\y\\I\\z\\f_\\", u"xy\\I\\z\\f_\\"},
    };
    for (const auto& c : cases) {
        StyledString text;
        text.SetTextStyle(style);
        text.SetText(c.text);
        const Text item(0, text);
        const auto read = LoadItem(StoreItem(item), music);
        EXPECT_EQ(static_cast<Text&>(*read).GetStyledString().GetText(), String(c.read));
        // Reading may shorten a text once; after that, another round must give the same bytes.
        EXPECT_EQ(StoreItem(*LoadItem(StoreItem(*read), music)), StoreItem(*read));
    }
}

TEST_F(StyledStringTest, TextItemsAreStoredWhole) {
    Text text(512, Make(u"pizz."), 2, 10, -20);
    // Hidden in part 2 alone, so that a value differing between score and part has to survive the
    // file too.
    text.Hide(BarEditContext(EditContext(PartSelection(2), nullptr), 1));
    ExpectStoredWhole(text, music);

    TextStyle* title =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemPageAlignedTitle);
    SystemTextItem system(0, StyledString(u"Title"_s, title), 4, 70);
    const BarEditContext part(EditContext(PartSelection(2), nullptr), 1);
    system.SetDy(33, part);
    system.SetBindsToBarEnd(false, part);
    ExpectStoredWhole(system, music);
}

TEST_F(StyledStringTest, OneLookForAllOfAText) {
    StyledString text = Make(u"x\\b\\y");
    Transaction edits(u"Edit");
    const BarEditContext context(EditContext(kScore, &edits), 1);
    text.SetBoldAll(true, context);
    EXPECT_EQ(text.GetText(), String(u"\\B\\xy"));
    EXPECT_TRUE(text.GetUniformBold(kScore));
    text.SetBoldAll(true, context);
    // Setting what is already so records nothing, and the history gets no empty step.
    EXPECT_EQ(edits.GetCount(), 1);

    // Here a has the size of the style and b has 40. In the next line the code comes before all
    // letters, so the size is uniform.
    EXPECT_EQ(Make(u"a\\s40\\b").GetUniformSize(kScore), StyledString::kMixedSize);
    EXPECT_EQ(Make(u"\\s40\\ab").GetUniformSize(kScore), 40);
    EXPECT_EQ(Make(u"ab").GetUniformSize(kScore), style->GetScaledSize());
    // Fonts that differ are told by an empty name.
    EXPECT_EQ(Make(u"\\fA\\a\\fB\\b").GetUniformFont(kScore), String());

    // The reset of the style also ends the bold part.
    StyledString reset = Make(u"\\B\\a\\f_\\b");
    reset.SetFontAll(u"Times", context);
    EXPECT_EQ(reset.GetText(), String(u"\\fTimes\\\\B\\a\\b\\b"));
    edits.Undo(EditContext());
    EXPECT_EQ(text.GetText(), String(u"x\\b\\y"));
}

// The position counts characters and not codes: 1 lies behind the a. The codes in force there are
// repeated at the head of the second half, or bc would lose its bold.
TEST_F(StyledStringTest, SplitTextsKeepTheirLook) {
    const StyledString text = Make(u"\\B\\abc");
    const SplitStyledText split = SplitStyledString(text, 1);
    EXPECT_EQ(split.before, String(u"\\B\\a"));
    EXPECT_EQ(split.after, String(u"\\B\\bc"));
    EXPECT_EQ(SplitStyledString(text, 0).before, String(u"\\B\\"));
    // A position beyond the end leaves nothing for the second half.
    EXPECT_EQ(SplitStyledString(text, 9).after, String());
}

TEST_F(StyledStringTest, ExtentsFollowTextAndStyle) {
    StyledString text = Make(u"mm");
    const TextExtents one = text.Measure(kScore);
    EXPECT_GT(one.width, 0);
    EXPECT_GT(one.height, 0);
    text.SetText(u"mmmm");
    EXPECT_NEAR(text.Measure(kScore).width, 2 * one.width, 2);
    style->SetScoreHeight(2 * style->GetScaledSize());
    // Twice the letters at twice the height make four times the width; the tolerance is for
    // rounding.
    EXPECT_NEAR(text.Measure(kScore).width, 4 * one.width, 6);

    // What stands behind a tilde is for playback.
    style->SetScoreHeight(style->GetScaledSize() / 2);
    text.SetText(u"mm~C7,1");
    EXPECT_EQ(text.Measure(kScore).width, one.width);

    // An empty line is as high as its font.
    text.SetText(u"");
    EXPECT_EQ(text.Measure(kScore).height, one.height);
    text.SetText(u"\\n\\");
    EXPECT_GT(text.Measure(kScore).depth, one.depth);

    text.SetText(u"1. mm?");
    const TextEdgeWidths edges = text.GetEdgeWidths(kScore);
    // The number with its stop and space in front, and the question mark behind, are the edges;
    // what remains is as wide as "mm".
    EXPECT_NEAR(text.Measure(kScore).width - edges.leading - edges.trailing, one.width, 2);
    text.SetText(u"123");
    // Without a letter the whole text counts as trailing.
    EXPECT_EQ(text.GetEdgeWidths(kScore).trailing, text.Measure(kScore).width);
}

TEST_F(StyledStringTest, WildcardsStandForValuesOfTheScore) {
    TitleSource source;
    StyledString text = Make(u"\\$Title\\");
    // Measured before there is an owner to ask, so the wildcard has no value yet.
    const int unresolved = text.Measure(kScore).width;
    EXPECT_FALSE(text.HasWildcards(kScore, true));
    text.SetOwner(&source);
    EXPECT_TRUE(text.HasWildcards(kScore, true));
    EXPECT_NE(text.Measure(kScore).width, unresolved);
    const int width = text.Measure(kScore).width;
    source.title = u"A longer song title";
    // The string itself hasn't changed, so a width kept from the last measuring would be wrong
    // here.
    EXPECT_GT(text.Measure(kScore).width, width);
}

TEST_F(StyledStringTest, ScoreTellsTitleFileAndPage) {
    const EditContext edit;
    music.GetMusicSummary().Set(MusicSummary::Title, u"Étude", edit);
    EXPECT_EQ(edit.Changes().FirstChanged(), 0) << "pages that show the title are laid out again";
    ScoreTextSource& source = music.GetTextSource();
    // A dash stands for a name that isn't resolved, which differs from one resolved to an empty
    // text.
    const auto valueOf = [&](const WChar* name) {
        String value;
        return source.ResolveWildcard(name, kScore, value) ? value : u"-"_s;
    };
    EXPECT_EQ(valueOf(u"title"), String(u"Étude"));
    // Page and file have no value until they are set.
    EXPECT_EQ(valueOf(u"PageNum"), String(u"-"));
    EXPECT_EQ(valueOf(u"FileName"), String(u"-"));
    source.SetPageNumber(12);
    source.SetFile(u"C:\\Scores\\A.vlm");
    // Names are matched without regard to case.
    EXPECT_EQ(valueOf(u"PAGENUM"), String(u"12"));
    EXPECT_EQ(valueOf(u"FileName"), String(u"A"));
    // The backslashes of a path would read as codes, so the value has them written in a form that
    // plain text turns back into single ones.
    EXPECT_EQ(StyledString(valueOf(u"FilePath")).GetPlainText(kScore),
              String(u"C:\\Scores\\A.vlm"));
    EXPECT_EQ(valueOf(u"Nonsense"), String(u"-"));
}

TEST(CaretText, MarksSignsOfTheMusicFont) {
    EXPECT_EQ(CaretTextToStyled(u"F", u"a^bc"), String(u"a\\fF\\b\\f_\\c"));
    EXPECT_EQ(CaretTextToStyled(u"F", u"^ba\\n\\b"), String(u"\\fF\\b\\f_\\a\\n\\b"));
    // A doubled caret is a caret, a carriage return becomes a space, and a caret with nothing
    // behind it is dropped.
    EXPECT_EQ(CaretTextToPlain(u"x^^y"), String(u"x^y"));
    EXPECT_EQ(CaretTextToPlain(u"one\rtwo"), String(u"one two"));
    EXPECT_EQ(CaretTextToPlain(u"a\\b^"), String(u"a\\b"));
}

// The steps choose the letter and the quarter tones the accidental: E by 0 steps and 2 quarter
// tones is E#, not F. Octaves fall away, so 8 steps and 28 quarter tones turn G into A just as 1
// and 4 do. Words such as Fine, Bass and CAPO begin with letters of notes but must stay. In the
// last two cases the flat is an asterisk and the bass a small letter, so f goes down to e*.
TEST_F(StyledStringTest, ChordSymbolsAreTransposed) {
    const struct {
        const WChar* chord;
        int steps;
        int quarterTones;
        const WChar* transposed;
    } cases[] = {
        {u"C", 1, 4, u"D"},
        {u"Am7/G", 1, 4, u"Bm7/A"},
        {u"F#m7b5/B", 1, 2, u"Gm7b5/C"},
        {u"Bb7 Eb", 1, 4, u"C7 F"},
        {u"E", 0, 2, u"E#"},
        {u"Bb/D B", 1, 2, u"Cb/Eb C"},
        {u"Cb7", 1, 4, u"Db7"},
        {u"N.C.", 1, 4, u"N.C."},
        {u"B", -6, -22, u"C"},
        {u"Fine", 1, 4, u"Fine"},
        {u"Bass D.C.", 1, 4, u"Bass D.C."},
        {u"CAPO CD CMA7 GADD9", 1, 4, u"CAPO CD DMA7 AADD9"},
        {u"Co7 Gdim", 1, 4, u"Do7 Adim"},
        {u"C\\s9\\7", -7, -24, u"C\\s9\\7"},
        {u"Gsus4/D", 8, 28, u"Asus4/E"},
        {u"Ab13,C7 C,7", 1, 4, u"Bb13,D7 D,7"},
        {u"\\fOrlan Japanese Chords\\B*&[*(]/g F#m&", 1, 4,
         u"\\fOrlan Japanese Chords\\C&[*(]/a G#m&"},
        {u"\\fOrlan Japanese Chords\\D}/f N.C.", -1, -4, u"\\fOrlan Japanese Chords\\C}/e* N.C."},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TransposeChordSymbol(Make(c.chord), c.steps, c.quarterTones),
                  String(c.transposed));
}

// The limit is measured in the same style as the texts, so the result doesn't hang on the widths
// of a certain font. "She goes" fits, and the next word doesn't. The break takes the place of the
// space, and a word wider than the limit stays whole.
TEST_F(StyledStringTest, LongLinesBreakBetweenWords) {
    const auto width = [&](const WChar* text) { return Make(text).Measure(kScore).width; };
    const struct {
        const WChar* text;
        const WChar* broken;
    } cases[] = {
        {u"She goes", u"She goes"},
        {u"She goes out alone", u"She goes\\n\\out alone"},
        {u"She \\I\\goes out\\i\\ now", u"She \\I\\goes\\n\\out\\i\\ now"},
        {u"No\\n\\She goes out", u"No\\n\\She goes\\n\\out"},
        {u"Incomprehensibilities go", u"Incomprehensibilities\\n\\go"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(BreakLines(Make(each.text), width(u"She goes o"), kScore), each.broken);
}

TEST_F(StyledStringTest, FixedSizesStayOnPaperWhateverTheStavesAre) {
    const int16_t size = style->GetScaledSize();
    // The size is fixed for staves of 7 mm. Sizes are counted relative to the stave, so on staves
    // of 3.5 mm the same height on paper takes twice the number.
    style->SetScoreHeight(size, true, 7);
    {
        const ScopedEdit edit(music, u"Stave Size");
        music.GetEngravingRules().SetStaveHeightmm(3.5f, edit);
    }
    EXPECT_EQ(style->GetScaledSize(), 2 * size);
    // Parts get theirs for the staves of the day.
    style->SetPartHeight(size, true, 3.5f);
    // The height for parts leaves that of the score as it was.
    EXPECT_EQ(style->GetScaledSize(), 2 * size);
    music.GetHistory().Undo();
    EXPECT_EQ(style->GetScaledSize(), size);
}

} // namespace
