#pragma once

class DiskFile;

// Tells other copies of the program that a file of this name is in use here. It holds for the name,
// also when there is no file yet or another one takes its place, and ends with the program however
// that ends.
class NameLock {
public:
    explicit NameLock(const DiskFile& file);
    ~NameLock();
    NameLock(const NameLock&) = delete;
    NameLock& operator=(const NameLock&) = delete;

    bool IsHeld() const { return isHeld_; } // false: somebody else has it

private:
    const int file_;
    const bool isHeld_;
};
