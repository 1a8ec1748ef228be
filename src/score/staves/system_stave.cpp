/*
 * Answers which time signature, bar number or rehearsal mark number applies at a bar, from lists
 * that are filled only as far as queries have needed. The const queries extend these mutable lists
 * on demand, and each list remembers how many bars it has covered. ForgetStates cuts them back to
 * the first changed bar, after which the next query scans again from there. The lists hold plain
 * pointers to items in the bars, so they must be cut back before such an item goes away.
 */
#include "score/staves/system_stave.h"

#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/music.h"
#include "score/signatures/time_signature.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/symbols/rehearsal_mark.h"

#include <algorithm>

SystemStave::SystemStave(Music& music)
    : StaveBase(music), ordinaryTime_(std::make_unique<TimeSignature>()) {}

// Defined here because the header only declares TimeSignature, and unique_ptr needs the full type
// to delete it.
SystemStave::~SystemStave() = default;

// Scans the bars not yet covered, then finds the last change at or before the bar. With 3 bars
// scanned, a query for bar 7 looks at bars 3 to 7 and leaves scanned at 8. The result points into
// the list, so it holds only until the list next changes.
const SystemStave::Change* SystemStave::FindChange(ChangeList& list, int type, int barIndex) const {
    const int end = std::min(barIndex + 1, GetNumBarEntries());
    for (; list.scanned < end; ++list.scanned) {
        const Item* const item = GetBarAt(list.scanned)->FindItem(type, kBarStart, kBarEnd);
        if (item) list.changes.push_back({list.scanned, item});
    }
    const auto next =
        std::upper_bound(list.changes.begin(), list.changes.end(), barIndex,
                         [](int bar, const Change& change) { return bar < change.bar; });
    return next == list.changes.begin() ? nullptr : &*std::prev(next);
}

const TimeSignature& SystemStave::GetTimeSignatureInForce(int barIndex) const {
    const Change* const change = FindChange(timeSignatures_, TypeCode::TimeSignature, barIndex);
    return change ? *static_cast<const TimeSignature*>(change->item) : *ordinaryTime_;
}

int SystemStave::GetNextTimeSignatureBar(int barIndex) const {
    // Called just to scan to the last bar; without it a later time signature could be missed.
    FindChange(timeSignatures_, TypeCode::TimeSignature, GetNumBarEntries() - 1);
    for (const Change& change : timeSignatures_.changes)
        if (change.bar > barIndex) return change.bar;
    return GetNumBarEntries();
}

int SystemStave::GetBarNumber(int barIndex) const {
    const Change* const change = FindChange(barNumbers_, TypeCode::BarNumber, barIndex);
    if (!change) return barIndex;
    // A number 10 set in bar 4 makes bar 6 show 10 + 6 - 4 = 12.
    return static_cast<const BarNumber*>(change->item)->GetNumber() + barIndex - change->bar;
}

void SystemStave::NumberMarks() const {
    // The counter is a reference to the member, so the next call goes on where this one stopped. A
    // previous number of -1 stands for no mark before.
    for (int& bar = barsWithNumberedMarks_; bar < GetNumBarEntries(); ++bar) {
        for (const Item* item : GetBarAt(bar)->Items()) {
            const auto* mark = As<RehearsalMark>(item);
            if (!mark) continue;
            marks_.push_back(
                {bar, mark, mark->GetNumber(marks_.empty() ? -1 : marks_.back().number)});
        }
    }
}

// Jumps to the first mark of the bar and goes on from there, as a bar can hold several. A mark
// that is not in the list, such as one without a bar, is numbered as if it followed the last.
int32_t SystemStave::GetRehearsalMarkNumber(const RehearsalMark& mark) const {
    NumberMarks();
    const int bar = mark.GetBar() ? mark.GetBar()->GetIndex() : GetNumBarEntries();
    auto numbered =
        std::lower_bound(marks_.begin(), marks_.end(), bar,
                         [](const NumberedMark& each, int index) { return each.bar < index; });
    while (numbered != marks_.end() && numbered->mark != &mark)
        ++numbered;
    if (numbered != marks_.end()) return numbered->number;
    return mark.GetNumber(marks_.empty() ? -1 : marks_.back().number);
}

// Entries of fromBar itself go too, since they point at that bar's own items. The counters only
// ever move back: 20 scanned bars become 8 for a change in bar 8, while 5 stay 5.
void SystemStave::ForgetStates(int fromBar) {
    std::erase_if(marks_, [&](const NumberedMark& mark) { return mark.bar >= fromBar; });
    barsWithNumberedMarks_ = std::min(barsWithNumberedMarks_, fromBar);
    for (ChangeList* list : {&timeSignatures_, &barNumbers_}) {
        std::erase_if(list->changes, [&](const Change& change) { return change.bar >= fromBar; });
        list->scanned = std::min(list->scanned, fromBar);
    }
}

void SystemStave::Serialize(ScoreOutStream& stream) const {
    stream.Record(u"MIDIData", click_);
    WriteBars(stream);
    stream.SizedSection([] {});
}

void SystemStave::Read(ScoreInStream& stream) {
    stream.Record(u"MIDIData", click_);
    ReadBars(stream);
    stream.SizedSection([] {});
}
