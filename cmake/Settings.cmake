# What every target is compiled with. The presets choose ZANTOR_SANITIZE.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)  # programs find their libraries from where they lie

set(ZANTOR_SANITIZE "" CACHE STRING "Sanitizers to build with, for example address,undefined")

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/cached)
    # The same sources give the same files, wherever the tree lies.
    file(RELATIVE_PATH up ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR}/)
    add_compile_options("SHELL:-Xclang -fno-pch-timestamp" -ffile-prefix-map=${up}= -ffile-compilation-dir=.)
    # Where a relocatable precompiled header has its files. It names them with that in front.
    add_compile_options("SHELL:-Xclang -isysroot -Xclang ." -ffile-prefix-map=./${up}=)
endif()

include_directories(src)
# Programs and libraries are compiled alike, so that they share precompiled headers.
add_compile_options(-fPIC -gline-tables-only)
add_compile_options(-Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers -fno-math-errno)
add_link_options(-fuse-ld=lld)

if(ZANTOR_SANITIZE)
    add_compile_options(-fsanitize=${ZANTOR_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${ZANTOR_SANITIZE})
else()
    # A module that calls what lies above it does not link.
    add_link_options($<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,SHARED_LIBRARY>:-Wl,-z,defs>)
endif()

# src/engine/Precompiled.h, compiled once for all that is no test.
file(WRITE ${CMAKE_BINARY_DIR}/precompiled.cpp "")
add_library(precompiled OBJECT ${CMAKE_BINARY_DIR}/precompiled.cpp)
# Named so, the header reads the same in every tree, and ccache finds at a glance what another one compiled.
target_precompile_headers(precompiled PRIVATE <engine/Precompiled.h>)
