#pragma once

#include "core/non_copyable.h"
#include "platform/types.h"

class ResId;

enum class StandardCursor {
    Wait,
    Cross,
    Help,
    Arrow,
    SizeNorthSouth,
    SizeWestEast,
    SizeNorthWestSouthEast,
    SizeNorthEastSouthWest,
};

// The look of the pointer. While the object lives it can be shown; when it goes, the pointer looks
// as it did before.
class Cursor : NonCopyable {
public:
    explicit Cursor(StandardCursor kind);
    explicit Cursor(const ResId& resource); // of the resource library, or else of the program
    ~Cursor();

    void Set();
    static void ShowArrow();

private:
    HCURSOR cursor_ = nullptr;
    HCURSOR previous_ = nullptr;
    bool isSet_ = false;
    bool isOwned_ = false;
};

// Shows the wait cursor for as long as it lives.
class BusyCursor : NonCopyable {
public:
    BusyCursor() : cursor_(StandardCursor::Wait) { cursor_.Set(); }

private:
    Cursor cursor_;
};
