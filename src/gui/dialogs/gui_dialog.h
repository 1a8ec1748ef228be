#pragma once

#include "core/non_copyable.h"
#include "core/resources/res_id.h"
#include "gui/managed_window.h"

class GuiBitmap;

// Base of all dialogs. The window is made from a template of the resource library. A modal dialog
// runs in DoModal until one of its handlers calls EndModal; any other lives as long as its object.
class GuiDialog : public ManagedWindow, NonCopyable {
public:
    explicit GuiDialog(const ResId& dialogTemplate, GuiWindow* parent = nullptr);
    explicit GuiDialog(GuiWindow* parent); // for those that make their window themselves
    ~GuiDialog() override;

    virtual HWND Create();  // hidden; the caller shows it
    virtual bool DoModal(); // what EndModal was given; false when it was closed in another way
    // Called once the controls are there. True: the platform chooses which one gets the focus.
    virtual bool OnInitDialog();
    virtual void BuildControls() {}
    // OK and Cancel end a modal dialog. Those with more commands pass on what is not theirs.
    bool OnCommand(int id, int code, HWND control) override;
    virtual void Accept() { EndModal(true); }
    virtual void Cancel() { EndModal(false); }

    // Read the controls before: the object has no window afterwards.
    void EndModal(bool result);
    bool IsModal() const { return isModal_; }
    GuiWindow* GetParentWindow() const { return parent_; }

    void SetDefaultButton(int id);
    void CentreOnParent();
    void MoveWithinWorkArea(int x, int y);

    // A picture that covers the background of all dialogs; null: they are plain.
    static void SetBackgroundTexture(const GuiBitmap* texture);
    static const GuiBitmap* GetBackgroundTexture();

    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;

protected:
    HWND CreateIn(const GuiWindow* owner);
    void Paint(HWND window); // the texture, then what OnPaint draws

private:
    friend intptr_t PrintDialogHook(HWND, UINT, WPARAM, LPARAM);
    static intptr_t DialogProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    bool Initialise(HWND window);

    const ResId template_;
    GuiWindow* const parent_;
    bool result_ = false;
    bool isModal_ = false;
};

// Puts the application's name for "%app" in a window's text.
void SubstituteAppName(HWND window);
