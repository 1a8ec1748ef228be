/*
 * Starts a shell with awkward arguments and looks up entry points in loaded libraries. The started
 * program runs on its own, so its result is awaited through the file it writes.
 */
#include "core/system/desktop_open.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "core/files/disk_file.h"
#include "core/system/dynamic_library.h"
#include "core/text/ansi_string.h"
#include "core/text/string_list.h"
#include "support/program_folder.h"

namespace {

TEST(StartProgram, PassesArgumentsAsTheyAre) {
    const DiskFile file = DiskFile::CreateTemporary();
    // Blanks, a semicolon, a substitution and both quotes would each come out differently if the
    // arguments passed through another shell.
    const String text = u"a b; $(c) '\"";
    EXPECT_TRUE(StartProgram(
        u"sh", StringList{u"-c", u"printf %s \"$1\" > \"$2\"", u"sh", text, file.GetPath()}));
    // The start doesn't wait for the end, so the size is polled for up to 5 seconds. The text is
    // plain ASCII, so its length is also its size in bytes.
    for (int waited = 0; waited < 500 && file.GetSize() < text.Length(); ++waited)
        usleep(10'000);
    EXPECT_EQ(file.ReadAnsiText(), AnsiString(text, -1));
    file.Delete();
    EXPECT_FALSE(StartProgram(u"no-such-program", StringList()));
}

TEST(DynamicLibrary, FindsEntryPoints) {
    const DynamicLibrary library{DiskFile(String::FromUtf8(ProgramFile("libvlmcore.so").c_str()))};
    ASSERT_TRUE(library.IsLoaded());
    EXPECT_TRUE(library.GetEntryPoint("crc32")); // of a library that it needs itself
    EXPECT_FALSE(library.GetEntryPoint("NoSuchEntry"));
    // A library that can't be loaded leaves an object to ask, not an exception.
    EXPECT_FALSE(DynamicLibrary(DiskFile(u"/none.so")).IsLoaded());
}

} // namespace
