// Leaks of other people's libraries, once in a run: fontconfig's, while it reads the system's
// fonts, and GLib's, whose table of names leaves the smaller one behind when it grows.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:libglib-2.0\n";
}

extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}
