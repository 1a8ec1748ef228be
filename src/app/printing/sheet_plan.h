#pragma once

#include <vector>

class PrintSettings;

// Where a page lies on its sheet.
enum class SheetSide { Left, Right, Middle };

struct PrintedPage {
    int number; // as it stands on the page
    SheetSide side;
    bool operator==(const PrintedPage&) const = default;
};
using PrintedSheet = std::vector<PrintedPage>; // or one side of it

// The sheets of a print job, in the order in which they leave the printer, with all their copies;
// their sides when both are printed.
std::vector<PrintedSheet> PlanSheets(const PrintSettings& settings, int firstPage, int lastPage);
