/*
 * Lets the user set where articulations stand, by distances, a choice of position and two masks
 * with a box for each mark. BuildControls shows the current rules and registers the writers that
 * OK runs. The pictures of the marks share painter_, which is attached to the music from
 * BuildControls until the page is destroyed.
 */
#include "dialogs/engraving/hs_articulation_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/symbol_control.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/music.h"
#include "texts/engraving.h"

namespace {

// The three kFirst values each start a run of kMarks consecutive numbers, such as 175 to 190 for
// the boxes above; the template has to keep these runs unbroken.
enum Control {
    kFirstPicture = 159,
    kFirstAbove = 175,
    kFirstInStave = 191,
    kAtStem = 211,
    kAtHead = 216,
    kStaccatosAtStem = 218,
    kStaccatosHalfWay = 220,
};

// The order matters: these are the values 0, 1 and 2 that the rule stores.
enum Position { AllAtStem, AllAtHead, StaccatosAtStem };

constexpr int kMarks = 16;
constexpr int kPictureY = -24; // 1/32 spaces from the middle of a picture

} // namespace

HS_ArticulationDialog::HS_ArticulationDialog(HouseStyleSheetContext& context,
                                             GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::ArticulationsPage, 812_dialog) {}

HS_ArticulationDialog::~HS_ArticulationDialog() {
    painter_.AttachMusic(nullptr);
}

void HS_ArticulationDialog::BuildControls() {
    BindPosition();
    BindDistance(214, ENGRAVING_RULE(ArticulationHeadGap));
    BindDistance(213, ENGRAVING_RULE(ArticulationStemGap));
    BindDistance(212, ENGRAVING_RULE(ArticulationSeparation));
    BindDistance(215, ENGRAVING_RULE(PauseDyAboveStave));
    BindMask(kFirstAbove, ENGRAVING_RULE(ArticulationAbove));
    BindMask(kFirstInStave, ENGRAVING_RULE(ArticulationInStave));

    // Attached before the pictures are made, since each of them is handed this painter.
    painter_.AttachMusic(&GetMusic());
    const SymbolList& symbols = GetHouseStyle().Symbols();
    for (int i = 0; i < kMarks; ++i) {
        const Symbol& symbol = symbols.At(MusicSymbol::ArticulationsAbove + i);
        Keep(std::make_unique<SymbolControl>(this, kFirstPicture + i, painter_, symbol,
                                             SymbolControl::Stave::Hidden, kPictureY));
        // A mark without a symbol loses its boxes from view only: the writers of BindMask still
        // read them.
        if (!symbol.IsEmpty()) continue;
        ShowControl(kFirstAbove + i, false);
        ShowControl(kFirstInStave + i, false);
    }
}

// Four buttons show two rules. Position 2 is split by the second rule into half way and at the
// stem; a position outside 0 to 2 shows as staccatos at the stem, and OK then stores 2.
void HS_ArticulationDialog::BindPosition() {
    const MusicOptions& rules = GetRules();
    switch (rules.GetArticulationXPos()) {
    case AllAtStem:
        CheckButton(kAtStem, true);
        break;
    case AllAtHead:
        CheckButton(kAtHead, true);
        break;
    default:
        CheckButton(rules.GetArticulationXPos() == StaccatosAtStem &&
                            rules.GetStaccatosHalfCentred()
                        ? kStaccatosHalfWay
                        : kStaccatosAtStem,
                    true);
    }
    BindWriter([this] {
        const int position = IsButtonChecked(kAtStem)   ? AllAtStem
                             : IsButtonChecked(kAtHead) ? AllAtHead
                                                        : StaccatosAtStem;
        GetRules().SetArticulationXPos(position, GetEdit());
        GetRules().SetStaccatosHalfCentred(IsButtonChecked(kStaccatosHalfWay), GetEdit());
    });
}

// A box for each mark.
void HS_ArticulationDialog::BindMask(int firstBox, const Setting& setting) {
    // Bit i belongs to box firstBox + i, so a mask of 5 checks the first and the third box.
    const int mask = static_cast<int>(setting.get());
    for (int i = 0; i < kMarks; ++i)
        CheckButton(firstBox + i, mask >> i & 1);
    // The setting is captured as a copy, because the reference passed in may be gone by the time
    // OK runs this.
    BindWriter([this, firstBox, setting] {
        int typed = 0;
        for (int i = 0; i < kMarks; ++i)
            typed |= IsButtonChecked(firstBox + i) << i;
        setting.set(typed);
    });
}
