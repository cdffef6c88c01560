# SPDX-License-Identifier: AGPL-3.0-or-later
# Compiler, linker and cache settings shared by all targets.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_C_VISIBILITY_PRESET hidden)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

if(NOT CMAKE_BUILD_TYPE AND NOT CMAKE_CONFIGURATION_TYPES)
    set(CMAKE_BUILD_TYPE Release CACHE STRING "" FORCE)
endif()

if(CMAKE_CXX_COMPILER_ID MATCHES "GNU|Clang" AND NOT MSVC)
    set(CMAKE_C_FLAGS_RELEASE "-O2 -DNDEBUG")
    set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG")
endif()

# The user's folder for what checkouts share: the framework and the painted pictures.
if(DEFINED ENV{HALCYNE_CACHE})
    set(HALCYNE_CACHE "$ENV{HALCYNE_CACHE}")
elseif(DEFINED ENV{XDG_CACHE_HOME})
    set(HALCYNE_CACHE "$ENV{XDG_CACHE_HOME}/halcyne")
else()
    set(HALCYNE_CACHE "$ENV{HOME}/.cache/halcyne")
endif()

# A compiler cache, with paths below the checkout taken as relative, so that
# every checkout of the project shares the cached objects. It serves what takes
# long and seldom changes: the framework and the module wrappers. Files that use
# the precompiled header compile faster than the cache can look them up.
find_program(CCACHE_PROGRAM ccache)
set(HALCYNE_CACHE_LAUNCHER "")
if(CCACHE_PROGRAM)
    set(HALCYNE_CACHE_LAUNCHER ${CMAKE_COMMAND} -E env
        "CCACHE_BASEDIR=${CMAKE_SOURCE_DIR}"
        CCACHE_NOHASHDIR=1
        CCACHE_SLOPPINESS=time_macros,include_file_mtime,include_file_ctime
        ${CCACHE_PROGRAM})
endif()

function(halcyne_use_compiler_cache target)
    set_target_properties(${target} PROPERTIES
        C_COMPILER_LAUNCHER "${HALCYNE_CACHE_LAUNCHER}"
        CXX_COMPILER_LAUNCHER "${HALCYNE_CACHE_LAUNCHER}")
endfunction()

if(UNIX AND NOT APPLE)
    foreach(linker mold lld)
        find_program(HALCYNE_LINKER_${linker} NAMES ${linker} ld.${linker})
        if(HALCYNE_LINKER_${linker})
            add_link_options(-fuse-ld=${linker})
            break()
        endif()
    endforeach()
    # A module with a missing symbol would build and then fail to load.
    if(NOT HALCYNE_SANITISE)
        add_link_options($<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,MODULE_LIBRARY>:-Wl,--no-undefined>)
    endif()
endif()

if(HALCYNE_SANITISE)
    add_compile_options(-fsanitize=address -fno-omit-frame-pointer -g1)
    add_link_options(-fsanitize=address,undefined)
endif()

# What our own code is compiled with on top of the common settings.
add_library(halcyne_warnings INTERFACE)
if(MSVC)
    target_compile_options(halcyne_warnings INTERFACE /W4 /bigobj /utf-8
        $<$<BOOL:${HALCYNE_WARNINGS_AS_ERRORS}>:/WX>)
else()
    target_compile_options(halcyne_warnings INTERFACE
        -Wall -Wextra -Woverloaded-virtual -Wno-multichar -Wno-dangling-else
        $<$<BOOL:${HALCYNE_WARNINGS_AS_ERRORS}>:-Werror>
        $<$<BOOL:${HALCYNE_FAST_COMPILE}>:-O1>)
    if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
        # These report sound code once the optimiser has inlined enough of it.
        target_compile_options(halcyne_warnings INTERFACE
            -Wno-maybe-uninitialized -Wno-array-bounds -Wno-stringop-overflow -Wno-restrict)
    endif()
    if(HALCYNE_SANITISE)
        target_compile_options(halcyne_warnings INTERFACE
            -O1 -fsanitize=undefined -fno-sanitize=vptr -fno-sanitize-recover=undefined)
    endif()
    if(HALCYNE_SANITISE OR HALCYNE_FAST_COMPILE)
        target_compile_definitions(halcyne_warnings INTERFACE _GLIBCXX_ASSERTIONS)
    endif()
endif()
