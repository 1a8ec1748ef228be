#include "score/edits/score_append.h"

#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/bars/title_page_bar.h"
#include "score/edits/item_placer.h"
#include "score/edits/score_append_texts.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_transfer.h"
#include "score/housestyle/text_style.h"
#include "score/items/style_mapper.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/beam_groups.h"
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

#include <memory>
#include <vector>

namespace {

using ItemRef = std::shared_ptr<Item>;

TransposingInterval IntervalOf(const StaveState& state, bool transposed) {
    const Transposition* const change = state.GetTransposition();
    if (!change) return {};
    const PartSelection& part = state.GetPart();
    return {static_cast<int16_t>(change->GetDiatonic(part, transposed)),
            static_cast<int16_t>(change->GetChromatic2(part, transposed))};
}

class Appender {
public:
    Appender(Music& music, Music& other, const EditContext& edit)
        : music_(music), other_(other), edit_(edit), last_(music.GetNumBars()) {}

    void Run() {
        TransferStyles(other_, music_, StylesToTransfer::All, edit_);
        PlaybackData& words = music_.GetPlaybackData();
        MergeKeywords(words.systemKeywords, other_.GetPlaybackData().systemKeywords, false, edit_);
        MergeKeywords(words.staveKeywords, other_.GetPlaybackData().staveKeywords, false, edit_);

        std::vector<std::vector<ItemRef>> changes; // for every stave
        for (int i = 0; i < music_.GetNumStaves(); ++i)
            changes.push_back(FindChanges(i));
        SettleTexts(other_);
        KeepNumbers();
        RestartMarks();
        const bool needsTime = !(music_.GetMeter(last_) == other_.GetMeter(1));
        const ItemRef time = needsTime ? other_.GetTimeSignatureInForce(1).Clone() : nullptr;
        // A song in free metre shows none.
        if (time && other_.GetSystemStave().GetNextTimeSignatureBar(-1) > 1)
            time->Hide(BarEditContext(EditContext(), 0));

        MoveBars();
        if (last_ > 0) EndSection();
        const int first = last_ + 1;
        ItemPlacer placer(music_, edit_);
        for (int i = 0; i < music_.GetNumStaves(); ++i)
            for (ItemRef& change : changes[i])
                placer.Add(music_.GetStaveAt(i), first, std::move(change));
        SystemStave& system = music_.GetSystemStave();
        if (time && !system.GetBarAt(first)->FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd))
            system.GetBarAt(first)->AddItemUndoable(time, edit_);
    }

private:
    // What is in force where the other score begins, and isn't here.
    std::vector<ItemRef> FindChanges(int stave) {
        const PartSelection score;
        StaveState& here = music_.GetStaveAt(stave).GetPartStateAtBar(score, last_, kBarEnd);
        StaveState& there = other_.GetStaveAt(stave).GetPartStateAtBar(score, 1, 0);
        std::vector<ItemRef> changes;
        const auto* const type = there.GetStaveType();
        if (type && (!here.GetStaveType() || here.GetStaveType()->GetId() != type->GetId()))
            changes.push_back(std::make_shared<StaveTypeChange>(mapper_.MapStaveType(type)));
        const TransposingInterval transposed = IntervalOf(there, true);
        const TransposingInterval concert = IntervalOf(there, false);
        if (transposed != IntervalOf(here, true) || concert != IntervalOf(here, false))
            changes.push_back(std::make_shared<Transposition>(transposed, concert));
        const ClefStyle* const clef = there.GetClefStyle();
        if (clef && (!here.GetClefStyle() || here.GetClefStyle()->GetName() != clef->GetName()))
            changes.push_back(there.GetClef()->Clone());
        AddKeyChange(here.GetKeySignature(), there.GetKeySignature(), changes);
        for (const ItemRef& change : changes) {
            if (change->TypeId() != TypeCode::StaveTypeChange) change->RemapStyles(mapper_);
            change->StorePosition(0);
        }
        return changes;
    }

    // A key of all staves is put on all of them at once.
    void AddKeyChange(const KeySignature* here, const KeySignature* there,
                      std::vector<ItemRef>& changes) {
        if (!there || (here ? here->SameKey(*there) : there->SameKey(KeySignature()))) return;
        if (!there->IsOneStaffOnly() && hasKeyOfAll_) return;
        hasKeyOfAll_ = hasKeyOfAll_ || !there->IsOneStaffOnly();
        changes.push_back(there->Clone());
    }

    // Where a score says that it counts its bars from its first one, they stay so.
    void KeepNumbers() {
        const SystemStave& system = other_.GetSystemStave();
        Bar& first = *system.GetBarAt(1);
        if (!system.GetBarAt(0)->FindItem(TypeCode::BarNumber, kBarStart, kBarEnd) ||
            first.FindItem(TypeCode::BarNumber, kBarStart, kBarEnd))
            return;
        const auto number = std::make_shared<BarNumber>(system.GetBarNumber(1));
        number->Hide(BarEditContext(EditContext(), 0));
        first.AddItem(number);
    }

    // "From A in the second song": the marks are those that its players know.
    void RestartMarks() {
        for (const auto& bar : other_.GetSystemStave().Bars())
            if (Item* const first = bar->FindItem(TypeCode::RehearsalMark, kBarStart, kBarEnd))
                return static_cast<RehearsalMark&>(*first).BeginCount();
    }

    void MoveBars() {
        const int count = other_.GetNumBars();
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
            for (const auto& bar : bars[i + 1]) {
                bar->SetStave(stave);
                for (Item* item : bar->Items())
                    item->RemapStyles(mapper_);
            }
            stave.InsertBars(last_ + 1, std::move(bars[i + 1]), edit_);
        }
        edit_.Changes().RelayoutAllStaves();
        edit_.Changes().SetTextStylesChanged(true);
        edit_.Changes().SetPlaybackChanged();
    }

    // The other music begins on a page of its own. This one still ends with its final barline.
    void EndSection() {
        const EditContext inScore(PartSelection(), edit_);
        BarSpacing& spacing = music_.GetScoreBar(last_);
        spacing.SetBreakType(BarBreak::EndOfPage, inScore);
        spacing.SetSectionEnd(true, inScore);
        for (int32_t part : music_.GetParts().GetPartIds())
            spacing.KeepPageBreakOfSection(music_.GetEngravingRules(),
                                           EditContext(PartSelection(part), edit_));
    }

    Music& music_;
    Music& other_;
    const EditContext& edit_;
    const StyleMapper mapper_{other_, music_};
    const int last_;
    bool hasKeyOfAll_ = false;
};

// They hold for all pages to come. Names of parts are of use on the title page, too.
void KeepHeaders(const Bar& from, Bar& to, const EditContext& edit) {
    for (const Item* const item : from.Items()) {
        const auto* const text = dynamic_cast<const SystemTextItem*>(item);
        const TextStyle* const style = text ? text->GetTextStyle() : nullptr;
        if (style && (style->GetRepeatType() != 0 ||
                      style->GetId() == StyleIds::TextSystemPageAlignedInstrnametopleft))
            to.AddItemUndoable(text->Clone(), edit);
    }
}

// New scores with a title page have empty paper behind it: the first song takes its place.
void RemoveEmptyPaper(Music& music, const EditContext& edit) {
    constexpr int titlePage = 1;
    const int count = music.GetNumBars();
    if (count <= titlePage || !IsTitlePage(music, titlePage)) return;
    for (int bar = titlePage + 1; bar <= count; ++bar)
        if (!music.GetScoreBar(bar).IsEmptyInAllParts()) return;
    KeepHeaders(*music.GetSystemStave().GetBarAt(titlePage + 1),
                *music.GetSystemStave().GetBarAt(titlePage), edit);
    music.DeleteBars(titlePage + 1, count - titlePage, edit);
}

} // namespace

bool AppendScore(Music& music, Music& other, const EditContext& edit) {
    if (music.GetNumStaves() != other.GetNumStaves()) return false;
    if (other.GetNumBars() > 0) RemoveEmptyPaper(music, edit);
    if (other.GetNumBars() > 0) Appender(music, other, edit).Run();
    return true;
}
