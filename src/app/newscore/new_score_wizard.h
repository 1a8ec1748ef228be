#pragma once

#include "components/vellomar_component_manager.h"
#include "graphics/gui_font.h"
#include "gui/application/gui_timer.h"
#include "gui/dialogs/wizard_property_sheet.h"
#include "score/options/music_options.h"

#include <memory>

class EditContext;
class Music;
class NewScoreWizardPage;
class ScorePreview;

// Makes a new score. It exists from the start. The first pages change it; what the others add comes
// when the wizard ends, and the user sees it before on a copy.
class NewScoreWizard : public WizardPropertySheet, private TimerCallback {
public:
    // `pages` is empty and outlives the wizard, which fills it. `paper` is what is selected at
    // first.
    NewScoreWizard(GuiWindow* parent, PropertySheetPageList& pages, const String& paper);
    ~NewScoreWizard() override;

    const String& GetPaper() const { return paper_; }
    std::unique_ptr<Score> TakeScore();

    bool OnInitDialog() override;
    void BuildControls() override;

    // --- For the pages ---

    const VellomarComponentManager& GetPapers() const { return papers_; }
    Score& GetScore() const { return *score_; }
    Music& GetMusic() const;
    bool HasStaves() const;
    // For pictures of signs on the pages, which stay while papers come and go.
    Music& GetSampleMusic() const;

    // Begins anew on another manuscript paper. False: it can't be read, and the old one is back.
    bool ChoosePaper(const String& paper);
    // Reads the paper once more, without any house style, and keeps instruments and page.
    void ReloadPaper();

    bool IsLandscape() const { return page_.width > page_.height; }
    void SetPage(const PageGeometry& page); // that of the parts follows
    void SetPrinterPaper(const PageGeometry& page);
    void RestorePage(); // after a house style has brought its own

    void ScoreChanged(const EditContext& edit);
    void ShowSoon(); // another choice was made

protected:
    void PageChanged(int index) override;
    bool ApplyPages() override;

private:
    bool LoadPaper();
    void AddPages();
    void AddChoices(Score& score);
    void OnTimer(GuiTimer* timer) override;

    PropertySheetPageList& list_;
    VellomarComponentManager papers_{ComponentKind::ManuscriptPaper};
    String paper_;
    std::unique_ptr<Score> sample_;
    std::unique_ptr<Score> score_;
    PageGeometry page_;
    bool isChanged_ = false; // since the paper was read
    std::vector<std::unique_ptr<NewScoreWizardPage>> pages_;
    std::unique_ptr<Score> shown_; // a copy
    std::unique_ptr<ScorePreview> preview_;
    OwnedTimer showing_; // while the preview is out of date
    GuiFont headingFont_;
};
