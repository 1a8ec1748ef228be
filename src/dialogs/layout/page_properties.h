#pragma once

#include "document/paper_sizes.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/edit_control.h"
#include "gui/controls/up_down_control.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/options/distance_text.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"

#include <memory>
#include <optional>
#include <vector>

class MaskedEditControl;
class Score;
class ScorePreview;

// Page, margins and stave size of the full score, or of the part that is shown. Every change shows
// in the score at once. Cancel takes them all back, as if there had been none.
class PageProperties : public GuiDialog,
                       public EditControlCallback,
                       public UpDownControlCallback,
                       public ComboBoxCallback {
public:
    PageProperties(GuiWindow* parent, Score& score, const PartSelection& part);
    ~PageProperties() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void EditLostFocus(EditControl* edit) override;
    void UpDownDelta(int delta, int controlId) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;

private:
    // What the fields hold, in millimetres.
    struct Values {
        PageGeometry page;
        float staveHeight = 7;
        float besideFullNames = 0; // from the margin to the staves
        float besideShortNames = 0;
        float besideNoNames = 0;
        float aboveStaves = 0;
        float belowStaves = 0;

        bool IsPossible() const;
    };
    struct Field;
    static const Field kFields[];

    Values Read() const;
    float& ValueOf(const Field& field);
    void ShowValues();
    void ShowOrientation();
    String Format(float mm) const;

    bool CheckPending(); // the field that was typed in last; false when it cannot be so
    void FollowMargins(Values& values) const;
    bool Accept(const Values& values); // false, after telling so, when there is no such page
    void Apply();
    void SetGaps(int16_t above, int16_t below);
    void ChooseUnit(DistanceUnit unit);
    void ChooseMargins(int type);
    void ChoosePaper(int row);
    void Turn(bool isLandscape);
    void ShowPage(int step);

    Score& score_;
    Music& music_;
    MusicOptions& rules_;
    const PartSelection part_;
    Values values_;
    uint8_t marginType_;
    int paper_ = 0;
    int pending_ = 0; // 0: none
    ScopedEdit edit_;
    std::vector<std::unique_ptr<MaskedEditControl>> fields_;
    std::unique_ptr<UpDownControl> staveArrows_;
    std::unique_ptr<GuiComboBox> papers_;
    std::unique_ptr<ScorePreview> preview_;
};
