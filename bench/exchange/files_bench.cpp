// What files of other programs take: a score for an orchestra, and a long guitar part.
#include "core/settings/configuration_file.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "exchange/musicxml/musicxml_import_filter.h"
#include "exchange/musicxml_text.h"
#include "exchange/tab/tab_writer.h"
#include "score/bars/bar.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/default_instrument_list.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "support/program_folder.h"

#include <benchmark/benchmark.h>

#include <sys/resource.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

namespace {

constexpr int kQuavers = 8;

// Returns at once when the list is already filled, so each benchmark can call it whichever runs
// first.
void LoadInstruments() {
    if (GetDefaultInstruments().Count() > 0) return;
    const std::string path = ProgramFile("../../../resources/trees/142-instruments.tree");
    LoadDefaultInstruments(ReadConfigurationFile(String::FromUtf8(path.c_str())).get());
}

// Puts the same measure of eight quavers into each bar of each part, so the size of the file grows
// evenly with the bars: 40 parts of 2,000 bars hold 640,000 notes. Returns the path, and the
// caller deletes the file.
std::string WriteOrchestra(int bars) {
    constexpr int parts = 40;
    static const char* const pitches[kQuavers] = {"C4", "D4", "E4", "F4", "G4", "A4", "Bb4", "C5"};
    std::string measure;
    for (const char* const pitch : pitches)
        measure += WriteNote(pitch, "eighth", 6);
    MusicXMLText text;
    for (int part = 0; part < parts; ++part) {
        text.Part("Flute " + std::to_string(part + 1));
        for (int bar = 0; bar < bars; ++bar)
            text.Measure(measure);
    }
    // The number of bars is part of the name, as in orchestra500.xml, so files of different
    // lengths do not replace each other.
    const std::string path =
        std::filesystem::temp_directory_path() / ("orchestra" + std::to_string(bars) + ".xml");
    // The stream is a temporary: it is flushed and closed at the end of this statement, before
    // anybody opens the path.
    std::ofstream(path) << text.Get();
    return path;
}

// 500 bars of 40 parts, 160,000 notes: 8 s and 500 MB. Four times the bars: 4.5 times as long.
void ImportMusicXML(benchmark::State& state) {
    LoadInstruments();
    const std::string path = WriteOrchestra(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        // The filters and the request are made anew in each pass, and that small cost is timed as
        // well.
        ImportFilterList filters;
        filters.push_back(std::make_unique<MusicXMLImportFilter>());
        ImportRequest request;
        request.file = DiskFile(String::FromUtf8(path.c_str()));
        if (!ImportScore(filters, request)) state.SkipWithError("no score");
    }
    std::remove(path.c_str());
    rusage used{};
    // This is the peak of the whole process, which never falls: a run after a larger one shows the
    // larger figure. Linux gives it in kilobytes, hence the division by 1024.
    getrusage(RUSAGE_SELF, &used);
    state.counters["most MB"] = static_cast<double>(used.ru_maxrss) / 1024;
}
BENCHMARK(ImportMusicXML)->Arg(500)->Arg(2000)->Iterations(1)->Unit(benchmark::kMillisecond);

// 500 bars of quavers: 1 s.
void WriteTab(benchmark::State& state) {
    constexpr int bars = 500, length = 128;
    LoadInstruments();
    const std::unique_ptr<Score> score =
        MakeManuscriptPaper({u"Classical Gtr Standard tuning (no rhythms) [tab]"}, bars);
    const Stave& stave = score->GetMusic().GetStaveAt(0);
    // Read without a check, so the instrument named above must have a stave type with a tuning.
    const auto& tuning = *stave.GetInitialStaveType()->GetTuning();
    for (int bar = 1; bar <= bars; ++bar) {
        Bar& place = *stave.GetBarAt(bar);
        // Goes through a copy, because deleting from the list being walked would upset the loop.
        for (const auto& item : place.Items().Copy())
            if (item->TypeId() == TypeCode::BarRest) place.DeleteItemNoUndo(*item);
        for (int i = 0; i < kQuavers; ++i) {
            // The eight quavers take strings 0 to 5, then 0 and 1 again.
            const int string = i % 6;
            auto chord = std::make_shared<NoteRest>(static_cast<int16_t>(i * length), 1, length);
            // Counting up from the open string keeps the note playable on it: the last quaver is
            // 14 above string 1.
            Note note = Note::FromPitch(tuning[string] + 2 * i);
            note.SetStringNum(string);
            chord->BuildNotes().Insert(note);
            place.AddItem(std::move(chord));
        }
    }
    for (auto _ : state)
        benchmark::DoNotOptimize(TabWriter(score->GetMusic()).Write());
}
BENCHMARK(WriteTab)->Unit(benchmark::kMillisecond);

} // namespace
