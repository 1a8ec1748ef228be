/*
 * Draws small pictures on PostScript, TIFF and metafile surfaces, writes them to a temporary
 * folder and checks the bytes of the files. The fixture owns the folder and the list of font
 * errors that the PostScript surfaces are given. A file is read back after Finish or Save, which
 * complete it. PostScript is mostly compared as text, the binary formats by the numbers at fixed
 * offsets in their headers.
 */
#include "core/files/text_files.h"
#include "core/text/text.h"
#include "core/text/text_buffer.h"
#include "graphics/enhanced_metafile.h"
#include "graphics/font_family_list.h"
#include "graphics/font_lookup.h"
#include "graphics/graphics_export_exception.h"
#include "graphics/gui_region.h"
#include "graphics/postscript/postscript_surface.h"
#include "graphics/tiff_file.h"
#include "graphics/tiff_surface.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>

namespace {

// A folder for the files of one test.
class PictureFileTest : public testing::Test {
protected:
    // The process id keeps simultaneous runs apart. Tests of one run can share the name, because
    // the destructor removes the folder with its contents.
    PictureFileTest()
        : folder_(std::filesystem::temp_directory_path() /
                  ("surfaces" + std::to_string(getpid()))) {
        std::filesystem::create_directory(folder_);
    }
    ~PictureFileTest() override { std::filesystem::remove_all(folder_); }

    DiskFile File(const char* name) const {
        return DiskFile(String::FromUtf8((folder_ / name).c_str()));
    }
    static std::string Read(const DiskFile& file) {
        TextBuffer bytes;
        ReadFileBytes(file.GetPathString(), bytes);
        return {bytes.Chars(), bytes.Length()};
    }

    const std::filesystem::path folder_;
    FontEmbeddingErrors errors_;
};

class PostScriptSurfaceTest : public PictureFileTest {
protected:
    // What is drawn, without the file around it.
    template <class Draw>
    std::string BodyOf(const Draw& draw) {
        // The bounds are corners in inches, which makes a page of 8.5 * 72 = 612 by 11 * 72 = 792
        // points. The empty last field means no preview.
        PostScriptSurface surface(File("a.eps"), {{0, 11, 8.5, 0}, "Test", true, {}}, errors_);
        draw(surface);
        surface.Finish();
        std::string text = Read(File("a.eps"));
        // Drops the carriage returns, so that expected strings can use newlines alone.
        std::erase(text, '\r');
        const std::string before = "%%EndSetup\n";
        const size_t start = text.find(before) + before.size();
        return text.substr(start, text.rfind("%%EOF") - start);
    }
};

TEST_F(PostScriptSurfaceTest, BlackIsCurrentBetweenShapes) {
    const GuiPen red = MakePen(0xFF0000, 2);
    // The end point is written before the start point, and the dashes 2, 5 as [5 2]. Black is set
    // again after the shape, so a black one needs no colour of its own.
    EXPECT_EQ(BodyOf([&](Surface& s) { s.DrawLine(red, 1, 2, 3, 4, GuiColors::None, 2, 5); }),
              "1 0 0 setrgbcolor\n3 4 1 2 2 [5 2] Line\n0 0 0 setrgbcolor\n");
    // The clip lists its four corners. The filled rectangle lists three and gives the first, 0 9,
    // last. The clip is still open when the drawing ends, and its grestore comes after black is
    // back.
    EXPECT_EQ(BodyOf([&](Surface& s) {
                  s.SetClipRegion(GuiRegion(RECT{1, 2, 3, 4}));
                  s.FillRect(RECT{0, 9, 9, 0}, 0x0000FF);
              }),
              "1 4 3 4 3 2 1 2 Clip\n0 0 1 setrgbcolor\n[ [9 9] [9 0] [0 0] ] 0 9 PolyFilled\n"
              "0 0 0 setrgbcolor\ngrestore\t% clip out\n");
    EXPECT_EQ(BodyOf([&](Surface& s) { s.DrawLine(DefaultPen(), 1, 2, 3, 4); }), "");
}

TEST_F(PostScriptSurfaceTest, CurvesLieOnTheStackInReverse) {
    // One start point and three points for each of two curves. The second curve is pushed first,
    // so the first is nearer the top, followed by the count 2 and the start 0 1.
    const POINT points[] = {{0, 1}, {2, 3}, {4, 5}, {6, 7}, {8, 9}, {10, 11}, {12, 13}};
    EXPECT_EQ(BodyOf([&](Surface& s) { s.BezierFilled(points, GuiBrush(GuiColors::Black)); }),
              "% pushing bezier parameters on the stack\n\t8 9 10 11 12 13\n\t2 3 4 5 6 7\n\t2 0 1 "
              "BezierFilled\n");
}

// Codes beyond the page of Western characters have encodings of their own, inside the same text.
TEST_F(PostScriptSurfaceTest, TextsKeepAllTheirCharacters) {
    FontSpec spec;
    spec.faceName = u"Times New Roman";
    spec.size = 40;
    // The font changes wherever the encoding does. The parentheses, é and the hard space, written
    // as a plain space, use the Western one; ř becomes code 1 of the second font and both Ł code
    // 2.
    const std::string body = BodyOf(
        [&](Surface& s) { s.DrawString(5, 6, u"(é\u00A0ř) ŁŁ", GuiFont(spec), GuiColors::Black); });
    const size_t drawing = body.find("(\\(");
    ASSERT_NE(drawing, body.npos) << body;
    const std::string name = body.substr(1, body.find(' ') - 1);
    EXPECT_EQ(body.substr(drawing), "(\\(\\216 ) 0 5 6 40 /" + name +
                                        "-VellomarEncoding TextBegin\n/" + name +
                                        "-2 findfont 40 scalefont setfont\n(\\001) show\n/" + name +
                                        "-VellomarEncoding findfont 40 scalefont setfont\n(\\) ) "
                                        "show\n/" +
                                        name +
                                        "-2 findfont 40 scalefont setfont\n(\\002\\002) show\n"
                                        "TextEnd\n");
    EXPECT_NE(body.find("/rcaron /uni0159 NameIn\n/Lslash /uni0141 NameIn\n"), body.npos);
    EXPECT_TRUE(errors_.empty());
}

// But not where the printer's font may lack a letter.
TEST_F(PostScriptSurfaceTest, PrintersUseTheirOwnFontsForLatinTexts) {
    FontSpec spec;
    spec.faceName = u"Times New Roman";
    const auto isConditional = [&](const char16_t* text) {
        // Called for the file it leaves behind, which is then searched with its carriage returns
        // in place.
        BodyOf([&](Surface& s) { s.DrawString(5, 6, text, GuiFont(spec), GuiColors::Black); });
        const std::string file = Read(File("a.eps"));
        return file.find(" FontExists\r\n{\r\n%%BeginFont: ") != file.npos;
    };
    EXPECT_TRUE(isConditional(u"\u00E9t\u00E9"));
    EXPECT_FALSE(isConditional(u"\u00E9t\u00E9 \u0159"));
}

// There is no slanted face of the music fonts, and no bold one.
TEST_F(PostScriptSurfaceTest, StylesThatAFontLacksAreMade) {
    FontSpec spec;
    spec.faceName = u"Orlan Text";
    spec.size = 64;
    spec.bold = spec.italic = true;
    const std::string body =
        BodyOf([&](Surface& s) { s.DrawString(5, 6, u"mf", GuiFont(spec), GuiColors::Black); });
    // The slant shifts x by 0.21 of the height, 21 units at a height of 100. For bold, ashow adds
    // 2 to the advance of each character.
    EXPECT_NE(body.find("[1 0 0.21 1 0 0] concat"), body.npos) << body;
    EXPECT_NE(body.find("2 2 moveto"), body.npos);
    EXPECT_NE(body.find("2 0 (mf) ashow"), body.npos);
}

TEST_F(PostScriptSurfaceTest, EveryGlyphOfTheMusicFontsCanBeEmbedded) {
    int count = 0;
    for (int i = 0; i < InstalledFonts().Count(); ++i) {
        FontSpec spec;
        spec.faceName = InstalledFonts()[i].name;
        spec.size = 40;
        if (!IsMusicFont(spec.faceName)) continue;
        ++count;
        const GuiFont font(spec);
        PostScriptSurface surface(File("font.eps"), {{}, "Test", true, {}}, errors_);
        // Symbol fonts have their characters from F020 on, others from 20. The loop stops before
        // the low byte FF, after 223 codes.
        for (char16_t c = font.IsSymbol() ? 0xF020 : 0x20; c % 0x100 != 0xFF; ++c)
            surface.DrawChar(0, 0, c, font, GuiColors::Black);
        surface.Finish();
        EXPECT_NE(Read(File("font.eps")).find("%%DocumentSuppliedFonts:"), std::string::npos);
    }
    EXPECT_GT(count, 5);
    for (const FontEmbeddingError& error : errors_)
        ADD_FAILURE() << Utf8Buffer(error.fontName).Chars() << ": "
                      << Utf8Buffer(error.detail).Chars();
}

TEST_F(PostScriptSurfaceTest, PreviewsFollowTheText) {
    // The stream is a temporary, so the file is closed and complete before the surface is made.
    std::ofstream(folder_ / "preview.tif") << "II*preview";
    PostScriptSurface surface(File("a.eps"), {{0, 11, 8.5, 0}, "A\nB", true, File("preview.tif")},
                              errors_);
    surface.Finish();
    const std::string file = Read(File("a.eps"));
    const auto number = [&](size_t at) {
        uint32_t value = 0;
        std::memcpy(&value, &file[at], sizeof value);
        return value;
    };
    EXPECT_EQ(file.substr(0, 4), "\xC5\xD0\xD3\xC6");
    // The header takes 30 bytes. After the signature come the offset and length of the text, and
    // at 20 and 24 those of the TIFF preview, which must start where the text ends and run to the
    // end of the file.
    EXPECT_EQ(number(4), 30u);
    EXPECT_EQ(number(8) + 30, number(20));
    EXPECT_EQ(file.substr(number(20), number(24)), "II*preview");
    EXPECT_EQ(number(20) + number(24), file.size());
    // The newline in the title becomes a space; otherwise it would end the comment line early.
    EXPECT_NE(file.find("%%BoundingBox: 0 0 612 792\n%%Creator: A B\n"), file.npos);
}

TEST_F(PictureFileTest, FindsWhatIsDrawn) {
    for (const bool isColour : {true, false}) {
        TIFFSurface picture(40, 50, isColour);
        picture.FillRect(RECT{0, 0, 40, 50}, GuiColors::White);
        EXPECT_EQ(picture.FindContentBounds().right, 40);
        picture.FillRect(RECT{10, 20, 11, 21}, GuiColors::Black);
        const RECT ink = picture.FindContentBounds();
        // The pixel at 10, 20 gets a margin of one on the left and top. Right and bottom are
        // exclusive and lie at its edge.
        EXPECT_EQ(ink.left, 9);
        EXPECT_EQ(ink.top, 19);
        EXPECT_EQ(ink.right, 11);
        EXPECT_EQ(ink.bottom, 21);

        for (const auto compression :
             {TIFFSurface::Uncompressed, TIFFSurface::RunLengths, TIFFSurface::PackBits}) {
            // Saves 13 - 8 = 5 by 22 - 19 = 3 pixels. The black one lands in column 2 of row 1, at
            // index 1 * 5 + 2 = 7. The 50 passed here is read back as a density of 5.
            picture.Save(File("a.tif"), {8, 19, 13, 22}, 50, compression);
            const std::optional<TiffPicture> read = ReadTiffFile(File("a.tif"));
            ASSERT_TRUE(read);
            EXPECT_EQ(read->width, 5u);
            EXPECT_NEAR(read->xDensity, 5, 0.001);
            ASSERT_EQ(read->pixels.Count(), 15);
            for (int i = 0; i < 15; ++i)
                EXPECT_EQ(read->pixels[i], i == 7 ? GuiColors::Black : GuiColors::White) << i;
        }
    }
}

// On a full disk, or beyond what a file may hold.
TEST_F(PictureFileTest, FailuresLeaveTheOlderPicture) {
    constexpr rlim_t most = 1000;
    const std::string older = "older";
    const char* const names[] = {"a.eps", "a.tif", "a.bmp", "a.emf"};
    for (const char* name : names)
        std::ofstream(folder_ / name) << older;
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Lowers the soft limit alone. With the hard one unchanged, the process may raise the soft
    // limit again afterwards.
    const rlimit small{most, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    const TIFFSurface tiff(200, 200, true);
    // EXPECT and not ASSERT, since an early return would leave the limit in force for later tests.
    EXPECT_THROW(tiff.Save(File("a.tif"), 50, TIFFSurface::Uncompressed), GraphicsExportException);
    EXPECT_THROW(tiff.SaveAsBitmap(File("a.bmp"), 5000), GraphicsExportException);
    PostScriptSurface eps(File("a.eps"), {{}, "Test", true, {}}, errors_);
    EXPECT_THROW(eps.Finish(), GraphicsExportException);
    EnhancedMetafile emf(File("a.emf"), nullptr, true);
    for (int i = 0; i < 100; ++i)
        emf.FillRect(RECT{i, 0, i + 1, 1}, GuiColors::Black);
    EXPECT_THROW(emf.Finish(), GraphicsExportException);
    setrlimit(RLIMIT_FSIZE, &before);
    for (const char* name : names)
        EXPECT_EQ(Read(File(name)), older);
    // Four entries mean that no temporary file was left behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder_), {}), 4);
}

TEST_F(PictureFileTest, MetafilesAreWholeRecords) {
    const EnhancedMetafile::Size size{210, 297};
    EnhancedMetafile surface(File("a.emf"), &size, true);
    surface.DrawLine(MakePen(0, 3, 3), 10, 10, 90, 40);
    FontSpec spec;
    spec.faceName = u"Times New Roman";
    spec.size = 100;
    surface.DrawString(0, 100, u"Été", GuiFont(spec), 0xFF0000);
    surface.Finish();

    const std::string file = Read(File("a.emf"));
    const auto number = [&](size_t at) {
        uint32_t value = 0;
        std::memcpy(&value, &file[at], sizeof value);
        return value;
    };
    EXPECT_EQ(file.substr(40, 4), " EMF");
    // The size is given in millimetres and the frame kept in hundredths of them, so 210 becomes
    // 21000.
    EXPECT_EQ(number(32), 21000u); // the frame
    EXPECT_EQ(number(36), 29700u);
    EXPECT_EQ(number(48), file.size());
    std::vector<uint32_t> kinds;
    // A record starts with its kind and its size. A size below 8 stops the walk, because a step of
    // zero would never end; the count at 52 then shows whether every record was reached.
    for (size_t at = 0; at + 8 <= file.size() && number(at + 4) >= 8; at += number(at + 4))
        kinds.push_back(number(at));
    constexpr uint32_t header = 1, endOfFile = 14, strokePath = 64, drawText = 84;
    EXPECT_EQ(kinds.size(), number(52));
    EXPECT_EQ(kinds.front(), header);
    EXPECT_EQ(kinds.back(), endOfFile);
    for (const uint32_t kind : {strokePath, drawText})
        EXPECT_NE(std::ranges::find(kinds, kind), kinds.end());
    // UTF-16 with the low byte first. The length 6 is given because the text holds zeros.
    EXPECT_NE(file.find(std::string("\xC9\0t\0\xE9\0", 6)), file.npos);
}

} // namespace
