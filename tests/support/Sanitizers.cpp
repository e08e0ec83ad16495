// What the sanitizers ask every test program for.

extern "C" const char* __ubsan_default_options() {
    return "print_stacktrace=1";
}

// Libraries that lose a little memory once: D-Bus, by which SDL talks to the desktop where there is a
// display, and Mesa's drivers from Debian 13 on.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libdbus-1\nleak:libgallium";
}
extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}
