#pragma once

#include "gui/controls/gui_list_box.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>
#include <vector>

class DefaultInstrument;
struct Ensemble;

// Base of the dialogs in which instruments are chosen: ensembles, their families and the
// instruments of the family, beside a list of what was chosen so far, which is the derived
// dialog's.
class InstrumentDialog : public GuiDialog, public ListBoxCallback {
public:
    struct Controls {
        int ensembles;
        int families;
        int instruments;
        int chosen;
        int add;
        int remove;
    };
    InstrumentDialog(const ResId& dialogTemplate, GuiWindow* parent, const Controls& controls);

    static String& LastEnsemble(); // where the next dialog begins; kept from run to run

    ~InstrumentDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnListDoubleClicked(GuiListBox* list) override;

protected:
    virtual void AddSelected() = 0;
    virtual void RemoveSelected() = 0;

    GuiListBox& GetInstrumentList() const { return *instruments_; }
    GuiListBox& GetChosenList() const { return *chosen_; }
    String GetEnsembleName() const { return ensembles_->GetSelectedText(); }
    const DefaultInstrument* GetInstrumentAt(int row) const;
    void UpdateAddRemoveButtons();
    void ForgetPlaces(); // the next dialog begins where this one did

private:
    struct Remembered;
    static Remembered& Last();
    const Ensemble* GetSelectedEnsemble() const;
    void FillEnsembles();
    void FillFamilies();
    void FillInstruments();
    void SelectInstrument(int row);

    const Controls controls_;
    std::unique_ptr<const Remembered> before_;
    std::unique_ptr<GuiListBox> ensembles_;
    std::unique_ptr<GuiListBox> families_;
    std::unique_ptr<GuiListBox> instruments_;
    std::unique_ptr<GuiListBox> chosen_;
};
