/*
 * Offers the choices of appearance as a table of boxes that the base class fills, greys and
 * stores. Added here are two buttons that tick or clear the whole table, and two boxes that are
 * grey whatever the version.
 */
#include "dialogs/files/update_score_appearance_options_dialog.h"

#include "core/resources/resource_number.h"

namespace {

enum Control { kCheckAll = 3, kUncheckAll = 4, kTuplets = 1005, kVoices = 1007 };

// The base class keeps only a span over this table, so it needs static storage. A third value is
// the text that turns grey with the box, as 1013 does with 1009.
constexpr UpdateBox kBoxes[] = {
    {1002, ScoreUpdateOptions::ConvertSlurs},
    {1003, ScoreUpdateOptions::ConvertSlursOnCross},
    {1008, ScoreUpdateOptions::NewStemLengthRule},
    {kTuplets, ScoreUpdateOptions::MagneticTuplets},
    {kVoices, ScoreUpdateOptions::V2VoicePositioningRule},
    {1010, ScoreUpdateOptions::FixEnharmonics},
    {1014, ScoreUpdateOptions::V4BeamAngleRule},
    {1015, ScoreUpdateOptions::V4TieOptions},
    {1009, ScoreUpdateOptions::RespaceScore, 1013},
    {1011, ScoreUpdateOptions::ContractSpacings},
};

} // namespace

UpdateScoreAppearanceOptionsDialog::UpdateScoreAppearanceOptionsDialog(GuiWindow* parent,
                                                                       ScoreUpdateOptions& options,
                                                                       uint32_t fileVersion,
                                                                       const Music& music)
    : UpdateOptionsDialog(ResId(3206_dialog), parent, kBoxes, options, fileVersion, music) {}

void UpdateScoreAppearanceOptionsDialog::BuildControls() {
    // Goes first, because it enables boxes by version and would otherwise undo the greying below.
    UpdateOptionsDialog::BuildControls();
    // Scores of all versions are drawn like that: there is nothing to choose.
    for (const int id : {kTuplets, kVoices})
        EnableControl(id, false);
}

bool UpdateScoreAppearanceOptionsDialog::OnCommand(int id, int code, HWND control) {
    // This changes only the boxes, grey ones included; the options wait for OK.
    if (id == kCheckAll || id == kUncheckAll)
        for (const UpdateBox& box : GetBoxes())
            CheckButton(box.id, id == kCheckAll);
    return UpdateOptionsDialog::OnCommand(id, code, control);
}
