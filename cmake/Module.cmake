# SPDX-License-Identifier: AGPL-3.0-or-later
# halcyne_add_module(target name edition) makes the VST3 bundle "<name>.vst3"
# in the build folder.

function(halcyne_add_module target name edition)
    add_library(${target} MODULE module/PluginClient.cpp)
    halcyne_use_compiler_cache(${target})
    target_link_libraries(${target} PRIVATE halcyne_code)
    target_compile_definitions(${target} PRIVATE HALCYNE_IS_INSTRUMENT=$<STREQUAL:${edition},instrument>)

    if(APPLE)
        set_target_properties(${target} PROPERTIES BUNDLE ON BUNDLE_EXTENSION vst3
            OUTPUT_NAME "${name}" LIBRARY_OUTPUT_DIRECTORY "${CMAKE_BINARY_DIR}")
        return()
    endif()

    string(TOLOWER "${CMAKE_SYSTEM_PROCESSOR}" processor)
    string(REPLACE "amd64" "x86_64" processor "${processor}")
    if(WIN32)
        set(folder "${processor}-win")
        set(suffix ".vst3")
    else()
        set(folder "${processor}-linux")
        set(suffix ".so")
    endif()
    set_target_properties(${target} PROPERTIES
        PREFIX "" SUFFIX "${suffix}" OUTPUT_NAME "${name}"
        LIBRARY_OUTPUT_DIRECTORY "${CMAKE_BINARY_DIR}/${name}.vst3/Contents/${folder}")
endfunction()
