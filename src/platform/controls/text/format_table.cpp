/*
 * Gives each distinct character format a small number and creates its font once. The number is the
 * index into formats_ and fonts_, which grow together, and measure_ is told of the font under the
 * same number.
 */
#include "platform/controls/text/format_table.h"

#include <algorithm>

#include "platform/base.h"
#include "platform/fonts.h"
#include "platform/gdi.h"

namespace platform {

namespace {

constexpr int kPixelsPerInch = 96;
constexpr int kTwipsPerInch = 1440;

HFONT MakeFont(const CharacterFormat& format) {
    LOGFONT record{};
    // Heights are in twips, 1440 to the inch: 240 become 16 pixels. The minus sign asks for that
    // character height, without the internal leading.
    record.lfHeight = -MulDiv(format.height, kPixelsPerInch, kTwipsPerInch);
    record.lfWeight = format.isBold ? FW_BOLD : FW_NORMAL;
    record.lfItalic = format.isItalic;
    record.lfUnderline = format.isUnderlined;
    record.lfCharSet = format.characterSet;
    // Longer names are cut to leave room for the terminator, which the zeroed record supplies.
    const size_t length = std::min<size_t>(format.face.size(), LF_FACESIZE - 1);
    std::copy_n(format.face.data(), length, record.lfFaceName);
    return CreateFontIndirect(&record);
}

} // namespace

FormatTable::~FormatTable() {
    // The table owns its fonts, so none may be used after it is gone.
    for (HFONT font : fonts_)
        DeleteObject(font);
}

FormatId FormatTable::Add(const CharacterFormat& format) {
    const auto found = std::ranges::find(formats_, format);
    // For a new format this is the current size, which is the index that push_back fills.
    const auto id = static_cast<FormatId>(found - formats_.begin());
    if (found != formats_.end()) return id;
    formats_.push_back(format);
    fonts_.push_back(MakeFont(format));
    measure_.SetFont(id, fonts_.back());
    return id;
}

} // namespace platform
