/*
 * Checks how texts, lyrics, chord symbols and fingering are typed into the score, from the first
 * key to the words that are stored. Most tests click on a note, open the text editor by a shortcut
 * or a style, drive it with scripted keys and compare a short listing of the bar. Escape ends the
 * typing and makes the words final, so the listings are mostly read after it. Until then the score
 * may hold an older or hidden version, which some tests look at on purpose. Several also count
 * undo steps, because a whole session of typing must be a single one.
 */
#include "commands/command.h"
#include "components/music_terms.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "document/layout_editor.h"
#include "document/title_page.h"
#include "gui/clipboard.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/lyrics/lyric_item.h"
#include "score/music_extras.h"
#include "score/music_parts.h"
#include "score/notes/note_properties.h"
#include "score/options/music_options.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"
#include "support/real_texts.h"
#include "view/commands/score_view_commands.h"
#include "view/commands/text_commands.h"
#include "view/editing_fixture.h"
#include "view/focus/navigation_policies.h"
#include "view/text/score_view_text.h"
#include "view/text/string_editor.h"
#include "view/tools/tool.h"

namespace {

class TextEditingTest : public EditingTest {
protected:
    // Gives bar 1 four quarters, C D E F, at positions 0, 256, 512 and 768. The tests rely on
    // these places and click on the notes at the heights 1 to 4. The last two keys leave note
    // input, so that later letters are not taken for notes.
    TextEditingTest() {
        Click(PointAt(1, 512, 0));
        Type("N5CDEF");
        Key('N');
        Key(VK_ESCAPE);
    }

    // Needs a selection that is not empty, as the first entry is used without a check.
    const Item* SelectedItem() {
        return music.GetSelectionList().GetFirst(PartSelection())->GetItem();
    }
    // "position words" for every text of a bar.
    std::string Texts(int bar, const StaveBase* stave = nullptr) {
        std::string texts;
        const StaveBase& where = stave ? *stave : music.GetStaveAt(0);
        for (const auto& item : where.GetBarAt(bar)->Items()) {
            const auto* const text = dynamic_cast<const Text*>(&*item);
            if (!text) continue;
            const StyledString& words = text->GetStyledString();
            if (!texts.empty()) texts += "  ";
            // A question mark follows words that are stored but not shown, which is the state of a
            // text while it is being typed.
            texts += std::to_string(text->Position()) + " " +
                     Utf8Buffer(TextRef(words.GetText())).Chars() + (words.IsShown() ? "" : "?");
        }
        return texts;
    }
};

TEST_F(TextEditingTest, TheEndOfALongSyllableStaysInView) {
    Click(PointAt(1, 768, 4));
    Drive({"key ctrl+l"});
    const int32_t before = view->GetViewTransform().visible.left;
    // A syllable this wide runs out of the window, so the view has to scroll right to keep its end
    // visible.
    Drive({("text " + std::string(200, 'm')).c_str()});
    EXPECT_GT(view->GetViewTransform().visible.left, before);
}

TEST_F(TextEditingTest, ATempoOverTheFirstStaveIsTypedInSight) {
    Click(PointAt(1, 900, 0));
    // A reference, so the check at the end compares with the place after typing and not with the
    // one set up below.
    const ScoreRect& visible = view->GetViewTransform().visible;
    const int32_t top = view->GetGeometry().GetStaveRect(0, 1).top;
    // Moves the view until its upper edge is 64 units above the first stave, where a tempo would
    // be cut off. Typing must then scroll up until the text lies below that edge.
    view->ApplyFocusPolicy(
        std::make_unique<ManualScoreFocusShifter>(0, top + 64 - visible.top, false));
    CreateText(*view, StyleIds::TextSystemTempo);
    Drive({"text Adagio", "key escape"});
    Paint();
    const DrawnRegion* const region = view->FindRegionOf(*SelectedItem()).region;
    ASSERT_TRUE(region);
    EXPECT_LT(region->top, visible.top);
}

TEST_F(TextEditingTest, DynamicsAreTypedAsSigns) {
    // A menu for expression texts with a single entry: Ctrl+F types an f in the music font.
    TreeNode menus(u"WordMenus");
    TreeNode* const menu = menus.AddChild(u"");
    menu->AddChild(u"Name", u"Expression");
    TreeNode* const forte = menu->AddChild(u"MusicTerms")->AddChild(u"");
    forte->AddChild(u"Text", u"f");
    forte->AddChild(u"UseMusicFont", true);
    forte->AddChild(u"HotKey", static_cast<int32_t>('F' | KeyCode::kCtrl));
    MusicTermsList::Get().Load(nullptr, &menus);
    music.GetExtras().musicTextFont.name = u"Orlan Text";

    Click(PointAt(1, 256, 2));
    Drive({"key ctrl+e", "text sempre ", "key ctrl+f", "text !", "key escape"});
    // Behind the sign the words go back to the font of their style, so the exclamation mark is
    // ordinary text again.
    EXPECT_EQ("256 sempre \\fOrlan Text\\\\i\\f\\f_\\!", Texts(1));

    Click(PointAt(1, 512, 2)); // in bold, as before
    Drive({"key ctrl+e", "key ctrl+b", "text a", "key ctrl+f", "text b", "key escape"});
    EXPECT_NE(std::string::npos, Texts(1).find("\\\\B\\\\I\\b")) << Texts(1);
}

TEST_F(TextEditingTest, WordsFollowADynamicWhateverHappenedInBetween) {
    music.GetExtras().musicTextFont.name = u"Orlan Text";
    ScoreViewText& text = view->GetTextEditor();
    const std::string sign = "0 \\fOrlan Text\\p\\f_\\";
    Click(PointAt(1, 0, 1));
    Key('E' | KeyCode::kCtrl);
    Drive({"text p", "key escape"});
    // Stores the sign without the code that ends its font, so words typed behind it would carry on
    // in the music font unless the editor ends it.
    static_cast<Text&>(*const_cast<Item*>(SelectedItem()))
        .GetStyledString()
        .SetText(u"\\fOrlan Text\\p");

    Drive({"key return", "text  do"}); // opened again
    text.ShowTypedText([] {});         // a copy is kept
    Drive({"text l"});
    text.Interrupt([] {}); // saved
    Drive({"text ce", "key escape"});
    EXPECT_EQ(sign + " dolce", Texts(1));

    const std::vector<std::vector<const char*>> ways = {
        {"key backspace"}, {"key left", "key right"}, {"key ctrl+z", "key end"}};
    // Each way does something between two letters typed right after the sign: deleting, moving
    // away and back, or undoing. The y that follows must never stand directly behind the p,
    // because it would then share the music font.
    for (const auto& way : ways) {
        Drive({"key return", "key home", "key right", "text x"});
        for (const char* const key : way)
            Drive({key});
        Drive({"text y", "key escape"});
        EXPECT_EQ(std::string::npos, Texts(1).find("py")) << Texts(1);
        EXPECT_EQ(0u, Texts(1).find(sign)) << Texts(1);
    }
    Drive({"key return", "key home", "key right"});
    // A font picked on purpose is respected, so ff joins the p as one sign and the font ends after
    // all three letters.
    text.GetEditor()->SetFont(u"Orlan Text"); // chosen by hand
    Drive({"text ff", "key escape"});
    EXPECT_EQ(0u, Texts(1).find("0 \\fOrlan Text\\pff\\f_\\")) << Texts(1);
}

// Else its letters would be taken for notes.
TEST_F(TextEditingTest, ATextThatCannotStandThereSaysSo) {
    {
        const ScopedEdit edit(music, u"Title page");
        // The title page becomes page 0 and has no notes to sing to.
        ASSERT_TRUE(AddTitlePage(view->GetScore(), edit));
    }
    view->GoToPage(0);
    Paint();
    Key(VK_ESCAPE);
    CreateText(*view, StyleIds::TextStaffSpaceHypenLyricsVerse1);
    // The tool counts as waiting for typing even before it has a place, which keeps letters from
    // being read as note names. The click then brings a message and no editor.
    EXPECT_TRUE(owner.GetTool()->AwaitsTyping());
    SavePicture("title-page");
    Click({300, 200});
    EXPECT_FALSE(view->GetTextEditor().IsEditing());
    EXPECT_NE(String(), owner.lastMessage);
}

TEST_F(TextEditingTest, ATextIsTypedAtTheSelectedNote) {
    Click(PointAt(1, 256, 2));
    const int steps = CountSteps();
    Key('E' | KeyCode::kCtrl);
    ASSERT_TRUE(view->GetTextEditor().IsEditing());
    Drive({"text dol", "text ce"});
    SavePicture("text-typing");
    Drive({"key escape"});
    SavePicture("text-typed");
    EXPECT_FALSE(view->GetTextEditor().IsEditing());
    EXPECT_EQ("256 dolce", Texts(1));
    // Creating the text and typing it in two portions is one step in the history.
    EXPECT_EQ(steps + 1, CountSteps());
    Drive({"key ctrl+z"});
    EXPECT_EQ("", Texts(1)) << "the text and its words are one step";
    Drive({"key ctrl+y"});
    EXPECT_EQ("256 dolce", Texts(1));
}

// "position words", a hyphen inside words, how many notes a syllable has and how far it reaches.
std::string Lyrics(const Music& music, int bar) {
    std::string texts;
    for (const Item* item : music.GetStaveAt(0).GetBarAt(bar)->Items()) {
        const auto* const lyric = dynamic_cast<const LyricItem*>(item);
        if (!lyric) continue;
        if (!texts.empty()) texts += "  ";
        texts += std::to_string(lyric->Position()) + " " +
                 Utf8Buffer(TextRef(lyric->GetStyledString().GetText())).Chars();
        if (lyric->GetSyllableType() == LyricItem::Syllable::WithinWord) texts += "-";
        // Extras are listed only where they say something: a plain syllable is "512 a", while "768
        // inx2>256" is held over two notes and reaches 256 further.
        if (lyric->GetNumNotes() > 1) texts += "x" + std::to_string(lyric->GetNumNotes());
        if (lyric->GetDuration() > 0) texts += ">" + std::to_string(lyric->GetDuration());
    }
    return texts;
}

// Tool windows that were used give the keys back to the view.
TEST_F(TextEditingTest, KeysStayWithTheTextThatIsTyped) {
    Click(PointAt(1, 256, 2));
    Key('E' | KeyCode::kCtrl);
    Drive({"text cre"});
    // Focus, scrolling, zooming and a new size each come between two portions of typing, and the
    // next letters must still arrive in the same text.
    view->SetFocus();
    Drive({"text s"});
    view->OnScroll(false, ScrollCode::LineDown, 0, nullptr);
    Drive({"text c"});
    view->ZoomOneStep(true);
    Drive({"text . a"});
    view->OnSize(700, 400);
    Drive({"key left", "text l"});
    // The callback runs while the words are saved in the score, and the editor goes on afterwards
    // with its cursor kept. It stood between l and a, so one step right and another l give "lal".
    view->GetTextEditor().Interrupt([&] { EXPECT_EQ("256 cresc. la", Texts(1)) << "as saved"; });
    Drive({"key right", "text l", "key escape"});
    EXPECT_EQ("256 cresc. lal", Texts(1));

    // A text of which nothing is typed yet, too.
    Click(PointAt(1, 0, 1));
    Key('L' | KeyCode::kCtrl);
    Drive({"text Glo-"});
    view->ZoomOneStep(false);
    // The space passes over the second note without a syllable, so "Glo" is held over two notes,
    // 512 long, and "ri" comes to the third.
    Drive({"key space", "text ri", "key escape"});
    EXPECT_EQ("0 Glo-x2>512  512 ri", Lyrics(music, 1));
}

// Copies that the user didn't ask for leave the text and the history alone.
TEST_F(TextEditingTest, CopiesHaveWhatIsTypedSoFar) {
    ScoreViewText& text = view->GetTextEditor();
    bool isChanged = false;
    // Reads the bar inside the callback, where the words typed so far are in the score. The
    // history is asked there too, since afterwards the editor carries on.
    const auto shown = [&] {
        std::string texts;
        text.ShowTypedText([&] {
            texts = Texts(1);
            isChanged = view->GetMusic().GetHistory().HasOpenChanges();
        });
        return texts;
    };
    Click(PointAt(1, 256, 2));
    const int steps = CountSteps();
    Key('E' | KeyCode::kCtrl);
    EXPECT_EQ("", shown());
    EXPECT_FALSE(isChanged); // or every empty cursor would leave a copy
    Drive({"text dolce "});
    EXPECT_EQ("256 dolce ?", shown());
    EXPECT_TRUE(isChanged);
    EXPECT_TRUE(text.IsEditing());
    // The cursor now stands between m and a, and asking for the typed text must not move it: the e
    // that follows gives "mea".
    Drive({"text ma", "key left"});
    EXPECT_EQ("256 dolce ma?", shown());
    Drive({"text e", "key escape"});
    EXPECT_EQ("256 dolce mea", Texts(1));
    EXPECT_EQ(steps + 1, CountSteps());
}

TEST_F(TextEditingTest, AClickEndsATextAndSelectsWhatItHits) {
    Click(PointAt(1, 256, 2));
    Key('E' | KeyCode::kCtrl);
    Drive({"text dolce"});
    // One click does two things: it finishes the text and selects the note at 768.
    Click(PointAt(1, 768, 4));
    EXPECT_EQ("256 dolce", Texts(1));
    ASSERT_FALSE(music.GetSelectionList().IsEmpty());
    EXPECT_EQ(768, SelectedItem()->Position());
}

TEST_F(TextEditingTest, TextsAreChangedWithTheirLooks) {
    Click(PointAt(1, 0, 1));
    Key('E' | KeyCode::kCtrl);
    Drive({"text piu ", "key ctrl+b", "text f", "key ctrl+b", "text !", "key enter", "text a\\b",
           "key escape"});
    // Bold begins and ends with a code around the f, Enter is stored as a code as well, and the
    // typed backslash is doubled so that it isn't read as the start of one.
    const char* const typed = "0 piu \\B\\f\\f_\\!\\n\\a\\\\\\b";
    EXPECT_EQ(typed, Texts(1));
    const int steps = CountSteps();
    Drive({"key return", "key escape"});
    EXPECT_EQ(typed, Texts(1));
    EXPECT_EQ(steps, CountSteps()) << "nothing was changed";
    SavePicture("text-looks");

    // Backspace at the very start has nothing to delete and must do no harm; only the delete key
    // takes a letter away.
    Drive({"key return", "key home", "key backspace", "key backspace", "key delete", "key z"});
    SavePicture("text-looks-typing");
    Drive({"key ctrl+a", "text p"});
    // The score keeps the old words, merely hidden, until the typing ends. Adding 2 to the pointer
    // skips the position and the blank in the expected listing.
    EXPECT_EQ("0 " + std::string(typed + 2) + "?", Texts(1)) << "not before the end";
    Click(PointAt(3, 0, 20));
    EXPECT_EQ("0 p", Texts(1));
    Drive({"key ctrl+z", "key ctrl+z"}); // first the click, which selected nothing
    EXPECT_EQ(typed, Texts(1));

    Drive({"key return", "key ctrl+a", "key delete", "key escape"});
    EXPECT_EQ("", Texts(1)) << "nobody could find an empty text";
}

TEST_F(TextEditingTest, ChordSymbolsGoOnFromBeatToBeat) {
    Click(PointAt(1, 512, 3));
    Key('K' | KeyCode::kCtrl);
    // Each space ends a chord and goes on by a beat, into bar 2 as well, where no notes are
    // needed. The last one opens an empty chord that leaves nothing behind. Typed signs for flat
    // and sharp are stored as b and #.
    Drive(
        {"text Am7", "key space", "text D7", "key space", "text G♭/D♯", "key space", "key escape"});
    EXPECT_EQ("512 Am7  768 D7", Texts(1));
    EXPECT_EQ("0 Gb/D#", Texts(2));
    SavePicture("text-chords");
}

TEST_F(TextEditingTest, ChordsAreTypedAsTheirPartIsRead) {
    int32_t part = kFullScore;
    {
        const ScopedEdit edit(music, u"Clarinet");
        ItemPlacer(music, edit)
            .Add(music.GetStaveAt(0), 1,
                 std::make_shared<Transposition>(TransposingInterval{-1, -4},
                                                 TransposingInterval{}));
        part = music.GetParts().Add({&music.GetStaveAt(0)}, edit);
        // The score shows sounding pitch and the part written pitch. Chords typed in the part are
        // therefore stored a whole tone lower, Gm as Fm and F#7 as E7, while the part goes on
        // showing F#7.
        music.GetEngravingRules().SetTransposingScore(false, edit);
        music.GetEngravingRules().SetTransposingScore(true, EditContext(PartSelection(part), edit));
    }
    view->ShowPart(PartSelection(part));
    Paint();
    Click(PointAt(1, 512, 3));
    Key('K' | KeyCode::kCtrl);
    Drive({"text Gm", "key space", "text F#7", "key escape"});
    EXPECT_EQ("0 Fm  256 E7", Texts(1));
    const auto& text = static_cast<const Text&>(*SelectedItem());
    EXPECT_EQ(text.GetTextForPart(GetStateAt(text, PartSelection(part))).GetText(), u"F#7"_s);
}

// As a file has it: typed, its flat would be the letter.
TEST_F(TextEditingTest, ATextThatIsOnlyOpenedStaysAsItWas) {
    Click(PointAt(1, 0, 1));
    Key('K' | KeyCode::kCtrl);
    Drive({"text G", "key escape"});
    static_cast<Text&>(*const_cast<Item*>(SelectedItem())).GetStyledString().SetText(u"G\u266D");
    const int steps = CountSteps();
    Drive({"key return", "key escape"});
    EXPECT_EQ("0 G\u266D", Texts(1));
    EXPECT_EQ(steps, CountSteps());

    DoViewCommand(*view, Command::SystemBreakOrText); // of the menu
    EXPECT_FALSE(view->GetTextEditor().IsEditing());
    EXPECT_NE(String(), owner.lastMessage);
}

TEST_F(TextEditingTest, AClickSaysWhereATextStands) {
    // With nothing selected the text has no place yet, and the shortcut waits for a click.
    Key(VK_ESCAPE);
    Key('E' | KeyCode::kCtrl);
    const POINT below = PointAt(1, 768, -16);
    Click(below);
    // The second click lands in the text that the first one opened, and it must neither start
    // another nor disturb the typing.
    view->OnMouseDoubleClick(kLeftButton, KeyCode(), below.x, below.y); // by a hasty hand
    Drive({"text mf", "key escape"});
    EXPECT_EQ("768 mf", Texts(1));
    const auto [page, region] = view->FindRegionOf(*SelectedItem());
    SavePicture("text-clicked");
    ASSERT_TRUE(region);
    const POINT start =
        view->GetViewTransform().ScoreToPixel({page->x + region->left, region->top});
    EXPECT_NEAR(below.x, start.x, 3);
    EXPECT_NEAR(below.y, start.y, 20);
}

TEST_F(TextEditingTest, AClickedTextMayStandInItsStave) {
    Key(VK_ESCAPE);
    Key('E' | KeyCode::kCtrl);
    Click(PointAt(1, 768, 2));
    Drive({"text mf", "key escape"});
    EXPECT_EQ("768 mf", Texts(1));
    // The clicked height, two half spaces, is kept, so the text is not moved to the usual place of
    // its style.
    EXPECT_NEAR(2 * kHalfSpace, static_cast<const Text*>(SelectedItem())->GetDy(PartSelection()),
                4);
}

TEST_F(TextEditingTest, ATempoIsPlacedWithAClick) {
    Key('T' | KeyCode::kCtrl);
    const POINT above = PointAt(1, 512, 12);
    Click(above);
    Drive({"text Lento", "key escape"});
    EXPECT_EQ("512 Lento", Texts(1, &music.GetSystemStave()));
    SavePicture("text-tempo");
    const auto [page, region] = view->FindRegionOf(*SelectedItem());
    ASSERT_TRUE(region);
    // A point 8 units inside the left edge at half height, which surely hits the word for the
    // double clicks below.
    const POINT word = view->GetViewTransform().ScoreToPixel(
        {page->x + region->left + 8, (region->top + region->bottom) / 2});
    EXPECT_NEAR(above.y, word.y, 12);
    // With Ctrl held a double click does not open the text; without it the editor opens at the end
    // of the words, where "assai" is added.
    view->OnMouseDoubleClick(kLeftButton, KeyCode(KeyCode::kCtrl), word.x, word.y);
    EXPECT_FALSE(view->GetTextEditor().IsEditing());
    view->OnMouseDoubleClick(kLeftButton, KeyCode(), word.x, word.y);
    EXPECT_TRUE(view->GetTextEditor().IsEditing());
    Drive({"text  assai", "key escape"});
    EXPECT_EQ("512 Lento assai", Texts(1, &music.GetSystemStave()));
}

TEST_F(TextEditingTest, ARepeatInstructionEndsItsBar) {
    Click(PointAt(1, 512, 0));
    DoViewCommand(*view, Command::FirstTextStyle + 5);
    Drive({"text D.C. al Fine", "key escape"});
    // The instruction is stored at the end of the bar on the system stave, although a note at 512
    // was selected.
    EXPECT_EQ(std::to_string(kBarEnd) + " D.C. al Fine", Texts(1, &music.GetSystemStave()));
}

TEST_F(TextEditingTest, TypingGoesOnInTheStyleWhenAllIsUndone) {
    Click(PointAt(1, 0, 1));
    CreateText(*view, StyleIds::TextStaffTechnique);
    // Undoing all the words leaves the editor open on an empty text, which must keep its style and
    // its place at the note.
    Drive({"text abc", "key ctrl+z", "text def", "key escape"});
    EXPECT_EQ("0 def", Texts(1));
}

TEST_F(TextEditingTest, LyricsGoFromNoteToNote) {
    Click(PointAt(1, 768, 4));
    // Replaces the last note of bar 1 by a G and fills bar 2 with F E D C, so the syllables have
    // eight notes to go along.
    Type("N5GFEDC");
    Key('N');
    Key(VK_ESCAPE);
    Click(PointAt(1, 0, 1));
    Key('L' | KeyCode::kCtrl);
    // A second space holds "in" over the next note, the first of bar 2. In the same way the extra
    // hyphen stretches "ex" over two notes, so "cel" comes to 768.
    Drive({"text Glo-ri-a", "key space", "text in", "key space", "key space", "text ex-", "text -",
           "text cel"});
    SavePicture("text-lyrics-typing");
    Drive({"key escape"});
    SavePicture("text-lyrics");
    EXPECT_EQ("0 Glo->256  256 ri->256  512 a  768 inx2>256", Lyrics(music, 1));
    EXPECT_EQ("256 ex-x2>512  768 cel", Lyrics(music, 2));

    // Back to the syllable before, whose hyphen goes with the next one.
    Drive({"key return", "key ctrl+a", "key delete", "key backspace", "text ta", "key left",
           "key home", "key left", "key escape"});
    EXPECT_EQ("256 exta", Lyrics(music, 2));
    EXPECT_EQ(768, SelectedItem()->Position());

    // The spaces pass over notes that "in" holds already, and nothing may change.
    Drive({"key return", "key end", "key space", "key space", "key escape"});
    EXPECT_EQ("0 Glo->256  256 ri->256  512 a  768 inx2>256", Lyrics(music, 1));
}

// Two voices of a choir, each with its own rhythm.
TEST_F(TextEditingTest, LyricsFollowTheVoiceWhereTheyBegan) {
    Click(PointAt(2, 512, 0));
    // The first voice gets two half notes and the second four quarters. The lyrics start on a note
    // of the first voice, so the second syllable goes to 512 and not to 256.
    Type("N6CD");
    Click(PointAt(2, 512, 12));
    Type("N");
    Key('2' | KeyCode::kAlt);
    Type("5EFGAN");
    Key(VK_ESCAPE);
    SCOPED_TRACE(Bar(2));
    Click(PointAt(2, 0, 1));
    Key('L' | KeyCode::kCtrl);
    Drive({"text la", "key space", "text lu", "key escape"});
    EXPECT_EQ("0 la  512 lu", Lyrics(music, 2));
}

TEST_F(TextEditingTest, WordsBehindTheLastNoteAreNoKeysOfTheEditor) {
    // Counts the notes and rests of the whole top stave, to show that none of the letters was
    // taken for a note name.
    const auto countNotes = [&] {
        int notes = 0;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            for (const Item* const item : music.GetStaveAt(0).GetBarAt(bar)->Items())
                notes += item->TypeId() == TypeCode::NoteRest;
        return notes;
    };
    const int notes = countNotes();
    Click(PointAt(1, 512, 2));
    Key('L' | KeyCode::kCtrl);
    Drive({"text la ", "text la", "key space", "text a", "key space", "text b-b", "key space",
           "key escape"});
    // Behind the last note there is nowhere to go, so spaces and hyphens stay inside the last
    // syllable as ordinary characters.
    EXPECT_EQ("512 la  768 la a b-b", Lyrics(music, 1));
    EXPECT_EQ(notes, countNotes());
}

TEST_F(TextEditingTest, FingeringGoesFromNoteToNote) {
    Click(PointAt(1, 0, 1));
    DoViewCommand(*view, Command::FirstTextStyle + 4);
    Drive({"text 1 3 5", "key escape"});
    EXPECT_EQ("0 1  256 3  512 5", Texts(1));
}

// The thumb's stands below the stave, from bass note to bass note.
TEST_F(TextEditingTest, EachVoiceHasItsOwnFingering) {
    Click(PointAt(1, 0, 1));
    DoViewCommand(*view, Command::FirstTextStyle + 4);
    Drive({"text 1 3 5", "key escape"});
    auto& bar = *music.GetStaveAt(0).GetBarAt(1);
    // Adds a second voice of two half notes. Its fingering skips 256, where only the first voice
    // has a note, and stands below the stave, which shows as a negative height.
    for (const int16_t position : {0, 512}) {
        const auto bass = std::make_shared<NoteRest>(position, uint8_t{2}, 512);
        bass->BuildNotes().Insert(Note::FromPitch(120));
        bar.AddItem(bass);
    }
    music.GetSelectionList().SelectItem(music.GetStaveAt(0), bar, *bar.FindNoteRestAt(0, 2),
                                        NoteRestPart::Notes, EditContext());
    DoViewCommand(*view, Command::FirstTextStyle + 4);
    Drive({"text p p", "key escape"});
    EXPECT_EQ("0 1  0 p  256 3  512 5  512 p", Texts(1));
    for (const Item* item : bar.Items()) {
        if (item->TypeId() != TypeCode::Text) continue;
        EXPECT_EQ(item->GetDy({}) < 0, item->Voices() == 2) << item->Position();
    }
}

TEST_F(TextEditingTest, AltClicksGoOnWithAnotherText) {
    Click(PointAt(1, 0, 1));
    Key('E' | KeyCode::kCtrl);
    Drive({"text p"});
    // The Alt click ends the first text and opens another in the same style where it hits.
    Click(PointAt(1, 512, -10), kLeftButton, KeyCode(KeyCode::kAlt));
    Drive({"text f", "key escape"});
    EXPECT_EQ("0 p  512 f", Texts(1));
}

TEST_F(TextEditingTest, ChordsThatArePlayedWhileATextIsTypedWriteNothing) {
    const std::string before = Bar(1);
    Click(PointAt(1, 256, 2));
    Key('K' | KeyCode::kCtrl);
    // Presses and releases a chord of three keys as on a connected keyboard; the notes of the bar
    // have to stay as they were and the editor open.
    for (const int key : {48, 52, 55})
        owner.Press(0, key);
    for (const int key : {48, 52, 55})
        owner.Release(200, key);
    EXPECT_TRUE(view->GetTextEditor().IsEditing());
    Drive({"key escape"});
    EXPECT_EQ(before, Bar(1));
}

TEST_F(TextEditingTest, SyllablesAndChordsThatAreThereAreTypedAnew) {
    Click(PointAt(1, 0, 1));
    Key('L' | KeyCode::kCtrl);
    Drive({"text la le-li", "key escape"});
    Click(PointAt(1, 0, 1));
    Key('L' | KeyCode::kCtrl);
    // Typing over a verse replaces each syllable at its note, hyphens included, and the fourth
    // word adds one where none was.
    Drive({"text Do ", "text re-", "text mi ", "text fa", "key escape"});
    EXPECT_EQ("0 Do  256 re->256  512 mi  768 fa", Lyrics(music, 1));
    ::Bar& nextLine = *music.GetStaveAt(0).GetBarAt(3);
    TextStyle* const verse =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    // A syllable of the same verse on the next line. Selecting more must stop at the four of the
    // first line, also when the command is repeated.
    nextLine.AddItem(std::make_shared<LyricItem>(0, StyledString(u"so", verse)));
    {
        const ScopedEdit edit(music, u"Break");
        LayoutEditor(owner.GetScore(), edit).SetBreaks(2, 2, BarBreak::EndOfSystem);
    }
    for (int i = 0; i < 2; ++i) {
        DoViewCommand(*view, Command::SelectMore);
        EXPECT_EQ(4, music.GetSelectionList().GetNumEntries()) << "of one line of music";
    }

    for (const char* chords : {"text C G C", "text F B"}) {
        Click(PointAt(1, 0, 1));
        Key('K' | KeyCode::kCtrl);
        Drive({chords, "key escape"});
    }
    // Only the chords that were typed over are new; the third one from the first round remains.
    EXPECT_EQ("0 F  256 B  512 C", Texts(1));
}

TEST_F(TextEditingTest, TextsOfThePageHangOnItsFirstBar) {
    Click(PointAt(2, 900, 0));
    CreateText(*view, StyleIds::TextSystemPageAlignedSubtitle);
    Drive({"text Evening", "key escape"});
    Click(PointAt(2, 900, 0));
    CreateText(*view, StyleIds::TextSystemPageAlignedCopyright);
    Drive({"text Mine", "key escape"});
    // Both were made with bar 2 selected and still belong to position 0 of the first bar.
    EXPECT_EQ("0 Evening  0 Mine", Texts(1, &music.GetSystemStave()));
}

TEST_F(TextEditingTest, ASecondVerseIsSungToTheOnlyVoice) {
    Click(PointAt(1, 0, 1));
    CreateText(*view, StyleIds::TextStaffSpaceHypenLyricsVerse2);
    Drive({"text lu la", "key escape"});
    EXPECT_EQ("0 lu  256 la", Lyrics(music, 1));
    Click(PointAt(1, 900, 0)); // the bar
    Key('N');
    EXPECT_EQ(1, owner.GetTool()->GetSpec(UserProperty::Voice).AsInt()) << "notes go there, too";
}

TEST_F(TextEditingTest, FiltersKeepOneKindOfObjectSelected) {
    Click(PointAt(1, 256, 2));
    Key('E' | KeyCode::kCtrl);
    Drive({"text p", "key escape"});
    Click(PointAt(1, 900, 0)); // the bar
    DoViewCommand(*view, Command::FilterDynamics);
    EXPECT_EQ(1, music.GetSelectionList().GetNumEntries());
    EXPECT_EQ(TypeCode::Text, SelectedItem()->TypeId());

    // A filter that would leave nothing keeps the selection as it is.
    DoViewCommand(*view, Command::FilterSlurs);
    EXPECT_EQ(1, music.GetSelectionList().GetNumEntries()) << "there is none";
    Click(PointAt(1, 900, 0));
    DoViewCommand(*view, Command::FilterTopNotesOfChords);
    // Each of the four notes stands alone and is thus the top note of its chord. Deleting them
    // must spare the text in the same bar.
    EXPECT_EQ(4, music.GetSelectionList().GetNumEntries());
    Key(VK_DELETE | KeyCode::kExtended);
    EXPECT_EQ("256 p", Texts(1));
}

TEST_F(TextEditingTest, InstrumentNamesAreTypedOnThePage) {
    const std::unique_ptr<TreeNode> flute =
        ReadTreeNodeFromString(u"Instrument \"Flute\" {FullName \"Flute\"}");
    Instrument& instrument = [&]() -> Instrument& {
        const ScopedEdit edit(music, String());
        return music.GetInstruments().Create(DefaultInstrument(*flute), 0, edit);
    }();
    Paint();
    const auto [page, region] = view->FindRegionOf(instrument);
    ASSERT_TRUE(region);
    // The middle of the recorded name, since a point on its edge could miss it.
    const POINT name = view->GetViewTransform().ScoreToPixel(
        {page->x + (region->left + region->right) / 2, (region->top + region->bottom) / 2});
    Click(name);
    view->OnMouseDoubleClick(kLeftButton, KeyCode(), name.x, name.y);
    SavePicture("text-name");
    ASSERT_TRUE(view->GetTextEditor().IsEditing()) << Selected();
    Drive({"text  1", "key escape"});
    SavePicture("text-name-done");
    EXPECT_EQ(u"Flute 1", instrument.GetNameText(Instrument::FullName, PartSelection()).GetText());
}

TEST_F(TextEditingTest, SignsMadeInAPartStandAtTheirHeightInTheScore) {
    const int32_t part = [&] {
        const ScopedEdit edit(music, String());
        return music.GetParts().Add({&music.GetStaveAt(0)}, edit);
    }();
    view->ShowPart(PartSelection(part));
    Paint();
    const auto select = [&] {
        const ScopedEdit edit(music, String(), part);
        music.GetSelectionList().SelectRange(SelectionRange(0, 1, 0, 0, 1, 0), edit);
    };
    select();
    Key('E' | KeyCode::kCtrl);
    Drive({"text dolce", "key escape"});
    select();
    DoViewCommand(*view, Command::FirstLineStyle + 1);
    int found = 0;
    for (const Item* item : music.GetStaveAt(0).GetBarAt(1)->Items()) {
        if (!item->IsText() && !item->IsLine()) continue;
        ++found;
        // The height must be well below the stave and the same in the part and in the score,
        // though the signs were made while the part was shown.
        EXPECT_LT(item->GetDy(PartSelection()), -100);
        EXPECT_EQ(item->GetDy(PartSelection()), item->GetDy(PartSelection(part)));
    }
    EXPECT_EQ(2, found);
}

TEST_F(TextEditingTest, TextsBesideTheStavesAreClickedToo) {
    const int32_t part = [&] {
        const ScopedEdit edit(music, String());
        return music.GetParts().Add({&music.GetStaveAt(0)}, edit);
    }();
    view->ShowPart(PartSelection(part));
    const Item* name = nullptr; // of the part, above its first page
    for (const Item* item : music.GetSystemStave().GetBarAt(1)->Items())
        if (const auto* const text = dynamic_cast<const Text*>(item))
            if (text->GetTextStyle()->GetRepeatType() == 0) name = item;
    ASSERT_TRUE(name);
    Click(PointOn(*name));
    ASSERT_TRUE(music.GetSelectionList().FindEntry(PartSelection(part), *name)) << Selected();
    {
        const ScopedEdit edit(music, String(), part);
        // In a part its name is only hidden, so the item stays in its bar for the other views.
        SelectionEditor(music, edit).Delete({.hidesPartNames = true});
    }
    EXPECT_TRUE(name->IsHiddenIn(PartSelection(part)));
    EXPECT_TRUE(name->GetBar()) << "other parts show it";
}

TEST_F(TextEditingTest, AVerseIsPastedSyllableBySyllable) {
    Click(PointAt(1, 0, 1));
    Clipboard(view).CopyText(u"la lu-lo");
    Key('L' | KeyCode::kCtrl);
    // Each paste takes one syllable from the text on the clipboard and moves on to the next note.
    Drive({"key ctrl+v", "key ctrl+v", "key ctrl+v", "key escape"});
    EXPECT_EQ("0 la  256 lu->256  512 lo", Lyrics(music, 1));
}

TEST_F(TextEditingTest, HoldingThePasteKeyPastesAWholeVerse) {
    Click(PointAt(1, 0, 1));
    Clipboard(view).CopyText(u"Glo-ri-a in ex");
    Key('L' | KeyCode::kCtrl);
    const auto hold = [&] {
        // The first keydown and its five repeats are more than the four notes can take. Pasting
        // stops behind the last note and leaves "ex" on the clipboard.
        Drive({"keydown ctrl", "keydown v", "keydown v", "keydown v", "keydown v", "keydown v",
               "keydown v", "keyup v", "keyup ctrl", "key escape"});
    };
    hold();
    EXPECT_EQ("0 Glo->256  256 ri->256  512 a  768 in", Lyrics(music, 1));
    EXPECT_EQ("", Lyrics(music, 2));
    EXPECT_EQ(u"ex", Clipboard::GetText());

    // The first one is for the selection.
    Drive({"key ctrl+z", "key ctrl+z", "key ctrl+z", "key ctrl+z", "key ctrl+z"});
    EXPECT_EQ("", Lyrics(music, 1));
    EXPECT_EQ(u"Glo-ri-a in ex", Clipboard::GetText());
    Drive({"key ctrl+y"});
    EXPECT_EQ(u"ri-a in ex", Clipboard::GetText());
    Clipboard(view).CopyText(u"else");
    Drive({"key ctrl+z"});
    EXPECT_EQ(u"else", Clipboard::GetText()) << "copied since";

    Click(PointAt(1, 0, 1));
    Key('L' | KeyCode::kCtrl);
    hold();
    // Repeats of a held key don't paste the only syllable again on every note.
    EXPECT_EQ("0 else", Lyrics(music, 1)) << "the last syllable is pasted once";
}

TEST_F(TextEditingTest, EastAsianSyllablesAreHeldWithDashes) {
    Click(PointAt(1, 0, 1));
    Key('L' | KeyCode::kCtrl);
    // The second space leaves a dash on the note at 256 for the held syllable, and the wide space
    // moves on as a plain one does. What is still being composed at the escape is dropped.
    Drive({"compose ka", "text \u304B", "key space", "key space", "compose na", "text \u306A",
           "text \u3000", "compose x", "key escape"});
    EXPECT_EQ("0 \u304B  256 \u2014  512 \u306A", Lyrics(music, 1));
}

// An input method sends no keys that would say that the last one of the text before was let go.
TEST_F(TextEditingTest, TheFirstWordOfAnInputMethodIsKept) {
    for (const int position : {0, 256}) {
        // The height follows the note: D at 256 stands one step above C at 0.
        Click(PointAt(1, position, position ? 2 : 1));
        CreateText(*view, StyleIds::TextStaffExpression);
        Drive({"compose ka", "text \u304B", "key escape"});
    }
    EXPECT_EQ("0 \u304B  256 \u304B", Texts(1));
}

TEST_F(TextEditingTest, TypedWordsAreUndoneAndRedone) {
    Click(PointAt(1, 0, 1));
    Key('E' | KeyCode::kCtrl);
    // Undo and redo work inside the open editor, and the cursor ends behind the restored words,
    // where the mark is added.
    Drive({"text dolce", "key ctrl+z", "key ctrl+y", "text !", "key escape"});
    EXPECT_EQ("0 dolce!", Texts(1));
}

TEST_F(TextEditingTest, OneKeyGoesBackToTheLookOfTheStyle) {
    Click(PointAt(1, 0, 1));
    Key('E' | KeyCode::kCtrl);
    Drive({"key ctrl+b", "text pp", "key ctrl+alt+space", "text dolce", "key escape"});
    // The shortcut types a space as well, in the look of the style. Used at the start of the text,
    // it leaves a blank there and the bold after it is gone.
    EXPECT_EQ("0 \\B\\pp\\f_\\ dolce", Texts(1));
    Drive({"key return", "key home", "key ctrl+alt+space", "key escape"});
    EXPECT_EQ("0  pp dolce", Texts(1));
}

} // namespace
