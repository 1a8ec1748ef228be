#include "exchange/musicxml/line_matcher.h"

#include "exchange/musicxml/measure_timeline.h"
#include "exchange/musicxml/nodes/note_node.h"

#include <algorithm>
#include <set>
#include <tuple>

void LineMatcher::Add(MeasureItemNode& item, int measure) {
    if (const auto* const note = dynamic_cast<const NoteNode*>(&item))
        notes_.emplace(measure, note);
    else if (auto* const line = dynamic_cast<LineItemNode*>(&item))
        edges_.push_back({line, measure});
}

// Grace notes come before their main note, and a line ends before the next one begins.
void LineMatcher::Finish() {
    std::ranges::stable_sort(edges_, {}, [](const Edge& edge) {
        return std::tuple(edge.measure, edge.line->position, -edge.line->GetGraceNumber(),
                          edge.line->IsStart());
    });
    for (const Edge& edge : edges_)
        Match(edge);
    for (const Edge& edge : edges_)
        if (edge.line->IsStart() && !edge.line->isEnded && !EndWithNextPedal(edge))
            EndWithFirstNote(edge);
    DropDoubledSlurs();
}

void LineMatcher::Match(const Edge& edge) {
    LineItemNode& line = *edge.line;
    if (line.IsStart()) {
        std::vector<Edge>& starts = starts_[{line.GetKind(), line.number}];
        std::erase_if(starts, [&](const Edge& start) {
            return start.line->voice == line.voice && start.line->staff == line.staff;
        });
        starts.insert(starts.begin(), edge); // ends belong to what was begun last
        return;
    }
    const Edge* const start = FindStart(line);
    if (!start) return;
    start->line->lineLength =
        timeline_.GetDistance(start->measure, start->line->position, edge.measure, line.position);
    start->line->isEnded = true;
    start->line->goesOn = line.goesOn;
    start->line->MatchEnd(line);
}

// Lines can go from one voice or staff to another. What hangs on notes rather stays in its voice,
// other lines on their staff. One more end, as of a slur into a second ending, belongs to none.
LineMatcher::Edge* LineMatcher::FindStart(const LineItemNode& end) {
    const auto nearness = [&](const Edge& start) {
        if (start.line->isEnded && !start.line->goesOn) return -1;
        const int sameVoice = start.line->voice == end.voice;
        const int sameStaff = start.line->staff == end.staff;
        return end.note ? 2 * sameVoice + sameStaff : sameVoice + 2 * sameStaff;
    };
    const auto starts = starts_.find({end.GetKind(), end.number});
    if (starts == starts_.end()) return nullptr;
    const auto nearest = std::ranges::max_element(starts->second, {}, nearness);
    return nearness(*nearest) < 0 ? nullptr : &*nearest;
}

// "Ped." without a star lasts until it is pressed anew. Of several at one place, one is enough.
bool LineMatcher::EndWithNextPedal(const Edge& start) const {
    LineItemNode& line = *start.line;
    if (line.GetKind() != LineItemNode::Kind::Pedal) return false;
    const auto next = std::find_if(
        edges_.begin() + (&start - edges_.data()) + 1, edges_.end(), [&](const Edge& edge) {
            return edge.line->GetKind() == line.GetKind() && edge.line->IsStart() &&
                   edge.line->staff == line.staff;
        });
    if (next == edges_.end()) return false;
    line.lineLength =
        timeline_.GetDistance(start.measure, line.position, next->measure, next->line->position);
    line.isEnded = line.lineLength > 0;
    return true;
}

void LineMatcher::EndWithFirstNote(const Edge& start) const {
    LineItemNode& line = *start.line;
    const auto needEnd = {LineItemNode::Kind::Wedge, LineItemNode::Kind::Slur,
                          LineItemNode::Kind::Pedal};
    if (std::ranges::find(needEnd, line.GetKind()) == needEnd.end()) return;
    const NoteNode* first = nullptr;
    const auto [begin, end] = notes_.equal_range(start.measure);
    for (auto each = begin; each != end; ++each) {
        const NoteNode& note = *each->second;
        if (!note.IsGrace() && note.staff == line.staff && note.position >= line.position &&
            (!first || note.position < first->position))
            first = &note;
    }
    const int endOfNote =
        first ? first->position + first->GetLength() : timeline_.GetLength(start.measure);
    const int length = endOfNote - line.position;
    // A slur of that length would lead to the next note.
    line.lineLength = line.GetKind() == LineItemNode::Kind::Slur ? length / 2 : length;
    line.isEnded = line.lineLength > 0;
}

// Files can give each note of a chord its own, which would lie on each other.
void LineMatcher::DropDoubledSlurs() {
    std::set<std::tuple<int, int, int, int, int>> places;
    for (const auto& [line, measure] : edges_)
        if (line->GetKind() == LineItemNode::Kind::Slur && line->isEnded &&
            !places
                 .emplace(measure, line->position, line->GetGraceNumber(), line->voice,
                          line->lineLength)
                 .second)
            line->isEnded = false;
}
