#pragma once

#include "interpreter/vellomar_executable.h"

// A file of the disk, as scripts see it: parts of its path, and when it was written.
class FileObject : public VellomarExecutable {
public:
    explicit FileObject(const String& path) : path_(path) {}

    const String& GetPath() const { return path_; }

    String ToString() const override { return path_; }
    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override;

private:
    const String path_;
};

// A folder. Loops walk the scores in it and below it, or the files of the extension that stands in
// the place of a type: `for each txt f in folder`.
class FolderObject : public VellomarExecutable {
public:
    explicit FolderObject(const String& path) : path_(path) {}

    const String& GetPath() const { return path_; }

    String ToString() const override { return path_; }
    bool GetAttribute(const String& name, const String& qualifier, skRValue& value) override;
    bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result) override;
    std::unique_ptr<skExecutableIterator> CreateIterator() override;
    std::unique_ptr<skExecutableIterator> CreateTypedIterator(const String& extension) override;

private:
    const String path_;
};
