/*
 * Builds small TIFF files byte by byte, writes them to disk and reads them back with ReadTiffFile.
 * TiffWriter lays out header, directory, outside values and pixels at fixed places; Read() saves
 * its bytes and returns the picture, or nothing if the reader refuses it. Size and number of rows
 * are given separately, so a file can claim more than it holds.
 */
#include "core/files/disk_file.h"
#include "core/text/text.h"
#include "graphics/tiff_file.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <vector>

namespace {

// Little-endian, one strip of plain RGB: the upper half red, the lower blue.
class TiffWriter {
public:
    std::vector<uint8_t> bytes;

    TiffWriter(uint32_t width, uint32_t height, uint32_t rowsWritten, uint32_t dotsPerInch) {
        // Entries stand in ascending order of tag, as TIFF requires. Values too long for the four
        // bytes of an entry, the three depths and the fractions, are given by their place in the
        // file.
        const std::vector<std::vector<uint32_t>> entries = {
            // tag, type (3: 16 bits, 4: 32 bits, 5: a fraction), count, value or place
            {256, 4, 1, width},       {257, 4, 1, height},        {258, 3, 3, kDepths},
            {259, 3, 1, 1},           {262, 3, 1, 2},             {273, 4, 1, kPixels},
            {277, 3, 1, 3},           {278, 4, 1, height},        {279, 4, 1, width * height * 3},
            {282, 5, 1, kResolution}, {283, 5, 1, kResolution},   {296, 3, 1, 2}};
        for (const char c : {'I', 'I', '*', '\0'})
            bytes.push_back(static_cast<uint8_t>(c));
        Put(8, 4);
        Put(static_cast<uint32_t>(entries.size()), 2);
        for (const auto& entry : entries) {
            Put(entry[0], 2);
            Put(entry[1], 2);
            Put(entry[2], 4);
            Put(entry[3], 4);
        }
        Put(0, 4);
        // Fills up with zeros to the next fixed place. The directory ends at 8 + 2 + 12 * 12 + 4 =
        // 158; with more than 15 entries it would pass 200 and be cut here.
        bytes.resize(kDepths);
        for (int i = 0; i < 3; ++i)
            Put(8, 2);
        bytes.resize(kResolution);
        Put(dotsPerInch, 4);
        Put(1, 4);
        bytes.resize(kPixels);
        for (uint32_t row = 0; row < rowsWritten; ++row)
            for (uint32_t column = 0; column < width; ++column)
                Put(row < height / 2 ? 0x0000FF : 0xFF0000, 3);
    }

private:
    static constexpr uint32_t kDepths = 200;
    static constexpr uint32_t kResolution = 208;
    static constexpr uint32_t kPixels = 216;

    void Put(uint32_t value, int count) {
        for (int i = 0; i < count; ++i)
            bytes.push_back(static_cast<uint8_t>(value >> 8 * i));
    }
};

std::optional<TiffPicture> Read(const std::vector<uint8_t>& bytes) {
    const char* const home = std::getenv("VELLOMAR_HOME");
    const std::filesystem::path folder = home ? home : "/tmp/vellomar-test-home";
    std::filesystem::create_directories(folder);
    const std::string path = folder / "picture.tif";
    // The stream is a temporary, closed at the end of this statement, so the file is complete
    // before it is read.
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(bytes.data()),
               static_cast<std::streamsize>(bytes.size()));
    return ReadTiffFile(DiskFile(String::FromUtf8(path.c_str())));
}

TEST(TiffFile, IsReadFromTheTopDownWithItsSize) {
    const auto picture = Read(TiffWriter(60, 30, 30, 300).bytes);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, 60U);
    ASSERT_EQ(picture->pixels.Count(), 1800);
    EXPECT_EQ(picture->pixels[0], 0xFF0000U);
    EXPECT_EQ(picture->pixels[1799], 0x0000FFU);
    // Density is in dots per millimetre: 60 dots at 300 per inch are 0.2 inch, or 5.08 mm.
    EXPECT_NEAR(60 / picture->xDensity, 5.08, 0.001);
    EXPECT_NEAR(30 / picture->yDensity, 2.54, 0.001);
}

TEST(TiffFile, DamagedFilesAreNoPictures) {
    EXPECT_FALSE(Read(TiffWriter(60, 30, 11, 300).bytes));      // cut off
    EXPECT_FALSE(Read(TiffWriter(100000, 100000, 0, 300).bytes)); // more than memory holds
    EXPECT_FALSE(Read({'I', 'I', '*', 0}));
    EXPECT_FALSE(ReadTiffFile(DiskFile(u"/no/such/file.tif"_s)));
}

} // namespace
