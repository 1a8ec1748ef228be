#pragma once

#include "layout/system.h"

#include <cstdint>
#include <memory>
#include <vector>

// One page of a part: systems from the top. Bars count from 1; a page whose first bar is 0 is
// empty.
class Page {
public:
    // Which bars it has is known at once. Where its staves stand is often asked of no page but the
    // one that is shown: the others can wait for Place.
    enum class Heights { Now, Later };
    Page(const LayoutSource& source, int firstBar, int pageNumber, Heights when = Heights::Now);
    ~Page();
    void Place();

    int GetFirstBar() const { return firstBar_; }
    int GetEndBar() const { // the first bar after it
        return systems_.empty() ? firstBar_ + 1 : systems_.back()->GetEndBar();
    }
    bool Contains(int bar) const { return bar >= firstBar_ && bar < GetEndBar(); }
    // Whether something in these bars decides how it is laid out: those that it tried to take
    // count.
    bool DependsOn(int firstBar, int lastBar) const {
        return firstBar_ - 1 <= lastBar && triedEnd_ >= firstBar;
    }
    int GetPageNumber() const { return pageNumber_; }
    int64_t GetId() const { return id_; } // none that is laid out later has the same
    const LayoutSource& GetSource() const { return source_; }

    int GetSystemCount() const { return static_cast<int>(systems_.size()); }
    const System& GetSystem(int index) const { return *systems_[index]; }
    int IndexOfSystem(const System& system) const; // -1: on another page
    const System* FindSystemOfBar(int bar) const;  // null: on another page

    // Whether a system below the first follows a break that was chosen, as songs do below others.
    bool IsBehindBreak(const System& system) const;
    // Titles of such a song stand over it, those of all others at the top of the page.
    bool HasTitlesOver(const System& system) const;
    // What their heights count from: as high over the stave as at the top of a page.
    int GetTitleTop(const System& system) const;
    int GetRoomAbove() const { return roomAbove_; } // the first system, more than its gap
    // The first system leaves more above itself, in 1/32 of a space: nine spaces.
    static constexpr int16_t kRoomForTitle = 288;
    static constexpr int kBetweenSongs = 96; // from the last words of one to the title of the next

    // The height that systems may fill, for the middle lines of staves.
    static int GetUsableHeight(const LayoutSource& source);

private:
    struct Gap { // between two staves, in the same system or not
        StaveLayout* below;
        int height;
        int spare; // of it
    };

    SystemPlan PlanNextSystem() const;
    void Fill();
    void AddSystem(const SystemPlan& plan);
    int GetFootnoteRoom(const System& system) const;
    int GetMissingBelow(const System& system) const;
    int GetHeightLeft() const;
    bool HasHeightLeft(float least);
    void ShareBarsOfLastLines(int forcedEndBar);
    void MeasureLines();
    void Measure(System& system);
    bool IsDistanceChosen(const System& above, const System& system) const;
    void ChooseSystemGap(const System* above, System& system);
    void MoveBelow(const System& above, System& system);
    bool IsUnderTitles() const;
    int FindNeededDistance(const System& above, const System& system) const;
    int FindRoomAbove(const System& first) const;
    bool ChooseEarlierEnd(int fullHeight, std::vector<int>& breakBars, int& forcedEndBar);
    void MarkPageBreaks(const std::vector<int>& breakBars) const;
    int GetRoomBelow() const;
    int FindReachIntoFoot() const;
    void JustifyVertically(int remaining);
    void ShareOut(int height);
    void PlaceStaves(float staveExtra, float systemExtra);
    std::vector<Gap> FindGaps();
    int CountSpareHeight();
    void KeepStavesApart();

    LayoutSource source_;
    int firstBar_;
    int triedEnd_;
    int pageNumber_;
    int64_t id_;
    bool isPlaced_ = false;
    int roomAbove_ = 0; // more than first staves have anyway
    std::vector<std::unique_ptr<System>> systems_;
};
