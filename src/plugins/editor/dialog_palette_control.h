#pragma once

#include "graphics/gui_bitmap.h"
#include "gui/cursor.h"
#include "gui/gui_popup_window.h"
#include "gui/tips/tool_tip_callback.h"

#include <memory>
#include <vector>

class ToolTipControl;

// A kind of control that the palette offers.
struct DialogPaletteEntry {
    String kind; // also the caption of new ones
    String className;
    DWORD style = 0;
    GuiBitmap bitmap;
    int width = 0; // pixels, 0: as usual
    int height = 0;
    intptr_t userData = 0;
};

// A small window with a button for each kind of control: dragged onto a design surface, it leaves a
// new control there. Positions of nothing are -1.
class DialogPaletteControl : public GuiPopupWindow, public ToolTipCallback {
public:
    static constexpr const WChar* kClassName = u"DLGPAL_W";
    static constexpr int kMostEntries = 99;

    // The window's own messages; the answer 0 is yes, -1 no, unless it is a value.
    enum Message : UINT {
        kAddEntry = 0x400 + 200, // lParam: a DialogPaletteEntry; answers its index
        kGetEntry,               // wParam: an index, here and below
        kReplaceEntry,
        kFindEntry, // lParam: the kind, a String
        kDeleteEntry,
        kGetEntryCount,
        kGetCellSize,
    };

    DialogPaletteControl(const GuiWindow* owner, int columns, int rows);
    ~DialogPaletteControl() override;

    int AddEntry(const DialogPaletteEntry& entry);
    int FindEntry(const String& kind) const;

    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;
    void OnPaint(WindowPaintSurface& surface) override;
    void OnSize(int width, int height) override;
    void OnActivate() override;
    void OnDeactivate() override;
    int OnHitTest(int x, int y) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseUp(int button, KeyCode modifiers, int x, int y) override;

    String GetToolTipText(POINT client) override;
    GuiWindow* GetToolTipWindow() override { return this; }

private:
    bool Has(int index) const { return index >= 0 && index < static_cast<int>(entries_.size()); }
    LRESULT AnswerMessage(UINT message, WPARAM wParam, LPARAM lParam);
    int StripHeight() const;
    int FindCell(POINT client) const; // of an entry
    RECT PlaceOfCell(int index) const;
    void Drop(const DialogPaletteEntry& entry) const;
    void SetActive(bool isActive);

    std::vector<DialogPaletteEntry> entries_;
    const int cellSize_;
    int columns_;
    int pressed_ = -1;
    bool isActive_ = false;
    std::unique_ptr<Cursor> dragCursor_; // while the mouse drags an entry
    std::unique_ptr<ToolTipControl> tips_;
};
