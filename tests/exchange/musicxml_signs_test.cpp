// What MusicXML files have around the notes: lines, repeats, words and lyrics.
#include "document/page_layouts.h"
#include "exchange/musicxml_import.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "playback/order/performance_order.h"
#include "score/bars/bar_rest.h"
#include "score/edits/moved_signs.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/hairpin.h"
#include "score/lines/line_kinds.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/slur.h"
#include "score/lyrics/lyric_item.h"
#include "score/music_summary.h"
#include "score/notes/note_rest.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/signatures/special_barline.h"
#include "score/staves/system_stave.h"
#include "score/symbols/symbol_item.h"
#include "score/text/text_item.h"
#include "support/drawing.h"

namespace {

// A minim in a voice of its own on that staff.
std::string NoteOfHand(const std::string& pitch, int staff, const std::string& notations) {
    // The staff number serves as the voice number too, so the hands stay apart as voices 1 and 2.
    // Two of these minims fill 48 units of file time, which is why the tests go back by a duration
    // of 48 before the other hand begins.
    return InVoice(staff, WriteNote(pitch, "half", 24,
                                    "<staff>" + std::to_string(staff) + "</staff><notations>" +
                                        notations + "</notations>"));
}

// Drummers would be silent else.
TEST_F(MusicXMLImport, SignsForRepeatedBarsAreNoRests) {
    // The number of bars is the content of the element, so the sign with type 'stop' passes an
    // empty string.
    const auto repeat = [](const std::string& type, const std::string& bars) {
        return "<attributes><measure-style><measure-repeat type='" + type + "'>" + bars +
               "</measure-repeat></measure-style></attributes>";
    };
    const std::string rest = "<note><rest measure='yes'/><duration>48</duration></note>";
    const std::string note = WriteNote("C5", "whole", 48);
    MusicXMLText text;
    // Bars 1 and 4 have notes and so give no BarRest. Bars 2 and 3 lie under a sign that repeats
    // one bar, though bar 3 has nothing but a rest in the file, since the sign holds until its
    // stop.
    text.Part("Flute").Measure(note).Measure(repeat("start", "1") + rest).Measure(rest);
    // The stop stands in bar 5 ahead of the rest, so that bar is already a plain rest and counts
    // 0.
    text.Measure(note).Measure(repeat("stop", "") + rest);
    // This sign has no stop: it must last to the end of the part and cover bars 6 and 7 with the
    // value 2.
    text.Measure(repeat("start", "2") + rest).Measure(rest);
    const std::unique_ptr<Score> score = Import(text.Get());
    std::vector<int> repeated;
    for (const BarRest* const sign :
         Find<BarRest>(score->GetMusic().GetStaveAt(0), TypeCode::BarRest))
        repeated.push_back(sign->GetRepeatedBars());
    EXPECT_EQ(repeated, (std::vector{1, 1, 0, 2, 2}));
}

// Files write the left hand last: its slur ends in the right hand before it begins.
TEST_F(MusicXMLImport, SlursGoFromHandToHandAndFromAnyNoteOfAChord) {
    const std::string start = "<slur type='start' number='1'/>";
    const std::string stop = "<slur type='stop' number='1'/>";
    // The second slur begins on the upper note of a chord, not on the note that opens the chord.
    // An import that looks for slurs on the first note alone would lose it.
    const std::string inChord = InChord(NoteOfHand("E3", 2, "<slur type='start' number='2'/>"));
    MusicXMLText text;
    // The stop of slur 1 is read with E5, before the backup, and its start comes later in the text
    // with the first C3. In time the start is at 0 and the stop at 512, so the two have to be
    // matched by position and not by the order of reading.
    text.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" +
                               NoteOfHand("C5", 1, "") + NoteOfHand("E5", 1, stop) +
                               "<backup><duration>48</duration></backup>" +
                               NoteOfHand("C3", 2, start) + NoteOfHand("C3", 2, "") + inChord);
    // Slur 2 stays in the left hand and ends on the second minim of this bar, on a note outside
    // any chord.
    text.Measure(NoteOfHand("C5", 1, "") + NoteOfHand("C5", 1, "") +
                 "<backup><duration>48</duration></backup>" + NoteOfHand("C3", 2, "") +
                 NoteOfHand("C3", 2, "<slur type='stop' number='2'/>"));
    const std::unique_ptr<Score> score = Import(text.Get());
    // Both slurs belong to the stave where they start. Staves count from 0 here, so stave 1 is
    // staff 2 of the file, and the right hand has none although one slur ends there.
    EXPECT_TRUE(Find<Slur>(score->GetMusic().GetStaveAt(0), TypeCode::Slur).empty());
    const auto slurs = Find<Slur>(score->GetMusic().GetStaveAt(1), TypeCode::Slur);
    ASSERT_EQ(slurs.size(), 2U);
    EXPECT_EQ(slurs[0]->Position(), 0);
    EXPECT_EQ(slurs[0]->GetDuration(), 512);
    constexpr int betweenStaves = 128;
    EXPECT_GT(slurs[0]->GetRhDy({}), betweenStaves); // up to the right hand
    // The slur within one hand has its end at the usual height, so no shift may be left over from
    // the one that crosses.
    EXPECT_EQ(slurs[1]->GetRhDy({}), 0);
    EXPECT_EQ(slurs[1]->Position(), 512);
    // 512 units remain of bar 1 from the start of the slur, and 512 more lead to the second minim
    // of bar 2.
    EXPECT_EQ(slurs[1]->GetDuration(), 1024);
}

// Programs end a slur that leads into two endings in each of them.
TEST_F(MusicXMLImport, SlursEndOnceUnlessTheyGoOn) {
    // Gives the length of the first slur in three bars whose middle one varies. The start in bar 1
    // and the stop in bar 3 are the same in both calls, so a difference can come from the sign in
    // bar 2 alone.
    const auto getLength = [&](const std::string& firstEnd) {
        const auto makeBar = [](const std::string& type) {
            return WriteNote("C5", "whole", 48,
                             "<notations><slur type='" + type + "'/></notations>");
        };
        MusicXMLText text;
        text.Part("Flute").Measure(makeBar("start")).Measure(makeBar(firstEnd));
        text.Measure(makeBar("stop"));
        const std::unique_ptr<Score> score = Import(text.Get());
        return Find<Slur>(score->GetMusic().GetStaveAt(0), TypeCode::Slur).at(0)->GetDuration();
    };
    // The slur ends on bar 2, one bar of 1024 after its start. The stop in bar 3 then finds no
    // open slur and must not stretch the one that is closed.
    EXPECT_EQ(getLength("stop"), 1024);
    // With 'continue' the slur stays open through bar 2, so the stop in bar 3 counts: two bars of
    // 1024.
    EXPECT_EQ(getLength("continue"), 2048);
}

// It passes them on its way.
TEST_F(MusicXMLImport, ASlurToTheOtherHandLeavesHairpinsWhereTheyAre) {
    // Gives the top of the hairpin as it is painted. The height on the page is what matters here,
    // because a hairpin can be pushed away while drawing without any change to the item itself.
    const auto getHeight = [&](const std::string& start, const std::string& stop) {
        const auto wedge = [](const std::string& type) {
            return "<direction><direction-type><wedge type='" + type +
                   "'/></direction-type></direction>";
        };
        MusicXMLText text;
        // The slur starts on the first C5 of the right hand and ends on the second C4 of the left,
        // so it runs down through the space where the hairpin stands. With empty strings the notes
        // are the same and just the slur is gone.
        text.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" +
                                   wedge("crescendo") + NoteOfHand("C5", 1, start) +
                                   NoteOfHand("C5", 1, "") + wedge("stop") +
                                   "<backup><duration>48</duration></backup>" +
                                   NoteOfHand("C4", 2, "") + NoteOfHand("C4", 2, stop));
        const std::unique_ptr<Score> score = Import(text.Get());
        // The list is empty until the page has been painted, so Draw has to run before a region is
        // looked up.
        DrawnRegionList regions;
        MusicPainter painter{PartSelection(), ScreenPainting};
        constexpr int wholePage = 16; // units to a pixel
        const Drawing drawing(painter, score->GetMusic(), regions, wholePage);
        PagePainter(*score->GetPages().GetPage(PartSelection(), 0), painter).Draw();
        const auto hairpins =
            Find<CrescendoLine>(score->GetMusic().GetStaveAt(0), TypeCode::CrescendoLine);
        return regions.FindRegionOf(hairpins.at(0))->top;
    };
    // The same music without a slur gives the height to compare with, so the test needs no fixed
    // number that a change of layout would spoil.
    EXPECT_EQ(getHeight("<slur type='start'/>", "<slur type='stop'/>"), getHeight("", ""));
}

// Both hands can have one at once without numbers, and name any voice at the end, or none.
TEST_F(MusicXMLImport, HairpinsEndOnTheirOwnStaff) {
    // The voice is 1 unless a call says otherwise, also for staff 2. Wedges of both hands thus
    // name the same voice, and the staff is what tells them apart.
    const auto wedge = [](const std::string& type, int staff, int voice = 1) {
        return "<direction><direction-type><wedge type='" + type + "'/></direction-type><voice>" +
               std::to_string(voice) + "</voice><staff>" + std::to_string(staff) +
               "</staff></direction>";
    };
    const std::string back = "<backup><duration>48</duration></backup>";
    MusicXMLText text;
    // Both wedges are open when the first stop comes, which belongs to staff 2 at 512. The stop
    // for staff 1 stands at the end of the bar after the notes of the left hand, and names voice
    // 5, in which there are no notes.
    text.Part("Piano").Measure(
        "<attributes><staves>2</staves></attributes>" + wedge("crescendo", 1) +
        NoteOfHand("C5", 1, "") + NoteOfHand("E5", 1, "") + back + wedge("diminuendo", 2) +
        NoteOfHand("C3", 2, "") + wedge("stop", 2) + NoteOfHand("C3", 2, "") + wedge("stop", 1, 5));
    // This crescendo gets no stop at all.
    text.Measure(wedge("crescendo", 1) + NoteOfHand("C5", 1, "") + NoteOfHand("C5", 1, "") + back +
                 NoteOfHand("C3", 2, "") + NoteOfHand("C3", 2, ""));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    const auto louder = Find<Line>(music.GetStaveAt(0), TypeCode::CrescendoLine);
    ASSERT_EQ(louder.size(), 2U);
    // From the start of the bar to its end. Had the stop of the other staff closed it, the length
    // would be 512.
    EXPECT_EQ(louder[0]->GetDuration(), 1024);
    EXPECT_EQ(louder[1]->GetDuration(), 512); // as long as its first note
    const auto softer = Find<Line>(music.GetStaveAt(1), TypeCode::DiminuendoLine);
    ASSERT_EQ(softer.size(), 1U);
    EXPECT_EQ(softer[0]->GetDuration(), 512);
}

// Files give the notes as they sound. The end can stand in another voice.
TEST_F(MusicXMLImport, NotesUnderOctaveLinesAreWrittenWhereTheyAreRead) {
    // The voice is given apart from the type, so that the start can stand in voice 1 and the stop
    // in voice 2.
    const auto shift = [](const std::string& type, int voice) {
        return "<direction><direction-type><octave-shift type=\"" + type +
               "\" size=\"8\"/></direction-type><voice>" + std::to_string(voice) +
               "</voice></direction>";
    };
    MusicXMLText text;
    // The line covers the second minim of bar 1 and the first of bar 2. C6 before it and C6 behind
    // it show that the shift starts and stops at the right note.
    text.Part("Flute")
        .Measure(WriteNote("C6", "half", 24) + shift("down", 1) + WriteNote("C7", "half", 24))
        .Measure(WriteNote("D7", "half", 24) + shift("stop", 2) + WriteNote("C6", "half", 24));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    // Positions count from the start of each bar. C7 and D7 come out an octave lower as C6 and D6,
    // while the two notes outside the line keep their pitch.
    EXPECT_EQ(NotesOf(music, 0), "0:C6 512:C6 | 0:D6 512:C6");
    const auto lines = Find<OctavaLine>(music.GetStaveAt(0), TypeCode::OctavaLine);
    ASSERT_EQ(lines.size(), 1U);
    // The type 'down' tells how the written notes move against the sounding ones, so the line that
    // is drawn is the one for an octave up.
    EXPECT_EQ(lines[0]->GetLineStyle()->GetId(), StyleIds::LineStaffOctavaPlus8);
    // From 512 in bar 1 to 512 in bar 2. If the stop in voice 2 were overlooked, the line would
    // not end here.
    EXPECT_EQ(lines[0]->GetDuration(), 1024);
}

// Hands that visit the other staff are read by what stands there.
TEST_F(MusicXMLImport, OctaveLinesHoldForTheStaffThatShowsTheNotes) {
    const auto shift = [](const std::string& type) {
        return "<direction><direction-type><octave-shift type=\"" + type +
               "\" size=\"8\"/></direction-type><staff>1</staff></direction>";
    };
    // Voice and staff are chosen apart, since a note of voice 1 can be shown on staff 2 and one of
    // voice 5 on staff 1.
    const auto note = [](const char* pitch, int voice, int staff) {
        return InVoice(
            voice, WriteNote(pitch, "quarter", 12, "<staff>" + std::to_string(staff) + "</staff>"));
    };
    MusicXMLText text;
    // The line is open on staff 1 for the whole bar. Voice 1 goes down to staff 2 for A4 and F4,
    // and voice 5 goes up to staff 1 for C4. Voice 5 is read after the stop has gone by in the
    // text, so the line must apply by time and not by reading order.
    text.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" + shift("down") +
                               note("C6", 1, 1) + note("A4", 1, 2) + note("F4", 1, 2) +
                               note("F6", 1, 1) + shift("stop") +
                               "<backup><duration>48</duration></backup>" + note("C3", 5, 2) +
                               note("C4", 5, 1) + note("C3", 5, 2) + note("C3", 5, 2));
    const std::unique_ptr<Score> score = Import(text.Get());
    // C6 and F6 are shown on staff 1 and are written an octave lower. A4 and F4 stand on staff 2
    // and keep their pitch, though they are still listed with the stave of their voice.
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:C5 256:A4 512:F4 768:F5");
    // The second C3 is the C4 of the file: it is shown on staff 1 at 256, under the octave line,
    // and so it is lowered. The others stay on staff 2 and are not.
    EXPECT_EQ(NotesOf(score->GetMusic(), 1), "0:C3 256:C3 512:C3 768:C3");
}

// A bracket has a line for each time that the pedal is down.
TEST_F(MusicXMLImport, PedalLinesLookAsTheyDidAndEndInAnyVoice) {
    // Takes the attributes as text because the choice of line style depends on 'line' and 'sign'
    // as well as on the type.
    const auto pedal = [](const std::string& attributes, int voice = 1) {
        return "<direction><direction-type><pedal " + attributes + "/></direction-type><voice>" +
               std::to_string(voice) + "</voice></direction>";
    };
    const std::string half = WriteNote("C3", "half", 24);
    MusicXMLText text;
    // The first pedal is closed by a stop in voice 2. The second starts at 512 as a bracket and
    // each 'change' ends one line and begins the next at the same place. The sostenuto pedal near
    // the end must not add a fifth line.
    text.Part("Piano")
        .Measure(pedal("type='start' line='no'") + half + pedal("type='stop'", 2) +
                 pedal("type='start' line='yes' sign='yes'") + half)
        .Measure(pedal("type='change' line='yes'") + half + pedal("type='change' line='yes'") +
                 half + half + pedal("type='stop' line='yes'") + pedal("type='sostenuto'") + half +
                 pedal("type='stop'"));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto lines = Find<PedalLine>(score->GetMusic().GetStaveAt(0), TypeCode::PedalLine);
    // The pairs hold references to the style ids, not copies, so the ids named here must outlive
    // the array. The last line has 1024 because two minims pass between the second change and the
    // stop.
    const std::pair<const StyleId&, int> expected[] = {{StyleIds::LineStaffPedalNoline, 512},
                                                       {StyleIds::LineStaffPedalLift, 512},
                                                       {StyleIds::LineStaffPedalLiftAgain, 512},
                                                       {StyleIds::LineStaffPedalLiftFinally, 1024}};
    // The loop below reads the expected values by the index of the lines found, so a different
    // number has to end the test first.
    ASSERT_EQ(lines.size(), std::size(expected));
    for (size_t i = 0; i < lines.size(); ++i) {
        EXPECT_EQ(lines[i]->GetLineStyle()->GetId(), expected[i].first) << i;
        EXPECT_EQ(lines[i]->GetDuration(), expected[i].second) << i;
    }
}

// A start with no stop before the next start ends where that next one begins, so lines for the
// same pedal do not overlap.
TEST_F(MusicXMLImport, PedalsWithoutAStarLastToTheNextOne) {
    const std::string pedal = "<direction><direction-type><pedal type='start' line='no'/>"
                              "</direction-type></direction>";
    const std::string half = WriteNote("C3", "half", 24);
    MusicXMLText text;
    // The starts are at 0 in bar 1 and at 0 and 512 in bar 2. That gives 1024 to the first line
    // and 512 to the second.
    text.Part("Piano").Measure(pedal + half + half).Measure(pedal + half + pedal + half + half);
    const std::unique_ptr<Score> score = Import(text.Get());
    std::vector<int> lengths;
    for (const auto* const line :
         Find<PedalLine>(score->GetMusic().GetStaveAt(0), TypeCode::PedalLine))
        lengths.push_back(line->GetDuration());
    // The last pedal has no start behind it to end it. It gets 512, although two minims follow it
    // in the file.
    EXPECT_EQ(lengths, (std::vector<int>{1024, 512, 512}));
}

// Words and dashes in one direction make a single line item that carries the words. Here "rit."
// gives the ritard line, which goes to the system stave.
TEST_F(MusicXMLImport, DashesMakeALineWithTheirWords) {
    // The words come as a complete direction-type element, so an empty string leaves just the
    // dashes, as the stop needs.
    const auto dashes = [](const std::string& words, const std::string& type) {
        return "<direction placement='above'>" + words + "<direction-type><dashes type='" + type +
               "'/></direction-type></direction>";
    };
    const std::string words = "<direction-type><words>rit.</words></direction-type>";
    MusicXMLText text;
    text.Part("Violin").Measure(dashes(words, "start") + WriteNote("C5", "whole", 48));
    text.Measure(WriteNote("C5", "half", 24) + dashes("", "stop") + WriteNote("C5", "half", 24));
    const std::unique_ptr<Score> score = Import(text.Get());
    const SystemStave& system = score->GetMusic().GetSystemStave();
    const auto lines = Find<Line>(system, TypeCode::RitardLine);
    ASSERT_EQ(lines.size(), 1U);
    // The whole first bar and the first minim of the second, where the stop stands.
    EXPECT_EQ(lines[0]->GetDuration(), 1024 + 512);
    // The words are shown by the line, so a text of their own would print them twice.
    EXPECT_TRUE(Find<Item>(system, TypeCode::SystemTextItem).empty());
}

// One sign for both hands where the file gives both the same number.
TEST_F(MusicXMLImport, ArpeggiosReachAlongTheirChords) {
    // The number joins signs of both hands that stand at the same time. Without one, each hand
    // keeps its own sign.
    const std::string both = "<arpeggiate number='1'/>";
    const std::string one = "<arpeggiate/>";
    MusicXMLText text;
    // At 0 both hands have number 1, at 512 both have a sign with no number. The first pair should
    // become one line on the upper stave and the second should stay two lines.
    text.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" +
                               NoteOfHand("C5", 1, both) + NoteOfHand("E5", 1, one) +
                               "<backup><duration>48</duration></backup>" +
                               NoteOfHand("C4", 2, both) + NoteOfHand("E4", 2, one));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto upper = Find<ArpeggioLine>(score->GetMusic().GetStaveAt(0), TypeCode::ArpeggioLine);
    const auto lower = Find<ArpeggioLine>(score->GetMusic().GetStaveAt(1), TypeCode::ArpeggioLine);
    ASSERT_EQ(upper.size(), 2U);
    ASSERT_EQ(lower.size(), 1U);
    constexpr int stavesApart = 200;
    // Height of the far end less height of the near end, so a line that goes up over its chord has
    // a positive length.
    const auto lengthOf = [](const Line& line) {
        return line.GetRhDy(PartSelection()) - line.GetDy(PartSelection());
    };
    // More than the distance taken for the staves means that the line of the upper hand reaches
    // down to the lower chord as well.
    EXPECT_GT(lengthOf(*upper[0]), stavesApart);
    EXPECT_LT(lengthOf(*upper[1]), stavesApart);
    // The lower stave has just the sign from 512; the one from 0 is part of the long line above.
    EXPECT_EQ(lower[0]->Position(), 512);

    // Grace notes stand at the same place.
    MusicXMLText led;
    // The grace note C5 has the same position as the chord of C4 and C6, and its pitch lies
    // between them. Neither may draw the line to the grace note or cut it short.
    led.Part("Piano").Measure(
        "<note><grace/><pitch><step>C</step><octave>5</octave></pitch><type>eighth</type></note>" +
        WriteNote("C4", "whole", 48, "<notations>" + one + "</notations>") +
        InChord(WriteNote("C6", "whole", 48, "<notations>" + one + "</notations>")));
    const std::unique_ptr<Score> graced = Import(led.Get());
    const auto wide = Find<ArpeggioLine>(graced->GetMusic().GetStaveAt(0), TypeCode::ArpeggioLine);
    ASSERT_EQ(wide.size(), 1U);
    // C4 to C6 is 14 steps, and with 16 units to a step that makes 224.
    constexpr int twoOctaves = 224;
    EXPECT_GE(lengthOf(*wide[0]), twoOctaves);
    constexpr int graceHead = 20;
    // The first NoteRest found is the grace note, since it comes ahead of the chord. The reference
    // points into the score, which has to stay alive as long as it is used.
    const Item& grace = *Find<NoteRest>(graced->GetMusic().GetStaveAt(0), TypeCode::NoteRest)[0];
    // The line stands between grace note and chord, with more than the width taken for a grace
    // note's head to its left.
    EXPECT_LT(grace.GetDx(PartSelection()), wide[0]->GetDx(PartSelection()) - graceHead);

    // One chord over both staves, the lower notes first.
    MusicXMLText spread;
    // The chord opens on staff 2 and its last note is on staff 1. The signs have no number, yet as
    // notes of one chord they must give one line.
    spread.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" +
                                 NoteOfHand("C3", 2, one) + InChord(NoteOfHand("G3", 2, one)) +
                                 InChord(NoteOfHand("E5", 1, one)));
    const std::unique_ptr<Score> other = Import(spread.Get());
    // The line belongs to the upper stave even though the first note read is one of the lower.
    const auto whole = Find<ArpeggioLine>(other->GetMusic().GetStaveAt(0), TypeCode::ArpeggioLine);
    ASSERT_EQ(whole.size(), 1U);
    EXPECT_GT(lengthOf(*whole[0]), stavesApart);
    EXPECT_TRUE(
        Find<ArpeggioLine>(other->GetMusic().GetStaveAt(1), TypeCode::ArpeggioLine).empty());
}

// The fingers of a chord become one text with a line for each note, the highest note on top,
// whatever the order in the file.
TEST_F(MusicXMLImport, FingersStandAsTheNotesOfTheirChord) {
    const auto note = [](const char* pitch, const std::string& fingers) {
        return WriteNote(pitch, "whole", 48,
                         "<notations><technical>" + fingers + "</technical></notations>");
    };
    MusicXMLText text;
    // The notes come as C5, G5 and E5, so neither the order of reading nor its reverse gives the
    // right order of the fingers.
    text.Part("Piano").Measure(
        note("C5", "<fingering>1</fingering>") +
        InChord(note("G5", "<fingering>4</fingering><fingering substitution='yes'>5</fingering>")) +
        InChord(note("E5", "<fingering>2</fingering><fingering alternate='yes'>3</fingering>")));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto texts = Find<Text>(score->GetMusic().GetStaveAt(0), TypeCode::Text);
    ASSERT_EQ(texts.size(), 1U);
    EXPECT_EQ(texts[0]->GetTextStyle()->GetId(), StyleIds::TextStaffSpaceFingering);
    EXPECT_EQ(texts[0]->GetStyledString().GetText(), u"4-5\\n\\2(3)\\n\\1");
}

// Repeats and endings go to the system stave, as barlines and as lines. The barline holds the
// passes after which it leads back and the line those on which its bars are played, so the two
// have to agree.
TEST_F(MusicXMLImport, ReadsRepeatsWithTheirEndings) {
    const std::string whole = WriteNote("C5", "whole", 48);
    MusicXMLText text;
    text.Part("Flute").Measure("<barline location='left'><repeat direction='forward'/></barline>" +
                               whole);
    // The ending for passes 1 and 3 takes a number list with a space behind the comma. The barline
    // with its stop has no location, which still means the right end of the bar.
    text.Measure("<barline location='left'><ending number='1, 3' type='start'/></barline>" + whole +
                 "<barline><ending number='1, 3' type='stop'/>"
                 "<repeat direction='backward' times='3'/></barline>");
    // This ending closes with 'discontinue' and a bar style of its own, without any repeat.
    text.Measure("<barline location='left'><ending number='2' type='start'/></barline>" + whole +
                 "<barline><bar-style>light-heavy</bar-style>"
                 "<ending number='2' type='discontinue'/></barline>");
    const std::unique_ptr<Score> score = Import(text.Get());
    const SystemStave& system = score->GetMusic().GetSystemStave();
    std::string barlines;
    for (const auto* const barline : Find<SpecialBarline>(system, TypeCode::SpecialBarline))
        barlines += std::to_string(barline->GetBar()->GetIndex()) + "." +
                    std::to_string(static_cast<int>(barline->GetBarlineType())) + " ";
    // Each entry is a bar and the number of its barline type: the forward repeat at bar 1, the
    // backward one at bar 2 and the light-heavy barline at bar 3.
    EXPECT_EQ(barlines, "1.0 2.1 3.4 ");
    // Three times through means going back twice, after passes 1 and 2, so the lowest two bits are
    // set and the third is not.
    constexpr int afterTwoPasses = 0b11;
    EXPECT_EQ(Find<SpecialBarline>(system, TypeCode::SpecialBarline)[1]->PlayTimes(),
              afterTwoPasses);
    const auto endings = Find<RepeatTimeLine>(system, TypeCode::RepeatTimeLine);
    ASSERT_EQ(endings.size(), 2U);
    // One unit less than the 1024 of the bar, so the line ends within its own bar and does not
    // touch the start of the next ending.
    EXPECT_EQ(endings[0]->GetDuration(), 1023);
    EXPECT_TRUE(endings[0]->PlaysOnPass(3));
    EXPECT_TRUE(endings[1]->PlaysOnPass(2));
    EXPECT_FALSE(endings[1]->PlaysOnPass(1));
}

// The caption of the line is made from the passes in the file, and the way the ending closes
// decides whether it counts as the last one.
TEST_F(MusicXMLImport, EndingsSayOnWhichPassesTheyArePlayed) {
    // A start goes to the left barline and the other types to the right. A 'stop' brings the
    // backward repeat with it, while 'discontinue' leaves it out, as the last ending leads on.
    const auto ending = [](const std::string& number, const std::string& type) {
        return "<barline location='" + std::string(type == "start" ? "left" : "right") +
               "'><ending number='" + number + "' type='" + type + "'/>" +
               (type == "stop" ? "<repeat direction='backward' times='4'/>" : "") + "</barline>";
    };
    const std::string whole = WriteNote("C5", "whole", 48);
    MusicXMLText text;
    text.Part("Flute").Measure(whole);
    text.Measure(ending("1,2,3", "start") + whole + ending("1,2,3", "stop"));
    text.Measure(ending("4", "start") + whole + ending("4", "discontinue"));
    // The number 10 has two digits and must not be read as passes 1 and 0.
    text.Measure(ending("10", "start") + whole + ending("10", "discontinue"));
    const std::unique_ptr<Score> score = Import(text.Get());
    std::string captions;
    for (const auto* const line :
         Find<RepeatTimeLine>(score->GetMusic().GetSystemStave(), TypeCode::RepeatTimeLine))
        captions +=
            Utf8Buffer(TextRef(line->GetLineStyle()->GetCaption().GetPlainText({}))).Chars() +
            std::string(line->IsLastTimeEnding() ? "] " : " ");
    // Three passes in a row are drawn together as "1.-3.", and the bracket marks an ending that
    // counts as a last one. Both endings closed by 'discontinue' have it.
    EXPECT_EQ(captions, "1.-3. 4.] 10.] ");
}

// Many files say it in words alone, others by a sign whose sound tells which of two codas it is.
TEST_F(MusicXMLImport, GoesOnWhereWordsAndSignsLead) {
    // The sound is optional, because the jumps have to be found from the words or signs alone in
    // several of the cases.
    const auto direction = [](const std::string& type, const std::string& sound = "") {
        return "<direction><direction-type>" + type + "</direction-type>" + sound + "</direction>";
    };
    const std::string coda = "<coda/>";
    // Each order lists the bars as played. "12312" goes back after bar 3 and stops at the end of
    // bar 2. "123124" leaves bar 2 on the second pass for the coda in bar 4. Words such as "fine
    // sound" only begin like a mark, so the bars run straight through. Where two coda signs come
    // without sounds, the first is where to leave and the second where to go on.
    const struct {
        std::string second, third, fourth; // what stands before these bars
        const char* order;
    } cases[] = {
        {direction("<words>Fine</words>"), direction("<words>D.C. al Fine</words>"), "", "12312"},
        {direction("<words>fine sound</words>"), "", "", "1234"},
        {direction(coda, "<sound tocoda='1'/>"),
         direction("<words>D.C. al Coda</words>", "<sound dacapo='yes'/>"), direction(coda),
         "123124"},
        {direction(coda), direction("<words>D.C. al Coda</words>"), direction(coda), "123124"},
        {direction("<words>To Coda</words>" + coda), direction("<words>D.C. al Coda</words>"),
         direction(coda), "123124"},
        {direction("<words>To Coda</words>"), direction("<words>Da Capo al Coda</words>"),
         direction("<words>Coda</words>", "<sound coda='1'/>"), "123124"},
    };
    const std::string whole = WriteNote("C5", "whole", 48);
    for (const auto& [second, third, fourth, expected] : cases) {
        // Directions stand at the start of their bar in the file, but jumps count at its end: bar
        // 3 is played before the return, and bar 2 before the music stops or leaps.
        MusicXMLText text;
        text.Part("Flute").Measure(whole).Measure(second + whole).Measure(third + whole);
        text.Measure(fourth + whole);
        const std::unique_ptr<Score> score = Import(text.Get());
        const PerformanceOrder order(score->GetMusic(), true);
        std::string bars;
        // Entries whose bar is below 1 are passed over, so the string holds the numbered bars
        // alone. One digit to a bar is enough for four bars.
        for (const PerformanceOrderEntry& entry : order.Entries())
            if (entry.bar > 0) bars += std::to_string(entry.bar);
        EXPECT_EQ(bars, expected) << second << third;
    }
}

// Jumps that a file puts into a single part move to the system stave, and a mark that several
// parts repeat is kept once.
TEST_F(MusicXMLImport, AllPlayersSeeWhereToGoOn) {
    const auto direction = [](const std::string& type, const std::string& sound) {
        return "<direction><direction-type>" + type + "</direction-type><sound " + sound +
               "/></direction>";
    };
    const std::string whole = WriteNote("C5", "whole", 48);
    const std::string fine = direction("<words>Fine</words>", "fine='yes'");
    MusicXMLText text;
    // The segno is in the flute part alone, and Fine in both parts at the same bar.
    text.Part("Flute").Measure(direction("<segno/>", "segno='1'") + whole).Measure(fine + whole);
    text.Measure(whole);
    text.Part("Tuba").Measure(whole).Measure(fine + whole);
    // The D.S. is in the tuba part alone, so taking the marks from the first part would miss it.
    text.Measure(direction("<words>D.S. al Fine</words>", "dalsegno='1'") + whole);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    const auto signs = Find<SystemSymbolItem>(music.GetSystemStave(), TypeCode::SystemSymbolItem);
    ASSERT_EQ(signs.size(), 1U);
    // It has to be a mark for repeats and not a mere symbol, or playback would have no place to
    // return to.
    EXPECT_TRUE(signs[0]->GetRepeatMarker());
    std::string words;
    for (const auto* const item : Find<Text>(music.GetSystemStave(), TypeCode::SystemTextItem)) {
        // Other texts on the system stave, such as tempo words, are none of this test's concern.
        if (item->GetTextStyle()->GetId() != StyleIds::TextSystemRepeat) continue;
        // The file has the words at the start of the bar, but their effect comes at its end, so
        // that is where they are placed.
        EXPECT_EQ(item->Position(), kBarEnd);
        words += std::to_string(item->GetBar()->GetIndex()) +
                 Utf8Buffer(TextRef(item->GetStyledString().GetPlainText({}))).Chars() + " ";
    }
    // Fine appears once although two parts have it, and the D.S. of the tuba stands beside it on
    // the same stave.
    EXPECT_EQ(words, "2Fine 3D.S. al Fine ");
    // The words have moved and not been copied, so no part shows them a second time.
    for (int i = 0; i < music.GetNumStaves(); ++i)
        EXPECT_TRUE(Find<Text>(music.GetStaveAt(i), TypeCode::Text).empty());
}

// Signs above the first system need room below the title, and the system goes down to make it.
TEST_F(MusicXMLImport, KeepsSignsOffTheTitle) {
    // Gives the height of the top stave on the first page. Title and note are the same in both
    // calls, so just the signs can move it.
    const auto getTop = [&](const std::string& signs) {
        MusicXMLText text;
        // A short title would leave free space beside it, and the signs could stand there without
        // moving anything.
        text.Header("<work><work-title>A title that is wide enough for all of the first "
                    "system of this piece</work-title></work>");
        text.Part("Flute").Measure(signs + WriteNote("C7", "whole", 48));
        const std::unique_ptr<Score> score = Import(text.Get());
        return score->GetPages().GetPage({}, 0)->GetSystem(0).GetStaves().front().y;
    };
    const int usual = getTop("");
    const int lower =
        getTop("<direction><direction-type><rehearsal>A</rehearsal></direction-type></direction>"
               "<direction><direction-type><segno/></direction-type></direction>"
               "<direction><direction-type><coda/></direction-type></direction>");
    // Heights grow upwards on the page, so a smaller one means that the system stands further
    // down.
    EXPECT_LT(lower, usual);
}

// The file has the notes and chords that the player reads; without any accidentals, it leaves it to
// the score to show them.
TEST_F(MusicXMLImport, ChordSymbolsGoWithTheWrittenNotes) {
    MusicXMLText text;
    // The part sounds two semitones lower than written. The chord is given as D for the player, so
    // it must come out as D and not be transposed to C, just as the F sharp stays as it is.
    text.Part("Trumpet in Bb")
        .Measure("<attributes><transpose><diatonic>-1</diatonic><chromatic>-2</chromatic>"
                 "</transpose></attributes><harmony><root><root-step>D</root-step></root>"
                 "<kind>dominant</kind></harmony>" +
                 WriteNote("F#5", "whole", 48));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Stave& stave = score->GetMusic().GetStaveAt(0);
    const auto chords = Find<Text>(stave, TypeCode::Text);
    ASSERT_EQ(chords.size(), 1U);
    EXPECT_EQ(chords[0]->GetStyledString().GetPlainText({}), u"D7");
    // The note has no accidental element in the file, so its style must be automatic and not one
    // that hides or forces the sign. Bars count from 1 here, so GetBarAt(1) is the first bar with
    // music.
    EXPECT_EQ(stave.GetBarAt(1)->FindNoteRestAt(0, 1)->Notes()[0].GetAccidentalStyle(),
              AccidentalStyle::Automatic);
}

// A slide becomes a straight line and a glissando a wavy one. Each runs from its note to the next,
// and its ends follow the pitches of both.
TEST_F(MusicXMLImport, GlissandiGoFromNoteToNote) {
    const auto note = [](const std::string& pitch, const std::string& notations) {
        return WriteNote(pitch, "half", 24, "<notations>" + notations + "</notations>");
    };
    MusicXMLText text;
    // Two notes end one line and begin another. On C5 a slide stops where a glissando with number
    // 2 starts, and on D4 it is the other way round, so the two kinds must not close each other.
    text.Part("Trombone")
        .Measure(note("C4", "") + note("D4", "<slide type='start'/>"))
        .Measure(note("C5", "<slide type='stop'/><glissando type='start' number='2'/>") +
                 note("D4", "<glissando type='stop' number='2'/><slide type='start'/>"))
        .Measure(note("D4", "<slide type='stop'/>") + note("D4", ""));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto lines = Find<Line>(score->GetMusic().GetStaveAt(0), TypeCode::GlissandoLine);
    ASSERT_EQ(lines.size(), 3U);
    EXPECT_EQ(lines[0]->Position(), 512);
    EXPECT_EQ(lines[0]->GetDuration(), 512);
    EXPECT_EQ(lines[0]->GetLineStyle()->GetId(), StyleIds::LineStaffGlissStraight);
    EXPECT_EQ(lines[1]->GetLineStyle()->GetId(), StyleIds::LineStaffGlissWavy);
    // D4 to C5 is six steps of 16 units, so the line rises by 96.
    constexpr int seventh = 6 * 16;
    EXPECT_EQ(lines[0]->GetRhDy({}) - lines[0]->GetDy({}), seventh);
    // Both its notes are D4, so a line true to the pitches would lie level. It gets a little slope
    // instead.
    EXPECT_GT(lines[2]->GetRhDy({}), lines[2]->GetDy({})) << "seen beside the stave's own lines";
}

// The mark belongs to a note in the file, but it is read after the note and so is placed to its
// right, at a fixed height.
TEST_F(MusicXMLImport, BreathsStandBehindTheirNotes) {
    MusicXMLText text;
    text.Part("Choir").Measure(WriteNote(
        "C5", "whole", 48, "<notations><articulations><breath-mark/></articulations></notations>"));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto signs = Find<SymbolItem>(score->GetMusic().GetStaveAt(0), TypeCode::SymbolItem);
    ASSERT_EQ(signs.size(), 1U);
    EXPECT_EQ(signs[0]->GetSymbolDef()->GetName(), u"Comma");
    // More than 32 units to the right, so the comma is clear of the place where the note itself
    // stands.
    EXPECT_GT(signs[0]->GetDx({}), 32);
    EXPECT_EQ(signs[0]->GetDy({}), 64);
}

// Known tempo words go to the system stave, whatever part has them, and words for one player stay
// with his stave.
TEST_F(MusicXMLImport, WordsThatChangeTheTempoAreForAllPlayers) {
    // The side is a parameter because "rit." counts as a tempo word below the staff as well as
    // above.
    const auto words = [](const std::string& text, const std::string& side = "above") {
        return "<direction placement='" + side + "'><direction-type><words>" + text +
               "</words></direction-type></direction>";
    };
    const std::string whole = WriteNote("C5", "whole", 48);
    MusicXMLText text;
    // "slow vibrato" begins with a word of tempo but speaks of the playing, so it has to stay with
    // the flute.
    text.Part("Flute").Measure(words("Allegro") + whole).Measure(words("slow vibrato") + whole);
    text.Part("Tuba").Measure(words("Allegro") + whole).Measure(words("poco rit.") + whole);
    text.Measure(words("rit.", "below") + whole).Measure(words("Cantabile") + whole);
    const std::unique_ptr<Score> score = Import(text.Get());
    // On the system stave texts of other styles are left out, while on a normal stave each text is
    // taken, so that a word in the wrong place shows up.
    const auto texts = [&](const StaveBase& stave, int type) {
        std::string found;
        for (const auto* const item : Find<Text>(stave, type))
            if (type == TypeCode::Text ||
                item->GetTextStyle()->GetId() == StyleIds::TextSystemTempo)
                found += std::to_string(item->GetBar()->GetIndex()) +
                         Utf8Buffer(TextRef(item->GetStyledString().GetPlainText({}))).Chars() +
                         " ";
        return found;
    };
    const Music& music = score->GetMusic();
    // Allegro is in both parts and stands once. Neither "poco rit." nor "rit." is in the first
    // part, and they are found all the same.
    EXPECT_EQ(texts(music.GetSystemStave(), TypeCode::SystemTextItem),
              "1Allegro 2poco rit. 3rit. ");
    EXPECT_EQ(texts(music.GetStaveAt(0), TypeCode::Text), "2slow vibrato ");
    EXPECT_EQ(texts(music.GetStaveAt(1), TypeCode::Text), "4Cantabile ");
}

// Whatever the file plays there. Numbers are those of the first staff.
TEST_F(MusicXMLImport, WordsAtATempoStayOnThePage) {
    // Without words the tempo becomes a metronome mark. With words it becomes a sound that the
    // page need not show, and where the tempo is empty too there is no sound.
    const auto direction = [](const std::string& words, const std::string& tempo, int staff = 1) {
        const std::string type = words.empty()
                                     ? "<metronome><beat-unit>quarter</beat-unit><per-minute>" +
                                           tempo + "</per-minute></metronome>"
                                     : "<words>" + words + "</words>";
        return "<direction placement='above'><direction-type>" + type + "</direction-type><staff>" +
               std::to_string(staff) + "</staff>" +
               (words.empty() || tempo.empty() ? "" : "<sound tempo='" + tempo + "'/>") +
               "</direction>";
    };
    const std::string whole = WriteNote("C5", "whole", 48);
    MusicXMLText text;
    text.Part("Piano")
        .Measure("<attributes><staves>2</staves></attributes>" + direction("Adagio", "60", 2) +
                 whole)
        .Measure(direction("", "66") + direction("dolce ~ lontano", "90", 2) + whole)
        .Measure(direction("rit.", "80") + whole);
    // In bar 2 the cello has a "rit." without any number. In bar 3 it has the same one as the
    // piano, which must appear once.
    text.Part("Cello").Measure(whole).Measure(direction("rit.", "") + whole);
    text.Measure(direction("rit.", "80") + direction("a tempo", "100") + whole);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    const auto read = [&](const StaveBase& stave, int type) {
        std::string words;
        for (const auto* const item : Find<Text>(stave, type))
            words += std::to_string(item->GetBar()->GetIndex()) +
                     Utf8Buffer(TextRef(item->GetStyledString().GetPlainText({}))).Chars() + "|";
        return words;
    };
    // The 80 is printed since the piano's first staff has it as well. The 100 of "a tempo" is the
    // cello's alone, so the words stand without it.
    EXPECT_EQ(read(music.GetSystemStave(), TypeCode::SystemTextItem),
              "1Adagio|2q = 66|2rit.|3rit. q = 80|3a tempo|");
    // The tilde is written as U+02DC, the character that looks the same but has no meaning as a
    // code.
    EXPECT_EQ(read(music.GetStaveAt(1), TypeCode::Text), "2dolce \u02DC lontano|");
    // Stave 2 is the cello, and all its words are for everyone, so nothing is left behind.
    EXPECT_EQ(read(music.GetStaveAt(2), TypeCode::Text), "");
}

// It has notes alone, which no metronome mark here can show.
TEST_F(MusicXMLImport, ASwingSignLeavesTheTempo) {
    // The same note stands on both sides of the equals sign below, and no beat per minute is given
    // in it.
    const std::string note = "<metronome-note><metronome-type>eighth</metronome-type>"
                             "</metronome-note>";
    MusicXMLText text;
    text.Part("Flute").Measure(
        "<direction placement='above'><direction-type><words>Medium Swing</words></direction-type>"
        "<direction-type><metronome parentheses='yes'>" +
        note + "<metronome-relation>equals</metronome-relation>" + note +
        "</metronome></direction-type><sound tempo='132'/></direction>" +
        WriteNote("C5", "whole", 48));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto words = Find<Text>(score->GetMusic().GetSystemStave(), TypeCode::SystemTextItem);
    ASSERT_EQ(words.size(), 1U);
    // The number comes from the sound of the direction, not from the sign. The words and the
    // number make one text, and the sign adds none of its own.
    EXPECT_EQ(words[0]->GetStyledString().GetPlainText({}), u"Medium Swing q = 132");
}

// A chord name is built from kind and degrees where that is possible, and the text in the file
// fills in what they leave open.
TEST_F(MusicXMLImport, ChordsWithoutANameKeepThatOfTheFile) {
    // The alteration counts in semitones, -1 for a flat and 1 for a sharp. A degree that is not
    // shown has print-object 'no', as when the file's own text names it already.
    const auto degree = [](int value, int alter, const std::string& type, bool isShown = true) {
        return std::string("<degree") + (isShown ? "" : " print-object='no'") + "><degree-value>" +
               std::to_string(value) + "</degree-value><degree-alter>" + std::to_string(alter) +
               "</degree-alter><degree-type>" + type + "</degree-type></degree>";
    };
    // Both forms of the fifth and of the ninth, so one step can occur twice and neither may
    // replace the other.
    const std::string altered =
        degree(5, -1, "alter") + degree(5, 1, "alter") + degree(9, -1, "add") + degree(9, 1, "add");
    // "7alt" is taken from the file since the kind 'other' says nothing. The hidden seventh under
    // "7sus4" is not written again, and the same chord told by degrees alone gets the same name.
    // "Maj7" comes out as "maj7", so a known kind is spelled as the score does it and not as the
    // file does.
    const struct {
        std::string kind; // with its degrees
        const char16_t* name;
    } cases[] = {
        {"<kind text='7alt'>other</kind>", u"C7alt"},
        {"<kind>dominant</kind>" + altered, u"C7(b5#5b9#9)"},
        {"<kind text='7'>dominant</kind>" + degree(5, -1, "alter"), u"C7(b5)"},
        {"<kind text='7sus4'>suspended-fourth</kind>" + degree(7, -1, "add", false) +
             degree(9, -1, "add"),
         u"C7sus4(b9)"},
        {"<kind>suspended-fourth</kind>" + degree(7, 0, "add") + degree(9, -1, "add"),
         u"C7sus4(b9)"},
        {"<kind text='13'>dominant-13th</kind>" + degree(9, 1, "alter"), u"C13(#9)"},
        {"<kind text='Maj7'>major-seventh</kind>", u"Cmaj7"},
        {"<kind>major</kind>", u"C"},
    };
    for (const auto& each : cases) {
        MusicXMLText text;
        text.Part("Flute").Measure("<harmony><root><root-step>C</root-step></root>" + each.kind +
                                   "</harmony>" + WriteNote("C5", "whole", 48));
        const std::unique_ptr<Score> score = Import(text.Get());
        const auto names = Find<Text>(score->GetMusic().GetStaveAt(0), TypeCode::Text);
        ASSERT_EQ(names.size(), 1U);
        EXPECT_EQ(names[0]->GetStyledString().GetPlainText({}), each.name) << each.kind;
    }
}

// "~" would hide what follows it, "^" would change it.
TEST_F(MusicXMLImport, AllWordsOfTheFileCanBeRead) {
    MusicXMLText text;
    // Both characters are codes in styled text, so they are replaced by U+02DC and U+02C6, which
    // look alike. That has to happen in titles, names and lyrics, as each of them goes its own way
    // through the import.
    text.Header("<work><work-title>Sakura ~ ^y</work-title></work>"
                "<identification><creator type='composer'>~ Trad. ~</creator></identification>");
    text.Part("Voice").Measure(WriteNote("C5", "whole", 48, "<lyric><text>che~il</text></lyric>"));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    const MusicSummary& summary = music.GetMusicSummary();
    EXPECT_EQ(summary.Get(MusicSummary::Title, {}), u"Sakura \u02DC \u02C6y");
    EXPECT_EQ(summary.Get(MusicSummary::Composer, {}), u"\u02DC Trad. \u02DC");
    EXPECT_EQ(Find<LyricItem>(music.GetStaveAt(0), TypeCode::LyricItem)[0]
                  ->GetStyledString()
                  .GetPlainText({}),
              u"che\u02DCil");
}

// Below low notes, as any dynamics that nobody moved.
TEST_F(MusicXMLImport, DynamicsOfSingersKeepClearOfTheirNotes) {
    // The signs are placed below in the file but have no exact position, so the layout is free to
    // move them away from the low A3.
    MusicXMLText text;
    for (const char* const singer : {"Soprano", "Alto"})
        text.Part(singer).Measure(
            "<direction placement='below'><direction-type><dynamics><p/></dynamics>"
            "</direction-type></direction><direction placement='below'><direction-type>"
            "<wedge type='crescendo'/></direction-type></direction>" +
            WriteNote("A3", "whole", 48));
    const std::unique_ptr<Score> score = Import(text.Get());
    int signs = 0;
    // Takes the second singer, whose stave has index 1. Notes and rests are passed over, which
    // leaves the signs.
    for (const Item* const item : score->GetMusic().GetStaveAt(1).GetBarAt(1)->Items()) {
        if (item->IsRhythmic()) continue;
        ++signs;
        // A sign that counts as moved by hand would stay where it is and could run into the notes.
        EXPECT_FALSE(StaysWhereMoved(*item, {})) << item->TypeId();
        EXPECT_LT(item->GetDy({}), 0);
    }
    // The dynamic and the hairpin. Without this count, a bar from which both were missing would
    // pass the loop.
    EXPECT_EQ(signs, 2);
}

// A guitar's fingers 4 and 2 over 1; the lower trill is no one else's.
TEST_F(MusicXMLImport, SignsOfTheLowerVoiceStandBelow) {
    // The placement is put straight behind the tag name, so it must bring its own leading space.
    const auto note = [](const char* pitch, int voice, int finger, const char* placement = "") {
        return InVoice(voice,
                       WriteNote(pitch, "whole", 48,
                                 "<notations><technical><fingering>" + std::to_string(finger) +
                                     "</fingering></technical><ornaments><trill-mark" + placement +
                                     "/></ornaments></notations>"));
    };
    const std::string back = "<backup><duration>48</duration></backup>";
    MusicXMLText text;
    // With two voices in the bar, the signs of voice 1 go above and those of voice 2 below.
    text.Part("Guitar").Measure(note("C5", 1, 4) + back + note("E4", 2, 1));
    // The placement applies to the trill alone: it goes above, while the finger of the same note
    // stays below.
    text.Measure(note("C5", 1, 4) + back + note("E4", 2, 1, " placement='above'"));
    // Voice 2 has no other voice over it here, so its signs stand above as usual. The side depends
    // on what else is in the bar and not on the number of the voice.
    text.Measure(note("E4", 2, 1)); // alone
    const std::unique_ptr<Score> score = Import(text.Get());
    // Builds one mark for each sign: t for a trill, f for a finger, and the side by its height.
    // The order within a bar is that of its items, trills first, so the string fixes it as well.
    std::string sides;
    for (int bar = 1; bar <= 3; ++bar)
        for (const Item* const item : score->GetMusic().GetStaveAt(0).GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::Text || item->TypeId() == TypeCode::SymbolItem)
                sides += std::string(item->TypeId() == TypeCode::Text ? "f" : "t") +
                         (item->GetDy({}) > 0 ? "+ " : "- ");
    // Four marks for bar 1, four for bar 2 where the lower trill has changed its side, and two for
    // bar 3.
    EXPECT_EQ(sides, "t+ t- f+ f- t+ t+ f+ f- t+ f+ ");
}

// Takes many kinds of words through one import, so that they also have to get along with each
// other: lyrics, titles, dynamics and chord symbols.
TEST_F(MusicXMLImport, BringsWordsTitlesAndChords) {
    const auto sung = [](const char* pitch, const std::string& lyric) {
        return WriteNote(pitch, "half", 24, "<lyric number='1'>" + lyric + "</lyric>");
    };
    MusicXMLText text;
    // The ampersand is escaped for XML and the backslash is a code in styled text. Both must reach
    // the title as plain characters.
    text.Header("<work><work-title>Tom &amp; Jerry \\ 2</work-title></work>"
                "<identification><creator type='composer'>A</creator>"
                "<creator type='composer'>B</creator></identification>");
    // The chord on C flat should be read as B. The second syllable has an extender and no end for
    // it, so the notes that follow decide how long it lasts.
    text.Part("Soprano").Measure(
        "<harmony><root><root-step>C</root-step><root-alter>-1</root-alter></root>"
        "<kind>minor-seventh</kind></harmony>"
        "<direction placement='below'><direction-type><dynamics><mf/></dynamics></direction-type>"
        "</direction>" +
        sung("C5", "<syllabic>begin</syllabic><text>Glo</text>") +
        sung("D5", "<syllabic>end</syllabic><text>ria</text><extend/>"));
    const auto chord = [](const std::string& kind) {
        return "<harmony><root><root-step>G</root-step></root><kind>" + kind + "</kind></harmony>";
    };
    // Closes the kind that chord() has opened, adds the degree and opens another kind, so that the
    // end tag of chord() fits again. The empty kinds left behind must not change the chord.
    const auto added = [](const char* degree) {
        return std::string("</kind><degree><degree-value>") + degree +
               "</degree-value><degree-alter>-1</degree-alter><degree-type>add</degree-type>"
               "</degree><kind>";
    };
    // The offset of 12 is a quarter note, so this chord belongs at 256 and not at the start of the
    // bar, where it is read.
    text.Measure("<harmony><root><root-step>G</root-step></root><kind>dominant-13th</kind>"
                 "<offset>12</offset></harmony>" +
                 WriteNote("E5", "half", 24) + WriteNote("r", "half", 24));
    // The chords stand between rests, so no note is there to hold on to. They take their place
    // from the time: 0, then 512, then 768 after one more quarter.
    text.Measure(chord("augmented-seventh") + WriteNote("r", "half", 24) + chord("power") +
                 WriteNote("r", "quarter", 12) + chord("none") + WriteNote("r", "quarter", 12));
    // It has no name with both.
    text.Measure(chord("dominant" + added("9") + added("13")) + WriteNote("r", "whole", 48));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    const auto syllables = Find<LyricItem>(music.GetStaveAt(0), TypeCode::LyricItem);
    ASSERT_EQ(syllables.size(), 2U);
    // "Glo" begins a word that goes on, so it needs a hyphen behind it.
    EXPECT_EQ(syllables[0]->GetSyllableType(), LyricItem::Syllable::WithinWord);
    EXPECT_TRUE(syllables[0]->IsCentred(PartSelection(), music.GetEngravingRules()));
    EXPECT_EQ(syllables[0]->GetDuration(), 512);
    EXPECT_EQ(syllables[0]->GetNumNotes(), 1);   // as if it were typed: centred below its note
    EXPECT_EQ(syllables[1]->GetDuration(), 512); // to the last note that is sung
    // "ria" is held from D5 to the E5 of the next bar, 512 further on. The rest after that ends
    // it.
    EXPECT_EQ(syllables[1]->GetNumNotes(), 2);
    std::string words;
    for (const auto* const item : Find<Text>(music.GetStaveAt(0), TypeCode::Text))
        words += Utf8Buffer(TextRef(item->GetStyledString().GetPlainText({}))).Chars() +
                 ("@" + std::to_string(item->Position()) + " ");
    // Positions start again at 0 in each bar. The dynamic is found among the chords because both
    // are texts of the stave.
    EXPECT_EQ(words, "Bm7@0 mf@0 G13@256 G7+@0 G5@512 N.C.@768 G7(b9b13)@0 ");
    const MusicSummary& summary = music.GetMusicSummary();
    EXPECT_EQ(summary.Get(MusicSummary::Title, {}), u"Tom & Jerry \\ 2");
    // Two creators of the same type are joined by a comma, and neither replaces the other.
    EXPECT_EQ(summary.Get(MusicSummary::Composer, {}), u"A, B");
}

// An extender with start, continue and stop ends at its stop, even where the notes go on.
TEST_F(MusicXMLImport, ExtendersEndWhereTheFileEndsThem) {
    const auto sung = [](const std::string& lyric) {
        return WriteNote("C5", "quarter", 12, lyric.empty() ? "" : "<lyric>" + lyric + "</lyric>");
    };
    MusicXMLText text;
    // The syllable is on the first quarter and the stop on the third. The fourth has no lyric at
    // all and is not to be drawn into the extender.
    text.Part("Alto").Measure(sung("<text>la</text><extend type='start'/>") +
                              sung("<extend type='continue'/>") + sung("<extend type='stop'/>") +
                              sung(""));
    const std::unique_ptr<Score> score = Import(text.Get());
    const auto syllables = Find<LyricItem>(score->GetMusic().GetStaveAt(0), TypeCode::LyricItem);
    ASSERT_EQ(syllables.size(), 1U);
    // Length goes from the first note to the start of the last one held, two quarters of 256,
    // while the number of notes counts both ends.
    EXPECT_EQ(syllables[0]->GetDuration(), 512);
    EXPECT_EQ(syllables[0]->GetNumNotes(), 3);
}

// The last syllable of verse 2 is held into a refrain that verse 1 alone has.
TEST_F(MusicXMLImport, ExtendersEndBeforeTheRefrainOfAnotherVerse) {
    const auto note = [](const char* pitch, const std::string& more) {
        return WriteNote(pitch, "quarter", 12, more);
    };
    // The number is a name here and no plain figure, as the format allows, so the verse has to be
    // found within it.
    const auto sung = [](int verse, const char* more = "") {
        return "<lyric number='part1verse" + std::to_string(verse) + "'><text>la</text>" + more +
               "</lyric>";
    };
    // Verse 2 has an extender without an end, and verse 1 none. The import must find out by itself
    // how far verse 2 goes.
    const std::string both = sung(1) + sung(2, "<extend/>");
    const std::string refrain = note("D5", sung(1)) + note("E5", sung(1));
    const std::string rest = note("r", "");
    const std::string tie = "<notations><tied type='start'/></notations>";
    const std::string slur = "<notations><slur type='start'/></notations>";
    const std::string stop = "<notations><slur type='stop'/></notations>";
    // A tie or a slur shows how far the syllable is held, one quarter in the first two cases.
    // Without them it goes on to the last note before a rest, which gives 256, or 0 where the rest
    // follows at once. In the last case verse 2 sings again on the fourth quarter, so the extender
    // reaches the third at 512.
    const struct {
        std::string notes;
        int length;
    } cases[] = {{note("C5", both + tie) + note("C5", "") + refrain, 256},
                 {note("C5", both + slur) + note("D5", stop) + refrain, 256},
                 {note("C5", both) + note("D5", sung(1)) + rest + note("E5", sung(1)), 256},
                 {note("C5", both) + rest + refrain, 0},
                 {note("C5", both) + note("D5", sung(1)) + note("E5", sung(1)) +
                      note("E5", sung(1) + sung(2)),
                  512}};
    for (const auto& each : cases) {
        MusicXMLText text;
        text.Part("Voice").Measure(each.notes);
        const std::unique_ptr<Score> score = Import(text.Get());
        // Keeps the first syllable in the style of verse 2. The last case has another one later,
        // which must not take its place.
        const LyricItem* held = nullptr;
        for (const auto* const lyric :
             Find<LyricItem>(score->GetMusic().GetStaveAt(0), TypeCode::LyricItem))
            if (!held &&
                lyric->GetTextStyle()->GetId() == StyleIds::TextStaffSpaceHypenLyricsVerse2)
                held = lyric;
        // The next line reads through this pointer, so a missing verse has to end the test here.
        ASSERT_TRUE(held);
        EXPECT_EQ(held->GetDuration(), each.length) << each.notes;
    }
}

// Verses take their line from their number, counted from the lowest that is there.
TEST_F(MusicXMLImport, GivesEveryVerseALineOfItsOwn) {
    std::string lyrics;
    // The numbers start at 4 and leave out 7, so both the first line and a gap are tried.
    for (const char* const number : {"4", "5", "6", "8"})
        lyrics += std::string("<lyric number='") + number + "'><text>la</text></lyric>";
    MusicXMLText text;
    text.Part("Voice").Measure(WriteNote("C5", "whole", 48, lyrics));
    const std::unique_ptr<Score> score = Import(text.Get());
    std::vector<int> heights;
    for (const auto* const lyric :
         Find<LyricItem>(score->GetMusic().GetStaveAt(0), TypeCode::LyricItem))
        heights.push_back(lyric->GetDy({}));
    ASSERT_EQ(heights.size(), 4U);
    // Greater heights are further up, so this order goes from the top line down.
    std::ranges::sort(heights, std::greater());
    const int line = heights[0] - heights[1];
    EXPECT_GT(line, 0);
    EXPECT_EQ(heights[2], heights[1] - line);
    // Verse 8 is three lines below verse 5 and not two: the line of the missing verse 7 stays
    // empty.
    EXPECT_EQ(heights[3], heights[1] - 3 * line);
}

// Where they met, the words of two voices would change lines.
TEST_F(MusicXMLImport, GivesTheWordsOfEachVoiceLinesOfTheirOwn) {
    // Writes a note with as many verses as asked, numbered from 1 in each voice, so the voices use
    // the same numbers.
    const auto sung = [](const char* pitch, int voice, int verses) {
        std::string lyrics;
        for (int i = 1; i <= verses; ++i)
            lyrics += "<lyric number='" + std::to_string(i) + "'><text>la</text></lyric>";
        return InVoice(voice, WriteNote(pitch, "whole", 48, lyrics));
    };
    const std::string back = "<backup><duration>48</duration></backup>";
    MusicXMLText text;
    // Both voices have verses 1 and 2. If the number alone chose the line, their words would fall
    // on top of each other.
    text.Part("Duet").Measure(sung("C5", 1, 2) + back + sung("C4", 2, 2));
    // The second voice has notes but no words, so it should take up no lines.
    text.Part("Solo").Measure(sung("C5", 1, 1) + back + InVoice(2, WriteNote("C4", "whole", 48)));
    const std::unique_ptr<Score> score = Import(text.Get());
    // Collects the heights under the value that Voices() gives for each lyric, 1 for the first
    // voice and 2 for the second.
    std::map<uint8_t, std::vector<int>> heights;
    for (const auto* const words :
         Find<LyricItem>(score->GetMusic().GetStaveAt(0), TypeCode::LyricItem))
        heights[words->Voices()].push_back(words->GetDy({}));
    // Reading a key that is missing makes an empty list, and the highest or lowest of an empty
    // list must not be asked for, so the sizes are checked first.
    ASSERT_EQ(heights[1].size(), 2U);
    ASSERT_EQ(heights[2].size(), 2U);
    // Even the top line of voice 2 is at least one line below the lowest of voice 1.
    EXPECT_LE(std::ranges::max(heights[2]),
              std::ranges::min(heights[1]) - LyricItem::kLineDistance);
    // The single verse of the other part stands as high as the first verse of the duet, so part
    // and voice do not push each other's lines.
    EXPECT_EQ(Find<LyricItem>(score->GetMusic().GetStaveAt(1), TypeCode::LyricItem)[0]->GetDy({}),
              std::ranges::max(heights[1]));
}

// Several notes of a chord can have the same sign; only one of them may have any.
TEST_F(MusicXMLImport, WhatAnyNoteOfAChordHasCounts) {
    const auto signs = [](const std::string& notations, const std::string& word) {
        return "<notations>" + notations + "</notations><lyric number='1'><text>" + word +
               "</text></lyric>";
    };
    const std::string loud = "<dynamics><f/></dynamics>";
    // The underscore is needed because short is a word of the language.
    const std::string short_ = "<articulations><staccato/></articulations>";
    const std::string trill = "<ornaments><trill-mark/></ornaments>";
    MusicXMLText text;
    // In the first chord both notes have the dynamic, the trill and the syllable, and the upper
    // one alone has the staccato. In the second the lower note has nothing. Each chord should end
    // up with one of each.
    text.Part("Soprano").Measure(
        WriteNote("C5", "half", 24, signs(loud + trill, "la")) +
        InChord(WriteNote("E5", "half", 24, signs(loud + trill + short_, "la"))) +
        WriteNote("C5", "half", 24) +
        InChord(WriteNote("E5", "half", 24, signs(loud + trill + short_, "li"))));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Stave& stave = score->GetMusic().GetStaveAt(0);
    // The staccato is one bit of the chord's articulations. The comparison is with the whole
    // value, so any other bit would fail too.
    for (const int position : {0, 512})
        EXPECT_EQ(stave.GetBarAt(1)->FindNoteRestAt(position, 1)->Artic(), 1 << 1) << position;
    // Two chords with one sign each. Counting the signs of every note would give three.
    EXPECT_EQ(Find<Text>(stave, TypeCode::Text).size(), 2U);
    EXPECT_EQ(Find<SymbolItem>(stave, TypeCode::SymbolItem).size(), 2U);
    EXPECT_EQ(Find<LyricItem>(stave, TypeCode::LyricItem).size(), 2U);
}

TEST_F(MusicXMLImport, AnOrnamentStaysWithItsVoiceWhereAnotherOneHasANoteToo) {
    // Puts the voice in by hand, in front of the type, since the format wants it there. The
    // insertion relies on the note having a type: without one, find gives no position and insert
    // throws.
    const auto write = [](const std::string& pitch, int voice) {
        const std::string trill = "<notations><ornaments><trill-mark/></ornaments></notations>";
        std::string note = WriteNote(pitch, "whole", 48, voice == 2 ? trill : "");
        const std::string before = "<type>";
        return note.insert(note.find(before), "<voice>" + std::to_string(voice) + "</voice>");
    };
    MusicXMLText text;
    // Both notes start at 0, and the trill belongs to the one read last. Looking for any note at
    // that time could attach it to voice 1.
    text.Part("Soprano").Measure(write("E5", 1) + "<backup><duration>48</duration></backup>" +
                                 write("C5", 2));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Stave& stave = score->GetMusic().GetStaveAt(0);
    const auto ornaments = Find<SymbolItem>(stave, TypeCode::SymbolItem);
    ASSERT_EQ(ornaments.size(), 1U);
    EXPECT_EQ(ornaments[0]->Voices(), 2);
}

// The trill is on a note of the left hand that is shown on the upper staff, where the right hand
// has notes at the same time.
TEST_F(MusicXMLImport, SignsOfTheLeftHandStandBelowTheRightOne) {
    const auto leftHand = [](const std::string& pitch, const std::string& type, int length,
                             const std::string& more) {
        return InVoice(2, WriteNote(pitch, type, length, more));
    };
    // Here the staff comes along with the signs, because this one note crosses over to staff 1.
    const std::string trill =
        "<staff>1</staff><notations><ornaments><trill-mark/></ornaments></notations>";
    MusicXMLText text;
    text.Part("Piano").Measure(
        "<attributes><staves>2</staves></attributes>" + NoteOfHand("C5", 1, "") +
        NoteOfHand("C5", 1, "") + "<backup><duration>48</duration></backup>" +
        leftHand("C3", "quarter", 12, "<staff>2</staff>") +
        leftHand("C3", "quarter", 12, "<staff>2</staff>") + leftHand("E4", "half", 24, trill));
    const std::unique_ptr<Score> score = Import(text.Get());
    // The trill is listed with stave 1, the home of its voice, and not with the stave on which the
    // note is shown.
    const auto ornaments = Find<SymbolItem>(score->GetMusic().GetStaveAt(1), TypeCode::SymbolItem);
    ASSERT_EQ(ornaments.size(), 1U);
    EXPECT_LT(ornaments[0]->GetDy(PartSelection()), 0);
}

// Files can have them for each voice, or each staff.
TEST_F(MusicXMLImport, EqualWordsAndChordSymbolsStandOnce) {
    // The harmony is left open so that each use can add its own staff before it closes the
    // element.
    const std::string chord = "<harmony><root><root-step>C</root-step></root><kind>minor</kind>";
    const auto words = [](int voice, int staff) {
        return "<direction><direction-type><words>dolce</words></direction-type><voice>" +
               std::to_string(voice) + "</voice><staff>" + std::to_string(staff) +
               "</staff></direction>";
    };
    MusicXMLText text;
    // The chord is the same on both staves. The words come twice on staff 1 in different voices,
    // and once on staff 2.
    text.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" + chord +
                               "<staff>1</staff></harmony>" + chord + "<staff>2</staff></harmony>" +
                               words(1, 1) + words(2, 1) + words(3, 2) + NoteOfHand("C5", 1, ""));
    const std::unique_ptr<Score> score = Import(text.Get());
    // One chord and one "dolce" remain, as a second voice is no reason to print the words again.
    EXPECT_EQ(Find<Text>(score->GetMusic().GetStaveAt(0), TypeCode::Text).size(), 2U);
    // The words are kept here because they are for the other staff, while the chord symbol is not
    // repeated.
    EXPECT_EQ(Find<Text>(score->GetMusic().GetStaveAt(1), TypeCode::Text).size(), 1U);
}

} // namespace
