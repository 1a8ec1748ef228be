#pragma once

#include "core/files/disk_folder.h"
#include "gui/controls/table_view_control.h"
#include "gui/toolbar/bitmap_button.h"
#include "toolwindows/vellomar_tool_window.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

class Music;
class PartsHost;
struct PartSelection;

// The parts of the score in front: their names and how often each is printed, and what can be done
// with them. The part that the view shows is selected.
class VirtualPartsWindow : public VellomarToolWindow, public TableViewControlCallback {
public:
    explicit VirtualPartsWindow(ToolWindowHost& host);
    ~VirtualPartsWindow() override;

    // Writes parts to files of their own; see PartExtractor.
    bool ExtractParts(bool asks, const DiskFolder& folder);

    void Show() override;
    void ActiveViewChanged(ScoreView* view) override;
    void ViewPartChanged(ScoreView& view) override;
    void ViewChanged(ScoreView& view, const EditContext* edit) override;
    void FinishTyping() override { table_->ApplyEdit(); }
    void OnGetMinMaxInfo(int& minWidth, int& maxWidth, int& minHeight, int& maxHeight) override;
    void SavePlacement(TreeNode& node) const override;
    void LoadPlacement(const TreeNode& node) override;
    void OnSize(int width, int height) override;
    void OnPaint(WindowPaintSurface& surface) override;
    bool OnCommand(int id, int code, HWND control) override;
    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;

private:
    void GetTableCellText(intptr_t part, int column, String& text) override;
    bool MayEditTableCell(TableViewControl* table, int column, int row,
                          TableCellEdit& edit) override;
    void TableCellEdited(TableViewControl* table, int row, int column, const String& text) override;
    void TableSelectionChanged(TableViewControl* table) override;
    void TableCellClicked(TableViewControl* table, int column, int row) override;
    void TableCellDoubleClicked(TableViewControl* table, int row, int column) override;

    Music& GetMusic() const;
    PartsHost& GetPartsHost() const;
    std::vector<int32_t> GetSelectedParts() const;
    SIZE GetLeastSize() const;
    void Arrange();
    void Follow(); // the view: its score, and the part that it shows
    void SelectViewedPart();
    void UpdateButtons();
    void Rename(const PartSelection& part, const String& name);
    void SetCopies(const PartSelection& part, int copies);
    int Ask(int text) const; // answers the button

    // A number for each button; keys and scripts may send the same.
    using Operation = void (VirtualPartsWindow::*)();
    struct Command {
        int id;
        Operation operation;
    };
    static const Command kCommands[];
    void NewPart();
    void MakePartsForInstruments();
    void EditPart();
    void DeleteParts();
    void EditPartAppearance();
    void ExtractPartsAfterQuestion();
    void PrintParts();
    void ViewParts();
    void ShowFullScore();
    void CopyPartLayout();

    std::unique_ptr<TableViewControl> table_;
    std::vector<std::unique_ptr<BitmapButton>> buttons_;
    std::vector<int32_t> listed_;
    bool isBusy_ = false; // with a command
    bool isFilling_ = false;
};
