# SPDX-License-Identifier: AGPL-3.0-or-later
# Finds the JUCE 9 modules and compiles the ones we use into one static library.
# Looked for, in this order: HALCYNE_JUCE_MODULES, an installed JUCE 9, and the
# user's cache folder, where scripts/setup.sh puts them.

set(HALCYNE_JUCE_MODULES "" CACHE PATH "Folder with the JUCE 9 modules")

function(halcyne_is_juce9 folder result)
    set(${result} FALSE PARENT_SCOPE)
    set(header "${folder}/juce_core/system/juce_StandardHeader.h")
    if(EXISTS "${header}")
        file(STRINGS "${header}" major REGEX "define +JUCE_MAJOR_VERSION +9")
        if(major)
            set(${result} TRUE PARENT_SCOPE)
        endif()
    endif()
endfunction()

function(halcyne_find_juce)
    file(GLOB installed /usr/share/juce/modules /usr/local/include/JUCE-9*/modules)
    file(GLOB cached "${HALCYNE_CACHE}/framework/9.*/modules")
    list(SORT cached COMPARE NATURAL ORDER DESCENDING)
    foreach(folder IN LISTS installed cached)
        halcyne_is_juce9("${folder}" found)
        if(found)
            set(HALCYNE_JUCE_MODULES "${folder}" CACHE PATH "Folder with the JUCE 9 modules" FORCE)
            return()
        endif()
    endforeach()
    message(FATAL_ERROR "JUCE 9 was not found. Run scripts/setup.sh, or set HALCYNE_JUCE_MODULES to its modules folder.")
endfunction()

halcyne_is_juce9("${HALCYNE_JUCE_MODULES}" usable)
if(NOT usable)
    halcyne_find_juce()
endif()
message(STATUS "JUCE modules: ${HALCYNE_JUCE_MODULES}")

set(juce_modules
    juce_audio_basics
    juce_audio_formats
    juce_audio_processors
    juce_audio_processors_headless
    juce_core
    juce_data_structures
    juce_dsp
    juce_events
    juce_graphics
    juce_gui_basics
    juce_gui_extra)

add_library(halcyne_framework STATIC)
halcyne_use_compiler_cache(halcyne_framework)
foreach(module IN LISTS juce_modules)
    if(APPLE)
        file(GLOB sources "${HALCYNE_JUCE_MODULES}/${module}/${module}*.mm" "${HALCYNE_JUCE_MODULES}/${module}/${module}*.c")
    else()
        file(GLOB sources "${HALCYNE_JUCE_MODULES}/${module}/${module}*.cpp" "${HALCYNE_JUCE_MODULES}/${module}/${module}*.c")
    endif()
    list(FILTER sources EXCLUDE REGEX "_(ara|lv2_libs)\\.cpp$")
    target_sources(halcyne_framework PRIVATE ${sources})
    target_compile_definitions(halcyne_framework PUBLIC JUCE_MODULE_AVAILABLE_${module}=1)
endforeach()

set(vst3_sdk "${HALCYNE_JUCE_MODULES}/juce_audio_processors_headless/format_types/VST3_SDK")
target_include_directories(halcyne_framework SYSTEM PUBLIC "${HALCYNE_JUCE_MODULES}" "${vst3_sdk}")
target_compile_definitions(halcyne_framework
    PUBLIC
        JUCE_GLOBAL_MODULE_SETTINGS_INCLUDED=1
        JUCE_STANDALONE_APPLICATION=0
        JUCE_PLUGINHOST_VST3=1
        JUCE_VST3_CAN_REPLACE_VST2=0
        JUCE_WEB_BROWSER=0
        JUCE_USE_CURL=0
        JUCE_USE_FLAC=1
        JUCE_USE_OGGVORBIS=1
        JUCE_STRICT_REFCOUNTEDPOINTER=1)

if(MSVC)
    target_compile_options(halcyne_framework PRIVATE /bigobj /w)
else()
    target_compile_options(halcyne_framework PRIVATE -w)
endif()

if(UNIX AND NOT APPLE)
    find_package(PkgConfig REQUIRED)
    pkg_check_modules(system_libraries REQUIRED IMPORTED_TARGET
        zlib libpng libjpeg flac ogg vorbis vorbisenc vorbisfile fftw3f freetype2 fontconfig)
    find_package(Threads REQUIRED)
    target_compile_definitions(halcyne_framework PUBLIC LINUX=1 JUCE_DSP_USE_STATIC_FFTW=1)
    target_link_libraries(halcyne_framework PUBLIC
        PkgConfig::system_libraries Threads::Threads ${CMAKE_DL_LIBS} rt)
endif()
