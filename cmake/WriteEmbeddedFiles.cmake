# SPDX-License-Identifier: AGPL-3.0-or-later
# Writes the source file that holds the embedded files. Run by the build with
# INPUTS (text files of paths, absolute or from the list's own folder), OUTPUT and MSVC.

set(files "")
foreach(list IN LISTS INPUTS)
    file(STRINGS "${list}" paths)
    get_filename_component(folder "${list}" DIRECTORY)
    foreach(path IN LISTS paths)
        get_filename_component(path "${path}" ABSOLUTE BASE_DIR "${folder}")
        list(APPEND files "${path}")
    endforeach()
endforeach()
set(data "")
set(table "")
set(index 0)
foreach(file IN LISTS files)
    get_filename_component(name "${file}" NAME)
    file(SIZE "${file}" size)
    if(MSVC)
        # No .incbin there, so the bytes are written out.
        file(READ "${file}" bytes HEX)
        string(REGEX REPLACE "([0-9a-f][0-9a-f])" "0x\\1," bytes "${bytes}")
        string(APPEND data "alignas (16) static const unsigned char halcyneFile${index}[] = { ${bytes} 0 };\n")
    else()
        string(APPEND data "EMBED (halcyneFile${index}, \"${file}\")\n")
    endif()
    string(APPEND table "    { \"${name}\", halcyneFile${index}, ${size} },\n")
    math(EXPR index "${index} + 1")
endforeach()

file(WRITE "${OUTPUT}" "// Written by the build.
#include \"resources/Resources.h\"

#if defined (__APPLE__)
 #define SECTION \".const_data\"
 #define SYMBOL(name) \"_\" #name
#elif defined (_WIN32)
 #define SECTION \".section .rdata\"
 #define SYMBOL(name) #name
#else
 #define SECTION \".section .rodata\"
 #define SYMBOL(name) #name
#endif
#define EMBED(name, path) \\
    extern \"C\" const unsigned char name[]; \\
    asm (SECTION \"\\n.balign 16\\n.globl \" SYMBOL (name) \"\\n\" SYMBOL (name) \":\\n\" \\
         \".incbin \\\"\" path \"\\\"\\n.byte 0\\n.text\\n\");

${data}
namespace resources::detail
{
extern const Resource table[];
extern const std::size_t tableSize;
const Resource table[] = {
${table}    { {}, nullptr, 0 }
};
const std::size_t tableSize = ${index};
}
")
