#pragma once

#include "core/text/utf16_string.h"

#include "platform/types.h"

class GuiWindow;
class MemorySurface;

// Texts and pictures that other programs can take over. What is copied belongs to the owner window.
class Clipboard {
public:
    explicit Clipboard(const GuiWindow* owner = nullptr) : owner_(owner) {}

    // Without a density, the picture is as large as others like to show it.
    bool CopyPicture(const MemorySurface& surface, int pixelsPerMetre = 0) const;
    static bool IsPictureShared(); // with other programs
    void CopyText(const String& text) const;

    static bool HasText();
    static String GetText(); // empty when there is none

private:
    HWND Owner() const;
    const GuiWindow* owner_;
};
