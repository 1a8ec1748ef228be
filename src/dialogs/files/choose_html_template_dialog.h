#pragma once

#include "core/text/text.h"
#include "gui/controls/edit_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class GuiListBox;
class Score;

// Asks how a score's web page shall look: its template, and how large the score is on it.
class ChooseHTMLTemplateDialog : public GuiDialog, public EditControlCallback {
public:
    ChooseHTMLTemplateDialog(GuiWindow* parent, const Score& score);
    ~ChooseHTMLTemplateDialog() override;

    // In pixels; kept while the program runs.
    struct Size {
        int width = 600;
        int height = 0;
        bool keepsProportions = true;
    };
    const String& GetTemplateName() const { return templateName_; }
    const Size& GetSize() const { return size_; }
    bool SnapsToPage() const { return snaps_; }

    void BuildControls() override;
    void EditChanged(EditControl* edit) override;

private:
    int ScaleToHeight(int width) const;
    int ScaleToWidth(int height) const;
    void Accept() override;

    static Size lastSize;

    const Score& score_;
    std::unique_ptr<GuiListBox> templates_;
    std::unique_ptr<EditControl> width_;
    std::unique_ptr<EditControl> height_;
    Size size_;
    String templateName_;
    bool snaps_ = false;
    bool isUpdating_ = false; // one size from the other
};
