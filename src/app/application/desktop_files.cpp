/*
 * Puts a menu entry, a file type, icons and a blank score into the user's own folders. Each file
 * goes through one function that leaves an equal file alone and tells whether it wrote. For the
 * file type and the menu entry that answer decides whether the desktop's databases are updated, so
 * both files must be in place before the update programs start.
 */
#include "app/application/desktop_files.h"

#include "app/application/installation.h"
#include "core/files/new_file.h"
#include "core/files/standard_folders.h"
#include "core/files/text_files.h"
#include "core/system/desktop_open.h"
#include "core/text/string_list.h"
#include "core/text/text_buffer.h"
#include "gui/application/gui_application.h"

#include <cstdlib>
#include <cstring>

namespace {

// Both Exec lines have %1, which is replaced by the quoted path of the program before the entry is
// written. %F stays in the file: the desktop puts the chosen files there.
constexpr const WChar* kEntry = u"[Desktop Entry]\n"
                                u"Type=Application\n"
                                u"Name=Vellomar\n"
                                u"GenericName=Music Notation Editor\n"
                                u"Comment=Write, play and print scores\n"
                                u"Exec=%1 %F\n"
                                u"Icon=vellomar\n"
                                u"Terminal=false\n"
                                u"Categories=AudioVideo;Audio;Music;\n"
                                u"MimeType=application/x-vellomar-score;\n"
                                u"StartupWMClass=vellomar\n"
                                u"Actions=Print;\n"
                                u"\n"
                                u"[Desktop Action Print]\n"
                                u"Name=Print\n"
                                u"Exec=%1 /p %F\n";

// The type's name also stands in the MimeType line of the entry, and with a hyphen for the slash
// in the file name of its icon. The three must change together.
constexpr const WChar* kScoreType =
    u"<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
    u"<mime-info xmlns=\"http://www.freedesktop.org/standards/shared-mime-info\">\n"
    u"  <mime-type type=\"application/x-vellomar-score\">\n"
    u"    <comment>Vellomar Score</comment>\n"
    u"    <glob pattern=\"*.vlm\"/>\n"
    u"  </mime-type>\n"
    u"</mime-info>\n";

// A word of an Exec line, which is read twice: as a text of its file, and as a command.
String Quoted(const String& path) {
    String word = u"\"";
    for (const WChar unit : path) {
        // With the one added below, a backslash becomes four: the first reading leaves two, the
        // second one.
        if (unit == u'\\') word += u"\\\\\\";
        // Two backslashes go before these: the first reading leaves one, and that keeps the sign
        // from having a meaning in the command. A folder a$b is written as a\\$b.
        if (unit == u'"' || unit == u'`' || unit == u'$') word += u"\\\\";
        // A single percent sign would begin a field code such as %F, so it is doubled.
        if (unit == u'%') word += u'%';
        word += unit;
    }
    return word + u'"';
}

// True when it was not there, or another.
bool Write(const DiskFolder& folder, const WChar* name, const TextBuffer& contents) {
    const String path = DiskFile(folder, name).GetPathString();
    TextBuffer present;
    // The lengths are compared first, so memcmp does not read beyond the shorter text. A file that
    // cannot be read counts as different.
    const size_t length = contents.Length();
    if (ReadFileBytes(path, present) && present.Length() == length &&
        std::memcmp(present.Chars(), contents.Chars(), length) == 0)
        return false;
    folder.EnsureExists();
    NewFile file(path);
    // Also false when the new file cannot be written or put in place. The callers then start no
    // update, as for a file that was there already.
    return file.Write(contents.Chars(), length) && file.PutInPlace(true);
}

DiskFolder DataFolder(const WChar* name) {
    return DiskFolder(UserDataFolder() + u'/' + name);
}

// The desktop's "New Document" menu offers what lies there.
void OfferBlankScore(const DiskFolder& programFolder) {
    const DiskFolder templates(UserTemplatesFolder());
    TextBuffer blank;
    const DiskFile paper(DiskFolder(programFolder, u"Manuscript paper"), u"Blank.vlm");
    // Write would make the folder, so its existence is asked first: a user without a templates
    // folder does not get one.
    if (templates.Exists() && ReadFileBytes(paper.GetPathString(), blank))
        Write(templates, u"Vellomar Score.vlm", blank);
}

} // namespace

void RegisterWithDesktop() {
    const DiskFolder& programFolder =
        static_cast<const GuiApplication*>(GetApplication())->GetProgramFolder();
    const String program = DiskFile(programFolder, u"vellomar").GetPathString();
    const DiskFolder applications = DataFolder(u"applications");
    const DiskFolder types = DataFolder(u"mime");
    const DiskFolder icons = DataFolder(u"icons/hicolor/256x256");

    TextBuffer icon;
    const DiskFile picture(Installation::GetResourcesFolder(), u"vellomar.png");
    // One picture serves the program and its scores under two names. When it cannot be read, both
    // are left out and the rest is still registered.
    if (ReadFileBytes(picture.GetPathString(), icon)) {
        Write(DiskFolder(icons, u"apps"), u"vellomar.png", icon);
        Write(DiskFolder(icons, u"mimetypes"), u"application-x-vellomar-score.png", icon);
    }
    OfferBlankScore(programFolder);
    const bool hasNewType =
        Write(DiskFolder(types, u"packages"), u"vellomar.xml", Utf8Buffer(TextRef(kScoreType)));
    const bool hasNewEntry =
        Write(applications, u"vellomar.desktop",
              Utf8Buffer(TextRef(String(kEntry).Replace(u"%1", Quoted(program)))));
    if (std::getenv("VELLOMAR_HOME")) return; // no desktop looks there
    // The tool wants the folder above packages, not the one that holds the XML file.
    if (hasNewType) StartProgram(u"update-mime-database", StringList{types.GetPathString()});
    if (hasNewEntry)
        StartProgram(u"update-desktop-database", StringList{applications.GetPathString()});
}
