#pragma once

// A place in the program's source. As a default argument, Current() is the place of the call.
struct SourcePosition {
    const char* file = "";
    int line = 0;

    static constexpr SourcePosition Current(const char* file = __builtin_FILE(),
                                            int line = __builtin_LINE()) {
        return {file, line};
    }
};
