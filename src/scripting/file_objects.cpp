/*
 * Lets scripts read the parts of a file's path, count the files of a folder and loop over them.
 * Both objects hold just a path, so the disk is asked anew for each count, loop or file time.
 * CollectFiles serves the counts and the iterator alike, which keeps them in agreement on what
 * belongs to a folder.
 */
#include "scripting/file_objects.h"

#include "core/files/disk_folder.h"
#include "core/files/file_name.h"
#include "interpreter/sk_rvalue_array.h"

namespace {

constexpr String kScoreExtension = u"vlm"_s;

// False means that the name is not one of these two, and the caller then asks the base class.
bool GetTypeAttribute(const String& name, const String& type, skRValue& value) {
    if (name == u"Type")
        value = type;
    else if (name == u"IsALine")
        value = false;
    else
        return false;
    return true;
}

FileNameList CollectFiles(const String& folder, const String& extension) {
    FileNameList files;
    DiskFolder::CollectFiles(folder, extension, files);
    return files;
}

class FolderFileIterator : public skExecutableIterator {
public:
    // The list is made once, before the first step, so files that come or go during the loop do
    // not change it.
    FolderFileIterator(const String& folder, const String& extension)
        : files_(CollectFiles(folder, extension)) {}

    bool Next(skRValue& value) override {
        if (next_ >= files_.Count()) return false;
        value = skRValue(std::make_unique<FileObject>(files_[next_++].ToString()));
        return true;
    }

private:
    const FileNameList files_;
    int next_ = 0;
};

} // namespace

bool FileObject::GetAttribute(const String& name, const String& qualifier, skRValue& value) {
    const PathParts parts = SplitPath(path_);
    // Name keeps drive and folder; NameNoPath is the one without them.
    if (name == u"Name")
        value = parts.drive + parts.folder + parts.name;
    else if (name == u"NameWithExt")
        value = parts.Join();
    else if (name == u"NameNoPath")
        value = parts.name;
    else if (name == u"Path")
        value = parts.drive + parts.folder;
    else if (name == u"CreationDateAndTime")
        value = FileName(path_).LastWriteTimeText();
    else
        return GetTypeAttribute(name, u"File"_s, value) ||
               VellomarExecutable::GetAttribute(name, qualifier, value);
    return true;
}

bool FolderObject::GetAttribute(const String& name, const String& qualifier, skRValue& value) {
    if (name == u"Name")
        value = path_;
    else if (name == u"FileCount")
        value = CollectFiles(path_, kScoreExtension).Count();
    else
        return GetTypeAttribute(name, u"Folder"_s, value) ||
               VellomarExecutable::GetAttribute(name, qualifier, value);
    return true;
}

bool FolderObject::CallMethod(const String& name, const skRValueArray& arguments,
                              skRValue& result) {
    if (name != u"FileCount" || arguments.Count() != 1)
        return VellomarExecutable::CallMethod(name, arguments, result);
    result = CollectFiles(path_, arguments[0].ToString()).Count();
    return true;
}

std::unique_ptr<skExecutableIterator> FolderObject::CreateIterator() {
    // A loop without a type is a typed loop over the score extension.
    return CreateTypedIterator(kScoreExtension);
}

std::unique_ptr<skExecutableIterator> FolderObject::CreateTypedIterator(const String& extension) {
    return std::make_unique<FolderFileIterator>(path_, extension);
}
