/*
 * These functions tell where a user's files go, and each call reads the environment anew. A folder
 * below the test's home comes first in all of them; otherwise data and settings follow their own
 * variables, while documents and templates come from the desktop's list in the settings folder,
 * and a folder for all users is fixed.
 */
#include "core/files/standard_folders.h"

#include <cstdlib>

#include "core/files/text_files.h"
#include "core/text/os_text.h"

namespace {

String Variable(const char* name) {
    const char* value = getenv(name);
    return value ? OsText::ToString(value) : String();
}

String Home() {
    const String home = Variable("HOME");
    return home.IsEmpty() ? String(u"/") : home;
}

// The folder in the test's home, or the one that the variable names, or its usual place below the
// user's home.
String Folder(const WChar* inTestHome, const char* variable, const WChar* usual) {
    const String testHome = Variable("VELLOMAR_HOME");
    if (testHome.IsNotEmpty()) return testHome + inTestHome;
    const String named = Variable(variable);
    // With the variable set to "/x" the answer is "/x"; with "x" it is the usual folder below
    // Home().
    return named.At(0) == u'/' ? named : Home() + usual; // relative ones are to be ignored
}

// From a line like XDG_DOCUMENTS_DIR="$HOME/Documents"; empty when there is none.
String FolderOfDesktop(const WChar* name) {
    TextBuffer bytes;
    if (!ReadFileBytes(UserSettingsFolder() + u"/user-dirs.dirs", bytes)) return String();
    const String settings = OsText::ToString(bytes.Chars());
    const String line = String(u"\n") + name + u"=\"";
    // The line feed put before the settings lets their first line match too, and a line that
    // begins with # does not.
    const int key = (u"\n" + settings).Find(line);
    if (key < 0) return String();
    // Places in settings are one lower than in the text searched: for XDG_DOCUMENTS_DIR on the
    // first line, key is 0, line has 20 units and the value starts at 19.
    const int start = key + line.Length() - 1;
    const int end = settings.FindFirst(u'"', start);
    return end < 0 ? String() : settings.Mid(start, end - start).Replace(u"$HOME", Home());
}

} // namespace

String UserDataFolder() {
    return Folder(u"/data", "XDG_DATA_HOME", u"/.local/share");
}
String UserSettingsFolder() {
    return Folder(u"/settings", "XDG_CONFIG_HOME", u"/.config");
}

String UserDocumentsFolder() {
    const String testHome = Variable("VELLOMAR_HOME");
    if (testHome.IsNotEmpty()) return testHome + u"/documents";
    const String documents = FolderOfDesktop(u"XDG_DOCUMENTS_DIR");
    return documents.At(0) == u'/' ? documents : Home();
}

String UserTemplatesFolder() {
    const String testHome = Variable("VELLOMAR_HOME");
    return testHome.IsNotEmpty() ? testHome + u"/templates" : FolderOfDesktop(u"XDG_TEMPLATES_DIR");
}

String AllUsersFolder() {
    const String testHome = Variable("VELLOMAR_HOME");
    return testHome.IsEmpty() ? String(u"/usr/local/share") : testHome + u"/all-users";
}
