#pragma once

#include <memory>

class EventWindow;
class GuiComboBox;
struct PageSetup;

// The part of a dialog that chooses paper and house style for a score that is to be made.
class PageSetupChooser {
public:
    // Their numbers in the dialog.
    struct Controls {
        int paper;
        int houseStyle;
        int portrait;
        int landscape;
    };

    PageSetupChooser(EventWindow& dialog, PageSetup& setup, const Controls& controls);
    ~PageSetupChooser();

    void Apply(); // what the controls show goes into the page setup

private:
    void ListPapers();
    void ListHouseStyles();

    EventWindow& dialog_;
    PageSetup& setup_;
    const Controls controls_;
    int row_; // of the paper that the page had
    bool isLandscape_ = false;
    std::unique_ptr<GuiComboBox> papers_;
    std::unique_ptr<GuiComboBox> houseStyles_;
};
