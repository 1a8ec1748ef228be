/*
 * Times trees of labelled nodes being written, read and searched, and a file stream used byte by
 * byte. Write and Read use the same tree, which looks like a score, and get the form as a number
 * that is cast to TreeNodeForm, so their results can be compared form by form.
 */
#include <benchmark/benchmark.h>

#include "core/files/disk_file.h"
#include "core/files/stream.h"
#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "core/tree/tree_node_writer.h"

namespace {

// Like the text form of a score: many small objects with the same few labels.
TreeNode MakeScoreLikeTree(int bars) {
    TreeNode root(u"Score");
    TreeNode* list = root.AddChild(u"Bars");
    for (int bar = 0; bar < bars; ++bar) {
        TreeNode* node = list->AddChild(u"");
        node->AddChild(u"Type", u"Bar");
        node->AddChild(u"Number", bar);
        for (int note = 0; note < 8; ++note) {
            TreeNode* item = node->AddChild(u"");
            item->AddChild(u"Type", u"NoteRest");
            item->AddChild(u"Position", note * 128);
            item->AddChild(u"Duration", 128);
            item->AddChild(u"Hidden", false);
        }
    }
    return root;
}

// A bar takes 43 nodes: itself, its 2 fields, and 8 notes of 5 nodes each. The root and the list
// of bars come on top.
constexpr int kBars = 10'000; // makes 430,000 nodes

void Write(benchmark::State& state) {
    const TreeNode tree = MakeScoreLikeTree(kBars);
    size_t bytes = 0;
    for (auto _ : state) {
        TextBuffer file;
        WriteTreeNode(tree, static_cast<TreeNodeForm>(state.range(0)), file);
        // Added up over the rounds, so it is already the total. Read has one length and multiplies
        // it by the iterations instead.
        bytes += file.Length();
    }
    state.SetBytesProcessed(static_cast<int64_t>(bytes));
}

void Read(benchmark::State& state) {
    TextBuffer file;
    WriteTreeNode(MakeScoreLikeTree(kBars), static_cast<TreeNodeForm>(state.range(0)), file);
    for (auto _ : state)
        benchmark::DoNotOptimize(ReadTreeNodeFromBytes(file.Chars(), file.Length()));
    state.SetBytesProcessed(static_cast<int64_t>(file.Length()) * state.iterations());
}

void AllForms(benchmark::internal::Benchmark* benchmark) {
    // DenseRange includes both ends, so the forms are 0, 1, 2 and 3.
    benchmark->Unit(benchmark::kMillisecond)->ArgName("form")->DenseRange(0, 3);
}
BENCHMARK(Write)->Apply(AllForms);
BENCHMARK(Read)->Apply(AllForms);

void FindEveryChildByLabel(benchmark::State& state) {
    TreeNode node;
    const int count = static_cast<int>(state.range(0));
    for (int i = 0; i < count; ++i)
        node.AddChild(String(i), i);
    // One round looks up each child once by its own label, and no two labels are equal. The time
    // per item shows how a lookup grows with the number of children.
    for (auto _ : state)
        for (int i = 0; i < count; ++i)
            benchmark::DoNotOptimize(node.FindChild(node.GetChild(i)->Label()));
    state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(FindEveryChildByLabel)->Arg(10)->Arg(1000)->Arg(100'000);

void StreamBytes(benchmark::State& state) {
    const DiskFile file = DiskFile::CreateTemporary();
    constexpr int kBytes = 1'000'000;
    for (auto _ : state) {
        // Truncating empties the file, so each round writes it from the start.
        Stream stream(file.GetPath(), kOpenIn | kOpenTruncate | kOpenBinary);
        for (int i = 0; i < kBytes; ++i)
            stream.Put(static_cast<char>(i));
        stream.Seek(0);
        // A negative answer ends the loop. The file has bytes of every value, so Get must answer
        // 255 as a positive number, or the reading would stop early.
        while (stream.Get() >= 0) {
        }
    }
    // Twice the bytes, because each is written once and read once.
    state.SetBytesProcessed(state.iterations() * 2 * kBytes);
    file.Delete();
}
BENCHMARK(StreamBytes)->Unit(benchmark::kMillisecond);

} // namespace
