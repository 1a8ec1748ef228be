/*
 * Page of the filter dialog for notes, which holds its controls and a painter for the pictures of
 * the articulation marks. Show puts criteria into the controls and Apply takes them out.
 */
#pragma once

#include "dialogs/filter/filter_page.h"
#include "score/painting/music_painter.h"

#include <memory>
#include <vector>

class GuiComboBox;
class NoteCombo;
class SrControl;
class SymbolControl;

class FilterNotesPage : public FilterPage {
public:
    FilterNotesPage(GuiPropertySheet* sheet, Music& music, FilterSettings& settings);
    ~FilterNotesPage() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;
    void Reset() override;

private:
    void MakePictures();
    void Show(const FilterSettings::Notes& notes);
    void EnableControls();

    std::unique_ptr<NoteCombo> pitch_;
    std::unique_ptr<GuiComboBox> octave_;
    std::unique_ptr<GuiComboBox> count_;
    std::unique_ptr<GuiComboBox> which_;
    std::unique_ptr<SrControl> shortest_;
    std::unique_ptr<SrControl> longest_;
    // Stands before pictures_, since members are destroyed in reverse order and the pictures are
    // built with this painter.
    MusicPainter painter_{PartSelection(), PaintsThinLinesGrey};
    std::vector<std::unique_ptr<SymbolControl>> pictures_; // of the marks
};
