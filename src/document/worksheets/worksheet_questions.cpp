/*
 * Picks questions by chance and cuts the others out of the music. Cutting can take away the clef,
 * key or time signature that a later question relied on, so KeepQuestions first notes with
 * FindSigns what is in force at each chosen question, then deletes bars, and finally lets
 * RestoreSigns write what is missing. Questions are found by counting bars, so each must have
 * exactly barsPerQuestion of them.
 */
#include "document/worksheets/worksheet_questions.h"

#include "score/bars/bar.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/clef_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/music_summary.h"
#include "score/notes/beam_groups.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <memory>
#include <numeric>
#include <random>

namespace {

// What stands at the start of a question.
struct Signs {
    std::vector<std::shared_ptr<Item>> clefs; // by stave; null without one
    std::vector<std::shared_ptr<KeySignature>> keys;
    std::shared_ptr<Item> time;
    bool hasTime = false; // it is written somewhere
    BeamGroups meter;
};

// The summary's number is capped by the bars that are really there: 13 bars with a source box and
// 4 bars a question hold at most 3.
int CountQuestions(const Music& music) {
    const int bars = music.GetExtras().worksheet.barsPerQuestion;
    const MusicSummary::Worksheet& sheet = music.GetMusicSummary().worksheet;
    if (bars <= 0) return 0;
    return std::min(sheet.numQuestions, (music.GetNumBars() - sheet.hasSourceBox) / bars);
}

// Takes copies, as the originals may be deleted with their bars. Keys are never null: a stave
// without one gets a default KeySignature, which RestoreSigns can compare.
Signs FindSigns(const Music& music, int bar) {
    Signs signs;
    for (const auto& stave : music.Staves()) {
        const StaveState state = stave->GetPartStateAtBar(PartSelection(), bar, 0);
        const Clef* const clef = state.GetClef();
        const KeySignature* const key = state.GetKeySignature();
        signs.clefs.push_back(clef ? clef->Clone() : nullptr);
        signs.keys.push_back(key ? std::make_shared<KeySignature>(*key)
                                 : std::make_shared<KeySignature>());
    }
    signs.time = music.GetTimeSignatureInForce(bar).Clone();
    // A time signature that is in force but stands in no bar was never written.
    signs.hasTime = music.GetTimeSignatureInForce(bar).GetBar();
    signs.meter = music.GetMeter(bar);
    return signs;
}

// What a bar ends with belongs to the next one, which may be gone.
void RemoveSignsAtEnd(Music& music, int bar) {
    const EditContext edit;
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i) {
        Bar& place = *music.GetStave(i).GetBarAt(bar);
        for (const std::shared_ptr<Item>& item : place.Items().Copy()) {
            const bool isSign =
                item->TypeId() == TypeCode::Clef || item->TypeId() == TypeCode::KeySignature;
            if (isSign && item->Position() == kBarEnd) place.RemoveItem(*item, edit);
        }
    }
}

// Puts those there that are not in force any more.
void RestoreSigns(Music& music, int bar, const Signs& signs) {
    const EditContext edit;
    ItemPlacer placer(music, edit);
    for (int i = 0; i < music.GetNumStaves(); ++i) {
        Stave& stave = music.GetStaveAt(i);
        // What is in force now, after the cuts. Signs restored at earlier questions count too, so
        // questions must be restored from first to last.
        const ClefStyle* const clef =
            stave.GetPartStateAtBar(PartSelection(), bar, 0).GetClefStyle();
        if (const auto& wanted = signs.clefs[static_cast<size_t>(i)];
            wanted && static_cast<const Clef&>(*wanted).GetClefStyle(PartSelection()) != clef) {
            wanted->StorePosition(0);
            placer.Add(stave, bar, wanted);
        }
        const KeySignature* const key =
            stave.GetPartStateAtBar(PartSelection(), bar, 0).GetKeySignature();
        const auto& wantedKey = signs.keys[static_cast<size_t>(i)];
        if (!(key ? *key : KeySignature()).SameKey(*wantedKey)) {
            wantedKey->StorePosition(0);
            placer.Add(stave, bar, wantedKey);
        }
    }
    // A bar in 4/4 needs no sign, but may have had one.
    const bool isShown = music.GetTimeSignatureInForce(bar).GetBar() || !signs.hasTime;
    if (isShown && music.GetMeter(bar) == signs.meter) return;
    // Directly: bars keep their lengths.
    music.GetSystemStave().GetBarAt(bar)->AddItem(signs.time, true);
}

} // namespace

std::vector<int> ChooseQuestions(const Music& music, int wanted) {
    const int count = CountQuestions(music);
    if (count <= 1 || wanted <= 0) return {};
    std::vector<int> all(static_cast<size_t>(count));
    std::iota(all.begin(), all.end(), 1);
    std::vector<int> chosen;
    // Sampling from a vector keeps the order, which KeepQuestions needs. If more are wanted than
    // there are, all are taken. Each call draws anew, so copies that should match must share one
    // result.
    std::ranges::sample(all, std::back_inserter(chosen), wanted, std::random_device());
    return chosen;
}

// The questions must be in ascending order, without duplicates, and exist in the music.
void KeepQuestions(Music& music, const std::vector<int>& questions, bool keepsSourceBox) {
    const int length = music.GetExtras().worksheet.barsPerQuestion;
    const int offset = music.GetMusicSummary().worksheet.hasSourceBox;
    const EditContext edit;
    if (questions.empty()) { // all of them stay
        if (!offset || keepsSourceBox || music.GetNumBars() < 2) return;
        // Bar 2 becomes bar 1, and loses what was written in the source box.
        const Signs first = FindSigns(music, 2);
        music.DeleteBars(1, 1, edit);
        return RestoreSigns(music, 1, first);
    }
    // Before any bar goes: the numbers and signs are still the old ones. With a source box and 4
    // bars each, question 3 starts at bar 1 + 2 * 4 + 1 = 10.
    std::vector<Signs> signs;
    for (const int question : questions)
        signs.push_back(FindSigns(music, offset + (question - 1) * length + 1));

    // From the end on: the bars before keep their numbers.
    int end = music.GetNumBars() + 1; // of what goes
    // With a source box, 4 questions of 4 bars and 2 and 4 chosen, end goes from 18 to 14; nothing
    // follows question 4. Then bars 10 to 13 go, and end becomes 6. Below, bars 2 to 5 go, or 1 to
    // 5 without the box.
    for (size_t i = questions.size(); i-- > 0;) {
        const int first = offset + (questions[i] - 1) * length + 1;
        if (end > first + length) music.DeleteBars(first + length, end - first - length, edit);
        end = first;
    }
    const int start = offset && keepsSourceBox ? 2 : 1;
    if (end > start) music.DeleteBars(start, end - start, edit);
    for (size_t i = 0; i < questions.size(); ++i) {
        const int bar = start + static_cast<int>(i) * length;
        // Has to come before RestoreSigns, which would otherwise take a leftover clef or key at
        // the end of the bar before for one in force.
        if (bar > 1) RemoveSignsAtEnd(music, bar - 1);
        RestoreSigns(music, bar, signs[i]);
    }
    // No question follows the last bar, so a sign at its end would announce nothing.
    RemoveSignsAtEnd(music, music.GetNumBars());
}
