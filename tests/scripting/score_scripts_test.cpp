/*
 * Runs short scripts on scores held in memory and checks what they return, what message they put
 * up and what they leave in the music, the undo history and the listeners. A test first makes or
 * opens a score; RunOnScore then wraps a script body in a function, hands it the score as a script
 * object and gives the result back as text. Messages go to one shared string that RunOnScore
 * empties at its start, so a test has to read it before the next script. Where several scripts
 * shall count as one run, the test holds a ScriptRun of its own around them.
 */
#include "document/score.h"
#include "document/score_file.h"
#include "document/score_house_style.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/ensemble.h"
#include "score/lines/ritard_line.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/system_stave.h"
#include "score/undo/edit_history.h"
#include "scripting/editable_script_object.h"
#include "scripting/script_run.h"
#include "scripting/script_score.h"
#include "support/script_fixture.h"
#include "support/test_score.h"

#include "core/files/disk_file.h"
#include "core/logging/errors.h"
#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"

#include <optional>

namespace {

// Stands outside the fixture because the hook is a plain function with no object to write to. It
// holds the latest message only, so a test that expects one message would see a second one take
// its place.
String lastMessage;

// Takes the place of the message box, so that a script with a mistake does not wait for a user.
// The second parameter is dropped, and the caller gets 1 as the answer to its box.
int KeepMessage(const String& text, const String&) {
    lastMessage = text;
    return 1;
}

// Without a line break find gives npos and substr takes the whole text, so an empty or one-line
// message comes back as it is.
std::string FirstLine(const std::string& text) {
    return text.substr(0, text.find('\n'));
}

// Owns the score that the scripts work on and keeps the message hook set for as long as a test
// lives. GetMusic, IsRedrawn and RunOnScore dereference the score unchecked, so Open or MakeScore
// has to come first.
class ScoreScripts : public ScriptTest {
protected:
    ScoreScripts() { SetMessageBoxHook(KeepMessage); }
    // The hook is global and would outlast the test if it were not reset. Forget needs a living
    // score, and the member is destroyed only after this body, so the order holds. A test that has
    // reset the score itself leaves null here, hence the check.
    ~ScoreScripts() override {
        SetMessageBoxHook(nullptr);
        if (score) ScriptScore::Forget(*score);
    }

    // Takes the name without folder and ending. The path is relative, so the tests have to start
    // in the folder that holds data.
    void Open(const char* name) {
        const std::string path = std::string("data/Example Scores/") + name + ".vlm";
        ScoreInFile in(DiskFile(String::FromUtf8(path.c_str())));
        score = std::make_unique<Score>(in);
    }
    void MakeScore(int staves, int bars) {
        score = std::make_unique<Score>();
        BuildEmptyScore(score->GetMusic(), staves, bars);
    }

    // Variables: the score, its first stave, and the first bar of that.
    std::string RunOnScore(const char* body) {
        // Emptied first, so that an empty message afterwards means that this script was silent,
        // and not that an older text was left.
        lastMessage = String();
        // Staves are counted from 0 and bars from 1, so s is the first stave and b its first bar.
        // A score with no stave or no bar cannot be used here, as these lines run before the body.
        const String source = u"(score) { s = score[0]; b = s[1]; " + String::FromUtf8(body) + u"}";
        // Lives until the result has been computed, and ends the run on return. If the test holds
        // a ScriptRun already, this one is nested in it, and taking back or ending is up to the
        // outer one.
        const ScriptRun run(u"Step"_s);
        return Run(source,
                   {skRValue(std::make_unique<EditableScriptObject>(ScriptScore::Of(*score)))});
    }

    Music& GetMusic() { return score->GetMusic(); }

    // Whether its views learn of edits now.
    bool IsRedrawn() {
        // Finds out by trying: it joins the listeners, has the music send a notification and sees
        // whether that arrives. The other listeners of the score hear it as well, which matters to
        // a test that counts calls.
        class Listener : public ScoreCallback {
        public:
            void ScoreChanged(const EditContext&) override { isTold = true; }
            bool isTold = false;
        } listener;
        score->AddListener(listener);
        GetMusic().NotifyChanges(EditContext());
        // The listener lives on the stack, so it has to leave the score before the function
        // returns.
        score->RemoveListener(listener);
        return listener.isTold;
    }

    std::unique_ptr<Score> score;
};

// What stands in a tuplet has places of its own: outside it a note there would need tiny rests.
TEST_F(ScoreScripts, AddNotesOfTripletsWhereTheTripletStands) {
    MakeScore(1, 1);
    Bar& bar = *GetMusic().GetStaveAt(0).GetBarAt(1);
    // The refusal is a message and no script error, so the result stays empty and only lastMessage
    // tells of it.
    EXPECT_EQ(RunOnScore("b.AddNote(341, 64, 128);"), "");
    EXPECT_EQ(FirstLine(Narrow(lastMessage)), "Bar.AddNote - No note can begin at this position");
    // Three notes of 128 fill the time of two, which is 256 from position 256 on. Each takes 256 /
    // 3 = 85 in whole units, so the second begins at 256 + 85 = 341, the very place that was
    // refused before.
    BarEditor(bar, GetMusic().GetMeter(1), EditContext()).CreateTuplet(256, 1, 3, 2, 128);
    RunOnScore("b.AddNote(341, 64, 128);");
    EXPECT_TRUE(bar.FindNoteRestAt(341, 1)->HasNotes());
}

TEST_F(ScoreScripts, RewrittenBarsRememberStringsWhenTheUserWantsIt) {
    for (const bool keepsFingering : {false, true}) {
        MakeScore(1, 2);
        // 512 lies within the 768 units of a 3/4 bar, so the note is still in bar 1 at the same
        // position after the time signature has changed.
        RunOnScore("b.AddNote(512, 60, 256);");
        // Looks the note up anew at each call, so that no reference is held while the bars are
        // rewritten.
        const auto getNote = [&]() -> Note& {
            return GetMusic().GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(512, 1)->BuildNotes()[0];
        };
        getNote().SetStringNum(2);
        // The wish to keep fingerings is given to this outer run, since the one that RunOnScore
        // makes is told nothing of it.
        const ScriptRun run(u"Run"_s, keepsFingering);
        RunOnScore("score.SystemStaff[1].AddTimeSignature(3, 4, false, true);");
        EXPECT_EQ(getNote().StringNum(), keepsFingering ? 2 : kNoString);
    }
}

TEST_F(ScoreScripts, LeaveNoMarkOfAChangeWhenTheyAreTakenBack) {
    MakeScore(1, 1);
    for (const bool isKept : {false, true}) {
        // Cleared in each pass, as making the score or the pass before may have set the mark.
        score->SetModified(false);
        {
            // One change to a field of the score and one to a bar, so that both kinds have to be
            // taken back. The braces end the run before the mark is read.
            ScriptRun run(u"Run"_s);
            RunOnScore("score.Title = 1; b.AddClef(0, \"clef.bass\");");
            if (!isKept) run.TakeBack();
        }
        EXPECT_EQ(score->IsModified(), isKept);
    }
}

// A loop that never ends would fill the memory with what undoes it.
TEST_F(ScoreScripts, AskWhenTheyOutgrowTheHistory) {
    // Twenty changes are far more than the five actions the history may hold, so the question is
    // sure to come up within the loop.
    constexpr int most = 5, changes = 20;
    MakeScore(1, 1);
    EditHistory& history = GetMusic().GetHistory();
    for (const bool mayForget : {false, true}) {
        history.SetMaxActions(most);
        // Runs before the outer run begins and so makes a step of its own. It gives the title a
        // length of 1, the state to which a refused run has to return.
        RunOnScore("score.Title = \"x\";");
        int questions = 0;
        // The answer decides how the run goes on: true lets the history forget its steps, false
        // makes MayGoOn end the loop below.
        history.SetForgettingQuestion([&](const String&) {
            ++questions;
            return mayForget;
        });
        {
            ScriptRun run(u"Run"_s);
            for (int i = 0; i < changes && run.MayGoOn(); ++i)
                RunOnScore("score.Title = score.Title & \"x\";");
            // False in both passes: after a refusal the changes have been taken back, and after
            // consent nothing is left by which they could be.
            EXPECT_EQ(run.HasChanges(), false);
        }
        // The limit is passed again and again when the loop goes on, yet the user is asked once in
        // a run.
        EXPECT_EQ(questions, 1);
        // With consent each of the 20 changes adds one letter to the first, which makes 21. After
        // a refusal the title is back at 1.
        EXPECT_EQ(RunOnScore("return Length(score.Title);"),
                  std::to_string(mayForget ? changes + 1 : 1));
        // Consent costs the earlier step, too, so nothing can be undone. A refusal leaves that one
        // step in place.
        EXPECT_EQ(history.UndoSteps().GetCount(), mayForget ? 0 : 1);
    }
}

TEST_F(ScoreScripts, DrawLinesAsTheirRulesSay) {
    MakeScore(1, 1);
    RunOnScore("score.SystemStaff.NthBar(1).AddLine(0, 1024, \"line.system.tempo.rit\");"
               "b.AddLine(0, 1024, \"line.highlight\"); b.AddLine(0, 512, \"line.highlight\");");
    // The first highlight ends with the bar at 1024 and reads 1023, while the second ends within
    // the bar and keeps its 512.
    EXPECT_EQ(
        RunOnScore("t = \"\"; for each HighLight h in b { t = t & h.Duration & \" \"; } return t;"),
        "1023 512 ");
    // Looked up by its type code, which is what makes the static_cast below valid. The assertion
    // comes between them because the pointer is null when there is no such line.
    const Item* const line =
        GetMusic().GetSystemStave().GetBarAt(1)->FindItem(TypeCode::RitardLine, 0, 0);
    ASSERT_TRUE(line);
    // The script names no tempo, so 70 is what the line gets when it is added in this way.
    EXPECT_EQ(static_cast<const RitardLine*>(line)->GetFinalTempo(), 70);
}

TEST_F(ScoreScripts, AddLinesToAVoiceAndTextsByTheNumberOfTheirStyle) {
    MakeScore(1, 1);
    // The last argument of AddLine is the voice. Reading VoiceNumber back from the new object
    // shows that 2 reached the line and did not fall back to another voice.
    for (const char* style : {"staff.hairpin.crescendo", "staff.slur.up", "highlight"}) {
        const std::string add =
            std::string("x = b.AddLine(0, 512, \"line.") + style + "\", 0, 0, 2);";
        EXPECT_EQ(RunOnScore((add + "return x.VoiceNumber;").c_str()), "2") << style;
    }
    // 0 is no number of a style.
    EXPECT_EQ(RunOnScore("score.SystemStaff.NthBar(1).AddText(0, \"no\", 0); n = \"\";"
                         "score.SystemStaff.NthBar(1).AddText(0, \"yes\", 5);"
                         "for each SystemTextItem t in score.SystemStaff { n = n & t.Text; }"
                         "return n;"),
              "yes");
}

// The full score shows the new staves where they have music.
TEST_F(ScoreScripts, AddSignsAtTheirPlacesInTheScoreAndInThePart) {
    MakeScore(1, 1);
    Music& music = GetMusic();
    // The temporary ScopedEdit ends with this statement, so the part is finished before a script
    // run begins.
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(0)}, ScopedEdit(music, u"Part"_s));
    for (const char* const source :
         {"b.AddText(0, \"dolce\", \"text.staff.expression\");", "b.AddLyric(0, 256, \"la\");",
          "b.AddText(0, \"arco\", \"text.staff.technique\");",
          "b.AddLine(0, 512, \"line.staff.hairpin.crescendo\");"}) {
        // Holds the height from the run in the full score first and the one from the run in the
        // part second.
        std::vector<int> heights;
        for (const int32_t shown : {kFullScore, part}) {
            const ScriptRun outer(u"Add"_s);
            // Set on the outer run before the script starts, so that the nested run of RunOnScore
            // works in the chosen part.
            ScriptRun::GetCurrent()->SetPart(*score, shown);
            RunOnScore(source);
            Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
            // Notes and rests are skipped. The item added in the pass before has been deleted, so
            // the first one left is that of this script.
            const auto added = std::ranges::find_if(
                bar.Items(), [](const Item* item) { return !item->IsRhythmic(); });
            ASSERT_NE(added, bar.Items().end()) << source;
            heights.push_back((*added)->GetDy(PartSelection()));
            // Wherever the sign was added, it has to stand at the same height in both views.
            EXPECT_EQ(heights[0], (*added)->GetDy(PartSelection(part)));
            // Makes room for the next pass, which would otherwise find this item again.
            bar.DeleteItemNoUndo(**added);
        }
        // If the height were 0, the comparisons would also hold for signs that nobody had placed.
        EXPECT_NE(heights[0], 0) << source;
        EXPECT_EQ(heights[0], heights[1]) << source;
    }
}

TEST_F(ScoreScripts, AddInstrumentsToTheirPartAlone) {
    // The script asks for a flute by name, so the catalogue has to be loaded before it runs.
    LoadInstrumentsAndEnsembles(
        ReadConfigurationFile(u"resources/trees/141-ensembles.tree").get(),
        ReadConfigurationFile(u"resources/trees/142-instruments.tree").get());
    MakeScore(1, 2);
    Music& music = GetMusic();
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(0)}, ScopedEdit(music, u"Part"_s));
    {
        ScriptRun run(u"Run"_s);
        // Has to come before the script, as CreateInstrument reads the part from the run and not
        // from its arguments.
        run.SetPart(*score, part);
        EXPECT_EQ(RunOnScore("return score.CreateInstrument(\"Flute\", true) & score.StaffCount;"),
                  "true2");
    }
    // An assertion, because the next line reads stave 1 and must not do so when it was not made.
    ASSERT_EQ(music.GetNumStaves(), 2);
    const Bar& bar = *music.GetStaveAt(1).GetBarAt(1);
    // The new stave has no music yet, so its bar shows it in the part but leaves it hidden in the
    // full score.
    EXPECT_TRUE(bar.MakesStaveVisible(PartSelection(part)));
    EXPECT_FALSE(bar.MakesStaveVisible(PartSelection()));
}

TEST_F(ScoreScripts, CountTheNotesOfAScore) {
    Open("Piano Sonata");
    // A NoteRest without notes counts as a rest. The lowest pitch starts at 127 and the highest at
    // 0, so that the first note replaces both. The result lists notes, chords, rests, tuplets,
    // slurs, lowest, highest and sum: 132 notes in 118 chords and 1 rest, which makes 119
    // NoteRests.
    EXPECT_EQ(RunOnScore(R"(
        notes = 0; chords = 0; rests = 0; tuplets = 0; slurs = 0; sum = 0; low = 127; high = 0;
        for each NoteRest n in score {
            if (n.NoteCount = 0) { rests = rests + 1; } else { chords = chords + 1; }
            for each note in n {
                notes = notes + 1;
                sum = sum + note.Pitch;
                if (note.Pitch < low) { low = note.Pitch; }
                if (note.Pitch > high) { high = note.Pitch; }
            }
        }
        for each Tuplet t in score { tuplets = tuplets + 1; }
        for each Slur s in score { slurs = slurs + 1; }
        return notes & " " & chords & " " & rests & " " & tuplets & " " & slurs & " " & low & " "
               & high & " " & sum;)"),
              "132 118 1 32 4 30 71 7532");
}

TEST_F(ScoreScripts, AddToTheMusicThatTheyWalk) {
    Open("Piano Sonata");
    const std::string notes = R"(
        t = ""; for each NoteRest n in score { t = t & n.Position & ":" & n.NoteCount & " "; }
        return t;)";
    // Position and note count of each NoteRest, kept as text to show later that the added texts
    // moved and removed none.
    const std::string before = RunOnScore(notes.c_str());
    // Adds to each bar while the script is still walking it. One text for each of the 119
    // NoteRests shows that none was skipped or met twice.
    EXPECT_EQ(RunOnScore(R"(
        for each stave in score {
            for each NoteRest n in stave {
                b = n.ParentBar;
                b.AddText(n.Position, "x", "text.staff.technique");
            }
        }
        count = 0;
        for each Text t in score { if (t.Text = "x") { count = count + 1; } }
        return count;)"),
              "119");
    EXPECT_EQ(RunOnScore(notes.c_str()), before);
    // Each text met adds another one, so a walk that also took in the new ones would never end.
    // Coming back with 1 is the whole point here.
    EXPECT_EQ(RunOnScore("for each Text t in score { t.ParentBar.AddText(t.Position, t.Text, "
                         "t.StyleId); } return 1;"),
              "1");
}

TEST_F(ScoreScripts, AreOneStepToUndo) {
    Open("Chorale");
    Music& music = GetMusic();
    const EditHistory& history = music.GetHistory();
    // The dump turns the score into text, so that one comparison covers everything that it writes
    // out.
    const std::string before = DumpScore(music);
    RunOnScore("for each NoteRest n in score { n.Color = 255; }");
    // Many notes change colour, but one run makes one step, so a single Undo has to bring back the
    // old dump.
    ASSERT_EQ(history.UndoSteps().GetCount(), 1);
    EXPECT_NE(DumpScore(music), before);
    music.GetHistory().Undo();
    EXPECT_EQ(DumpScore(music), before);

    // Notes cannot be taken back: the step goes, and all before it.
    RunOnScore("for each NoteRest n in score { n.Color = 255; } score[0].AddNote(0, 60, 256);");
    EXPECT_EQ(history.UndoSteps().GetCount(), 0);
    EXPECT_EQ(history.RedoSteps().GetCount(), 0);
    // The script adds a note in the midst of an open step. That step has to be closed as well as
    // dropped, or the next edit would find it still open.
    EXPECT_FALSE(history.IsEditing());

    // The title opens a step before the division fails, so the error comes at a time when there is
    // something to close.
    RunOnScore("score.Title = \"A\"; x = 1 / 0;");
    EXPECT_FALSE(history.IsEditing()) << "an error ends the run, too";
}

TEST_F(ScoreScripts, ReadAndWriteObjects) {
    // The cases run in order on this one score and build on each other. The first sees 3 bars on
    // each of 2 staves, a later one adds a note at 10 * 1024 + 512, in bar 11, and the case after
    // it still counts 11 bars.
    MakeScore(2, 3);
    // A case without a message demands that no box comes up. Results are values strung together:
    // 60C202562 is pitch 60, name C, bar 2, position 0, duration 256 and beam 2. The position 1024
    // given to the stave counts from its beginning, so it is the start of bar 2.
    const struct {
        const char* body;
        const char* result;
        const WChar* message = u"";
    } cases[] = {
        {"t = \"\"; for each Bar b in score { t = t & b.ParentStaff.StaffNum & b.BarNumber & \" "
         "\"; }"
         " return t;",
         "11 21 12 22 13 23 "},
        {"return score.StaffCount & s.BarCount & b.Type & score.PageCount;", "23Bar1"},
        {"return score[2];", "P::Run:0-Cannot get an array member\n"},
        {"n = score[0].AddNote(1024, 61, 256); c = n.ParentNoteRest; n.Accidental = 0;"
         "return n.Pitch & n.Name & c.ParentBar.BarNumber & c.Position & c.Duration & c.Beam;",
         "60C202562"},
        {"n = b.AddNote(0, 64, 256); n.ParentNoteRest.AddNote(60, false); t = \"\";"
         "for each x in n.ParentNoteRest { t = t & x.Pitch & \" \"; } return t & "
         "n.ParentNoteRest[1]"
         ".Name;",
         "60 64 E"},
        {"n = b.AddNote(0, 128, 256); return IsObject(n);", "false",
         u"Bar.AddNote - Parameter out of range"},
        {"b.AddNote(5000, 60, 256);", "", u"Bar.AddNote - Parameter out of range"},
        // Bars are added for what lies behind the last one.
        {"score[1].AddNote(10 * 1024 + 512, 60, 512); return score[0].BarCount;", "11"},
        {"score[1].AddNote(20 * 1024, 60, 0); return score[0].BarCount;", "11",
         u"Stave.AddNote - Parameter out of range"},
        {"c = b.AddClef(512, \"clef.bass\"); return c.StyleId;", "clef.bass"},
        {"c = b.AddClef(b.Length, \"clef.bass\"); return c.Dx < 0;", "true"},
        {"b.AddKeySignature(0, -3, false); k = score[1].CurrentKeySignature(2); "
         "return k.Sharps & k.AsText & k.Major;",
         "-3Cfalse"},
        {"b.AddKeySignature(0, 8, false);", "P::Run:0-Method AddKeySignature not found\n",
         u"Score.AddKeySignature - Parameter out of range"},
        {"score.SystemStaff[1].AddTimeSignature(4, 3, false, false); "
         "return score.SystemStaff.CurrentTimeSignature(1) = null;",
         "true", u"Bar.AddTimeSignature - Parameter out of range"},
        {"score.SystemStaff[2].AddTimeSignature(6, 8, false, true); "
         "return score.SystemStaff.CurrentTimeSignature(2).Numerator & s.NthBar(2).Length;",
         "6768"},
        {"l = b.AddLine(0, 1024, \"line.staff.slur.up\"); "
         "return l.Type & l.Duration & l.EndBarNumber & l.IsALine;",
         "Slur10242true"},
        {"l = b.AddLine(0, 40000, \"line.staff.plain\"); l.Duration = 39999; "
         "return l.Duration > 8000;",
         "true"},
        {"t = b.AddText(0, \"dolce\", \"text.staff.expression\"); t.ColorGreen = 300; "
         "t.ColorRed = -5; return t.Text & t.Color & t.StyleId;",
         "dolce65280text.staff.expression"},
        {"y = b.AddLyric(0, 256, \"la\"); y.SyllableType = 2; return y.SyllableType & "
         "y.Text;",
         "1la"},
        {"s.MuteMode = 0; s.Channel = 17; return s.MuteMode & s.Channel;", "01",
         u"Stave.Channel - Parameter out of range"},
        {"score.Title = \"A\"; return score.Title & score.TransposingScore;", "Atrue"},
        {"score.InsertBars(1, -5);", "true", u"Score.InsertBars - Parameter out of range"},
        // Before music in another time they have that of their place.
        {"score.SystemStaff[5].AddTimeSignature(3, 4, false, true); score.InsertBars(1, 2); "
         "return s.NthBar(2).Length & score.SystemStaff.NthBar(11).Length;",
         "1024768"},
        {"b.BreakType = 4; return b.BreakType;", "4"},
        {"score.Redraw = false; score.Redraw = false; score.AddBars(1); return score.PageCount;",
         "2"},
        {"return score.Save();", "false"},
        {"s.SetSound(\"Flute\");", "P::Run:0-Method SetSound not found\n",
         u"Stave.SetSound - Parameter out of range"},
        {"score.EnablePelluxPrinting = true; score.SetDMBKey(7); "
         "return score.EnablePelluxPrinting & score.DMBKey;",
         "true7"},
        {"return score.ApplyStyle(\"No such style\", \"TEXT\");", "false"},
        {"score.ClearSelection(); return score.Selection.IsPassage & score.Selection.TopStaff;",
         "P::Run:0-Cannot get field TopStaff\n"},
        {"score.SystemStaff.NthBar(0).AddTimeSignature(3, 4, true, true); "
         "return s.NthBar(1).Length;",
         "768"},
    };
    // Colours are held within 0 to 255: green 300 becomes 255 and red -5 becomes 0, so the colour
    // reads 255 * 256 = 65280. A 6/8 bar is 6 * 128 = 768 long, which after the numerator gives
    // 6768.
    for (const auto& each : cases) {
        EXPECT_EQ(RunOnScore(each.body), each.result) << each.body;
        // Later lines of a message name the call and its place in the script, so only the first is
        // compared.
        EXPECT_EQ(FirstLine(Narrow(lastMessage)), Narrow(each.message)) << each.body;
    }
    // One of the cases sets Redraw to false twice and never back to true, so it is the end of its
    // run that has to restore it.
    EXPECT_TRUE(IsRedrawn()) << "redrawing goes on after the run";
}

// Bars can be selected there.
TEST_F(ScoreScripts, FindNoPassageInAScoreWithoutInstruments) {
    MakeScore(0, 2);
    const ScriptRun run(u"Step"_s);
    GetMusic().GetSelectionList().SelectRange(SelectionRange(GetMusic(), 1), EditContext());
    // RunOnScore is of no use here, as its opening s = score[0] would fail without a stave. This
    // script takes the score alone.
    const String source =
        u"(score) { return score.Selection.IsPassage & score.Selection.TopStaff; }"_s;
    EXPECT_EQ(
        Run(source, {skRValue(std::make_unique<EditableScriptObject>(ScriptScore::Of(*score)))}),
        "P::Run:0-Cannot get field TopStaff\n");
}

TEST_F(ScoreScripts, KnowTheKeyOfAPiece) {
    Open("String Quartet");
    // Four answers of one sharp each, strung together: initial and current key, from the first
    // stave and from the system stave.
    EXPECT_EQ(RunOnScore("x = score.SystemStaff; return s.InitialKeySignature.Sharps & "
                         "s.CurrentKeySignature(1).Sharps & x.InitialKeySignature.Sharps & "
                         "x.CurrentKeySignature(2).Sharps;"),
              "1111");
}

TEST_F(ScoreScripts, TellAMistakeOnceWithItsValues) {
    MakeScore(1, 1);
    RunOnScore("\nfor i = 300 to 303 { b.AddNote(0, i, 256); }");
    EXPECT_EQ(Narrow(lastMessage),
              "Bar.AddNote - Parameter out of range\nBar.AddNote(0, 300, 256)\nP::Run, line 1");
}

TEST_F(ScoreScripts, TakeOverHouseStyles) {
    // Looks both styles up by name. An unknown name adds nothing to the result, so an empty string
    // means that neither is there.
    constexpr const char* look = "return score.TextStyleId(\"My Technique\") & "
                                 "score.LineStyleId(\"My Slur\");";
    MakeScore(1, 1);
    HouseStyle& house = GetMusic().GetHouseStyle();
    // The styles are renamed but keep their identifiers, so the name tells whether the style came
    // from the file.
    house.TextStyles().Find(StyleId(u"text.staff.technique"))->SetName(u"My Technique");
    house.LineStyles().Find(StyleId(u"line.staff.slur.up"))->SetName(u"My Slur");
    const DiskFile file = DiskFile::CreateTemporary(u"lib");
    ScoreOutFile out(file);
    WriteHouseStyle(out, *score);
    // Closed before ApplyStyle opens the same file by its path.
    out.Close();

    // MakeScore is about to replace this score, so the script side lets go of it while it still
    // exists.
    ScriptScore::Forget(*score);
    MakeScore(1, 1);
    // Left open after the comma: each use adds the kind of style and the closing bracket.
    const String apply = u"score.ApplyStyle(\"" + file.GetPath() + u"\", ";
    EXPECT_EQ(RunOnScore(look), "");
    // Takes over text styles alone, so the name of the line style is still unknown afterwards. The
    // kind may be written in small or in capital letters, as the next call shows.
    RunOnScore(Narrow(apply + u"\"text\");").c_str());
    EXPECT_EQ(RunOnScore(look), "text.staff.technique");
    EXPECT_EQ(RunOnScore(Narrow(u"return " + apply + u"\"LINES\");").c_str()), "true");
    EXPECT_EQ(RunOnScore(look), "text.staff.techniqueline.staff.slur.up");
    // Each ApplyStyle was a run and thus a step of its own. The lookups between them change
    // nothing and add no step, so two are enough.
    GetMusic().GetHistory().Undo(2);
    EXPECT_EQ(RunOnScore(look), "");
    file.Delete();
}

TEST_F(ScoreScripts, ShowWhatTheyDidWhenTheyAskOrSave) {
    // Counts the notifications, to tell whether changes are held back or passed on.
    class Listener : public ScoreCallback {
    public:
        void ScoreChanged(const EditContext&) override { ++changes; }
        int changes = 0;
    } listener;
    MakeScore(1, 2);
    score->AddListener(listener);
    {
        // Held open across the whole block, so that the state during the run can be looked at from
        // outside.
        ScriptRun run(u"Step"_s);
        Run(u"(score) { score.Redraw = false; score.Title = \"A\"; score.AddBars(1); }"_s,
            {skRValue(std::make_unique<EditableScriptObject>(ScriptScore::Of(*score)))});
        // Two changes were made, but the script had turned redrawing off, so no listener has heard
        // of them yet.
        EXPECT_EQ(listener.changes, 0);
        {
            // While the pause lives, redrawing is on and the listeners learn what was held back.
            // Its end restores what the script had chosen.
            const ScriptPause pause;
            EXPECT_GT(listener.changes, 0);
            EXPECT_TRUE(IsRedrawn());
        }
        EXPECT_FALSE(IsRedrawn()) << "redrawing stays off";
        // Closes the changes made so far before the mark is cleared. The end of the run then finds
        // nothing new and must not mark the score as modified again.
        run.EndStep(*score);
        score->SetModified(false);
        EXPECT_FALSE(IsRedrawn());
    }
    EXPECT_FALSE(score->IsModified()) << "nothing was changed after it was saved";
    EXPECT_TRUE(IsRedrawn());
    // The listener goes with the test body, but the score lives on in the fixture, so it must not
    // keep the pointer.
    score->RemoveListener(listener);
}

TEST_F(ScoreScripts, ReadAndWriteHitPoints) {
    MakeScore(1, 3);
    // Each case goes on with the points that the one before left. Points are sorted by time, and
    // equal times keep the order of their making, so C at 1500 gets index 2 behind B. Moving A
    // from 1000 to 2500 puts it last, and a shift by -1507 turns the first time, 1500, into -7.
    const struct {
        const char* body;
        const char* result;
    } cases[] = {
        {"h = score.HitPoints; h.CreateHitPoint(1500, \"B\"); h.CreateHitPoint(1000, \"A\");"
         "return h.CreateHitPoint(1500, \"C\") & h.NumChildren;",
         "23"},
        {"h = score.HitPoints; t = \"\"; for each p in h { t = t & p.Label & p.Time & \" \"; }"
         "return t;",
         "A1000 B1500 C1500 "},
        {"p = score.HitPoints[0]; p.Time = 2500; q = score.HitPoints[2];"
         "return q.Label & q.Bar & (q.Position > 0);",
         "A2true"},
        {"h = score.HitPoints; h.ShiftTimes(-1507); p = h[0]; return p.Time;", "-7"},
        {"score.HitPoints.Remove(\"0\");", "P::Run:0-Method Remove not found\n"},
        {"score.HitPoints.Remove(3);", "P::Run:0-Not enough hitpoints"},
        {"return score.HitPoints[-1];", "P::Run:0-Cannot get an array member\n"},
        {"h = score.HitPoints; p = h[2]; h.Clear(); return p.Time;",
         "P::Run:0-Not enough hitpoints"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(RunOnScore(each.body), each.result) << each.body;
    // The last case cleared the list before it failed, and that is still a step. Undoing it brings
    // the three points back.
    GetMusic().GetHistory().Undo();
    EXPECT_EQ(RunOnScore("return score.HitPoints.NumChildren;"), "3");
}

TEST_F(ScoreScripts, KnowWhenTheirObjectIsGone) {
    constexpr const char* kGone = "P::Run:0-The object is no longer in an open score\n";
    MakeScore(1, 2);
    // RemoveNote takes the added note 64 away, but refuses c, which is the NoteRest itself. The
    // first note remains, hence the count of 1.
    EXPECT_EQ(
        RunOnScore("n = b.AddNote(0, 60, 256); c = n.ParentNoteRest; "
                   "m = c.AddNote(64); c.RemoveNote(m); c.RemoveNote(c); return c.NoteCount;"),
        "1");
    EXPECT_EQ(FirstLine(Narrow(lastMessage)), "NoteRest.RemoveNote - Parameter out of range");

    // Declared outside the block, so that the script object outlives the run in which it was
    // fetched.
    skRValue bar;
    {
        const ScriptRun run(u"Step"_s);
        skRValue stave;
        EditableScriptObject whole(ScriptScore::Of(*score));
        ASSERT_TRUE(whole.GetArrayMember(0, String(), stave));
        // Bars count from 1, so 2 is the second bar, the one deleted below.
        ASSERT_TRUE(stave.GetObject()->GetArrayMember(2, String(), bar));
    }
    // As a global of the interpreter the bar can be reached by later scripts that never fetched it
    // themselves.
    interpreter.SetGlobal(u"kept"_s, bar);
    EXPECT_EQ(RunOnScore("return kept.BarNumber;"), "2");
    {
        const ScopedEdit edit(GetMusic(), u"Delete"_s);
        GetMusic().DeleteBars(2, 1, edit);
    }
    // Asked once while the deletion can still be undone and once after the history is emptied. The
    // script has to get the same plain error both times.
    EXPECT_EQ(RunOnScore("return kept.BarNumber;"), kGone);
    GetMusic().GetHistory().Clear();
    EXPECT_EQ(RunOnScore("return kept.BarNumber;"), kGone);
    // Forget comes first, as it needs the score. The destructor of the fixture then finds null and
    // skips its own call.
    ScriptScore::Forget(*score);
    score.reset();
    const ScriptRun run(u"Step"_s);
    // Run is called directly, because RunOnScore would reach for the score that is gone.
    EXPECT_EQ(Run("return kept.BarNumber;"), kGone);
}

} // namespace
