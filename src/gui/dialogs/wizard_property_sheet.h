#pragma once

#include "gui/dialogs/gui_property_sheet.h"

// A sheet whose pages are gone through in order, with Back, Next, Finish and Cancel.
class WizardPropertySheet : public GuiPropertySheet {
public:
    // The numbers of its controls. The pages stand inside the frame.
    struct Controls {
        int next, back, cancel, finish, frame;
    };

    // `finishAlways`: the user may finish on every page, not only when one asked for it.
    WizardPropertySheet(GuiWindow* owner, const String& title, const PropertySheetPageList& pages,
                        const ResId& dialogTemplate, const Controls& controls, bool finishAlways,
                        int initialPage = 0);

    // A step, as by the buttons. False: the page can't be left, or the new one refused.
    bool Next();
    bool Back();

    // For pages: they hold until the next UpdateButtons, which a step does by itself.
    void RequestFinish() { isFinishRequested_ = true; }
    void AllowNext(bool isAllowed) { isNextAllowed_ = isAllowed; }
    virtual void UpdateButtons();
    virtual bool QueryCurrentPage();

    bool OnInitDialog() override; // shows the first page
    bool OnCommand(int id, int code, HWND control) override;

protected:
    POINT GetPageAreaOrigin() override;
    // Wizards that leave pages out tell where a step leads to: behind the last page, it ends there.
    virtual int FindNextPage(int index) const { return index + 1; }
    virtual int FindPreviousPage(int index) const { return index - 1; }

private:
    WizardPropertySheetPage* GetWizardPage() const;
    void MoveTo(int index);
    void Run(int command);

    const Controls controls_;
    const bool finishAlways_;
    bool isFinishRequested_;
    bool isNextAllowed_ = true;
    bool wereButtonsUpdated_ = false;
};
