/*
 * Prints to PDF files and reads them back with the tools pdfinfo, pdftotext and pdffonts, which
 * must be installed. Most tests put a short older file in place first, because a job may replace
 * it only when EndDoc succeeds. The path comes either from PresetFile, for the output name FILE:,
 * or straight from the DOCINFO. PrintTwoPages draws the content and expects a document that has
 * been started.
 */
#include "platform/display/preset_files.h"
#include "platform/fonts.h"
#include "platform/printing.h"

#include <gtest/gtest.h>

#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <memory>
#include <sys/resource.h>

namespace {

constexpr const WCHAR* kPrinter = u"Print to PDF";

std::filesystem::path Folder() {
    const char* home = std::getenv("VELLOMAR_HOME");
    const std::filesystem::path folder = home ? home : "/tmp/vellomar-test-home";
    std::filesystem::create_directories(folder);
    return folder;
}

std::string OutputOf(const std::string& command) {
    std::string output;
    const std::unique_ptr<FILE, int (*)(FILE*)> pipe(popen(command.c_str(), "r"), pclose);
    std::array<char, 4096> part;
    // fread gives 0 at the end of the output, which ends the loop. The pipe is closed by pclose
    // when the pointer goes.
    while (const size_t count = fread(part.data(), 1, part.size(), pipe.get()))
        output.append(part.data(), count);
    return output;
}

DEVMODE LandscapeA4() {
    DEVMODE mode{};
    // These flags tell which fields are set. The others stay zero and do not count.
    mode.dmFields = DM_ORIENTATION | DM_PAPERSIZE;
    mode.dmOrientation = DMORIENT_LANDSCAPE;
    mode.dmPaperSize = 9;
    return mode;
}

// Two pages that say "Andante" in a 12-point face.
void PrintTwoPages(HDC dc) {
    LOGFONT record{};
    // A negative height is that of the em: 200 of 1200 dots an inch are 12 points.
    record.lfHeight = -200;
    // Fifteen letters and the closing zero.
    std::copy_n(u"Times New Roman", 16, record.lfFaceName);
    const HFONT font = CreateFontIndirect(&record);
    const HGDIOBJ old = SelectObject(dc, font);
    for (int page = 0; page < 2; ++page) {
        EXPECT_GT(StartPage(dc), 0);
        TextOut(dc, 1200, 1200, u"Andante \u266F", 9);
        EXPECT_GT(EndPage(dc), 0);
    }
    // The font must leave the device context before it is deleted.
    SelectObject(dc, old);
    DeleteObject(font);
}

} // namespace

TEST(Printing, PdfHasItsPagesTextAndFonts) {
    const std::filesystem::path file = Folder() / "printed.pdf";
    std::ofstream(file) << "an older file";
    const DEVMODE mode = LandscapeA4();
    const HDC dc = CreateDC(u"WINSPOOL", kPrinter, nullptr, &mode);
    ASSERT_TRUE(dc);
    EXPECT_EQ(GetDeviceCaps(dc, LOGPIXELSX), 1200);
    // 297 mm at 1200 dots an inch are 14031 dots and 210 mm are 9921. In points, as pdfinfo tells
    // them below, these are 841.86 and 595.26.
    EXPECT_EQ(GetDeviceCaps(dc, PHYSICALWIDTH), 14031);
    EXPECT_EQ(GetDeviceCaps(dc, PHYSICALHEIGHT), 9921);

    // Answers the question for a file name that FILE: would raise, so it must come before
    // StartDoc.
    platform::PresetFile(file.u16string());
    const DOCINFO document{sizeof(DOCINFO), u"Sonata", u"FILE:", nullptr, 0};
    EXPECT_GT(StartDoc(dc, &document), 0);
    PrintTwoPages(dc);
    // The older text has 13 bytes. Pages already printed must not have touched the file before
    // EndDoc.
    EXPECT_LT(std::filesystem::file_size(file), 20u); // still the older one
    EXPECT_GT(EndDoc(dc), 0);
    DeleteDC(dc);

    const std::string about = OutputOf("pdfinfo '" + file.string() + "'");
    EXPECT_NE(about.find("Title:           Sonata"), std::string::npos) << about;
    EXPECT_NE(about.find("Pages:           2"), std::string::npos) << about;
    EXPECT_NE(about.find("841.86 x 595.26"), std::string::npos) << about;
    const std::string text = OutputOf("pdftotext '" + file.string() + "' -");
    EXPECT_NE(text.find("Andante \u266F"), std::string::npos) << text;
    const std::string fonts = OutputOf("pdffonts '" + file.string() + "'");
    // The face asked for is Times New Roman, and Liberation Serif stands in for it.
    EXPECT_NE(fonts.find("LiberationSerif"), std::string::npos) << fonts;
}

// Marks of direction stand around such texts: they are no part of them.
TEST(Printing, PdfHasTextsFromRightToLeftAsTheyWereTyped) {
    const std::filesystem::path file = Folder() / "hebrew.pdf";
    const HDC dc = CreateDC(u"WINSPOOL", kPrinter, nullptr, nullptr);
    platform::PresetFile(file.u16string());
    const DOCINFO document{sizeof(DOCINFO), u"Song", u"FILE:", nullptr, 0};
    EXPECT_GT(StartDoc(dc, &document), 0);
    EXPECT_GT(StartPage(dc), 0);
    LOGFONT record{};
    record.lfHeight = -200;
    std::copy_n(u"DejaVu Sans", 12, record.lfFaceName);
    const HFONT font = CreateFontIndirect(&record);
    const HGDIOBJ old = SelectObject(dc, font);
    // The same texts stand below in UTF-8, as pdftotext writes them. Both lists must be kept
    // alike.
    const char16_t* const lines[] = {u"Song", u"שָׁלוֹם!", u"שֶׁ", u"(סלאם)", u"سلام", u"صَ"};
    const char* const typed[] = {"Song", "שָׁלוֹם!", "שֶׁ", "(סלאם)", "سلام", "صَ"};
    int y = 1200;
    for (const std::u16string_view line : lines)
        TextOut(dc, 1200, y += 500, line.data(), static_cast<int>(line.size()));
    SelectObject(dc, old);
    DeleteObject(font);
    EXPECT_GT(EndPage(dc), 0);
    EXPECT_GT(EndDoc(dc), 0);
    DeleteDC(dc);
    const std::string text = OutputOf("pdftotext '" + file.string() + "' -");
    for (const char* const line : typed)
        EXPECT_NE(text.find(line), std::string::npos) << line << " in " << text;
}

TEST(Printing, AbandonedJobsLeaveTheOldFile) {
    const std::filesystem::path file = Folder() / "kept.pdf";
    std::ofstream(file) << "an older file";
    const HDC dc = CreateDC(u"WINSPOOL", kPrinter, nullptr, nullptr);
    const std::u16string path = file.u16string();
    const DOCINFO document{sizeof(DOCINFO), u"Sonata", path.c_str(), nullptr, 0};
    EXPECT_GT(StartDoc(dc, &document), 0);
    PrintTwoPages(dc);
    // Deleting the device context without EndDoc abandons the job.
    DeleteDC(dc);
    EXPECT_EQ(std::filesystem::file_size(file), 13u);

    const HDC second = CreateDC(u"WINSPOOL", kPrinter, nullptr, nullptr);
    const DOCINFO nowhere{sizeof(DOCINFO), u"Sonata", u"/no/such/folder/a.pdf", nullptr, 0};
    // The folder does not exist, so the failure shows at StartDoc already, and no page can be
    // started afterwards.
    EXPECT_LE(StartDoc(second, &nowhere), 0);
    EXPECT_LE(StartPage(second), 0);
    DeleteDC(second);
    EXPECT_FALSE(CreateDC(u"WINSPOOL", u"No such printer", nullptr, nullptr));
}

// Of a full disk, too, where only the last bytes have no room.
TEST(Printing, CutDocumentsLeaveTheOldFile) {
    const std::filesystem::path file = Folder() / "cut.pdf";
    const std::u16string path = file.u16string();
    const DOCINFO document{sizeof(DOCINFO), u"Sonata", path.c_str(), nullptr, 0};
    const auto print = [&] {
        const HDC dc = CreateDC(u"WINSPOOL", kPrinter, nullptr, nullptr);
        EXPECT_GT(StartDoc(dc, &document), 0);
        PrintTwoPages(dc);
        const bool isWritten = EndDoc(dc) > 0;
        DeleteDC(dc);
        return isWritten;
    };
    // The first run succeeds and gives the size of a whole document, from which the limit is
    // taken.
    EXPECT_TRUE(print());
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // One byte less than the document needs, so that just its end fails. The hard limit stays as
    // it was, or the soft one could not be raised again.
    const rlimit tooSmall{std::filesystem::file_size(file) - 1, before.rlim_max};
    std::ofstream(file) << "an older file";
    setrlimit(RLIMIT_FSIZE, &tooSmall);
    EXPECT_FALSE(print());
    // The limit holds for the whole process, so it is lifted before anything else is written.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(std::filesystem::file_size(file), 13u);
}

TEST(Printing, DefaultPrinterComesWithoutQuestions) {
    PRINTDLG request{};
    request.lStructSize = sizeof request;
    // Asks for the default printer without showing a dialog. Both handles must be null on entry,
    // as the empty initialiser leaves them.
    request.Flags = PD_RETURNDEFAULT;
    ASSERT_TRUE(PrintDlg(&request));
    const auto* names = static_cast<const DEVNAMES*>(GlobalLock(request.hDevNames));
    // The offsets count characters from the start of the structure, not bytes, hence the second
    // pointer to the same memory.
    const auto* texts = reinterpret_cast<const WCHAR*>(names);
    EXPECT_EQ(std::u16string(texts + names->wDeviceOffset), kPrinter);
    EXPECT_EQ(std::u16string(texts + names->wOutputOffset), u"FILE:");
    const auto* mode = static_cast<const DEVMODE*>(GlobalLock(request.hDevMode));
    EXPECT_EQ(mode->dmPaperSize, 9);
    // PrintDlg hands both blocks over to the caller, who has to unlock and free them.
    for (const HGLOBAL memory : {request.hDevNames, request.hDevMode}) {
        GlobalUnlock(memory);
        GlobalFree(memory);
    }
}
