// Syllables and fingerings of two voices on a stave, and lines behind words.
#include "commands/command.h"
#include "score/edits/note_entry.h"
#include "score/housestyle/line_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/text/score_text_source.h"
#include "score/text/text_item.h"
#include "view/commands/score_view_commands.h"
#include "view/editing_fixture.h"

namespace {

// Puts notes and words straight into the first stave and reads the words of a bar back as one
// string, so that a test can send keys to the view and compare the whole result.
class WordsOfVoicesTest : public EditingTest {
protected:
    static constexpr uint8_t kUpper = 1;
    static constexpr uint8_t kLower = 2;

    void Do(int command) { DoViewCommand(*view, command); }
    // Quarters above, halves below.
    void WriteDuet(int bars) {
        NoteEntry entry(music, music.GetStaveAt(0), EditContext());
        const auto write = [&](uint8_t voice, int length, int step) {
            NoteRest note(0, voice, length);
            note.BuildNotes().Insert(Note(step, NaturalPitch(step)));
            // The position runs on across the bars: two bars take eight quarters in the upper
            // voice and four halves in the lower one, so only every other upper note has a lower
            // one at its place.
            for (int at = 0; at < bars * kWholeNote; at += length)
                entry.InsertNoteRest(note, at);
        };
        constexpr int middleC = 35;
        write(kUpper, kQuarterNote, middleC + kStepsInOctave);
        write(kLower, 2 * kQuarterNote, middleC);
    }
    LyricItem& AddWord(int bar, int16_t position, uint8_t voice, const char16_t* text) {
        HouseStyle& house = music.GetHouseStyle();
        auto word = std::make_shared<LyricItem>(
            position,
            StyledString(String(text),
                         house.TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1),
                         &music.GetTextSource()),
            0, house.LineStyles().Find(StyleIds::LineStaffLyric));
        // The voice is stored before the word joins its bar. Tests pass one voice here, or
        // kAllVoices for a word that belongs to no single one.
        word->StoreVoices(voice);
        return static_cast<LyricItem&>(*music.GetStaveAt(0).GetBarAt(bar)->AddItem(word));
    }
    void Select(Item& item, int part) {
        music.GetSelectionList().SelectItem(music.GetStaveAt(0), *item.GetBar(), item, part,
                                            EditContext());
    }
    // "position words>length", by voice.
    std::string Words(int bar, uint8_t voices = kAllVoices) {
        std::string texts;
        for (const Item* const item : music.GetStaveAt(0).GetBarAt(bar)->Items()) {
            const auto* const word = As<LyricItem>(item);
            // The voice has to match exactly, so a word stored for all voices is left out when one
            // voice is asked for. The default takes every word.
            if (!word || (voices != kAllVoices && word->Voices() != voices)) continue;
            if (!texts.empty()) texts += "  ";
            texts += std::to_string(word->Position()) + " " +
                     Utf8Buffer(TextRef(word->GetStyledString().GetText())).Chars();
            // The hyphen stands before the length, as in "0 lo->1024". A length of zero is left
            // out.
            if (word->GetSyllableType() == LyricItem::Syllable::WithinWord) texts += "-";
            if (word->GetDuration() > 0) texts += ">" + std::to_string(word->GetDuration());
        }
        return texts;
    }
};

TEST_F(WordsOfVoicesTest, TypingKeepsToTheWordsOfItsVoice) {
    WriteDuet(2);
    const char16_t* const above[] = {u"La", u"le", u"li", u"lo"};
    for (int i = 0; i < 4; ++i)
        AddWord(1, static_cast<int16_t>(i * kQuarterNote), kUpper, above[i]);
    LyricItem& ah = AddWord(1, 0, kLower, u"Ah");
    AddWord(1, 512, kLower, u"oh");
    AddWord(2, 0, kLower, u"uh");
    // Kept to show later that typing in the lower voice leaves the upper words alone.
    const std::string upper = Words(1, kUpper);

    Select(ah, LyricItem::kTextPart);
    // Each space goes to the next word of the lower voice, from 0 to 512 and then to 0 in the next
    // bar, past the upper words at 256 and 768. What is typed there replaces the old word.
    Drive({"key return", "key ctrl+a", "text Eh", "key space", "text eh", "key space", "text ih",
           "key escape"});
    EXPECT_EQ("0 Eh  512 eh", Words(1, kLower));
    EXPECT_EQ("0 ih", Words(2, kLower));
    EXPECT_EQ(upper, Words(1, kUpper));

    // From its end to the next one, and from its start to the one before.
    Select(ah, LyricItem::kTextPart);
    // Moving right from the end of "Eh" lands before the first letter of "eh", so the m makes it
    // "meh".
    Drive({"key return", "key end", "key right", "text m", "key escape"});
    EXPECT_EQ("0 Eh  512 meh", Words(1, kLower));
    // Editing goes on from the word typed in last. Backspace at its start deletes nothing but goes
    // to the end of "Eh", where the h is added.
    Drive({"key return", "key home", "key backspace", "text h", "key escape"});
    EXPECT_EQ("0 Ehh  512 meh", Words(1, kLower));
    EXPECT_EQ(upper, Words(1, kUpper));

    // A note of the lower voice asks for the word below.
    Select(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, kLower), 0);
    // Both voices have a note and a word at 0, so the selected note decides which word opens. The
    // two spaces pass over "meh", which has to stay as it is.
    Drive(
        {"key ctrl+l", "key ctrl+a", "text Oo", "key space", "key space", "text oo", "key escape"});
    EXPECT_EQ("0 Oo  512 meh", Words(1, kLower));
    EXPECT_EQ(upper, Words(1, kUpper));
}

TEST_F(WordsOfVoicesTest, FingeringsKeepToTheNotesOfTheirVoice) {
    WriteDuet(1);
    Select(*music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, kLower), 0);
    Do(Command::FirstTextStyle + 4);
    // The space has to reach the second half note at 512. Going by the notes of both voices, it
    // would stop at the upper quarter at 256.
    Drive({"text 5", "key escape", "key return", "key space", "text 4", "key escape"});
    std::vector<int> places;
    // Collects every text in the bar, so a fingering at a wrong place or one too many fails the
    // test as well.
    for (const Item* const item : music.GetStaveAt(0).GetBarAt(1)->Items())
        if (item->TypeId() == TypeCode::Text) places.push_back(item->Position());
    EXPECT_EQ((std::vector{0, 512}), places);
}

class HeldWordsTest : public WordsOfVoicesTest {
protected:
    // "lo" is held over three bars of quarters.
    HeldWordsTest() {
        Click(PointAt(1, 512, 0));
        // Twelve letters for twelve quarters, four in each of the bars 1 to 3.
        Type("N5CDEFCDEFCDEF");
        Key(VK_ESCAPE);
        lo = &AddWord(1, 0, kAllVoices, u"lo");
        lo->SetNumNotes(12, BarEditContext(EditContext(), 1));
        // The length reaches to the start of the last note, not to its end: eleven quarters, or
        // 2816, for twelve notes.
        lo->SetDuration(2 * kWholeNote + 3 * kQuarterNote, BarEditContext(EditContext(), 1));
    }
    // Not owned here: it points to the word in the score.
    LyricItem* lo = nullptr;
};

TEST_F(HeldWordsTest, LinesEndWithTheLastNote) {
    // From the back, so that each deleted note is the last one under the word. Two quarters less
    // make 2816 into 2304, which is the note at 256 in bar 3.
    for (const int16_t at : {768, 512}) {
        Select(*music.GetStaveAt(0).GetBarAt(3)->FindNoteRestAt(at, 1), 0);
        Key(VK_DELETE | KeyCode::kExtended);
    }
    EXPECT_EQ("0 lo>2304", Words(1));
    EXPECT_EQ(lo->GetNumNotes(), 10);
    {
        // The block ends this edit before the delete key is pressed.
        const ScopedEdit edit(music, u"Select");
        music.GetSelectionList().SelectRange(SelectionRange(0, 2, 0, 0, 3, kBarEnd), edit);
    }
    Key(VK_DELETE | KeyCode::kExtended);
    // With bars 2 and 3 emptied, the last note left is the one at 768 in bar 1. A single undo has
    // to bring back the longer line too.
    EXPECT_EQ("0 lo>768", Words(1));
    Key('Z' | KeyCode::kCtrl);
    EXPECT_EQ("0 lo>2304", Words(1));
}

TEST_F(HeldWordsTest, ANewWordEndsTheLineAboveIt) {
    Select(*music.GetStaveAt(0).GetBarAt(2)->FindNoteRestAt(256, 1), 0);
    Drive({"key ctrl+l", "text new", "key escape"});
    // The line stops at the last note before the new word: 1024 from the start of bar 1 is the
    // first note of bar 2.
    EXPECT_EQ("0 lo>1024", Words(1));
    EXPECT_EQ("256 new", Words(2));
    // It doesn't last as long as the word behind which it was typed.
    Select(*lo, LyricItem::kTextPart);
    Drive({"key return", "key space", "text la", "key escape"});
    // The next note is at 256, so no note is left for "lo" to be held over and its length goes.
    // The new word gets none either.
    EXPECT_EQ("0 lo  256 la", Words(1));
}

// Space is for playing then.
TEST_F(HeldWordsTest, SelectedWordsStayAtTheirNotes) {
    for (const auto type : {LyricItem::Syllable::WithinWord, LyricItem::Syllable::EndOfWord}) {
        lo->SetSyllableType(type, BarEditContext(EditContext(), 1));
        // The list needs elements of one type, so the constant is made an int beside the 0.
        for (const int part : {0, int{LyricItem::kTextPart}}) {
            Select(*lo, part);
            // Taken anew in each round, because the syllable type changes whether the string has a
            // hyphen.
            const std::string before = Words(1);
            Do(Command::Play);
            Do(Command::ExtendLineToNote);
            EXPECT_EQ(before, Words(1)) << part;
        }
    }
}

TEST_F(HeldWordsTest, HyphensEndWithTheCopy) {
    const BarEditContext context(EditContext(), 1);
    lo->SetSyllableType(LyricItem::Syllable::WithinWord, context);
    // The second syllable lies outside the copied bar, so the hyphens of the copy have nothing to
    // lead to.
    AddWord(3, 768, kAllVoices, u"rie");
    const ScopedEdit edit(music, u"Select");
    music.GetSelectionList().SelectRange(SelectionRange(0, 1, 0, 0, 1, kBarEnd), edit);
    Do(Command::Copy);
    music.GetSelectionList().SelectRange(SelectionRange(0, 5, 0, 0, 5, kBarEnd), edit);
    Do(Command::Paste);
    // The word was 2816 long, but only bar 1 was copied, so the pasted one ends after 1024, at the
    // end of its bar.
    EXPECT_EQ("0 lo->1024", Words(5));
}

} // namespace
