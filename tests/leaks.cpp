// The software renderer and the desktop's message bus leak a few kilobytes by themselves. Keeping their libraries loaded until
// the end lets the leak checker name them, so that suppressions by library match.
extern "C" int dlclose(void*) { return 0; }
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libgallium\nleak:swrast_dri\nleak:libEGL\nleak:libGLX\nleak:libGLESv2\nleak:libLLVM\n"
           "leak:libSDL2\nleak:libdbus\n";
}
// The leak checker's interceptor for thread-local storage misreads the memory before some libraries' blocks, and sometimes crashes
// there. It isn't needed: the checker also finds those blocks through the threads that own them. A program that aborts prints its
// call stack, too.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0:handle_abort=1"; }
// The thread sanitiser doesn't see the synchronisation inside the renderer and the film decoder, and the standard library's
// reference counting of exceptions.
extern "C" const char* __tsan_default_suppressions() {
    return "race:swrast_dri\nrace:libgallium\nrace:libLLVM\nrace:libavutil\nrace:libavcodec\n"
           "race:std::__exception_ptr::exception_ptr::_M_release\n";
}
