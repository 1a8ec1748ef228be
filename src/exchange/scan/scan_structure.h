#pragma once

#include "exchange/scan/scan_file.h"
#include "score/bars/bar_spacing.h"
#include "score/signatures/special_barline.h"

#include <map>
#include <optional>
#include <vector>

// What a barline of the scan does.
struct ScanBarline {
    bool endsBar = false;
    bool startsRepeat = false; // in the bar that is there afterwards
    std::optional<BarlineType> atEnd;
    BarBreak breakType = BarBreak::MiddleOfSystem;
};

// Where a walk through the records of a stave has come to. All staves come to the same bar at the
// ends of systems.
class ScanPlace {
public:
    // hasUpbeat: the first bar ends where a repeat begins, also when there is nothing in it.
    ScanPlace(const std::vector<int>* systemEnds, bool hasUpbeat)
        : systemEnds_(systemEnds), hasUpbeat_(hasUpbeat) {}

    int GetBar() const { return bar_; }
    int GetSystem() const { return system_; }
    bool IsInsideBar() const { return hasRecords_; }
    bool HasUpbeat() const { return hasUpbeat_; }

    void PassRecord(const ScanRecord& record);
    void SkipBars(int count) { bar_ += count; }
    ScanBarline PassBarline(int kind);

private:
    const std::vector<int>* systemEnds_; // null while they are looked for
    bool hasUpbeat_;
    int bar_ = 1;
    int system_ = 0;
    bool hasContent_ = false; // in this system
    bool hasRecords_ = false; // since the last barline
};

// How many bars rest, for a rest that stands for several; 0 for others.
int GetBarRestRun(const ScanRecord& record);
// The length that chords and rests write; 0 when it is that of another stave.
int GetScanLength(int code, int dots);

// The bars that a scan has, and what all staves share about them.
class ScanStructure {
public:
    explicit ScanStructure(const ScanFile& file);

    struct Time {
        int top = 4;
        int bottom = 4;
        int symbol = 0; // of TimeSignature
        bool isShown = false;
        int barLength = 1024;
    };
    struct Key {
        int stave;
        int bar;
        int sharps;
    };

    int GetNumBars() const { return bars_; }
    int GetBarLength(int bar) const;
    const std::map<int, Time>& GetTimes() const { return times_; } // by bar
    const std::vector<Key>& GetKeys() const { return keys_; }
    ScanPlace GetStart(int stave) const {
        return {&systemEnds_, upbeats_[static_cast<size_t>(stave)]};
    }
    // The time that a system takes: hairpins are measured on paper. 0 when it is not known.
    int GetSystemLength(int system) const;

private:
    void FindSystemEnds(const ScanFile& file);
    void Collect(const ScanStave& stave, int index, bool isTwin);
    void AddTime(int bar, const ScanRecord& record);

    int bars_ = 0;
    std::map<int, Time> times_;
    std::vector<Key> keys_;
    std::vector<int> systemEnds_; // the bar that the next system begins with
    std::vector<bool> upbeats_;   // of the staves
};
