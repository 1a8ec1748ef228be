/*
 * Carries out the file methods that scripts call, by looking the name up in two tables. The
 * writing methods come first and get the caller's mayWrite check, which they ask before touching
 * the disk; the others read, build names or make file and folder objects. A method that was found
 * returns true even when its work failed, and the failure is in the result, so the caller can tell
 * it from an unknown name.
 */
#include "scripting/file_methods.h"

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/text_files.h"
#include "core/text/ansi_string.h"
#include "core/text/chars.h"
#include "core/tree/tree_node.h"
#include "interpreter/sk_method_table.h"
#include "interpreter/tree_node_executable.h"
#include "scripting/file_objects.h"

namespace {

using Arguments = skRValueArray;
using WritingMethods = skMethodTable<const MayWriteFile&>;

DiskFile FileOf(const Arguments& arguments) {
    return DiskFile(arguments[0].ToString());
}

template <typename Object>
skRValue MakeObject(const String& path) {
    return skRValue(std::make_unique<Object>(path));
}

// Lines end in CR, LF or both. An end behind the last line begins no other one.
bool ReadTextFile(const Arguments& arguments, skRValue& result) {
    // CR LF must be replaced first. If single CRs went first, each CR LF would become two line
    // ends and add an empty line.
    const String text =
        ReadTextFileToString(FileOf(arguments)).Replace(u"\r\n", u"\n").Replace(u'\r', u'\n');
    auto lines = std::make_unique<TreeNode>();
    // The text "a\n\nb\n" gives the three lines "a", "" and "b": after the last end start is 5,
    // the length, and the loop stops. An empty text gives no lines.
    for (int start = 0; start < text.Length();) {
        int end = text.FindFirst(u'\n', start);
        if (end < 0) end = text.Length();
        lines->AddChild(String(), String(text.Chars() + start, end - start));
        start = end + 1;
    }
    result = skRValue(std::make_unique<TreeNodeExecutable>(std::move(lines), false));
    return true;
}

bool CreateTextFile(const MayWriteFile& mayWrite, const Arguments& arguments, skRValue& result) {
    const DiskFile file = FileOf(arguments);
    // Each step runs only if the one before succeeded, so a refused file gets neither a folder nor
    // an empty text.
    result = mayWrite(file, FileChange::Emptied) && file.GetParent().EnsureExists() &&
             WriteAnsiTextFile(file, String());
    return true;
}

// A file that has text keeps its encoding, whatever the script asks for.
template <bool AddsLineEnd>
bool AppendText(const MayWriteFile& mayWrite, const Arguments& arguments, skRValue& result) {
    const DiskFile file = FileOf(arguments);
    result = false;
    // Refusal is an answer of false, not an unknown method, hence the return of true.
    if (!mayWrite(file, FileChange::Continued)) return true;
    const String text = arguments[1].ToString();
    const FileTextForm form = GetFileTextForm(file);
    const bool wantsUnicode = arguments.Count() < 3 || arguments[2].ToBool();
    // A file of form None goes by the third argument, which counts as true when it is left out, so
    // it becomes UTF-16 by default.
    const bool isUtf16 =
        form == FileTextForm::Utf16 || (form == FileTextForm::None && wantsUnicode);
    constexpr int ansiPage = 0, utf8Page = -1;
    result = isUtf16 ? AppendUnicodeText(file, text, AddsLineEnd)
                     : AppendAnsiText(file, AnsiString(text, wantsUnicode ? utf8Page : ansiPage),
                                      AddsLineEnd);
    return true;
}

bool MakeSafeFileName(const Arguments& arguments, skRValue& result) {
    String safe;
    // Other characters are dropped, not replaced: "No. 5/a" becomes "No5a". Different names can
    // thus become equal, and a name without any kept character becomes empty.
    for (const WChar unit : arguments[0].ToString())
        if (IsLetterChar(unit) || IsDigitChar(unit) || unit == u'-' || unit == u'_') safe += unit;
    result = safe;
    return true;
}

template <SpecialFolder Id>
bool GetSpecialFolder(const Arguments&, skRValue& result) {
    result = MakeObject<FolderObject>(DiskFolder::GetSpecialFolder(Id).GetPathString());
    return true;
}

} // namespace

bool CallFileMethod(const String& name, const skRValueArray& arguments, skRValue& result,
                    const MayWriteFile& mayWrite) {
    constexpr int anyNumber = WritingMethods::kAnyNumber;
    // The tables are built once, at the first call, so mayWrite is handed over with each call and
    // not stored in them. The two numbers bound the count of arguments.
    static const WritingMethods writing = {
        {u"CreateTextFile", {1, 1, CreateTextFile}},
        {u"AppendTextFile", {2, anyNumber, AppendText<false>}},
        {u"AppendLineToFile", {2, anyNumber, AppendText<true>}},
    };
    static const skMethodTable<> methods = {
        {u"ReadTextFile", {1, anyNumber, ReadTextFile}},
        {u"MakeSafeFileName", {1, 1, MakeSafeFileName}},
        {u"FileExists",
         {1, 1,
          [](const Arguments& given, skRValue& answer) {
              answer = FileOf(given).Exists();
              return true;
          }}},
        {u"GetFile",
         {1, 1,
          [](const Arguments& given, skRValue& answer) {
              answer = MakeObject<FileObject>(given[0].ToString());
              return true;
          }}},
        {u"GetFolder",
         {1, 1,
          [](const Arguments& given, skRValue& answer) {
              answer = MakeObject<FolderObject>(given[0].ToString());
              return true;
          }}},
        {u"GetDocumentsFolder", {0, anyNumber, GetSpecialFolder<SpecialFolder::Documents>}},
        {u"GetUserApplicationDataFolder",
         {0, anyNumber, GetSpecialFolder<SpecialFolder::ApplicationData>}},
    };
    return writing.Call(name, mayWrite, arguments, result) || methods.Call(name, arguments, result);
}
