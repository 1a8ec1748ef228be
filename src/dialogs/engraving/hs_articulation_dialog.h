/*
 * Declares the page that binds the position, the masks and the distances of articulations.
 */
#pragma once

#include "dialogs/engraving/house_style_page.h"
#include "score/painting/music_painter.h"

// Where articulations stand.
class HS_ArticulationDialog : public HouseStylePage {
public:
    HS_ArticulationDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet);
    void BuildControls() override;
    ~HS_ArticulationDialog() override;

private:
    void BindPosition();
    void BindMask(int firstBox, const Setting& setting);

    // Shared by the pictures of the marks; the destructor detaches it from the music.
    MusicPainter painter_{PartSelection(), PaintsThinLinesGrey};
};
