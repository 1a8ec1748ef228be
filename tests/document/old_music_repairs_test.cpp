/*
 * Checks what is changed in music read from files of older versions, repair by repair. A test sets
 * up the state such a file would leave, then calls RepairOldMusic or RepairOldScore with the first
 * version that needs nothing and next with the last one that does, so each pair of calls pins down
 * where a repair stops. The calls work on the same objects one after the other, so their order
 * matters: a later call sees what an earlier one changed.
 */
#include "document/old_music_repairs.h"

#include "document/score.h"
#include "score/chords/guitar_frame.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/text_style.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/repeat_marker.h"
#include "score/stream/score_stream_base.h"
#include "score/symbols/symbol_item.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// The major number sits in the upper 16 bits and the minor one in the lower, so versions compare
// as plain numbers.
constexpr uint32_t kPresent = FileVersion(27, 27);

// The reference to the house style is bound before the constructor's body adds one stave and six
// bars, so a test can use both at once.
class OldMusicRepairs : public testing::Test {
protected:
    OldMusicRepairs() { BuildEmptyScore(music, 1, 6); }

    Music music;
    HouseStyle& styles = music.GetHouseStyle();
};

TEST_F(OldMusicRepairs, StylesGetWhatTheirVersionLacked) {
    LineStyle& bend = *styles.LineStyles().Find(StyleIds::LineStaffBend);
    const LineStyle& slur = *styles.LineStyles().Find(StyleIds::LineStaffSlurUp);
    TextStyle& barNumber = *styles.TextStyles().Find(StyleIds::TextSystemBarnumber);
    bend.SetName(u"Mine"_s);
    // One more than the slur's value, so that the equality checked further down can come from the
    // repair alone.
    bend.SlurMidPointDy = static_cast<int16_t>(slur.SlurMidPointDy + 1);
    barNumber.SetAlignment(TextStyle::Align::Right);
    NoteStyle& slash = *styles.NoteStyles().at(3);
    slash.Playable = true;

    EXPECT_FALSE(RepairOldMusic(music, kPresent));
    EXPECT_EQ(bend.GetName(), u"Mine"_s);
    EXPECT_EQ(barNumber.GetAlignment(), TextStyle::Align::Right);
    EXPECT_TRUE(slash.Playable);

    // Version 8.2 has its bar numbers centred but keeps the user's bend. One version earlier the
    // bend gets its name, pen and curve back as well.
    RepairOldMusic(music, FileVersion(8, 2));
    EXPECT_EQ(bend.GetName(), u"Mine"_s);
    EXPECT_EQ(barNumber.GetAlignment(), TextStyle::Align::Centre);
    RepairOldMusic(music, FileVersion(8, 1));
    EXPECT_EQ(bend.GetName(), u"Guitar Bend"_s);
    EXPECT_EQ(bend.SlurMidPointDy, slur.SlurMidPointDy);
    EXPECT_EQ(bend.Pen.Width, 4);
    // The style is mended in place: lines that point to it must not be left with a dead pointer.
    EXPECT_EQ(styles.LineStyles().Find(StyleIds::LineStaffBend), &bend);
    // Playable outlasts the repairs down to 8.1 and is cleared for 3.12.
    EXPECT_TRUE(slash.Playable);
    RepairOldMusic(music, FileVersion(3, 12));
    EXPECT_FALSE(slash.Playable);
}

// They counted from the top line of the stave, and before 6.4 the editor alone knew them.
TEST_F(OldMusicRepairs, LinesOverTheSystemStandWhereTheyStood) {
    LineStyle& ending = *styles.LineStyles().Find(StyleIds::LineSystemRepeat1st);
    LineStyle& octave = *styles.LineStyles().Find(StyleIds::LineStaffOctavaPlus8);
    // The values of a new score are kept before they are overwritten, since the repair for 6.3 has
    // to bring them back.
    const int16_t usual = ending.TypeOptions.DefaultDy;
    const int16_t usualEnd = octave.DefaultRhsDx;
    ending.TypeOptions.DefaultDy = 20;
    octave.DefaultRhsDx = 7;
    RepairOldMusic(music, FileVersion(8, 8));
    EXPECT_EQ(ending.TypeOptions.DefaultDy, 20);
    // The height is moved by 64, from 20 to 84, and the octave line stays as it is. For 6.3 both
    // values are replaced, so the 84 is not moved a second time.
    RepairOldMusic(music, FileVersion(6, 4));
    EXPECT_EQ(ending.TypeOptions.DefaultDy, 84);
    EXPECT_EQ(octave.DefaultRhsDx, 7);
    RepairOldMusic(music, FileVersion(6, 3));
    EXPECT_EQ(ending.TypeOptions.DefaultDy, usual);
    EXPECT_EQ(octave.DefaultRhsDx, usualEnd);
}

TEST_F(OldMusicRepairs, NoteStylesOfOneNameAreNumbered) {
    for (int i = 0; i < 3; ++i)
        styles.NoteStyles().push_back(std::make_unique<NoteStyle>(u"My heads"_s));
    RepairOldMusic(music, kPresent);
    // The three styles were added last, so they are counted from the end. The first keeps its name
    // and the next ones get (2) and (3), even in a file of the present version.
    const size_t first = styles.NoteStyles().size() - 3;
    EXPECT_EQ(styles.NoteStyles()[first]->GetName(), u"My heads"_s);
    EXPECT_EQ(styles.NoteStyles()[first + 1]->GetName(), u"My heads (2)"_s);
    EXPECT_EQ(styles.NoteStyles()[first + 2]->GetName(), u"My heads (3)"_s);
}

TEST_F(OldMusicRepairs, PizzicatoGoesByItsName) {
    KeywordList& words = music.GetPlaybackData().staveKeywords;
    // The list holds pointers, so the references handed out stay good while more words are added.
    const auto add = [&](int16_t bank, uint8_t program) -> const MusicKeyword& {
        auto word = std::make_unique<MusicKeyword>(u"x"_s, MusicKeyword::Category::Patch);
        word->bank = bank;
        word->program = program;
        words.push_back(std::move(word));
        return static_cast<const MusicKeyword&>(*words.back());
    };
    const MusicKeyword& pizzicato = add(MusicKeyword::kNoBank, 45);
    const MusicKeyword& harp = add(MusicKeyword::kNoBank, 46);
    // The program is that of pizzicato, but a bank of its own means a chosen sound, which has to
    // stay a plain patch.
    const MusicKeyword& ownSound = add(3, 45);
    RepairOldMusic(music, kPresent);
    EXPECT_EQ(pizzicato.category, MusicKeyword::Category::NamedPatch);
    EXPECT_EQ(pizzicato.instrument, u"Pizzicato"_s);
    EXPECT_EQ(harp.category, MusicKeyword::Category::Patch);
    EXPECT_EQ(ownSound.category, MusicKeyword::Category::Patch);
}

TEST_F(OldMusicRepairs, ChordDiagramsStayWhereTheyWere) {
    // Files up to 8.2 leave the common height out of a diagram's own. The repair adds it, so 10
    // becomes 10 + common, and the result is true because something was changed.
    const int16_t common = music.GetEngravingRules().GetFrameDy();
    auto frame = std::make_shared<GuitarFrame>();
    frame->SetDy(10, BarEditContext(EditContext(), 2));
    music.GetStaveAt(0).GetBarAt(2)->AddItem(frame);
    EXPECT_FALSE(RepairOldMusic(music, FileVersion(8, 3)));
    EXPECT_EQ(frame->GetDy(PartSelection()), 10);
    EXPECT_TRUE(RepairOldMusic(music, FileVersion(8, 2)));
    EXPECT_EQ(frame->GetDy(PartSelection()), 10 + common);
}

// What was added by hand to a gap is told from what its notes ask for.
TEST_F(OldMusicRepairs, GapsKnowWhatTheirNotesAskFor) {
    BarSpacing& bar = music.GetScoreBar(1);
    const SpacingTable& table = styles.Spacing();
    const PartEditContext edit =
        PartEditContext(EditContext(), music.GetParts().GetPartsOfStave(music.GetStaveAt(0)));
    for (const int position : {0, 256, 512})
        bar.AddPosition(position, edit, table);
    // Three times the width the table gives for a length of 256: after the repair one width counts
    // as asked for by the notes, and the other two remain as added by hand.
    const int wide = 3 * table.GetWidth(kFullScore, 0, 256);
    // This is a reference into the bar and shows what the repairs do; the copy below it is what
    // they are held against.
    SpacingList& list = bar.LayoutSpacings(kFullScore);
    list[2].SetGapAndLastSpaces(wide, SpaceKind::Note, false); // as older files are read
    const SpacingList before = list;

    RepairOldMusic(music, FileVersion(10, 20));
    EXPECT_EQ(list, before);
    RepairOldMusic(music, FileVersion(10, 15));
    EXPECT_EQ(list[2].GetGapBefore(), wide);
    EXPECT_EQ(list[2].GetLastNoteSpace(), table.GetWidth(kFullScore, 0, 256));
    EXPECT_EQ(list[2].GetLastAutoSpace(), table.GetWidth(kFullScore, 0, 256));
}

TEST_F(OldMusicRepairs, MultirestsEndBeforeTheGapOfACoda) {
    Symbol* coda = nullptr;
    for (const auto& symbol : styles.Symbols()) {
        // What a symbol means for repeats is learnt from an item made of it, so a passing one is
        // made for each symbol.
        const SystemSymbolItem item(symbol.get());
        const RepeatMarker* const marker = item.GetRepeatMarker();
        if (marker && marker->kind == RepeatMarker::Place && marker->type == RepeatMarker::Coda)
            coda = symbol.get();
    }
    ASSERT_TRUE(coda);
    // Bar 5 has both a coda and an indent, so bar 4 has to end a multirest. Bar 3 has a coda
    // without an indent and bar 6 an indent without a coda, so bars 2 and 5 do not.
    for (const int bar : {3, 5})
        music.GetSystemStave().GetBarAt(bar)->AddItem(std::make_shared<SystemSymbolItem>(coda, 0));
    music.GetScoreBar(5).SetLhsIndent(200, EditContext());
    music.GetScoreBar(6).SetLhsIndent(200, EditContext());
    RepairOldMusic(music, FileVersion(19, 3));
    EXPECT_FALSE(music.GetScoreBar(4).EndsMultirest(kFullScore));
    RepairOldMusic(music, FileVersion(19, 2));
    for (int bar = 1; bar <= 6; ++bar)
        EXPECT_EQ(music.GetScoreBar(bar).EndsMultirest(kFullScore), bar == 4) << bar;
}

TEST(OldScoreRepairs, PartsArePrintedOnLetterWhereScoresWere) {
    const struct {
        float width;
        float height;
        bool isLetter;
        bool isLandscape;
    } pages[] = {
        {210, 297, false, false}, {215.9F, 279.4F, true, false}, {279.4F, 215.9F, true, true}};
    for (const auto& page : pages) {
        SCOPED_TRACE(page.width);
        Score score;
        MusicOptions& rules = score.GetMusic().GetEngravingRules();
        rules.SetPageWmm(page.width, EditContext());
        rules.SetPageHmm(page.height, EditContext());
        RepairOldScore(score, FileVersion(21, 2));
        // Version 21.2 leaves the parts on the height of A4, even where the score is on Letter.
        EXPECT_EQ(score.GetDefaultPartAppearance().PageHmm, 297);
        RepairOldScore(score, FileVersion(21, 1));
        const PartAppearance& look = score.GetDefaultPartAppearance();
        // A landscape score still gives a part height of 279.4 and a width of 215.9: the sides are
        // stored as if upright, and Landscape tells of the turning.
        EXPECT_EQ(look.PageHmm, page.isLetter ? 279.4F : 297);
        EXPECT_EQ(look.PageWmm, page.isLetter ? 215.9F : 210);
        EXPECT_EQ(look.Landscape, page.isLandscape);
    }
}

TEST(OldScoreRepairs, BeamsBeginWithTheirSystem) {
    Score score;
    Music& music = score.GetMusic();
    BuildEmptyScore(music, 1, 4);
    const EditContext edit;
    std::vector<std::shared_ptr<NoteRest>> firsts;
    for (int bar = 1; bar <= 4; ++bar) {
        Bar& place = *music.GetStaveAt(0).GetBarAt(bar);
        // An empty bar holds a rest for its full length, which has to go before the chord takes
        // its place.
        place.RemoveItem(*place.FindItem(TypeCode::BarRest, 0, 0), edit);
        firsts.push_back(MakeChord(0, {35}, 128));
        firsts.back()->SetBeam(BeamSetting::Continue, BarEditContext(edit, bar));
        place.AddItem(firsts.back());
    }
    // The break after bar 2 makes systems of bars 1 to 2 and 3 to 4. The repair turns Continue
    // into Start on the first chord of a system, so bars 1 and 3 change while 2 and 4 stay.
    music.GetScoreBar(2).SetBreakType(BarBreak::EndOfSystem, edit);
    RepairOldScore(score, FileVersion(27, 3));
    EXPECT_EQ(firsts[0]->Beam(), BeamSetting::Continue);
    RepairOldScore(score, FileVersion(27, 2));
    for (int bar = 1; bar <= 4; ++bar)
        EXPECT_EQ(firsts[bar - 1]->Beam(),
                  bar == 1 || bar == 3 ? BeamSetting::Start : BeamSetting::Continue)
            << bar;
}

} // namespace
