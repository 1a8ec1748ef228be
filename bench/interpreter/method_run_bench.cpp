/*
 * Times the script interpreter on methods written as source text. Run puts two methods into a
 * tree, Run and Called, and calls the first once in each pass; the loops that do the work are in
 * the script itself.
 */
#include "core/tree/tree_node.h"
#include "interpreter/script_members.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_rvalue_array.h"

#include <benchmark/benchmark.h>

namespace {

void Run(benchmark::State& state, const String& run, const String& called) {
    skInterpreter interpreter;
    // Set before any method is called.
    skInterpreter::SetCurrent(&interpreter);
    ScriptMembers members(u"P"_s, std::make_unique<TreeNode>());
    members.GetTree().AddChild(u"Run"_s, run);
    members.GetTree().AddChild(u"Called"_s, called);
    for (auto _ : state) {
        skRValue result;
        members.CallMethod(u"Run"_s, {}, result);
    }
}

// 1 s at most.
void MillionPasses(benchmark::State& state) {
    Run(state, u"(){ x = 0; for i = 0 to 1000000 { x = x + 1; } }"_s, u"(){ ; }"_s);
}
BENCHMARK(MillionPasses)->Unit(benchmark::kMillisecond);

// 0.5 s at most, for a method that is long, but returns at once.
void HundredThousandCalls(benchmark::State& state) {
    String called = u"(){ return 1;\n"_s;
    // These fifty lines stand after the return, so they are never carried out, such as value7 =
    // Length("text") + 7;
    for (int line = 0; line < 50; ++line)
        called += u"value" + String(line) + u" = Length(\"text\") + " + String(line) + u";\n";
    Run(state, u"(){ for i = 0 to 100000 { Called(); } }"_s, called + u"}");
}
BENCHMARK(HundredThousandCalls)->Unit(benchmark::kMillisecond);

} // namespace
