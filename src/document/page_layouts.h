#pragma once

#include "document/score_callback.h"
#include "layout/measured_lines.h"
#include "score/parts/part_selection.h"

#include <map>
#include <memory>
#include <vector>

class EditContext;
class Page;
class Score;
class ScoreDataCache;

// The pages of the full score and of its parts. They are laid out when somebody asks for them, in
// order, and thrown away from the first one that an edit may have moved. Their staves get their
// heights when somebody gets the page. What was measured in their lines is kept as long as it holds.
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
    PartChanges Invalidate(const EditContext& edit);
    // For those who change a score without telling it.
    void Forget(const PartSelection& part);

private:
    using PageList = std::vector<std::unique_ptr<Page>>;

    struct PartPages {
        PageList pages;
        MeasuredLines lines;
    };

    static PageChanges DropMoved(PartPages& part, int firstBar, int lastBar);
    void LayOut(const PartSelection& part, int lastIndex);
    void LayOutBar(const PartSelection& part, int bar);
    bool AddPage(const PartSelection& part);
    // -1 for a bar that is on no page.
    int FindPageOfBar(const PartSelection& part, int bar);
    int GetPageWidth(const PartSelection& part) const;
    bool StartsWithSinglePage(const PartSelection& part) const;

    Score& score_;
    std::unique_ptr<ScoreDataCache> times_; // worked out where the score shows some
    std::map<int32_t, PartPages> parts_;
};
