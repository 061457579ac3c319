// The software renderer and the desktop's message bus leak a few kilobytes by themselves. Keeping their libraries loaded until
// the end lets the leak checker name them, so that suppressions by library match.
extern "C" int dlclose(void*) { return 0; }
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libgallium\nleak:swrast_dri\nleak:libEGL\nleak:libGLX\nleak:libGLESv2\nleak:libLLVM\n"
           "leak:libSDL2\nleak:libdbus\n";
}
// Where a library's thread-local data begins 16 bytes into a page, the checker takes the words before it for the block's size
// and place, and now and then it crashes there. Those blocks are found without that, from the threads that own them.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
// Nor does the thread sanitiser see how the renderer's own threads and the film decoder's keep apart, and how the standard
// library counts who still holds an exception.
extern "C" const char* __tsan_default_suppressions() {
    return "race:swrast_dri\nrace:libgallium\nrace:libLLVM\nrace:libavutil\nrace:libavcodec\n"
           "race:std::__exception_ptr::exception_ptr::_M_release\n";
}
