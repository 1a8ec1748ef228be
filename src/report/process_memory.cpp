/*
 * Reads another process through /proc: its mappings from smaps, its bytes from mem, and from these
 * the modules that its dynamic loader lists. LoaderList goes from auxv to the program headers, on
 * to the dynamic section, and through DT_DEBUG to r_debug and the chain of link_map.
 */
#include "report/process_memory.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <cstring>
#include <fstream>

#include <elf.h>
#include <fcntl.h>
#include <link.h>
#include <unistd.h>

std::vector<MemoryRegion> ListMemory(pid_t process) {
    std::vector<MemoryRegion> regions;
    std::ifstream list("/proc/" + std::to_string(process) + "/smaps");
    for (std::string line; std::getline(list, line);) {
        MemoryRegion region;
        char rights[5] = "";
        int name = 0;
        // The line that opens a mapping yields 4 values; the attribute lines after it don't, and
        // belong to the last region. %n isn't counted and gives the place where the name begins.
        if (sscanf(line.c_str(), "%" SCNx64 "-%" SCNx64 " %4s %" SCNx64 " %*s %*u %n",
                   &region.start, &region.end, rights, &region.offset, &name) == 4) {
            region.isReadable = rights[0] == 'r';
            region.isWritable = rights[1] == 'w';
            region.isExecutable = rights[2] == 'x';
            region.file = line.substr(name);
            regions.push_back(region);
        } else if (regions.empty()) {
            continue;
        } else if (line.starts_with("Anonymous:")) {
            // stoi skips the spaces, so "Anonymous:   12 kB" gives 12 and the region counts as
            // changed.
            regions.back().isChanged = std::stoi(line.substr(line.find(' '))) > 0;
        } else if (line.starts_with("VmFlags:")) {
            // With this space the last flag is found like the others.
            line += ' ';
            const auto has = [&](const char* flag) { return line.find(flag) != std::string::npos; };
            regions.back().isLeftOut = has(" dd ") || has(" io ");
        }
    }
    return regions;
}

ProcessMemory::ProcessMemory(pid_t process)
    : file_(open(("/proc/" + std::to_string(process) + "/mem").c_str(), O_RDONLY | O_CLOEXEC)) {}

ProcessMemory::~ProcessMemory() {
    if (file_ >= 0) close(file_);
}

bool ProcessMemory::Read(uint64_t address, void* data, size_t size) const {
    // The address is the offset in the file. Fewer bytes than asked count as failure, as does a
    // file that couldn't be opened.
    return pread(file_, data, size, static_cast<off_t>(address)) == static_cast<ssize_t>(size);
}

std::string ProcessMemory::ReadText(uint64_t address) const {
    constexpr size_t kLongest = 4094;
    // All zeros and one longer than what is read, so the text ends even when its own zero isn't
    // reached.
    char text[kLongest + 1] = "";
    if (address == 0) return {};
    // As far as the memory goes.
    const ssize_t length = pread(file_, text, kLongest, static_cast<off_t>(address));
    return length > 0 ? std::string(text) : std::string();
}

uint64_t LoaderList::FindList(pid_t process, const ProcessMemory& memory) {
    std::ifstream file("/proc/" + std::to_string(process) + "/auxv", std::ios::binary);
    uint64_t headers = 0, count = 0;
    for (ElfW(auxv_t) each; file.read(reinterpret_cast<char*>(&each), sizeof each);) {
        if (each.a_type == AT_PHDR) headers = each.a_un.a_val;
        if (each.a_type == AT_PHNUM) count = each.a_un.a_val;
        // Kept even when no list is found below: a new program has a start before its loader has
        // run.
        if (each.a_type == AT_ENTRY) programStart_ = each.a_un.a_val;
    }
    uint64_t shift = 0, dynamic = 0;
    ElfW(Phdr) header;
    for (uint64_t i = 0; i < count; ++i) {
        if (!memory.Read(headers + i * sizeof header, header)) return 0;
        // How far the program was moved from its linked addresses: headers at 0x555555554040 with
        // a p_vaddr of 0x40 give 0x555555554000.
        if (header.p_type == PT_PHDR) shift = headers - header.p_vaddr;
        if (header.p_type == PT_DYNAMIC) dynamic = header.p_vaddr;
    }
    if (dynamic == 0) return 0;
    ElfW(Dyn) entry;
    // The loader fills in DT_DEBUG when it runs, so before that the result is 0.
    for (uint64_t at = shift + dynamic; memory.Read(at, entry) && entry.d_tag != DT_NULL;
         at += sizeof entry)
        if (entry.d_tag == DT_DEBUG) return entry.d_un.d_ptr;
    return 0;
}

LoaderList::LoaderList(pid_t process, const ProcessMemory& memory) {
    constexpr size_t kMostModules = 10'000; // the list of a broken process may have no end
    r_debug list;
    address_ = FindList(process, memory);
    if (address_ == 0 || !memory.Read(address_, list)) return;
    hook_ = list.r_brk;
    isComplete_ = list.r_state == r_debug::RT_CONSISTENT;
    link_map module;
    for (auto at = reinterpret_cast<uint64_t>(list.r_map);
         at != 0 && modules_.size() < kMostModules && memory.Read(at, module);
         at = reinterpret_cast<uint64_t>(module.l_next)) {
        const auto name = reinterpret_cast<uint64_t>(module.l_name);
        modules_.push_back({module.l_addr, memory.ReadText(name), at, name});
    }
}
