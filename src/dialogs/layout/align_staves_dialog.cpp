/*
 * Asks how the staves of a range of pages are to be aligned and turns the answer into wishes for
 * the aligner. The choices live in a table outside the dialog, so they outlast it, and the getters
 * read that table rather than the controls. BuildControls first fits the remembered choices to the
 * pages at hand; clicks on the model buttons and Accept then write back what the user chose.
 */
#include "dialogs/layout/align_staves_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

#include <algorithm>
#include <iterator>

namespace {

enum Control {
    kFirstPage = 1000,
    kLastPage = 1001,
    kLeftPages = 1002,
    kRightPages = 1003,
    kFollowsModel = 1004,
    kKeepsBars = 1005,
    kReachesBottom = 107,
    kReachesTop = 108,
};

struct Choice {
    int control;
    bool isOn;
};
// Of this run of the program.
Choice choices[] = {
    {kKeepsBars, true}, {kReachesTop, false}, {kReachesBottom, false}, {kFollowsModel, true},
    {kFirstPage, true}, {kLastPage, false},   {kLeftPages, false},     {kRightPages, false},
};

// The control must be one of those in the table, because the result of the search is used without
// a check.
bool& Remembered(int control) {
    return std::ranges::find(choices, control, &Choice::control)->isOn;
}

constexpr int kModels[] = {kFirstPage, kLastPage, kLeftPages, kRightPages};

} // namespace

AlignStavesDialog::AlignStavesDialog(GuiWindow* parent, int firstPage, int lastPage)
    : GuiDialog(ResId(1890_dialog), parent), hasSeveralPages_(lastPage > firstPage) {
    const int count = lastPage - firstPage + 1;
    // Two pages face each other only when the last number is odd: 2 and 3 do, 1 and 2 do not.
    // Three pages in a row hold such a pair wherever they start.
    hasFacingPages_ = count > 2 || (count == 2 && lastPage % 2 != 0);
}

void AlignStavesDialog::BuildControls() {
    if (!hasSeveralPages_) {
        Remembered(kFollowsModel) = false;
    } else if (!hasFacingPages_) {
        Remembered(kLeftPages) = Remembered(kRightPages) = false;
        // If a left or right model has just been dropped, the first page takes its place, so that
        // one model stays chosen.
        if (!Remembered(kLastPage)) Remembered(kFirstPage) = true;
    }
    for (const int control : {kKeepsBars, kReachesTop, kReachesBottom})
        CheckButton(control, Remembered(control));
    UpdateControls();
    CentreOnParent();
}

void AlignStavesDialog::UpdateControls() {
    const bool followsModel = Remembered(kFollowsModel);
    EnableControl(kFollowsModel, hasSeveralPages_);
    CheckButton(kFollowsModel, followsModel);
    for (const int model : kModels) {
        const bool isOfSpread = model == kLeftPages || model == kRightPages;
        // The left and right models need a spread as well as the main box.
        EnableControl(model, followsModel && (!isOfSpread || hasFacingPages_));
        CheckButton(model, Remembered(model));
    }
}

void AlignStavesDialog::Accept() {
    // Disabled buttons are read too. They still show the remembered model, so it is not lost while
    // no model is followed.
    for (Choice& choice : choices)
        choice.isOn = IsButtonChecked(choice.control);
    EndModal(true);
}

bool AlignStavesDialog::OnCommand(int id, int code, HWND control) {
    if (id == kFollowsModel) {
        Remembered(kFollowsModel) = IsButtonChecked(kFollowsModel);
        UpdateControls();
    }
    if (std::ranges::find(kModels, id) != std::end(kModels))
        for (const int model : kModels) {
            // The models exclude each other, so choosing one clears the other three both in the
            // table and on the screen.
            Remembered(model) = model == id;
            CheckButton(model, model == id);
        }
    return GuiDialog::OnCommand(id, code, control);
}

bool AlignStavesDialog::KeepsBars() const {
    return Remembered(kKeepsBars);
}

PageAligner::Wishes AlignStavesDialog::GetWishes() const {
    using Model = PageAligner::Wishes::Model;
    const auto getModel = [] {
        // A model page stays remembered while the main box is off, so that box has to be asked
        // first.
        if (!Remembered(kFollowsModel)) return Model::None;
        if (Remembered(kLastPage)) return Model::LastPage;
        if (Remembered(kLeftPages)) return Model::LeftPages;
        return Remembered(kRightPages) ? Model::RightPages : Model::FirstPage;
    };
    return {getModel(), Remembered(kReachesTop), Remembered(kReachesBottom)};
}
