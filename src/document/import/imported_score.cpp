/*
 * Prepares a score for music from a foreign file, and completes it once the music is in. First a
 * paper is emptied, or a blank score made, and given its page. After the importer has filled it,
 * the finishing steps run over the whole score: bar starts, strings, spacing, rehearsal marks and
 * then the line breaks. That order counts, as lines are measured with the spacing they will have.
 */
#include "document/import/imported_score.h"

#include "document/blank_score.h"
#include "document/import/page_setup.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "layout/layout_source.h"
#include "layout/system.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bit_mask192.h"
#include "score/edits/item_state.h"
#include "score/edits/respacer.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <numeric>
#include <vector>

static void RemoveMusic(Music& music) {
    const EditContext building;
    InstrumentList& instruments = music.GetInstruments();
    // Each removal shortens the list, so the first instrument is taken until none is left.
    while (instruments.GetInstruments().Count() > 0)
        instruments.Remove(instruments.GetInstruments()[0], building);
    const int count = music.GetNumBars();
    // The new bar goes in first, so that the music is never without one. The old bars then begin
    // at 2, and `count` was taken before, so it doesn't include the new one.
    music.AddBars(1, 1, kWholeNote, building);
    music.DeleteBars(2, count, building);
}

std::unique_ptr<Score> MakeScoreForImport(const PageSetup& setup, const FretPreferences& frets,
                                          std::unique_ptr<Score> paper) {
    std::unique_ptr<Score> score = std::move(paper);
    if (score) {
        RemoveMusic(score->GetMusic());
    } else {
        score = MakeBlankScore();
        // Only a blank score gets these rules; a paper keeps its own.
        SetRulesOfNewScores(score->GetMusic().GetEngravingRules());
    }
    // Comes after both cases, so that the chosen page replaces that of the paper too.
    setup.Apply(*score, EditContext());
    score->GetMusic().GetExtras().frets = frets;
    score->GetScoreOptions().ResetViewState(PartSelection());
    return score;
}

static void PlaceRehearsalMarks(Music& music) {
    // Bar 0 is searched as well, ahead of the music's own bars, which count from 1.
    for (int bar = 0; bar <= music.GetNumBars(); ++bar)
        for (Item* const item : music.GetSystemStave().GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::RehearsalMark)
                item->ResetPosition(BitMask192::All(), GetStateAt(*item, PartSelection()),
                                    item->GetBar()->Context(EditContext()), true, false);
}

// Notes can stand somewhat closer than they ask for, and words a little.
static bool IsReadable(const System& line) {
    return line.GetWantedWidth() <= line.GetWidth() * 7 / 6 &&
           line.GetSolidWidth() <= line.GetWidth() * 21 / 20;
}

static void FitLines(Score& score, LinesOfFile lines) {
    constexpr int kEndless = 1 << 24; // up to the next break
    Music& music = score.GetMusic();
    const LayoutSource source{music, score.GetScoreOptions(), PartSelection()};
    // Changes only bars whose own break is exactly `from`, so that other breaks in the range
    // survive.
    const auto replace = [&](int first, int last, BarBreak from, BarBreak to) {
        for (int bar = first; bar <= last; ++bar)
            if (music.GetScoreBar(bar).GetOwnBreak(kFullScore) == from)
                music.GetScoreBar(bar).SetBreakType(to, EditContext());
    };
    bool hasMoreLines = false;
    for (int first = 1; first <= music.GetNumBars();) {
        const System line(source, {.firstBar = first, .fitWidth = kEndless});
        // The end bar is the one after the line. The calls below stop at `last - 1`, because the
        // break of the last bar is what ends the line.
        const int last = line.GetEndBar() - 1;
        const bool isTooFull = line.GetWantedWidth() > line.GetWidth();
        // With a width of 1200, a line that wants 1300 is held together if its solid width allows
        // it. One that wants 1000 fits anyway, and one that wants 1500 is left to be broken.
        if (lines == LinesOfFile::Ended && isTooFull && IsReadable(line))
            replace(first, last - 1, BarBreak::None, BarBreak::MiddleOfSystem);
        if (lines == LinesOfFile::Marked && !IsReadable(line)) {
            replace(first, last - 1, BarBreak::MiddleOfSystem, BarBreak::None);
            hasMoreLines = true;
        }
        first = last + 1;
    }
    if (hasMoreLines) // pages may end after any
        replace(1, music.GetNumBars(), BarBreak::EndOfSystem, BarBreak::EndOfSystemOrPage);
}

void FinishImportedScore(Score& score, LinesOfFile lines) {
    Music& music = score.GetMusic();
    music.RecomputeBarStarts();
    std::vector<int> bars(static_cast<size_t>(music.GetNumBars()));
    std::iota(bars.begin(), bars.end(), 1);
    music.ChooseStrings(bars, EditContext());
    Respacer(music, EditContext()).ResetRange({1, kBarStart}, {music.GetNumBars(), kBarEnd});
    PlaceRehearsalMarks(music);
    if (lines != LinesOfFile::Unknown) FitLines(score, lines);
    score.SetModified(true);
}
