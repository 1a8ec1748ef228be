/*
 * Tests stored settings on three levels: single registry values, trees of settings in a user's and
 * a machine's store, and diagnostics options with a fallback. What is written outlasts the object
 * that wrote it, so each registry test takes a key of its own from KeyOf. The tests of trees save
 * through one object and look at the result through another or in the file itself, which shows
 * what was stored rather than what was still in memory.
 */
#include "core/settings/settings.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/file_name.h"
#include "core/files/standard_folders.h"
#include "core/files/text_files.h"
#include "core/logging/errors.h"
#include "core/settings/configuration_file.h"
#include "core/test_home.h"
#include "core/tree/tree_node.h"

namespace {

constexpr String kMaker = u"Vellomar Software"_s;

Registry& User() {
    return Registry::Of(RegistryRoot::CurrentUser);
}

String KeyOf(const WChar* test) {
    return String(u"Software\\Test\\") + test;
}

TEST(Registry, NamesIgnoreCaseAndKeepTheirSpelling) {
    const String key = KeyOf(u"Names");
    EXPECT_TRUE(User().WriteValue(key, u"InstallDir", RegistryValue::OfText(u"/opt")));
    String value;
    // The key in capitals with a backslash at its end and the name in small letters must lead to
    // the same value.
    EXPECT_TRUE(
        ReadRegistryString(RegistryRoot::CurrentUser, key.ToUpper() + u"\\", u"installdir", value));
    EXPECT_EQ(value, u"/opt");
    // The name comes back as it was written, not as it was asked for.
    EXPECT_EQ(User().ValueNames(key), std::vector<String>{u"InstallDir"});
    EXPECT_FALSE(ReadRegistryString(RegistryRoot::LocalMachine, key, u"InstallDir", value));
}

TEST(Registry, KeepsEveryTypeOfValue) {
    const String key = KeyOf(u"Types");
    // Text that looks like a number must come back as text; 0xFFFFFFFF is the largest 32-bit
    // number, and the bytes include a zero.
    const RegistryValue values[] = {
        RegistryValue::OfText(u""), RegistryValue::OfText(u"number:5"), RegistryValue::OfText(u"7"),
        RegistryValue::OfNumber(0xFFFFFFFF), RegistryValue::OfBytes({0, 255})};
    for (const RegistryValue& value : values) {
        // All values go under one name, so each overwrites the type of the one before as well as
        // its content.
        EXPECT_TRUE(User().WriteValue(key, u"", value));
        RegistryValue found;
        EXPECT_TRUE(User().ReadValue(key, u"", found));
        EXPECT_EQ(found.type, value.type);
        EXPECT_EQ(found.text, value.text);
        EXPECT_EQ(found.number, value.number);
        EXPECT_EQ(found.bytes, value.bytes);
    }
}

TEST(Registry, DeletesKeysWithAllBelow) {
    const String key = KeyOf(u"Deleted");
    User().WriteValue(key + u"\\Shell\\open", u"", RegistryValue::OfText(u"command"));
    EXPECT_EQ(User().KeyNames(key), std::vector<String>{u"Shell"});
    // The key goes together with open below it. A second call finds nothing and returns false, and
    // the parent key stays.
    EXPECT_TRUE(User().DeleteKey(key + u"\\Shell"));
    EXPECT_FALSE(User().DeleteKey(key + u"\\Shell"));
    EXPECT_TRUE(User().HasKey(key));
    EXPECT_FALSE(User().HasKey(key + u"\\Shell\\open"));
}

TEST(Registry, SeesWhatAnotherProgramWrites) {
    const String key = KeyOf(u"Shared");
    User().WriteValue(key, u"Mine", RegistryValue::OfNumber(1));
    const pid_t other = fork();
    // The child leaves by _exit, which skips the exit handlers it inherited, and turns a
    // successful write into status 0.
    if (other == 0) _exit(!User().WriteValue(key, u"Theirs", RegistryValue::OfNumber(2)));
    // Not 0, so that a waitpid that fails cannot pass for success.
    int status = -1;
    waitpid(other, &status, 0);
    EXPECT_EQ(status, 0);
    // This process has known the key since before the fork; writing back its old copy would lose
    // Theirs.
    User().WriteValue(key, u"Mine", RegistryValue::OfNumber(3));
    EXPECT_EQ(User().ValueNames(key), (std::vector<String>{u"Mine", u"Theirs"}));
}

TEST(Settings, StoresKeepSections) {
    {
        SettingsStorePair settings(kMaker, u"Sections");
        // The section must not be there yet, so the test needs a home that no earlier run has
        // filled.
        EXPECT_FALSE(settings.FindUser(u"RecentFiles"));
        TreeNode recent(u"RecentFiles");
        recent.AddChild(u"File", u"/a.vlm");
        recent.AddChild(u"File", u"/b.vlm");
        settings.PutUser(recent);
        // The second put replaces the first: the parent has one child below, not two.
        settings.PutUser(recent);
        settings.PutMachine(TreeNode(u"Paths"));
        EXPECT_TRUE(settings.Save());
    }
    // The first pair is gone by now, so this one has to read what was saved.
    SettingsStorePair settings(kMaker, u"Sections");
    ASSERT_TRUE(settings.FindUser(u"RecentFiles"));
    EXPECT_EQ(settings.FindUser(u"RecentFiles")->ChildCount(), 2);
    EXPECT_EQ(settings.FindUser(u"RecentFiles")->Parent()->ChildCount(), 1);
    EXPECT_FALSE(settings.FindUser(u"Paths"));
    EXPECT_TRUE(settings.FindMachine(u"Paths"));
}

TEST(Settings, FailedSaveKeepsThePreviousSettings) {
    TreeNodeFile settings(RegistryRoot::CurrentUser, kMaker, u"Full disk");
    settings.Root().AddChild(u"Text", u"old");
    ASSERT_TRUE(settings.Save());
    // Makes the settings longer than the 20,000 bytes that the limit below allows, so the save
    // must fail.
    settings.Root().AddChild(u"Long", String(u'x', 100'000));

    // Static, so that the hook can count without a capture; reset on the next line because a
    // static keeps its value when the test is repeated.
    static int errors;
    errors = 0;
    SetLogHook(
        [](LogKind kind, const String&, SourcePosition) { errors += kind == LogKind::Error; });
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Lowers the soft limit alone. With the hard one unchanged the process may raise it again.
    const rlimit small = {20'000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(settings.Save());
    setrlimit(RLIMIT_FSIZE, &before);
    SetLogHook(nullptr);
    EXPECT_EQ(errors, 1);

    const auto stored =
        ReadConfigurationFile(UserSettingsFolder() + u"/Vellomar Software/User settings.txt");
    ASSERT_TRUE(stored);
    // The failed save must have left the old file whole.
    EXPECT_TRUE(stored->WriteToString().Contains(u"Text \"old\""));
    EXPECT_TRUE(settings.Save());
}

TEST(Settings, DocumentsInFilesKeepTheirForm) {
    const DiskFile file = DiskFile::CreateTemporary(u"txt");
    WriteAnsiTextFile(file, u"Version \"1\"");
    TreeNodeFile document{FileName(file.GetPath())};
    EXPECT_EQ(document.Root().ValueAsInt(), 1);
    document.Root().SetInt(2);
    EXPECT_TRUE(document.Save());
    // The text written above had no line end; saving adds one.
    EXPECT_EQ(ReadTextFileToString(file), u"Version \"2\"\r\n");
    EXPECT_GT(file.GetSize(), 0);
    file.Delete();
}

TEST(Settings, DiagnosticsOptionsHaveFallbacks) {
    EXPECT_TRUE(GetDiagnosticsOption(DiagnosticsGroup::WindowsOptions, u"Wheel", true));
    const String key = u"Software\\Vellomar Software\\VellomarDiagnostics\\WindowsOptions";
    Registry::Of(RegistryRoot::LocalMachine)
        .WriteValue(key, u"Wheel", RegistryValue::OfText(u"False"));
    User().WriteValue(key, u"Size", RegistryValue::OfNumber(12));
    // The user has no Wheel, so the machine's False counts, and it beats the fallback true. In the
    // next check the number 12 counts as true.
    EXPECT_FALSE(GetDiagnosticsOption(DiagnosticsGroup::WindowsOptions, u"Wheel", true));
    EXPECT_TRUE(GetDiagnosticsOption(DiagnosticsGroup::WindowsOptions, u"Size", false));
    EXPECT_EQ(GetDiagnosticsInt(DiagnosticsGroup::WindowsOptions, u"Size", 0), 12);
}

} // namespace
