#pragma once

#include "layout/system.h"

#include <cstdint>
#include <memory>
#include <vector>

class MusicPainter;

// One page of a part: systems from the top. Bars count from 1; a page whose first bar is 0 is
// empty.
class Page {
public:
    // On those that are only measured, staves may stand too close to each other.
    enum class Use : uint8_t { Shown, Measured };
    Page(const LayoutSource& source, int firstBar, int pageNumber, Use use = Use::Shown);
    ~Page();

    int GetFirstBar() const { return firstBar_; }
    int GetEndBar() const { return endBar_; } // the first bar after it
    bool Contains(int bar) const { return bar >= firstBar_ && bar < endBar_; }
    int GetPageNumber() const { return pageNumber_; }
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
    // The first system leaves more above itself, in 1/32 of a space: nine spaces.
    static constexpr int16_t kRoomForTitle = 288;
    static constexpr int kBetweenSongs = 96; // from the last words of one to the title of the next

    // Whether systems get the room between them here, and not from the gaps that bars keep.
    static bool KeepsSystemsApart(const LayoutSource& source);
    // The height that systems may fill, for the middle lines of staves.
    static int GetUsableHeight(const LayoutSource& source);

private:
    SystemPlan PlanNextSystem() const;
    int Fill();
    void AddSystem(const SystemPlan& plan);
    int GetFootnoteRoom(const System& system) const;
    int GetMissingBelow(const System& system) const;
    void ShareBarsOfLastLines(int forcedEndBar);
    bool HasChosenGap(const System& system) const;
    bool IsUnderTitles() const;
    struct MeasuredLine;
    void FitGapInPart(System& system, const System& above, MeasuredLine& measured);
    bool ChooseEarlierEnd(int fullHeight, std::vector<int>& breakBars, int& forcedEndBar);
    void MarkPageBreaks(const std::vector<int>& breakBars) const;
    bool FindRoomForTexts();
    int GetRoomForWords();
    void JustifyVertically(int remaining, Use use);
    void PlaceStaves(float staveExtra, float systemExtra);
    void KeepStavesApart();

    LayoutSource source_;
    int firstBar_;
    int endBar_;
    int pageNumber_;
    int roomAbove_ = 0; // more than first staves have anyway
    std::vector<std::unique_ptr<System>> systems_;
};
