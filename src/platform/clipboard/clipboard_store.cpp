/*
 * Keeps the program's clipboard data by format and in step with the display's clipboard. Text that
 * is set here is stored both wide and narrow and sent to the display; a picture is sent as PNG if
 * it can be read. The other way round, Open and Has ask the display for its text and take it in
 * when it differs from shared_. That string decides whether data_ is still current, so code that
 * changes the display's content must change it too.
 */
#include "platform/clipboard/clipboard_store.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "platform/base.h"
#include "platform/clipboard.h"
#include "platform/display/display.h"
#include "platform/gdi/dib.h"
#include "platform/gdi/pixel_surface.h"

namespace platform {

namespace {

// Drops a CR only when an LF follows; a CR that stands alone stays.
std::u16string WithPlainLineEnds(std::u16string_view text) {
    std::u16string plain;
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] != u'\r' || i + 1 == text.size() || text[i + 1] != u'\n') plain += text[i];
    return plain;
}

// Gives a CR to each LF that lacks one: "a\nb" becomes "a\r\nb", and pairs stay as they are.
std::u16string WithPairedLineEnds(std::u16string_view text) {
    std::u16string paired;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == u'\n' && (i == 0 || text[i - 1] != u'\r')) paired += u'\r';
        paired += text[i];
    }
    return paired;
}

template <typename Unit>
HGLOBAL MakeBlock(const Unit* units, size_t count) {
    // GHND fills the block with zeros, so the extra unit is the terminator.
    HGLOBAL block = GlobalAlloc(GHND, (count + 1) * sizeof(Unit));
    if (block) {
        std::memcpy(GlobalLock(block), units, count * sizeof(Unit));
        GlobalUnlock(block);
    }
    return block;
}

// The text of a block up to its zero; blocks come from callers and may lack one.
template <typename Unit>
std::basic_string_view<Unit> TextIn(HGLOBAL block) {
    const auto* units = static_cast<const Unit*>(GlobalLock(block));
    GlobalUnlock(block);
    const Unit* end = units + GlobalSize(block) / sizeof(Unit);
    // The view points into the block and is good only until that is freed.
    return {units, std::find(units, end, Unit{0})};
}

HGLOBAL ToWide(HGLOBAL block) {
    const std::string_view text = TextIn<char>(block);
    // One byte gives at most one UTF-16 unit, so the text's own length is room enough.
    std::u16string wide(text.size(), 0);
    const int length = static_cast<int>(text.size());
    const int units = MultiByteToWideChar(CP_ACP, 0, text.data(), length, wide.data(), length);
    return MakeBlock(wide.data(), static_cast<size_t>(units));
}

HGLOBAL ToAnsi(HGLOBAL block) {
    const std::u16string_view text = TextIn<WCHAR>(block);
    std::string ansi(text.size() * 2, 0);
    const int bytes =
        WideCharToMultiByte(CP_ACP, 0, text.data(), static_cast<int>(text.size()), ansi.data(),
                            static_cast<int>(ansi.size()), nullptr, nullptr);
    return MakeBlock(ansi.data(), static_cast<size_t>(bytes));
}

} // namespace

ClipboardStore& ClipboardStore::Get() {
    // Never deleted, so it can still be used while other static objects are destroyed.
    static ClipboardStore& store = *new ClipboardStore;
    return store;
}

bool ClipboardStore::Open() {
    if (isOpen_) return false;
    TakeForeignText();
    return isOpen_ = true;
}

bool ClipboardStore::Close() {
    if (!isOpen_) return false;
    isOpen_ = false;
    return true;
}

// Leaves shared_ alone: the display's old text still equals it and is not taken in again.
void ClipboardStore::Empty() {
    for (const auto& [format, block] : data_)
        GlobalFree(block);
    data_.clear();
}

void ClipboardStore::Put(UINT format, HGLOBAL data) {
    HGLOBAL& place = data_[format];
    // The same handle may be set twice; freeing it then would leave a dead block in the map.
    if (place != data) GlobalFree(place);
    place = data;
}

void ClipboardStore::Set(UINT format, HGLOBAL data) {
    Put(format, data);
    if (format == CF_TEXT) Put(CF_UNICODETEXT, ToWide(data));
    if (format == CF_UNICODETEXT) Put(CF_TEXT, ToAnsi(data));
    if (format == CF_DIB) isPictureShared_ = SharePicture(data);
    if (format != CF_TEXT && format != CF_UNICODETEXT) return;
    // Remembers exactly what is sent, so that the next TakeForeignText knows it as the program's
    // own and keeps the other formats.
    shared_ = WithPlainLineEnds(TextIn<WCHAR>(data_[CF_UNICODETEXT]));
    Display::Get().SetClipboardText(shared_);
}

bool ClipboardStore::SharePicture(HGLOBAL data) {
    const size_t size = GlobalSize(data);
    const auto* const info = static_cast<const BITMAPINFO*>(GlobalLock(data));
    PixelSurface picture;
    bool isShared = false;
    if (size > sizeof(BITMAPINFOHEADER)) {
        // Of more than 8 bits a pixel: there is no colour table.
        const BITMAPINFOHEADER& header = info->bmiHeader;
        const DibFormat format(header);
        // The sizes are checked before ReadDib touches the rows, which start right behind the
        // header.
        const bool isWhole = header.biSize == sizeof(BITMAPINFOHEADER) && header.biBitCount > 8 &&
                             format.IsReadable() && size - sizeof header >= format.Size();
        isShared = isWhole && ReadDib(*info, &header + 1, picture) &&
                   Display::Get().SetClipboardPicture(picture.EncodePng(header.biXPelsPerMeter));
    }
    GlobalUnlock(data);
    if (isShared) shared_.clear(); // it is there in place of the text
    return isShared;
}

void ClipboardStore::TakeForeignText() {
    std::u16string text = Display::Get().ClipboardText();
    if (text == shared_) return;
    // New text from outside replaces all formats, pictures too.
    Empty();
    shared_ = std::move(text);
    if (shared_.empty()) return;
    const std::u16string paired = WithPairedLineEnds(shared_);
    Put(CF_UNICODETEXT, MakeBlock(paired.data(), paired.size()));
    Put(CF_TEXT, ToAnsi(data_[CF_UNICODETEXT]));
}

HGLOBAL ClipboardStore::Data(UINT format) {
    const auto found = data_.find(format);
    return found != data_.end() ? found->second : nullptr;
}

bool ClipboardStore::Has(UINT format) {
    // Not while it is open: taking text in would free blocks that Data has handed out.
    if (!isOpen_) TakeForeignText();
    return data_.contains(format);
}

} // namespace platform
