# The headers that nearly every file reads are compiled once: the standard library's and core's.
#
# A precompiled header differs from run to run, so the compiler cache is given a sum of its text
# instead; with it all work trees still share their objects, and benchmarks those of the program.
# Sources go on including what they use.
set(CMAKE_PCH_PROLOGUE "") # CMake's own would silence the warnings of these headers

set(precompiled_headers
    <algorithm> <array> <cmath> <cstdint> <cstdlib> <cstring> <functional> <iterator> <map> <memory> <optional>
    <span> <string> <string_view> <unordered_map> <utility> <vector>
    <core/text/ansi_string.h> <core/text/chars.h> <core/text/string_list.h> <core/text/text.h> <core/text/utf16_string.h>
    <core/containers/value_array_sort.h> <core/containers/value_list.h>)

# vellomar_precompiled_headers(NAME [header...])
#   A target whose precompiled headers, the usual ones and those named, others use with
#   vellomar_use_precompiled(). They must be compiled with the same flags.
function(vellomar_precompiled_headers name)
    set(headers ${precompiled_headers} ${ARGN})
    set(folder ${CMAKE_CURRENT_BINARY_DIR}/CMakeFiles/${name}.dir)
    list(TRANSFORM headers PREPEND "#include " OUTPUT_VARIABLE text)
    list(JOIN text "\n" text)
    file(CONFIGURE OUTPUT ${folder}/${name}.cpp CONTENT "${text}\n" @ONLY)

    set(sum ${folder}/cmake_pch.hxx.gch.sum)
    add_custom_command(OUTPUT ${sum}
        COMMAND ${CMAKE_CXX_COMPILER} -std=c++20 -I${CMAKE_SOURCE_DIR}/src -I${CMAKE_CURRENT_SOURCE_DIR} -E -dD -MD -MF ${sum}.d -MT ${sum}
            ${folder}/${name}.cpp | sed -e s:${CMAKE_SOURCE_DIR}/:: -e s:build/bench/:build/program/: | sha256sum >${sum}
        DEPENDS ${folder}/${name}.cpp DEPFILE ${sum}.d COMMENT "Summing up ${name}")
    add_custom_target(${name}_sum DEPENDS ${sum})

    add_library(${name} OBJECT ${folder}/${name}.cpp)
    target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/src)
    target_precompile_headers(${name} PRIVATE ${headers})
    add_dependencies(${name} ${name}_sum)
endfunction()

function(vellomar_use_precompiled target name)
    target_precompile_headers(${target} REUSE_FROM ${name})
    add_dependencies(${target} ${name}_sum)
endfunction()
