/*
 * Tests the ways in which chords get their names: typed text becomes the bytes of an XF file or a
 * ChordName, notes become a ChordName, and a ChordName is transposed and turned back into text.
 * The table of chord types stands behind the suffixes, and its further spellings come from a text
 * with a type's name and its suffixes on each line. Most tests run a list of cases through one
 * function and compare the numbers or the text that come out.
 */
#include "core/files/disk_file.h"
#include "core/files/text_files.h"
#include "core/text/text_functions.h"
#include "score/chords/chord_name.h"
#include "score/chords/chord_naming.h"
#include "score/chords/chord_symbol_parser.h"
#include "score/chords/chord_type_table.h"
#include "score/chords/note_spelling.h"
#include "score/notes/note.h"
#include "support/real_texts.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<uint8_t>;

TEST(ChordSymbolParser, MakesTheBytesOfXFFiles) {
    constexpr uint8_t none = 0x7F;
    const struct {
        const WChar* text;
        // The root and bass bytes hold the accidental in the upper half, with 3 for a natural, and
        // the note in the lower half, counted from C as 1. F sharp is 0x44 and B flat 0x27.
        uint8_t root, type, bass;
    } cases[] = {
        {u"C", 0x31, 0, none},        {u"N.C.", 0x31, 34, none},    {u"C,7", 0x31, 2, none},
        {u"CMaj7", 0x31, 2, none},    {u"Cm7b5", 0x31, 11, none},   {u"F#m7", 0x44, 10, none},
        {u"Bb7sus4", 0x27, 20, none}, {u"Dm7 / G", 0x32, 10, 0x35}, {u"C/E", 0x31, 0, 0x33},
        {u"C6/9", 0x31, 6, none},     {u"C9", 0x31, 22, none},      {u"Cadd9", 0x31, 4, none},
        {u"C7(b9)", 0x31, 19, none},  {u"C6", 0x31, 1, none},       {u"c#m", 0x41, 8, none},
        {u"Cdim7", 0x31, 18, none},
    };
    for (const auto& each : cases)
        EXPECT_EQ(ChordSymbolParser(each.text).GetXFData(),
                  (Bytes{0x43, 0x7B, 0x01, each.root, each.type, each.bass, none}))
            << testing::PrintToString(String(each.text));
    EXPECT_TRUE(ChordSymbolParser(u"xyz").GetXFData().empty());
    // A suffix without a root still has its type, the same 10 as in Dm7.
    EXPECT_EQ(ChordSymbolParser(u"m7").GetXFType(), 10);
}

TEST(XFChords, NotesAreSpeltWithOneAccidental) {
    // Accidentals count semitones around 3, the natural. E with two sharps is (5, 3) and becomes F
    // sharp, (4, 4), while B sharp, (4, 7), has a single accidental and stays as it is.
    const struct {
        int accidental, note, simpleAccidental, simpleNote;
    } cases[] = {
        {5, 3, 4, 4}, {0, 3, 2, 2}, {5, 2, 3, 3}, {6, 5, 4, 6}, {0, 6, 2, 5},
        {6, 3, 3, 5}, {1, 1, 2, 7}, {0, 1, 3, 6}, {6, 7, 3, 2}, {4, 7, 4, 7},
    };
    for (const auto& each : cases) {
        // The function changes both arguments in place, so it works on copies.
        int accidental = each.accidental;
        int note = each.note;
        SimplifyXFSpelling(accidental, note);
        EXPECT_EQ(accidental, each.simpleAccidental) << each.accidental << ' ' << each.note;
        EXPECT_EQ(note, each.simpleNote) << each.accidental << ' ' << each.note;
    }
}

TEST(ChordName, Transposes) {
    // Roots are numbered from C = 0 to B = 16, with separate numbers for sharps and flats: C sharp
    // is 1, D flat 2. The interval is given in steps and in pitch, with two units to a semitone.
    EXPECT_EQ(NoteSpelling::Transpose(16, 1, 4), 1); // B up a tone: C sharp
    EXPECT_EQ(NoteSpelling::Transpose(6, 0, 2), 7);  // E sharp goes by the name of F
    EXPECT_EQ(NoteSpelling::Transpose(0, -1, -2), 16);
    EXPECT_EQ(NoteSpelling::Transpose(6, 0, 1), 0);
    // D over G goes up a fourth, three steps and 10 units: root 3 becomes 10, and bass 10 becomes
    // 0. The quality stays.
    ChordName chord(3, 18, 10);
    chord.Transpose(3, 10);
    EXPECT_EQ(chord, ChordName(10, 18, 0));
}

TEST(ChordName, ReadsWhatPeopleType) {
    const RealTexts texts;
    // Without a slash the bass equals the root. A slash before a figure belongs to the quality, so
    // A6/9 keeps A as its bass, and in C6/9/E only the second slash brings one. Flat spellings of
    // naturals turn into the naturals: Fb/Cb is shown as E/B.
    const struct {
        const WChar* text;
        int root, quality, bass;
        const WChar* shown;
    } cases[] = {
        {u"C", 0, 0, 0, u"C"},
        {u"Db", 2, 0, 2, u"Db"},
        {u"C#m7b5", 1, 19, 1, u"C#m7(b5)"},
        {u"Fb/Cb", 6, 0, 16, u"E/B"},
        {u"A6/9", 13, 8, 13, u"A6/9"},
        {u"C6/9/E", 0, 8, 6, u"C6/9/E"},
        {u"Bb9sus4/F", 15, 29, 7, u"Bb9sus4/F"},
        {u"CMaj7", 0, 20, 0, u"Cmaj7"},
        {u"Cmaj9", 0, 25, 0, u"Cmaj9"},
        {u"C[add2]", 0, 30, 0, u"C(add9)"},
    };
    for (const auto& each : cases) {
        const ChordName name{String(each.text)};
        EXPECT_TRUE(name.IsRootRecognised());
        EXPECT_EQ(name.GetRoot(), each.root) << testing::PrintToString(String(each.text));
        EXPECT_EQ(name.GetQuality(), each.quality) << testing::PrintToString(String(each.text));
        EXPECT_EQ(name.GetBass(), each.bass) << testing::PrintToString(String(each.text));
        EXPECT_EQ(name.GetText(), String(each.shown));
    }
    // Bass 0 is also the number of C, so IsRootRecognised() is what tells an unknown name from a
    // chord over C.
    const ChordName unknown(u"xyz"_s);
    EXPECT_FALSE(unknown.IsRootRecognised());
    EXPECT_EQ(unknown.GetBass(), 0);
}

TEST(ChordNaming, FindsTheNameOfNotes) {
    const RealTexts texts;
    const struct {
        // The step decides the spelling: pitch 122 on step 36 is D flat, not C sharp.
        std::vector<std::pair<int, int>> notes; // steps and pitches
        const WChar* name;
    } cases[] = {
        {{{35, 120}, {37, 128}, {39, 134}}, u"C"},
        {{{37, 128}, {39, 134}, {42, 144}}, u"C/E"},
        {{{35, 120}, {37, 128}, {41, 140}}, u"C7"}, // without its fifth
        {{{36, 122}, {38, 130}, {40, 136}}, u"Db"},
        {{{33, 114}, {35, 120}, {37, 128}, {39, 134}}, u"Am7"},
        {{{35, 120}, {37, 126}, {39, 132}, {40, 138}}, u"Cdim7"},
        {{{35, 120}, {42, 144}}, u""},
        {{{35, 120}, {36, 122}, {36, 124}}, u""},
    };
    for (const auto& each : cases) {
        std::vector<Note> notes;
        for (const auto& [step, pitch] : each.notes)
            notes.emplace_back(step, pitch);
        // Notes that make no chord give no value, which the next line compares as an empty text.
        const std::optional<ChordName> chord = NameChord(notes);
        EXPECT_EQ(chord ? chord->GetText() : String(), String(each.name));
    }
}

TEST(ChordTypes, TakeFurtherSuffixes) {
    const RealTexts texts;
    // The last three lines of this text that begin with something other than a known name are
    // passed over with their suffixes. Empty fields and either kind of line end do no harm.
    const ChordTypeTable table(
        u"# ninth,no\r\ndominant seventh,dom7,,D7 \nNo such chord,x\n,ninth,y\n"_s);
    EXPECT_EQ(table.FindBySuffix(u"dom7"), 12);
    EXPECT_EQ(table.FindBySuffix(u"D7 "), 12);
    for (const WChar* text : {u"no", u"x", u"y", u"ninth"})
        EXPECT_EQ(table.FindBySuffix(text), -1) << testing::PrintToString(String(text));
}

TEST(ChordTypes, KnowEverySpellingThatComesWithTheEditor) {
    const RealTexts texts;
    const String file = ReadTextFileToString(DiskFile(u"data/Extra chord mappings.txt"_s));
    const ChordTypeTable table(file);
    StringList lines;
    SplitText(file, u"\n", lines, true);
    // Without this check an empty file would pass, since the loop would have nothing to do.
    EXPECT_GT(lines.Count(), 5);
    for (const String& line : lines) {
        StringList fields;
        SplitText(line, u",", fields);
        const int id = table.FindByName(fields[0]);
        // A line has no type exactly when it is a comment, so a misspelt name in the file fails
        // here.
        EXPECT_EQ(id < 0, line.StartsWith(u"#")) << testing::PrintToString(line);
        for (int i = 1; id >= 0 && i < fields.Count(); ++i)
            EXPECT_EQ(table.FindBySuffix(fields[i]), id) << testing::PrintToString(fields[i]);
    }
}

// Every fingering search asks for these; one that asks for a note outside the chord finds nothing.
TEST(ChordTypes, RequireOnlyTheirOwnNotes) {
    for (int position = 0; position < ChordTypeTable::GetCount(); ++position) {
        const int id = ChordTypeTable::GetAtDisplayPosition(position);
        // Going back from the id to the same position also shows that no id stands at two
        // positions.
        EXPECT_EQ(ChordTypeTable::GetDisplayPosition(id), position);
        EXPECT_EQ(ChordTypeTable::GetRequired(id) & ~ChordTypeTable::GetIntervals(id), 0U) << id;
    }
}

} // namespace
