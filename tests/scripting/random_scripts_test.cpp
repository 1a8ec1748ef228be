// Scripts that give everything any value: nothing may break, and what can be undone is undone
// whole.
#include "document/score.h"
#include "score/undo/edit_history.h"
#include "scripting/editable_script_object.h"
#include "scripting/script_run.h"
#include "scripting/script_score.h"
#include "support/script_fixture.h"
#include "support/test_score.h"

#include "core/logging/errors.h"

#include <random>

namespace {

// "#" stands for a number. Each statement runs alone: an error ends it.
constexpr const char* kStatements[] = {
    "s.AddNote(#, #, #, #, #, #, #);",
    "b.AddNote(#, #, #, #, #);",
    "b.AddText(#, \"x\", #);",
    "b.AddText(#, \"~x\\\\n\\\\y\", \"text.system.tempo\");",
    "b.AddLine(#, #, #, #, #, #, #);",
    "b.AddLine(#, #, \"line.staff.slur.up\");",
    "b.AddLyric(#, #, \"la\", #, #);",
    "b.AddClef(#, \"clef.bass\");",
    "b.AddSymbol(#, #);",
    "b.AddKeySignature(#, #, #);",
    "b.AddBarNumber(#);",
    "b.Respace();",
    "b.BreakType = #;",
    "score.SystemStaff.NthBar(#).AddTimeSignature(#, #, #, #);",
    "score.SystemStaff.AddText(#, \"x\", \"text.system.tempo\");",
    "score.AddBars(# % 20);",
    "score.InsertBars(# % 20, #);",
    "score.SetBreakType(#, #);",
    "score.TransposingScore = #;",
    "s.Pan = #; s.Volume = #; s.Channel = #; s.BankHigh = #; s.Program = #;",
    "s.FullInstrumentName = #; s.ShowInFocusOnStaves = #;",
    "for each i in b { i.Dx = #; i.Dy = #; i.Color = #; i.Hidden = #; }",
    "for each Text t in score { t.Text = #; t.Style = #; }",
    "for each Slur l in score { l.Duration = #; }",
    "for each NoteRest n in score { n.Beam = #; n.SingleTremolos = #; n.DoubleTremolos = #; }",
    "for each NoteRest n in score { n.AddNote(#, #, #, #); n.SetArticulation(#, #); }",
    "for each NoteRest n in score { for each p in n { p.Accidental = #; p.Tied = #; } }",
    "for each NoteRest n in score { for each p in n { p.WrittenAccidental = #; p.NoteStyle = #; } "
    "}",
    "for each NoteRest n in score { n.RemoveNote(n[#]); n.FlipStem(); }",
    "for each Bar x in score { t = x[#]; t.ParentBar.NthBarObject(#); }",
    "Trace(s.CurrentKeySignature(#).AsText & score.SystemStaff.CurrentTimeSignature(#).Text);",
    "Trace(score.SystemCount(#) & score.NthStaff(#).BarCount);",
    "score.Redraw = #;",
};
// Besides small numbers there are values at the edges of what integer types hold: 127 and 128,
// 32767 as the largest in 16 bits, -32769 as one below the smallest, and 2147483647 as the largest
// in 32. 1023 to 1025 lie around the 1024 units of a whole note.
constexpr int kNumbers[] = {-2147483647, -32769, -1,    0,     1,     2,     3,         4,    7,
                            60,          64,     127,   128,   256,   512,   1023,      1024, 1025,
                            4000,        20000,  32512, 32767, 40000, 70000, 2147483647};

// Answers at once, so a script that opens a message box doesn't stop the test to wait for
// somebody.
int IgnoreMessage(const String&, const String&) {
    return 1;
}

class RandomScripts : public ScriptTest {
protected:
    RandomScripts() { SetMessageBoxHook(IgnoreMessage); }
    // The hook isn't part of the fixture, so it is taken out again before other tests run.
    ~RandomScripts() override { SetMessageBoxHook(nullptr); }

    // Each "#" gets a number drawn for itself, so one statement can mix small and huge values. The
    // loop ends because the digits put in contain no "#".
    std::string MakeStatement() {
        std::string text = kStatements[random() % std::size(kStatements)];
        for (size_t place; (place = text.find('#')) != std::string::npos;)
            text.replace(place, 1, std::to_string(kNumbers[random() % std::size(kNumbers)]));
        return text;
    }

    // The seed is fixed and the standard defines what mt19937 yields, so the same statements come
    // in the same order again.
    std::mt19937 random{1};
};

TEST_F(RandomScripts, CanBeUndone) {
    constexpr int scores = 12;
    constexpr int runs = 25;
    for (int i = 0; i < scores; ++i) {
        Score score;
        Music& music = score.GetMusic();
        BuildEmptyScore(music, 2, 4);
        const EditHistory& history = music.GetHistory();
        // The statements of one score build on each other: a later one meets whatever the earlier
        // ones left there.
        for (int run = 0; run < runs; ++run) {
            const std::string statement = MakeStatement();
            SCOPED_TRACE(statement);
            const std::string before = DumpScore(music);
            const int steps = history.UndoSteps().GetCount();
            {
                // The run has to end before the checks below, so it has a scope of its own.
                const ScriptRun step(u"Step"_s);
                Run(u"(score) { s = score[1]; b = s[2]; " + String::FromUtf8(statement.c_str()) +
                        u"}",
                    {skRValue(std::make_unique<EditableScriptObject>(ScriptScore::Of(score)))});
            }
            // Even a statement that an error stopped halfway must not leave an edit open.
            ASSERT_FALSE(history.IsEditing());
            // Without a new step, as after a statement that only traces, Undo would take back the
            // one before it.
            if (history.UndoSteps().GetCount() <= steps) continue;
            const std::string after = DumpScore(music);
            music.GetHistory().Undo();
            // However many items a loop changed, a single Undo has to take back all of it.
            ASSERT_EQ(DumpScore(music), before);
            music.GetHistory().Redo();
            ASSERT_EQ(DumpScore(music), after);
        }
        // Called while score still exists, as it is destroyed at the end of this pass.
        ScriptScore::Forget(score);
    }
}

} // namespace
