#pragma once

#include "score/bars/bar.h"
#include "score/parts/part_map.h"

#include <map>
#include <memory>

class Music;
class PageLayouts;
class ScoreOptions;
class System;
class TreeNode;

// Other programs lay out a score by the gaps that its file names alone. So bars have those of their
// lines while it is written, with the room that the signs there were given, and the file says which
// they had before.
class LineGaps {
public:
    LineGaps(PageLayouts& pages, const Music& music, const ScoreOptions& options,
             int32_t writtenPart);
    ~LineGaps();
    LineGaps(const LineGaps&) = delete;
    LineGaps& operator=(const LineGaps&) = delete;

    static constexpr const WChar* kName = u"LineGaps";
    std::unique_ptr<TreeNode> DescribeOwnGaps() const;

private:
    struct Gaps {
        PartMap<StaveGap> own;
        PartMap<StaveGap> inFile;
    };

    void Collect(const StaveBase& stave, const System& system, int gap, int usual);

    const Music& music_;
    const int32_t writtenPart_;
    std::map<Bar*, Gaps> gaps_;
};

// What DescribeOwnGaps told. The part is that of the edit.
void RestoreOwnGaps(const TreeNode& places, Music& music, const EditContext& edit);
