/*
 * Shows the system's dialogs for opening and saving, and turns their raw buffers into files. A
 * Request holds the record together with the memory it points at, and has to live until the answer
 * is read. Each accepted answer sets the folder in which a later dialog can start; a cancelled one
 * changes nothing.
 */
#include "app/mainwindow/file_chooser.h"

#include "gui/gui_window.h"
#include "platform/dialogs.h"

namespace {

constexpr size_t kLongestAnswer = 32768; // units: room for many names

// "Scores" NUL "*.vlm;*.mid" NUL ... NUL
std::vector<WChar> MakeFilter(const FileDialogTypeList& types) {
    std::vector<WChar> filter;
    const auto append = [&filter](const String& text) {
        filter.insert(filter.end(), text.begin(), text.end());
        filter.push_back(0);
    };
    for (const FileDialogType& type : types) {
        String patterns;
        for (int i = 0; i < type.extensions.Count(); ++i) {
            if (i > 0) patterns += u';';
            // The extensions vlm and mid give "*.vlm;*.mid", while a lone "*" stays as it is and
            // matches files without an extension too.
            patterns += type.extensions[i] == u"*" ? String(u"*") : u"*." + type.extensions[i];
        }
        append(type.name);
        append(patterns);
    }
    // Each text has its own NUL already; this extra one ends the whole list.
    filter.push_back(0);
    return filter;
}

// The record of both dialogs, with the memory that it points at.
struct Request {
    // The record keeps pointers into the members below, so a Request must not be copied, and its
    // buffers must not be resized.
    Request(const GuiWindow& owner, const String& title, const DiskFolder& folder,
            const FileDialogTypeList& types, const String& name)
        : titleText(title), folderPath(folder.GetPathString()), filter(MakeFilter(types)),
          answer(kLongestAnswer) {
        std::copy(name.begin(), name.end(), answer.begin());
        record.lStructSize = sizeof(record);
        record.hwndOwner = owner.GetHandle();
        record.lpstrFilter = filter.data();
        // Counts from one, so the first type is selected.
        record.nFilterIndex = 1;
        record.lpstrFile = answer.data();
        record.nMaxFile = static_cast<DWORD>(answer.size());
        record.lpstrTitle = titleText.Chars();
        if (folderPath.IsNotEmpty()) record.lpstrInitialDir = folderPath.Chars();
    }

    String titleText;
    String folderPath;
    std::vector<WChar> filter;
    std::vector<WChar> answer;
    OPENFILENAME record{};
};

// A path, or a folder and the names of several files in it.
std::vector<DiskFile> FilesOf(const std::vector<WChar>& answer) {
    const String first(answer.data());
    std::vector<DiskFile> files;
    // Each name ends with a NUL and an empty one ends the list. With "/films", "a.mp4" and "b.mp4"
    // the names start at 7 and 13, and the NUL at 19 stops the loop.
    for (const WChar* next = answer.data() + first.Length() + 1; *next;) {
        const String name(next);
        files.push_back(DiskFile(DiskFolder(first), name));
        next += name.Length() + 1;
    }
    // A single choice comes as one full path with nothing behind it. So the result is never empty,
    // and AskForFiles can use front().
    if (files.empty()) files.push_back(DiskFile(first));
    return files;
}

} // namespace

std::vector<DiskFile> FileChooser::AskForFiles(const String& title,
                                               const FileDialogTypeList& types) {
    Request request(owner_, title, folder_, types, String());
    request.record.Flags =
        OFN_EXPLORER | OFN_FILEMUSTEXIST | OFN_HIDEREADONLY | OFN_ALLOWMULTISELECT;
    if (!GetOpenFileName(&request.record)) return {};
    std::vector<DiskFile> files = FilesOf(request.answer);
    folder_ = files.front().GetParent();
    return files;
}

FileChooser::Target FileChooser::AskForTarget(const String& title, const DiskFile& suggested,
                                              const FileDialogTypeList& types) {
    const DiskFolder folder = suggested.GetParent();
    // A suggested folder that is gone gives way to the last one used. The name is offered without
    // its extension, which the dialog adds from the default below.
    Request request(owner_, title, folder.Exists() ? folder : folder_, types,
                    suggested.GetNameWithoutExtension());
    // Has to be a variable, since the record keeps only a pointer to its characters. The list
    // needs at least one type, with at least one extension.
    const String extension = types.front().extensions[0];
    request.record.lpstrDefExt = extension.Chars();
    request.record.Flags = OFN_EXPLORER | OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST;
    if (!GetSaveFileName(&request.record)) return {};
    Target target{DiskFile(String(request.answer.data())),
                  static_cast<int>(request.record.nFilterIndex) - 1};
    folder_ = target.file.GetParent();
    return target;
}
