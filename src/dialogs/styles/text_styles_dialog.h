#pragma once

#include "dialogs/styles/styles_dialog.h"
#include "gui/controls/list_box_callback.h"
#include "score/housestyle/style_id.h"

#include <memory>
#include <vector>

class GuiListBox;
class Music;
class TextStyle;
class ScoreViewOwner;
class VellomarCommandSet;

// The text styles of a score: makes, changes and deletes them, each as one step to undo.
class TextStylesDialog : public StylesDialog, public ListBoxCallback {
public:
    TextStylesDialog(GuiWindow* parent, Music& music, ScoreViewOwner* owner);
    // For signs: only the styles of music fonts, of which none is deleted. Without commands no keys
    // are shown.
    TextStylesDialog(GuiWindow* parent, Music& music, const VellomarCommandSet* commands,
                     const String& caption);
    ~TextStylesDialog() override;

    void BuildControls() override;

private:
    void OnListSelectionChanged(GuiListBox*) override { UpdateButtons(); }
    void OnListDoubleClicked(GuiListBox*) override { EditSelected(); }

    void Fill(const StyleId& selected);
    String GetLabel(const TextStyle& style) const;
    TextStyle* GetSelectedStyle() const;
    void UpdateButtons();
    void Accept() override;
    void Cancel() override { Accept(); }
    void MakeNew() override;
    void EditSelected() override;
    void DeleteSelected() override;

    Music& music_;
    ScoreViewOwner* const owner_ = nullptr;
    const VellomarCommandSet* const commands_;
    const bool isForSigns_ = false;
    const String caption_;
    std::unique_ptr<GuiListBox> list_;
    std::vector<StyleId> ids_; // of the rows: names may be equal
};
