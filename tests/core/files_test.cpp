// Paths, files and folders.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <memory>

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/file_name.h"
#include "core/files/file_operations.h"
#include "core/files/file_stamp.h"
#include "core/files/file_types.h"
#include "core/files/name_lock.h"
#include "core/files/new_file.h"
#include "core/files/text_files.h"
#include "core/test_home.h"
#include "core/text/ansi_string.h"
#include "core/text/os_text.h"
#include "core/text/string_list.h"

namespace {

// Each test has an empty folder of its own.
class Files : public testing::Test {
protected:
    Files() {
        // mkdtemp replaces the six X in place, so the array must be writable and every test gets
        // another name.
        char path[] = "/tmp/vellomar-files-XXXXXX";
        folder = DiskFolder(OsText::ToString(mkdtemp(path)));
    }
    // Takes subfolders, links and pipes along, which tests leave behind.
    ~Files() override {
        const std::string command = std::string("rm -rf ") + OsText(folder.GetPath()).Chars();
        EXPECT_EQ(system(command.c_str()), 0);
    }

    // Fails the test at once if the file can't be written, so callers may rely on it being there.
    DiskFile Make(const String& name, const char* text = "x") {
        const DiskFile file(folder, name);
        EXPECT_TRUE(WriteAnsiStringToFile(file, text));
        return file;
    }

    DiskFolder folder;
};

TEST(FileName, SplitsPaths) {
    // Only the last dot of the name starts the extension, and dots in folders don't count. A
    // backslash parts folders only in Windows paths: after a leading slash it is an ordinary
    // character of the name.
    const struct {
        const WChar *path, *drive, *folder, *name, *extension;
    } cases[] = {
        {u"/home/me/Song.old.vlm", u"", u"/home/me/", u"Song.old", u".vlm"},
        {u"/a.b/Song", u"", u"/a.b/", u"Song", u""},
        {u"Song.vlm", u"", u"", u"Song", u".vlm"},
        {u"/odd\\name.txt", u"", u"/", u"odd\\name", u".txt"},
        {u"C:\\Scores\\Song.vlm", u"C:", u"\\Scores\\", u"Song", u".vlm"},
        {u"\\\\server\\scores\\Song.vlm", u"", u"\\\\server\\scores\\", u"Song", u".vlm"},
    };
    for (const auto& each : cases) {
        const PathParts parts = SplitPath(each.path);
        EXPECT_EQ(parts.drive, each.drive);
        EXPECT_EQ(parts.folder, each.folder);
        EXPECT_EQ(parts.name, each.name);
        EXPECT_EQ(parts.extension, each.extension);
        // Nothing may get lost in splitting, so the parts give the same path again.
        EXPECT_EQ(parts.Join(), each.path);
    }
}

TEST(FileName, MakesPathsCanonical) {
    // Doubled slashes, single dots and a closing slash go, and ".." takes the element before it
    // along but never leads above the root. Windows paths and the empty one stay as they are.
    const struct {
        const WChar *path, *canonical;
    } cases[] = {{u"/a//b/./c/../d/", u"/a/b/d"},
                 {u"/../..", u"/"},
                 {u"C:\\Scores\\..\\x", u"C:\\Scores\\..\\x"},
                 {u"", u""}};
    for (const auto& each : cases)
        EXPECT_EQ(FileName::Canonical(each.path), each.canonical);
    // A relative path is completed with the current folder.
    EXPECT_EQ(FileName::Canonical(u"x/Song.vlm"), FileName::Canonical(u".") + u"/x/Song.vlm");
}

TEST_F(Files, NamesAreOneElementBelowTheirFolder) {
    // Slashes in a name become blanks, so a name can't lead into another folder. A bare ".." has
    // nothing to replace and gives no file at all.
    EXPECT_EQ(DiskFile(folder, u"../Song 1/2", u"vlm").GetName(), u".. Song 1 2.vlm");
    EXPECT_FALSE(DiskFile(folder, u"..").IsSet());
    EXPECT_FALSE(DiskFile(DiskFolder(), u"Song").IsSet());
    // The extension is added to the name, whose own dot stays part of it.
    const DiskFile song(folder, u"Song.old", u"vlm");
    EXPECT_EQ(song.GetNameWithoutExtension(), u"Song.old");
    EXPECT_EQ(song.GetExtension(), u"vlm");
    EXPECT_EQ(song.GetParent(), folder);
    EXPECT_EQ(DiskFolder(u"/").GetParent().GetPath(), u"/");
    // The 200 accented letters take 400 bytes in UTF-8, while Linux file systems commonly allow
    // 255 for a name. It has to be shortened before the extension, and each forbidden character
    // becomes a blank.
    DiskFile illegal(folder, u"What? \"a*b\"" + String(u'\u00E9', 200), u"vlm");
    illegal.MakeLegalName();
    EXPECT_TRUE(illegal.GetName().StartsWith(u"What   a b "));
    EXPECT_EQ(illegal.GetExtension(), u"vlm");
    EXPECT_TRUE(WriteAnsiStringToFile(illegal, "fits"));
}

TEST_F(Files, UrlsKeepEveryName) {
    // 0xE9 alone is no UTF-8, as in names from an old disk.
    const String name = OsText::ToString("100% \xC3\xA9t\xE9 #1?.vlm");
    const DiskFile file = Make(name);
    EXPECT_TRUE(file.GetUrl().EndsWith(u"/100%25%20%C3%A9t%E9%20%231%3F.vlm"));
    // The constructor takes a URL as well as a path.
    const DiskFile again(file.GetUrl());
    EXPECT_EQ(again, file);
    EXPECT_TRUE(again.Exists());
    // Listing the folder must give the same string for the odd byte, or the two would not be
    // equal.
    ASSERT_EQ(folder.ListFiles().size(), 1u);
    EXPECT_EQ(folder.ListFiles()[0], file);
}

TEST_F(Files, NeverReplaceWithoutLeave) {
    DiskFile a = Make(u"a.txt", "A");
    const DiskFile b = Make(u"b.txt", "B");
    // The target exists, so both are refused and b keeps its text until leave is given by the true
    // below.
    EXPECT_FALSE(a.Rename(u"b.txt"));
    EXPECT_FALSE(a.CopyTo(b));
    EXPECT_EQ(b.ReadAnsiText(), "B");
    EXPECT_TRUE(a.CopyTo(b, true));
    EXPECT_EQ(b.ReadAnsiText(), "A");
    EXPECT_TRUE(a.Rename(u"c.txt"));
    // Renaming changes the object too, so it goes on standing for the same file.
    EXPECT_EQ(a.GetName(), u"c.txt");
    EXPECT_TRUE(a.Exists());
    EXPECT_TRUE(a.SetExtension(u"md", true));
    EXPECT_TRUE(DiskFile(folder, u"c.md").Exists());
    // The number goes before the extension, and counting starts at 2.
    EXPECT_EQ(DiskFile::MakeUnique(folder, a).GetName(), u"c 2.md");
    EXPECT_TRUE(a.Delete());
    // Deleting a missing file is a failure. Its size is then -1 and its time the largest value of
    // a signed 32-bit number.
    EXPECT_FALSE(a.Delete());
    EXPECT_EQ(a.GetSize(), -1);
    EXPECT_EQ(a.GetModificationTime(), 2147483647);
}

TEST_F(Files, FullDiskKeepsTheOldContents) {
    const DiskFile file = Make(u"settings", "old");
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit is lowered, because without special rights a lowered hard limit could
    // not be raised again. 100 bytes against a text of 1000 let the write fail midway.
    const rlimit small = {100, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    const std::string text(1000, 'n');
    const bool written = ReplaceFileContents(file.GetPath(), text.data(), text.size());
    // Put back before anything is checked, since the limit would also hit a test log that goes to
    // a file.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(written);
    EXPECT_EQ(file.ReadAnsiText(), "old");
    EXPECT_EQ(folder.ListFiles().size(), 1u); // nothing half-written stays behind
}

// A later process may have the number of the one that crashed.
TEST_F(Files, WhatACrashLeftIsNotInTheWayAndGoes) {
    const auto path = [&](const String& name) { return OsText(folder.GetPath() + u'/' + name); };
    // Makes an empty file with the given time, as age decides whether a leftover may go.
    const auto leave = [&](const String& name, time_t seconds) {
        close(open(path(name).Chars(), O_CREAT | O_WRONLY, 0600));
        const timespec times[] = {{seconds, 0}, {seconds, 0}};
        EXPECT_EQ(utimensat(AT_FDCWD, path(name).Chars(), times, 0), 0);
    };
    String next;
    {
        // A real temporary file shows how names are formed. The number after the last dash is
        // raised by one to get the name that comes next: one ending in -7 leads to -8. At the end
        // of the block the file itself is gone.
        const NewFile current(folder.GetPath() + u"/song");
        next = folder.ListFiles().at(0).GetName();
        const int dash = next.FindLast(u'-') + 1;
        next = next.First(dash) + String(next.Mid(dash).ToInt() + 1);
    }
    // Higher than the process numbers Linux gives out, so no running process has it.
    const String byNobody = u".vellomar-99999999-";
    leave(next, 1000);
    leave(byNobody + u"1", 1000);
    leave(byNobody + u"2", time(nullptr)); // perhaps of another machine, which goes on
    // Has to get past the name that is already taken, and clears up on the way.
    Make(u"song", "new");
    std::vector<String> names;
    for (const DiskFile& file : folder.ListFiles())
        names.push_back(file.GetName());
    // The old file of a missing process is gone. The fresh one stays, and so does the old one that
    // carries this running process's number.
    const std::vector<String> expected = {next, byNobody + u"2", u"song"};
    EXPECT_EQ(names, expected);
}

TEST_F(Files, ANameIsInUseOnceUntilItIsGivenBack) {
    const DiskFile song(folder, u"song");
    // Held by pointer so that it can be given up in the middle of the test.
    auto first = std::make_unique<NameLock>(song);
    EXPECT_TRUE(first->IsHeld());
    // Refused although the same process holds it: the lock is between objects, not just between
    // programs.
    EXPECT_FALSE(NameLock(song).IsHeld());
    EXPECT_TRUE(NameLock(DiskFile(folder, u"other")).IsHeld());
    first.reset();
    EXPECT_TRUE(NameLock(song).IsHeld());
}

TEST(FileStamp, TellsWhetherAFileWasWrittenSince) {
    constexpr int64_t second = 1'000'000'000;
    // Times are in nanoseconds, here 5 past a full second.
    const FileStamp before{.device = 1, .inode = 2, .size = 30, .time = 101 * second + 5};
    const struct {
        // FAT keeps times in steps of two seconds, so 101 seconds come back as 100, and the inode
        // may be new. One nanosecond later, or much earlier, means that the file was written.
        FileStamp now;
        bool isUnchanged;
    } cases[] = {
        {before, true},
        {{1, 7, 30, 100 * second}, true}, // a memory stick that was read anew
        {{1, 2, 31, before.time}, false},
        {{1, 2, 30, before.time + 1}, false},
        {{1, 2, 30, 50 * second}, false}, // an older version came back
    };
    for (const auto& each : cases)
        EXPECT_EQ(each.now.IsUnchangedSince(before), each.isUnchanged) << each.now.time;
}

TEST_F(Files, DevicesAndPipesAreNotReplaced) {
    const DiskFile pipe(folder, u"pipe");
    ASSERT_EQ(mkfifo(OsText(pipe.GetPath()).Chars(), 0600), 0);
    // Replacing would put an ordinary file in the pipe's place, and whoever waits at the other end
    // would get nothing.
    EXPECT_FALSE(ReplaceFileContents(pipe.GetPath(), "text", 4));
    EXPECT_FALSE(Make(u"file", "text").CopyTo(pipe, true));
    // Works on a copy, because renaming changes the object.
    EXPECT_FALSE(DiskFile(pipe).Rename(u"moved"));
    EXPECT_FALSE(pipe.Delete());
    struct stat status;
    ASSERT_EQ(stat(OsText(pipe.GetPath()).Chars(), &status), 0);
    EXPECT_TRUE(S_ISFIFO(status.st_mode));
}

TEST_F(Files, OnlyFilesAreRead) {
    const DiskFile pipe(folder, u"pipe");
    ASSERT_EQ(mkfifo(OsText(pipe.GetPath()).Chars(), 0600), 0);
    const DiskFile copy(folder, u"copy");
    // Opening a pipe without a writer can block for ever, and /dev/zero never ends. Both must be
    // turned down by their kind before any reading.
    for (const DiskFile& file : {pipe, DiskFile(u"/dev/zero")}) {
        TextBuffer bytes;
        EXPECT_FALSE(ReadFileBytes(file.GetPath(), bytes)); // and comes back
        EXPECT_FALSE(file.CopyTo(copy, false));
    }
    // Files in /proc give their size as 0, so a reader that trusts the size would return nothing.
    EXPECT_NE(DiskFile(u"/proc/self/status").ReadAnsiText().Length(), 0); // has no size
}

TEST_F(Files, ReadOnlyAndLinkedFiles) {
    const DiskFile file = Make(u"real", "1");
    const DiskFile link(folder, u"link");
    ASSERT_EQ(symlink("real", OsText(link.GetPath()).Chars()), 0);
    // The text goes to the file the link points to. Putting a new file in place of the link would
    // part the two.
    EXPECT_TRUE(WriteAnsiStringToFile(link, "2"));
    EXPECT_EQ(file.ReadAnsiText(), "2");
    struct stat status;
    // lstat looks at the link itself, where stat would follow it.
    ASSERT_EQ(lstat(OsText(link.GetPath()).Chars(), &status), 0);
    EXPECT_TRUE(S_ISLNK(status.st_mode));
    EXPECT_TRUE(file.Delete());
    EXPECT_TRUE(WriteAnsiStringToFile(link, "3")); // a new file where it points
    EXPECT_EQ(file.ReadAnsiText(), "3");
    EXPECT_TRUE(file.SetReadOnly(true));
    stat(OsText(file.GetPath()).Chars(), &status);
    // None of owner, group and others may write.
    EXPECT_FALSE(status.st_mode & 0222);
    EXPECT_TRUE(file.SetReadOnly(false));
}

// Others of the group can write it after somebody saved it.
TEST_F(Files, AReplacedFileKeepsItsGroup) {
    const DiskFile file = Make(u"shared", "1");
    const OsText path(file.GetPath());
    // The first call only counts, and a failure counts as no groups.
    std::vector<gid_t> groups(static_cast<size_t>(std::max(getgroups(0, nullptr), 0)));
    groups.resize(static_cast<size_t>(getgroups(static_cast<int>(groups.size()), groups.data())));
    // A new file commonly gets this group anyway, so it would show nothing. Root may give a file
    // to any group and takes the next number, even if no such group exists.
    std::erase(groups, getegid());
    if (geteuid() == 0) groups.push_back(getegid() + 1);
    if (groups.empty()) GTEST_SKIP() << "this user has one group";
    // An owner of -1 means that the owner stays.
    ASSERT_EQ(chown(path.Chars(), static_cast<uid_t>(-1), groups[0]), 0);
    // Set explicitly, as the umask often takes the group's right to write from a new file.
    ASSERT_EQ(chmod(path.Chars(), 0664), 0);
    EXPECT_TRUE(WriteAnsiStringToFile(file, "2"));
    struct stat status;
    ASSERT_EQ(stat(path.Chars(), &status), 0);
    EXPECT_EQ(status.st_gid, groups[0]);
    EXPECT_EQ(status.st_mode & 0777, 0664U);
}

TEST_F(Files, CollectsEveryFileOnce) {
    const DiskFolder deep(DiskFolder(folder, u"sub"), u"deeper");
    ASSERT_TRUE(deep.EnsureExists());
    ASSERT_TRUE(WriteAnsiStringToFile(DiskFile(deep, u"z.VLM"), ""));
    Make(u"a.vlm");
    Make(u"b.txt");
    // Points from "deeper" back to "sub", so a search that followed links would go round and meet
    // z.VLM again and again.
    ASSERT_EQ(symlink("..", OsText(deep.GetPath() + u"/round").Chars()), 0);
    FileNameList files;
    DiskFolder::CollectFiles(folder.GetPath(), u"vlm", files);
    // The extension is compared without regard to case, and files of a folder come before those of
    // its subfolders.
    ASSERT_EQ(files.Count(), 2);
    EXPECT_EQ(files[0].ToString(), folder.GetPath() + u"/a.vlm");
    EXPECT_EQ(files[1].ToString(), deep.GetPath() + u"/z.VLM");
    DiskFolder::CollectFiles(folder.GetPath(), u"*", files);
    // The list already held two of these, yet there are three and not five.
    EXPECT_EQ(files.Count(), 3);
    // Unlike CollectFiles, these look only at the folder itself.
    EXPECT_EQ(folder.ListFiles(StringList{u"TXT"}).size(), 1u);
    EXPECT_EQ(folder.ListSubFolders().size(), 1u);
}

TEST(DiskFolder, FollowsTheTestHome) {
    // Must be set before the tests run, as it keeps them away from the user's real folders.
    const String home = OsText::ToString(getenv("VELLOMAR_HOME"));
    for (const auto id : {SpecialFolder::ApplicationData, SpecialFolder::Documents})
        EXPECT_TRUE(DiskFolder::GetSpecialFolder(id).GetPath().StartsWith(home));
    // An unknown number gives an unset folder instead of some other place.
    EXPECT_FALSE(DiskFolder::GetSpecialFolder(static_cast<SpecialFolder>(99)).IsSet());
    EXPECT_TRUE(DiskFolder::GetProgramFolder().Exists());
}

TEST_F(Files, TextFilesEndLinesForOtherSystems) {
    const DiskFile file(folder, u"log.txt");
    EXPECT_TRUE(AppendUnicodeText(file, u"one\r\ntwo\n\u00E9", true));
    EXPECT_TRUE(AppendUnicodeText(file, u"three", false));
    // Two bytes for each unit: one mark ahead of the text, "one" and "two" with two line-end
    // characters each, the letter with its own two, and "three" without. That makes 19 units or 38
    // bytes, so the second call must not write the mark again.
    EXPECT_EQ(file.GetSize(), 2 * (1 + 5 + 5 + 3 + 5));
    EXPECT_EQ(ReadTextFileToString(file), u"one\r\ntwo\r\n\u00E9\r\nthree");
    const DiskFile ansi(folder, u"ansi.txt");
    EXPECT_TRUE(AppendAnsiText(ansi, "one\r\ntwo\n", true));
    // A lone line feed gets its carriage return and an existing pair isn't doubled. The last pair
    // is the one asked for by true.
    EXPECT_EQ(ansi.ReadAnsiText(), "one\r\ntwo\r\n\r\n");
    // Missing folders are not created for it.
    EXPECT_FALSE(AppendAnsiText(DiskFile(u"/no such folder/x"), "x", true));
}

TEST(FileTypes, FirstEntryOfATypeGivesTheExtension) {
    RegisterFileType(u"tst", u"TEST");
    RegisterFileType(u"old", u"TEST");
    // Later extensions of the same type are still registered but don't displace the first. An
    // unknown type gives an empty string.
    EXPECT_EQ(FileTypeExtension(u"TEST"), u"tst");
    EXPECT_EQ(FileTypeExtension(u"NONE"), u"");
}

} // namespace
