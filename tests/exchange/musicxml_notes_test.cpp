// Notes of MusicXML files: voices, staves, tuplets, accidentals.
#include "exchange/musicxml_import.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/lines/slur.h"
#include "score/notes/note_rest.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/transposition.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <array>

namespace {

// Voices stay on one staff; the notes that one hand plays on the other staff stand there.
TEST_F(MusicXMLImport, DividesVoicesBetweenStaves) {
    // Adds a crotchet of 12 divisions to the given voice and staff. With isChord set the note
    // takes no time of its own but sounds with the note written before it, so the order of the
    // calls matters.
    const auto note = [&](const char* pitch, int voice, int staff, bool isChord = false) {
        const std::string text = InVoice(
            voice, WriteNote(pitch, "quarter", 12, "<staff>" + std::to_string(staff) + "</staff>"));
        return isChord ? InChord(text) : text;
    };
    MusicXMLText text;
    // Twelve divisions are a crotchet, which is 256 units in the score. Voice 1 fills 48
    // divisions, and the backup of 48 returns to the start of the bar for voice 5. The last chord
    // has C4 and G4 on the upper staff and C3 on the lower one.
    text.Part("Piano").Measure(
        "<attributes><staves>2</staves></attributes>" + note("C5", 1, 1) + note("E5", 1, 1) +
        note("G3", 1, 2) + note("G4", 1, 1) + note("C4", 1, 1, true) + note("C3", 1, 2, true) +
        "<backup><duration>48</duration></backup>" + note("C2", 5, 2) + note("C2", 5, 2));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    ASSERT_EQ(music.GetNumStaves(), 2);
    // G3 names staff 2 but is alone at its time, so it stays in the stave of its voice and is only
    // drawn across. The chord at 768 has notes on both staves and is divided: just C4 and G4
    // remain here.
    EXPECT_EQ(NotesOf(music, 0), "0:C5 256:E5 512:G3 768:C4G4");
    // Voice 5 lives on this stave and holds its first voice, so the C3 split off from the right
    // hand's chord comes in as the second, though voice 5 has ended at 512.
    EXPECT_EQ(NotesOf(music, 1), "0:C2 256:C2 768:v2C3");
    constexpr uint32_t drawnBelow = 2;
    // The list of pitches can't show where a note is drawn, so the crossing of G3 is checked on
    // the note itself.
    EXPECT_EQ(music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(512, 1)->CrossStaveType(),
              drawnBelow);
}

// Its stems point up, also where the lower voice has more notes. The clef stands before the
// barline.
TEST_F(MusicXMLImport, TheFirstVoiceOfAStaffStaysTheUpperOne) {
    MusicXMLText text;
    // The upper voice has two notes and the lower one three, so a choice by the number of notes
    // would exchange them. The clef is written when 48 divisions have passed, which is the end of
    // the bar.
    text.Part("Choir").Measure(
        InVoice(1, WriteNote("C5", "half", 24)) + InVoice(1, WriteNote("E5", "half", 24)) +
        "<backup><duration>48</duration></backup>" + InVoice(2, WriteNote("A4", "half", 24)) +
        InVoice(2, WriteNote("G4", "quarter", 12)) + InVoice(2, WriteNote("F4", "quarter", 12)) +
        "<attributes><clef><sign>F</sign><line>4</line></clef></attributes>");
    const std::unique_ptr<Score> score = Import(text.Get());
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:C5 0:v2A4 512:E5 512:v2G4 768:v2F4");
    const Bar& bar = *score->GetMusic().GetStaveAt(0).GetBarAt(1);
    EXPECT_TRUE(bar.FindItem(TypeCode::Clef, kBarEnd, kBarEnd));
}

// The same music is imported with its voice numbers exchanged. What comes out has to depend on
// which voice is higher, not on its number nor on its place in the file.
TEST_F(MusicXMLImport, VoicesStandByTheirPitchesHoweverTheyAreNumbered) {
    const std::string back = "<backup><duration>48</duration></backup>";
    // The lower voice is written first and has more notes, so neither the order in the file nor
    // the count of notes points to the upper one.
    const auto import = [&](int upper, int lower) {
        MusicXMLText text;
        text.Part("Choir").Measure(InVoice(lower, WriteNote("C4", "half", 24)) +
                                   InVoice(lower, WriteNote("D4", "quarter", 12)) +
                                   InVoice(lower, WriteNote("E4", "quarter", 12)) + back +
                                   InVoice(upper, WriteNote("C5", "whole", 48)));
        return NotesOf(Import(text.Get())->GetMusic(), 0);
    };
    const char* const expected = "0:C5 0:v2C4 512:v2D4 768:v2E4";
    EXPECT_EQ(import(1, 2), expected);
    EXPECT_EQ(import(2, 1), expected);

    // The stems of the middle one go up, too.
    const auto importThree = [&](const std::array<int, 3>& voices) {
        MusicXMLText text;
        std::string notes;
        for (int i = 0; i < 8; ++i)
            notes += InVoice(voices[0], WriteNote("E4", "eighth", 6));
        text.Part("Choir").Measure(notes + back + InVoice(voices[1], WriteNote("C5", "whole", 48)) +
                                   back + InVoice(voices[2], WriteNote("G4", "half", 24)) +
                                   InVoice(voices[2], WriteNote("A4", "half", 24)));
        const std::unique_ptr<Score> score = Import(text.Get());
        return NotesOf(score->GetMusic(), 0);
    };
    // The three rows are rotations, so each part has each number once. The first element names its
    // type because the bare lists behind it can't be deduced without it. Only the start of the
    // text is compared: C5 is the first voice, the low E4 the second, and the middle G4 the third.
    // The other quavers and A4 come later.
    for (const std::array<int, 3>& voices : {std::array{1, 2, 3}, {3, 1, 2}, {2, 3, 1}})
        EXPECT_TRUE(importThree(voices).starts_with("0:C5 0:v2E4 0:v3G4")) << importThree(voices);

    // One that joins in for a bar stays the second, also with many notes.
    std::string runs;
    // Sixteen semiquavers of 3 divisions fill the 48 of the bar. They lie above the C5 of the
    // other voice and outnumber its three notes in the whole part.
    for (int i = 0; i < 16; ++i)
        runs += InVoice(1, WriteNote("G5", "16th", 3));
    MusicXMLText text;
    text.Part("Choir").Measure(runs + back + InVoice(2, WriteNote("C5", "whole", 48)));
    text.Measure(InVoice(2, WriteNote("C5", "whole", 48)))
        .Measure(InVoice(2, WriteNote("C5", "whole", 48)));
    const std::unique_ptr<Score> score = Import(text.Get());
    // C5 sounds in all three bars and the runs in one, so C5 keeps the first voice, although it is
    // the lower of the two and has the higher number.
    EXPECT_EQ(score->GetMusic().GetStaveAt(0).GetBarAt(3)->FindNoteRestAt(0, 1)->Voices(), 1);
}

// Such a rest lasts the bar, whatever its value says.
TEST_F(MusicXMLImport, WholeRestsAreAsLongAsTheirBars) {
    // Three quavers are 18 divisions, or 384 units. The type says a whole, which would be 1024 and
    // would burst the bar.
    const std::string rest = WriteNote("r", "whole", 18, "<staff>1</staff>");
    const std::string below = "<note><rest/><duration>18</duration><voice>5</voice>"
                              "<type>whole</type><staff>2</staff></note>";
    MusicXMLText text;
    text.Part("Piano").Measure("<attributes><time><beats>3</beats><beat-type>8</beat-type></time>"
                               "<staves>2</staves></attributes>" +
                               rest + "<backup><duration>18</duration></backup>" + below);
    // Here the upper staff has a real note, a dotted crotchet of 256 + 128 = 384 units, while the
    // rest below it still claims to be a whole.
    text.Measure(WriteNote("C5", "quarter", 18, "<dot/><staff>1</staff>") +
                 "<backup><duration>18</duration></backup>" + below);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    // Both lengths come from the 3/8 time, 3 * 128 = 384. A rest taken at its written value would
    // show up here as a longer bar.
    EXPECT_EQ(music.GetBarLength(1), 384);
    EXPECT_EQ(music.GetBarLength(2), 384);
    EXPECT_EQ(NotesOf(music, 0), "0:rest | 0:C5");
    EXPECT_EQ(NotesOf(music, 1), "0:rest | 0:rest");
}

// Else the players count it as a bar.
TEST_F(MusicXMLImport, ASilentUpbeatHasARestOfItsLength) {
    // The time signature says four crotchets, but the first measure of each part holds one. That
    // makes it an upbeat of 256 units.
    const std::string time =
        "<attributes><time><beats>4</beats><beat-type>4</beat-type></time></attributes>";
    MusicXMLText text;
    text.Part("Flute").Measure(time + WriteNote("C5", "quarter", 12));
    text.Measure(WriteNote("C5", "whole", 48));
    // Two parts are added, one whose rest has a type and one whose rest has a duration alone. They
    // become staves 1 and 2, below the flute.
    for (const std::string type : {"<type>quarter</type>", ""})
        text.Part("Oboe")
            .Measure(time + "<note><rest/><duration>12</duration>" + type + "</note>")
            .Measure("<note><rest/><duration>48</duration></note>");
    const std::unique_ptr<Score> score = Import(text.Get());
    for (const int stave : {1, 2}) {
        const Stave& oboe = score->GetMusic().GetStaveAt(stave);
        // A bar rest is an item of another type, so a rest of the upbeat that was turned into one
        // would not be found here. The pointer is asserted before its duration is read.
        const NoteRest* const rest = oboe.GetBarAt(1)->FindNoteRestAt(0, 1);
        ASSERT_TRUE(rest) << stave;
        EXPECT_EQ(rest->GetDuration(), kQuarterNote);
        // The second bar is full, so the same kind of rest does become a bar rest there. 48
        // divisions are its whole length.
        EXPECT_TRUE(oboe.GetBarAt(2)->FindItem(TypeCode::BarRest, 0, 0));
    }
}

// The left hand's notes of a chord keep the rhythm that the file tells of the chord.
TEST_F(MusicXMLImport, ChordsOverTwoStavesKeepBeamsAndTupletsOnBoth) {
    // A note on staff 1 begins a chord and one on staff 2 joins it, so each upper note has to be
    // written right before its lower one. The lower notes have the ratio but no beam or tuplet
    // marks.
    const auto note = [](const char* pitch, const char* more, int staff) {
        const std::string text =
            WriteNote(pitch, "eighth", 4,
                      "<time-modification><actual-notes>3</actual-notes>"
                      "<normal-notes>2</normal-notes></time-modification><staff>" +
                          std::to_string(staff) + "</staff>" + more);
        return staff == 1 ? text : InChord(text);
    };
    MusicXMLText text;
    text.Part("Piano").Measure(
        "<attributes><time><beats>1</beats><beat-type>4</beat-type></time><staves>2</staves>"
        "</attributes>" +
        note("C5", "<beam number='1'>begin</beam><notations><tuplet type='start'/></notations>",
             1) +
        note("C3", "", 2) + note("D5", "<beam number='1'>continue</beam>", 1) + note("D3", "", 2) +
        note("E5", "<beam number='1'>end</beam><notations><tuplet type='stop'/></notations>", 1) +
        note("E3", "", 2));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    // Three quavers of 4 divisions are 12, a crotchet of 256 units. A third of that is 85.33, and
    // the places are cut to whole units: 0, 85 and 170.
    EXPECT_EQ(music.GetBarLength(1), 256);
    EXPECT_EQ(NotesOf(music, 0), "0:C5 85:D5 170:E5");
    EXPECT_EQ(NotesOf(music, 1), "0:C3 85:D3 170:E3");
    // The start and stop marks stand on the upper notes alone. The lower stave needs a tuplet of
    // its own, or its notes would have the wrong values.
    EXPECT_EQ(Find<Tuplet>(music.GetStaveAt(1), TypeCode::Tuplet).size(), 1U);
    const Bar& below = *music.GetStaveAt(1).GetBarAt(1);
    EXPECT_EQ(below.FindNoteRestAt(0, 1)->Beam(), BeamSetting::Start);
    // The file ends the beam here, and the score says Continue for it: the last note is joined to
    // the one before it.
    EXPECT_EQ(below.FindNoteRestAt(170, 1)->Beam(), BeamSetting::Continue);
}

// Over a barline, the left hand's beams come between the halves of the right hand's.
TEST_F(MusicXMLImport, RestsBelongToTheBeamsOfTheirOwnVoice) {
    // Voice and staff have the same number here. An empty beam text leaves the beam element out,
    // which is how C5 and the rest are written.
    const auto note = [](int voice, const char* pitch, const char* beam) {
        const std::string more = "<staff>" + std::to_string(voice) + "</staff>";
        return InVoice(voice,
                       WriteNote(pitch, "eighth", 6,
                                 *beam ? more + "<beam number='1'>" + beam + "</beam>" : more));
    };
    const std::string back = "<backup><duration>12</duration></backup>";
    // Each measure has two quavers, so the backup of 12 goes to its start. The left hand opens and
    // closes a beam of its own in both measures.
    const std::string left = back + note(2, "C3", "begin") + note(2, "D3", "end");
    MusicXMLText text;
    text.Part("Piano")
        .Measure("<attributes><staves>2</staves></attributes>" + note(1, "C5", "") +
                 note(1, "D5", "begin") + left)
        .Measure(note(1, "r", "") + note(1, "E5", "end") + left);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Bar& bar = *score->GetMusic().GetStaveAt(0).GetBarAt(2);
    // The rest lies between D5 and E5 under their beam, so it has to continue it. If the beams
    // were followed in the order of the file and not by voice, the left hand's end would already
    // have closed it.
    EXPECT_EQ(bar.FindNoteRestAt(0, 1)->Beam(), BeamSetting::Continue);
}

// A tremolo between two notes is written with the value of both at each.
TEST_F(MusicXMLImport, BringsTremolos) {
    // Each mark asks for three strokes. The type tells a tremolo on one note from the first and
    // the second note of a pair.
    const auto tremolo = [](const std::string& type) {
        return "<notations><ornaments><tremolo type='" + type +
               "'>3</tremolo></ornaments></notations>";
    };
    const std::string newer = "<time-modification><actual-notes>2</actual-notes>"
                              "<normal-notes>1</normal-notes></time-modification>";
    // The same bar is read with the ratio of 2:1 and without it. In the second case, only the
    // shorter duration tells that a note written as a half lasts a crotchet.
    for (const std::string& ratio : {newer, std::string()}) {
        MusicXMLText text;
        text.Part("Violin").Measure(WriteNote("C5", "quarter", 12, tremolo("single")) +
                                    WriteNote("E5", "half", 12, ratio + tremolo("start")) +
                                    WriteNote("G5", "half", 12, ratio + tremolo("stop")) +
                                    WriteNote("E5", "quarter", 6, ratio + tremolo("start")) +
                                    WriteNote("G5", "quarter", 6, ratio + tremolo("stop")));
        const std::unique_ptr<Score> score = Import(text.Get());
        // Collects place, length, strokes on the stem and strokes between two notes. A pair
        // written as halves lasts 12 divisions for each note, so each has 256 units. The strokes
        // between the notes are kept at the first of them, and the second has none.
        std::string found;
        for (const auto* const note :
             Find<NoteRest>(score->GetMusic().GetStaveAt(0), TypeCode::NoteRest))
            found += std::to_string(note->Position()) + ":" + std::to_string(note->GetDuration()) +
                     "/" + std::to_string(note->SingleTremolos()) + "/" +
                     std::to_string(note->DoubleTremolos()) + " ";
        // The beam of quavers counts as a stroke.
        EXPECT_EQ(found, "0:256/3/0 256:256/0/3 512:256/0/0 768:128/0/2 896:128/0/0 ");
        // A ratio of 2:1 looks like that of a tuplet, but here it only says that each written
        // value counts half.
        EXPECT_TRUE(Find<Tuplet>(score->GetMusic().GetStaveAt(0), TypeCode::Tuplet).empty());
    }
}

// The second crotchet of a triplet is a triplet of quavers, and so is the first one of the next.
TEST_F(MusicXMLImport, TupletsCanBeInsideOthers) {
    // The ratio is read by its characters: the first is the actual number and the third the normal
    // one. So both have to be single digits, as in "9:4".
    const auto note = [](const char* type, int duration, const char* ratio,
                         const std::string& tuplets = "") {
        return WriteNote("C5", type, duration,
                         "<time-modification><actual-notes>" + std::string(1, ratio[0]) +
                             "</actual-notes><normal-notes>" + ratio[2] +
                             "</normal-notes></time-modification><notations>" + tuplets +
                             "</notations>");
    };
    const std::string start = "<tuplet type='start' number='1'/>";
    // Both tuplets begin on this note, whose ratio of 9:4 is the product of the two. The outer one
    // therefore names its own numbers, three crotchets in the time of two, and what is left for
    // the inner one is 3:2.
    const std::string both =
        "<tuplet type='start' number='1'><tuplet-actual><tuplet-number>3</tuplet-number>"
        "<tuplet-type>quarter</tuplet-type></tuplet-actual><tuplet-normal><tuplet-number>2"
        "</tuplet-number><tuplet-type>quarter</tuplet-type></tuplet-normal></tuplet>"
        "<tuplet type='start' number='2'/>";
    const std::string stop = "<tuplet type='stop' number='1'/>";
    // This one begins inside a tuplet that is already open and names no numbers. Its ratio follows
    // from the note's 9:4 and the 3:2 around it.
    const std::string inner = "<tuplet type='start' number='2'/>";
    const std::string innerStop = "<tuplet type='stop' number='2'/>";
    MusicXMLText text;
    // A crotchet of the triplet has 8 divisions, which three quavers can't share evenly, so they
    // are written as 3, 3 and 2. Each half of the bar still adds up to 24.
    text.Part("Flute").Measure(note("quarter", 8, "3:2", start) + note("eighth", 3, "9:4", inner) +
                               note("eighth", 3, "9:4") + note("eighth", 2, "9:4", innerStop) +
                               note("quarter", 8, "3:2", stop) + note("eighth", 3, "9:4", both) +
                               note("eighth", 3, "9:4") + note("eighth", 2, "9:4", innerStop) +
                               note("quarter", 8, "3:2") + note("quarter", 8, "3:2", stop));
    // A rest of the full measure with a fermata. The bar rest itself has no notes to carry the
    // sign.
    text.Measure("<note><rest/><duration>48</duration><notations><fermata/></notations></note>");
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    EXPECT_EQ(music.GetBarLength(1), 1024);
    // A third of 512 is 170.67, and places are cut to whole units. The inner quavers are a third
    // of that, 56.89, so they stand 56 and 113 units behind the start of their triplet: 170, 226
    // and 283 in the first half, 512, 568 and 625 in the second.
    EXPECT_EQ(NotesOf(music, 0), "0:C5 170:C5 226:C5 283:C5 341:C5 "
                                 "512:C5 568:C5 625:C5 682:C5 853:C5 | 0:rest");
    std::string lengths;
    for (const auto* const tuplet : Find<Tuplet>(music.GetStaveAt(0), TypeCode::Tuplet))
        lengths += std::to_string(tuplet->GetLength()) + " ";
    // The inner triplets last equally long in the file, but their ends are cut places: the first
    // goes from 170 to 341, which is 171, and the second from 512 to 682, which is 170.
    EXPECT_EQ(lengths, "512 171 512 170 ");
    // The fermata is found on the bar of the score, not on the stave.
    EXPECT_GT(music.GetScoreBar(2).GetPauseType(), 0);
}

// It is the only rest of its staff, as a bar rest would be.
TEST_F(MusicXMLImport, ARestInATripletLeavesTheNotesBehindItInTime) {
    // Semiquavers of 2 divisions, three of which make a quaver of 6 divisions, or 128 units.
    const std::string inTriplet = "<time-modification><actual-notes>3</actual-notes>"
                                  "<normal-notes>2</normal-notes></time-modification>"
                                  "<staff>1</staff>";
    MusicXMLText text;
    text.Part("Piano").Measure(
        WriteNote("C5", "16th", 2, inTriplet) + WriteNote("r", "16th", 2, inTriplet) +
        WriteNote("E5", "16th", 2, inTriplet) + WriteNote("D5", "eighth", 6, "<staff>1</staff>"));
    const std::unique_ptr<Score> score = Import(text.Get());
    // The rest at 42 is listed without pitches, so it is a rest with a value of its own and not a
    // bar rest, which would be listed as "rest". E5 follows at 85 and D5 at 128, each where its
    // duration puts it.
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:C5 42: 85:E5 128:D5");
}

// Files don't always say where one begins and ends, or what it is counted in.
TEST_F(MusicXMLImport, TupletsEndWhereTheNextNoteIsInNone) {
    // Gives the ratio alone. None of the notes below has a mark for the start or the stop of a
    // tuplet.
    const auto in = [](const std::string& actual, const std::string& normal) {
        return "<time-modification><actual-notes>" + actual + "</actual-notes><normal-notes>" +
               normal + "</normal-notes></time-modification>";
    };
    MusicXMLText text;
    // The first triplet is a crotchet and a quaver, 8 + 4 = 12 divisions, and the plain E5 ends
    // it. The second is ended by a note of another ratio: A5 and B5 are two quavers in the time of
    // three, with 9 divisions each.
    text.Part("Flute").Measure(
        WriteNote("C5", "quarter", 8, in("3", "2")) + WriteNote("D5", "eighth", 4, in("3", "2")) +
        WriteNote("E5", "quarter", 12) + WriteNote("F5", "quarter", 8, in("3", "2")) +
        WriteNote("G5", "eighth", 4, in("3", "2")) + WriteNote("A5", "eighth", 9, in("2", "3")) +
        WriteNote("B5", "eighth", 9, in("2", "3")));
    const std::unique_ptr<Score> score = Import(text.Get());
    std::string lengths;
    for (const auto* const tuplet : Find<Tuplet>(score->GetMusic().GetStaveAt(0), TypeCode::Tuplet))
        lengths +=
            std::to_string(tuplet->Position()) + ":" + std::to_string(tuplet->GetLength()) + " ";
    // Both triplets last a crotchet of 256 units. The duplet has 18 divisions, 384 units, and has
    // to begin at 768 and not run on from the triplet before it.
    EXPECT_EQ(lengths, "0:256 512:256 768:384 ");
}

// Places in a tuplet are rounded, and what is silent there would pass that on.
TEST_F(MusicXMLImport, NotesBehindSkippedOnesStandOnTheBeat) {
    const auto skip = [](int duration) {
        return "<forward><duration>" + std::to_string(duration) + "</duration></forward>";
    };
    // A fifth of a crotchet is 51.2 units, so such a note can't stand or end on whole units in
    // most places.
    const std::string fifth = WriteNote("D5", "16th", 4,
                                        "<time-modification><actual-notes>5</actual-notes>"
                                        "<normal-notes>4</normal-notes></time-modification>");
    MusicXMLText text;
    // With 20 divisions to a crotchet, the skips and the two notes make 6 + 4 + 4 + 4 + 2 = 20. C5
    // therefore belongs on the second beat exactly. The skips of 6 and 2 are no multiples of the 4
    // that a fifth has.
    text.Part("Flute").Measure("<attributes></attributes><attributes><divisions>20</divisions>"
                               "</attributes>" +
                               skip(6) + fifth + skip(4) + fifth + skip(2) +
                               WriteNote("C5", "half", 40) + WriteNote("E5", "quarter", 20));
    const std::string notes = NotesOf(Import(text.Get())->GetMusic(), 0);
    // Compares from the second beat on, since the places of the two D5 before it are not the point
    // here. If nothing stood at 256, substr would throw and the test would fail.
    EXPECT_EQ(notes.substr(notes.find("256")), "256:C5 768:E5");
}

// Some programs skip what is silent in a tuplet, or what they hide there.
TEST_F(MusicXMLImport, TupletsGoOnOverWhatTheFileSkips) {
    // As long as one quaver of the triplet, 4 divisions, so a skip takes the place of one note.
    const std::string skip = "<forward><duration>4</duration></forward>";
    const auto quaver = [](const char* pitch) {
        return WriteNote(pitch, "eighth", 4,
                         "<time-modification><actual-notes>3</actual-notes><normal-notes>2"
                         "</normal-notes></time-modification>");
    };
    const std::string crotchet = WriteNote("F5", "quarter", 12);
    const std::string crotchets = crotchet + crotchet + crotchet;
    // Each is written with 2 divisions, where a fifth of 12 would be 2.4. The five add up to 10
    // and leave two divisions missing in the file.
    std::string five;
    for (int i = 0; i < 5; ++i)
        five += WriteNote("G5", "16th", 2,
                          "<time-modification><actual-notes>5</actual-notes><normal-notes>4"
                          "</normal-notes></time-modification>");
    // The skip stands in the middle, at the end, at the start, and for two notes at the end. Each
    // time the tuplet has to last its full 256 units. Where the skip comes first, the tuplet
    // begins at 0, before its first note at 85.
    const struct {
        std::string measure;
        const char* notes;
        std::string tuplets; // and their lengths
    } cases[] = {
        {quaver("C5") + skip + quaver("E5") + crotchets, "0:C5 170:E5 256:F5 512:F5 768:F5",
         "0:256 "},
        {quaver("C5") + quaver("D5") + skip + crotchets, "0:C5 85:D5 256:F5 512:F5 768:F5",
         "0:256 "},
        {skip + quaver("D5") + quaver("E5") + crotchets, "85:D5 170:E5 256:F5 512:F5 768:F5",
         "0:256 "},
        {crotchets + quaver("C5") + skip + skip, "0:F5 256:F5 512:F5 768:C5", "768:256 "},
        // Twelve divisions don't fit five notes.
        {five + "<forward><duration>12</duration></forward>" + quaver("C5") + quaver("D5") +
             quaver("E5") + crotchet,
         "0:G5 51:G5 102:G5 153:G5 204:G5 512:C5 597:D5 682:E5 768:F5", "0:256 512:256 "},
    };
    // In the last case, the file has C5 at 10 + 12 = 22 divisions, which would be 469 units. The
    // quintuplet has to fill its crotchet all the same, so the skip begins at 256 and C5 stands at
    // 512.
    for (const auto& [measure, notes, places] : cases) {
        const std::unique_ptr<Score> score =
            Import(MusicXMLText().Part("Flute").Measure(measure).Get());
        EXPECT_EQ(NotesOf(score->GetMusic(), 0), notes);
        std::string found;
        for (const Tuplet* const tuplet :
             Find<Tuplet>(score->GetMusic().GetStaveAt(0), TypeCode::Tuplet))
            found += std::to_string(tuplet->Position()) + ":" +
                     std::to_string(tuplet->GetLength()) + " ";
        // The list of notes is printed on failure to tell which case it was.
        EXPECT_EQ(found, places) << notes;
    }
}

// Hidden signs are kept in the score and marked, not dropped. Notes, rests, chords, and time, key
// and clef signs are tried, and a second part shows that hiding a sign in one leaves the other
// alone.
TEST_F(MusicXMLImport, WhatAFileHidesIsHidden) {
    // Puts the attribute right behind "<note", so the text has to begin with that tag. It works on
    // a copy, and the crotchet passed in can be used again unhidden.
    const auto hide = [](std::string note) {
        return note.insert(std::string("<note").size(), " print-object='no'");
    };
    const std::string crotchet = WriteNote("C5", "quarter", 12);
    const std::string upper = WriteNote("E5", "quarter", 12);
    MusicXMLText text;
    text.Part("Flute")
        .Measure("<attributes><time print-object='no'><beats>4</beats><beat-type>4</beat-type>"
                 "</time></attributes>" +
                 hide(crotchet) + crotchet + hide(WriteNote("r", "quarter", 12)) + hide(crotchet) +
                 InChord(upper))
        .Measure("<attributes><key print-object='no'><fifths>2</fifths></key>"
                 "<clef print-object='no'><sign>F</sign><line>4</line></clef></attributes>" +
                 hide("<note><rest/><duration>48</duration></note>"));
    // The horn gets the same key in the same bar, but without the attribute that hides it.
    text.Part("Horn").Measure(crotchet).Measure(
        "<attributes><key><fifths>2</fifths></key></attributes>");
    const std::unique_ptr<Score> score = Import(text.Get());
    std::string hidden;
    for (int bar = 1; bar <= 2; ++bar)
        for (const Item* const item : score->GetMusic().GetStaveAt(0).GetBarAt(bar)->Items())
            if (item->IsRhythmic()) hidden += item->IsHiddenIn(PartSelection()) ? 'h' : 's';
    EXPECT_EQ(hidden, "hshsh"); // a chord shows when one of its notes does
    for (const int type : {TypeCode::TimeSignature, TypeCode::KeySignature, TypeCode::Clef}) {
        const bool isTime = type == TypeCode::TimeSignature;
        // The time signature is looked for at index -1, outside the staves that are counted from
        // 0, while key and clef stand on the flute's stave. The last sign of each type is taken,
        // since a stave can begin with a key or clef before those of the second bar.
        const auto signs = Find<Item>(score->GetMusic().GetStave(isTime ? -1 : 0), type);
        ASSERT_FALSE(signs.empty());
        EXPECT_TRUE(signs.back()->IsHiddenIn(PartSelection())) << type;
    }
    const auto keys = Find<KeySignature>(score->GetMusic().GetStave(1), TypeCode::KeySignature);
    ASSERT_FALSE(keys.empty());
    // The horn's key has to show, and it must be an ordinary key signature, not one that is
    // restricted to its staff.
    EXPECT_FALSE(keys.back()->IsHiddenIn(PartSelection()) || keys.back()->IsOneStaffOnly());
}

// The same notes are imported twice, shown in the first bar and hidden in the second. What hangs
// on them is an arpeggio, a trill and a tuplet, none of which has an attribute of its own that
// would hide it.
TEST_F(MusicXMLImport, SignsOfHiddenNotesAreHidden) {
    const std::string signs =
        "<notations><arpeggiate/><ornaments><trill-mark/></ornaments></notations>";
    std::string notes = WriteNote("C5", "quarter", 12, signs) + WriteNote("C5", "quarter", 12);
    for (const char* const edge : {"start", "continue", "stop"})
        notes += WriteNote("C5", "eighth", 4,
                           "<time-modification><actual-notes>3</actual-notes><normal-notes>2"
                           "</normal-notes></time-modification><notations><tuplet type='" +
                               std::string(edge) + "'/></notations>");
    std::string hidden = notes;
    const std::string start = "<note>";
    // Inserts the attribute before the closing bracket of each note tag. The bracket in the
    // searched text keeps tags such as "<notations>" out, and a changed tag no longer matches, so
    // the loop comes to an end.
    for (size_t at = 0; (at = hidden.find(start, at)) != std::string::npos; at += start.size())
        hidden.insert(at + start.size() - 1, " print-object='no'");
    MusicXMLText text;
    text.Part("Flute").Measure(notes).Measure(hidden);
    const std::unique_ptr<Score> score = Import(text.Get());
    for (const int bar : {1, 2}) {
        int signsOfBar = 0;
        for (const Item* const item : score->GetMusic().GetStaveAt(0).GetBarAt(bar)->Items()) {
            // Notes are left out, and so is what stands at the end of the bar, which doesn't come
            // from them.
            if (item->IsRhythmic() || item->Position() == kBarEnd) continue;
            EXPECT_EQ(item->IsHiddenIn(PartSelection()), bar == 2) << item->TypeId();
            ++signsOfBar;
        }
        // Arpeggio, trill and tuplet. Without this count, a bar that had lost its signs would
        // pass, because the loop would have nothing to check.
        EXPECT_EQ(signsOfBar, 3);
    }
}

// Numbers 1 and 2 on each staff; the second voice comes and goes.
TEST_F(MusicXMLImport, VoicesThatEachStaffCountsAnewStayThere) {
    const std::string back = "<backup><duration>48</duration></backup>";
    // A whole note on the given staff, so every voice below fills its bar of 48 divisions.
    const auto note = [](const char* pitch, int voice, int staff) {
        return InVoice(
            voice, WriteNote(pitch, "whole", 48, "<staff>" + std::to_string(staff) + "</staff>"));
    };
    // Voice 1 sounds on both staves at the same time, so the number has to mean two voices, unlike
    // that of a hand that reaches over to the other staff. The text ends with a backup, and the
    // note added behind it starts at 0 again.
    const std::string hands = note("G5", 1, 1) + back + note("C3", 1, 2) + back;
    MusicXMLText text;
    text.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" + hands +
                               note("E4", 2, 1));
    // Voice 2 is on the upper staff in the first and third bars but on the lower one in the
    // second. If the number alone made a voice, G2 would be drawn in with the two E4 above.
    text.Measure(hands + note("G2", 2, 2)).Measure(hands + note("E4", 2, 1));
    const std::unique_ptr<Score> score = Import(text.Get());
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:G5 0:v2E4 | 0:G5 | 0:G5 0:v2E4");
    EXPECT_EQ(NotesOf(score->GetMusic(), 1), "0:C3 | 0:C3 0:v2G2 | 0:C3");
}

// Without a type, a note has only its duration. The importer has to find values for it: a single
// one, a part of a tuplet, or several that are tied.
TEST_F(MusicXMLImport, NotesWithoutAValueAreWrittenOut) {
    const auto notes = [](const std::vector<int>& durations, const char* more = "") {
        std::string text;
        for (const int duration : durations)
            text += "<note><pitch><step>C</step><octave>5</octave></pitch><duration>" +
                    std::to_string(duration) + "</duration>" + more + "</note>";
        return text;
    };
    // A tilde marks a tie to the next note. In the first case, 15 divisions are 320 units, a
    // crotchet tied to a semiquaver, and 21 are 448, written as 192 + 256 so that the second part
    // begins on the beat at 512. In the second case, 18 divisions are 384 units, a dotted crotchet
    // that needs no tie. Three equal notes of 4 or 8 divisions are triplets.
    const struct {
        std::string notes;
        const char* expected;
    } cases[] = {
        {notes({15, 21, 12}), "0:C5~ 256:C5 320:C5~ 512:C5 768:C5"},
        {notes({4, 4, 4, 18, 18}), "0:C5 85:C5 170:C5 256:C5 640:C5"},
        {notes({12, 8, 8, 8, 12}), "0:C5 256:C5 426:C5 597:C5 768:C5"},
        {"<attributes></attributes><attributes><divisions>35</divisions></attributes>" +
             notes({7, 7, 7, 7, 7, 35, 10, 10, 10, 10, 10, 10, 10}),
         "0:C5 51:C5 102:C5 153:C5 204:C5 256:C5 512:C5 585:C5 658:C5 731:C5 804:C5 877:C5 950:C5"},
        {notes({15}, "<notations><tied type='start'/></notations>") + notes({33}),
         "0:C5~ 256:C5~ 320:C5~ 512:C5"},
        {notes({60}, "<voice>1</voice>") + "<backup><duration>60</duration></backup><note><rest/>"
                                           "<duration>60</duration><voice>2</voice></note>",
         "0:v2rest 0:C5~ 1024:C5"},
        {notes({6}) + "<figured-bass><duration>18</duration></figured-bass>" + notes({30, 12}),
         "0:C5 128:C5~ 512:C5 768:C5"},
        {"<attributes></attributes><attributes><divisions>9000000</divisions></attributes>" +
             notes({22500000, 13500000}),
         "0:C5~ 512:C5 640:C5"}};
    // With 35 divisions to a crotchet, five notes of 7 are a quintuplet and seven of 10 fill a
    // half note. A tie in the file goes on from the last part of the divided note. 60 divisions
    // make a bar of 1280 units. A figured bass has a duration but moves nothing. With 9000000
    // divisions, 22500000 * 256 is more than 32 bits hold, and the note still has to last 640
    // units.
    for (const auto& each : cases) {
        MusicXMLText text;
        text.Part("Flute").Measure(each.notes);
        const std::unique_ptr<Score> score = Import(text.Get());
        EXPECT_EQ(NotesOf(score->GetMusic(), 0), each.expected) << each.notes;
        const Bar& bar = *score->GetMusic().GetStaveAt(0).GetBarAt(1);
        // The places alone don't show how long the notes are, so each one has to begin where the
        // last one ends. The bar rest of the second voice is no NoteRest and doesn't disturb the
        // count.
        int end = 0; // without holes
        for (const Item* const item : bar.Items())
            if (const auto* const chord = As<NoteRest>(item)) {
                EXPECT_EQ(chord->Position(), end) << each.notes;
                end = bar.GetNoteRestEnd(*chord);
            }
        // The last note has to reach the barline, whatever length the bar has got from its
        // contents.
        EXPECT_EQ(end, bar.GetLength());
    }
}

// Alterations can be fractions of a semitone. Reading them as whole numbers would turn the first
// two into naturals and the third into a sharp.
TEST_F(MusicXMLImport, QuarterTonesComeAsWritten) {
    std::string notes;
    for (const char* const alter : {"0.5", "-0.5", "1.5", "1"})
        notes += "<note><pitch><step>C</step><alter>" + std::string(alter) +
                 "</alter><octave>5</octave></pitch><duration>12</duration><type>quarter</type>"
                 "</note>";
    MusicXMLText text;
    text.Part("Flute").Measure(notes);
    const std::unique_ptr<Score> score = Import(text.Get());
    std::vector<int> alterations;
    for (const auto* const chord :
         Find<NoteRest>(score->GetMusic().GetStaveAt(0), TypeCode::NoteRest))
        alterations.push_back(chord->Notes()[0].Chrom2() - NaturalPitch(chord->Notes()[0].Diat()));
    EXPECT_EQ(alterations, (std::vector<int>{1, -1, 3, 2}));
}

// A whole bar is checked in detail: a triplet of unequal notes, a slashed grace note slurred to
// its main note, and what the file says or doesn't say of accidentals.
TEST_F(MusicXMLImport, WritesTupletsGraceNotesAndAccidentals) {
    const std::string triplet = "<time-modification><actual-notes>3</actual-notes>"
                                "<normal-notes>2</normal-notes></time-modification>";
    // A grace note has no duration, so it shares the place of the note behind it, 256. Its slur
    // ends on that F#5.
    const std::string grace =
        "<note><grace slash='yes'/><pitch><step>D</step><octave>5</octave></pitch>"
        "<type>eighth</type><notations><slur type='start'/></notations></note>";
    MusicXMLText text;
    text.Part("Flute").Measure(
        WriteNote("C5", "quarter", 8, triplet + "<notations><tuplet type='start'/></notations>") +
        WriteNote("D5", "eighth", 4, triplet + "<notations><tuplet type='stop'/></notations>") +
        grace +
        WriteNote("F#5", "quarter", 12,
                  "<accidental>sharp</accidental><notations><slur type='stop'/></notations>") +
        WriteNote("F#5", "quarter", 12, "<accidental>sharp</accidental>") +
        WriteNote("Bb4", "quarter", 12));
    text.Measure(
        WriteNote("C5", "whole", 48, "<accidental parentheses='yes'>natural</accidental>"));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    EXPECT_EQ(NotesOf(music, 0), "0:C5 170:D5 256:graceD5 256:F#5 512:F#5 768:Bb4 | 0:C5");
    const Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    // Reads the accidental of the lowest entry of the chord in the first voice at that place. The
    // result is used unchecked, so a note has to sound there.
    const auto styleIn = [&](const Bar& where, int16_t position) {
        return static_cast<const NoteRest&>(*where.FindNoteRestCovering(position, 1))
            .Notes()[0]
            .GetAccidentalStyle();
    };
    const auto styleAt = [&](int16_t position) { return styleIn(bar, position); };
    const Item* const slashed = bar.FindItem(TypeCode::NoteRest, 256, 256);
    EXPECT_TRUE(slashed && static_cast<const NoteRest*>(slashed)->SlashThroughStem());
    // The first F#5 needs its sharp by the usual rules, so the sign in the file asks for nothing
    // special.
    EXPECT_EQ(styleAt(256), AccidentalStyle::Automatic);
    EXPECT_EQ(styleAt(512), AccidentalStyle::Shown); // again in the same bar
    // The file shows no flat at this B flat although no key signature has it, so the sign that the
    // rules would bring is suppressed.
    EXPECT_EQ(styleAt(768), AccidentalStyle::Hidden);
    EXPECT_EQ(styleIn(*music.GetStaveAt(0).GetBarAt(2), 0), AccidentalStyle::Bracketed);
    const auto tuplets = Find<Tuplet>(music.GetStaveAt(0), TypeCode::Tuplet);
    ASSERT_EQ(tuplets.size(), 1U);
    // The triplet is counted in quavers of 128 units, three in the time of two, though its first
    // note is a crotchet.
    EXPECT_EQ(tuplets[0]->GetUnit(), 128);
    const auto slurs = Find<Slur>(music.GetStaveAt(0), TypeCode::Slur);
    ASSERT_EQ(slurs.size(), 1U);
    // The grace note and F#5 both stand at 256, so a position couldn't tell which of them the slur
    // ends on. The index can.
    EXPECT_EQ(slurs[0]->GetNoteIndex(true), 1);
}

// The shape of a head comes from the note style of the score. A slash whose stem is missing has a
// style of its own, so head and stem have to be read together.
TEST_F(MusicXMLImport, NotesKeepTheirHeads) {
    const auto drum = [](const std::string& more) {
        return "<note><unpitched><display-step>G</display-step><display-octave>5</display-octave>"
               "</unpitched><duration>12</duration><type>quarter</type>" +
               more + "</note>";
    };
    MusicXMLText text;
    text.Part("Drum Set")
        .Measure(drum("<notehead>x</notehead>") + drum("") +
                 drum("<stem>none</stem><notehead>slash</notehead>") +
                 drum("<notehead>circle-x</notehead>"));
    const std::unique_ptr<Score> score = Import(text.Get());
    const Bar& bar = *score->GetMusic().GetStaveAt(0).GetBarAt(1);
    const HouseStyle& house = score->GetMusic().GetHouseStyle();
    int16_t position = 0;
    for (const WChar* const head :
         {u"Cross", u"Normal", u"Beat without stem", u"Cross in circle"}) {
        const auto& chord = static_cast<const NoteRest&>(*bar.FindNoteRestCovering(position, 1));
        // The note holds an index into the styles of the house style. The test compares names
        // because the numbers depend on the order of that list.
        EXPECT_EQ(house.NoteStyles()[chord.Notes()[0].NoteStyle()]->GetName(), head);
        position += 256;
    }
}

// Also a guitar's, whose notes usually stand an octave higher, and a clarinet's in its key.
TEST_F(MusicXMLImport, NotesStandWhereTheFileHasThemUnlessItTransposes) {
    // A bass clef with an 8 below it, which by itself could suggest that the notes sound an octave
    // lower than they are written.
    const std::string clef = "<attributes><clef><sign>F</sign><line>4</line>"
                             "<clef-octave-change>-1</clef-octave-change></clef></attributes>";
    // Each name is tried with this clef and without it, and none of the files has a transpose
    // element. What the name or the clef suggests must not move G2.
    for (const char* const name : {"Bass Guitar", "Clarinet in Bb", "Flute"})
        for (const bool hasEight : {true, false}) {
            MusicXMLText text;
            text.Part(name).Measure((hasEight ? clef : "") + WriteNote("G2", "whole", 48));
            const std::unique_ptr<Score> score = Import(text.Get());
            const Stave& stave = score->GetMusic().GetStaveAt(0);
            EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:G2");
            const auto changes = Find<Transposition>(stave, TypeCode::Transposition);
            // The stave has a change of transposition even though it amounts to nothing. Its zero
            // steps make written and sounding notes the same for these names.
            ASSERT_EQ(changes.size(), 1U);
            EXPECT_EQ(changes[0]->GetDiatonic(PartSelection(), true), 0) << name;
        }
}

// A saxophone in D flat sounds in E, and not in F flat; a clarinet in E, in D flat.
TEST_F(MusicXMLImport, NotesAreSpelledAsTheKeyInWhichTheySound) {
    // Key and notes are given as written, the results as they sound. Five flats, a major sixth
    // lower, would be eight flats; twelve fifths further it is the four sharps of E, and Db5
    // becomes E4, not F flat. Four sharps, a minor third lower, would be seven, and come as five
    // flats. In the last case, one sharp becomes one flat and nothing has to be respelled.
    const struct {
        const char* key;
        const char* transposition;
        const char* notes;
        const char* sounding;
        int sharps;
    } cases[] = {
        {"-5", "<diatonic>-5</diatonic><chromatic>-9</chromatic>", "Db5 Gb5", "0:E4 512:A4", 4},
        {"4", "<diatonic>-2</diatonic><chromatic>-3</chromatic>", "E5 F#5", "0:Db5 512:Eb5", -5},
        {"1", "<diatonic>-1</diatonic><chromatic>-2</chromatic>", "G5 F#5", "0:F5 512:E5", -1},
    };
    for (const auto& each : cases) {
        const std::string notes = each.notes;
        // The two notes are separated by one blank, and each fills half of the bar.
        const size_t blank = notes.find(' ');
        MusicXMLText text;
        text.Part("Player").Measure(std::string("<attributes><key><fifths>") + each.key +
                                    "</fifths></key><transpose>" + each.transposition +
                                    "</transpose></attributes>" +
                                    WriteNote(notes.substr(0, blank), "half", 24) +
                                    WriteNote(notes.substr(blank + 1), "half", 24));
        const std::unique_ptr<Score> score = Import(text.Get());
        const Music& music = score->GetMusic();
        EXPECT_EQ(NotesOf(music, 0), each.sounding);
        // With a single part, its key is found on the system stave, once and as it sounds. Flats
        // count as negative sharps.
        const auto keys = Find<KeySignature>(music.GetSystemStave(), TypeCode::KeySignature);
        ASSERT_EQ(keys.size(), 1U);
        EXPECT_EQ(keys[0]->GetSharps(PartSelection()), each.sharps);
    }
}

// Files can tell the semitones alone. With an augmented unison, a piccolo in D flat that reads B
// major would read its notes a semitone too high.
TEST_F(MusicXMLImport, SemitonesAloneAreTheUsualInterval) {
    // Semitones and the steps expected for them. One semitone is a second, not an altered unison,
    // and eight are a minor sixth of five steps. Fourteen down are an octave of seven steps and a
    // major second of one, together -8.
    const std::pair<int, int> cases[] = {{1, 1}, {-1, -1}, {-2, -1}, {8, 5}, {-14, -8}};
    for (const auto& [semitones, steps] : cases) {
        MusicXMLText text;
        text.Part("Player").Measure(
            "<attributes><transpose><chromatic>" + std::to_string(semitones) +
            "</chromatic></transpose></attributes>" + WriteNote("C5", "whole", 48));
        const std::unique_ptr<Score> score = Import(text.Get());
        const Stave& stave = score->GetMusic().GetStaveAt(0);
        const auto changes = Find<Transposition>(stave, TypeCode::Transposition);
        ASSERT_EQ(changes.size(), 1U);
        EXPECT_EQ(changes[0]->GetDiatonic(PartSelection(), true), steps) << semitones;
    }
}

// From a flute to a clarinet, with nothing said of the key: it is the same on the page.
TEST_F(MusicXMLImport, PlayersWhoChangeTheirInstrumentKeepTheKeyThatTheyRead) {
    const std::string note = WriteNote("F#5", "whole", 48);
    MusicXMLText text;
    // The second measure has a new transposition but no key element.
    text.Part("Flute").Measure("<attributes><key><fifths>1</fifths></key></attributes>" + note);
    text.Measure("<attributes><transpose><diatonic>-1</diatonic><chromatic>-2</chromatic>"
                 "</transpose></attributes>" +
                 note);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Music& music = score->GetMusic();
    // The same F#5 is written twice. In the second bar it sounds a major second lower, as E5.
    EXPECT_EQ(NotesOf(music, 0), "0:F#5 | 0:E5");
    for (const int bar : {1, 2})
        EXPECT_EQ(music.GetStaveAt(0).GetPartStateAtBar({}, bar).GetDisplaySharps(), 1) << bar;
}

// From a clarinet in B flat to one in A, whose file has the new written key: nothing changes for
// the ear, and later keys of the score hold for it, too.
TEST_F(MusicXMLImport, AKeyThatSoundsOnIsNoKeySignature) {
    // The key is the written one. Two sharps a major second lower and three flats a minor third
    // lower both sound as C major.
    const auto attributes = [](int fifths, int steps, int semitones) {
        return "<attributes><key><fifths>" + std::to_string(fifths) +
               "</fifths></key><transpose><diatonic>" + std::to_string(steps) +
               "</diatonic><chromatic>" + std::to_string(semitones) +
               "</chromatic></transpose></attributes>";
    };
    const std::string whole = WriteNote("G4", "whole", 48);
    MusicXMLText text;
    text.Part("Flute").Measure("<attributes><key><fifths>0</fifths></key></attributes>" + whole);
    text.Measure(whole).Measure(whole);
    text.Part("Clarinet in Bb").Measure(attributes(2, -1, -2) + whole);
    text.Measure(attributes(-3, -2, -3) + whole); // C major
    text.Measure(attributes(2, -1, -2) + whole);
    const std::unique_ptr<Score> score = Import(text.Get());
    const Stave& clarinet = score->GetMusic().GetStaveAt(1);
    std::string keys;
    for (const auto* const key : Find<KeySignature>(clarinet, TypeCode::KeySignature))
        keys += std::to_string(key->GetBar()->GetIndex()) + ":" +
                std::to_string(key->GetSharps({})) + " ";
    // The one key stands at index 0, before the first bar, with no sharps. A key signature at bar
    // 2 or 3 would mean that the change of instrument was taken for a change of key.
    EXPECT_EQ(keys, "0:0 ");
}

// Files can give everything the same voice, or none.
TEST_F(MusicXMLImport, NotesThatSoundAtOnceUnderOneNumberAreVoicesOfTheirOwn) {
    const std::string back = "<backup><duration>48</duration></backup>";
    // Writes no voice number. Only the staff and the backups tell the notes apart.
    const auto note = [](const char* pitch, bool isWhole, int staff) {
        const std::string more = "<staff>" + std::to_string(staff) + "</staff>";
        return isWhole ? WriteNote(pitch, "whole", 48, more) : WriteNote(pitch, "half", 24, more);
    };
    const std::string rightHand = note("C5", false, 1) + note("E5", false, 1);
    // Each case has two measures and the expected text of each staff. The number of staves in the
    // file is taken from the size of that list.
    const struct {
        std::string first;
        std::string second;
        std::vector<const char*> staves;
    } cases[] = {
        // Both hands of a piano, of which one can be silent.
        {rightHand + back + note("C3", true, 2),
         "<forward><duration>48</duration></forward>" + back + note("D3", false, 2) +
             note("C3", false, 2),
         {"0:C5 512:E5 | 0:rest", "0:C3 | 0:D3 512:C3"}},
        // Two voices on one staff.
        {rightHand + back + note("C4", true, 1),
         note("C5", true, 1),
         {"0:C5 0:v2C4 512:E5 | 0:C5"}},
        // Pedals of an organ.
        {rightHand + back + note("C4", true, 2) + back + note("C2", true, 3),
         note("C5", true, 1) + back + note("D2", true, 3),
         {"0:C5 512:E5 | 0:C5", "0:C4 | 0:rest", "0:C2 | 0:D2"}},
    };
    for (const auto& [first, second, staves] : cases) {
        MusicXMLText text;
        text.Part("Player")
            .Measure("<attributes><staves>" + std::to_string(staves.size()) +
                     "</staves></attributes>" + first)
            .Measure(second);
        const std::unique_ptr<Score> score = Import(text.Get());
        // The loop below asks for as many staves as are expected, so a smaller number has to stop
        // the test here. std::ssize gives a signed number, like the one it is compared with.
        ASSERT_EQ(score->GetMusic().GetNumStaves(), std::ssize(staves));
        for (int i = 0; i < std::ssize(staves); ++i)
            EXPECT_EQ(NotesOf(score->GetMusic(), i), staves[static_cast<size_t>(i)]);
    }
}

// A stave has four; more can take turns.
TEST_F(MusicXMLImport, LateVoicesTakePlacesThatAreFreeInTheirBar) {
    const std::string back = "<backup><duration>48</duration></backup>";
    // Writes the voices one after another, with a backup between them but none before the first,
    // so that they all start at 0.
    const auto voices = [&](const std::vector<std::pair<int, const char*>>& notes) {
        std::string text;
        for (const auto& [voice, pitch] : notes)
            text += (text.empty() ? "" : back) + InVoice(voice, WriteNote(pitch, "whole", 48));
        return text;
    };
    MusicXMLText text;
    // The four voices of the first bars fill the stave: the highest is the first, the lowest the
    // second, and the two between them the third and fourth. In the last bar, voices 2, 3 and 4
    // are silent, so voice 5 takes the second place and voice 6 the third.
    text.Part("Choir")
        .Measure(voices({{1, "C6"}, {2, "A5"}, {3, "F5"}, {4, "C5"}}))
        .Measure(voices({{1, "C6"}, {2, "A5"}, {3, "F5"}, {4, "C5"}}))
        .Measure(voices({{1, "C6"}, {5, "D5"}, {6, "B4"}}));
    EXPECT_EQ(NotesOf(Import(text.Get())->GetMusic(), 0),
              "0:C6 0:v2C5 0:v3A5 0:v4F5 | 0:C6 0:v2C5 0:v3A5 0:v4F5 | 0:C6 0:v2D5 0:v3B4");
}

// Pedal marks can name the voice of the other hand.
TEST_F(MusicXMLImport, OnlyNotesDecideWhereAVoiceLives) {
    std::string pedals;
    // Eight marks name voice 1 together with staff 2, against a single note of that voice on staff
    // 1. If marks were counted like notes, the right hand would move to the lower staff.
    for (int i = 0; i < 8; ++i)
        pedals += "<direction><direction-type><pedal type='start'/></direction-type>"
                  "<voice>1</voice><staff>2</staff></direction>";
    MusicXMLText text;
    text.Part("Piano").Measure("<attributes><staves>2</staves></attributes>" +
                               InVoice(1, WriteNote("C5", "whole", 48, "<staff>1</staff>")) +
                               "<backup><duration>48</duration></backup>" + pedals +
                               InVoice(5, WriteNote("C3", "whole", 48, "<staff>2</staff>")));
    const std::unique_ptr<Score> score = Import(text.Get());
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:C5");
    EXPECT_EQ(NotesOf(score->GetMusic(), 1), "0:C3");
}

// The divisions change in the middle of a measure. A duration has to be read with the divisions
// that hold at its place, and they go on into the next measure.
TEST_F(MusicXMLImport, NewDivisionsCountWhereverTheyStand) {
    const std::string quavers = "<attributes><divisions>2</divisions></attributes>";
    MusicXMLText text;
    text.Part("Flute")
        .Measure("<note><rest/><duration>24</duration></note>" + quavers +
                 "<note><rest/><duration>2</duration></note>" + WriteNote("C5", "quarter", 2))
        .Measure("<forward><duration>4</duration></forward>" + WriteNote("D5", "half", 4));
    const std::unique_ptr<Score> score = Import(text.Get());
    // The first rest has 24 of the old 12 to a crotchet, 512 units. Read with the new 2, it would
    // last twelve crotchets. The next rest and C5 have 2 of the new ones, 256 each. In the second
    // bar, the skip of 4 is a half note.
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0: 512: 768:C5 | 512:D5");
}

// Durations can be those of a performance, or leave time for a grace note.
TEST_F(MusicXMLImport, AVoiceBeginsWithTheNotesThatHaveItsTime) {
    const std::string grace = "<note><grace/><pitch><step>D</step><octave>5</octave></pitch>"
                              "<voice>1</voice><type>eighth</type></note>";
    // A half note should have 24 divisions. With 21 and 20, the bar has 41, which would be about
    // 875 units instead of 1024.
    const std::string early = InVoice(1, WriteNote("C5", "half", 21));
    const std::string second = InVoice(1, WriteNote("E5", "half", 20));
    const auto back = [](int duration) {
        return "<backup><duration>" + std::to_string(duration) + "</duration></backup>";
    };
    const std::string half = InVoice(2, WriteNote("G4", "half", 20));
    // In the first case, the second G4 comes at 20 divisions and E5 at 21, but both belong at 512.
    // In the second, the backup of 20 from 41 leads to 21, exactly where E5 begins. In the third,
    // G4 has to start with C5, not with the grace note that comes before it.
    const struct {
        std::string measure;
        const char* notes;
    } cases[] = {
        {early + second + back(41) + half + half, "0:C5 0:v2G4 512:E5 512:v2G4"},
        {early + second + back(20) + half, "0:C5 512:E5 512:v2G4"},
        {grace + early + second + back(41) + half, "0:graceD5 0:C5 0:v2G4 512:E5"},
    };
    for (const auto& each : cases) {
        const std::unique_ptr<Score> score =
            Import(MusicXMLText().Part("Flute").Measure(each.measure).Get());
        // The written values, two halves, decide the length of the bar, not the sum of the
        // durations.
        EXPECT_EQ(score->GetMusic().GetBarLength(1), 1024);
        EXPECT_EQ(NotesOf(score->GetMusic(), 0), each.notes);
    }
}

// Three sharps can't stand before one note, so it takes the name of another step with the same
// sound.
TEST_F(MusicXMLImport, ThreeSharpsAreSpelledWithFewer) {
    std::string note = WriteNote("F#4", "whole", 48);
    // Changes the alteration in the finished text, which is 8 characters with its tag. F raised by
    // three semitones sounds as G sharp.
    note.replace(note.find("<alter>1"), 8, "<alter>3");
    const std::unique_ptr<Score> score = Import(MusicXMLText().Part("Flute").Measure(note).Get());
    EXPECT_EQ(NotesOf(score->GetMusic(), 0), "0:G#4");
}

} // namespace
