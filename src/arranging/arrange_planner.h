#pragma once

#include "arranging/arrange_result.h"
#include "arranging/section_staves.h"
#include "arranging/stream_assignment.h"
#include "arranging/stream_division.h"

#include <vector>

class Music;
class PendingItemList;
class ProgressCallback;
struct ArrangeStyle;

// Decides which stave plays which stream: similar streams stay together, each section gets a group
// of them, and shares it out from its highest instrument down.
class ArrangePlanner {
public:
    // Streams that play the same are put together, if the style wants it: they become sub-lists.
    ArrangePlanner(const Music& music, std::vector<PendingItemList>& streams,
                   const ArrangeStyle& style, ProgressCallback* progress);

    // For some staves of the score. The assignments refer to the streams.
    ArrangeResult Plan(const std::vector<int>& staves);
    const std::vector<StreamAssignment>& GetAssignments() const { return assignments_; }

private:
    void BunchStreams();
    int CountDifferences(int a, int b) const;
    double GetDifference(int before, int stream) const;
    double GetRank(const PendingItemList& stream) const;
    void CompareStreams();
    void OrderStreams();
    static StreamDivision::Limits GetLimits(const SectionStaves& section, int instruments);
    ArrangeResult FitSections();
    void DropSimilarStreams(int wanted);
    void EvenOutGroups();
    ArrangeResult DivideStreams();
    void DropUnisons(std::vector<int>& streams, size_t wanted) const;
    bool IsLastRepeated(size_t firstOfStave) const;
    // The pitches between which the lines lie: the section's own limits, where it has some.
    struct Range {
        int lowest;
        int highest;
    };
    Range GetRange(const ArrangeSection& section, const std::vector<int>& streams) const;
    int KeepOrder(const PendingItemList& stream, const StaveMatch& match, int octaves) const;
    void Assign(PendingItemList& stream, const StaveMatch& match, int octaves, int voice,
                bool isPrimary);
    void ShareOut(const SectionStaves& section, std::vector<int> streams);
    void AddDoublings(const SectionStaves& section, size_t assignments);

    const Music& music_;
    std::vector<PendingItemList>& streams_;
    const ArrangeStyle& style_;
    ProgressCallback* const progress_;

    std::vector<int> differences_; // of each pair of streams
    std::vector<int> order_;       // of the streams: neighbours are alike
    std::vector<SectionStaves> sections_;
    std::vector<StreamDivision::Group> groups_; // one for each section: places in the order
    std::vector<StreamAssignment> assignments_;
};
