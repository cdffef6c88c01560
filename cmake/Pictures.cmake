# SPDX-License-Identifier: AGPL-3.0-or-later
# Paints the pictures and embeds them. The build folder keeps the set that belongs
# to this state of the painter's sources, and the user's cache folder has a copy from
# which other checkouts take theirs without building the painter. For a new state it
# paints only the pictures whose own inputs have changed (see PictureStore).

function(halcyne_paint_pictures)
    file(GLOB sources CONFIGURE_DEPENDS "${CMAKE_SOURCE_DIR}/tools/paint/*")
    list(APPEND sources
        "${CMAKE_SOURCE_DIR}/resources/Pictures.h"
        "${CMAKE_SOURCE_DIR}/plugin/transformer/TransformerCatalogue.h"
        "${CMAKE_SOURCE_DIR}/plugin/transformer/TransformerCatalogue.cpp")
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${sources})

    set(hashes "")
    foreach(source IN LISTS sources)
        file(SHA256 "${source}" hash)
        string(APPEND hashes "${hash}")
    endforeach()
    string(SHA256 hash "${hashes}")
    string(SUBSTRING "${hash}" 0 16 hash)

    # Always there to be built by name, but built by itself only when needed.
    list(FILTER sources INCLUDE REGEX "\\.cpp$")
    add_executable(halcyne_painter EXCLUDE_FROM_ALL ${sources})
    target_include_directories(halcyne_painter PRIVATE "${CMAKE_SOURCE_DIR}")
    target_link_libraries(halcyne_painter PRIVATE halcyne_framework)
    target_compile_definitions(halcyne_painter PRIVATE "HALCYNE_INTER_MEDIUM=\"${HALCYNE_INTER_Medium}\""
        "HALCYNE_PAINTER_CODE=\"${CMAKE_SOURCE_DIR}/tools/paint\"")
    if(NOT MSVC)
        # In place of the build's own options: it runs at full speed also where the rest is made to be debugged.
        set_target_properties(halcyne_painter PROPERTIES COMPILE_OPTIONS "-O3;-fno-math-errno;-Wall;-Wextra")
    endif()

    file(GLOB outdated "${CMAKE_BINARY_DIR}/resources/pictures/*")
    list(FILTER outdated EXCLUDE REGEX "/${hash}$")
    if(outdated)
        file(REMOVE_RECURSE ${outdated})
    endif()

    set(folder "${CMAKE_BINARY_DIR}/resources/pictures/${hash}")
    set(copy "${HALCYNE_CACHE}/pictures/${hash}")
    if(NOT EXISTS "${folder}/list.txt" AND EXISTS "${copy}/list.txt")
        # The list last: it stands for a whole set.
        file(COPY "${copy}/" DESTINATION "${folder}" PATTERN list.txt EXCLUDE)
        file(COPY "${copy}/list.txt" DESTINATION "${folder}")
    endif()
    if(NOT EXISTS "${folder}/list.txt")
        add_custom_command(OUTPUT "${folder}/list.txt"
            COMMAND halcyne_painter "${folder}" "${copy}" "${HALCYNE_CACHE}/painted"
            COMMENT "Painting the pictures" VERBATIM)
    endif()
    halcyne_add_resource_list("${folder}/list.txt")
endfunction()
