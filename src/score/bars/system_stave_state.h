#pragma once

#include "score/bars/bar_position.h"
#include "score/staves/drawn_stave_state.h"

#include <span>
#include <vector>

class BarNumber;
class Stave;
class StaveSigns;
class StaveType;

// One stave of a system, from the top, while the system is drawn.
struct DrawnStave {
    const Stave* stave;
    int y;          // of its middle, in page units
    uint8_t places; // bit n: objects of the whole system that have the place n are drawn here
    StaveSigns* signs = nullptr; // places what stands above and below it
};
// Null for one that is not among them.
const DrawnStave* FindDrawn(std::span<const DrawnStave> staves, const StaveBase* stave);

// The state of the system stave while one system of it is drawn: which staves the system shows, and
// the running bar number.
class SystemStaveState : public DrawnStaveState {
public:
    SystemStaveState(const PartSelection& part, const StaveBase& systemStave)
        : DrawnStaveState(part, &systemStave) {}

    void BeginSystem(std::vector<DrawnStave> staves, int firstBar, int startX, bool startsSection,
                     int pageNumber);
    const std::vector<DrawnStave>& GetStaves() const { return staves_; }
    int GetFirstBar() const { return firstBar_; }
    int GetStartX() const { return startX_; }
    int GetPageNumber() const { return pageNumber_; }
    bool IsAtFirstBar() const { return GetBarIndex() == firstBar_; }
    // While the first bar of a system is drawn that begins a section.
    bool IsAtSectionStart() const { return startsSection_ && IsAtFirstBar(); }

    // The stave for a place, or the next one that is shown at the current bar; null when there is
    // none.
    const DrawnStave* GetSystemObjectStave(int place) const;
    // At the start of the current bar, or at another place in it.
    const StaveType* GetStaveTypeOf(const DrawnStave& drawn, int16_t position = kBarStart) const;
    // Staves whose type has no lines at the current bar are not shown there.
    bool IsShown(const DrawnStave& drawn) const;

private:
    std::vector<DrawnStave> staves_;
    int firstBar_ = 0;
    int startX_ = 0;
    int pageNumber_ = 1;
    bool startsSection_ = false;
};
