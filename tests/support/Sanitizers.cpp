// What the sanitizers ask every test program for.

extern "C" const char* __ubsan_default_options() {
    return "print_stacktrace=1";
}

// Where there is a display, SDL talks to the desktop by D-Bus, whose library keeps a little memory.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libdbus-1";
}
extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}
