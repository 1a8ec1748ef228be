#pragma once

class DiskFile;

// A shared library that is loaded as long as this object lives.
class DynamicLibrary {
public:
    explicit DynamicLibrary(const DiskFile& file);
    ~DynamicLibrary();
    DynamicLibrary(const DynamicLibrary&) = delete;
    DynamicLibrary& operator=(const DynamicLibrary&) = delete;

    bool IsLoaded() const { return handle_; }
    void* GetHandle() const { return handle_; } // as the system names it
    void* GetEntryPoint(const char* name) const; // null when it has none of that name

private:
    void* handle_;
};
