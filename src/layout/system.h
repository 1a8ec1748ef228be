#pragma once

#include "layout/layout_source.h"
#include "layout/stave_layout.h"
#include "layout/system_step.h"

#include <cstdint>
#include <memory>
#include <vector>

class Spacing;
class SpacingList;
class StaveBase;
struct LineRoom;
struct StaveGap;

// What decides where a system ends.
struct SystemPlan {
    int firstBar = 1;
    int pageNumber = 1;
    // Bars are taken while they fit into fitWidth (0: the width between the margins); a scale above
    // 1 lets more of them in.
    float fitScale = 1;
    int fitWidth = 0;
    bool isRebalanced = false;
    int forcedEndBar = 0;      // a page end that was chosen there; 0: none
    int trailingEmptyBars = 0; // at the end of the system before
};

// One line of music: a run of whole bars between the page's margins, and the staves that the part
// shows in it. Lengths are in 1/32 spaces, x counts from the left of the page, y from its bottom.
//
// The constructor chooses the bars. The page then chooses the staves and justifies the system. The
// room that it needs is measured, and the staves get their heights, when somebody asks for them.
class System {
public:
    System(const LayoutSource& source, const SystemPlan& plan);

    // With the gaps that they have whatever stands between them.
    void ChooseStaves();
    // Writes the places of the bars and their positions for the part, into the score's bars.
    void Justify();
    // What its signs look like from outside: where everything stands, on which staves.
    uint64_t GetShape() const;
    // Staves move apart where they need it and nobody chose their distance.
    void TakeRoom(std::shared_ptr<const LineRoom> room);
    bool IsMeasured() const { return room_ != nullptr; }
    const LineRoom& GetRoom() const { return *room_; }

    int GetFirstBar() const { return steps_.front().firstBar; }
    int GetEndBar() const { return steps_.back().lastBar + 1; } // the first bar after it
    int GetTriedEnd() const { return triedEnd_; } // the same with the bars that didn't fit
    bool Contains(int bar) const { return bar >= GetFirstBar() && bar < GetEndBar(); }
    const std::vector<SystemStep>& GetSteps() const { return steps_; }
    // Null when the bar is in another system.
    const SystemStep* FindStep(int bar) const;
    // The bar itself when it is in another system.
    int StepFirstBar(int bar) const;
    int StepLastBar(int bar) const;

    int GetLeftX() const { return leftX_; }           // where names begin
    int GetStaveLeftX() const { return staveLeftX_; } // where staves begin
    int GetRightX() const { return rightX_; }
    int GetWidth() const { return rightX_ - staveLeftX_; }
    // For its bars, before it is justified, and what of it can't shrink, such as words.
    int GetWantedWidth() const { return wantedWidth_; }
    int GetSolidWidth() const { return solidWidth_; }
    bool IsNewSection() const { return isNewSection_; }
    int GetNameFormat() const; // how the system names its instruments: ScoreOptions::NameFormat
    int GetPageNumber() const { return plan_.pageNumber; }

    // What may follow the system (AfterBar). SystemContinues: it ended because it was full.
    int GetBreakFlags() const { return breakFlags_; }
    // Made to share the bars of two, or ended by a break.
    bool IsRebalanced() const { return isRebalanced_; }
    int GetTrailingEmptyBars() const { return trailingEmptyBars_; }
    int GetPageBreakBar() const { return pageBreakBar_; } // where a page would end best; 0: nowhere

    int GetSystemGap() const { return systemGap_; }     // above it
    bool IsGapChosen() const { return isGapChosen_; }   // by the user
    bool HasStoredGap() const { return hasStoredGap_; } // chosen, or in place of the usual one
    void SetSystemGap(int gap) { systemGap_ = gap; }
    int GetHeight() const;                                      // with the gaps above and below it
    int GetRemainingHeight() const { return remainingHeight_; } // under it, on the page
    void SetRemainingHeight(int height) { remainingHeight_ = height; }
    const std::vector<StaveLayout>& GetStaves() const { return staves_; }
    std::vector<StaveLayout>& GetStaves() { return staves_; }
    int GetStaveCount() const { return static_cast<int>(staves_.size()); }
    const StaveLayout* FindStaveLayout(const Stave& stave) const; // null: not shown
    int GetTop() const { return staves_.front().Top(); }
    int GetBottom() const { return staves_.back().Bottom(); }

private:
    friend class SystemBuilder;

    bool IsStaveWanted(const Stave& stave) const;
    void AddStave(Stave& stave);
    StaveGap FindGap(const StaveBase& stave) const;

    int GetNaturalWidth() const { return fixedWidth_ + stretchWidth_; }
    SpacingList& EntriesOf(int bar) const;
    float StretchFactor() const;
    void ReserveKeySignatures();
    void LoosenSolidPositions();
    void StretchOutgrownPositions(float factor);
    bool RestoreSolidPositions(float factor);
    void Place(float factor);
    double Advance(const Spacing& entry, bool mayStretch, int extraWidth, float factor) const;
    void Squeeze(double end);

    LayoutSource source_;
    SystemPlan plan_;
    int triedEnd_ = 0;
    std::vector<SystemStep> steps_;
    int fixedWidth_ = 0;
    int stretchWidth_ = 0;
    int wantedWidth_ = 0;
    int solidWidth_ = 0;
    int leftX_ = 0;
    int staveLeftX_ = 0;
    int rightX_ = 0;
    bool isNewSection_ = false;
    bool startsScore_ = false;
    bool endsSection_ = false; // without the signs of the next one
    bool isRebalanced_ = false;
    bool isJustified_ = false;
    int breakFlags_ = 0;
    int trailingEmptyBars_ = 0;
    int cautionaryWidth_ = 0; // of a time signature that the next system begins with
    int pageBreakBar_ = 0;
    int systemGap_ = 0;
    bool isGapChosen_ = false;
    bool hasStoredGap_ = false;
    int remainingHeight_ = 0;
    std::vector<StaveLayout> staves_;
    std::shared_ptr<const LineRoom> room_;
};
