/*
 * Brings text from outside to the single line feeds that fields keep, fills callers' buffers, and
 * passes text through the system clipboard. The clipboard functions open it and close it again
 * themselves. When it can't be opened, nothing is put there and the text read is empty.
 */
#include "platform/controls/text/text_clipboard.h"

#include <algorithm>
#include <cstring>

#include "platform/base.h"
#include "platform/clipboard.h"

namespace platform {

std::u16string InsideText(std::u16string_view text) {
    std::u16string inside;
    inside.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isReturn = text[i] == u'\r';
        // A return before a feed is dropped and a lone one becomes a feed: "a\r\nb\rc" gives
        // "a\nb\nc".
        if (isReturn && i + 1 < text.size() && text[i + 1] == u'\n') continue;
        inside += isReturn ? u'\n' : text[i];
    }
    return inside;
}

LRESULT CopyOut(std::u16string_view text, WCHAR* target, size_t capacity) {
    if (!target || capacity == 0) return 0;
    // Capacity 4 takes "abc" of "abcdef" and answers 3.
    const size_t length = std::min(text.size(), capacity - 1);
    std::copy_n(text.data(), length, target);
    target[length] = 0;
    return static_cast<LRESULT>(length);
}

void PutTextOnClipboard(HWND owner, std::u16string_view text) {
    // GHND fills the block with zeros, which ends the text.
    HGLOBAL block = GlobalAlloc(GHND, (text.size() + 1) * sizeof(WCHAR));
    if (!block) return;
    std::memcpy(GlobalLock(block), text.data(), text.size() * sizeof(WCHAR));
    GlobalUnlock(block);
    const bool isOpen = OpenClipboard(owner);
    // Once SetClipboardData succeeds the system owns the block, so it is freed only on failure.
    if (!isOpen || !EmptyClipboard() || !SetClipboardData(CF_UNICODETEXT, block)) GlobalFree(block);
    if (isOpen) CloseClipboard();
}

std::u16string TextFromClipboard(HWND owner) {
    if (!OpenClipboard(owner)) return {};
    std::u16string text;
    if (auto* block = static_cast<HGLOBAL>(GetClipboardData(CF_UNICODETEXT))) {
        text = static_cast<const WCHAR*>(GlobalLock(block));
        GlobalUnlock(block);
    }
    CloseClipboard();
    return text;
}

} // namespace platform
