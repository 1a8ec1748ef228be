// The file around what was drawn on a PostScript surface.
#include "core/files/new_file.h"
#include "core/files/text_files.h"
#include "core/resources/res_id.h"
#include "core/text/ansi_string.h"
#include "graphics/graphics_export_exception.h"
#include "graphics/postscript/glyph_names.h"
#include "graphics/postscript/latin_encoding.h"
#include "graphics/postscript/postscript_prolog.h"
#include "graphics/postscript/postscript_surface.h"
#include "texts/pictures.h"

#include <algorithm>
#include <ctime>

namespace {

// An encoding array in PostScript has an entry for each value of a byte.
constexpr int kCodes = 256;

std::string TimeNow() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    // Room for the 24 characters of the time, the line feed and the closing null, which asctime_r
    // writes without knowing the size.
    char text[26] = {};
    localtime_r(&now, &local);
    return asctime_r(&local, text); // ends with a line feed
}

// The title brings its own line feed, and each name follows on a continuation line. An empty list
// leaves out the title as well.
void WriteNames(PostScriptText& out, const char* title, const std::vector<std::string>& names) {
    if (names.empty()) return;
    out << title;
    for (const std::string& name : names)
        out << "%%+ " << name << '\n';
}

// The position in the array is the code, so unused codes are written too, as ".notdef"; leaving
// one out would shift all the glyphs after it.
void WriteLatinEncoding(PostScriptText& out) {
    out << "/VellomarLatinEncoding [\n";
    for (int code = 0; code < kCodes; ++code)
        out << '/' << LatinEncoding::GlyphNameOf(code) << '\n';
    out << "] bind def\n";
}

// Where programs that can't read PostScript find a picture in the file.
class PreviewHeader {
public:
    static constexpr uint32_t kSize = 30;

    // The text follows the header directly and the preview follows the text, in the order in which
    // Save writes them. With 1000 bytes of text and 500 of preview, the text starts at 30 and the
    // preview at 1030.
    PreviewHeader(uint32_t textSize, uint32_t previewSize) {
        constexpr uint8_t mark[] = {0xC5, 0xD0, 0xD3, 0xC6};
        std::ranges::copy(mark, bytes_);
        SetNumber(4, kSize);
        SetNumber(8, textSize);
        SetNumber(20, kSize + textSize);
        SetNumber(24, previewSize);
        bytes_[28] = bytes_[29] = 0xFF; // no checksum
    }
    const uint8_t* GetBytes() const { return bytes_; }

private:
    // The low byte goes first, whatever the machine's own order: 1030 becomes 06 04 00 00.
    void SetNumber(int offset, uint32_t value) {
        for (int i = 0; i < 4; ++i)
            bytes_[offset + i] = static_cast<uint8_t>(value >> 8 * i);
    }
    uint8_t bytes_[kSize] = {};
};

} // namespace

void PostScriptSurface::Finish() {
    // Embedding the fonts tells which ones the comments before them name.
    PostScriptText setup;
    // This fills suppliedFonts_, which WriteComments reads, so it has to run first although its
    // text comes later in the file.
    WriteSetup(setup);
    PostScriptText out;
    WriteComments(out);
    out << "%%BeginProlog\n" << kPostScriptProlog;
    WriteLatinEncoding(out);
    out << "%%EndProlog\n" << setup;
    // The encodings derive from fonts that the setup may have embedded, and the body uses the
    // names defined here, so they belong between the two.
    WriteEncodings(out);
    out << body_ << "%%EOF\n";
    Save(out);
}

void PostScriptSurface::WriteComments(PostScriptText& out) const {
    constexpr double pointsPerInch = 72;
    const RealRect& box = settings_.box;
    out << "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox:";
    // The lower left corner comes before the upper right one. A box from 1 to 3 inches across and
    // 2 to 5 inches up gives 72 144 216 360.
    for (const double side : {box.left, box.bottom, box.right, box.top})
        out << ' ' << static_cast<int>(side * pointsPerInch);
    out << "\n%%Creator: " << MakePostScriptComment(settings_.creator)
        << "\n%%CreationDate: " << TimeNow()
        << "%%Title: " << MakePostScriptComment(AnsiString(file_.GetName(), 0).Chars()) << '\n';
    std::vector<std::string> shown, needed, supplied;
    for (const auto& font : fonts_) {
        shown.push_back(font->GetName());
        // The list has pointers to the fonts in fonts_, so this compares objects and not names. A
        // font counts as either supplied or needed, never both.
        const bool isSupplied =
            std::ranges::find(suppliedFonts_, font.get()) != suppliedFonts_.end();
        (isSupplied ? supplied : needed).push_back(font->GetName());
    }
    WriteNames(out, "%%DocumentFonts:\n", shown);
    WriteNames(out, "%%DocumentNeededFonts:\n", needed);
    WriteNames(out, "%%DocumentSuppliedFonts:\n", supplied);
    out << "%%EndComments\n";
}

void PostScriptSurface::WriteSetup(PostScriptText& out) {
    out << kPostScriptSetup;
    for (const auto& font : fonts_) {
        // A font without a PostScript name is reported but not skipped; it can still be embedded
        // below.
        if (!HasPostScriptName(font->GetFont()))
            errors_.push_back(
                {ResId(Texts::FontWithoutName).GetString(), font->GetFont().GetFaceName(),
                 String(ResId(Texts::FontCalledByOurName), String(font->GetName().c_str()))});
        // When embedding is switched off or fails, the font isn't noted as supplied and so ends up
        // among the needed ones.
        if (settings_.embedsFonts && EmbedFont(out, *font, errors_))
            suppliedFonts_.push_back(font.get());
    }
    out << "%%EndSetup\n";
}

// Each is the font under a further name.
void PostScriptSurface::WriteEncodings(PostScriptText& out) const {
    for (const auto& font : fonts_) {
        // Number 0 is the shown name for the Latin encoding; the further encodings count from 1.
        if (font->UsesLatinEncoding())
            out << '/' << font->GetName() << " SetupVellomarEncoding /" << font->GetShownName(0)
                << " exch definefont pop\n";
        int number = 0;
        for (const UsedFont::Encoding& encoding : font->GetFurtherEncodings()) {
            out << '/' << font->GetName() << " dup GlyphsOf [\n/.notdef\n";
            for (const char16_t character : encoding)
                out << '/' << GlyphNameFor(character) << " /" << UniNameFor(character)
                    << " NameIn\n";
            // Code 0 is ".notdef" and the characters start at 1. With three characters they take 1
            // to 3, and this loop fills 4 to 255.
            for (size_t i = encoding.size() + 1; i < kCodes; ++i)
                out << "/.notdef\n";
            out << "] SetupFurtherEncoding /" << font->GetShownName(++number)
                << " exch definefont pop\n";
        }
    }
}

void PostScriptSurface::Save(const PostScriptText& out) const {
    TextBuffer preview, lines;
    const TextBuffer& text = out.GetBuffer();
    NewFile file(file_.GetPathString());
    bool isWritten = true;
    if (settings_.preview.IsSet()) {
        isWritten = ReadFileBytes(settings_.preview.GetPathString(), preview);
        // The header needs both lengths, so the preview is read before anything is written.
        const PreviewHeader header(static_cast<uint32_t>(text.Length()),
                                   static_cast<uint32_t>(preview.Length()));
        // The text goes out as it is here, because added carriage returns would make it longer
        // than the header says. If the preview couldn't be read, nothing is written at all.
        isWritten = isWritten && file.Write(header.GetBytes(), PreviewHeader::kSize) &&
                    file.Write(text.Chars(), text.Length()) &&
                    file.Write(preview.Chars(), preview.Length());
    } else {
        // Lines end as other systems expect it.
        for (const char c : text) {
            if (c == '\n') lines.Append('\r');
            lines.Append(c);
        }
        isWritten = file.Write(lines.Chars(), lines.Length());
    }
    // The new file takes its place only after all writes have succeeded; a failure of either kind
    // throws.
    if (!isWritten || !file.PutInPlace(true))
        throw GraphicsExportException(ResId(Texts::CannotWritePicture));
}
