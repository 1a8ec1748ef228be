/*
 * Gives players other instruments in the middle or at the start of a score and checks what a
 * reader would see afterwards. The fixture loads the instrument list from resource files and
 * builds eight bars for a flute, a drum set and a piano. Change makes one undoable edit, Show sums
 * up the state at a bar in a line of text, and Texts lists the words on a stave. The tests combine
 * these with deleting, copying and undoing.
 */
#include "score/edits/instrument_change.h"

#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "score/clipboard/paster.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/ensemble.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/taken_instrument.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/print_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

namespace {

// The path is relative, so the tests have to run from the directory that holds resources.
std::unique_ptr<TreeNode> ReadTree(const char* path) {
    std::ifstream file(path);
    const std::string text(std::istreambuf_iterator<char>(file), {});
    return ReadTreeNodeFromString(String::FromUtf8(text.c_str()));
}

std::string Utf8(const String& text) {
    return Utf8Buffer(TextRef(text)).Chars();
}

class InstrumentChangeTest : public testing::Test {
protected:
    // The list has to be loaded first, since Entry looks the names up in it. Each instrument goes
    // below the staves already there: the flute is stave 0, the drums are 1 and the piano has 2
    // and 3.
    InstrumentChangeTest() {
        LoadInstrumentsAndEnsembles(ReadTree("resources/trees/141-ensembles.tree").get(),
                                    ReadTree("resources/trees/142-instruments.tree").get());
        FillDefaultHouseStyle(music.GetHouseStyle());
        music.AddBars(1, 8, 1024, EditContext());
        for (const WChar* name : {u"Flute", u"Drum Set", u"Piano"})
            music.GetInstruments().Create(Entry(name), music.GetNumStaves(), EditContext());
    }

    // The name must be one from the loaded list, spelled as it is there.
    static const DefaultInstrument& Entry(const WChar* name) {
        return *GetDefaultInstruments().FindByName(name);
    }
    void Change(int stave, const BarPlace& place, const WChar* name) {
        const ScopedEdit edit(music, u"Change");
        ChangeInstrument(music, music.GetStaveAt(stave), place, Entry(name), edit);
    }
    // What a system has that begins with the bar: name, written octave of middle C, clef and lines.
    std::string Show(int stave, int bar) {
        const Stave& shown = music.GetStaveAt(stave);
        // This is the state at the beginning of the bar. A change in the middle of bar 2 shows
        // from bar 3 on.
        const StaveState& state = shown.GetPartStateAtBar(PartSelection(), bar);
        const Instrument& player = *shown.GetInstrument();
        const String name = GetNameAtBar(player, Instrument::ShortName, shown, bar, {});
        return Utf8(name) + " " + std::to_string(state.GetTransposition()->GetDiatonic({}, true)) +
               " " + Utf8(state.GetClefStyle()->GetId().Text()) + " " +
               Utf8(state.GetStaveType()->GetName());
    }
    // Each entry ends with two spaces, the last one too, and so do the expected strings.
    std::string Texts(int stave) const {
        std::string texts;
        for (const auto& bar : music.GetStaveAt(stave).Bars())
            for (const Item* const item : bar->Items())
                if (item->TypeId() == TypeCode::Text)
                    texts += std::to_string(bar->GetIndex()) + " " +
                             Utf8(static_cast<const Text*>(item)->GetStyledString().GetText()) +
                             "  ";
        return texts;
    }

    Music music;
};

TEST_F(InstrumentChangeTest, APlayerTakesAnotherInstrumentAndTheOwnOneAgain) {
    const std::string flute = Show(0, 2);
    EXPECT_EQ(flute, "Fl. 0 clef.treble 5 lines");
    Change(0, {3, 0}, u"Piccolo");
    Change(0, {6, 0}, u"Flute");
    EXPECT_EQ(Show(0, 2), flute);
    EXPECT_EQ(Show(0, 5), "Picc. 7 clef.treble 5 lines");
    EXPECT_EQ(Show(0, 6), flute);
    EXPECT_EQ(Texts(0), "3 Piccolo  6 Flute  ");

    // By mistake, and with other words beside the name.
    music.GetStaveAt(0).GetBarAt(3)->AddItem(
        std::make_shared<Text>(0, StyledString(u"solo", nullptr)));
    // Going back to the player's own instrument at the same place leaves no change at all, so its
    // name goes as well. The words beside it stay, and so does the return to the flute in bar 6.
    Change(0, {3, 0}, u"Violoncello");
    Change(0, {3, 0}, u"Flute");
    EXPECT_EQ(Show(0, 4), flute);
    EXPECT_EQ(Texts(0), "3 solo  6 Flute  ");
    // Four changes were made, hence four steps. The "solo" was added outside the history and
    // outlasts them.
    for (int step = 0; step < 4; ++step)
        music.GetHistory().Undo();
    EXPECT_EQ(Show(0, 8), flute);
    EXPECT_EQ(Texts(0), "3 solo  ");
}

// Otherwise it would go on unseen, or the player would be told to take what isn't meant.
TEST_F(InstrumentChangeTest, TheChangeGoesWithItsName) {
    const std::string piano = Show(3, 5);
    // Takes the first item of this type in the bar, which must have one, then selects and deletes
    // it as a user would.
    const auto deleteItem = [&](int stave, int bar, int type) {
        Bar& place = *music.GetStaveAt(stave).GetBarAt(bar);
        const ScopedEdit edit(music, u"Delete");
        music.GetSelectionList().SelectItem(music.GetStaveAt(stave), place,
                                            *place.FindItem(type, kBarStart, kBarEnd), 0, edit);
        SelectionEditor(music, edit).Delete();
    };
    Change(2, {4, 0}, u"Celesta");
    // The name stands over the upper stave only, but deleting it ends the change for the lower one
    // too.
    deleteItem(2, 4, TypeCode::Text);
    EXPECT_EQ(Show(3, 5), piano);
    music.GetHistory().Undo();
    EXPECT_EQ(Texts(2), "4 Celesta  ");
    EXPECT_EQ(Show(3, 5), "Cel. 7 clef.bass 5 lines");
    // A change at the very start of bar 4 has its transposition in bar 3, which is why it is
    // looked for there. Deleting it on the lower stave has to take the name from the upper one and
    // give that stave back to the piano.
    deleteItem(3, 3, TypeCode::Transposition);
    EXPECT_EQ(Texts(2), "");
    EXPECT_EQ(Show(2, 5), "Pno. 0 clef.treble 5 lines");
}

TEST_F(InstrumentChangeTest, ChordSymbolsSayWhatThePlayerReads) {
    // A text counts as a chord symbol by its style, so the symbols below need this one.
    TextStyle* const chords =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceChordsymbol);
    for (const int bar : {2, 6})
        music.GetStaveAt(0).GetBarAt(bar)->AddItem(
            std::make_shared<Text>(0, StyledString(u"Cmaj7/E", chords)));
    // The clarinet's part is written a tone higher, so C over E becomes D over F sharp. No name is
    // added, because a change at the start of the score gives the player that instrument from the
    // outset.
    Change(0, {1, 0}, u"Clarinet in B~b");
    EXPECT_EQ(Texts(0), "2 Dmaj7/F#  6 Dmaj7/F#  ");
    // From bar 5 the part is written a major sixth above the sound, which turns C over E into A
    // over C sharp. Bar 2 is before the change and stays.
    Change(0, {5, 0}, u"Alto Saxophone");
    EXPECT_EQ(Texts(0), "2 Dmaj7/F#  5 Alto Saxophone  6 Amaj7/C#  ");
    // This reaches only as far as the next change: bar 2 goes back to C, while bar 6 is still read
    // by the saxophone.
    Change(0, {1, 0}, u"Flute");
    EXPECT_EQ(Texts(0), "2 Cmaj7/E  5 Alto Saxophone  6 Amaj7/C#  ");
    for (int step = 0; step < 3; ++step)
        music.GetHistory().Undo();
    EXPECT_EQ(Texts(0), "2 Cmaj7/E  6 Cmaj7/E  ");
}

TEST_F(InstrumentChangeTest, LinesAndClefsAreThoseOfTheInstrument) {
    const std::string drums = Show(1, 1);
    // Position 512 is halfway through a bar of 1024, so bar 2 still begins with the drums' lines
    // and clef.
    Change(1, {2, 512}, u"Vibraphone");
    Change(1, {5, 0}, u"Drum Set");
    EXPECT_EQ(Show(1, 2), drums);
    EXPECT_EQ(Show(1, 3), "Vib. 0 clef.treble 5 lines");
    EXPECT_EQ(Show(1, 5), drums);

    Change(2, {4, 0}, u"Celesta"); // both hands
    EXPECT_EQ(Show(2, 4), "Cel. 7 clef.treble 5 lines");
    EXPECT_EQ(Show(3, 4), "Cel. 7 clef.bass 5 lines");
}

TEST_F(InstrumentChangeTest, OthersDoNotTakeItWithCopiedBars) {
    const std::string drums = Show(1, 4);
    Change(0, {4, 0}, u"Piccolo");
    // Bars 3 and 4 hold the whole change to the piccolo. Pasted on the drummer's stave it must
    // have no effect, while the flautist, pasting at bar 1, has the piccolo from bar 2.
    music.GetSelectionList().SelectRange(SelectionRange(0, 3, kBarStart, 0, 4, kBarEnd),
                                         EditContext());
    CopiedMusic copied;
    ASSERT_TRUE(CopySelection(music, PartSelection(), copied));
    const auto pasteOn = [&](int stave, int bar) {
        const ScopedEdit edit(music, u"Paste");
        EXPECT_TRUE(Paster(music, edit).Paste(copied, {.stave = stave, .bar = bar}).isPasted);
        return Show(stave, bar + 1);
    };
    EXPECT_EQ(pasteOn(1, 5), drums);
    EXPECT_EQ(pasteOn(0, 1), "Picc. 7 clef.treble 5 lines");
}

TEST_F(InstrumentChangeTest, LinesOfADrummerStayWithTheDrummer) {
    const std::string flute = Show(0, 5);
    const auto& types = music.GetHouseStyle().StaveTypes();
    // Any stave type of one line will do, since the flute has five and a difference would show in
    // Show.
    const auto oneLine =
        std::ranges::find_if(types, [](const auto& type) { return type->StaveLines == 1; });
    ASSERT_NE(oneLine, types.end());
    music.GetStaveAt(1).GetBarAt(3)->AddItem(
        std::make_shared<StaveTypeChange>(oneLine->get(), kBarStart));
    music.GetSelectionList().SelectRange(SelectionRange(1, 3, kBarStart, 1, 4, kBarEnd),
                                         EditContext());
    CopiedMusic copied;
    ASSERT_TRUE(CopySelection(music, PartSelection(), copied));
    const ScopedEdit edit(music, u"Paste");
    EXPECT_TRUE(Paster(music, edit).Paste(copied, {.stave = 0, .bar = 4}).isPasted);
    EXPECT_EQ(Show(0, 5), flute);
}

// The name of a part is that of its player.
TEST_F(InstrumentChangeTest, FromTheStartThePlayerHasNoOther) {
    const std::string flute = Show(0, 1);
    Change(0, {1, 0}, u"Viola");
    // The player is changed in place, so this reference also shows the old name again after the
    // undo.
    const Instrument& player = *music.GetStaveAt(0).GetInstrument();
    EXPECT_EQ(Show(0, 1), "Vla. 0 clef.alto 5 lines");
    // Name, default instrument and range all become those of the viola, and no words are written
    // on the stave.
    EXPECT_EQ(player.GetNameText(Instrument::FullName, {}).GetText(), String(u"Viola"));
    EXPECT_EQ(player.GetDefaultInstrumentName(), String(u"Viola"));
    EXPECT_EQ(player.GetLimit(Instrument::Limit::Bottom), Entry(u"Viola").bottomNote);
    EXPECT_EQ(Texts(0), "");
    music.GetHistory().Undo();
    EXPECT_EQ(Show(0, 1), flute);
    EXPECT_EQ(player.GetDefaultInstrumentName(), String(u"Flute"));
}

TEST_F(InstrumentChangeTest, PlayersWithNamesOfTheirOwnKeepThem) {
    // The names are the user's own and no longer those of the list. The short name therefore stays
    // "R. 1" in bar 4, while the 7 shows that the piccolo's transposition does apply.
    Instrument& player = *music.GetStaveAt(0).GetInstrument();
    player.SetName(Instrument::FullName, u"Reed 1", EditContext());
    player.SetName(Instrument::ShortName, u"R. 1", EditContext());
    Change(0, {3, 0}, u"Piccolo");
    EXPECT_EQ(Show(0, 4), "R. 1 7 clef.treble 5 lines");
}

} // namespace
