#pragma once

#include "gui/gui_control_window.h"

class GuiMenu;

// The area of a frame that holds its documents. A program has one.
class MDIClientWindow : public GuiControlWindow {
public:
    explicit MDIClientWindow(EventWindow* frame);
    ~MDIClientWindow() override;

    void TileHorizontally(); // one above the other
    void TileVertically();
    void Cascade();
    void ArrangeIcons();
    void CloseAll();
    void Close(const GuiWindow& document);
    HWND GetActive() const; // null without documents
    bool HasDocuments() const;
    bool IsActiveMaximized() const;

    // Puts the menu on the frame; the pop-up at that position gets the list of documents.
    void SetFrameMenu(GuiMenu& menu, int windowMenuPosition);
    void RefreshMenu();
    // Whether a menu item brings a document to the front: the frame does that by itself.
    static bool IsDocumentItem(int id);
};
