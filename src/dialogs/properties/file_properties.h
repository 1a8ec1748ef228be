#pragma once

#include "core/files/disk_file.h"
#include "gui/dialogs/property_sheet_page.h"

class Score;

// Facts about a score and its file.
class FileProperties : public PropertySheetPage {
public:
    FileProperties(GuiPropertySheet* sheet, Score& score, const DiskFile& file);

    void BuildControls() override;

private:
    Score& score_;
    const DiskFile file_;
};
