/*
 * Writes a core file in the 64-bit ELF format for x86-64, from a process whose threads are stopped
 * under ptrace. CoreFile::Write first lists the memory regions, then gathers notes on threads and
 * process; each thread also chooses its stack and thread data as segments. Depending on the dump
 * type, all memory or the data of the modules is chosen next. WriteHeaders merges the segments and
 * fixes their places in the file, and WriteMemory then copies them there in the same order.
 * Segments point into regions_, so that list must stay unchanged once choosing has begun.
 */
#include "report/core_file.h"

#include "report/process_memory.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <iterator>
#include <string>

#include <elf.h>
#include <sys/procfs.h>
#include <sys/ptrace.h>
#include <sys/uio.h>
#include <sys/user.h>
#include <unistd.h>

namespace {

constexpr uint64_t kPage = 4096;
constexpr uint64_t kLongestStack = 8 << 20;
constexpr uint64_t kBelowStack = 128;      // that functions use without moving the stack pointer
constexpr uint64_t kThreadData = 64 << 10; // below what the system knows of a thread

// A multiple of the step stays as it is: with 4096, 4096 remains and 4097 becomes 8192.
uint64_t RoundUp(uint64_t value, uint64_t step) {
    return (value + step - 1) / step * step;
}

// Reads up to the end instead of asking for the size, which /proc gives as 0 for such files. A
// file that can't be opened gives an empty string.
std::string ReadFile(pid_t process, const char* name) {
    std::ifstream file("/proc/" + std::to_string(process) + "/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The notes of a core file: what isn't memory.
class Notes {
public:
    void Add(const char* owner, uint32_t type, const void* data, size_t size) {
        // The sizes in the header leave out the padding, but the name counts its final zero:
        // "CORE" has size 5 and takes 8 bytes. Readers round up by themselves.
        const Elf64_Nhdr header{static_cast<uint32_t>(strlen(owner) + 1),
                                static_cast<uint32_t>(size), type};
        Append(&header, sizeof header);
        Append(owner, header.n_namesz);
        Append(data, size);
    }
    template <typename T>
    void Add(const char* owner, uint32_t type, const T& data) {
        Add(owner, type, &data, sizeof data);
    }
    const std::string& GetBytes() const { return bytes_; }

private:
    void Append(const void* data, size_t size) {
        bytes_.append(static_cast<const char*>(data), size);
        // Fills up with zeros, so that each header, name and block of data begins at a multiple of
        // 4.
        bytes_.resize(RoundUp(bytes_.size(), 4));
    }

    std::string bytes_;
};

// The end is exclusive. Both ends lie on page borders, which ReadPages and WritePages need, as
// they work in whole pages.
struct Segment {
    uint64_t start;
    uint64_t end;
    const MemoryRegion* region;
};

class CoreFile {
public:
    // The system shows the memory of a thread that is there, also when the first one has ended.
    CoreFile(int file, pid_t process, pid_t living)
        : file_(file), process_(process), living_(living), memory_(living) {}

    // The list of threads must not be empty. False also when no thread gave its registers, or when
    // writing fails; the file may then be partly written.
    bool Write(const std::vector<pid_t>& threads, const ThreadFault* fault, uint32_t dumpType) {
        regions_ = ListMemory(living_);
        if (regions_.empty()) return false;
        const bool isFaultKnown =
            fault && std::find(threads.begin(), threads.end(), fault->thread) != threads.end();
        // Debuggers begin with the first one.
        const int signal = fault ? fault->signal.si_signo : 0;
        // Goes first to the thread with the fault. If that one isn't in the list, the first listed
        // thread stands in for it, with the same signal.
        AddThread(isFaultKnown ? fault->thread : threads.front(), signal);
        AddProcess(fault);
        // first_ is the first thread whose registers could be read, and is already in the notes.
        // Had the call above failed, first_ would still be 0, and the first thread to succeed here
        // would take its place.
        for (const pid_t thread : threads)
            if (thread != first_) AddThread(thread, signal);
        if (dumpType & kWithAllMemory)
            ChooseAll();
        else
            ChooseModuleData();
        return first_ != 0 && WriteHeaders() && WriteMemory();
    }

private:
    // Debuggers take the signal of the last one for that of the process.
    void AddThread(pid_t thread, int signal) {
        elf_prstatus status{};
        status.pr_info.si_signo = signal;
        status.pr_cursig = static_cast<short>(signal);
        status.pr_pid = thread;
        iovec registers{&status.pr_reg, sizeof status.pr_reg};
        // Works only on a thread that is traced and stopped. If it fails, the thread is left out
        // altogether, as its stack can't be found without registers.
        if (ptrace(PTRACE_GETREGSET, thread, NT_PRSTATUS, &registers) != 0) return;
        if (first_ == 0) first_ = thread;
        notes_.Add("CORE", NT_PRSTATUS, status);

        elf_fpregset_t floats;
        iovec others{&floats, sizeof floats};
        if (ptrace(PTRACE_GETREGSET, thread, NT_FPREGSET, &others) == 0)
            notes_.Add("CORE", NT_FPREGSET, floats);
        user_regs_struct values;
        // pr_reg is a plain array with the layout of user_regs_struct; the copy gives its
        // registers names.
        memcpy(&values, &status.pr_reg, sizeof values);
        AddStack(values.rsp - kBelowStack);
        // On x86-64 fs_base points to the thread's control block, with its thread-local variables
        // below. For 0x20000 this takes 0x10000 to 0x21000, so the block itself is included.
        ChooseAt(values.fs_base - kThreadData, kThreadData + kPage);
    }

    void AddProcess(const ThreadFault* fault) {
        elf_prpsinfo info{};
        info.pr_pid = process_;
        std::string words = ReadFile(living_, "cmdline");
        // The arguments are separated by zeros, and snprintf would stop after the first one. It
        // also cuts the line to the size of the field.
        std::replace(words.begin(), words.end(), '\0', ' ');
        snprintf(info.pr_psargs, sizeof info.pr_psargs, "%s", words.c_str());
        std::string name = ReadFile(living_, "comm");
        // Without a line break find gives npos, and the limit applies. It leaves room for a final
        // zero, which is there because info starts out zeroed.
        name.resize(std::min(name.find('\n'), sizeof info.pr_fname - 1));
        memcpy(info.pr_fname, name.data(), name.size());
        notes_.Add("CORE", NT_PRPSINFO, info);
        if (fault) notes_.Add("CORE", NT_SIGINFO, fault->signal);
        const std::string vector = ReadFile(living_, "auxv");
        notes_.Add("CORE", NT_AUXV, vector.data(), vector.size());
        AddFiles();
    }

    // By which debuggers find the modules.
    void AddFiles() {
        // NT_FILE wants the count, the page size, then start, end and offset in pages for each
        // mapping, and after all numbers the names in the same order, each with its zero. Two
        // mappings make 2 + 2 * 3 = 8 numbers, or 64 bytes, before the first name.
        std::vector<uint64_t> numbers{0, kPage};
        std::string names;
        for (const MemoryRegion& region : regions_) {
            if (!region.IsOfFile()) continue;
            ++numbers.front();
            numbers.insert(numbers.end(), {region.start, region.end, region.offset / kPage});
            names += region.file + '\0';
        }
        std::string note(reinterpret_cast<const char*>(numbers.data()),
                         numbers.size() * sizeof numbers[0]);
        note += names;
        notes_.Add("CORE", NT_FILE, note.data(), note.size());
    }

    // --- Memory ---

    void Choose(const MemoryRegion& region, uint64_t start, uint64_t end) {
        // Widens the range to whole pages but keeps it inside the region: 0x1234 to 0x2001 becomes
        // 0x1000 to 0x3000. Regions that can't be read or are to be left out add nothing, and so
        // does an empty range.
        start = std::max(start / kPage * kPage, region.start);
        end = std::min(RoundUp(end, kPage), region.end);
        if (region.isReadable && !region.isLeftOut && start < end)
            segments_.push_back({start, end, &region});
    }

    // A range may span several regions; each gets its own segment, cut to its borders.
    void ChooseAt(uint64_t start, uint64_t size) {
        for (const MemoryRegion& region : regions_)
            if (start < region.end && start + size > region.start)
                Choose(region, start, start + size);
    }

    // The stack grows downwards, so what is in use lies from the top upwards. The segment ends
    // with the region or after kLongestStack, whichever comes first.
    void AddStack(uint64_t top) {
        for (const MemoryRegion& region : regions_)
            if (top >= region.start && top < region.end) Choose(region, top, top + kLongestStack);
    }

    void ChooseAll() {
        // The stacks and thread data chosen so far are parts of the regions that are now taken
        // whole.
        segments_.clear();
        for (const MemoryRegion& region : regions_)
            Choose(region, region.start, region.end);
    }

    void ChooseModuleData() {
        const MemoryRegion* before = nullptr; // data of a module
        for (const MemoryRegion& region : regions_) {
            // The loader has taken the right to write away from some.
            const bool isModuleData = region.IsOfFile() && !region.isExecutable &&
                                      (region.isWritable || region.isChanged);
            // Data that begin as zeros lie behind the others, and have no file.
            const bool goesOn = region.file.empty() && before && before->end == region.start;
            // The signal of a thread may have come on another stack than the main one.
            const bool isOfProcess = region.file == "[stack]" || region.file == "[vdso]";
            if (isModuleData || goesOn || isOfProcess) Choose(region, region.start, region.end);
            // Tells which version of the module it is.
            if (region.IsOfFile() && region.offset == 0)
                Choose(region, region.start, region.start + kPage);
            // Only a region right behind module data counts as its continuation. With data up to
            // 0x6000, a nameless region from 0x6000 to 0x8000 is chosen, but another one at 0x8000
            // isn't, since before is null by then.
            before = isModuleData ? &region : nullptr;
        }
        // Debuggers follow the loader's list to the modules, and its entries and names may lie in
        // memory that wasn't chosen above.
        const LoaderList list(living_, memory_);
        constexpr uint64_t kEntry = 128;
        if (list.GetAddress() != 0) ChooseAt(list.GetAddress(), kEntry);
        for (const LoaderList::Module& module : list.GetModules()) {
            ChooseAt(module.entry, kEntry);
            // One byte more, for the zero that ends the name.
            ChooseAt(module.nameAddress, module.name.size() + 1);
        }
    }

    // Stacks, thread data and module data may overlap, and each address should be in the file
    // once. Only parts of the same region are joined, because the access flags in the header come
    // from the region.
    void MergeSegments() {
        std::sort(segments_.begin(), segments_.end(),
                  [](const Segment& a, const Segment& b) { return a.start < b.start; });
        std::vector<Segment> merged;
        for (const Segment& each : segments_) {
            const bool joins = !merged.empty() && merged.back().region == each.region &&
                               merged.back().end >= each.start;
            if (joins)
                merged.back().end = std::max(merged.back().end, each.end);
            else
                merged.push_back(each);
        }
        segments_ = std::move(merged);
    }

    bool WriteAt(const void* data, size_t size, uint64_t offset) const {
        // A write that stops short counts as a failure too.
        return pwrite(file_, data, size, static_cast<off_t>(offset)) == static_cast<ssize_t>(size);
    }

    bool WriteHeaders() {
        MergeSegments();
        const std::string& notes = notes_.GetBytes();
        Elf64_Ehdr header{};
        memcpy(header.e_ident, ELFMAG, SELFMAG);
        header.e_ident[EI_CLASS] = ELFCLASS64;
        header.e_ident[EI_DATA] = ELFDATA2LSB;
        header.e_ident[EI_VERSION] = EV_CURRENT;
        header.e_type = ET_CORE;
        header.e_machine = EM_X86_64;
        header.e_version = EV_CURRENT;
        header.e_phoff = header.e_ehsize = sizeof header;
        header.e_phentsize = sizeof(Elf64_Phdr);
        // e_phnum has 16 bits, and PN_XNUM, 65535, says that the count stands elsewhere. At most
        // 65533 segments remain, which makes 65534 entries with that of the notes.
        if (segments_.size() >= PN_XNUM - 1) segments_.resize(PN_XNUM - 2);
        header.e_phnum = static_cast<uint16_t>(segments_.size() + 1);

        std::vector<Elf64_Phdr> table(1);
        table[0].p_type = PT_NOTE;
        // The table follows the header of 64 bytes, and the notes follow the table. Three segments
        // make 4 entries of 56 bytes, so the notes begin at 288; if they take 5000 bytes, they end
        // at 5288 and the memory begins at 8192.
        table[0].p_offset = sizeof header + header.e_phnum * sizeof table[0];
        table[0].p_filesz = notes.size();
        table[0].p_align = 4;
        uint64_t offset = dataStart_ = RoundUp(table[0].p_offset + notes.size(), kPage);
        for (const Segment& each : segments_) {
            Elf64_Phdr entry{};
            entry.p_type = PT_LOAD;
            entry.p_flags = PF_R | (each.region->isWritable ? PF_W : 0u) |
                            (each.region->isExecutable ? PF_X : 0u);
            // Offset and address are both multiples of kPage, as ELF asks of a segment with this
            // alignment.
            entry.p_offset = offset;
            entry.p_vaddr = each.start;
            entry.p_filesz = entry.p_memsz = each.end - each.start;
            entry.p_align = kPage;
            offset += entry.p_filesz;
            table.push_back(entry);
        }
        // ftruncate gives the file its full length at once. WritePages skips pages of zeros, so
        // without it the file would be too short when the last pages are such.
        return WriteAt(&header, sizeof header, 0) &&
               WriteAt(table.data(), table.size() * sizeof table[0], sizeof header) &&
               WriteAt(notes.data(), notes.size(), table[0].p_offset) &&
               ftruncate(file_, static_cast<off_t>(offset)) == 0;
    }

    // Pages of zeros, and those that can't be read, are holes in the file.
    bool WriteMemory() const {
        constexpr uint64_t kPiece = 256 * kPage;
        std::vector<char> piece(kPiece);
        // WriteHeaders must have run: it sets dataStart_ and the order of the segments, and the
        // offsets here grow just as they did in its table.
        uint64_t offset = dataStart_;
        for (const Segment& each : segments_) {
            for (uint64_t at = each.start; at < each.end; at += kPiece) {
                const uint64_t size = std::min(kPiece, each.end - at);
                ReadPages(at, piece.data(), size);
                if (!WritePages(piece.data(), size, offset + (at - each.start))) return false;
            }
            offset += each.end - each.start;
        }
        return true;
    }

    void ReadPages(uint64_t address, char* data, uint64_t size) const {
        // Tries the whole piece at once, which is the usual case. After a failure it goes page by
        // page, so that one unreadable page doesn't cost the others. Such a page is set to zeros
        // because the buffer still holds the piece before.
        if (memory_.Read(address, data, size)) return;
        for (uint64_t page = 0; page < size; page += kPage)
            if (!memory_.Read(address + page, data + page, kPage)) memset(data + page, 0, kPage);
    }

    bool WritePages(const char* data, uint64_t size, uint64_t offset) const {
        static constexpr char kZeros[kPage] = {};
        const auto isEmpty = [&](uint64_t page) { return memcmp(data + page, kZeros, kPage) == 0; };
        // Goes from run to run of pages that are all empty or all not. With data, data, zeros,
        // data it writes bytes 0 to 8192 and 12288 to 16384, and leaves the third page as a hole.
        for (uint64_t start = 0, end; start < size; start = end) {
            const bool isHole = isEmpty(start);
            for (end = start + kPage; end < size && isEmpty(end) == isHole;)
                end += kPage;
            if (!isHole && !WriteAt(data + start, end - start, offset + start)) return false;
        }
        return true;
    }

    const int file_;
    const pid_t process_;
    const pid_t living_; // thread
    const ProcessMemory memory_;
    std::vector<MemoryRegion> regions_;
    std::vector<Segment> segments_;
    Notes notes_;
    pid_t first_ = 0; // thread
    uint64_t dataStart_ = 0;
};

} // namespace

// The threads must already be traced by the calling thread and stopped. The file stays open, and
// has to allow writing at any offset.
bool WriteCoreFile(int file, pid_t process, const std::vector<pid_t>& threads,
                   const ThreadFault* fault, uint32_t dumpType) {
    return !threads.empty() &&
           CoreFile(file, process, threads.front()).Write(threads, fault, dumpType);
}
