// Music for piano, arranged in the styles that come with the editor.
#include "arranging/arrange_style.h"
#include "arranging/arranger.h"
#include "core/settings/configuration_file.h"
#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"
#include "document/file_clipboard.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "document/score_file.h"
#include "score/bars/bar.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// One number serves four places: the bars copied at most, the length of the new paper, the end of
// the arranged range and the bars that CheckLine reads. They have to agree, because CheckLine asks
// the stave for each bar up to it.
constexpr int kBars = 16;

// Paths start three levels above the place ProgramFile counts from, so a build folder of another
// depth makes each of these files impossible to find.
String DataFile(const std::string& name) {
    return String::FromUtf8(ProgramFile("../../../" + name).c_str());
}

// The style is the name of a file in data/Arrange Styles without its extension. The instruments go
// to MakeManuscriptPaper in this order; the number of staves is asked of the finished score and
// not taken from this list.
struct Ensemble {
    const char* style;
    std::vector<String> instruments;
};

// GoogleTest finds this through the namespace of Ensemble and names the parameter of a failed test
// with it. It has to stay in the same namespace, or the bytes of the struct are printed instead.
void PrintTo(const Ensemble& ensemble, std::ostream* out) {
    *out << ensemble.style;
}

class ShippedStyles : public testing::TestWithParam<Ensemble> {
protected:
    // GoogleTest calls this once for each suite built on the fixture, so it runs for the keyboards
    // and again for the ensembles. The list of instruments outlives a suite, hence the question
    // whether it is still empty.
    static void SetUpTestSuite() {
        const auto catalogue =
            ReadConfigurationFile(DataFile("resources/trees/142-instruments.tree"));
        if (GetDefaultInstruments().Count() == 0) LoadDefaultInstruments(catalogue.get());
    }

    // Puts the top two staves of an example on the FileClipboard. Arrange gets no source as an
    // argument, so this has to run before it. The result is void because ASSERT_TRUE can only be
    // used in such a function.
    static void CopyPiano(const char* example) {
        ScoreInFile in(DiskFile(DataFile(std::string("data/Example Scores/") + example + ".vlm")));
        Score score(in);
        const EditContext edit;
        // A piece of 12 bars gives 12, one of 100 gives 16, so the selection never ends beyond the
        // last bar.
        const int last = std::min(kBars, score.GetMusic().GetNumBars());
        score.GetMusic().GetSelectionList().SelectRange({0, 1, kBarStart, 1, last, kBarEnd}, edit);
        CopiedMusic copied;
        ASSERT_TRUE(CopySelection(score.GetMusic(), PartSelection(), copied));
        FileClipboard::Get().Store(copied, score);
    }

    // Load, Analyse and Assign build on one another and keep this order. The edit is declared
    // before the arranger and so ends after it; Load and Assign both write under this one edit.
    static ArrangeResult Arrange(Score& score, const char* name) {
        const auto file =
            ReadConfigurationFile(DataFile(std::string("data/Arrange Styles/") + name + ".vqr"));
        const ArrangeStyle style(*file, u"Shipped");
        Music& music = score.GetMusic();
        const ScopedEdit edit(music, u"Arrange");
        Arranger arranger(score, style);
        arranger.Load(edit);
        arranger.Analyse(); // it asks whether so many bars are meant
        // Staves count from 0 and bars from 1: a score of five staves is filled from stave 0, bar
        // 1 to stave 4, bar 16.
        return arranger.Assign({0, 1, kBarStart, music.GetNumStaves() - 1, kBars, kBarEnd}, edit);
    }

    // One line, which the instrument has and plays with ease nearly everywhere.
    static void CheckLine(const Stave& stave) {
        const Instrument& player = *stave.GetInstrument();
        SCOPED_TRACE(Utf8Buffer(TextRef(player.GetDefaultInstrumentName())).Chars());
        int notes = 0;
        int uneasy = 0;
        for (int bar = 1; bar <= kBars; ++bar) {
            for (const Item* const item : stave.GetBarAt(bar)->Items()) {
                // The type has to be asked first, since the static_cast below checks nothing and a
                // bar holds other items too.
                if (item->TypeId() != TypeCode::NoteRest) continue;
                const auto& chord = static_cast<const NoteRest&>(*item);
                EXPECT_EQ(chord.Voices(), 1);
                // A rest is a NoteRest without notes, so 0 is allowed and the loop below skips it.
                EXPECT_LE(chord.Notes().Count(), 1);
                for (const Note& note : chord.Notes()) {
                    const int pitch = note.Chrom2();
                    EXPECT_GE(pitch, player.GetLimit(Instrument::Limit::Bottom));
                    EXPECT_LE(pitch, player.GetLimit(Instrument::Limit::Top));
                    // Adds 1 for a pitch outside the comfortable range and 0 otherwise; a pitch
                    // exactly on either limit is still easy.
                    uneasy += pitch < player.GetLimit(Instrument::Limit::ComfBottom) ||
                              pitch > player.GetLimit(Instrument::Limit::ComfTop);
                    ++notes;
                }
            }
        }
        // A stave left empty would pass all the other checks, as 0 uneasy notes of 0 are few
        // enough.
        EXPECT_GT(notes, 0);
        // At most one note in eight may be uneasy: of 40 notes 5 pass, as 5 * 8 = 40, and 6 do
        // not. With fewer than 8 notes none may be.
        EXPECT_LE(uneasy * 8, notes);
    }
};

} // namespace

TEST_P(ShippedStyles, GiveEachInstrumentALineInItsRange) {
    for (const char* const example : {"Piano Sonata", "Invention"}) {
        SCOPED_TRACE(example);
        CopyPiano(example);
        // Each example gets paper of its own, so the second arrangement doesn't meet the notes of
        // the first.
        const auto score = MakeManuscriptPaper(GetParam().instruments, kBars);
        ASSERT_EQ(Arrange(*score, GetParam().style), ArrangeResult::Fine);
        for (const auto& stave : score->GetMusic().Staves())
            CheckLine(*stave);
    }
}

using ShippedKeyboardStyle = ShippedStyles;

// The second name for the fixture makes a second suite, so the keyboards run this test alone and
// the ensembles only the one above. CheckLine is not called: its rule of one voice and one note at
// a time is not asked of a keyboard.
TEST_P(ShippedKeyboardStyle, KnowsTheKeyboard) {
    CopyPiano("Invention");
    const auto score = MakeManuscriptPaper(GetParam().instruments, kBars);
    EXPECT_EQ(Arrange(*score, GetParam().style), ArrangeResult::Fine);
}

// All four share one style file and differ only in the staves it has to fill.
INSTANTIATE_TEST_SUITE_P(Keyboards, ShippedKeyboardStyle,
                         testing::Values(Ensemble{"Keyboard", {u"Piano"}},
                                         Ensemble{"Keyboard", {u"Piano [treble staff]"}},
                                         Ensemble{"Keyboard", {u"Organ [3 staves]"}},
                                         Ensemble{"Keyboard", {u"Accordion"}}));

// Six ensembles with two examples each make twelve arrangements. A repeated name stands for
// another player with a line of his own. Brass Band comes twice, with nine players and with five;
// as PrintTo shows only the style, the index in the name of the test tells them apart: 2 and 3.
INSTANTIATE_TEST_SUITE_P(
    Ensembles, ShippedStyles,
    testing::Values(
        Ensemble{"Strings", {u"Violin I", u"Violin II", u"Viola", u"Violoncello", u"Double Bass"}},
        Ensemble{"Big Band",
                 {u"Alto Saxophone", u"Alto Saxophone", u"Tenor Saxophone", u"Tenor Saxophone",
                  u"Baritone Saxophone", u"Trumpet in B~b", u"Trumpet in B~b", u"Trumpet in B~b",
                  u"Trumpet in B~b", u"Trombone", u"Trombone", u"Trombone", u"Bass Trombone",
                  u"Double Bass"}},
        Ensemble{"Brass Band",
                 {u"Soprano Cornet in E~b", u"Solo Cornet in B~b", u"Flugelhorn [brass band]",
                  u"Solo Horn in E~b", u"1st Baritone in B~b", u"1st Trombone in B~b",
                  u"Euphonium in B~b", u"E~b Bass", u"B~b Bass"}},
        Ensemble{"Brass Band",
                 {u"Trumpet in B~b", u"Trumpet in B~b", u"Horn in F", u"Trombone", u"Tuba"}},
        Ensemble{"Wind Band",
                 {u"Flute", u"Oboe", u"Clarinet in A", u"Alto Saxophone", u"Bassoon",
                  u"Cornet in B~b", u"Horn in E~b", u"Trombone", u"Euphonium", u"Tuba"}},
        Ensemble{"Orchestra",
                 {u"Flute", u"Oboe", u"Clarinet in B~b", u"Bassoon", u"Horn in F", u"Trumpet in C",
                  u"Trombone", u"Tuba", u"Violin I", u"Violin II", u"Viola", u"Violoncello",
                  u"Double Bass"}}));
