/*
 * Joins a wizard page with the key lists of KeysignatureDialogsBase: the base keeps the choice,
 * and AddTo reads it. As AddTo runs for every preview, it has to leave that choice as it is.
 */
#pragma once

#include "app/newscore/new_score_wizard_page.h"
#include "dialogs/signatures/key_signature_list.h"
#include "texts/files.h"

// The key that a new score begins in.
class NSWKeySetup : public NewScoreWizardPage, public KeysignatureDialogsBase {
public:
    explicit NSWKeySetup(NewScoreWizard& wizard)
        : NewScoreWizardPage(wizard, ResId(116_dialog), ResId(Texts::KeyPage)) {}

    void BuildControls() override;
    void Activate() override;
    void OnMeasureItem(int controlId, int& width, int& height) override;
    bool OnCommand(int id, int code, HWND control) override;
    void AddTo(Score& score) override;
    void OnListViewSelectionChanged(ListViewControl* list) override;
};
