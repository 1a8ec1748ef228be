/*
 * Copies pictures and text to the Windows clipboard and reads text back. To copy, the data is put
 * into a movable block of global memory, which SetClipboardData takes over while an
 * OpenedClipboard holds the clipboard open. Until that call succeeds, the block belongs to this
 * code and has to be freed here; afterwards it must not be touched. The clipboard closes when the
 * OpenedClipboard goes out of scope, so early returns close it too.
 */
#include "gui/clipboard.h"

#include "core/logging/errors.h"
#include "graphics/gui_error.h"
#include "graphics/memory_surface.h"
#include "graphics/window_exception.h"
#include "gui/gui_window.h"
#include "platform/base.h"
#include "platform/clipboard.h"
#include "platform/gdi.h"

#include <cstring>

namespace {

// Reads the last error before anything else can overwrite it; in PutPicture that is before the
// clipboard closes. The false lets a caller report and leave in one statement.
bool Fail(const char* message, SourcePosition where = SourcePosition::Current()) {
    ReportGuiError(static_cast<int>(GetLastError()), message, where);
    return false;
}

// The clipboard is open while the object lives.
class OpenedClipboard {
public:
    explicit OpenedClipboard(HWND owner) : isOpen_(OpenClipboard(owner)) {}
    ~OpenedClipboard() {
        if (isOpen_) CloseClipboard();
    }
    // A copy would close the clipboard a second time.
    OpenedClipboard(const OpenedClipboard&) = delete;
    OpenedClipboard& operator=(const OpenedClipboard&) = delete;
    explicit operator bool() const { return isOpen_; }

private:
    const bool isOpen_;
};

// The header of a 24-bit picture, and its rows from the bottom up. Null without memory.
HGLOBAL MakePicture(const MemorySurface& surface, int pixelsPerMetre) {
    int width = 0, height = 0;
    const HBITMAP bitmap = surface.GetBitmap().GetHandle();
    surface.GetBitmap().GetSize(width, height);
    BITMAPINFO info{};
    // The positive height means rows from the bottom up. Rows are padded to four bytes: 5 pixels
    // need 15 bytes and take 16.
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), width,          height, 1, 24, BI_RGB, 0,
                      pixelsPerMetre,           pixelsPerMetre, 0,      0};
    const auto rows = static_cast<UINT>(height);
    // Without a buffer, GetDIBits copies no pixels but fills in biSizeImage, which the allocation
    // below needs.
    GetDIBits(surface.GetDC(), bitmap, 0, rows, nullptr, &info, DIB_RGB_COLORS);

    const HGLOBAL memory =
        GlobalAlloc(GMEM_MOVEABLE, sizeof(BITMAPINFOHEADER) + info.bmiHeader.biSizeImage);
    if (!memory) return nullptr;
    auto* const bytes = static_cast<char*>(GlobalLock(memory));
    GetDIBits(surface.GetDC(), bitmap, 0, rows, bytes + sizeof(BITMAPINFOHEADER), &info,
              DIB_RGB_COLORS);
    // CF_DIB wants the header and the pixels in one block. At 24 bits there is no colour table
    // between them.
    memcpy(bytes, &info.bmiHeader, sizeof(BITMAPINFOHEADER));
    GlobalUnlock(memory);
    return memory;
}

bool PutPicture(HGLOBAL picture, HWND owner) {
    const OpenedClipboard clipboard(owner);
    if (!clipboard) return Fail("OpenClipboard failed while copying picture");
    if (!EmptyClipboard()) return Fail("EmptyClipboard failed while copying picture");
    // SetClipboardData returns the handle it took, or null. After a failure the block is still the
    // caller's, and CopyPicture frees it.
    return SetClipboardData(CF_DIB, picture) == picture || Fail("SetClipboardData failed for DIB");
}

} // namespace

HWND Clipboard::Owner() const {
    return owner_ ? owner_->GetHandle() : nullptr;
}

bool Clipboard::CopyPicture(const MemorySurface& surface, int pixelsPerMetre) const {
    const HGLOBAL picture = MakePicture(surface, pixelsPerMetre);
    if (!picture) return Fail("GlobalAlloc failed while copying picture");
    if (PutPicture(picture, Owner())) return true; // it belongs to the clipboard now
    GlobalFree(picture);
    return false;
}

bool Clipboard::IsPictureShared() {
    return IsClipboardPictureShared();
}

void Clipboard::CopyText(const String& text) const {
    const OpenedClipboard clipboard(Owner());
    if (!clipboard) {
        Fail("Could not open Clipboard");
        return;
    }
    EmptyClipboard();
    // One character more than the length, for the null that ends CF_UNICODETEXT.
    const size_t size = (static_cast<size_t>(text.Length()) + 1) * sizeof(WChar);
    const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, size);
    if (!memory) {
        Fail("Could not allocate memory to copy text to clipboard");
        return;
    }
    memcpy(GlobalLock(memory), text.Chars(), size);
    GlobalUnlock(memory);
    // Only a block that the clipboard refused is freed here.
    if (!SetClipboardData(CF_UNICODETEXT, memory)) GlobalFree(memory);
}

bool Clipboard::HasText() {
    return IsClipboardFormatAvailable(CF_UNICODETEXT);
}

String Clipboard::GetText() {
    const OpenedClipboard clipboard(nullptr);
    if (!clipboard) {
        ReportWindowFailure(u"Could not open Clipboard");
        return String();
    }
    const auto memory = static_cast<HGLOBAL>(GetClipboardData(CF_UNICODETEXT));
    if (!memory) {
        ReportWindowFailure(u"No data on clipboard");
        return String();
    }
    // The string is made while the clipboard is still open. The handle stays the clipboard's, so
    // it is unlocked but not freed.
    const String text(static_cast<const WChar*>(GlobalLock(memory)));
    GlobalUnlock(memory);
    return text;
}
