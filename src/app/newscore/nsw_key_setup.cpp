/*
 * Offers sharp and flat keys in two lists, with buttons for major and minor. A selection in a list
 * only asks for a new preview; AddTo makes the signature, on each copy and finally on the score
 * itself.
 */
#include "app/newscore/nsw_key_setup.h"

#include "document/score.h"
#include "score/bars/bar_position.h"
#include "score/edit_context.h"
#include "score/edits/item_placer.h"
#include "score/music.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/keys.h"
#include "score/staves/stave.h"

namespace {

enum Control { kSharpKeys = 102, kFlatKeys = 105, kMajor = 1002, kMinor = 1004 };

} // namespace

void NSWKeySetup::BuildControls() {
    MakeLists(this, kSharpKeys, kFlatKeys, GetWizard().GetSampleMusic(),
              KeySigListControl::Layout::Large);
    CheckButton(kMajor, IsMajor());
    CheckButton(kMinor, !IsMajor());
}

void NSWKeySetup::OnMeasureItem(int, int& width, int& height) {
    width = 10;
    height = 67;
}

void NSWKeySetup::Activate() {
    // Asked each time the page is shown, as the user may have gone back and changed the
    // instruments. Without staves no key can be placed.
    for (const int id : {kSharpKeys, kFlatKeys, kMajor, kMinor})
        EnableControl(id, GetWizard().HasStaves());
}

bool NSWKeySetup::OnCommand(int id, int, HWND) {
    if (id == kMajor || id == kMinor) SetMajor(IsButtonChecked(kMajor));
    return false;
}

void NSWKeySetup::OnListViewSelectionChanged(ListViewControl* list) {
    KeysignatureDialogsBase::OnListViewSelectionChanged(list);
    GetWizard().ShowSoon();
}

void NSWKeySetup::AddTo(Score& score) {
    Music& music = score.GetMusic();
    // Stave 0 must exist for the lines below, and without a choice the paper keeps the key it has.
    if (music.GetNumStaves() == 0 || !HasChoice()) return;
    ItemPlacer(music, EditContext())
        .Add(music.GetStaveAt(0), 0,
             std::make_shared<KeySignature>(IsOpenKey() ? kOpenKey : GetSharps(), IsMajor(),
                                            kBarEnd));
}
