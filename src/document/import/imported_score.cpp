#include "document/import/imported_score.h"

#include "document/blank_score.h"
#include "document/import/page_setup.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "document/stave_room.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bit_mask192.h"
#include "score/edits/item_state.h"
#include "score/edits/kept_lines.h"
#include "score/edits/respacer.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

static void RemoveMusic(Music& music) {
    const EditContext building;
    InstrumentList& instruments = music.GetInstruments();
    while (instruments.GetInstruments().Count() > 0)
        instruments.Remove(instruments.GetInstruments()[0], building);
    const int count = music.GetNumBars();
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
        SetRulesOfNewScores(score->GetMusic().GetEngravingRules());
    }
    setup.Apply(*score, EditContext());
    score->GetMusic().GetExtras().frets = frets;
    score->GetScoreOptions().ResetViewState(PartSelection());
    return score;
}

static void PlaceRehearsalMarks(Music& music) {
    for (int bar = 0; bar <= music.GetNumBars(); ++bar)
        for (Item* const item : music.GetSystemStave().GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::RehearsalMark)
                item->ResetPosition(BitMask192::All(), GetStateAt(*item, PartSelection()),
                                    item->GetBar()->Context(EditContext()), true, false);
}

void FinishImportedScore(Score& score, const std::set<int>& joinedBars) {
    Music& music = score.GetMusic();
    music.RecomputeBarStarts();
    Respacer(music, EditContext()).ResetRange({1, kBarStart}, {music.GetNumBars(), kBarEnd});
    PlaceRehearsalMarks(music);
    ReleaseFullLines(music, EditContext());
    for (const int bar : joinedBars)
        music.GetScoreBar(bar).SetBreakType(BarBreak::MiddleOfSystem, EditContext());
    MakeStaveRoomEverywhere(score, EditContext());
    score.SetModified(true);
}
