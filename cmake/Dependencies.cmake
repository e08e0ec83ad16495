# Debian's packages, each used behind one small part of the engine.
find_package(PkgConfig REQUIRED)
find_package(Protobuf REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(Threads REQUIRED)
# Not by pkg-config: on Debian 13 that adds a folder which CMake takes for a flag when it runs again, and everything
# would be compiled anew.
find_package(CURL REQUIRED)
pkg_check_modules(LIBRARIES REQUIRED IMPORTED_TARGET
    sdl2 glesv2 egl freetype2 libpng openal sndfile libavformat libavcodec libswscale libswresample libavutil
    nlohmann_json pugixml libzip liblz4 openssl bullet)

# OpenAL reads this beside each program. That of Debian 12 otherwise stays with the sound device that it began with, even
# when the desktop's sound goes elsewhere.
file(WRITE ${CMAKE_BINARY_DIR}/alsoft.conf "[pulse]\nallow-moves = true\n")

# A static library with a state of its own: only what shows its panels links it.
pkg_check_modules(IMGUI REQUIRED IMPORTED_TARGET imgui)

add_library(zantor_libraries INTERFACE)
target_link_libraries(zantor_libraries INTERFACE PkgConfig::LIBRARIES CURL::libcurl Threads::Threads)
