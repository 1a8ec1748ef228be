/*
 * Builds a score with many kinds of content, writes it to bytes, reads it back and compares the
 * two. MakeSampleScore supplies the material, Write and Read make the round trip, and AreEqual
 * judges by the saved bytes and shows where they part. Other tests send the same material through
 * the text form and the forms for older versions, through undo and random edits, and through files
 * on disk. The last ones open bytes that were cut or changed, or scores with impossible values,
 * and expect either a usable score or an exception.
 */
#include "document/blank_score.h"
#include "document/older_score.h"
#include "document/score.h"
#include "document/score_file.h"

#include "core/files/standard_folders.h"
#include "core/text/text.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "graphics/pixels.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "playback/order/performance_order.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/system_places.h"
#include "score/edits/note_entry.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument_list.h"
#include "score/lines/slur.h"
#include "score/music_extras.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/playback/playback_data.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_stream_errors.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/random_edits.h"
#include "support/read_file.h"
#include "support/sample_items.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <random>

namespace {

using Bytes = std::vector<uint8_t>;

// Something of everything: chords, an item of every kind, a hidden note, and a part with a page and
// a place of its own.
std::unique_ptr<Score> MakeSampleScore() {
    std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    const EditContext building;
    music.AddBars(1, 7, 1024, building);
    for (int i = 0; i < 2; ++i) {
        auto stave = std::make_shared<Stave>(music);
        for (int bar = 0; bar < music.GetNumBarEntries(); ++bar) {
            Bar* added = stave->AppendBar(std::make_shared<Bar>(*stave, music.GetScoreBar(bar)));
            // Entry 0 gets a Bar like the others but no rest, since the bars of the music start at
            // 1.
            if (bar > 0) added->AddItem(std::make_shared<BarRest>(1024));
        }
        stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
        music.InsertStave(std::move(stave), i, building);
    }
    Stave& stave = music.GetStaveAt(0);
    for (int i = 0; i < 16; ++i) {
        NoteEntry entry(music, stave, building);
        // Positions run on from the start of the stave, 1024 to a bar: i = 5 gives 1280, which is
        // 256 into bar 2, and the sixteen chords fill bars 1 to 4. Where i % 5 is 4, both notes
        // are 34, so a doubled note is covered too.
        entry.InsertNoteRest(*MakeChord(0, {30 + i % 5, 34}), i * 256);
    }
    Bar& bar = *stave.GetBarAt(6);
    LineStyle* const line = music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffTuplet);
    bar.AddItem(std::make_shared<Tuplet>(0, 1, 3, 2, 128, line));
    bar.AddItem(std::make_shared<Slur>(0, 1, 512, line));
    TextStyle* const technique =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTechnique);
    // Quotes, backslashes and letters outside ASCII have to survive the text form as well as the
    // packed one.
    bar.AddItem(std::make_shared<Text>(0, StyledString(u"Say \"hi\" \\B\\é漢", technique)));

    // Has to be in the list before SampleItems is called, which is handed the list for its items.
    music.GetExtras().graphics.push_back(
        std::make_unique<GraphicData>(TVArray<GuiColor>(6), 3, 4.0F, 4.0F));
    for (const auto& item : SampleItems(music.GetHouseStyle(), music.GetExtras().graphics)) {
        // System objects go to the system stave, the others to stave 1. The test about undo and
        // pictures relies on this: it empties bar 7 of that stave to get rid of the picture.
        StaveBase& home = music.GetStave(item->IsSystemObject() ? Music::kSystemStaveNumber : 1);
        home.GetBarAt(7)->AddItem(item);
    }

    // Bars 2 and 3 have gaps of the same size and differ in the second value alone, so a loss of
    // that value would be noticed.
    stave.GetBarAt(2)->SetGapBelowStave(StaveGap(480, true), building);
    stave.GetBarAt(3)->SetGapBelowStave(StaveGap(480), building);

    line->TypeOptions.KeepDx(-30);
    // This is a copy, so it has to be set again after the change to reach the style.
    EditableTypeOptions place = technique->GetDefaultPosition();
    place.KeepDy(210);
    technique->SetDefaultPosition(place);
    place = music.GetEngravingRules().GetDefaultPosition(TypeCode::GuitarFrame);
    place.KeepDy(190);
    music.GetEngravingRules().SetDefaultPosition(TypeCode::GuitarFrame, place, building);

    // The part gets its staves and its overrides of rules and options before values are set in it.
    // From then on it differs from the full score: the gap at bar 2, for example, is 500 in the
    // part and 480 in the score.
    constexpr int32_t part = 3;
    music.GetParts().StorePartStaves(part, {&stave});
    music.GetEngravingRules().MakeOverridesForPart(part);
    score->GetScoreOptions().MakeOverridesForPart(part);
    const EditContext inPart(part);
    music.GetEngravingRules().SetPageWmm(150, inPart);
    music.GetEngravingRules().SetShowBarRests(false, inPart);
    stave.GetBarAt(2)->SetGapBelowStave(StaveGap(500), inPart);
    // The first note is moved in the part and hidden in the full score, so each view has something
    // that the other lacks.
    Item& note = *stave.GetBarAt(1)->Items().begin().operator*();
    note.SetDx(17, BarEditContext(inPart, 1));
    note.Hide(BarEditContext(building, 1));
    return score;
}

// Serialises the score afresh on each call, so the results of two calls can be compared byte by
// byte. The form selects text or an older version; without one the body is packed.
Bytes Write(const Score& score, const ScoreOutForm& form = {}) {
    ScoreOutMemory out(form);
    score.WriteDocument(out);
    return out.Finish();
}

// Text has to be allowed explicitly; with that, this one helper reads packed, plain and text
// forms. Exceptions pass through to the caller, which the tests with damaged bytes rely on.
std::unique_ptr<Score> Read(Bytes bytes) {
    ScoreInForm form;
    form.allowText = true;
    ScoreInStream in(std::move(bytes), form);
    return std::make_unique<Score>(in);
}

// Says in which value two scores differ first.
testing::AssertionResult AreEqual(const Score& a, const Score& b) {
    // The default form decides. The text forms are written just after a mismatch, to have
    // something readable to show.
    if (Write(a) == Write(b)) return testing::AssertionSuccess();
    ScoreOutForm form;
    form.text = true;
    const Bytes first = Write(a, form);
    const Bytes second = Write(b, form);
    const size_t count = std::min(first.size(), second.size());
    // The search ends at the shorter length, so nothing past either end is read. If one text is
    // the beginning of the other, the result is count.
    const size_t at =
        std::mismatch(first.begin(), first.begin() + count, second.begin()).first - first.begin();
    const auto excerpt = [&](const Bytes& text) {
        // The text has two bytes to a character, so the place is rounded down to an even byte and
        // the excerpt starts 80 characters before it: 501 becomes 500, and the start is 340.
        // Closer than 160 bytes to the beginning it starts at 0, because the unsigned subtraction
        // would wrap round.
        const size_t start = at / 2 * 2 < 160 ? 0 : at / 2 * 2 - 160;
        // At most 120 characters, fewer near the end. The start can't lie past the end, because
        // the place found is no greater than the shorter length.
        const size_t length = std::min<size_t>(240, text.size() - start);
        return testing::PrintToString(String(reinterpret_cast<const WChar*>(text.data() + start),
                                             static_cast<int>(length / 2)));
    };
    return testing::AssertionFailure() << excerpt(first) << "\n" << excerpt(second);
}

TEST(Score, SavesAndLoadsEverything) {
    const std::unique_ptr<Score> score = MakeSampleScore();
    const Bytes first = Write(*score);
    const std::unique_ptr<Score> loaded = Read(first);
    // Equal bytes wouldn't reveal a value that the writer leaves out, since it would be missing on
    // both sides. That is why the dumps and some single values are compared too.
    EXPECT_TRUE(AreEqual(*loaded, *score));
    EXPECT_TRUE(DumpScore(loaded->GetMusic()) == DumpScore(score->GetMusic()));
    EXPECT_EQ(loaded->GetMusic().GetEngravingRules().GetPageWmm(3), 150);
    const Item& note = **loaded->GetMusic().GetStaveAt(0).GetBarAt(1)->Items().begin();
    EXPECT_EQ(note.GetDx(PartSelection(3)), 17);
    EXPECT_EQ(note.GetDx(PartSelection()), 0);
    EXPECT_TRUE(note.IsHiddenIn(PartSelection()));
    // Reading is no edit, so a score just opened has nothing to save.
    EXPECT_FALSE(loaded->IsModified());
    const Music& music = loaded->GetMusic();
    const auto& styles = music.GetHouseStyle();
    EXPECT_TRUE(styles.LineStyles().Find(StyleIds::LineStaffTuplet)->TypeOptions.IsUsualDx(-30));
    EXPECT_TRUE(styles.TextStyles()
                    .Find(StyleIds::TextStaffTechnique)
                    ->GetDefaultPosition()
                    .IsUsualDy(210));
    EXPECT_TRUE(music.GetEngravingRules().GetDefaultPosition(TypeCode::GuitarFrame).IsUsualDy(190));
}

// Opening it brings nothing back.
TEST(Score, LacksWhatItsOwnerTookOut) {
    const std::unique_ptr<Score> score = MakeSampleScore();
    Music& music = score->GetMusic();
    // Keywords, a stave type and a drum map that came with the blank score are removed or
    // replaced. If reading filled such gaps with defaults, the two scores would differ.
    music.GetPlaybackData().systemKeywords.clear();
    auto& types = music.GetHouseStyle().StaveTypes();
    types.Remove(types.FindByName(u"1 line (triangle)")->GetId());
    PitchMap drums(11);
    drums.Initialise();
    types.FindByName(u"5 lines (drum set)")->SetPitchMap(drums);
    EXPECT_TRUE(AreEqual(*Read(Write(*score)), *score));
}

TEST(Score, RehearsalMarksStandOverTheBarline) {
    const std::unique_ptr<Score> score = MakeSampleScore();
    Music& music = score->GetMusic();
    const auto mark = std::make_shared<RehearsalMark>(int16_t{0});
    music.GetSystemStave().GetBarAt(3)->AddItem(mark);
    // The page is fetched first, because the positions compared below come from the layout.
    ASSERT_TRUE(score->GetPages().GetPage(PartSelection(), 0));
    const int x = GetXOfSystemItem(*mark, PartSelection(), false) +
                  mark->DefaultDx(PartSelection(), music.GetEngravingRules());
    // The mark belongs to the start of bar 3, and the barline there is the end of bar 2.
    EXPECT_EQ(x, music.GetScoreBar(2).GetSpacings(kFullScore).BarEnd().GetX());
}

TEST(Score, PartsHaveBracketsOfTheirOwn) {
    const std::unique_ptr<Score> score = MakeSampleScore();
    Music& music = score->GetMusic();
    constexpr int32_t part = 3;
    Bracket& brace = music.GetInstruments().GetBrackets().Append(
        std::make_shared<Bracket>(BracketType::Brace, music.GetStaveAt(0)), EditContext());
    // Gives the number of brackets in the full score first, then in the part.
    const auto count = [](const Score& of) {
        const InstrumentList& list = of.GetMusic().GetInstruments();
        return std::pair(list.GetBrackets().Count(), list.GetBrackets(part).Count());
    };
    {
        // The edit is made in the part, so Delete may take the brace away there and nowhere else:
        // the counts go from (1, 1) to (1, 0), and Undo and Redo switch between the two.
        const ScopedEdit edit(music, u"Delete", part);
        Stave& stave = music.GetStaveAt(0);
        music.GetSelectionList().SelectItem(stave, *stave.GetBarAt(1), brace, 0, edit);
        SelectionEditor(music, edit).Delete({});
    }
    EXPECT_EQ(count(*score), std::pair(1, 0));
    EXPECT_EQ(count(*Read(Write(*score))), std::pair(1, 0));
    music.GetHistory().Undo();
    EXPECT_EQ(count(*score), std::pair(1, 1));
    music.GetHistory().Redo();
    EXPECT_EQ(count(*score), std::pair(1, 0));
}

TEST(Score, SavingForgetsNoPictureThatUndoBringsBack) {
    const std::unique_ptr<Score> score = MakeSampleScore();
    Music& music = score->GetMusic();
    // Counts the pictures in a copy read back from the bytes, not those that the score itself
    // holds.
    const auto countSaved = [&] {
        return Read(Write(*score))->GetMusic().GetExtras().graphics.size();
    };
    EXPECT_EQ(countSaved(), 1U);
    Bar& bar = *music.GetStaveAt(1).GetBarAt(7);
    {
        ScopedEdit edit(music, u"Delete");
        // The rest move up when the first item goes, so the loop keeps taking item 0 until the bar
        // is empty.
        while (bar.Items().Count() > 0)
            bar.RemoveItem(*bar.Items().At(0), edit);
    }
    // Nothing shows the picture now, so the file goes without it. The score itself has to hold on
    // to it, because Undo brings back the item and the next save needs the picture again.
    EXPECT_EQ(countSaved(), 0U);
    music.GetHistory().Undo();
    EXPECT_EQ(countSaved(), 1U);
}

TEST(Score, ComesBackFromItsTextForm) {
    const std::unique_ptr<Score> score = MakeSampleScore();
    ScoreOutForm text;
    text.text = true;
    const std::unique_ptr<Score> loaded = Read(Write(*score, text));
    EXPECT_TRUE(DumpScore(loaded->GetMusic()) == DumpScore(score->GetMusic()));
}

// Other programs leave the strings of tablature to the editor.
TEST(Score, FindsStringsForTablatureInTextFiles) {
    const std::unique_ptr<Score> score = MakeSampleScore();
    Music& music = score->GetMusic();
    // The last tablature type with six strings wins. If there were none, the assertion below would
    // end the test.
    for (const auto& type : music.GetHouseStyle().StaveTypes())
        if (type->IsTab() && type->GetTuning()->size() == 6)
            music.GetStaveAt(0).SetInitialStaveType(type.get());
    ASSERT_TRUE(music.GetStaveAt(0).IsTablature());
    ScoreOutForm text;
    text.text = true;
    const Bytes file = Write(*score, text);
    const auto stringOf = [&](bool asksForThem) {
        // Parsed anew for each call, because the stream takes the tree over. The request is added
        // to the Music node, as if the file had been written with it.
        std::unique_ptr<TreeNode> tree = ReadTreeNodeFromBytes(file.data(), file.size());
        if (asksForThem) tree->FindChild(u"Music")->AddChild(u"AddMissingStringNumbers", true);
        ScoreInStream in(std::move(tree));
        const Score read(in);
        const Item* const first = *read.GetMusic().GetStaveAt(0).GetBarAt(1)->Items().begin();
        // The cast holds because bar 1 of the sample score begins with a chord.
        return static_cast<const NoteRest*>(first)->Notes().begin()->StringNum();
    };
    // A negative number means that no string is chosen. Reading leaves it so unless the file asks
    // for strings.
    EXPECT_LT(stringOf(false), 0);
    EXPECT_GE(stringOf(true), 0);
}

// How many items of each kind there are; signs that repeats lead to count alike on any stave.
std::map<int, int> CountItems(const Music& music) {
    std::map<int, int> counts;
    // Starts at the number of the system stave and counts on through the ordinary staves, so
    // system items are included.
    for (int stave = Music::kSystemStaveNumber; stave < music.GetNumStaves(); ++stave)
        for (const auto& bar : music.GetStave(stave).Bars())
            for (const Item* const item : bar->Items()) {
                const bool isSymbol = item->TypeId() == TypeCode::SystemSymbolItem;
                ++counts[isSymbol ? TypeCode::SymbolItem : item->TypeId()];
            }
    return counts;
}

TEST(Score, KeepsItsItemsInFilesForOlderVersions) {
    const RealTexts texts;
    for (const int version : {3, 2}) {
        SCOPED_TRACE(version);
        // Each version gets a new score, because the preparation works on the music itself.
        const std::unique_ptr<Score> score = MakeSampleScore();
        Music& music = score->GetMusic();
        Bar& last = *music.GetStaveAt(0).GetBarAt(7);
        TextStyle* const style =
            music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTechnique);
        // Backslashes, font changes and private-use characters stand close together here, and the
        // whole string has to come back unchanged.
        const String signs = u"\\fOrlan\\\uF041\uF05C\uF0E9\\f_\\ A"_s;
        last.AddItem(std::make_shared<Text>(0, StyledString(signs, style)));
        music.GetSystemStave().GetBarAt(2)->AddItem(
            std::make_shared<SpecialBarline>(BarlineType::StartRepeat, kBarStart));
        // Counted before the preparation, so whatever that replaces has to be turned back on
        // reading for the counts to agree.
        std::map<int, int> before = CountItems(music);
        before.erase(TypeCode::Clef); // only the part shows it

        PrepareForOlderVersion(music, version);
        ScoreOutForm form;
        form.saveKind = version;
        const std::unique_ptr<Score> loaded = Read(Write(*score, form));
        EXPECT_EQ(CountItems(loaded->GetMusic()), before);
        // The sample score has its own text on this stave in bar 6, so a text found in bar 7 is
        // the one added above.
        for (const Item* const item : loaded->GetMusic().GetStaveAt(0).GetBarAt(7)->Items()) {
            if (!item->IsText()) continue;
            EXPECT_EQ(static_cast<const Text*>(item)->GetStyledString().GetText(), signs);
        }
    }
}

// They used to stand at the end of the bar before.
TEST(Score, MovesStartRepeatsToTheBarThatTheyRepeat) {
    const std::unique_ptr<Score> score = MakeSampleScore();
    SystemStave& stave = score->GetMusic().GetSystemStave();
    const int last = score->GetMusic().GetNumBars();
    // No position is given, so these signs stand at the end of their bars, in contrast to those
    // made with kBarStart.
    for (const int bar : {3, last})
        stave.GetBarAt(bar)->AddItem(std::make_shared<SpecialBarline>(BarlineType::StartRepeat));
    const std::unique_ptr<Score> loaded = Read(Write(*score));
    const auto describe = [&](int bar) {
        std::vector<std::pair<BarlineType, int>> barlines;
        for (const Item* const item : loaded->GetMusic().GetSystemStave().GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::SpecialBarline)
                barlines.emplace_back(static_cast<const SpecialBarline*>(item)->GetBarlineType(),
                                      item->Position());
        return barlines;
    };
    using Barlines = std::vector<std::pair<BarlineType, int>>;
    // The bar that had the sign keeps an invisible barline at its end, and the repeat goes to the
    // start of bar 4.
    EXPECT_EQ(describe(3), (Barlines{{BarlineType::Invisible, kBarEnd}}));
    EXPECT_EQ(describe(4), (Barlines{{BarlineType::StartRepeat, kBarStart}}));
    // No bar follows the last one, so its sign stays at the end. It is counted and not compared as
    // a whole list, so other barlines in that bar don't matter.
    const Barlines end = describe(last);
    // The plus turns kBarEnd into a plain int, so the pair deduced here has the type of the
    // elements.
    EXPECT_EQ(std::count(end.begin(), end.end(), std::pair(BarlineType::StartRepeat, +kBarEnd)), 1);
}

TEST(Score, KeepsWhateverEditsLeave) {
    for (unsigned series = 1; series <= 2; ++series) {
        const std::unique_ptr<Score> score = MakeSampleScore();
        // Each series is a run of 200 edits on a new sample score, and the failure message names
        // the series.
        RandomEdits edits(score->GetMusic(), series);
        for (int i = 0; i < 200; ++i)
            edits.MakeOne();
        const std::unique_ptr<Score> loaded = Read(Write(*score));
        EXPECT_TRUE(AreEqual(*loaded, *score)) << "series " << series;
        EXPECT_TRUE(DumpScore(loaded->GetMusic()) == DumpScore(score->GetMusic()));
    }
}

TEST(Score, KnowsWhetherThereIsSomethingToSave) {
    const std::unique_ptr<Score> score = MakeSampleScore();
    Music& music = score->GetMusic();
    EXPECT_FALSE(score->IsModified());
    { ScopedEdit nothing(music, u"Nothing"); }
    // An edit that closes without a change doesn't count as something to save.
    EXPECT_FALSE(score->IsModified());
    const std::string before = DumpScore(music);
    {
        ScopedEdit edit(music, u"Add Note");
        NoteEntry(music, music.GetStaveAt(1), edit).InsertNoteRest(*MakeChord(0, {33}), 0);
    }
    EXPECT_TRUE(score->IsModified());
    EXPECT_NE(DumpScore(music), before);
    // Stands in for saving. Undo then restores the earlier music, which is no longer what was
    // saved, so the score counts as modified although its dump equals the first one.
    score->SetModified(false);
    music.GetHistory().Undo();
    EXPECT_EQ(DumpScore(music), before);
    EXPECT_TRUE(score->IsModified());
}

// Gives each test an empty folder below the temporary directory and removes it afterwards. The
// constructor clears it too, in case an interrupted run left something behind.
class ScoreFile : public testing::Test {
protected:
    ScoreFile() : folder(std::filesystem::path(testing::TempDir()) / "score_file_test") {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
    }
    ~ScoreFile() override { std::filesystem::remove_all(folder); }
    DiskFile File(const char* name) const {
        return DiskFile(String::FromUtf8((folder / name).c_str()));
    }
    std::filesystem::path folder;
};

TEST_F(ScoreFile, KeepsTheOldFileUntilTheNewOneIsComplete) {
    const DiskFile file = File("a.vlm");
    const std::unique_ptr<Score> score = MakeSampleScore();
    ScoreOutFile out(file);
    score->WriteDocument(out);
    // Writing the document doesn't make the file appear yet; Close puts it in place.
    EXPECT_FALSE(file.Exists());
    out.Close();
    const int64_t size = file.GetSize();
    EXPECT_GT(size, 1000);
    {
        // Goes out of scope without Close, so what it wrote is dropped. The file from before keeps
        // its size and, as the reading below shows, its content.
        ScoreOutFile abandoned(file);
        abandoned.WriteInt32(1);
    }
    EXPECT_EQ(file.GetSize(), size);
    ScoreInFile in(file);
    EXPECT_TRUE(AreEqual(Score(in), *score));

    // The folder doesn't exist. Writing passes without an exception and the failure comes out at
    // Close, so a caller learns of it there.
    ScoreOutFile nowhere(File("missing/b.vlm"));
    score->WriteDocument(nowhere);
    EXPECT_THROW(nowhere.Close(), ScoreOutException);
}

TEST_F(ScoreFile, RefusesWhatIsNoScore) {
    std::ofstream(folder / "text.vlm") << "Dear diary";
    EXPECT_THROW(ScoreInFile{File("text.vlm")}, ScoreInException);
    EXPECT_THROW(ScoreInFile{File("missing.vlm")}, ScoreInException);
    // Answers false for the same file on which the constructor throws.
    EXPECT_FALSE(ScoreInFile::IsScoreFile(File("text.vlm")));
}

// Lays out and paints up to five pages into a tiny picture. Nobody looks at the result: what
// counts is that layout and painting get through an odd score.
void DrawPages(Score& score) {
    PixelPicture picture(60, 80);
    MusicPainter painter{PartSelection(), ScreenPainting};
    painter.SetSurface(&picture);
    painter.AttachMusic(&score.GetMusic());
    const LayoutSource source{score.GetMusic(), score.GetScoreOptions(), PartSelection()};
    constexpr int enough = 5;
    int bar = 1;
    for (int i = 1; i <= enough && bar <= source.LastBar(); ++i) {
        // Each page starts at the end bar of the page before, so the end bar is the first one that
        // is no longer on the page.
        const Page page(source, bar, i);
        // Fits the whole page, in the size that the rules give it, into the 60 × 80 pixels.
        painter.SetViewport(60, 80, source.Rules().GetPageW(source.part),
                            source.Rules().GetPageH(source.part));
        PagePainter(page, painter).Draw();
        // A page that takes in no bar would be followed by another with the same start, so the
        // loop ends here.
        if (page.GetEndBar() <= bar) break;
        bar = page.GetEndBar();
    }
    // Detaches the music and then the picture, in the reverse order of attaching them.
    painter.AttachMusic(nullptr);
    painter.SetSurface(nullptr);
}

// Whatever happens to a file, opening it ends in a score that can be drawn or in a message. Most
// damage is in the packed body, where it is found out early; the plain body brings it to the
// readers of the model.
TEST(Score, SurvivesDamagedFiles) {
    const Bytes file = Write(*MakeSampleScore());
    // Makes a plain file out of the packed one. The first 22 bytes are copied, the last of them
    // gets flags for an unpacked body, and the rest is what the stream hands out byte by byte.
    Bytes plain(file.begin(), file.begin() + 22);
    plain[21] = WideStrings | WrittenByEditor;
    // The end of the data shows itself as an exception, which is the way out of the loop.
    for (ScoreInStream in(file);;) {
        try {
            plain.push_back(in.ReadUInt8());
        } catch (const ScoreInException&) {
            break;
        }
    }
    // The plain copy has to be a valid score with the same content, or the damage below would be
    // done to something already broken.
    ASSERT_TRUE(Write(*Read(plain)) == file);

    // The seed is fixed, so each run does the same damage.
    std::mt19937 random(1);
    // An Exception is an accepted way to refuse a file. A crash or an exception of another type
    // fails the test.
    const auto open = [](Bytes bytes) {
        try {
            DrawPages(*Read(std::move(bytes)));
        } catch (const Exception&) {
        }
    };
    for (int i = 0; i < 30; ++i) {
        // Cuts the file to a length from 0 to one byte less than the whole, so an empty file can
        // occur.
        open(Bytes(file.begin(), file.begin() + random() % file.size()));
        open(Bytes(plain.begin(), plain.begin() + random() % plain.size()));
    }
    for (int i = 0; i < 60; ++i) {
        // Every fourth round, 15 of the 60, damages the packed file and the others the plain one.
        // Up to four bytes change, and those at the beginning can be among them.
        Bytes damaged = i % 4 ? plain : file;
        for (int change = 0; change < 4; ++change)
            damaged[random() % damaged.size()] = static_cast<uint8_t>(random());
        open(std::move(damaged));
    }
}

TEST(Score, MendsValuesThatNoEditorWrites) {
    const std::unique_ptr<Score> score = MakeSampleScore();
    for (int i = 0; score->GetPages().GetPage(PartSelection(), i); ++i) { // not with those values
    }
    Music& music = score->GetMusic();
    const EditContext building;
    // The score that is read back has to have usable values in place of these: 0 for the bar
    // number and the pause type, 1 for the first page. The slur shoulder is covered by the drawing
    // at the end.
    music.GetScoreBar(0).SetBarNum(-7);
    music.GetScoreBar(3).SetPauseType(INT32_MAX, building);
    music.GetEngravingRules().SetSlurShoulder(INT32_MIN, building);
    score->GetScoreOptions().SetFirstPageNumber(INT32_MAX, building);
    const std::unique_ptr<Score> read = Read(Write(*score));
    EXPECT_EQ(read->GetMusic().GetScoreBar(0).BarNum(), 0);
    EXPECT_EQ(read->GetMusic().GetScoreBar(3).GetPauseType(), 0);
    EXPECT_EQ(read->GetScoreOptions().GetFirstPageNumber(kFullScore), 1);
    DrawPages(*read);
}

// A single bit can make another note.
TEST(Score, NeverOpensWithOtherMusic) {
    const Bytes file = Write(*MakeSampleScore());
    std::mt19937 random(1);
    for (int i = 0; i < 60; ++i) {
        Bytes damaged = file;
        // Spares the first quarter of the file. With 4000 bytes the place is 1000 plus 0 to 2999,
        // so it stays within the file.
        const size_t place = file.size() / 4 + random() % (file.size() * 3 / 4);
        // The remainder is taken before the shift, so this is a single bit from 1 to 128, and the
        // exclusive or is certain to change the byte.
        damaged[place] ^= static_cast<uint8_t>(1 << random() % 8);
        try {
            // A flipped bit may leave the music untouched. Opening is therefore allowed if the
            // score writes the undamaged bytes again; otherwise the reader has to throw.
            EXPECT_TRUE(Write(*Read(std::move(damaged))) == file) << "byte " << place;
        } catch (const ScoreInException&) {
        }
    }
}

TEST(ScoreBars, AsManyAsFitAreSavedAndRead) {
    Score score;
    Music& music = score.GetMusic();
    const EditContext building;
    // Adds as many bars as are still free, counting those that the new score has already.
    ASSERT_TRUE(music.AddBars(1, Music::kMostBars - music.GetNumBars(), 1024, building));
    // One bar more is refused with an exception and leaves the count as it was. The full number
    // then has to make the trip through a file too.
    EXPECT_THROW(music.AddBars(1, 1, 1024, building), MusicException);
    EXPECT_EQ(Music::kMostBars, music.GetNumBars());
    ScoreOutMemory file;
    score.WriteDocument(file);
    ScoreInStream stream(file.Finish());
    EXPECT_EQ(Music::kMostBars, Score(stream).GetMusic().GetNumBars());
}

} // namespace
