#include "exchange/musicxml/line_matcher.h"

#include "exchange/musicxml/measure_timeline.h"
#include "exchange/musicxml/nodes/slur_node.h"

#include <algorithm>
#include <set>

// Slurs can go from one voice to another, and octave and pedal lines are for all of them: those are
// taken that wait for their end.
LineMatcher::Start* LineMatcher::FindStart(const LineItemNode& end) {
    const auto isOpen = [](const Start& start) { return start.line && !start.line->isEnded; };
    Start& own = starts_[{end.GetKind(), end.number, end.voice}];
    const bool keepsVoice =
        end.GetKind() == LineItemNode::Kind::Wedge || end.GetKind() == LineItemNode::Kind::Ending;
    if (!isOpen(own) && !keepsVoice)
        for (auto& [key, start] : starts_)
            if (std::get<0>(key) == end.GetKind() && std::get<1>(key) == end.number &&
                isOpen(start))
                return &start;
    return own.line ? &own : nullptr;
}

void LineMatcher::Add(MeasureItemNode& item, int measure) {
    auto* const line = dynamic_cast<LineItemNode*>(&item);
    if (!line) return;
    if (line->GetKind() == LineItemNode::Kind::Slur)
        slurs_.push_back({static_cast<SlurNode*>(line), measure});
    else
        Match(*line, measure);
}

// Grace notes come before their main note, and a slur ends before the next one begins.
void LineMatcher::FinishSlurs() {
    std::ranges::stable_sort(slurs_, {}, [](const SlurEdge& edge) {
        return std::tuple(edge.measure, edge.slur->position, -edge.slur->GetGraceNumber(),
                          edge.slur->IsStart());
    });
    for (const SlurEdge& edge : slurs_)
        Match(*edge.slur, edge.measure);
    // Files can give each note of a chord its own, which would lie on each other.
    std::set<std::tuple<int, int, int, int, int>> places;
    for (const auto& [slur, measure] : slurs_)
        if (slur->isEnded && !places
                                  .emplace(measure, slur->position, slur->GetGraceNumber(),
                                           slur->voice, slur->lineLength)
                                  .second)
            slur->isEnded = false;
}

void LineMatcher::Match(LineItemNode& line, int measure) {
    if (line.IsStart()) {
        starts_[{line.GetKind(), line.number, line.voice}] = {&line, measure};
        return;
    }
    const Start* const start = FindStart(line);
    if (!start) return;
    start->line->lineLength =
        timeline_.GetDistance(start->measure, start->line->position, measure, line.position);
    start->line->isEnded = true;
    start->line->MatchEnd(line);
}
