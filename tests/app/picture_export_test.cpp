/*
 * Draws example scores through the export filters and checks the pictures against the printed
 * page, against expected colours or against an earlier drawing. The PostScript picture and the
 * printed PDF are both turned into grey pixels by outside programs, which Picture runs and reads,
 * and CountStrayInk compares them. The bitmap tests read the TIFF file back instead. Filters are
 * taken by their place in the list, 0 for PostScript and 4 for TIFF, so the tests depend on its
 * order. Files go into the folder that PictureFolder makes and removes for each test.
 */
#include "app/printing/print_job.h"
#include "core/files/disk_file.h"
#include "core/text/text.h"
#include "document/pictures/graphics_export_filter.h"
#include "document/print_settings.h"
#include "document/score.h"
#include "document/score_file.h"
#include "graphics/tiff_file.h"
#include "platform/display/control_commands.h"
#include "score/bars/bar.h"
#include "score/edit_context.h"
#include "score/housestyle/house_style.h"
#include "score/items/item.h"
#include "score/lines/line_kinds.h"
#include "score/music.h"
#include "score/painting/view_options.h"
#include "score/staves/stave.h"
#include "support/program_folder.h"
#include "support/read_file.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <vector>

namespace {

// An A4 page of 210 by 297 mm has 1240 by 1754 pixels at this resolution. That is the size given
// to gs below, so the two have to change together.
constexpr int kDpi = 150;

// A grey picture from a program that prints one.
struct Picture {
    explicit Picture(const std::string& command) {
        FILE* const pipe = popen(command.c_str(), "r");
        fscanf(pipe, "P5 ");
        // Without a comment in the header this matches nothing, and the size is read all the same.
        fscanf(pipe, "#%*[^\n] "); // some say who they are
        // The single character after 255 ends the header; if it stayed, the pixels would all stand
        // one place too far on. It is skipped and not counted, so 2 means that both sizes were
        // read.
        if (fscanf(pipe, "%d %d 255%*c", &width, &height) == 2) {
            pixels.resize(static_cast<size_t>(width * height));
            pixels.resize(fread(pixels.data(), 1, pixels.size(), pipe));
        }
        pclose(pipe);
    }
    // Outside the picture all is white like paper, so a look around a pixel at the edge needs no
    // special case.
    int At(int x, int y) const {
        if (x < 0 || y < 0 || x >= width || y >= height) return 255;
        return pixels[static_cast<size_t>(y * width + x)];
    }
    int width = 0, height = 0;
    std::vector<unsigned char> pixels;
};

// Pixels of a that are black while b is white there and all around.
int CountStrayInk(const Picture& a, const Picture& b) {
    // Greys between the two limits, as smoothing makes them, count neither as ink in a nor as
    // paper in b. A black pixel whose counterpart lies one pixel off passes, because one of the
    // nine pixels looked at in b is dark. If the nearest ink lies two pixels off, it counts.
    constexpr int black = 64, white = 224;
    int count = 0;
    for (int y = 0; y < a.height; ++y)
        for (int x = 0; x < a.width; ++x) {
            if (a.At(x, y) > black) continue;
            int darkest = 255;
            for (int dy = -1; dy <= 1; ++dy)
                for (int dx = -1; dx <= 1; ++dx)
                    darkest = std::min(darkest, b.At(x + dx, y + dy));
            count += darkest > white;
        }
    return count;
}

class PictureFolder {
protected:
    PictureFolder()
        : folder_(std::filesystem::temp_directory_path() /
                  ("pictures" + std::to_string(getpid()))) {
        std::filesystem::create_directory(folder_);
    }
    ~PictureFolder() { std::filesystem::remove_all(folder_); }

    std::string Path(const char* name) const { return folder_ / name; }

    const std::filesystem::path folder_;
};

class PictureExportTest : public testing::TestWithParam<const char*>, protected PictureFolder {};
class BitmapExportTest : public testing::Test, protected PictureFolder {};

// Another program draws the picture as the printer draws the page.
TEST_P(PictureExportTest, PostScriptLooksLikeThePrintedPage) {
    ScoreInFile file(DiskFile(String::FromUtf8(ProgramFile(GetParam()).c_str())));
    Score score(file);
    SaveGraphicsOptions& options = score.GetSaveGraphicsOptions();
    // A cropped picture would not begin at the corner of the page and could not be laid over the
    // print.
    options.isCropped = options.hasPreview = false;
    const std::string eps = Path("page.eps"), pdf = Path("page.pdf"), log = Path("log");
    FontEmbeddingErrors errors;
    MakeGraphicsExportFilters()[0]->Export(
        {score, PartSelection(), options, {}, DiskFile(String::FromUtf8(eps.c_str())), errors});
    EXPECT_TRUE(errors.empty());
    // Says where the print goes and so has to come before the job runs.
    platform::RunCommand("file " + pdf);
    PrintSettings settings;
    settings.SetRange(u"1");
    settings.SetAllPages(false);
    settings.usesColours = true;
    ASSERT_TRUE(PrintJob(score, kFullScore).Run(settings, u"Page"));

    const std::string dpi = std::to_string(kDpi), noFonts = Path("fonts.conf");
    // The unnamed stream closes at once, so the file is complete when gs reads it. It names no
    // folder with fonts.
    std::ofstream(noFonts) << "<fontconfig/>";
    const Picture print("pdftoppm -gray -singlefile -r " + dpi + " '" + pdf + "'");
    // Two blank pictures would agree in everything, so the print must hold some ink.
    ASSERT_GT(std::ranges::count_if(print.pixels, [](int p) { return p < 64; }), 1000);
    // With fonts of its own for the words, and without any.
    for (const std::string& fonts : {std::string(), "FONTCONFIG_FILE='" + noFonts + "' "}) {
        // The picture itself takes the standard output of gs, so its messages go to the error
        // output and from there into the log. That must stay empty, so even a warning fails the
        // test.
        const Picture picture(
            fonts +
            "gs -q -dSAFER -dBATCH -dNOPAUSE -sDEVICE=pgmraw -dTextAlphaBits=4 -dGridFitTT=0 "
            "-dGraphicsAlphaBits=4 -sstdout=%stderr -sOutputFile=- -g1240x1754 -r" +
            dpi + " '" + eps + "' 2>'" + log + "'");
        EXPECT_EQ(std::filesystem::file_size(log), 0u);
        // One direction finds ink that only gs draws, the other ink that it leaves out.
        EXPECT_EQ(CountStrayInk(picture, print), 0) << fonts;
        EXPECT_EQ(CountStrayInk(print, picture), 0) << fonts;
    }
}

// Whatever the size, there is nothing but paper at the edges.
TEST_F(BitmapExportTest, PagesAreWhiteUpToTheirEdges) {
    ScoreInFile file(
        DiskFile(String::FromUtf8(ProgramFile("Example Scores/Piano Sonata.vlm").c_str())));
    Score score(file);
    SaveGraphicsOptions& options = score.GetSaveGraphicsOptions();
    options.isCropped = options.isBlackAndWhite = false;
    const DiskFile tiff(String::FromUtf8(Path("page.tif").c_str()));
    FontEmbeddingErrors errors;
    for (const float scale : {0.7f, 1.0f, 1.37f, 1.473f}) {
        options.scale = scale;
        MakeGraphicsExportFilters()[4]->Export({score, PartSelection(), options, {}, tiff, errors});
        const std::optional<TiffPicture> picture = ReadTiffFile(tiff);
        ASSERT_TRUE(picture);
        const int width = static_cast<int>(picture->width), count = picture->pixels.Count();
        // These are the four corners: with a width of 100 and 14000 pixels in all, 0, 99, 13900
        // and 13999.
        for (const int pixel : {0, width - 1, count - width, count - 1})
            EXPECT_EQ(picture->pixels[pixel], GuiColors::White) << scale << ", " << pixel;
    }
}

TEST_F(BitmapExportTest, BarInformationShowsWithTheOtherViewOptions) {
    ScoreInFile file(DiskFile(String::FromUtf8(ProgramFile("Example Scores/Chorale.vlm").c_str())));
    Score score(file);
    SaveGraphicsOptions& options = score.GetSaveGraphicsOptions();
    options.isBlackAndWhite = false;
    const DiskFile tiff(String::FromUtf8(Path("page.tif").c_str()));
    // Grey has as much red as blue, so smoothed black ink gives 0, while pure blue gives 255. The
    // sign is dropped, so it does not matter which of the two stands in the higher byte.
    const auto isBlue = [](int pixel) {
        return std::abs((pixel >> 16 & 0xFF) - (pixel & 0xFF)) > 60;
    };
    for (const bool isChosen : {false, true}) {
        ViewOptions view;
        view.barInformation = isChosen;
        for (const bool looksLikeScreen : {false, true}) {
            options.looksLikeScreen = looksLikeScreen;
            FontEmbeddingErrors errors;
            MakeGraphicsExportFilters()[4]->Export(
                {score, PartSelection(), options, {}, tiff, errors, view});
            const std::optional<TiffPicture> picture = ReadTiffFile(tiff);
            ASSERT_TRUE(picture);
            // Only one of the four cases may show colour, the one where the option is chosen and
            // the picture looks like the screen.
            EXPECT_EQ(std::any_of(picture->pixels.begin(), picture->pixels.end(), isBlue),
                      isChosen && looksLikeScreen);
        }
    }
}

// Yellow notes would be white there, and a highlighted bar a black block.
TEST_F(BitmapExportTest, BlackAndWhitePicturesKeepToTheMusic) {
    ScoreInFile file(
        DiskFile(String::FromUtf8(ProgramFile("Example Scores/Piano Sonata.vlm").c_str())));
    Score score(file);
    // Leaves isBlackAndWhite as the score has it, unlike the two tests above. Each call writes
    // over the same file and returns its bytes.
    const auto draw = [&] {
        const DiskFile tiff(String::FromUtf8(Path("page.tif").c_str()));
        FontEmbeddingErrors errors;
        MakeGraphicsExportFilters()[4]->Export(
            {score, PartSelection(), score.GetSaveGraphicsOptions(), {}, tiff, errors});
        return ReadFile(Path("page.tif"));
    };
    const std::string before = draw();
    constexpr uint32_t yellow = 0xFFFF00;
    Music& music = score.GetMusic();
    for (int bar = 1; bar <= 4; ++bar)
        for (Item* const item : music.GetStaveAt(0).GetBarAt(bar)->Items())
            item->SetColour(yellow, BarEditContext(EditContext(), bar));
    LineStyle* const plain = music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffPlain);
    // The highlight covers bar 2 from its start over its full length, in all voices.
    music.GetStaveAt(0).GetBarAt(2)->AddItem(
        std::make_shared<HighLight>(0, kAllVoices, music.GetBarLength(2), plain));
    // Compares the files byte by byte; EXPECT_EQ would print their contents on a failure.
    EXPECT_TRUE(draw() == before);
}

INSTANTIATE_TEST_SUITE_P(Scores, PictureExportTest,
                         testing::Values("Example Scores/Piano Sonata.vlm",
                                         "Example Scores/Lead Sheet.vlm", "Example Scores/Song.vlm",
                                         "Example Scores/String Quartet.vlm"));

} // namespace
