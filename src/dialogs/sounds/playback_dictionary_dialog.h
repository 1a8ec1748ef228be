#pragma once

#include "gui/controls/vellomar_list_view_control.h"
#include "gui/controls/vellomar_list_view_control_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/playback/music_keyword.h"

#include <memory>

class Music;

// What the words of a score mean to playback: those of single staves, and those that all play by.
// It works on copies; OK is one step to undo.
class PlaybackDictionaryDialog : public GuiDialog, public VellomarListViewControlCallback {
public:
    PlaybackDictionaryDialog(GuiWindow* parent, Music& music);
    ~PlaybackDictionaryDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void ListCellFillCombo(VellomarListViewControl* list, GuiComboBox* combo, int row,
                           int column) override;
    void ListCellEditMask(int row, int column, EditMask& mask) override;
    void ListCellActivated(VellomarListViewControl* list, int row, int column) override;
    void ListCellEdited(const String& text, int row, int column, intptr_t value) override;

    KeywordList& GetWords() { return showsStaves_ ? staveWords_ : systemWords_; }
    MusicKeyword& WordAt(int row);
    void ShowWords();
    String TextOf(int row, int column);
    void ShowRow(int row);
    void AddWord();
    void DeleteWords();
    void MoveWord(int step);
    bool Check(const KeywordList& words);
    void Accept() override;
    void Cancel() override;

    Music& music_;
    KeywordList staveWords_;
    KeywordList systemWords_;
    bool showsStaves_;
    bool isChanged_ = false;
    std::unique_ptr<VellomarListViewControl> list_;
};
