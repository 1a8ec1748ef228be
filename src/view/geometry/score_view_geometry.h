/*
 * Finds where bars, staves, passages and single items of a score lie, as rectangles whose y grows
 * upwards, so that top is the larger number. A question names a bar and mostly a stave; FindBar
 * turns the bar into a page and a system, and the page's offset turns an x on that page into an x
 * in the score. Questions about the selection first pick a passage or a single object and then use
 * the same methods.
 */
#pragma once

#include "score/parts/part_selection.h"
#include "view/geometry/score_geometry.h"

class Line;
class Music;
class NoteRest;
class Page;
class PageLayouts;
class RehearsalMark;
class ScoreContext;
class System;
class Text;
class TimeSignature;
struct StaveLayout;

// Answers from the laid-out pages of a score. Nothing is kept: after an edit, the next question
// lays out what it needs.
class ScoreViewGeometry : public ScoreGeometry {
public:
    ScoreViewGeometry(ScoreContext& context, const PartSelection& part);

    ScoreRect GetPageRect(int page) const override;
    ScoreRect GetPageMarginRect(int page) const override;
    int GetPageCount() const override;
    int LimitPage(int page) const override;
    bool IsLeftHandPage(int page) const override;
    int GetPageAtX(int32_t x) const override;
    int GetPageIndexOfBar(int bar) const override;
    BarLocation LocateBar(int bar) const override;
    BarLocation LocatePoint(int32_t x, int32_t y) const override;

    ScoreRect GetSystemRect(int bar) const override;
    BarSpan GetSystemBars(int bar, int system) const override;
    ScoreRect GetStaveRect(int stave, int bar) const override;
    ScoreRect GetBarRect(int stave, int bar) const override;
    ScoreRect GetShownBarRect(int bar) const override;

    int32_t GetXAt(const BarPlace& place) const override;
    int32_t GetStaveCentreY(int stave, int bar) const override;
    ScoreRect GetPlaybackLineRect(const BarPlace& place) const override;

    ScoreRect GetSelectionRect(SelectionPart part) const override;
    // The end flag matters for a line over several systems: it chooses the piece in the last one.
    // The mask names places in the system and decides the stave when stave is negative; it may be
    // null.
    ScoreRect GetItemRect(int stave, int bar, const Item& item, bool end,
                          const BitMask192* parts) const override;
    ScoreRect GetObjectRect(int stave, int bar, const Editable& object) const override;
    BarPlace GetSelectionStart(bool useCaret) const override;
    int GetSelectionStave() const override;
    float GetStaveHeight() const override;
    BarPlace GetFollowedPlace() const override;
    void SetFollowedPlace(const BarPlace& place) override;

private:
    // Where a bar is laid out.
    struct Found {
        const Page* page = nullptr; // null, with the system, when it is on no page
        const System* system = nullptr;
        int pageIndex = 0;
        // GetXAt counts from the page, so this is added to get an x in the score. It means nothing
        // without a system.
        int32_t pageX = 0;

        explicit operator bool() const { return system; }
    };
    Found FindBar(int bar) const;
    int LimitBar(int bar) const;
    int32_t BarX(int bar) const; // on its page
    // Between two bars, the second included, over the whole height of the system.
    ScoreRect MakeBarRect(const Found& found, int first, int last) const;
    const StaveLayout* FindStave(const System& system, int stave) const; // null: not shown
    int PlaceInMultirest(const System& system, const BarPlace& place) const;

    int FindStaveOfPlace(const System& system, const BitMask192& parts) const;
    ScoreRect GetPassageRect(SelectionPart part) const;
    ScoreRect GetNoteRect(int stave, int bar, const NoteRest& noteRest) const;
    ScoreRect GetTextRect(int stave, int bar, const Text& text) const;
    ScoreRect GetSymbolRect(int stave, int bar, const Item& item) const;
    ScoreRect GetTimeRect(int bar, const TimeSignature& time) const;
    ScoreRect GetMarkRect(int stave, int bar, const RehearsalMark& mark, int place) const;
    ScoreRect GetLineRect(int stave, int bar, const Line& line, bool end) const;

    // These three are references and must outlive the geometry. The selection is read from the
    // music at each question, so a change to it shows at once.
    ScoreContext& context_;
    Music& music_;
    PageLayouts& pages_;
    PartSelection part_;
    int followedBar_ = 1;
    int16_t followedPosition_ = 0;
};
