#pragma once

#include "document/score_callback.h"
#include "score/parts/part_selection.h"

#include <map>
#include <memory>
#include <vector>

class ChangedBars;
class Page;
class Score;

// The pages of the full score and of its parts. They are laid out when somebody asks for them, in
// order, and thrown away from the first one that an edit may have moved.
//
// Pages lie side by side in spreads: GetPageX tells where, in page units.
class PageLayouts {
public:
    explicit PageLayouts(Score& score);
    ~PageLayouts();

    // Null past the end. An empty score has one empty page.
    Page* GetPage(const PartSelection& part, int index);
    int GetPageCount(const PartSelection& part); // lays out them all
    int CountLaidOutPages(const PartSelection& part);
    // The largest index up to the given one that has a page; -1 when there is none.
    int FindLaidOutPage(const PartSelection& part, int index);
    // Null for a bar that is on no page.
    Page* GetPageForBar(const PartSelection& part, int bar);
    int GetPageIndexForBar(const PartSelection& part, int bar); // 0 for a bar that is on no page

    int GetPageX(const PartSelection& part, int index) const;
    // The page at an x, and where on it; in the gap before a page, dx is negative.
    int GetPageAtX(const PartSelection& part, int x, int& dx) const;
    // How far the pages will reach, estimated from those that are laid out.
    int GetPagesExtent(const PartSelection& part);

    // What an edit did to the pages of every part that has some, the full score first.
    using PartChanges = std::vector<std::pair<int32_t, PageChanges>>;
    PartChanges Invalidate(const ChangedBars& changes);
    // For those who need the pages of one part as they are now, before the edit ends.
    void Refresh(const PartSelection& part, const ChangedBars& changes);
    void Forget(const PartSelection& part);

private:
    using PageList = std::vector<std::unique_ptr<Page>>;

    static PageChanges DropMoved(PageList& pages, const ChangedBars& changes);
    void LayOut(const PartSelection& part, int lastIndex);
    void LayOutBar(const PartSelection& part, int bar);
    bool AddPage(const PartSelection& part, PageList& pages);
    int GetPageWidth(const PartSelection& part) const;
    bool StartsWithSinglePage(const PartSelection& part) const;

    Score& score_;
    std::map<int32_t, PageList> pages_; // by part
};
