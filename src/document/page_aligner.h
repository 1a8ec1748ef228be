#pragma once

#include "score/edit_context.h"

#include <vector>

class Music;
class Page;
class Score;
class System;

// Puts the staves of several pages at the same heights. The part is that of the edit.
class PageAligner {
public:
    struct Wishes {
        // Whose heights the pages take. Those of a spread take them from its other page.
        enum class Model { None, FirstPage, LastPage, LeftPages, RightPages };
        Model model = Model::FirstPage;
        bool reachesTop = false;    // the first staves stand at the upper margin
        bool reachesBottom = false; // the last ones where those of a full page stand
    };

    PageAligner(Score& score, const EditContext& edit);

    // Both count.
    void Align(int firstPage, int lastPage, const Wishes& wishes);

private:
    // A page as it shall be: how far above the page's lower edge the staves of its systems stand.
    using Heights = std::vector<std::vector<int>>;
    struct Gap {
        int stave; // above it; -1: the system stave
        int size;
    };
    struct Stretch {
        int firstBar;
        int endBar;
        std::vector<Gap> gaps;
    };

    static Heights GetHeights(const Page& page);
    Heights FollowModel(const Page& page, const Page& model) const;
    void Reach(Heights& heights, int top, int bottom) const;
    int GetTop(const Page& page) const;
    int GetBottom(const Page& page) const;
    int GetModel(int page, int first, int last, Wishes::Model model) const;
    void CollectGaps(const Page& page, const Heights& heights);
    void SetGaps();

    Score& score_;
    Music& music_;
    EditContext edit_;
    std::vector<Stretch> stretches_;
};
