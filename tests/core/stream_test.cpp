/*
 * Checks that a stream reads and writes at one shared position, that text mode writes two bytes
 * per line end, and that a failed write shows on closing at the latest.
 */
#include "core/files/stream.h"

#include <gtest/gtest.h>

#include "core/files/disk_file.h"
#include "core/files/text_file_stream.h"

namespace {

struct StreamTest : testing::Test {
    DiskFile file = DiskFile::CreateTemporary(u"bin");
    ~StreamTest() override { file.Delete(); }
};

TEST_F(StreamTest, ReadsAndWritesAnywhere) {
    Stream stream(file.GetPath(), kOpenIn | kOpenOut | kOpenBinary);
    stream.Write("0123456789", 10).Seek(2).Put('x');
    // Put at 2 moves the shared position to 3, so Get gives '3' and Tell 4.
    EXPECT_EQ(stream.Get(), '3');
    EXPECT_EQ(stream.Tell(), 4);
    stream.Put('y').Seek(-1, SeekFrom::End);
    EXPECT_EQ(stream.Get(), '9');
    EXPECT_FALSE(stream.IsAtEnd());

    char bytes[8] = {};
    stream.Seek(7).Read(bytes, 8);
    // From 7 just three of the eight bytes are left. The short read sets both end and failure, and
    // the next Seek and Read clear them.
    EXPECT_EQ(stream.CountRead(), 3u);
    EXPECT_TRUE(stream.IsAtEnd() && stream.HasFailed() && !stream.IsGood());
    stream.Seek(0).Read(bytes, 5);
    EXPECT_TRUE(stream.IsGood());
    EXPECT_EQ(std::string(bytes, 5), "01x3y");
    EXPECT_EQ(stream.Size(), 10);
    EXPECT_TRUE(stream.Close());
}

TEST_F(StreamTest, TextModeWritesLineEnds) {
    FileTextStream text(file.GetPath());
    text << "one"
         << "\n"
         << "two"
         << "\n";
    EXPECT_TRUE(text.Close());
    TextFileStream bytes(file.GetPath());
    // Two lines of three letters and two bytes of line end: 2 * 5 = 10.
    EXPECT_EQ(bytes.Size(), 10);
}

TEST(Stream, TellsWhatDidNotReachTheDisk) {
    Stream full(u"/dev/full", kOpenOut | kOpenBinary);
    full.Put('x');
    EXPECT_TRUE(full.IsGood()); // still in the buffer
    EXPECT_FALSE(full.Close());
    EXPECT_FALSE(Stream(u"/no such folder/x", kOpenOut).IsGood());
    EXPECT_FALSE(Stream(u"", kOpenIn).IsOpen());
}

} // namespace
