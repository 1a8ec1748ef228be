/*
 * Joins one score to the end of another that has as many staves. Run merges the styles and
 * prepares the other score, then puts the signs in which the two differ at the end of this one,
 * and only then takes over the bars. They are moved, not copied, so the other score is used up.
 * Changes to this score go through edit_, those that prepare or empty the other one through
 * contexts of their own. The signs must be compared before MoveBars, while both scores still have
 * their music.
 */
#include "score/edits/score_append.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edits/item_placer.h"
#include "score/edits/respacer.h"
#include "score/edits/score_append_texts.h"
#include "score/edits/song_edits.h"
#include "score/edits/transposing_score.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_transfer.h"
#include "score/housestyle/text_style.h"
#include "score/items/style_mapper.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/beam_groups.h"
#include "score/options/music_options.h"
#include "score/playback/keyword_edits.h"
#include "score/playback/playback_data.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/text/system_text_item.h"
#include "texts/score.h"

#include <memory>
#include <vector>

namespace {

const PartSelection kScore;

// A stave without a transposition gives a default interval, so AddSigns can compare two staves
// without asking whether either has one.
TransposingInterval IntervalOf(const StaveState& state, bool transposed) {
    const Transposition* const change = state.GetTransposition();
    if (!change) return {};
    const PartSelection& part = state.GetPart();
    return {static_cast<int16_t>(change->GetDiatonic(part, transposed)),
            static_cast<int16_t>(change->GetChromatic2(part, transposed))};
}

// Good for one Run: afterwards the other score has no bars left, and last_ no longer names the
// last bar.
class Appender {
public:
    Appender(Music& music, Music& other, const EditContext& edit, ProgressCallback* progress)
        : music_(music), other_(other), edit_(edit), progress_(progress),
          last_(music.GetNumBars()) {}

    void Run() {
        if (progress_) {
            progress_->SetRange(0, music_.GetNumStaves() + 2);
            progress_->SetMessage(ResId(Texts::MergingStyles).GetString());
        }
        // The styles have to be here before AddSigns and MoveBars map those of the other score to
        // them.
        TransferStyles(other_, music_, StylesToTransfer::All, edit_);
        PlaybackData& words = music_.GetPlaybackData();
        MergeKeywords(words.systemKeywords, other_.GetPlaybackData().systemKeywords, false, edit_);
        MergeKeywords(words.staveKeywords, other_.GetPlaybackData().staveKeywords, false, edit_);

        // Both scores must show their pitches the same way before their signs are compared.
        SetTransposingScore(other_, music_.GetEngravingRules().GetTransposingScore(kScore),
                            EditContext());
        SettleTexts(other_);
        KeepNumbers();
        RestartMarks();
        const bool needsTime = !(music_.GetMeter(last_) == other_.GetMeter(1));
        // Cloned while the other score still has its bars. It waits until MoveBars has brought the
        // bar that it goes into.
        const std::shared_ptr<Item> time =
            needsTime ? other_.GetTimeSignatureInForce(1).Clone() : nullptr;
        // A song in free metre shows none.
        if (time && other_.GetSystemStave().GetNextTimeSignatureBar(-1) > 1)
            time->Hide(BarEditContext(EditContext(), 0));

        // No bar stands behind the signs yet: they change nothing of the music that comes.
        if (last_ > 0) EndSong(music_, last_, edit_); // it still has its final barline
        for (int i = 0; i < music_.GetNumStaves(); ++i)
            AddSigns(i);
        // A key of all staves reaches those that have one of their own.
        for (const bool isOfOne : {false, true})
            for (int i = 0; i < music_.GetNumStaves(); ++i)
                AddKey(i, isOfOne);
        if (progress_) progress_->SetMessage(ResId(Texts::AddingMusic).GetString());
        MoveBars();
        SpaceOwnParts();

        // MoveBars leaves bar 0 of the other score behind, and with it a time signature that
        // stands there. The clone makes up for it, unless the first joined bar brings one of its
        // own.
        const int first = last_ + 1;
        SystemStave& system = music_.GetSystemStave();
        if (time && !system.GetBarAt(first)->FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd))
            system.GetBarAt(first)->AddItemUndoable(time, edit_);
    }

private:
    // Read at the very end of the last bar, where Add puts its signs, so each one counts for the
    // comparisons after it. That is how a key added for all staves keeps AddKey from adding it
    // again on the next.
    StaveState StateHere(int stave, const PartSelection& part) const {
        return music_.GetStaveAt(stave).GetPartStateAtBar(part, last_, kBarEnd);
    }
    StaveState StateThere(int stave, const PartSelection& part) const {
        return other_.GetStaveAt(stave).GetPartStateAtBar(part, 1, 0);
    }
    void Add(int stave, std::shared_ptr<Item> sign, int32_t part = kFullScore) {
        // The position has to be stored first, since the placer is told only the stave and the
        // bar.
        sign->StorePosition(kBarEnd);
        ItemPlacer(music_, EditContext(PartSelection(part), edit_))
            .Add(music_.GetStaveAt(stave), last_, std::move(sign));
    }

    // What is in force where the other score begins, and isn't here.
    void AddSigns(int stave) {
        const TransposingInterval transposed = IntervalOf(StateThere(stave, kScore), true);
        // Staves can agree at sounding pitch and differ in the transposed score, or the reverse.
        // One sign carries both intervals, so a difference in either adds it.
        const TransposingInterval concert = IntervalOf(StateThere(stave, kScore), false);
        if (transposed != IntervalOf(StateHere(stave, kScore), true) ||
            concert != IntervalOf(StateHere(stave, kScore), false))
            Add(stave, std::make_shared<Transposition>(transposed, concert));
        // The full score comes first: most parts have what it has.
        for (const int32_t part : music_.GetParts().GetPartIds())
            if (other_.GetParts().GetPartIds().Contains(part)) AddSignsOf(part, stave);
    }
    void AddSignsOf(int32_t part, int stave) {
        const PartSelection view(part);
        const StaveType* const type = StateThere(stave, view).GetStaveType();
        const StaveType* const oldType = StateHere(stave, view).GetStaveType();
        // The styles belong to two scores, so they are compared by id, and clefs by name, rather
        // than by pointer. The one that goes in is this score's own, from the mapper.
        if (type && (!oldType || oldType->GetId() != type->GetId()))
            Add(stave, std::make_shared<StaveTypeChange>(mapper_.MapStaveType(type), kBarEnd, view),
                part);
        const ClefStyle* const clef = StateThere(stave, view).GetClefStyle();
        const ClefStyle* const oldClef = StateHere(stave, view).GetClefStyle();
        if (!clef || (oldClef && oldClef->GetName() == clef->GetName())) return;
        const auto added = std::make_shared<Clef>(mapper_.MapClefStyle(clef), kBarEnd, view);
        // This belongs to the clef and not to its style, so it has to be copied separately.
        added->SetNotRepeatedAtSystemStart(
            StateThere(stave, view).GetClef()->IsNotRepeatedAtSystemStart());
        Add(stave, added, part);
    }
    // No key in force counts as a default KeySignature. If this score ends in three sharps and the
    // other begins with no key, the default one is added, and the sharps do not run on.
    void AddKey(int stave, bool isOfOne) {
        const KeySignature none;
        const KeySignature* const here = StateHere(stave, kScore).GetKeySignature();
        const KeySignature* const there = StateThere(stave, kScore).GetKeySignature();
        const KeySignature& key = there ? *there : none;
        if (key.IsOneStaffOnly() == isOfOne && !key.SameKey(here ? *here : none))
            Add(stave, key.Clone());
    }

    // Where a score says that it counts its bars from its first one, they stay so.
    void KeepNumbers() {
        const SystemStave& system = other_.GetSystemStave();
        Bar& first = *system.GetBarAt(1);
        if (!system.GetBarAt(0)->FindItem(TypeCode::BarNumber, kBarStart, kBarEnd) ||
            first.FindItem(TypeCode::BarNumber, kBarStart, kBarEnd))
            return;
        // The number in bar 0 stays behind when the bars move, so a hidden one in the first bar
        // takes over its task.
        AddHiddenNumber(first, system.GetBarNumber(1), EditContext());
    }

    // "From A in the second song": the marks are those that its players know.
    void RestartMarks() {
        // Stops at the first bar that has a mark; the later ones are left as they are.
        for (const auto& bar : other_.GetSystemStave().Bars())
            if (Item* const first = bar->FindItem(TypeCode::RehearsalMark, kBarStart, kBarEnd))
                return static_cast<RehearsalMark&>(*first).BeginCount();
    }

    void MoveBars() {
        const int count = other_.GetNumBars();
        // These copies of the pointers keep the spacings and bars alive when DeleteBars takes them
        // out of the other score. Entry 0 is left out everywhere: this score has its own.
        std::vector<std::shared_ptr<BarSpacing>> shared(other_.ScoreBars().begin() + 1,
                                                        other_.ScoreBars().end());
        std::vector<std::vector<std::shared_ptr<Bar>>> bars; // the system stave's first
        for (int i = Music::kSystemStaveNumber; i < other_.GetNumStaves(); ++i) {
            const auto& from = other_.GetStave(i).Bars();
            bars.emplace_back(from.begin() + 1, from.end());
        }
        other_.DeleteBars(1, count, EditContext());

        for (const auto& spacing : shared)
            for (int32_t part : music_.GetParts().GetPartIds())
                spacing->MakeOwnValues(part);
        music_.InsertScoreBars(last_ + 1, std::move(shared), edit_);
        for (int i = Music::kSystemStaveNumber; i < music_.GetNumStaves(); ++i) {
            StaveBase& stave = music_.GetStave(i);
            // The system stave has the number -1 and its bars were collected first, hence i + 1.
            // Equal numbers of staves, which AppendScore checks, keep the index in range.
            for (const auto& bar : bars[i + 1]) {
                // Stave and styles are changed before the bars go in, so that this score never
                // holds items that point to the other one's.
                bar->SetStave(stave);
                for (Item* item : bar->Items())
                    item->RemapStyles(mapper_);
            }
            stave.InsertBars(last_ + 1, std::move(bars[i + 1]), edit_);
            if (progress_) progress_->Advance(1);
        }
        edit_.Changes().RedrawAllStaves();
        edit_.Changes().SetTextStylesChanged(true);
        edit_.Changes().SetPlaybackChanged();
    }

    // The other score tells nothing of parts that it doesn't have.
    void SpaceOwnParts() {
        // ResetRange works on the part of its edit, so each part needs a Respacer of its own. The
        // bars must have been moved by now.
        for (const int32_t part : music_.GetParts().GetPartIds())
            if (part != kFullScore && !other_.GetParts().GetPartIds().Contains(part))
                Respacer(music_, EditContext(PartSelection(part), edit_))
                    .ResetRange({last_ + 1, kBarStart}, {music_.GetNumBars(), kBarEnd});
    }

    Music& music_;
    Music& other_;
    const EditContext& edit_;
    ProgressCallback* const progress_;
    // Has to stay below the two scores, since members are initialized in the order of their
    // declaration.
    const StyleMapper mapper_{other_, music_};
    // The number of bars before the joining. It is 0 for an empty score, and the signs then go to
    // bar 0.
    const int last_;
};

} // namespace

bool AppendScore(Music& music, Music& other, const EditContext& edit, ProgressCallback* progress) {
    // Refused before anything is changed. A score without bars is no failure: there is just
    // nothing to add.
    if (music.GetNumStaves() != other.GetNumStaves()) return false;
    if (other.GetNumBars() > 0) Appender(music, other, edit, progress).Run();
    return true;
}
