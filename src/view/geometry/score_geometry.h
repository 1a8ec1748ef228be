#pragma once

#include "score/bars/bar_position.h"
#include "view/geometry/score_rect.h"

class BitMask192;
class Editable;
class Item;
struct BarPlace;

// A bar on the pages.
struct BarLocation {
    int32_t page = 0;
    int32_t system = 0; // on the page; from LocatePoint: a stave
    int32_t bar = 0;    // in the system

    bool operator==(const BarLocation&) const = default;
};

// Tells where things are on the pages of one part. Staves are numbered from 0, and -1 is the system
// stave. A question may lay out the pages that it needs; what is on no page has an empty rectangle.
class ScoreGeometry {
public:
    virtual ~ScoreGeometry() = default;

    virtual ScoreRect GetPageRect(int page) const = 0;
    virtual ScoreRect GetPageMarginRect(int page) const = 0; // inside the margins
    virtual int GetPageCount() const = 0;                    // lays out them all
    virtual int LimitPage(int page) const = 0;               // the last one for any past it
    virtual bool IsLeftHandPage(int page) const = 0;
    virtual int GetPageAtX(int32_t x) const = 0; // the nearest one
    virtual int GetPageIndexOfBar(int bar) const = 0;

    virtual BarLocation LocateBar(int bar) const = 0;
    virtual BarLocation LocatePoint(int32_t x, int32_t y) const = 0;

    virtual ScoreRect GetSystemRect(int bar) const = 0;
    struct BarSpan {
        int first = 0;
        int end = 0; // the bar after the last one
    };
    virtual BarSpan GetSystemBars(int bar, int system) const = 0;
    virtual ScoreRect GetStaveRect(int stave, int bar) const = 0; // across the system
    virtual ScoreRect GetBarRect(int stave, int bar) const = 0;
    // Over all staves; a multirest counts as one bar.
    virtual ScoreRect GetShownBarRect(int bar) const = 0;

    // On the bar's page, from its left edge.
    virtual int32_t GetXAt(const BarPlace& place) const = 0;
    virtual int32_t GetStaveCentreY(int stave, int bar) const = 0;
    virtual ScoreRect GetPlaybackLineRect(const BarPlace& place) const = 0; // of no width

    // What to show of a selection that runs over several systems.
    enum SelectionPart { SelectionStart, SelectionEnd, WholeSelection };
    virtual ScoreRect GetSelectionRect(SelectionPart part) const = 0;
    // The mask tells which part of the item is meant; null: any.
    virtual ScoreRect GetItemRect(int stave, int bar, const Item& item, bool end,
                                  const BitMask192* parts) const = 0;
    // Also of what stands in no bar: instruments, bars, barlines.
    virtual ScoreRect GetObjectRect(int stave, int bar, const Editable& object) const = 0;

    // Where notes are entered: the caret, or the selection when there is none or it is not wanted.
    virtual BarPlace GetSelectionStart(bool useCaret) const = 0;
    virtual int GetSelectionStave() const = 0;
    virtual float GetStaveHeight() const = 0; // mm

    // The place that the view followed last.
    virtual BarPlace GetFollowedPlace() const = 0;
    virtual void SetFollowedPlace(const BarPlace& place) = 0;
};
