/*
 * Checks a printer setup and the surface that prints with it: which printer is chosen, how paper
 * and copies pass between PrintSetup and DevicePrintSettings, and how a document runs from
 * StartPage through EndPage to EndDoc. A surface takes its setup when constructed and its file
 * through SetOutput before the first page. Failures come back as false, and some also reach a
 * handler registered for the duration of the test.
 */
#include "core/logging/exceptions.h"
#include "core/text/text.h"
#include "graphics/printing/print_setup.h"
#include "graphics/printing/print_surface.h"
#include "platform/gdi.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

class RecordingHandler : public PrinterErrorHandler {
public:
    void Handle(int, const char* message, SourcePosition) override { last = message; }
    std::string last;
};

} // namespace

TEST(PrintSetup, TellsWhatThePrinterIs) {
    PrintSetup setup;
    EXPECT_TRUE(setup.IsPdfPrinter());
    EXPECT_TRUE(setup.IsFilePrinter());
    setup.SetOrientation(2);
    EXPECT_FALSE(setup.IsLandscape());
    setup.SetOrientation(1);
    const PrintSetup copy = setup;
    EXPECT_TRUE(copy.IsLandscape());
    int width = 0, length = 0;
    // Landscape does not swap the two: the width stays 2100 and the length 2970.
    copy.GetPaperSize(width, length);
    EXPECT_EQ(width, 2100);
    EXPECT_EQ(length, 2970);
    setup.Reset();
    EXPECT_FALSE(setup.IsFilePrinter());
    String port;
    EXPECT_THROW(setup.CreatePrinterDC(port), Exception);
}

// Without a print service there is the PDF alone, and nobody waits for more.
TEST(PrintSetup, ChoosesAmongThePrintersThatThereAre) {
    PrintSetup setup;
    const std::vector<String> names = PrintSetup::GetPrinterNames();
    ASSERT_EQ(names.size(), 1u);
    // A name that is not in the list is refused and leaves the chosen device as it was.
    EXPECT_FALSE(setup.ChoosePrinter(u"Laser"));
    EXPECT_EQ(setup.GetDeviceName(), names[0]);
    EXPECT_TRUE(setup.ChoosePrinter(names[0]));
    EXPECT_TRUE(setup.IsPdfPrinter());
}

TEST(PrintSetup, APdfHasTheSizeOfTheScoresPage) {
    PrintSetup setup;
    DevicePrintSettings settings;
    settings.hasOrientation = settings.isLandscape = true;
    settings.paperWidth = 3000;
    settings.paperLength = 2000;
    setup.WriteDeviceSettings(settings, {});
    const PrintSurface surface(setup);
    double mmX = 0, mmY = 0;
    int width = 0, height = 0;
    surface.GetPixelSize(mmX, mmY, width, height);
    // The settings count tenths of a millimetre, so 3000 must come back as 300 mm, whatever the
    // resolution.
    EXPECT_NEAR(width * mmX, 300, 0.1);
    EXPECT_NEAR(height * mmY, 200, 0.1);
}

TEST(PrintSetup, PaperIsAtMostAsLargeAsPrintersCanBeTold) {
    PrintSetup setup;
    setup.LoadDefaultPrinter();
    float width = 6600, length = 9300; // mm
    setup.FindPaper(width, length);
    // Tenths of a millimetre in a signed 16-bit field end at 32767, so both sides are cut to about
    // 3276.7 mm.
    EXPECT_NEAR(width, 3276, 2);
    EXPECT_NEAR(length, 3276, 2);
}

TEST(PrintSetup, EitherThePrinterOrTheProgramMakesCopies) {
    PrintSetup setup;
    DevicePrintSettings settings;
    PrintDialogOptions options;
    options.isUsed = true;
    options.copies = 3;
    EXPECT_TRUE(setup.ReadDeviceSettings(settings, options));
    EXPECT_EQ(settings.copies, 3);
    // The printer makes all three, so the program prints once; three from each would give nine.
    EXPECT_EQ(settings.programCopies, 1);
    // The same options read into the same settings again answer false.
    EXPECT_FALSE(setup.ReadDeviceSettings(settings, options));
}

TEST(PrintSurface, PrintsAndReportsFailures) {
    const char* home = std::getenv("VELLOMAR_HOME");
    const std::filesystem::path folder = home ? home : "/tmp/vellomar-test-home";
    std::filesystem::create_directories(folder);
    const std::filesystem::path file = folder / "surface.pdf";

    RecordingHandler handler;
    SetPrinterErrorHandler(&handler);
    const PrintSetup setup;
    {
        PrintSurface surface(setup);
        // No document is open yet: EndDoc fails, but without telling the handler.
        EXPECT_FALSE(surface.EndDoc());
        EXPECT_EQ(handler.last, "");
        surface.SetOutput(String(file.c_str()));
        EXPECT_TRUE(surface.StartPage());
        surface.FillRect(RECT{1000, 1000, 2000, 2000}, 0);
        EXPECT_TRUE(surface.EndPage());
        EXPECT_TRUE(surface.EndDoc());
    }
    EXPECT_GT(std::filesystem::file_size(file), 500u);
    PrintSurface nowhere(setup);
    nowhere.SetOutput(u"/no/such/folder/a.pdf");
    // StartPage opens the document itself, so an output that cannot be created fails here.
    EXPECT_FALSE(nowhere.StartPage());
    EXPECT_EQ(handler.last, "StartDoc failed");
    // The handler lives in this function, so the registered pointer must be withdrawn before it
    // goes.
    SetPrinterErrorHandler(nullptr);
}
