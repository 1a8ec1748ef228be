# Every folder below src/ is one library; these functions find its files, so that adding a file
# needs no change to a list. A folder without sources yet is an empty interface library.

# vellomar_library(NAME [SHARED] [DEPENDS folder...] [LOADS folder...] [LINKS library...])
#   DEPENDS: the folders whose headers this one may include (tools/check_includes.py holds it to that).
#   LOADS: modules that are loaded by name at run time; their headers may be included too.
#   LINKS: outside libraries, private to this folder.
function(vellomar_library name)
    cmake_parse_arguments(ARG "SHARED" "" "DEPENDS;LOADS;LINKS" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
    if(NOT sources)
        add_library(${name} INTERFACE)
        target_include_directories(${name} INTERFACE ${CMAKE_SOURCE_DIR}/src)
        target_link_libraries(${name} INTERFACE ${ARG_DEPENDS})
        return()
    endif()
    if(ARG_SHARED)
        add_library(${name} SHARED ${sources})
        set_target_properties(${name} PROPERTIES OUTPUT_NAME vlm${name})
    else()
        add_library(${name} STATIC ${sources})
    endif()
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src ${generated_headers})
    target_link_libraries(${name} PUBLIC ${ARG_DEPENDS} PRIVATE ${ARG_LINKS})
    add_dependencies(${name} text_names)
    vellomar_use_precompiled(${name} precompiled)
    if(ARG_LOADS)
        add_dependencies(${name} ${ARG_LOADS})
    endif()
endfunction()

# vellomar_module(NAME FILE name [DEPENDS folder...])
#   A library that programs load by its file name at run time.
function(vellomar_module name)
    cmake_parse_arguments(ARG "" "FILE" "DEPENDS" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp)
    add_library(${name} MODULE ${sources})
    set_target_properties(${name} PROPERTIES PREFIX "" OUTPUT_NAME ${ARG_FILE} SUFFIX "")
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
    target_link_libraries(${name} PUBLIC ${ARG_DEPENDS})
endfunction()

# vellomar_program(NAME DEPENDS folder)
#   A program whose main function is in that folder's main.cpp. It starts from the build's bin
#   folder, with its fonts and resources beside it.
function(vellomar_program name)
    cmake_parse_arguments(ARG "" "" "DEPENDS" ${ARGN})
    add_executable(${name} ${CMAKE_SOURCE_DIR}/src/${ARG_DEPENDS}/main.cpp)
    target_link_libraries(${name} PRIVATE ${ARG_DEPENDS})
    if(VELLOMAR_TESTS)
        target_sources(${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests/support/test_build.cpp)
    endif()
    add_dependencies(${name} fonts resources papers worksheets chords data)
endfunction()

# In seconds, against tests that hang: on a busy machine, good ones take many times as long as alone.
set(test_time_limit 1200)

# vellomar_tests(NAME [SHARES count] [DEPENDS folder...])
#   The files tests/NAME/*_test.cpp (and helpers beside them) make one test program. Its tests can be
#   shared out to several runs side by side.
#   Each run has a fresh home folder of its own, VELLOMAR_HOME, and sees the same fonts everywhere.
function(vellomar_tests name)
    cmake_parse_arguments(ARG "" "SHARES" "DEPENDS" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${name}/*.cpp)
    if(NOT sources)
        return()
    endif()
    add_executable(${name}_test ${sources} ${CMAKE_SOURCE_DIR}/tests/support/test_build.cpp
        ${CMAKE_SOURCE_DIR}/tests/support/driven_program.cpp)
    target_include_directories(${name}_test PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    target_link_libraries(${name}_test PRIVATE ${name} ${ARG_DEPENDS} GTest::gtest GTest::gtest_main)
    vellomar_use_precompiled(${name}_test precompiled_for_tests)
    add_dependencies(${name}_test resources fonts)
    if(NOT ARG_SHARES)
        set(ARG_SHARES 1)
    endif()
    foreach(share RANGE 1 ${ARG_SHARES})
        set(run ${name})
        if(ARG_SHARES GREATER 1)
            set(run ${name}-${share})
        endif()
        math(EXPR index "${share} - 1")
        add_test(NAME ${run} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
            COMMAND ${CMAKE_SOURCE_DIR}/tests/support/with_fresh_home $<TARGET_FILE:${name}_test>)
        # Work trees are tested side by side.
        set(temporary ${CMAKE_BINARY_DIR}/temporary/${run})
        file(MAKE_DIRECTORY ${temporary})
        set_tests_properties(${run} PROPERTIES TIMEOUT ${test_time_limit} ENVIRONMENT
            "TMPDIR=${temporary};TEST_TMPDIR=${temporary};VELLOMAR_HOME=${CMAKE_BINARY_DIR}/home/${run};VELLOMAR_DISPLAY=headless:1600x1000;FONTCONFIG_FILE=${CMAKE_SOURCE_DIR}/tests/support/fonts.conf;CUPS_SERVER=/no/printers;VELLOMAR_SOUNDFONT=/usr/share/sounds/sf2/TimGM6mb.sf2;GTEST_TOTAL_SHARDS=${ARG_SHARES};GTEST_SHARD_INDEX=${index}")
    endforeach()
endfunction()
