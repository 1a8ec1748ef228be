// The big score as a MIDI file, and back.
#include "core/files/disk_file.h"
#include "core/progress_callback.h"
#include "document/import/import_host.h"
#include "document/import/midi_import_options.h"
#include "exchange/midi/midi_file_importer.h"
#include "exchange/midi/midi_file_writer.h"
#include "exchange/midi/xf_midi_file_writer.h"
#include "support/big_score.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

constexpr int kResolution = 480;

// The benchmarks here share this one path, so each write replaces the file before it. The
// temporary path string lives until the whole expression is done, which keeps c_str() valid for
// FromUtf8.
DiskFile GetFile() {
    return DiskFile(
        String::FromUtf8((std::filesystem::temp_directory_path() / "MIDI Bench.mid").c_str()));
}

// At most 5 s.
void WriteMIDIFile(benchmark::State& state) {
    // The writer is made in each pass, so what its constructor does is timed along with the
    // writing.
    for (auto _ : state)
        MIDIFileWriter(big_score::Shared().GetMusic(), {.exportResolution = kResolution})
            .Write(GetFile());
}
BENCHMARK(WriteMIDIFile)->Unit(benchmark::kMillisecond)->Iterations(1);

void WriteXFNotation(benchmark::State& state) {
    for (auto _ : state)
        XFMIDIFileWriter(big_score::Shared(), {.hasNotation = true}).WriteXFFile(GetFile());
}
BENCHMARK(WriteXFNotation)->Unit(benchmark::kMillisecond)->Iterations(1);

// At most 10 s for 2,000 bars, and 2.2 times as long for twice as many.
void OpenMIDIFile(benchmark::State& state) {
    // The number of bars is the argument, so this cannot use the shared score.
    const std::unique_ptr<Score> score = big_score::Make(static_cast<int>(state.range(0)));
    // Writes the file it is about to read, before the timing starts, so it does not depend on the
    // other benchmarks having run or on what they left at the path.
    MIDIFileWriter(score->GetMusic(), {.exportResolution = kResolution}).Write(GetFile());
    ImportHost& host = ImportHost::GetQuiet();
    const MIDIImportOptions options;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            MIDIFileImporter(GetFile(), options).Import(*host.ShowProgress(String()), host));
}
BENCHMARK(OpenMIDIFile)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace
