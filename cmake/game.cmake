# What every library, program and test of the game has in common.

option(GAME_SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)
option(GAME_TESTS "Build the tests, which need GoogleTest" ON)
option(GAME_BENCHMARKS "Build the benchmarks" OFF)
option(GAME_TEST_AIDS "Build the tester's aids that can change a player's data" OFF)

find_package(Threads REQUIRED)
find_package(PkgConfig REQUIRED)

add_library(game_options INTERFACE)
target_include_directories(game_options INTERFACE ${PROJECT_SOURCE_DIR}/src)
# GCC 12's own headers use what they call deprecated: each std::stable_sort would give a warning.
target_compile_options(game_options INTERFACE
  -Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers -Wno-deprecated-declarations -Werror=return-type
  -fno-fast-math -ffp-contract=off)
# Files are named from the project's root on, in messages and for debuggers: what was compiled in one clone then serves all
# others, through ccache, and leads each to its own sources. ccache itself names headers from the build's folder on.
file(RELATIVE_PATH way_to_root ${PROJECT_BINARY_DIR} ${PROJECT_SOURCE_DIR})
target_compile_options(game_options INTERFACE
  -ffile-prefix-map=${PROJECT_SOURCE_DIR}/= -ffile-prefix-map=${way_to_root}= -fdebug-compilation-dir=.)
target_link_libraries(game_options INTERFACE Threads::Threads)
if(GAME_SANITIZE)
  target_compile_options(game_options INTERFACE -fsanitize=address,undefined -fno-sanitize-recover=undefined
    -fno-omit-frame-pointer)
  target_link_options(game_options INTERFACE -fsanitize=address,undefined)
endif()
if(GAME_TEST_AIDS)
  target_compile_definitions(game_options INTERFACE GAME_TEST_AIDS=1)
endif()

# Files of one folder are compiled together: that costs little more than one of them alone, since nearly all time goes into
# the headers. Large groups are good for a fresh clone, small ones for the next build after a change. So names in anonymous
# namespaces are unique within a folder. An editor that wants each file's own command configures with
# -DCMAKE_UNITY_BUILD=OFF.
set(GAME_FILES_TOGETHER 8 CACHE STRING "How many files of a folder are compiled together")
function(compile_together target)
  set(last "")
  foreach(source ${ARGN})
    get_filename_component(folder ${source} DIRECTORY)
    if(NOT folder STREQUAL last)
      set(last ${folder})
      set(count 0)
    endif()
    file(RELATIVE_PATH group ${CMAKE_CURRENT_SOURCE_DIR} ${folder})
    math(EXPR part "${count} / ${GAME_FILES_TOGETHER}")
    math(EXPR count "${count} + 1")
    string(MAKE_C_IDENTIFIER "${group}_${part}" group)
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${group})
  endforeach()
  set_target_properties(${target} PROPERTIES UNITY_BUILD_MODE GROUP)
endfunction()

# game_library(<name> [DEPENDS <library>...])
# One subsystem: all sources below the calling folder. Contracts in other subsystems' api/ folders can be
# included without a dependency; DEPENDS names those whose code is called.
function(game_library name)
  cmake_parse_arguments(ARG "" "" "DEPENDS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.c)
  if(NOT sources)
    # Only its contracts exist so far.
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE game_options ${ARG_DEPENDS})
    return()
  endif()
  add_library(${name} STATIC ${sources})
  compile_together(${name} ${sources})
  target_link_libraries(${name} PUBLIC game_options ${ARG_DEPENDS})
endfunction()

# Many tests begin a task only to see what it does to the game. Linked last, so that this stands behind -Wall.
add_library(test_options INTERFACE)
target_compile_options(test_options INTERFACE -Wno-unused-result)

# game_tests(<name> [SHARES N] DEPENDS <library>...)
# The test program of one subsystem: all sources below the calling folder. With SHARES N, its tests are spread over N
# processes that run side by side.
function(game_tests name)
  cmake_parse_arguments(ARG "" "SHARES" "DEPENDS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
  add_executable(${name} ${sources} ${PROJECT_SOURCE_DIR}/tests/support/test_program.cpp)
  compile_together(${name} ${sources})
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/tests)
  target_link_libraries(${name} PRIVATE ${ARG_DEPENDS} GTest::gmock GTest::gtest GTest::gtest_main
    test_options)
  add_dependencies(${name} pictures sounds)
  if(NOT ARG_SHARES)
    set(ARG_SHARES 1)
  endif()
  foreach(share RANGE 1 ${ARG_SHARES})
    set(test ${name})
    if(ARG_SHARES GREATER 1)
      string(APPEND test _${share})
    endif()
    math(EXPR index "${share} - 1")
    add_test(NAME ${test} COMMAND ${name} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
    set_tests_properties(${test} PROPERTIES TIMEOUT 1800
      ENVIRONMENT "GTEST_TOTAL_SHARDS=${ARG_SHARES};GTEST_SHARD_INDEX=${index}")
  endforeach()
endfunction()

# game_bench(<name> DEPENDS <library>...)
# The benchmarks of one subsystem: all sources below the calling folder. State limits with bench/budget.h.
function(game_bench name)
  cmake_parse_arguments(ARG "" "" "DEPENDS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
  add_executable(${name} ${sources} ${PROJECT_SOURCE_DIR}/bench/main.cpp)
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/bench)
  target_link_libraries(${name} PRIVATE ${ARG_DEPENDS} benchmark::benchmark)
  add_dependencies(${name} pictures sounds)
  if(GAME_TESTS)
    # So that they stay in order: one run, without limits.
    add_test(NAME ${name} COMMAND ${name} --once WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
    set_tests_properties(${name} PROPERTIES TIMEOUT 1800)
  endif()
endfunction()

# Adds every folder below the calling one that has a CMakeLists.txt.
macro(add_all_subdirectories)
  file(GLOB lists CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*/CMakeLists.txt)
  foreach(list IN LISTS lists)
    get_filename_component(folder ${list} DIRECTORY)
    add_subdirectory(${folder})
  endforeach()
endmacro()
