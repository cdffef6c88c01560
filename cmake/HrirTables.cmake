# SPDX-License-Identifier: AGPL-3.0-or-later
# Makes the binaural panner's tables and embeds them; resources/HrirTables.h says whose
# measurements they are. Only the tool that makes them needs libmysofa.

function(halcyne_make_hrir_tables)
    find_library(HALCYNE_MYSOFA mysofa REQUIRED)
    find_path(HALCYNE_MYSOFA_HEADERS mysofa.h REQUIRED)
    find_file(HALCYNE_HRIR_SET MIT_KEMAR_normal_pinna.sofa
        PATHS /usr/share/libmysofa /usr/local/share/libmysofa REQUIRED
        DOC "The measurements of a dummy head that come with libmysofa")

    add_executable(halcyne_hrir EXCLUDE_FROM_ALL "${CMAKE_SOURCE_DIR}/tools/hrir/MakeTables.cpp")
    target_include_directories(halcyne_hrir PRIVATE "${CMAKE_SOURCE_DIR}" "${HALCYNE_MYSOFA_HEADERS}")
    target_link_libraries(halcyne_hrir PRIVATE "${HALCYNE_MYSOFA}")
    if(NOT MSVC)
        # In place of the build's own options: what the library leaks is not for our sanitisers.
        set_target_properties(halcyne_hrir PROPERTIES COMPILE_OPTIONS "-Wall;-Wextra" LINK_OPTIONS "")
    endif()

    set(tables "${CMAKE_BINARY_DIR}/resources/hrir_tables.bin")
    add_custom_command(OUTPUT "${tables}"
        COMMAND halcyne_hrir "${HALCYNE_HRIR_SET}" "${tables}"
        DEPENDS halcyne_hrir "${HALCYNE_HRIR_SET}"
        COMMENT "Making the head-related impulse responses" VERBATIM)
    halcyne_add_resources("${tables}")
endfunction()
