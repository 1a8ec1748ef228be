#pragma once

#include "core/non_copyable.h"
#include "platform/types.h"

class ResId;

// A table of shortcuts that the message loop looks keys up in.
class Accelerator : NonCopyable {
public:
    explicit Accelerator(const ResId& resource);
    explicit Accelerator(HACCEL table) : table_(table) {} // stays the caller's
    ~Accelerator();

    HACCEL GetHandle() const { return table_; }
    void SetHandle(HACCEL table);

private:
    void Destroy();

    HACCEL table_;
    bool isOwned_ = false;
};
