// What every program of a test build has beside its own code.

#include "core/logging/errors.h"

#include <cstdlib>

// A failed assertion ends it, as what the sanitizers find does: the program's log has told of it.
[[maybe_unused]] static const bool endsOnAssertions = [] {
    SetAssertionHook([] { std::_Exit(EXIT_FAILURE); });
    return true;
}();

// Leaks of other people's libraries: fontconfig's, while it reads the system's fonts, GLib's, whose
// table of names leaves the smaller one behind when it grows, once in a run, and that of a library
// which GStreamer loads; and the 100 bytes of each document type that Debian's Xerces keeps so that
// nobody uses them after their end.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:libglib-2.0\nleak:libsrt\nleak:xercesc*scanProlog\n";
}

extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}
