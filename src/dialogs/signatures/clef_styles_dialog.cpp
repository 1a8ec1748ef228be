/*
 * Shows the clef styles of a piece's house style as pictures and hands back the one chosen. The
 * list is put together once, when the dialog builds its controls: usual clefs first, then the
 * rest. Double-clicking a clef accepts it just as Accept does. The row and the repeat setting
 * outlive the dialog in file-wide variables, so the next one opens with them.
 */
#include "dialogs/signatures/clef_styles_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave_units.h"

#include <algorithm>

namespace {

enum Control { kList = 100, kRepeated = 1000 };

// These come first, in this order.
const StyleId* const kUsualClefs[] = {
    &StyleIds::ClefTreble,
    &StyleIds::ClefBass,
    &StyleIds::ClefAlto,
    &StyleIds::ClefTenor,
    &StyleIds::ClefPercussion,
    &StyleIds::ClefNull,
    &StyleIds::ClefPercussion2,
    &StyleIds::ClefTab,
    &StyleIds::ClefTabSmall,
    &StyleIds::ClefTrebleUp15,
    &StyleIds::ClefTrebleUp8,
    &StyleIds::ClefTrebleDown8,
    &StyleIds::ClefTrebleDown8Bracketed,
    &StyleIds::ClefTrebleDown8Old,
    &StyleIds::ClefViolinFrench,
    &StyleIds::ClefSoprano,
    &StyleIds::ClefSopranoMezzo,
    &StyleIds::ClefTenorDown8,
    &StyleIds::ClefBaritoneC,
    &StyleIds::ClefBassUp8,
    &StyleIds::ClefBassDown8,
    &StyleIds::ClefBassUp15,
    &StyleIds::ClefBaritoneF,
    &StyleIds::ClefTabTaller,
    &StyleIds::ClefTabSmallTaller,
};

constexpr int kScale = 6;
constexpr int kRowHeight = 60; // pixels
// Drawn to both sides of the centre, so the stave is ten spaces long.
constexpr int kHalfStaveLength = 5 * kSpace;

// For the next time.
int rememberedRow = 0;
// Also what IsRepeated returns, so a later dialog that is accepted changes the answer of an
// earlier one.
bool isRepeatedRemembered = true;

} // namespace

ClefStyleListControl::ClefStyleListControl(EventWindow* dialog, ListViewControlCallback* callback,
                                           int id, Music& music)
    : StyleIdListControl(dialog, callback, id, music, kScale) {
    // Usual clefs that this house style lacks are left out, so a row number does not stand for the
    // same clef in every piece.
    const StyleTable<ClefStyle>& styles = music.GetHouseStyle().ClefStyles();
    for (const StyleId* const usual : kUsualClefs)
        if (styles.Find(*usual)) AddStyleId(GetItemCount(), *usual);
    for (const auto& style : styles) {
        // Styles are compared by id, so a usual clef is not listed a second time.
        const auto isIt = [&](const StyleId* usual) { return *usual == style->GetId(); };
        if (std::ranges::none_of(kUsualClefs, isIt)) AddStyleId(GetItemCount(), style->GetId());
    }
}

void ClefStyleListControl::DrawStyle(MusicPainter& painter, const StyleId& id, int width,
                                     int height) {
    const int centre = width / 2;
    painter.SetYOrigin(height / 2, 0);
    // Two spaces off the origin, which puts the middle line of a five-line stave at half the row's
    // height.
    DrawStave(painter, centre - kHalfStaveLength, centre + kHalfStaveLength, -2 * kSpace);
    const ClefStyle* const style = GetMusic().GetHouseStyle().ClefStyles().Find(id);
    // A style without a symbol still gets its row, with the empty stave alone.
    if (!style || !style->GetSymbol()) return;
    const SymbolExtents& extents = style->GetSymbol()->GetExtents(painter.GetPart());
    // Taking off the left extent centres the ink and not the symbol's own origin. With the centre
    // at 300, a width of 40 and a left extent of 4, the symbol is placed at 276 and its ink starts
    // at 280.
    painter.DrawSymbol({}, *style->GetSymbol(), {centre - extents.Width() / 2 - extents.left, 0});
}

ClefStylesDialog::ClefStylesDialog(GuiWindow* parent, Music& music)
    : GuiDialog(ResId(1350_dialog), parent), music_(music), chosen_(StyleIds::ClefTreble) {}

ClefStylesDialog::~ClefStylesDialog() = default;

bool ClefStylesDialog::IsRepeated() const {
    return isRepeatedRemembered;
}

void ClefStylesDialog::OnMeasureItem(int, int&, int& height) {
    height = kRowHeight;
}

void ClefStylesDialog::BuildControls() {
    list_ = std::make_unique<ClefStyleListControl>(this, this, kList, music_);
    list_->SelectItem(rememberedRow);
    CheckButton(kRepeated, isRepeatedRemembered);
}

void ClefStylesDialog::OnListViewDoubleClicked(ListViewControl*) {
    Accept();
}

void ClefStylesDialog::Accept() {
    // Stored before the clef is looked at, so it is kept even when no row is selected.
    isRepeatedRemembered = IsButtonChecked(kRepeated);
    const StyleId id = list_->GetChosenId();
    // Without a selection the dialog ends with false, and both chosen_ and the remembered row stay
    // as they were.
    if (!id.IsSet()) return EndModal(false);
    chosen_ = id;
    rememberedRow = list_->GetSelectedIndex();
    EndModal(true);
}
