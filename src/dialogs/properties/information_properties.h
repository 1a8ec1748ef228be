#pragma once

#include "gui/dialogs/property_sheet_page.h"
#include "score/parts/part_selection.h"

class Music;

// What a score, or one of its parts, says about itself: title, composer and the like.
class InformationProperties : public PropertySheetPage {
public:
    InformationProperties(GuiPropertySheet* sheet, Music& music, const PartSelection& part);

    void BuildControls() override;
    bool Apply() override;

private:
    Music& music_;
    const PartSelection part_;
};
