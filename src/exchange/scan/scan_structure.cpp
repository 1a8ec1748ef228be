/*
 * Works out from the records of all staves how many bars a scan has, where its systems end and
 * which times and keys hold. The constructor walks the file twice: FindSystemEnds learns the bar
 * that follows each system and the upbeats, then Collect counts again with both known. ScanPlace
 * does the counting in both walks, and for each record PassRecord comes first, then SkipBars, then
 * PassBarline. A later walk has to begin with GetStart and keep this order for its bar numbers to
 * agree.
 */
#include "exchange/scan/scan_structure.h"

#include "score/bars/bar_position.h"
#include "score/music.h"
#include "score/notes/duration.h"
#include "score/signatures/time_signature.h"

#include <algorithm>

namespace {

constexpr int kSystemEnd = 0x80;
constexpr int kPageEnd = 0x88;
constexpr int kStartRepeat = 0x10;

} // namespace

// Byte 0 has the upper bits of the count and the code the lower ones: 1 and 0x28 give 16 + 2 = 18
// bars. A count of 0 becomes 1, which leaves 0 to mean no run.
int GetBarRestRun(const ScanRecord& record) {
    constexpr int kRun = 8;
    if (record.GetType() != ScanRecord::Rest || !(record.code & kRun)) return 0;
    return std::max((record.GetByte(0) & 0x3F) << 4 | record.code >> 4, 1);
}

int GetScanLength(int code, int dots) {
    constexpr int kLongestCode = 11; // longer ones fit no bar
    return NoteValue{std::min(code, kLongestCode) + 3, dots}.Duration();
}

void ScanPlace::PassRecord(const ScanRecord& record) {
    const ScanRecord::Type type = record.GetType();
    if (type == ScanRecord::Chord || type == ScanRecord::Rest || type == ScanRecord::Line)
        hasContent_ = true;
    if (type != ScanRecord::Barline && type != ScanRecord::Key && type != ScanRecord::Time)
        hasRecords_ = true;
}

ScanBarline ScanPlace::PassBarline(int kind) {
    constexpr struct {
        int kind;
        std::optional<BarlineType> atEnd;
        bool startsRepeat;
    } kinds[] = {{0x00, {}, false},
                 {0x08, {}, false},
                 {0x28, {}, false},
                 {0x18, BarlineType::EndRepeat, false},
                 {0x20, BarlineType::EndRepeat, true},
                 {0x30, BarlineType::Double, false},
                 {0x40, BarlineType::Double, false},
                 {0x38, BarlineType::Final, false}};
    ScanBarline barline;
    // Kinds that are not listed, the ends of systems and pages among them, leave the bar open.
    for (const auto& each : kinds)
        if (each.kind == kind) barline = {true, each.startsRepeat, each.atEnd};
    if (kind == kStartRepeat) {
        barline.startsRepeat = true;
        if (bar_ == 1) hasUpbeat_ = hasUpbeat_ || hasContent_;
        // At the head of a later system, with no content before it, the sign ends no bar. Bar 1
        // also ends without content if the upbeat is known, so that an empty stave keeps step.
        barline.endsBar = hasContent_ || (bar_ == 1 && hasUpbeat_);
        if (!barline.endsBar && bar_ > 1) barline.breakType = BarBreak::EndOfSystem;
    }
    if (kind == kSystemEnd || kind == kPageEnd)
        barline.breakType = kind == kSystemEnd ? BarBreak::EndOfSystem : BarBreak::EndOfPage;
    if (kind == kSystemEnd) {
        // A stave that skipped bars catches up here: at bar 4 where the list has 6, it goes on
        // with 6. The entry is read before system_ moves on.
        if (systemEnds_ && system_ < static_cast<int>(systemEnds_->size()))
            bar_ = std::max(bar_, (*systemEnds_)[system_]);
        ++system_;
        hasContent_ = false;
    }
    if (barline.endsBar) {
        ++bar_;
        hasRecords_ = false;
    }
    return barline;
}

ScanStructure::ScanStructure(const ScanFile& file) {
    // This must come first, since GetStart reads the ends and the upbeats.
    FindSystemEnds(file);
    int index = 0;
    for (const ScanStave& stave : file.GetStaves())
        Collect(stave, index++, stave.isTablature);
    bars_ = std::min(bars_, Music::kMostBars - 1);
}

// The stave with the most bars decides; the others have skipped some. Tablature has the upbeat of
// the stave above.
void ScanStructure::FindSystemEnds(const ScanFile& file) {
    for (const ScanStave& stave : file.GetStaves()) {
        ScanPlace place(&systemEnds_, stave.isTablature && !upbeats_.empty() && upbeats_.back());
        for (const ScanRecord& record : stave.records) {
            place.PassRecord(record);
            // The barline behind the rest counts its last bar: a run of 4 skips 3.
            if (const int rests = GetBarRestRun(record)) place.SkipBars(rests - 1);
            if (record.GetType() != ScanRecord::Barline) continue;
            const size_t system = static_cast<size_t>(place.GetSystem());
            place.PassBarline(record.GetSubtype());
            if (static_cast<size_t>(place.GetSystem()) == system) continue;
            // A stave passes its systems one by one, so a new one is just behind the end of the
            // list.
            if (system >= systemEnds_.size()) systemEnds_.push_back(place.GetBar());
            systemEnds_[system] = std::max(systemEnds_[system], place.GetBar());
        }
        upbeats_.push_back(place.HasUpbeat());
    }
}

void ScanStructure::Collect(const ScanStave& stave, int index, bool isTwin) {
    ScanPlace place = GetStart(index);
    for (const ScanRecord& record : stave.records) {
        place.PassRecord(record);
        if (const int rests = GetBarRestRun(record)) place.SkipBars(rests - 1);
        if (record.GetType() == ScanRecord::Barline) place.PassBarline(record.GetSubtype());
        if (record.GetType() == ScanRecord::Time) AddTime(place.GetBar(), record);
        if (record.GetType() == ScanRecord::Key && !isTwin) {
            // Bit 3 tells sharps from flats: 0x38 is 3 sharps, 0x30 is -3.
            const int count = record.code >> 4 & 7;
            keys_.push_back({index, place.GetBar(), record.code & 8 ? count : -count});
        }
    }
    // A bar behind the last barline counts only if it has records: at bar 5 with none, there are
    // 4.
    bars_ = std::max(bars_, place.GetBar() - !place.IsInsideBar());
}

void ScanStructure::AddTime(int bar, const ScanRecord& record) {
    constexpr int kIgnored = 0x80;
    constexpr int kHidden = 8;
    constexpr int kWithSymbol = 0x20;
    constexpr int kMostPower = 6;
    const int flags = record.GetByte(0);
    if (flags & kIgnored) return;
    Time time;
    time.top = std::max(record.code >> 3, 0);
    if (time.top == 0) time.top = 4;
    // The low bits count down from 7: 5 gives power 2 and a bottom of 4, 4 gives an 8. With 0 the
    // power would be 7, and 4 is taken.
    const int power = 7 - (flags & 7);
    time.bottom = power > kMostPower ? 4 : 1 << power;
    if (flags & kWithSymbol && time.top == time.bottom)
        time.symbol = time.top == 4   ? TimeSignature::CommonTime
                      : time.top == 2 ? TimeSignature::CutTime
                                      : TimeSignature::Numbers;
    time.isShown = !(flags & kHidden);
    time.barLength = BeamGroups(time.top, time.bottom).BarLength();
    const auto [entry, isNew] = times_.try_emplace(bar, time);
    if (isNew) return;
    // One that is not shown tells the length alone.
    if (time.isShown)
        entry->second = time;
    else
        entry->second.barLength = time.barLength;
}

int ScanStructure::GetBarLength(int bar) const {
    // The last time at or before the bar holds: with times at 1 and 5, bar 4 has that of 1.
    const auto next = times_.upper_bound(bar);
    return next == times_.begin() ? kWholeNote : std::prev(next)->second.barLength;
}

int ScanStructure::GetSystemLength(int system) const {
    if (system >= static_cast<int>(systemEnds_.size())) return 0;
    int length = 0;
    // The end is the first bar of the next system and is not counted itself; bars beyond the last
    // are cut off.
    const int end = std::min(systemEnds_[system], bars_ + 1);
    for (int bar = system == 0 ? 1 : systemEnds_[system - 1]; bar < end; ++bar)
        length += GetBarLength(bar);
    return length;
}
