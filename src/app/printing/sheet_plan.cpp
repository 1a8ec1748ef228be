/*
 * Turns the print settings and the first and last page numbers into the list of sheet sides to
 * print. PlanSheets walks the ranges asked for, has RangePlanner lay out each one in the chosen
 * format, and gathers the results in one list. Only then does it reverse the order for last page
 * first and multiply the copies, so both steps work on finished sheets. An empty PrintedSheet is a
 * blank side that keeps its place in the list.
 */
#include "app/printing/sheet_plan.h"

#include "document/page_range.h"
#include "document/print_settings.h"

#include <algorithm>

namespace {

constexpr int kPagesPerBookletSheet = 4;

// With Odd wanted, 3 passes and 4 does not. PlanSingles asks about page numbers, but PlanBooklet
// asks about the place of a side, where odd means a front.
bool IsWanted(PrintSettings::SubRange wanted, int number) {
    return wanted == PrintSettings::SubRange::All ||
           (number % 2 != 0) == (wanted == PrintSettings::SubRange::Odd);
}

// Lays out one range of pages, given from its lower to its higher number.
class RangePlanner {
public:
    RangePlanner(const PrintSettings& settings, int firstPage, int lastPage)
        : settings_(settings), firstPage_(firstPage), lastPage_(lastPage) {}

    std::vector<PrintedSheet> Plan(int from, int to) const {
        switch (settings_.format) {
        case PrintSettings::Format::Spreads:
            return PlanSpreads(from, to);
        case PrintSettings::Format::TwoUp:
            return PlanPairs(from, to);
        case PrintSettings::Format::Booklet:
            return PlanBooklet(from, to);
        default:
            return PlanSingles(from, to);
        }
    }

private:
    std::vector<PrintedSheet> PlanSingles(int from, int to) const {
        std::vector<PrintedSheet> sheets;
        // An even page lies on the back, as in an open book.
        const bool beginsOnBack = settings_.isTwoSided && settings_.IsAllPages() &&
                                  settings_.normalSubRange == PrintSettings::SubRange::All &&
                                  firstPage_ % 2 == 0;
        // For pages 2 to 5 the blank takes the first front, so that 2 lies on its back and 3 on
        // the next front.
        if (beginsOnBack) sheets.emplace_back();
        for (int page = from; page <= to; ++page)
            if (IsWanted(settings_.normalSubRange, page))
                sheets.push_back({{page, SheetSide::Middle}});
        return sheets;
    }

    // As the open book shows them.
    std::vector<PrintedSheet> PlanSpreads(int from, int to) const {
        std::vector<PrintedSheet> sheets;
        for (int page = from; page <= to; ++page) {
            const bool isLeft = page % 2 == 0;
            // A range that begins with an odd page has no left one to join: 3 to 6 gives 3 alone,
            // 4 with 5, and 6 alone.
            if (isLeft || sheets.empty()) sheets.emplace_back();
            sheets.back().push_back({page, isLeft ? SheetSide::Left : SheetSide::Right});
        }
        return sheets;
    }

    std::vector<PrintedSheet> PlanPairs(int from, int to) const {
        std::vector<PrintedSheet> sheets;
        // Pairs begin at odd numbers, so a range of 4 alone is printed as 3 and 4: Pair checks
        // against the whole document, not against the range.
        for (int page = from % 2 == 0 ? from - 1 : from; page <= to; page += 2)
            sheets.push_back(Pair(page, page + 1));
        return sheets;
    }

    // Folded in the middle, the sheets have the pages in order, and even ones on the left.
    std::vector<PrintedSheet> PlanBooklet(int from, int to) const {
        const int first = firstPage_ % 2 == 0 ? firstPage_ - 1 : firstPage_;
        const int count = lastPage_ - first + 1;
        // Rounded up to whole folded sheets: 6 pages take (6 + 3) / 4 * 4 = 8 places. From page 1
        // on, the sides then hold 8 and 1, 2 and 7, 6 and 3, 4 and 5, where 7 and 8 stay empty.
        const int places =
            (count + kPagesPerBookletSheet - 1) / kPagesPerBookletSheet * kPagesPerBookletSheet;
        std::vector<PrintedSheet> sheets;
        for (int place = 1; place <= places / 2; ++place) {
            const int page = first + place - 1;
            const int partner = first + places - place;
            const auto isInRange = [&](int each) { return each >= from && each <= to; };
            // An empty front still has a back.
            if (!isInRange(page) && !isInRange(partner) && !settings_.IsAllPages()) continue;
            if (!IsWanted(settings_.bookletSubRange, place)) continue;
            sheets.push_back(place % 2 == 0 ? Pair(page, partner) : Pair(partner, page));
        }
        // A document of one page leaves its back empty, which is dropped here. Blanks before a
        // printed side must stay, or fronts and backs would shift.
        while (!sheets.empty() && sheets.back().empty())
            sheets.pop_back();
        return sheets;
    }

    // Pages that there are not leave their side empty.
    PrintedSheet Pair(int left, int right) const {
        PrintedSheet sheet;
        if (left >= firstPage_ && left <= lastPage_) sheet.push_back({left, SheetSide::Left});
        if (right >= firstPage_ && right <= lastPage_) sheet.push_back({right, SheetSide::Right});
        return sheet;
    }

    const PrintSettings& settings_;
    int firstPage_;
    int lastPage_;
};

// What is printed on the back of a sheet stays there.
void PutLastFirst(std::vector<PrintedSheet>& sheets, bool isTwoSided) {
    // Five sides get a blank sixth. Reversed they are blank, 5, 4, 3, 2, 1, and the swaps make 5,
    // blank, 3, 4, 1, 2, so that each front precedes its own back.
    const bool hasEmptyBack = isTwoSided && sheets.size() > 1 && sheets.size() % 2 != 0;
    if (hasEmptyBack) sheets.emplace_back();
    std::reverse(sheets.begin(), sheets.end());
    for (size_t front = 0; isTwoSided && front + 1 < sheets.size(); front += 2)
        std::swap(sheets[front], sheets[front + 1]);
}

} // namespace

std::vector<PrintedSheet> PlanSheets(const PrintSettings& settings, int firstPage, int lastPage) {
    const RangePlanner planner(settings, firstPage, lastPage);
    const int copies = std::max<int>(settings.copies, 1);
    std::vector<PrintedSheet> once;
    PageRangeIterator walk(settings.IsAllPages() ? String() : settings.GetRange(), firstPage,
                           lastPage);
    for (PageInterval pages; walk.Next(pages);) {
        // A number that no page has comes as the way from there to the nearest page.
        if ((pages.first > lastPage && pages.last == lastPage) ||
            (pages.last < firstPage && pages.first == firstPage))
            continue;
        // The planner needs rising numbers inside the document: 5 to 3 is planned as 3 to 5 and
        // turned round below.
        std::vector<PrintedSheet> sheets =
            planner.Plan(std::max(std::min(pages.first, pages.last), firstPage),
                         std::min(std::max(pages.first, pages.last), lastPage));
        if (pages.last < pages.first) std::reverse(sheets.begin(), sheets.end());
        for (PrintedSheet& sheet : sheets) {
            // "1, 2" asks for one pair, not for the same twice.
            const bool isSecond =
                sheet.size() > 1 && std::find(once.begin(), once.end(), sheet) != once.end();
            if (!isSecond) once.push_back(std::move(sheet));
        }
    }

    if (settings.isLastPageFirst) PutLastFirst(once, settings.isTwoSided);
    std::vector<PrintedSheet> all;
    // Two copies of sheets A and B come as A B A B when collated, otherwise as A A B B.
    for (int pass = 0; pass < (settings.collate ? copies : 1); ++pass)
        for (const PrintedSheet& sheet : once)
            all.insert(all.end(), settings.collate ? 1 : copies, sheet);
    return all;
}
