#pragma once

#include "score/undo/edit_history.h"

#include <memory>
#include <vector>

class GuiPropertySheet;
class GuiWindow;
class HS_Tie2Dialog;
class HS_TieDialog;
class PropertySheetPage;
class Score;
class ScoreOptions;

// One visit to the engraving rules: the sheet with its pages, which share the edit. All that they
// change is one step to undo.
class HouseStyleSheetContext {
public:
    // The part is the one whose own rules are shown.
    HouseStyleSheetContext(GuiWindow* parent, Score& score, const PartSelection& part);
    ~HouseStyleSheetContext();

    void Run();
    // All of them, in the order of the list.
    std::vector<std::unique_ptr<PropertySheetPage>> MakePages(GuiPropertySheet* sheet);

    Score& GetScore() const { return score_; }
    Music& GetMusic() const;
    ScoreOptions& GetScoreOptions() const;
    const EditContext& GetEdit() const { return edit_; }

    // The pages of ties read each other's controls.
    HS_TieDialog* tiePage = nullptr;
    HS_Tie2Dialog* tie2Page = nullptr;

private:
    GuiWindow* const parent_;
    Score& score_;
    ScopedEdit edit_; // ends however the sheet does
};
