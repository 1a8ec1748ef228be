/*
 * Checks how the notes, rests, tuplets and voices of one bar are edited, by comparing the bar
 * written out as text with what is expected. The fixture holds a bar in 4/4 and makes a new editor
 * for a step, so the bar itself carries what earlier steps did. Tests without the fixture check
 * the rules for dividing rests, grouping beams and turning notated time into bar positions inside
 * tuplets. Positions and lengths count 256 to a crotchet.
 */
#include "score/bars/bar_editor.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "support/score_text.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

namespace {

constexpr int kC5 = 42;

// Members are built in the order of their declaration, so music has to stand before stave, and
// stave and spacing before bar, which is made from both.
class BarEditorTest : public testing::Test {
protected:
    explicit BarEditorTest(int length = 1024)
        : spacing(1, length), stave(music), bar(stave, spacing) {
        bar.AddItem(std::make_shared<BarRest>(length));
    }

    BarEditor Edit() { return BarEditor(bar, meter, edit); }
    std::shared_ptr<NoteRest> MakeNote(int position, int duration, uint8_t voice = 1) {
        auto note = std::make_shared<NoteRest>(position, voice, duration);
        note->BuildNotes().Insert(Note(kC5, NaturalPitch(kC5)));
        return note;
    }
    // An entry of this text gives position, value and pitch, with v2 in front for the second
    // voice. The values w, h, q, e and x are 1024, 512, 256, 128 and 64; a dot adds half, r is a
    // rest and ~ a tie to the next note.
    std::string Text() { return BarText(bar); }

    Music music;
    EditContext edit;
    BeamGroups meter{4, 4};
    BarSpacing spacing;
    Stave stave;
    Bar bar;
};

TEST(RhythmNotation, RestsOfRecordedMusicJoinTwoDottedBeats) {
    const BeamGroups meter(12, 8);
    const RhythmNotation notation(meter, meter.BarLength());
    using DottedBeats = RhythmNotation::DottedBeats;
    EXPECT_EQ(notation.GetRests(0, 1152, DottedBeats::Apart).size(), 3u);
    const auto rests = notation.GetRests(0, 1152, DottedBeats::Joined);
    ASSERT_EQ(rests.size(), 2u);
    EXPECT_EQ(rests[0].value.Duration(), 768);
    EXPECT_EQ(rests[1].value.Duration(), 384);
}

TEST_F(BarEditorTest, ANoteEnteredInAnEmptyBarHasRestsAroundIt) {
    EXPECT_TRUE(Edit().InsertNoteRest(MakeNote(256, 256)));
    EXPECT_EQ("0 q r  256 q C5  512 h r", Text());
}

TEST_F(BarEditorTest, ANoteOverASpanIsWrittenByTheBeats) {
    // One dotted minim could hold these 768, but it would hide the middle of the bar. So the span
    // is cut at 512 into two tied notes of 384.
    Edit().AddNoteOverSpan(Note(kC5, NaturalPitch(kC5)), 1, 128, 896);
    EXPECT_EQ("0 e r  128 q. C5~  512 q. C5  896 e r", Text());
}

TEST_F(BarEditorTest, NotesOverSpansAreBeamedAndSpareThoseBehindThem) {
    const Note low(kC5 - 7, NaturalPitch(kC5 - 7));
    Edit().InsertNoteRest(MakeNote(256, 128));
    Edit().AddNoteOverSpan(low, 1, 0, 384);
    EXPECT_EQ("0 q C4~  256 e C4 C5  384 e r  512 h r", Text());
    // The new quaver at 384 follows the one at 256 in the same half of the bar, so it goes on with
    // that beam.
    const std::vector<NoteRest*> added = Edit().AddNoteOverSpan(low, 1, 384, 512);
    EXPECT_EQ(BeamSetting::Continue, added[0]->Beam());
}

TEST_F(BarEditorTest, RestsAfterAShortenedNoteAreJoinedByTheBeats) {
    Edit().InsertNoteRest(MakeNote(0, 384));
    Edit().InsertNoteRest(MakeNote(512, 256));
    ASSERT_EQ("0 q. C5  384 e r  512 q C5  768 q r", Text());
    auto& note = static_cast<NoteRest&>(*bar.FindItem(TypeCode::NoteRest, 0, 0));
    EXPECT_TRUE(Edit().SetDuration(note, NoteValue::FromDuration(256)));
    EXPECT_EQ("0 q C5  256 q r  512 q C5  768 q r", Text());
}

TEST_F(BarEditorTest, NotesReplaceWhatTheyCover) {
    Edit().InsertNoteRest(MakeNote(0, 512));
    Edit().InsertNoteRest(MakeNote(512, 512));
    // The new note lasts from 256 to 640. The first minim keeps its start and is shortened to 256;
    // the second loses its start and goes altogether, so rests fill 640 to 1024.
    Edit().InsertNoteRest(MakeNote(256, 384));
    EXPECT_EQ("0 q C5  256 q. C5  640 e r  768 q r", Text());
    EXPECT_FALSE(Edit().InsertNoteRest(MakeNote(768, 512))) << "runs past the bar";
    EXPECT_EQ("0 q C5  256 q. C5  640 e r  768 q r", Text());
}

// Else one that was deleted would come back with the next note.
TEST_F(BarEditorTest, HiddenRestsStayBesideNewNotes) {
    const auto rest = std::make_shared<NoteRest>(256, 1, 256);
    Edit().InsertNoteRest(rest);
    rest->SetHiddenEverywhere(true, BarEditContext(edit, 1));
    Edit().InsertNoteRest(MakeNote(0, 128));
    Edit().InsertNoteRest(MakeNote(512, 512));
    EXPECT_EQ("0 e C5  128 e r  256 q r  512 h C5", Text());
    // The text does not tell a hidden rest from a new one of the same length, so the object itself
    // is compared.
    EXPECT_EQ(rest.get(), bar.FindNoteRestAt(256, 1));
}

TEST_F(BarEditorTest, AGraceNoteKeepsItsPlaceBeforeTheNextNote) {
    Edit().InsertNoteRest(MakeNote(0, 256));
    const std::shared_ptr<NoteRest> grace = MakeNote(256, 128);
    grace->SetGraceNote(true, BarEditContext(edit, 1));
    Edit().InsertNoteRest(grace);
    Edit().InsertNoteRest(MakeNote(256, 256));
    const std::shared_ptr<NoteRest> late = MakeNote(256, 128);
    late->SetGraceNote(true, BarEditContext(edit, 1));
    Edit().InsertNoteRest(late);
    for (const auto& each : {grace, late}) {
        EXPECT_EQ(each->GetBar(), &bar);
        EXPECT_EQ(bar.GetNoteRestEnd(*each), 256);
    }
    EXPECT_TRUE(
        static_cast<const NoteRest*>(bar.FindPrevItem(256, TypeCode::NoteRest, Bar::Filter::All, 1))
            ->IsMainRhythm());
}

// A longer note, a dotted one and a tuplet take the time of the note that the grace note leads to.
TEST_F(BarEditorTest, AGraceNoteGoesWithItsNote) {
    // These changes all take the time at 256, where the second note starts: 512 and 384 run past
    // it, and three crotchets in the time of two fill 0 to 512. The grace note at 256 goes with
    // that note.
    const std::function<void(NoteRest&)> cases[] = {
        [&](NoteRest& first) { Edit().SetDuration(first, NoteValue::FromDuration(512)); },
        [&](NoteRest& first) { Edit().SetDuration(first, NoteValue::FromDuration(384)); },
        [&](NoteRest&) { Edit().CreateTuplet(0, 1, 3, 2); },
    };
    for (const auto& change : cases) {
        const std::shared_ptr<NoteRest> first = MakeNote(0, 256);
        Edit().InsertNoteRest(first);
        Edit().InsertNoteRest(MakeNote(256, 256));
        for (const int16_t position : {0, 256, 512}) {
            const std::shared_ptr<NoteRest> grace = MakeNote(position, 128);
            grace->SetGraceNote(true, BarEditContext(edit, 1));
            Edit().InsertNoteRest(grace);
        }
        change(*first);
        std::vector<int> places;
        for (const Item* const item : bar.Items())
            if (IsGraceNote(*item)) places.push_back(item->Position());
        EXPECT_EQ(places, (std::vector<int>{0, 512})) << Text();
        Edit().ClearVoices(true, true, kAllVoices);
    }
}

TEST_F(BarEditorTest, VoicesAreFullEachForItself) {
    Edit().InsertNoteRest(MakeNote(0, 1024));
    Edit().InsertNoteRest(MakeNote(512, 256, 2));
    EXPECT_EQ("0 w C5  v2 0 h r  v2 512 q C5  v2 768 q r", Text());
    Edit().SwapVoices(0, kPastBarEnd, 1, 2);
    EXPECT_EQ("0 h r  v2 0 w C5  512 q C5  768 q r", Text());
    Edit().ClearVoices(true, false, kAllVoices);
    EXPECT_EQ("0 BarRest", Text());
}

TEST_F(BarEditorTest, TheRestOfAnEmptyFirstVoiceIsNotExchanged) {
    Edit().InsertNoteRest(MakeNote(0, 1024, 2));
    ASSERT_EQ("0 BarRest  v2 0 w C5", Text());
    Edit().SwapVoices(0, kPastBarEnd, 1, 2);
    EXPECT_EQ("0 w C5", Text());
}

TEST_F(BarEditorTest, PartsOfABarAreExchangedBetweenFullVoices) {
    // Its tie leads into the half that is exchanged, so this note has to go along, and voice 1 is
    // left with a bar rest.
    const auto tied = MakeNote(0, 512);
    tied->BuildNotes()[0].SetTied(true);
    // In the second row the minim from 256 to 768 and the whole note both sound at 512, so they
    // change places entire. The whole note then fills voice 1 from 0, which sends the crotchet at
    // 0 to voice 2 as well.
    const struct {
        std::vector<std::shared_ptr<NoteRest>> notes;
        const char* after; // exchanging the second half
    } cases[] = {
        {{MakeNote(0, 512), MakeNote(512, 512)}, "0 h C5  v2 0 h r  512 h r  v2 512 h C5"},
        // What sounds over the middle goes whole.
        {{MakeNote(0, 256), MakeNote(256, 512), MakeNote(0, 1024, 2)},
         "0 w C5  v2 0 q C5  v2 256 h C5  v2 768 q r"},
        {{tied, MakeNote(512, 512)}, "0 BarRest  v2 0 h C5~  v2 512 h C5"},
        {{MakeNote(512, 512)}, "0 h r  v2 0 h r  512 h r  v2 512 h C5"},
    };
    // Hidden rests still appear in the text, so they are left out of this count. In the last row
    // one rest shows before the exchange and the text lists three after it, of which at most one
    // may show.
    const auto countRests = [&] {
        return std::ranges::count_if(bar.Items(), [](const Item* item) {
            const auto* rhythm = As<RhythmItem>(item);
            return rhythm && rhythm->NoteCount() == 0 && !item->IsHiddenIn(PartSelection());
        });
    };
    for (const auto& row : cases) {
        Edit().ClearVoices(true, false, kAllVoices);
        for (const auto& note : row.notes)
            Edit().InsertNoteRest(note);
        const auto before = countRests();
        Edit().SwapVoices(512, kPastBarEnd, 1, 2);
        EXPECT_EQ(row.after, Text());
        EXPECT_LE(countRests(), before) << "those that show";
    }
}

TEST_F(BarEditorTest, ATupletOfRestsStaysWithThemWhenVoicesAreExchanged) {
    Edit().InsertNoteRest(MakeNote(0, 1024, 2));
    ASSERT_TRUE(Edit().CreateTuplet(0, 2, 3, 2, 256));
    for (const std::shared_ptr<Item>& item : bar.Items().Copy())
        if (item->TypeId() == TypeCode::NoteRest)
            static_cast<NoteRest&>(*item).MakeRest(bar.Context(edit));
    Edit().SwapVoices(0, kPastBarEnd, 1, 2);
    // Neither voice has a note left to exchange, so the tuplet has to stay in voice 2.
    EXPECT_EQ(bar.FindNextItem(0, TypeCode::Tuplet, Bar::Filter::All, kAllVoices)->Voices(), 2);
}

TEST_F(BarEditorTest, EmptyBarsKeepTheirRestWhenVoicesAreExchanged) {
    Edit().SwapVoices(0, kPastBarEnd, 1, 2);
    EXPECT_EQ("0 BarRest", Text());
    Edit().InsertNoteRest(MakeNote(0, 1024));
    Edit().SwapVoices(0, kPastBarEnd, 1, 2);
    EXPECT_EQ("0 BarRest  v2 0 w C5", Text());
}

TEST_F(BarEditorTest, ACutNoteIsTiedUnlessItEndsThere) {
    Edit().InsertNoteRest(MakeNote(0, 1024));
    // The 640 from 384 to the end fit no single value, so that part is itself written in two, a
    // quaver up to the middle and a minim.
    Edit().SplitAt(384, 1);
    EXPECT_EQ("0 q. C5~  384 e C5~  512 h C5", Text());
    Edit().SplitAt(640, 1, BarEditor::CutInto::NoteAndRests);
    EXPECT_EQ("0 q. C5~  384 e C5~  512 e C5  640 e r  768 q r", Text());
}

TEST_F(BarEditorTest, ACutNoteSlidesFromItsLastPiece) {
    const std::shared_ptr<NoteRest> note = MakeNote(0, 512);
    note->SetTie(0, true, true, BarEditContext(edit, 1));
    Edit().InsertNoteRest(note);
    // The slide leads to whatever follows the whole note value, so it belongs to the last piece.
    // The first piece gets a plain tie to the second, the kind that IsHeld reports.
    Edit().SplitAt(256, 1);
    const auto isHeld = [&](int16_t position) {
        return bar.FindNoteRestAt(position, 1)->Notes()[0].IsHeld();
    };
    EXPECT_TRUE(isHeld(0) && !isHeld(256));
    EXPECT_TRUE(bar.FindNoteRestAt(256, 1)->Notes()[0].IsTiedWithSlide());
}

TEST_F(BarEditorTest, DeletingARangeLeavesRests) {
    for (int position = 0; position < 1024; position += 256)
        Edit().InsertNoteRest(MakeNote(position, 256));
    Edit().DeleteRange({.notes = true}, 256, 512);
    EXPECT_EQ("0 q C5  256 q r  512 q r  768 q C5", Text());
}

TEST_F(BarEditorTest, TupletsThatARangeCutsStay) {
    for (const int start : {0, 256}) {
        for (const int position : {0, 85, 170}) {
            Edit().InsertNoteRest(MakeNote(start + position, 128));
            if (position == 0) Edit().CreateTuplet(start, 1, 3, 2);
        }
    }
    // A row begins with what the one before left in the bar. A triplet stays while part of it lies
    // outside the range, whose ends both count: 0 to 341 covers the first triplet whole, which
    // becomes a crotchet rest, but spares the last place of the second at 426.
    const struct {
        int from, to;
        const char* left;
    } cases[] = {
        {256 + 170, 256 + 170,
         "0 Tuplet  0 e C5  85 e C5  170 e C5  256 Tuplet  256 e C5  341 e C5  426 e r  512 h r"},
        {85, 256,
         "0 Tuplet  0 e C5  85 e r  170 e r  256 Tuplet  256 e r  341 e C5  426 e r  512 h r"},
        {0, 256 + 85, "0 q r  256 Tuplet  256 q r  426 e r  512 h r"},
        {0, 1023, "0 w r"},
    };
    for (const auto& row : cases) {
        Edit().DeleteRange({.notes = true}, row.from, row.to);
        EXPECT_EQ(row.left, Text()) << row.from;
    }
}

TEST_F(BarEditorTest, ATripletTakesTheTimeOfTwo) {
    Edit().InsertNoteRest(MakeNote(0, 128));
    Tuplet* tuplet = Edit().CreateTuplet(0, 1, 3, 2);
    ASSERT_TRUE(tuplet);
    EXPECT_EQ(256, tuplet->GetLength());
    EXPECT_EQ(170, tuplet->GetDuration()) << "the bracket ends at the last note";
    EXPECT_EQ("0 Tuplet  0 e C5  85 e r  170 e r  256 q r  512 h r", Text());
    // Inside the triplet a written crotchet takes two of the three parts, so from 85 it reaches
    // the end at 256. From 170 it would run to 341 and is refused.
    Edit().InsertNoteRest(MakeNote(85, 256));
    EXPECT_EQ("0 Tuplet  0 e C5  85 q C5  256 q r  512 h r", Text());
    EXPECT_FALSE(Edit().InsertNoteRest(MakeNote(170, 256))) << "runs past the tuplet";
    EXPECT_FALSE(Edit().CreateTuplet(0, 1, 2, 3)) << "would only repeat the outer one";

    Edit().RemoveTuplet(*tuplet);
    EXPECT_EQ("0 q r  256 q r  512 h r", Text());
}

TEST_F(BarEditorTest, NoTieLeadsIntoATupletOfRests) {
    Edit().InsertNoteRest(MakeNote(0, 512));
    // The unit of 64 makes the triplet 128 long, from 256 to 384. The minim is cut at 256 without
    // a tie, as a rest follows, and an ordinary quaver rest fills the time it held after 384.
    ASSERT_TRUE(Edit().CreateTuplet(256, 1, 3, 2, 64));
    EXPECT_EQ("0 q C5  256 Tuplet  256 e r  341 x r  384 e r  512 h r", Text());
}

TEST_F(BarEditorTest, TupletsStandInOthers) {
    Edit().InsertNoteRest(MakeNote(0, 128));
    ASSERT_TRUE(Edit().CreateTuplet(0, 1, 5, 4));
    Edit().InsertNoteRest(MakeNote(102, 64));
    // Quavers of the quintuplet are 512 / 5 = 102.4 apart. The triplet fills the second of them,
    // 102 to 204, with semiquavers at 102, 136 and 170, so its bracket later measures 170 - 102 =
    // 68.
    Tuplet* inner = Edit().CreateTuplet(102, 1, 3, 2);
    ASSERT_TRUE(inner);
    EXPECT_EQ(204, inner->GetEndPosition());
    EXPECT_EQ("0 Tuplet  0 e C5  102 Tuplet  102 x C5  136 x r  170 x r  204 q r  409 e r  512 h r",
              Text());
    Edit().InsertNoteRest(MakeNote(170, 64));
    EXPECT_EQ(68, inner->GetDuration()) << "its bracket ends at the last note, too";
    Edit().RemoveTuplet(*inner);
    EXPECT_EQ("0 Tuplet  0 e C5  102 e r  204 q r  409 e r  512 h r", Text());
}

TEST_F(BarEditorTest, ATupletInsideAnotherBeginsABeam) {
    Edit().InsertNoteRest(MakeNote(0, 128));
    Edit().CreateTuplet(0, 1, 5, 4);
    Edit().InsertNoteRest(MakeNote(102, 64));
    Edit().CreateTuplet(102, 1, 3, 2);
    for (const int position : {136, 170})
        Edit().InsertNoteRest(MakeNote(position, 64));
    for (const int position : {204, 307, 409})
        Edit().InsertNoteRest(MakeNote(position, 128));
    std::string beams;
    for (const Item* item : bar.Items())
        if (item->TypeId() == TypeCode::NoteRest && item->Position() < 512)
            beams += std::to_string(static_cast<int>(static_cast<const NoteRest*>(item)->Beam()));
    // By position, 1 begins a beam at 0 and again at 102, where the inner triplet starts, and 2
    // continues it. The note at 204, behind the triplet, begins no new one.
    EXPECT_EQ(beams, "1122222");
}

struct RestCase {
    int top, bottom;
    const char* emptyBar;
    int from, to; // filled in another bar of that time signature
    const char* filled;
};

class RestTest : public testing::TestWithParam<RestCase> {};

TEST_P(RestTest, RestsFollowTheBeats) {
    const RestCase& c = GetParam();
    const BeamGroups meter(c.top, c.bottom);
    Music music;
    Stave stave(music);
    BarSpacing spacing(1, meter.BarLength());
    Bar empty(stave, spacing);
    BarEditor(empty, meter, EditContext()).FillEmptyBar();
    EXPECT_EQ(c.emptyBar, BarText(empty));
    Bar bar(stave, spacing);
    BarEditor(bar, meter, EditContext()).FillRests(1, TupletList(), c.from, c.to);
    EXPECT_EQ(c.filled, BarText(bar));
}

// The two ways of filling can differ. An empty 7/8 bar is divided 2 + 2 + 3, while FillRests goes
// by 3 + 2 + 2 and joins the last two groups into 512. In 6/8 the stretch from 128 gets two quaver
// rests, which complete the dotted beat without a crotchet rest.
INSTANTIATE_TEST_SUITE_P(
    TimeSignatures, RestTest,
    testing::Values(RestCase{4, 4, "0 h r  512 h r", 0, 768, "0 h r  512 q r"},
                    RestCase{4, 4, "0 h r  512 h r", 256, 1024, "256 q r  512 h r"},
                    RestCase{3, 4, "0 q r  256 q r  512 q r", 0, 768, "0 h r  512 q r"},
                    RestCase{6, 8, "0 q. r  384 q. r", 128, 768, "128 e r  256 e r  384 q. r"},
                    RestCase{7, 8, "0 q r  256 q r  512 q. r", 0, 896, "0 q. r  384 h r"}));

// A note of a code lasts 1 << code, so 7 is a quaver of 128 and 5 a note of 32.
struct BeamCase {
    int top, bottom, code;
    std::vector<int> settings; // of notes of that code from the start of the bar on
};

TEST(BeamGroupsTest, DefaultGroups) {
    // 1 begins a beam, 2 continues one and 0 is a note alone. Quavers in 4/4 begin anew at 4 * 128
    // = 512, but notes of 32 at 8 * 32 = 256, with a 3 at 128, half way through the beat.
    const BeamCase cases[] = {
        {4, 4, 7, {1, 2, 2, 2, 1, 2, 2, 2}},
        {3, 4, 7, {1, 2, 1, 2, 1, 2}},
        {2, 4, 7, {1, 2, 1, 2, 1, 2}}, // a bar that is longer than the time says
        {6, 8, 7, {1, 2, 2, 1, 2, 2}},
        {7, 8, 7, {1, 2, 2, 1, 2, 1, 2}},
        {1, 8, 7, {0}},
        {4, 4, 5, {1, 2, 2, 2, 3, 2, 2, 2, 1}},
        {4, 64, 4, {1, 2, 2, 2}},
    };
    for (const BeamCase& c : cases) {
        const BeamGroups groups(c.top, c.bottom);
        std::vector<int> settings;
        for (size_t i = 0; i < c.settings.size(); ++i)
            settings.push_back(
                static_cast<int>(groups.EventFor(c.code, static_cast<int>(i) << c.code)));
        EXPECT_EQ(c.settings, settings) << c.top << "/" << c.bottom;
    }
}

TEST(BeamGroupsTest, SumsSayWhatIsBeamedTogether) {
    // Over 4 the groups are counted in quavers, so 2+3 gives 4 and 6; over 8 and 16 they keep the
    // unit of the signature. A plain 8 is divided into pairs, and 3+2 over 64 becomes one group of
    // 5.
    const struct {
        const WChar* numerator;
        int bottom;
        BeamGroups::Groups groups;
    } cases[] = {{u"3+3+2", 8, {3, 3, 2}}, {u"2+2+3", 8, {2, 2, 3}}, {u"2+3", 4, {4, 6}},
                 {u"3+2", 16, {3, 2}},     {u"8", 8, {2, 2, 2, 2}},  {u"3+2", 64, {5}}};
    for (const auto& c : cases) {
        const BeamGroups groups = BeamGroups::OfNumerator(c.numerator, c.bottom);
        EXPECT_EQ(groups.GetGroups(), c.groups) << c.bottom;
        EXPECT_EQ(groups, BeamGroups(groups.Top(), c.bottom, c.groups));
    }
}

TEST(BeamGroupsTest, BeatMaskAndGroupsTellTheSame) {
    // Over 8 a bit stands for a group, the lowest for the first, and is set where the group has
    // three quavers: 6/8 gives 3 for two such groups, 12/8 gives 15 for four, and 7/8, grouped 3 +
    // 2 + 2, gives 1.
    const struct {
        int top, bottom;
        uint16_t mask;
    } cases[] = {{6, 8, 3}, {7, 8, 1}, {12, 8, 15}, {5, 4, 1}, {4, 4, 0}, {5, 8, 1}};
    for (const auto& c : cases) {
        const BeamGroups groups(c.top, c.bottom);
        EXPECT_EQ(c.mask, groups.GetBeatGroupsMask()) << c.top << "/" << c.bottom;
        BeamGroups again(c.top, c.bottom, {});
        again.SetFromBeatGroupsMask(c.mask);
        if (c.bottom > 4) {
            EXPECT_EQ(groups.GetGroups(), again.GetGroups());
        }
    }
}

TEST(TupletListTest, PositionsInATripletOfQuavers) {
    TupletList triplet;
    triplet.Add({.position = 0, .end = 256, .left = 3, .right = 2, .unit = 128});
    // 128 * 2 / 3 is 85.3 and is cut to 85. The way back has to round, since 85 * 3 / 2 is 127.5
    // and 128 is expected.
    const struct { int notated, position; } cases[] = {{0, 0}, {128, 85}, {256, 170}, {384, 256}};
    for (const auto& c : cases) {
        EXPECT_EQ(c.position, triplet.ToBarPosition(c.notated));
        EXPECT_EQ(c.notated, triplet.ToNotatedOffset(c.position));
    }
    // A triplet of semiquavers on the second quaver of a quintuplet of quavers.
    TupletList nested;
    // The outer tuplet is added before the one inside it. Offsets count from the start of the
    // inner triplet: its three semiquavers are 192 as written, 192 * 2/3 * 4/5 is about 102, and
    // 102 + 102 gives the end at 204.
    nested.Add({.position = 0, .end = 512, .left = 5, .right = 4, .unit = 128});
    nested.Add({.position = 102, .end = 204, .left = 3, .right = 2, .unit = 64});
    for (int notated : {0, 64, 128, 192})
        EXPECT_EQ(notated, nested.ToNotatedOffset(nested.ToBarPosition(notated)));
    EXPECT_EQ(204, nested.ToBarPosition(192));
}

} // namespace
