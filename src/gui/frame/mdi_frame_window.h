#pragma once

#include "gui/frame/gui_overlapped_window.h"

#include <memory>

class FullScreenMode;
class MDIClientWindow;

// The program's frame, which holds documents.
class MDIFrameWindow : public GuiOverlappedWindow {
public:
    explicit MDIFrameWindow(const String& title);
    ~MDIFrameWindow() override;

    MDIClientWindow* GetClient() const { return client_.get(); }
    bool IsDocumentMaximized() const;
    // Puts the menu on the frame, with the list of documents in the pop-up at that position.
    void SetFrameMenu(GuiMenu* menu, int windowMenuPosition);
    void DrawMenuBar();

    // Only documents and tools on the whole screen; the menu shows when the pointer comes to the
    // upper edge.
    void SetFullScreen(bool isOn);
    bool IsFullScreen() const { return fullScreen_ != nullptr; }
    bool IsMenuStripShown() const;
    void OnStripCommand() override;

    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;

private:
    friend LRESULT FrameWindowProcedure(HWND, UINT, WPARAM, LPARAM);
    void TakeWindow(HWND window);

    std::unique_ptr<MDIClientWindow> client_;
    std::unique_ptr<FullScreenMode> fullScreen_;
};
