// Leaks of other people's libraries, once in a run: fontconfig's, while it reads the system's fonts.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n";
}

extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}
