/*
 * Runs short scripts on file and folder objects and compares the text that they return. The
 * fixture makes a folder with three files, gives the scripts the globals folder, file and
 * Vellomar, and removes the folder at the end. Methods of Vellomar go through Program to
 * CallFileMethod, whose callback decides which files may be written: here all but those with the
 * extension vlm.
 */
#include "core/files/disk_file.h"
#include "scripting/file_methods.h"
#include "scripting/file_objects.h"
#include "support/read_file.h"
#include "support/script_fixture.h"

#include <filesystem>
#include <fstream>

#include <unistd.h>

namespace {

// The program's object.
class Program : public VellomarExecutable {
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override {
        return CallFileMethod(name, arguments, result, [](const DiskFile& file, FileChange) {
            return file.GetExtension() != u"vlm";
        });
    }
};

class FileObjects : public ScriptTest {
protected:
    FileObjects() {
        std::filesystem::create_directories(folder / "below");
        for (const char* name : {"Song.vlm", "below/Other.VLM", "notes.txt"})
            std::ofstream(folder / name) << "x";
        interpreter.SetGlobal(u"folder"_s, skRValue(std::make_unique<FolderObject>(
                                               String::FromUtf8(folder.c_str()))));
        interpreter.SetGlobal(u"Vellomar"_s, skRValue(std::make_unique<Program>()));
        interpreter.SetGlobal(u"file"_s, skRValue(std::make_unique<FileObject>(
                                             String::FromUtf8((folder / "Song.vlm").c_str()))));
    }
    ~FileObjects() override { std::filesystem::remove_all(folder); }

    // The process number keeps runs at the same time out of each other's folder. The initialiser
    // runs before the constructor's body, which already creates files there.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("scripts" + std::to_string(getpid()));
};

TEST_F(FileObjects, TellTheirNames) {
    EXPECT_EQ(Run("return file.Name;"), (folder / "Song").string());
    EXPECT_EQ(Run("return file.NameWithExt;"), (folder / "Song.vlm").string());
    EXPECT_EQ(Run("return file.Path;"), folder.string() + "/");
    EXPECT_EQ(Run("return file.NameNoPath & file.Type & Length(folder.Name);"),
              "SongFile" + std::to_string(folder.string().size()));
    EXPECT_EQ(Run("return file.CreationDateAndTime = \"\";"), "false");
}

TEST_F(FileObjects, FindFiles) {
    // Without a type the two vlm files count, the one in the folder below and in capitals
    // included. There is one txt file, and "*" finds all three.
    EXPECT_EQ(Run("return folder.FileCount & folder.FileCount(\"txt\") & folder.FileCount(\"*\");"),
              "213");
    EXPECT_EQ(Run("t = \"\"; for each txt f in folder { t = t & f.NameNoPath; } return t;"),
              "notes");
    // With empty brackets the name is looked up as a method and not as a property, and the error
    // message is what Run gives back.
    EXPECT_EQ(Run("folder.FileCount();"), "P::Run:0-Method FileCount not found\n");
}

TEST_F(FileObjects, WriteAndReadTexts) {
    EXPECT_EQ(Run("name = folder.Name & \"/log.txt\";"
                  "Vellomar.AppendLineToFile(name, \"Gr\u00fc\u00dfe \u6f22\");"
                  "Vellomar.AppendLineToFile(name, \"\");"
                  "Vellomar.AppendTextFile(name, \"end\");"
                  "return JoinStrings(Vellomar.ReadTextFile(name), \"|\");"),
              "Gr\u00fc\u00dfe \u6f22||end");
    const std::string bytes = ReadFile(folder / "log.txt");
    // UTF-16 with the low byte first: the mark FF FE, then "G" with a zero byte. The explicit
    // length 4 keeps that zero in the expected string.
    EXPECT_EQ(bytes.substr(0, 4), std::string("\xFF\xFEG\0", 4));
    EXPECT_EQ(bytes.find("\xFF\xFE", 2), std::string::npos) << "one mark is enough";

    EXPECT_EQ(Run("return Vellomar.AppendLineToFile(folder.Name & \"/none/log.txt\", \"x\");"),
              "false");
    EXPECT_EQ(Run("n = folder.Name & \"/new/a.txt\"; return Vellomar.CreateTextFile(n) & "
                  "Vellomar.FileExists(n) & Vellomar.FileExists(folder.Name);"),
              "truetruefalse");
    // The callback refuses vlm, so the song must keep its single "x".
    EXPECT_EQ(Run("n = file.NameWithExt; return Vellomar.CreateTextFile(n) & "
                  "Vellomar.AppendTextFile(n, \"y\");"),
              "falsefalse");
    EXPECT_EQ(ReadFile(folder / "Song.vlm"), "x");
    EXPECT_EQ(Run("return Vellomar.MakeSafeFileName(\"My Score: a-b_1/2.txt\");"),
              "MyScorea-b_12txt");
}

} // namespace
