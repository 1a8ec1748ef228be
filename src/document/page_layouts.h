#pragma once

#include "document/score_callback.h"
#include "score/part_selection.h"

#include <map>
#include <memory>
#include <vector>

class ChangedBars;
class Score;

// A page as the score knows it: the bars that stand on it. Bars count from 1; 0 is an empty page.
class LaidOutPage {
public:
    virtual ~LaidOutPage() = default;

    int GetFirstBar() const { return firstBar_; }
    int GetEndBar() const { return endBar_; } // the first bar after the page
    bool Contains(int bar) const { return bar >= firstBar_ && bar < endBar_; }

    // Stave types or instruments changed, and the page stays.
    virtual void RefreshStaveStates() {}

protected:
    LaidOutPage(int firstBar, int endBar) : firstBar_(firstBar), endBar_(endBar) {}

    int firstBar_;
    int endBar_;
};

// The pages of the full score and of its parts. They are laid out when somebody asks for them, in
// order, and thrown away from the first one that an edit may have moved.
//
// Pages lie side by side in spreads: GetPageX tells where, in page units.
class PageLayouts {
public:
    // Lays out the page that starts with a bar; index counts from 0.
    using PageMaker = std::unique_ptr<LaidOutPage> (*)(Score& score, const PartSelection& part,
                                                       int firstBar, int index);
    static void SetPageMaker(PageMaker maker);

    explicit PageLayouts(Score& score) : score_(score) {}

    // Null past the end. An empty score has one empty page.
    LaidOutPage* GetPage(const PartSelection& part, int index);
    int GetPageCount(const PartSelection& part); // lays out them all
    int CountLaidOutPages(const PartSelection& part);
    // The largest index up to the given one that has a page; -1 when there is none.
    int FindLaidOutPage(const PartSelection& part, int index);
    // Null for a bar that is on no page.
    LaidOutPage* GetPageForBar(const PartSelection& part, int bar);
    int GetPageIndexForBar(const PartSelection& part, int bar); // 0 for a bar that is on no page

    int GetPageX(const PartSelection& part, int index) const;
    // The page at an x, and where on it; in the gap before a page, dx is negative.
    int GetPageAtX(const PartSelection& part, int x, int& dx) const;
    // How far the pages will reach, estimated from those that are laid out.
    int GetPagesExtent(const PartSelection& part);

    // What an edit did to the pages of every part that has some, the full score first.
    using PartChanges = std::vector<std::pair<int32_t, PageChanges>>;
    PartChanges Invalidate(const ChangedBars& changes);
    void Clear() { pages_.clear(); }

private:
    using PageList = std::vector<std::unique_ptr<LaidOutPage>>;

    void LayOut(const PartSelection& part, int lastIndex);
    void LayOutBar(const PartSelection& part, int bar);
    bool AddPage(const PartSelection& part, PageList& pages);
    int GetPageWidth(const PartSelection& part) const;
    bool StartsWithSinglePage(const PartSelection& part) const;

    static PageMaker pageMaker_;

    Score& score_;
    std::map<int32_t, PageList> pages_; // by part
};
