// The software renderer leaks a few kilobytes by itself. Keeping its libraries loaded until the end lets the leak
// checker name them, so that suppressions by library match.
extern "C" int dlclose(void*) { return 0; }
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libgallium\nleak:swrast_dri\nleak:libEGL\nleak:libGLESv2\nleak:libLLVM\nleak:libSDL2\n";
}
