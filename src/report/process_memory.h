#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include <sys/types.h>

// What lies at a stretch of a process's addresses.
struct MemoryRegion {
    uint64_t start = 0;
    uint64_t end = 0;
    bool isReadable = false;
    bool isWritable = false;
    bool isExecutable = false;
    bool isLeftOut = false; // the process wants it in no dump
    bool isChanged = false; // has pages of its own, which the file doesn't
    uint64_t offset = 0;    // in the file
    std::string file{};     // or a name in brackets, or nothing

    bool IsOfFile() const { return !file.empty() && file.front() == '/'; }
};
std::vector<MemoryRegion> ListMemory(pid_t process);

// The memory of another process.
class ProcessMemory {
public:
    explicit ProcessMemory(pid_t process);
    ~ProcessMemory();
    ProcessMemory(const ProcessMemory&) = delete;
    ProcessMemory& operator=(const ProcessMemory&) = delete;

    bool Read(uint64_t address, void* data, size_t size) const;
    template <typename T>
    bool Read(uint64_t address, T& value) const {
        return Read(address, &value, sizeof value);
    }
    std::string ReadText(uint64_t address) const; // up to its zero; empty when it can't be read

private:
    int file_;
};

// What the loader of a process knows: which modules are there. A program without a loader has none.
class LoaderList {
public:
    LoaderList(pid_t process, const ProcessMemory& memory);

    struct Module {
        uint64_t base;
        std::string name;
        uint64_t entry;       // of the loader's list
        uint64_t nameAddress; // of the text
    };
    const std::vector<Module>& GetModules() const { return modules_; }
    uint64_t GetAddress() const { return address_; } // 0 while there is no list
    uint64_t GetProgramStart() const { return programStart_; }
    uint64_t GetHook() const { return hook_; } // called before and after each change
    bool IsComplete() const { return isComplete_; }

private:
    uint64_t FindList(pid_t process, const ProcessMemory& memory);

    uint64_t programStart_ = 0;
    uint64_t address_ = 0;
    uint64_t hook_ = 0;
    bool isComplete_ = false;
    std::vector<Module> modules_;
};
