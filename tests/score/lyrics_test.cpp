/*
 * Tests how sung syllables are split from a text, stored, spaced and kept in step with the notes
 * above them. A typical test writes notes in a ScoreSketch, lets Sing spread a text over them,
 * edits the music and looks at the lyric items again. LyricsOf gathers those items from a bar, and
 * Sung turns them into a string for comparison. Positions count 256 units to a quarter note.
 */
#include "score/bars/bar_editor.h"
#include "score/bars/bar_spacing.h"
#include "score/clipboard/paster.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/house_style.h"
#include "score/items/user_property.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/syllables.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave_units.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "score/undo/transaction.h"
#include "stored_item.h"
#include "support/score_sketch.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

using Syllable = LyricItem::Syllable;

// The pointers are borrowed from the bar and come in the order of its items, so they hold only as
// long as the bar keeps those items.
std::vector<const LyricItem*> LyricsOf(const Bar& bar) {
    std::vector<const LyricItem*> lyrics;
    for (const Item* item : bar.Items())
        if (item->TypeId() == TypeCode::LyricItem)
            lyrics.push_back(static_cast<const LyricItem*>(item));
    return lyrics;
}

TEST(Syllables, AreTakenOffATextOneByOne) {
    String text = u"  la-la la";
    String syllable;
    EXPECT_EQ(TakeSyllable(text, syllable), SyllableEnd::Hyphen);
    EXPECT_EQ(syllable, u"la"_s);
    EXPECT_EQ(text, u"la la"_s);
    EXPECT_EQ(TakeSyllable(text, syllable), SyllableEnd::Word);
    EXPECT_EQ(TakeSyllable(text, syllable), SyllableEnd::Text);
    EXPECT_EQ(syllable, u"la"_s);
    // No separator follows the last syllable, so it is answered but left in the text. A loop that
    // waits for an empty text would not end here; SyllableEnd::Text is the sign to stop.
    EXPECT_EQ(text, u"la"_s);

    // A no-break space and a non-breaking hyphen do not split; they come out as a plain space and
    // hyphen within one syllable. The plain space at the end does count as a separator, so this
    // time the text is used up.
    text = u"di\u00A0e\u2011co ";
    EXPECT_EQ(TakeSyllable(text, syllable), SyllableEnd::Word);
    EXPECT_EQ(syllable, u"di e-co"_s);
    EXPECT_TRUE(text.IsEmpty());

    // A verse number belongs to the syllable behind it, and the two spaces between them shrink to
    // one.
    text = u"2.  Un-der";
    EXPECT_EQ(TakeSyllable(text, syllable), SyllableEnd::Hyphen);
    EXPECT_EQ(syllable, u"2. Un"_s);
    EXPECT_EQ(text, u"der"_s);
}

TEST(Syllables, VersesNameTheirVoices) {
    // A range gives each voice in it, but one that runs backwards, as 3-1, gives none, and one
    // without an end gives its first number alone. The 12 stands neither for two voices nor for a
    // twelfth: it gives 2.
    const struct {
        const WChar* name;
        std::vector<int> voices;
    } cases[] = {{u"Lyrics 12", {2}}, {u"Lyrics 1-3", {1, 2, 3}}, {u"2, 4", {2, 4}},
                 {u"3-1", {}},        {u"Lyrics 1-", {1}},        {u"Chorus", {}}};
    for (const auto& row : cases)
        EXPECT_EQ(ParseVoiceNumbers(row.name), row.voices) << testing::PrintToString(row.name);
}

TEST(Lyrics, AreStoredWholeAndUndone) {
    Music music;
    FillDefaultHouseStyle(music.GetHouseStyle());
    HouseStyle& house = music.GetHouseStyle();
    LyricItem lyric(
        256,
        StyledString(u"glo", house.TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse2)),
        512, house.LineStyles().Find(StyleIds::LineStaffLyric), -170);
    // Nobody has set the voices: they come from the text style of the second verse.
    EXPECT_EQ(lyric.Voices(), 2);
    Transaction step{String(u"Edit")};
    const BarEditContext context(EditContext(kFullScore, &step), 1);
    lyric.SetSyllableType(Syllable::WithinWord, context);
    lyric.SetNumNotes(3, context);
    // Has to run before the undo, while the type and the note count still differ from those of a
    // new lyric; a value lost in storing could otherwise look right.
    ExpectStoredWhole(lyric, music);
    step.Undo(EditContext());
    EXPECT_EQ(lyric.GetSyllableType(), Syllable::EndOfWord);
    EXPECT_EQ(lyric.GetNumNotes(), 1);
}

TEST(Lyrics, MakeRoomForEachOther) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/8 c5/8 c5/8 c5/8 c5/2");
    const auto widthOf = [&] {
        sketch.Respace();
        return sketch.LayOut(1, 1, 0);
    };
    const int narrow = widthOf();
    sketch.Sing(0, 1, u"straight-through long words");
    EXPECT_GT(widthOf(), narrow + 100);

    const BarSpacing& spacing = sketch.music.GetScoreBar(1);
    const auto lyrics = LyricsOf(*sketch.music.GetStaveAt(0).GetBarAt(1));
    ASSERT_EQ(lyrics.size(), 4u);
    const PartSelection part;
    for (size_t i = 1; i < lyrics.size(); ++i) {
        // A syllable reaches to both sides of its note: its right edge is the note's x plus the
        // right extent, its left edge the x less the left extent. Neighbours may not even touch.
        const int end = spacing.GetXForPosition(kFullScore, lyrics[i - 1]->Position(), true) +
                        lyrics[i - 1]->GetRightExtent(part, sketch.music);
        const int next = spacing.GetXForPosition(kFullScore, lyrics[i]->Position(), true) -
                         lyrics[i]->GetLeftExtent(part, sketch.music);
        EXPECT_GT(next, end) << i;
    }
}

// "position syllable", with "-" and how far the hyphens lead.
std::string Sung(const Bar& bar) {
    std::string text;
    for (const LyricItem* lyric : LyricsOf(bar)) {
        text += std::to_string(lyric->Position()) + " " +
                Utf8Buffer(TextRef(lyric->GetStyledString().GetText())).Chars();
        // The last syllable of a word is written without its duration, so a change of that alone
        // does not show in a comparison.
        if (lyric->GetSyllableType() == Syllable::WithinWord)
            text += "-" + std::to_string(lyric->GetDuration());
        text += "  ";
    }
    return text;
}

// Words and fingerings are the user's to move or delete.
TEST(Lyrics, StayWhenALongerNoteTakesThePlaceOfTheirs) {
    using Edit = void (*)(BarEditor&, NoteRest&);
    // Three ways to fill the place of the eighth at 128 from position 0: a longer copy of the
    // first note, a new duration for it, and a tuplet. The syllable "ri" and the fingering both
    // stand at 128 and lose their note.
    const Edit edits[] = {
        [](BarEditor& editor, NoteRest& note) {
            auto longer = std::make_shared<NoteRest>(note);
            longer->StoreDuration(kQuarterNote);
            EXPECT_TRUE(editor.InsertNoteRest(std::move(longer)));
        },
        [](BarEditor& editor, NoteRest& note) {
            EXPECT_TRUE(editor.SetDuration(note, NoteValue::FromDuration(kQuarterNote)));
        },
        [](BarEditor& editor, NoteRest&) {
            EXPECT_TRUE(editor.CreateTuplet(0, 1, 3, 2, kQuarterNote));
        },
    };
    for (const Edit edit : edits) {
        ScoreSketch sketch;
        Bar& bar = sketch.Write(0, 1, 1, "c5/8 d5/8 e5/4 f5/2");
        sketch.Sing(0, 1, u"glo-ri-a in");
        bar.AddItem(std::make_shared<Text>(
            int16_t{128}, StyledString(u"3", sketch.music.GetHouseStyle().TextStyles().Find(
                                                 StyleIds::TextStaffSpaceFingering))));
        const std::string before = Sung(bar);
        BarEditor editor(bar, sketch.music.GetMeter(1), EditContext());
        edit(editor, *bar.FindNoteRestItem(0, 1));
        EXPECT_EQ(Sung(bar), before);
        EXPECT_TRUE(bar.FindItem(TypeCode::Text, 128, 128));
    }
}

TEST(Lyrics, NumbersOfVersesHangBeforeTheirFirstSyllable) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/4 c5/4 c5/4 c5/4");
    sketch.Sing(0, 1, u"And And 2 1999");
    const auto lyrics = LyricsOf(*sketch.music.GetStaveAt(0).GetBarAt(1));
    ASSERT_EQ(lyrics.size(), 4u);
    const PartSelection part;
    const auto right = [&](int index) { return lyrics[index]->GetRightExtent(part, sketch.music); };
    const int end = right(0);
    const int number = right(3);
    const BarEditContext context(EditContext(), 1);
    const_cast<LyricItem*>(lyrics[1])->SetText(u"2. And", context);
    // The number adds to the left extent alone, so the word itself keeps its place under the note.
    EXPECT_EQ(right(1), end);
    EXPECT_GT(lyrics[1]->GetLeftExtent(part, sketch.music),
              lyrics[0]->GetLeftExtent(part, sketch.music));
    EXPECT_GT(number, 0); // a number that is sung stands under its note
}

TEST(Lyrics, KeepClearOfBarlinesThatRunThroughThem) {
    ScoreSketch sketch(2);
    for (int bar = 1; bar <= 2; ++bar)
        for (int stave = 0; stave < 2; ++stave)
            sketch.Write(stave, bar, 1, "c5/1");
    // Each bar has one note, so the first word goes to bar 1 and the second to bar 2, right after
    // the barline in question.
    sketch.Sing(0, 1, u"straight through");
    const auto getRoom = [&] {
        sketch.Respace();
        sketch.LayOut(1, 2, 0);
        const LyricItem& lyric = *LyricsOf(*sketch.music.GetStaveAt(0).GetBarAt(2)).front();
        const int barline = sketch.music.GetScoreBar(1).GetXForPosition(kFullScore, kBarEnd);
        // The room is the free space between the barline that ends bar 1 and the left edge of the
        // word in bar 2. Both bars are spaced and laid out anew beforehand, so that the second
        // measurement sees the new barline type.
        return sketch.music.GetScoreBar(2).GetXForPosition(kFullScore, 0, true) - barline -
               lyric.GetLeftExtent(PartSelection(), sketch.music);
    };
    const int before = getRoom();
    sketch.music.GetEngravingRules().SetDefaultBarlineType(
        static_cast<uint8_t>(BarlineType::BetweenStaves), EditContext());
    EXPECT_GE(getRoom(), before + kHalfSpace);
}

TEST(Lyrics, GoToTheLineOfTheirNewVerse) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c5/1");
    sketch.Sing(0, 1, u"la");
    Bar& bar = *sketch.music.GetStaveAt(0).GetBarAt(1);
    LyricItem& lyric = *const_cast<LyricItem*>(LyricsOf(bar).front());
    const PartSelection part;
    const int before = lyric.GetDy(part);
    const String firstVerse = lyric.GetTextStyle()->GetName();
    const uint8_t voices = lyric.Voices();
    const TextStyle* const second =
        sketch.music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse2);
    Transaction step{String(u"Edit")};
    lyric.SetUserProperty(ItemCreateSpec::FromText(UserProperty::TextStyleName, second->GetName()),
                          bar.Context(EditContext(kFullScore, &step)));
    // The new style brings its line and its voices with it in the same step, so one undo has to
    // return all three together.
    EXPECT_LT(lyric.GetDy(part), before - kSpace);
    EXPECT_EQ(lyric.Voices(), 2);
    step.Undo(EditContext());
    EXPECT_EQ(lyric.GetTextStyle()->GetName(), firstVerse);
    EXPECT_EQ(lyric.GetDy(part), before);
    EXPECT_EQ(lyric.Voices(), voices);
}

TEST(Lyrics, OfAnyVerseEndWithTheLastCopiedNote) {
    // The notes are in voice 1. A verse of voice 2 finds no note of its own in these bars and must
    // still be counted by theirs.
    for (const uint8_t ofVerse : {kAllVoices, uint8_t{2}}) {
        ScoreSketch sketch;
        const Bar& bar = sketch.Write(0, 1, 1, "c5/2 d5/2");
        sketch.Write(0, 2, 1, "e5/1");
        sketch.Sing(0, 1, u"lo _ _");
        const_cast<LyricItem*>(LyricsOf(bar).front())->StoreVoices(ofVerse);
        sketch.music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd),
                                                    EditContext());
        CopiedMusic copied;
        ASSERT_TRUE(CopySelection(sketch.music, PartSelection(), copied));
        EXPECT_TRUE(Paster(sketch.music, EditContext()).Paste(copied, {0, 3, 0, false}).isPasted);
        const auto copies = LyricsOf(*sketch.music.GetStaveAt(0).GetBarAt(3));
        ASSERT_EQ(copies.size(), 1u);
        // The word is held over notes at 0 and 512 and one in bar 2. That last one is outside the
        // selection, so the copy ends at 512 and counts two notes.
        EXPECT_EQ(copies[0]->GetDuration(), 512) << int{ofVerse};
        EXPECT_EQ(copies[0]->GetNumNotes(), 2) << int{ofVerse};
    }
}

TEST(Lyrics, EndWithTheirLastNoteWhenALongerOneTakesThePlaceOfOthers) {
    // The word spans notes at 0, 256 and 512. A length of 384 ends before 512, so the duration of
    // 512 and the count of 3 stand. A length of 768 covers both later notes and leaves the word
    // one note and no duration.
    const struct {
        int length; // of the first note
        int32_t duration;
        int notes;
    } cases[] = {{384, 512, 3}, {768, 0, 1}}; // a dotted quarter leaves the last note
    for (const auto& row : cases) {
        ScoreSketch sketch;
        Bar& bar = sketch.Write(0, 1, 1, "c5/4 d5/4 e5/4 r/4");
        sketch.Sing(0, 1, u"lo _ _");
        const LyricItem& word = *LyricsOf(bar).front();
        const auto longer = std::make_shared<NoteRest>(*bar.FindNoteRestItem(0, 1));
        longer->StoreDuration(row.length);
        EXPECT_TRUE(BarEditor(bar, sketch.music.GetMeter(1), EditContext()).InsertNoteRest(longer));
        EXPECT_EQ(word.GetDuration(), row.duration) << row.length;
        EXPECT_EQ(word.GetNumNotes(), row.notes) << row.length;
    }
}

TEST(Lyrics, EndWithTheirLastNoteWhenBarsGo) {
    const struct {
        const char* firstBar;
        uint8_t voices; // the verse's own
        int32_t duration;
        int notes;
    } cases[] = {{"c5/2 d5/2", kAllVoices, 512, 2},
                 {"c5/2 d5/2", 2, 512, 2},
                 {"c5/1", kAllVoices, 0, 1}}; // centred below its note again
    for (const auto& row : cases) {
        ScoreSketch sketch;
        const Bar& bar = sketch.Write(0, 1, 1, row.firstBar);
        sketch.Write(0, 2, 1, "e5/1");
        sketch.Sing(0, 1, u"lo _ _");
        auto& word = const_cast<LyricItem&>(*LyricsOf(bar).front());
        word.StoreVoices(row.voices);
        // Takes away the word's last note. After two halves the word then ends at 512 on its
        // second note; after a whole note just the first is left, hence a duration of 0.
        sketch.music.DeleteBars(2, 1, EditContext());
        EXPECT_EQ(word.GetDuration(), row.duration) << row.firstBar << int{row.voices};
        EXPECT_EQ(word.GetNumNotes(), row.notes) << row.firstBar << int{row.voices};
    }
}

// Also where somebody has put one under a tied note.
class MovedWords : public testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(Lyrics, MovedWords, testing::Bool());

TEST_P(MovedWords, GoByNotesWhereASyllableWasForgotten) {
    ScoreSketch sketch;
    const Bar& bar = sketch.Write(0, 1, 1, "c5/4 d5/8 d5/8 f5/4 r/4");
    const Bar& next = sketch.Write(0, 2, 1, "g5/2 a5/4 b5/4");
    sketch.Sing(0, 1, u"glo-ri-a in quo");
    // Ties the first d5 to the second, or not; the words must move alike in both runs.
    for (Note& note : bar.FindNoteRestItem(256, 1)->BuildNotes())
        note.SetTied(GetParam());
    const std::string before = Sung(bar) + Sung(next);
    EXPECT_EQ(before, "0 glo-256  256 ri-128  384 a  512 in  0 quo  ");
    MusicSelectionList& selection = sketch.music.GetSelectionList();
    const EditContext edit;
    const auto move = [&](const Paster::Target& target) {
        // The second move must take the words that the first one pasted, not those it deleted.
        selection.Clear(edit);
        for (const int number : {1, 2}) {
            Bar& from = *sketch.music.GetStaveAt(0).GetBarAt(number);
            for (const LyricItem* const lyric : LyricsOf(from))
                selection.AddItemWithMask(from.GetStave(), from, const_cast<LyricItem&>(*lyric),
                                          BitMask192(0), edit);
        }
        CopiedMusic copied;
        ASSERT_TRUE(CopySelection(sketch.music, PartSelection(), copied));
        SelectionEditor(sketch.music, edit).Delete({});
        EXPECT_TRUE(Paster(sketch.music, edit).Paste(copied, target).isPasted);
    };
    // Starts one note later, so each word goes on by one note, not by 256 units: "ri" goes from
    // 256 to 384, and "in" passes over the rest at 768 to the first note of bar 2. Hyphens take
    // the distances between their new notes.
    move({0, 1, 256, false});
    EXPECT_EQ(Sung(bar), "256 glo-128  384 ri-128  512 a  ");
    EXPECT_EQ(Sung(next), "0 in  512 quo  ");
    move({0, 1, 0, false});
    EXPECT_EQ(Sung(bar) + Sung(next), before);
}

// As those of a second verse do where the stave has a second voice elsewhere.
TEST(Lyrics, OfAVoiceThatRestsThereMoveByTheNotesAboveThem) {
    ScoreSketch sketch;
    Bar& bar = sketch.Write(0, 1, 1, "c5/4 d5/2 e5/4");
    sketch.Write(0, 3, 1, "g5/1");
    sketch.Write(0, 3, 2, "c5/1");
    sketch.Sing(0, 1, u"one two");
    MusicSelectionList& selection = sketch.music.GetSelectionList();
    const EditContext edit;
    for (const LyricItem* const lyric : LyricsOf(bar)) {
        auto& word = const_cast<LyricItem&>(*lyric);
        word.StoreVoices(2);
        selection.AddItemWithMask(bar.GetStave(), bar, word, BitMask192(0), edit);
    }
    CopiedMusic copied;
    ASSERT_TRUE(CopySelection(sketch.music, PartSelection(), copied));
    SelectionEditor(sketch.music, edit).Delete({});
    // A shift by 256 units would put "two" at 512, in the middle of the half note d5. Counted by
    // notes, "one" goes to d5 at 256 and "two" to e5 at 768.
    EXPECT_TRUE(Paster(sketch.music, edit).Paste(copied, {0, 1, 256, false}).isPasted);
    EXPECT_EQ(Sung(bar), "256 one  768 two  ");
}

// Each syllable has the letters that the whole word has.
TEST(Lyrics, ArabicLettersStayJoinedAcrossHyphens) {
    const auto widthOfSecond = [](const String& words) {
        ScoreSketch sketch;
        sketch.Write(0, 1, 1, "c5/2 c5/2");
        sketch.Sing(0, 1, words);
        const LyricItem& second = *LyricsOf(*sketch.music.GetStaveAt(0).GetBarAt(1)).back();
        // The width tells letter shapes apart: an ain joined to the beh before it is drawn
        // differently from one that stands alone. The hyphen must keep the joined shape although
        // the two syllables are separate items.
        return second.GetLeftExtent({}, sketch.music) + second.GetRightExtent({}, sketch.music);
    };
    EXPECT_NE(widthOfSecond(u"ب-ع"), widthOfSecond(u"ب ع"));
    EXPECT_EQ(widthOfSecond(u"د-ع"), widthOfSecond(u"د ع")) << "a dal joins no letter behind it";
}

} // namespace
