// A PDF of an orchestra's score. The argument is the number of bars, out of 2,000.
#include "app/printing/print_job.h"
#include "document/print_settings.h"
#include "layout/page.h"
#include "support/big_score.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

void PrintScore(benchmark::State& state) {
    const std::unique_ptr<Score> score = big_score::Make(static_cast<int>(state.range(0)));
    const std::string path = std::filesystem::temp_directory_path() / "big-score.pdf";
    const int pages = score->GetPages().GetPageCount(PartSelection()); // laid out before
    for (auto _ : state)
        PrintJob(*score, kFullScore).Run(PrintSettings(), u"Big", String::FromUtf8(path.c_str()));
    state.counters["pages"] = pages;
    state.counters["MB"] = static_cast<double>(std::filesystem::file_size(path)) / 1e6;
    std::filesystem::remove(path);
}
BENCHMARK(PrintScore)->Arg(100)->Arg(2000)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
