#pragma once

#include "app/worksheets/worksheet_criteria.h"
#include "document/worksheets/worksheet_request.h"

#include <vector>

// What the user chose in the worksheet creator, for its next run.
struct WorksheetWizardChoices {
    static WorksheetWizardChoices& Get();

    bool isTemplate = false; // a blank sheet, no worksheet of the library
    WorksheetRequest request;
    bool isLandscape = false; // of a blank sheet
    String houseStyle;        // empty: the sheet's own

    WorksheetCriteria criteria;
    bool searchesByName = false;
    String name;                    // that is searched for
    std::vector<int> categoryPlace; // rows of the levels
    int worksheetRow = 0;
    bool makesTeacherCopy = true;
    bool showsPreviews = true;
};
