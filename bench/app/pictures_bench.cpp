// A page of an orchestra's score as a picture, and as a PDF for comparison.
#include "app/printing/print_job.h"
#include "document/pictures/graphics_export_filter.h"
#include "document/print_settings.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "support/big_score.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

// For the pictures and the PDF alike, so that their times can be compared.
constexpr int kBars = 20;

String TemporaryPath(const char* name) {
    return String::FromUtf8((std::filesystem::temp_directory_path() / name).c_str());
}

// Score and filters are made before the clock runs. Each round exports to the same path, so one
// file is left at the end.
void ExportPage(benchmark::State& state, const char* name, const SaveGraphicsOptions& options) {
    const std::unique_ptr<Score> score = big_score::Make(kBars);
    // options.format is the index into this list and must lie within it.
    const GraphicsExportFilterList filters = MakeGraphicsExportFilters();
    const DiskFile file(TemporaryPath(name));
    FontEmbeddingErrors errors;
    for (auto _ : state)
        filters[static_cast<size_t>(options.format)]->Export(
            {*score, PartSelection(), options, {}, file, errors});
    // The size after the last round, in millions of bytes, read before the file is deleted.
    state.counters["MB"] = static_cast<double>(file.GetSize()) / 1e6;
    file.Delete();
}

void PageAsPostScript(benchmark::State& state) {
    SaveGraphicsOptions options;
    // The one argument switches the preview and the cropping together, so their costs can't be
    // told apart here.
    options.hasPreview = options.isCropped = state.range(0);
    options.scale = 4;
    ExportPage(state, "page.eps", options);
}
BENCHMARK(PageAsPostScript)->ArgName("preview")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// As large as an A4 page with 600 dots to the inch.
void PageAsTiff(benchmark::State& state) {
    SaveGraphicsOptions options;
    options.format = 4;
    constexpr int width = 4960;
    // One bar is enough, as this score only tells the width of the page; ExportPage makes its own.
    const std::unique_ptr<Score> score = big_score::Make(1);
    const MusicOptions& rules = score->GetMusic().GetEngravingRules();
    // The wider the page, the smaller the scale, so the picture keeps its width: a page width of
    // 4960 gives 4, and one of 9920 gives 2.
    options.scale = width * 4.0f / static_cast<float>(rules.GetPageW(PartSelection()));
    options.isCropped = false;
    options.isBlackAndWhite = state.range(0);
    ExportPage(state, "page.tif", options);
}
BENCHMARK(PageAsTiff)->ArgName("black")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void PageAsPdf(benchmark::State& state) {
    const std::unique_ptr<Score> score = big_score::Make(kBars);
    PrintSettings settings;
    // Only the first page, to match the single page of the pictures.
    settings.SetRange(u"1");
    settings.SetAllPages(false);
    const String path = TemporaryPath("page.pdf");
    for (auto _ : state)
        PrintJob(*score, kFullScore).Run(settings, u"Page", path);
    DiskFile(path).Delete();
}
BENCHMARK(PageAsPdf)->Unit(benchmark::kMillisecond);

} // namespace
