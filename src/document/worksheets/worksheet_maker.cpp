/*
 * Turns a score into a students' or teacher's worksheet by running the steps of the other
 * worksheet modules in a fixed order. Paper comes first, then questions are cut, voices removed,
 * the rest laid out, and texts added. Each step changes the same Music in place and reads what the
 * steps before it left there. Staves are redrawn and listeners told once, at the end.
 */
#include "document/worksheets/worksheet_maker.h"

#include "document/score.h"
#include "document/worksheets/worksheet_layout.h"
#include "document/worksheets/worksheet_page.h"
#include "document/worksheets/worksheet_paper.h"
#include "document/worksheets/worksheet_questions.h"
#include "document/worksheets/worksheet_request.h"
#include "document/worksheets/worksheet_texts.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/changed_bars.h"
#include "score/bit_mask192.h"
#include "score/items/item.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/lyric_voices.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/music_summary.h"
#include "score/notes/beam_groups.h"
#include "score/selection/selection_filter.h"
#include "score/staves/stave.h"

namespace {

// Voice i sets bit i: with the first and third voices on, 1 | 4 gives 5.
uint8_t MaskOf(const WorksheetOptions::Voices& voices) {
    uint8_t mask = 0;
    for (size_t i = 0; i < voices.size(); ++i)
        mask |= static_cast<uint8_t>(voices[i] << i);
    return mask;
}

// All verses stay with the notes that they are sung to; answers that were written as words have a
// voice of their own.
void RemoveVoices(Music& music, uint8_t kept) {
    const EditContext edit;
    const SelectionFilter filter{.voices = kept};
    const auto isKept = [&](const Item& item) {
        const auto* const words = As<LyricItem>(item);
        return words && HasOwnVoices(*words) ? item.SharesVoice(kept)
                                             : !filter.Choose(item).IsEmpty();
    };
    for (const auto& stave : music.Staves()) {
        for (int index = 1; index <= music.GetNumBars(); ++index) {
            Bar& bar = *stave->GetBarAt(index);
            // A copy, as RemoveItem changes the list that is being walked.
            std::vector<std::shared_ptr<Item>> removed = bar.Items().Copy();
            std::erase_if(removed,
                          [&](const auto& item) { return !item->IsVoiced() || isKept(*item); });
            for (const std::shared_ptr<Item>& item : removed)
                bar.RemoveItem(*item, edit);
            // A bar whose notes were all in removed voices would be left with nothing in it.
            BarEditor(bar, music.GetMeter(index), edit).FillEmptyBar();
        }
    }
}

} // namespace

void MakeWorksheet(Score& score, const WorksheetRequest& request, const std::vector<int>& questions,
                   WorksheetCopy copy) {
    Music& music = score.GetMusic();
    SetWorksheetPaper(score, request.paperCode);
    const bool hasQuestions = music.GetMusicSummary().worksheet.isDatafile;
    if (hasQuestions) KeepQuestions(music, questions, request.keepsSourceBox);
    const WorksheetOptions& options = music.GetExtras().worksheet;
    const uint8_t voices =
        MaskOf(copy == WorksheetCopy::Students ? options.studentVoices : options.teacherVoices);
    // With no voice ticked nothing is removed, just as with all of them.
    if (voices != 0 && voices != kAllVoices) RemoveVoices(music, voices);
    if (hasQuestions) {
        // The order matters: FitQuestions measures bars that LayOutQuestions has spaced, and its
        // layout gives AddWorksheetTexts the offset for the instructions. FitTitle then looks for
        // the title which that call has added.
        LayOutQuestions(music, request.keepsSourceBox);
        MakeRoomForTexts(music, request, copy);
        FitQuestions(score, request.keepsSourceBox);
        NumberQuestions(music, request.keepsSourceBox);
    }
    AddWorksheetTexts(music, request, copy);
    FitTitle(music);
    const EditContext edit;
    if (hasQuestions) SpreadQuestions(score);
    edit.Changes().RedrawAllStaves();
    music.NotifyChanges(edit);
}
