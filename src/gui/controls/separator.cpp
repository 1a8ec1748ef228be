#include "gui/controls/separator.h"

#include "core/text/utf16_string.h"
#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/window.h"

#include <unordered_map>

namespace {

constexpr int kGapBeforeLine = 5;
constexpr int kShadowAboveBottom = 4;
constexpr int kHighlightAboveBottom = 3;

struct Separator {
    String text;
    HFONT font = nullptr; // null: the context's own
};

std::unordered_map<HWND, Separator>& Separators() {
    static auto* const separators = new std::unordered_map<HWND, Separator>;
    return *separators;
}

// "&&" is one "&"; a single one marks a key and is not shown.
String WithoutMnemonics(const String& text) {
    String shown;
    for (int i = 0; i < text.Length(); ++i) {
        if (text.At(static_cast<unsigned>(i)) == u'&') ++i;
        if (i < text.Length()) shown += text.At(static_cast<unsigned>(i));
    }
    return shown;
}

void DrawLine(HDC dc, int colour, int left, int right, int y) {
    const HPEN pen = CreatePen(PS_SOLID, 1, GetSysColor(colour));
    const HGDIOBJ previous = SelectObject(dc, pen);
    MoveToEx(dc, left, y, nullptr);
    LineTo(dc, right, y);
    SelectObject(dc, previous);
    DeleteObject(pen);
}

void Paint(HWND window) {
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(window, &paint);
    RECT client;
    GetClientRect(window, &client);
    SetBkMode(dc, TRANSPARENT);
    int left = client.left, bottom = client.bottom;
    const Separator& separator = Separators()[window];
    const String text = WithoutMnemonics(separator.text);
    if (text.IsNotEmpty()) {
        const HGDIOBJ previous = separator.font ? SelectObject(dc, separator.font) : nullptr;
        ExtTextOut(dc, 0, 0, 0, nullptr, text.Chars(), static_cast<UINT>(text.Length()), nullptr);
        SIZE size{};
        GetTextExtentPoint32(dc, text.Chars(), text.Length(), &size);
        if (previous) SelectObject(dc, previous);
        left = size.cx + kGapBeforeLine;
        bottom = size.cy;
    }
    DrawLine(dc, COLOR_BTNSHADOW, left, client.right, bottom - kShadowAboveBottom);
    DrawLine(dc, COLOR_BTNHIGHLIGHT, left, client.right, bottom - kHighlightAboveBottom);
    EndPaint(window, &paint);
}

} // namespace

LRESULT SeparatorProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE:
        return 1;
    case WM_CREATE:
        Separators()[window].text = String(reinterpret_cast<const CREATESTRUCT*>(lParam)->lpszName);
        return 0;
    case WM_DESTROY:
        Separators().erase(window);
        return 0;
    case WM_SETFONT:
        Separators()[window].font = reinterpret_cast<HFONT>(wParam);
        return 0;
    case WM_GETDLGCODE:
        return DLGC_STATIC;
    case WM_ERASEBKGND:
        return 1;
    case WM_PAINT:
        return Paint(window), 0;
    }
    return DefWindowProc(window, message, wParam, lParam);
}
