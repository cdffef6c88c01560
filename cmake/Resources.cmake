# SPDX-License-Identifier: AGPL-3.0-or-later
# Compiles files into the code library. They are read with resources::find().
#
# Embedded are all data files below resources/, the Inter typeface and whatever
# halcyne_add_resources() was given before halcyne_embed_resources() runs. Files
# made by a custom command of the build can be added too. Where only the build
# knows their names, halcyne_add_resource_list() takes a text file that it writes:
# one name a line, of files in the same folder.

set_property(GLOBAL PROPERTY halcyne_resources "")
set_property(GLOBAL PROPERTY halcyne_resource_lists "")

foreach(weight Regular Medium)
    find_file(HALCYNE_INTER_${weight} Inter-${weight}.otf
        PATHS /usr/share/fonts/opentype/inter "$ENV{HOME}/.fonts" "$ENV{WINDIR}/Fonts" REQUIRED
        DOC "The Inter typeface, ${weight}")
endforeach()

function(halcyne_add_resources)
    foreach(file IN LISTS ARGN)
        get_filename_component(file "${file}" ABSOLUTE)
        set_property(GLOBAL APPEND PROPERTY halcyne_resources "${file}")
    endforeach()
endfunction()

function(halcyne_add_resource_list list)
    set_property(GLOBAL APPEND PROPERTY halcyne_resource_lists "${list}")
endfunction()

function(halcyne_embed_resources target)
    file(GLOB_RECURSE data CONFIGURE_DEPENDS "${CMAKE_SOURCE_DIR}/resources/*")
    list(FILTER data EXCLUDE REGEX "\\.(cpp|h|md|txt|cmake)$")
    get_property(added GLOBAL PROPERTY halcyne_resources)
    get_property(lists GLOBAL PROPERTY halcyne_resource_lists)

    set(files ${data} "${HALCYNE_INTER_Regular}" "${HALCYNE_INTER_Medium}" ${added})
    set(generated "${CMAKE_BINARY_DIR}/resources/EmbeddedFiles.cpp")
    set(list "${CMAKE_BINARY_DIR}/resources/files.txt")
    list(JOIN files "\n" lines)
    file(GENERATE OUTPUT "${list}" CONTENT "${lines}\n")
    set(writer "${CMAKE_SOURCE_DIR}/cmake/WriteEmbeddedFiles.cmake")
    add_custom_command(OUTPUT "${generated}"
        COMMAND ${CMAKE_COMMAND} "-DINPUTS=${list};${lists}" -DOUTPUT=${generated} -DMSVC=${MSVC} -P "${writer}"
        DEPENDS ${files} "${list}" ${lists} "${writer}"
        COMMENT "Embedding resources" VERBATIM)
    target_sources(${target} PRIVATE "${generated}")
    set_source_files_properties("${generated}" PROPERTIES
        OBJECT_DEPENDS "${files};${lists}" SKIP_PRECOMPILE_HEADERS ON)
endfunction()
