/*
 * Times scripts that run over a large score. Each benchmark hands its script text to one helper,
 * which stores it in a member tree under the name Run and calls it with the score as the argument,
 * once per pass.
 */
#include "interpreter/script_members.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_rvalue_array.h"
#include "scripting/editable_script_object.h"
#include "scripting/script_run.h"
#include "scripting/script_score.h"
#include "support/big_score.h"

#include <benchmark/benchmark.h>

namespace {

void RunOnBigScore(benchmark::State& state, const String& run) {
    Score& score = big_score::Shared();
    skInterpreter interpreter;
    skInterpreter::SetCurrent(&interpreter);
    ScriptMembers members(u"P"_s, std::make_unique<TreeNode>());
    members.GetTree().AddChild(u"Run"_s, run);
    for (auto _ : state) {
        // Lives for one pass, as the result does. The script object is also made anew in each
        // pass, so its making is part of the time.
        const ScriptRun step(u"Step"_s);
        skRValue result;
        members.CallMethod(
            u"Run"_s, {skRValue(std::make_unique<EditableScriptObject>(ScriptScore::Of(score)))},
            result);
    }
}

// 3 s at most.
void CountNotes(benchmark::State& state) {
    RunOnBigScore(state, u"(score){ c = 0; for each NoteRest n in score { c = c + 1; } }"_s);
}
BENCHMARK(CountNotes)->Unit(benchmark::kMillisecond);

// 3 s at most.
void AddTenThousandNotes(benchmark::State& state) {
    // The notes lie 128 apart and the pitches go round from 60 to 71: i = 13 gives position 1664
    // and pitch 61.
    RunOnBigScore(state, u"(score){ s = score[0];"
                         u"for i = 0 to 10000 { s.AddNote(i * 128, 60 + i % 12, 128); } }"_s);
}
// One pass, because a second would add its notes to a score that holds those of the first.
BENCHMARK(AddTenThousandNotes)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace
