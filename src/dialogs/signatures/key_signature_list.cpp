/*
 * Draws keys on small staves in two lists and keeps the two acting as one choice. A selection in
 * one list clears the other, and then the number of sharps is read from whichever still has a row.
 * Flats count as negative sharps, and the first row of the flats gives 0 with the open-key flag
 * set. The choice between major and minor is shared by both lists and remembered for the next
 * dialog.
 */
#include "dialogs/signatures/key_signature_list.h"

#include "core/resources/res_id.h"
#include "graphics/gui_font.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_change.h"
#include "score/staves/stave_context.h"
#include "score/staves/stave_units.h"
#include "texts/dialogs.h"

#include <utility>

namespace {

constexpr int kScale = 6;
constexpr int kRows = 8;
constexpr int kStaveStart = 10 * kSpace; // left of the middle
constexpr int kLargeStaveStart = 7 * kSpace;
constexpr int kNameAbove = 11 * kSpace / 2; // the middle of the stave
constexpr int kGap = 16;
constexpr int kNameSize = 12 * kScale;

// In all four tables the row is the number of sharps or flats, so row 3 is A major among the
// sharps and E flat major among the flats. Row 0 of the flats has no key name.
constexpr int kSharpMajors[kRows] = {Texts::CMajor,      Texts::GMajor,     Texts::DMajor,
                                     Texts::AMajor,      Texts::EMajor,     Texts::BMajor,
                                     Texts::FSharpMajor, Texts::CSharpMajor};
constexpr int kFlatMajors[kRows] = {Texts::WithoutKey, Texts::FMajor,     Texts::BFlatMajor,
                                    Texts::EFlatMajor, Texts::AFlatMajor, Texts::DFlatMajor,
                                    Texts::GFlatMajor, Texts::CFlatMajor};
constexpr int kSharpMinors[kRows] = {Texts::AMinor,      Texts::EMinor,      Texts::BMinor,
                                     Texts::FSharpMinor, Texts::CSharpMinor, Texts::GSharpMinor,
                                     Texts::DSharpMinor, Texts::ASharpMinor};
constexpr int kFlatMinors[kRows] = {Texts::WithoutKey, Texts::DMinor,    Texts::GMinor,
                                    Texts::CMinor,     Texts::FMinor,    Texts::BFlatMinor,
                                    Texts::EFlatMinor, Texts::AFlatMinor};

String NameOf(bool isMajor, bool isSharps, int row) {
    const int* const names =
        isMajor ? (isSharps ? kSharpMajors : kFlatMajors) : (isSharps ? kSharpMinors : kFlatMinors);
    return ResId(names[row]).GetString();
}

// Made once, at the first drawing, and never deleted, so the reference stays valid.
const GuiFont& NameFont() {
    static const auto* const font = [] {
        FontSpec spec;
        spec.faceName = u"Arial"_s;
        spec.size = kNameSize;
        return new GuiFont(spec);
    }();
    return *font;
}

// For the next time.
bool isMajorRemembered = true;

} // namespace

KeySigListControl::KeySigListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                                     Music& music, bool isSharps, Layout layout)
    : StyleListControl(dialog, callback, id, music, kScale), isSharps_(isSharps), layout_(layout) {
    for (int row = 0; row < kRows; ++row)
        InsertItem(row, row);
}

// Row 3 gives 3 in the sharps and -3 in the flats. Row 0 gives 0 in both, so the caller must know
// which list it asked. The result runs from -7 to 7, which leaves kNoChoice, 8, free.
int KeySigListControl::GetChosenSharps() const {
    const int row = GetSelectedIndex();
    if (row < 0) return kNoChoice;
    return isSharps_ ? row : -row;
}

void KeySigListControl::SetMajor(bool isMajor) {
    isMajor_ = isMajor;
    // The names are looked up while drawing, so a redraw is all that it takes to change them.
    Invalidate();
}

void KeySigListControl::DrawEntry(MusicPainter& painter, int row, int width, int height) {
    const bool isLarge = layout_ == Layout::Large;
    // The large layout moves the stave away from the middle of the row, because the name has to
    // fit above it.
    painter.SetYOrigin(height / 2 - (isLarge ? 2 * kSpace : 0), 0);
    const int left = width / 2 - (isLarge ? kLargeStaveStart : kStaveStart);
    // From here x moves on past each thing drawn, so the key stands after the clef, or at the
    // start if the house style has no treble clef to show.
    int x = left + kGap;
    if (const ClefStyle* const clef =
            GetMusic().GetHouseStyle().ClefStyles().Find(StyleIds::ClefTreble);
        clef && clef->GetSymbol()) {
        DrawClef(x, painter, clef, {}, false);
        x += painter.GetSymbolRight(*clef->GetSymbol()) + kGap;
    }
    StaveContext state(painter.GetPart());
    state.SetEngravingRules(&GetMusic().GetEngravingRules());
    x += DrawKeyChange(x, painter, state, 0, isSharps_ ? row : -row, {});
    // Drawn last, because its length depends on how far the clef and the accidentals reached.
    DrawStave(painter, left, x + kSpace, -2 * kSpace);
    // In the usual layout the name follows the end of the stave, so it stands further right the
    // more accidentals there are.
    const PagePoint name =
        isLarge ? PagePoint{left, kNameAbove} : PagePoint{x + 2 * kSpace, -kNameSize / 3};
    painter.DrawString(name, NameOf(isMajor_, isSharps_, row), NameFont(), 0);
}

KeysignatureDialogsBase::KeysignatureDialogsBase() : isMajor_(isMajorRemembered) {}

KeysignatureDialogsBase::~KeysignatureDialogsBase() = default;

// Both lists must exist before SetMajor, which uses them without a check. The first row of the
// sharps is selected last, when a report of that change can already reach the other list.
void KeysignatureDialogsBase::MakeLists(EventWindow* dialog, int sharpsId, int flatsId,
                                        Music& music, KeySigListControl::Layout layout) {
    sharpKeys_ = std::make_unique<KeySigListControl>(dialog, this, sharpsId, music, true, layout);
    flatKeys_ = std::make_unique<KeySigListControl>(dialog, this, flatsId, music, false, layout);
    SetMajor(isMajorRemembered);
    sharpKeys_->SelectItem(0);
}

void KeysignatureDialogsBase::SetMajor(bool isMajor) {
    isMajor_ = isMajorRemembered = isMajor;
    sharpKeys_->SetMajor(isMajor);
    flatKeys_->SetMajor(isMajor);
}

KeySigListControl& KeysignatureDialogsBase::Other(const ListViewControl* list) const {
    return list == sharpKeys_.get() ? *flatKeys_ : *sharpKeys_;
}

// The sharps are asked first, and the flats only when the sharps have no selection. Row 3 of the
// flats gives -3; its row 0 gives 0 and sets the open key, which tells it from C major. With no
// selection in either list, kNoChoice remains.
void KeysignatureDialogsBase::ReadChoice() {
    sharps_ = sharpKeys_->GetChosenSharps();
    isOpenKey_ = false;
    if (HasChoice()) return;
    sharps_ = flatKeys_->GetChosenSharps();
    isOpenKey_ = sharps_ == 0;
}

void KeysignatureDialogsBase::OnListViewSelectionChanged(ListViewControl* list) {
    // Taking a selection away is a change too.
    if (isChoosing_ || !flatKeys_ || list->GetSelectedIndex() < 0) return;
    isChoosing_ = true;
    // Must come before ReadChoice, which would otherwise still find the old row in the sharps when
    // a flat key was just selected. The flag keeps the change made here from being handled in
    // turn.
    Other(list).SelectItem(-1);
    ReadChoice();
    isChoosing_ = false;
}

void KeysignatureDialogsBase::OnListViewSideArrow(ListViewControl* list) {
    KeySigListControl& other = Other(list);
    // Only the other list is selected here. Clearing this one is left to
    // OnListViewSelectionChanged.
    other.SelectItem(list->GetSelectedIndex());
    other.SetFocus();
}
