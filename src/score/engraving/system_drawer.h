#pragma once

#include "score/bars/system_stave_state.h"
#include "score/engraving/bar_range.h"

#include <vector>

class Bar;
class BarSpacing;
class Item;
class MusicPainter;
class SystemStave;
class TimeSignature;

// Draws what belongs to all staves of a system: barlines, bar numbers, time signatures,
// texts and lines of the whole system. The layout has written the places of the bars (BarSpacing);
// x is the page's. What stands above and below the staves is drawn with their notes: the drawer has
// to live until then.
class SystemDrawer {
public:
    using BarRange = ::BarRange;
    struct System {
        std::vector<DrawnStave> staves;
        std::vector<BarRange> bars;
        int left = 0; // where its stave lines begin
        int right = 0;
        bool startsSection = false;
        int pageNumber = 1;
    };

    explicit SystemDrawer(MusicPainter& painter);
    void Draw(const System& system);

private:
    void AddOpenLines(SystemStaveState& state, int firstBar) const;
    void DrawBar(const BarRange& range, bool endsSystem, SystemStaveState& state) const;
    void Enter(const Bar& bar, SystemStaveState& state) const;
    void DrawItem(const Item& item, SystemStaveState& state) const;
    int GetRoomBehindBarline(int barIndex) const;
    void DrawBarEnd(int barIndex, bool endsSystem, SystemStaveState& state) const;
    void DrawNumber(const BarRange& range, SystemStaveState& state) const;
    void DrawCautionary(const BarRange& last, SystemStaveState& state) const;
    // The two signs of a passage that is repeated, after one that was, share their thick line.
    bool SharesThickLine(const Item& item, const SystemStaveState& state) const;
    const BarSpacing& GetSpacing(int barIndex) const;

    MusicPainter& painter_;
    const SystemStave& stave_;
    SystemStaveState state_;
};
