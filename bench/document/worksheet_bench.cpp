// Sheets out of 200 questions.
#include "document/worksheets/worksheet_maker.h"
#include "document/worksheets/worksheet_questions.h"
#include "document/worksheets/worksheet_request.h"
#include "score/music_extras.h"
#include "score/music_summary.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "support/test_score.h"

#include "document/score.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kQuestions = 200;

// Writes a score of one stave to memory, with one bar for each question, so 200 bars make 200
// questions.
std::vector<uint8_t> MakeLibraryScore() {
    Score score;
    Music& music = score.GetMusic();
    BuildEmptyScore(music, 1, kQuestions);
    for (int bar = 1; bar <= kQuestions; ++bar) {
        Bar& place = *music.GetStaveAt(0).GetBarAt(bar);
        // The first item of the new bar makes way for the chords. The bar must have one, since the
        // iterator is read without a check.
        place.DeleteItemNoUndo(**place.Items().begin());
        // Each voice gets four chords of 256, at 0, 256, 512 and 768. The step depends on the bar:
        // 36 in bar 1, 35 in bar 8.
        for (const uint8_t voice : {1, 2})
            for (int i = 0; i < 4; ++i)
                place.AddItem(MakeChord(i * 256, {35 + bar % 8}, 256, voice));
    }
    MusicSummary::Worksheet& sheet = music.GetMusicSummary().worksheet;
    sheet.isDatafile = true;
    sheet.numQuestions = kQuestions;
    WorksheetOptions& options = music.GetExtras().worksheet;
    options.barsPerQuestion = 1;
    options.studentVoices = {true, false, false, false};
    ScoreOutMemory out{ScoreOutForm()};
    score.WriteDocument(out);
    return out.Finish();
}

// Both, with half of the questions: 1 s.
void MakeBothSheets(benchmark::State& state) {
    const std::vector<uint8_t> file = MakeLibraryScore();
    WorksheetRequest request;
    request.paperCode = 9;
    for (auto _ : state) {
        std::vector<int> questions;
        for (const WorksheetCopy copy : {WorksheetCopy::Students, WorksheetCopy::Teacher}) {
            // Each copy is made from a freshly read score, so the second does not start from what
            // MakeWorksheet did to the first.
            ScoreInStream stream(file);
            Score score(stream);
            // Chosen for the first copy and kept for the second, so that both sheets ask the same
            // 100 questions.
            if (questions.empty()) questions = ChooseQuestions(score.GetMusic(), kQuestions / 2);
            MakeWorksheet(score, request, questions, copy);
        }
    }
}
BENCHMARK(MakeBothSheets)->Unit(benchmark::kMillisecond);

} // namespace
