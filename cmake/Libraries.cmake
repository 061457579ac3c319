# Every outside library that the game links, as one interface target.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
pkg_check_modules(LIBS REQUIRED IMPORTED_TARGET
  sdl2 glesv2 egl sndfile freetype2 harfbuzz fribidi icu-uc icu-i18n libpng libturbojpeg libwebp libcurl pugixml libzip openssl
  libavformat libavcodec libavutil libswscale libswresample)

add_library(libraries INTERFACE)
target_link_libraries(libraries INTERFACE PkgConfig::LIBS Threads::Threads)
