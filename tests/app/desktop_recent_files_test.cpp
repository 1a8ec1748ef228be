/*
 * Adds scores to the desktop's list of recent files and reads the list back from the disk. The
 * first test guards the entries of other programs and a file that is no such list; the second
 * guards a symbolic link and the permissions of the file behind it. Both use the same path in the
 * user's data folder, so each has to clear it at its end.
 */
#include "app/files/desktop_recent_files.h"

#include "core/files/disk_file.h"
#include "core/files/standard_folders.h"
#include "core/text/text_buffer.h"
#include "support/real_texts.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

TEST(DesktopRecentFiles, KeepWhatOtherProgramsSay) {
    const RealTexts texts;
    const std::filesystem::path folder(Utf8Buffer(TextRef(UserDataFolder())).Chars());
    std::filesystem::create_directories(folder);
    const std::filesystem::path path = folder / "recently-used.xbel";
    const std::string other =
        "  <bookmark href=\"file:///notes.txt\" added=\"2020-01-01T00:00:00Z\""
        " modified=\"2020-01-01T00:00:00Z\">\n  </bookmark>\n";
    // The stream is a temporary that closes at the end of the statement, so the text is on the
    // disk before the list is read.
    std::ofstream(path) << "<xbel version=\"1.0\">\n" << other << "</xbel>\n";
    const auto read = [&] {
        std::ifstream file(path);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };

    AddToDesktopRecentFiles(DiskFile(String(u"/Scores/Trio & Duo.vlm")));
    const std::string list = read();
    EXPECT_NE(list.find(other), list.npos);
    // The blanks become %20 for the address, and the ampersand becomes &amp; for the XML around
    // it.
    const size_t added = list.find("<bookmark href=\"file:///Scores/Trio%20&amp;%20Duo.vlm\"");
    EXPECT_NE(added, list.npos);
    EXPECT_LT(added, list.find("</xbel>"));
    AddToDesktopRecentFiles(DiskFile(String(u"/Scores/Trio & Duo.vlm")));
    // Only the sizes are compared, so the entry may change as long as its length stays.
    EXPECT_EQ(read().size(), list.size()) << "it is listed once";

    std::ofstream(path) << "something else";
    AddToDesktopRecentFiles(DiskFile(String(u"/Scores/Trio & Duo.vlm")));
    EXPECT_EQ(read(), "something else");
    // A file left here would make create_symlink fail in the other test.
    std::filesystem::remove(path);
}

TEST(DesktopRecentFiles, StayAsPrivateAsTheyWere) {
    using std::filesystem::perms;
    const RealTexts texts;
    const std::filesystem::path folder(Utf8Buffer(TextRef(UserDataFolder())).Chars());
    std::filesystem::create_directories(folder / "kept");
    const std::filesystem::path kept = folder / "kept/list", link = folder / "recently-used.xbel";
    std::ofstream(kept) << "<xbel version=\"1.0\">\n</xbel>\n";
    const auto length = std::filesystem::file_size(kept);
    std::filesystem::permissions(kept, perms::owner_read | perms::owner_write);
    std::filesystem::create_symlink(kept, link);

    AddToDesktopRecentFiles(DiskFile(String(u"/Scores/Trio.vlm")));
    EXPECT_TRUE(std::filesystem::is_symlink(link));
    EXPECT_GT(std::filesystem::file_size(kept), length);
    EXPECT_EQ(std::filesystem::status(kept).permissions(), perms::owner_read | perms::owner_write);
    // This removes the link itself, not the file that it points at.
    std::filesystem::remove(link);
    std::filesystem::remove_all(kept.parent_path());
}
