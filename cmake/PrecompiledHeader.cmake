# SPDX-License-Identifier: AGPL-3.0-or-later
# The framework's headers, precompiled once for our code, the tests and the
# benchmarks. They are big (100 MB with Clang, 400 with GCC), so one copy serves
# all; that is why the test framework is in it too.

file(CONFIGURE OUTPUT "${CMAKE_BINARY_DIR}/Precompiled.cpp" CONTENT "// Only carries the precompiled header.\n")
add_library(halcyne_precompiled OBJECT "${CMAKE_BINARY_DIR}/Precompiled.cpp")
target_include_directories(halcyne_precompiled PRIVATE "${CMAKE_SOURCE_DIR}")
target_link_libraries(halcyne_precompiled PRIVATE halcyne_framework halcyne_warnings)
target_precompile_headers(halcyne_precompiled PRIVATE <plugin/Framework.h>)
if(CMAKE_CXX_COMPILER_ID MATCHES "Clang")
    # The same headers give the same file, also after a checkout has touched them.
    target_compile_options(halcyne_precompiled PRIVATE "SHELL:-Xclang -fno-pch-timestamp")
endif()
if(HALCYNE_BUILD_TESTS)
    find_package(GTest REQUIRED)
    target_link_libraries(halcyne_precompiled PRIVATE GTest::gmock)
    target_precompile_headers(halcyne_precompiled PRIVATE <gmock/gmock.h> <gtest/gtest.h>)
endif()

function(halcyne_use_precompiled_header target)
    target_precompile_headers(${target} REUSE_FROM halcyne_precompiled)

    # The header only fits code made with the same flags. So all code gets the test
    # framework's macros, and programs are compiled like libraries.
    if(HALCYNE_BUILD_TESTS)
        target_compile_options(${target} PRIVATE $<TARGET_PROPERTY:GTest::gtest,INTERFACE_COMPILE_OPTIONS>)
    endif()
    get_target_property(type ${target} TYPE)
    if(type STREQUAL "EXECUTABLE" AND NOT MSVC)
        set_target_properties(${target} PROPERTIES POSITION_INDEPENDENT_CODE OFF)
        target_compile_options(${target} PRIVATE -fPIC)
    endif()
endfunction()
