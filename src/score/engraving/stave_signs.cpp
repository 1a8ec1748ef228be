#include "score/engraving/stave_signs.h"

#include "score/housestyle/stave_type.h"
#include "score/painting/music_painter.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <map>
#include <ranges>
#include <tuple>
#include <utility>

namespace {

// 1/32 spaces.
constexpr int kFromNotes = 16;
constexpr int kFromSigns = 14;
constexpr int kAroundHeadings = 26;
constexpr int kAroundVerses = 48; // that are a block of text
constexpr int kNearlyLevel = 32;  // headings that differ by less stand on one line
constexpr int kBeside = 12;       // letters lean out of their width
constexpr int kBesideNotes = 20;
constexpr int kBesideStems = 4;      // a fingering stands under its head, beside the stem
constexpr int kJoins = 96;           // a hairpin and its dynamic are no further apart
constexpr int kFarFromNotes = 96;    // a fingering there could be anybody's
constexpr int kBeyondPage = 1 << 14; // signs go no further, however many there are

// They stand out.
bool IsHeading(SignKind kind) {
    return kind == SignKind::Tempo || kind == SignKind::RehearsalMark;
}

int GetRoomBesideSigns(SignKind kind) {
    if (kind == SignKind::Verses) return kAroundVerses;
    return IsHeading(kind) ? kAroundHeadings : kFromSigns;
}

// Beams between staves and their stems.
int GetRoomBesideBeams(SignKind kind) {
    return kind == SignKind::Fingering ? kBesideStems : kBesideNotes;
}

int GetRaise(const StaveSigns::Place& place) {
    constexpr int usualHeight = 128; // of five lines
    if (!place.type || place.kind == SignKind::Fixed) return place.raise;
    const int further = std::max(place.type->Height() - usualHeight, 0) / 2;
    return place.raise + (place.isAbove ? further : -further);
}

// More than at their edges.
bool Cover(const PageRect& a, const PageRect& b) {
    constexpr int edge = 8;
    return a.left + edge < b.right && b.left + edge < a.right && a.bottom + edge < b.top &&
           b.bottom + edge < a.top;
}

} // namespace

void StaveSigns::Draw(StaveSigns* signs, MusicPainter& painter, Place place, Drawing drawing) {
    if (!signs) return drawing();
    const Host host = place.kind == SignKind::Fixed ? Host() : signs->host_;
    const int raise = painter.ConvertY(GetRaise(place)) - painter.GetYOrigin() + host.raise;
    StaveSigns& there = host.signs ? *host.signs : *signs;
    there.signs_.push_back({place, std::move(drawing), painter.GetBar(), painter.GetStave(),
                            painter.GetYOrigin() + raise, raise, painter.GetYSize()});
}

void StaveSigns::DrawAt(const Sign& sign, MusicPainter& painter, int lift) {
    painter.SetBar(sign.bar);
    painter.SetStave(sign.stave);
    painter.ClearXOrigin();
    painter.SetYOrigin(sign.y + lift, sign.size);
    painter.SetLift(lift + sign.raise);
    sign.draw();
    painter.SetLift(0);
}

void StaveSigns::Finish(MusicPainter& painter) {
    if (signs_.empty()) return;
    const Bar* const bar = painter.GetBar();
    const StaveBase* const stave = painter.GetStave();
    const int y = painter.GetYOrigin();
    const uint8_t size = painter.GetYSize();
    // The room that staves need must not depend on what lies half way between them now.
    avoidsBeamsBetweenStaves_ = !painter.OnlyMeasures();
    Measure(painter);
    PlaceSigns();
    const InkScope ink(painter, nullptr);
    for (const Sign& sign : signs_)
        if (!painter.OnlyMeasures()) DrawAt(sign, painter, sign.lift);
    signs_.clear();
    heading_ = nullptr;
    painter.SetBar(bar);
    painter.SetStave(stave);
    painter.SetYOrigin(y, size);
}

StaveOutline StaveSigns::TakeOutline() {
    for (const PageRect& sign : upwards_)
        outline_.AddInk(sign);
    upwards_.clear();
    downwards_.clear();
    return std::move(outline_);
}

void StaveSigns::Measure(MusicPainter& painter) {
    for (Sign& sign : signs_) {
        InkBox box;
        const InkScope ink(painter, &box, InkScope::Use::Measure);
        DrawAt(sign, painter, 0);
        sign.isSeen = !box.IsEmpty();
        sign.ink = box.Get();
        if (sign.isSeen && sign.place.kind == SignKind::Fixed) AddPlaced(sign.ink);
    }
}

void StaveSigns::AddPlaced(const PageRect& box) {
    upwards_.insert(std::ranges::upper_bound(upwards_, box.bottom, {}, &PageRect::bottom), box);
    downwards_.insert(
        std::ranges::upper_bound(downwards_, box.top, std::ranges::greater(), &PageRect::top), box);
}

void StaveSigns::PlaceSigns() {
    Row waiting;
    for (Sign& sign : signs_)
        if (sign.isSeen && sign.place.kind != SignKind::Fixed) waiting.push_back(&sign);
    std::ranges::stable_sort(waiting, {}, [](const Sign* sign) {
        return std::tuple(sign->place.kind, sign->place.isAbove, sign->ink.left);
    });

    Row row;
    Row covered; // by one of the row: they have to find a place beyond it
    int end = 0;
    const auto finish = [&] {
        const std::vector<Row> verses = TakeCoveredVerses(row, covered);
        TakeFarFingerings(row, covered);
        PlaceRow(row);
        for (const Row& verse : verses)
            PlaceRow(verse);
        for (Sign* const sign : covered)
            PlaceRow({sign});
        row.clear();
        covered.clear();
    };
    for (Sign* const sign : waiting) {
        const bool isSameKind = !row.empty() && row.front()->place.kind == sign->place.kind &&
                                row.front()->place.isAbove == sign->place.isAbove;
        const SignRow kind = GetSignRow(sign->place.kind);
        const bool joins = isSameKind && (kind == SignRow::All || (kind == SignRow::Neighbours &&
                                                                   sign->ink.left - end < kJoins));
        if (!joins) finish();
        const bool isCovered = std::ranges::any_of(
            row, [&](const Sign* other) { return Cover(sign->ink, other->ink); });
        end = row.empty() ? sign->ink.right : std::max(end, sign->ink.right);
        (isCovered ? covered : row).push_back(sign);
    }
    finish();
}

// Some scripts are taller than verses are apart. From the first verse that covers another one they
// find new places, each as a whole and in their order: these are they, from the stave outwards.
std::vector<StaveSigns::Row> StaveSigns::TakeCoveredVerses(Row& row, Row& covered) {
    const auto distance = [](const Sign* sign) { return std::abs(sign->place.verse); };
    const auto isOfFirst = [&](const Sign* sign) {
        return distance(sign) == distance(row.front());
    };
    if (std::ranges::all_of(row, isOfFirst) && std::ranges::all_of(covered, isOfFirst)) return {};
    int first = INT_MAX;
    for (const Sign* const sign : covered)
        for (const Row* const others : {&row, &covered})
            for (const Sign* const other : *others)
                if (distance(sign) != distance(other) && Cover(sign->ink, other->ink))
                    first = std::min(first, std::max(distance(sign), distance(other)));
    if (first == INT_MAX) return {};

    std::map<int, Row> verses;
    Row staying;
    for (Row* const signs : {&row, &covered})
        for (Sign* const sign : std::exchange(*signs, {}))
            (distance(sign) >= first ? verses[distance(sign)] : staying).push_back(sign);
    for (Sign* const sign : staying) {
        const bool isCovered = std::ranges::any_of(
            row, [&](const Sign* other) { return Cover(sign->ink, other->ink); });
        (isCovered ? covered : row).push_back(sign);
    }
    const auto rows = std::views::values(verses);
    return {rows.begin(), rows.end()};
}

// Fingerings are level as long as each stands near its note. One that has to go further out than
// the others goes there alone.
void StaveSigns::TakeFarFingerings(Row& row, Row& alone) const {
    if (row.size() < 2 || row.front()->place.kind != SignKind::Fingering) return;
    std::vector<int> distances;
    for (Sign* const sign : row)
        distances.push_back(std::abs(FindClearLift({sign}, 0)));
    const int most = std::ranges::min(distances) + kFarFromNotes;
    Row level;
    for (size_t i = 0; i < row.size(); ++i)
        (distances[i] > most ? alone : level).push_back(row[i]);
    row = std::move(level);
}

int StaveSigns::FindClearLift(const Row& row, int lift) const {
    int before;
    do {
        before = lift;
        for (const Sign* const sign : row)
            lift = FindClearLift(*sign, lift);
    } while (lift != before && std::abs(lift) < kBeyondPage);
    return std::clamp(lift, -kBeyondPage, kBeyondPage);
}

// Between its stave and a beam that leads to the next one, a sign may fit a little nearer to the
// stave. 0: it does not, or need not.
int StaveSigns::FindLiftInsideBeams(const Row& row) const {
    constexpr int most = 32;
    if (!avoidsBeamsBetweenStaves_) return 0;
    int inwards = 0;
    for (const Sign* const sign : row)
        for (const PageRect& beam : outline_.GetInkBetweenStaves()) {
            const int room = GetRoomBesideBeams(sign->place.kind);
            if (beam.right <= sign->ink.left - room || beam.left >= sign->ink.right + room)
                continue;
            inwards =
                std::max(inwards, sign->place.isAbove ? sign->ink.top + kFromNotes - beam.bottom
                                                      : beam.top + kFromNotes - sign->ink.bottom);
        }
    if (inwards <= 0 || inwards > most) return 0;
    const int lift = row.front()->place.isAbove ? -inwards : inwards;
    return FindClearLift(row, lift) == lift ? lift : 0;
}

// Beyond a beam that leads to the next stave run the stems of the notes there. Signs that have room
// before it stay, while the others of their row go on.
bool StaveSigns::PartRowAtBeams(const Row& row, int lift) {
    const SignKind kind = row.front()->place.kind;
    const bool areFingerings = kind == SignKind::Fingering;                  // each at its head
    const bool isWhole = GetSignRow(kind) == SignRow::All && !areFingerings; // on one line
    if (!avoidsBeamsBetweenStaves_ || isWhole || row.size() == 1 || lift == 0) return false;
    avoidsBeamsBetweenStaves_ = false;
    const bool isForBeams = FindClearLift(row, 0) != lift;
    avoidsBeamsBetweenStaves_ = true;
    if (!isForBeams) return false;
    if (areFingerings) {
        for (Sign* const sign : row)
            PlaceRow({sign});
        return true;
    }
    Row moving = row;
    const auto staying = std::ranges::stable_partition(moving, [&](Sign* sign) {
        return FindClearLift(*sign, 0) != 0 && FindLiftInsideBeams({sign}) == 0;
    });
    if (staying.empty() || staying.size() == row.size()) return false;
    PlaceRow({staying.begin(), staying.end()});
    moving.erase(staying.begin(), staying.end());
    PlaceRow(moving);
    return true;
}

void StaveSigns::PlaceRow(const Row& row) {
    if (row.empty()) return;
    const SignKind kind = row.front()->place.kind;
    int lift = FindClearLift(row, FindLiftInsideBeams(row));
    if (PartRowAtBeams(row, lift)) return;
    const int before = heading_ && heading_->place.kind == kind ? heading_->lift : 0;
    if (before > lift && before < lift + kNearlyLevel) lift = FindClearLift(row, before);
    if (IsHeading(kind)) heading_ = row.front();
    for (Sign* const sign : row) {
        sign->lift = lift;
        PageRect box = sign->ink;
        box.top += lift;
        box.bottom += lift;
        AddPlaced(box);
        if (kind == SignKind::RehearsalMark && sign->place.isAbove) outline_.AddRehearsalMark(box);
    }
}

int StaveSigns::FindClearLift(const Sign& sign, int lift) const {
    const PageRect& ink = sign.ink;
    const bool isAbove = sign.place.isAbove;
    const int fromNotes = IsHeading(sign.place.kind) ? kAroundHeadings : kFromNotes;
    const int fromSigns = GetRoomBesideSigns(sign.place.kind);
    const auto isBeside = [&](const PageRect& other, int room) {
        return other.right <= ink.left - room || other.left >= ink.right + room;
    };
    const auto goBeyond = [&](const PageRect& other, int room) {
        lift = isAbove ? std::max(lift, other.top + room - ink.bottom)
                       : std::min(lift, other.bottom - room - ink.top);
    };
    const auto isFurther = [&](const PageRect& other, int room) {
        return isAbove ? other.bottom - room >= ink.top + lift
                       : other.top + room <= ink.bottom + lift;
    };

    // Styles can put signs as near to the stave as they like.
    const int left = ink.left - kBesideNotes, right = ink.right + kBesideNotes;
    const int top = outline_.FindTop(left, right), bottom = outline_.FindBottom(left, right);
    const bool areNotes =
        isAbove ? top > outline_.GetStaveTop() : bottom < outline_.GetStaveBottom();
    goBeyond({left, top, right, bottom}, areNotes ? fromNotes : 0);

    for (const PageRect& other : isAbove ? upwards_ : downwards_) {
        if (isFurther(other, fromSigns) || std::abs(lift) >= kBeyondPage) break;
        if (!isBeside(other, kBeside)) goBeyond(other, fromSigns);
    }
    // Below the next stave, an octave line would hold there.
    if (!avoidsBeamsBetweenStaves_ || sign.place.kind == SignKind::OctaveLine) return lift;
    const int besideBeams = GetRoomBesideBeams(sign.place.kind);
    for (const PageRect& beam : outline_.GetInkBetweenStaves())
        if (!isBeside(beam, besideBeams) && !isFurther(beam, fromNotes)) goBeyond(beam, fromNotes);
    return lift;
}
