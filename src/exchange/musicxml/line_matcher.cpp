#include "exchange/musicxml/line_matcher.h"

#include "exchange/musicxml/measure_timeline.h"

// Slurs can go from one voice to another: those are taken that wait for their end.
LineMatcher::Start* LineMatcher::FindStart(const LineItemNode& end) {
    const auto isOpen = [](const Start& start) { return start.line && !start.line->isEnded; };
    Start& own = starts_[{end.GetKind(), end.number, end.voice}];
    if (!isOpen(own) && end.GetKind() == LineItemNode::Kind::Slur)
        for (auto& [key, start] : starts_)
            if (std::get<0>(key) == end.GetKind() && std::get<1>(key) == end.number &&
                isOpen(start))
                return &start;
    return own.line ? &own : nullptr;
}

void LineMatcher::Add(MeasureItemNode& item, int measure) {
    auto* const line = dynamic_cast<LineItemNode*>(&item);
    if (!line) return;
    if (line->IsStart()) {
        starts_[{line->GetKind(), line->number, line->voice}] = {line, measure};
        return;
    }
    const Start* const start = FindStart(*line);
    if (!start) return;
    start->line->lineLength =
        timeline_.GetDistance(start->measure, start->line->position, measure, line->position);
    start->line->isEnded = true;
    start->line->MatchEnd(*line);
}
