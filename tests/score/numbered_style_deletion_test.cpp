/*
 * Checks the deletion of symbols and noteheads, which are referred to by their number in a list.
 * When one goes, those behind it move up, and the numbers kept in symbols, notes and pitch maps
 * have to follow in the same undo step. Deletion is refused for the editor's own styles and for
 * those still in use.
 */
#include "score/edits/numbered_style_deletion.h"

#include "score/housestyle/note_style.h"
#include "score/housestyle/numbered_style_edits.h"
#include "score/housestyle/stave_type.h"
#include "score/symbols/symbol_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// The new symbol goes to the end of the list, so its number is the last one. A part of 0 means
// none.
int AddSymbol(Music& music, const WChar* name, int part = 0) {
    const ScopedEdit edit(music, u"New Symbol"_s);
    auto symbol = std::make_unique<Symbol>(name, uint8_t{34}, nullptr, int16_t{0}, int16_t{0});
    if (part) symbol->AddSubSymbol(SubSymbol(static_cast<uint16_t>(part), 0, 0));
    AddNumberedStyle(music.GetHouseStyle(), std::move(symbol), edit);
    return music.GetHouseStyle().Symbols().Count() - 1;
}

// The deletion comes as a function pointer, so that symbols and noteheads share this. Each call is
// one undo step.
bool Delete(Music& music, bool (*deletion)(Music&, int, const EditContext&), int number) {
    const ScopedEdit edit(music, u"Delete"_s);
    return deletion(music, number, edit);
}

} // namespace

TEST(NumberedStyleDeletion, SymbolsKeepTheirPartsWhenAnotherOneGoes) {
    Music music;
    BuildEmptyScore(music, 1, 1);
    const SymbolList& symbols = music.GetHouseStyle().Symbols();
    const int a = AddSymbol(music, u"A");
    const int b = AddSymbol(music, u"B");
    const int c = AddSymbol(music, u"C", b);
    EXPECT_FALSE(Delete(music, DeleteSymbol, a - 1)); // the editor's own
    EXPECT_FALSE(Delete(music, DeleteSymbol, b));     // a part of C

    // Looks at the symbol that the part points to and not at its number, so it shows whether the
    // reference still leads to the right one. An empty name means that it leads nowhere.
    const auto partOf = [&](int whole) {
        const Symbol* const part = symbols.At(whole).SubSymbols()[0].symbol;
        return part ? part->GetName() : String();
    };
    EXPECT_TRUE(Delete(music, DeleteSymbol, a));
    EXPECT_EQ(symbols.At(c - 1).GetName(), u"C");
    EXPECT_EQ(partOf(c - 1), u"B");
    // B itself has moved from b to b - 1, and the number stored in C has to say so.
    EXPECT_EQ(symbols.At(c - 1).SubSymbols()[0].position, b - 1);
    music.GetHistory().Undo();
    EXPECT_EQ(partOf(c), u"B");
    music.GetHistory().Redo();
    EXPECT_EQ(partOf(c - 1), u"B");

    // What only the history keeps is not in use.
    EXPECT_TRUE(Delete(music, DeleteSymbol, c - 1));
    EXPECT_TRUE(Delete(music, DeleteSymbol, b - 1));
    music.GetHistory().Undo();
    music.GetHistory().Undo();
    // B came back first and then C, whose part has to be found again. From then on B counts as
    // used once more.
    EXPECT_EQ(partOf(c - 1), u"B");
    EXPECT_FALSE(Delete(music, DeleteSymbol, b - 1));
}

TEST(NumberedStyleDeletion, NotesAndDrumsKeepTheirHeads) {
    Music music;
    BuildEmptyScore(music, 1, 2);
    HouseStyle& house = music.GetHouseStyle();
    // The number that the first new notehead will get; the other two follow at first + 1 and first
    // + 2.
    const int first = static_cast<int>(house.NoteStyles().size());
    for (const WChar* const name : {u"First", u"Second", u"Third"}) {
        const ScopedEdit edit(music, u"New Notehead"_s);
        AddNumberedStyle(house, std::make_unique<NoteStyle>(name), edit);
    }
    auto chord = MakeChord(0, {35, 37});
    chord->BuildNotes()[0].SetNoteStyle(first + 1);
    Bar& bar = *music.GetStaveAt(0).GetBarAt(2);
    // Refers to the note in the bar, so it shows what deletion, Undo and Redo do to its number.
    const Note& note = static_cast<NoteRest*>(bar.AddItem(chord))->Notes()[0];

    StaveType drums(StyleId(u"stafftype.percussion.user.0000001"_s), u"Drums"_s);
    drums.Category = StaveType::Percussion;
    PitchMap places(11);
    // The third notehead is used by a stave type alone, so its refusal below does not come from
    // any note.
    places.At(3).emplace_back().NoteHead = static_cast<uint16_t>(first + 2);
    drums.SetPitchMap(places);
    const StaveType& type = *house.StaveTypes().Add(std::make_unique<StaveType>(drums));
    const auto head = [&](int number) { return house.GetNoteStyle(number).GetName(); };

    EXPECT_FALSE(Delete(music, DeleteNoteStyle, 0));
    EXPECT_FALSE(Delete(music, DeleteNoteStyle, first + 1));
    EXPECT_FALSE(Delete(music, DeleteNoteStyle, first + 2));
    // Taken after the refusals, so that just the deletion that succeeds is counted below.
    const int steps = music.GetHistory().UndoSteps().GetCount();
    // The first round deletes, the second gets to the same state by Redo, and both are undone
    // again.
    for (int round = 0; round < 2; ++round) {
        if (round == 0)
            EXPECT_TRUE(Delete(music, DeleteNoteStyle, first));
        else
            music.GetHistory().Redo();
        EXPECT_EQ(head(note.NoteStyle()), u"Second");
        EXPECT_EQ(head(type.GetPitchMap()->At(3)[0].NoteHead), u"Third");
        // Correcting the numbers in notes and pitch maps must not add a step of its own, or one
        // Undo would restore only half.
        EXPECT_EQ(music.GetHistory().UndoSteps().GetCount(), steps + 1);
        music.GetHistory().Undo();
        EXPECT_EQ(head(note.NoteStyle()), u"Second");
        EXPECT_EQ(note.NoteStyle(), first + 1);
        EXPECT_EQ(head(type.GetPitchMap()->At(3)[0].NoteHead), u"Third");
    }
}
