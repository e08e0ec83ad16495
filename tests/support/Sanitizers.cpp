// What the sanitizers ask every test program for.

extern "C" const char* __ubsan_default_options() {
    return "print_stacktrace=1";
}
