# How the libraries, plug-ins, tests and benchmarks of this project are declared.

# Standard headers, compiled once for everything; once more for the tests, with GoogleTest's.
set(STANDARD_HEADERS
  <algorithm> <array> <atomic> <charconv> <chrono> <cmath> <condition_variable> <cstddef> <cstdint> <deque> <filesystem>
  <fstream> <functional> <limits> <map> <memory> <mutex> <numbers> <numeric> <optional> <ranges> <set> <span> <sstream>
  <string> <string_view> <thread> <unordered_map> <utility> <variant> <vector>)
add_library(StandardHeaders OBJECT ${CMAKE_SOURCE_DIR}/Tools/StandardHeaders.cpp)
target_precompile_headers(StandardHeaders PRIVATE ${STANDARD_HEADERS})
if(BUILD_TESTING)
  add_library(TestHeaders OBJECT ${CMAKE_SOURCE_DIR}/Tools/StandardHeaders.cpp)
  target_precompile_headers(TestHeaders PRIVATE ${STANDARD_HEADERS} <gmock/gmock.h> <gtest/gtest.h>)
  target_link_libraries(TestHeaders PRIVATE GTest::gtest GTest::gmock)
  add_library(TestMain STATIC ${CMAKE_SOURCE_DIR}/Tools/TestMain.cpp)
  target_precompile_headers(TestMain REUSE_FROM TestHeaders)
  target_compile_definitions(TestMain PRIVATE FRESH="${CMAKE_SOURCE_DIR}/Tools/fresh"
    TEST_DATA="${CMAKE_BINARY_DIR}/TestData/by-hand/")
  target_link_libraries(TestMain PUBLIC GTest::gtest GTest::gmock)
endif()

function(use_standard_headers NAME)
  target_precompile_headers(${NAME} REUSE_FROM StandardHeaders)
  set_target_properties(${NAME} PROPERTIES DEFINE_SYMBOL "")
endfunction()

# Where the program looks for what it loads by name: plug-ins, texts of the applications.
set(PLUGIN_FOLDER ${CMAKE_BINARY_DIR}/lib/wmx6271-simulator)
# Builds all that is loaded by name.
add_custom_target(Plugins)

# house_library(NAME [PLUGIN] [EACH_TEST_ALONE] [FOLDERS a b ...] LINKS x y ...)
# A shared library of all sources in this folder (and in FOLDERS below it). The sources in Test/ become the program
# NAMETest, which ctest runs. PLUGIN: loaded at run time by its name, never linked.
# A library that has headers only is an interface. The sources in Samples/ become a module of prepared data, see
# Common/Samples/Sample.h.
function(house_library NAME)
  cmake_parse_arguments(ARG "PLUGIN;EACH_TEST_ALONE" "" "FOLDERS;LINKS;PRIVATE;TEST_LINKS" ${ARGN})
  set(PATTERNS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
  set(TEST_PATTERNS ${CMAKE_CURRENT_SOURCE_DIR}/Test/*.cpp)
  foreach(FOLDER ${ARG_FOLDERS})
    list(APPEND PATTERNS ${CMAKE_CURRENT_SOURCE_DIR}/${FOLDER}/*.cpp)
    list(APPEND TEST_PATTERNS ${CMAKE_CURRENT_SOURCE_DIR}/${FOLDER}/Test/*.cpp)
  endforeach()
  file(GLOB SOURCES CONFIGURE_DEPENDS ${PATTERNS})
  file(GLOB TESTS CONFIGURE_DEPENDS ${TEST_PATTERNS})
  if(SOURCES)
    if(ARG_PLUGIN)
      add_library(${NAME} MODULE ${SOURCES})
      set_target_properties(${NAME} PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${PLUGIN_FOLDER})
      add_dependencies(Plugins ${NAME})
    else()
      add_library(${NAME} SHARED ${SOURCES})
    endif()
    use_standard_headers(${NAME})
    target_include_directories(${NAME} PUBLIC ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/Platform)
    target_link_libraries(${NAME} PUBLIC ${ARG_LINKS} PRIVATE ${ARG_PRIVATE})
    add_dependencies(${NAME} Registry)
  else()
    add_library(${NAME} INTERFACE)
    target_include_directories(${NAME} INTERFACE ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/Platform)
    target_link_libraries(${NAME} INTERFACE ${ARG_LINKS})
  endif()
  file(GLOB SAMPLES CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/Samples/*.cpp)
  if(SAMPLES)
    add_library(${NAME}Samples MODULE ${SAMPLES})
    set_target_properties(${NAME}Samples PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${PLUGIN_FOLDER}/samples)
    use_standard_headers(${NAME}Samples)
    target_link_libraries(${NAME}Samples PRIVATE ${NAME} Samples ${ARG_PRIVATE})
    add_dependencies(Plugins ${NAME}Samples)
  endif()
  if(TESTS AND BUILD_TESTING)
    set(ALONE "")
    if(ARG_EACH_TEST_ALONE)
      set(ALONE EACH_TEST_ALONE)
    endif()
    house_test(${NAME}Test ${ALONE} SOURCES ${TESTS} LINKS ${ARG_TEST_LINKS})
    if(SAMPLES)
      add_dependencies(${NAME}Test ${NAME}Samples)
    endif()
    if(ARG_PLUGIN)
      add_dependencies(${NAME}Test ${NAME})
    else()
      target_link_libraries(${NAME}Test PRIVATE ${NAME} ${ARG_PRIVATE})
    endif()
  endif()
endfunction()

# house_application(NAME NUMBER [PLACE n] [TYPE t] [FOLDERS a b ...] [LINKS x y ...] [PRIVATE x y ...] [TEST_LINKS x y ...])
# The plug-in of an application on the station base layer. Its tests and other plug-ins can link it. With a PLACE the
# instrument loads it, see house_menu_entry. No two have the same number.
function(house_application NAME NUMBER)
  cmake_parse_arguments(ARG "" "PLACE;TYPE" "FOLDERS;LINKS;PRIVATE;TEST_LINKS" ${ARGN})
  get_property(OWNER GLOBAL PROPERTY APPLICATION_${NUMBER})
  if(OWNER)
    message(FATAL_ERROR "${NAME} has the number ${NUMBER}, which is ${OWNER}'s. Choose one that stands nowhere yet.")
  endif()
  set_property(GLOBAL PROPERTY APPLICATION_${NUMBER} ${NAME})
  house_library(${NAME} EACH_TEST_ALONE FOLDERS ${ARG_FOLDERS} LINKS Stalwen ${ARG_LINKS} PRIVATE ${ARG_PRIVATE}
    TEST_LINKS StationKit ${ARG_TEST_LINKS})
  set_target_properties(${NAME} PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${PLUGIN_FOLDER})
  add_dependencies(Plugins ${NAME})
  if(ARG_PLACE)
    house_menu_entry(${NAME} ${NUMBER} ${ARG_PLACE} ${ARG_TYPE})
  endif()
endfunction()

# house_variant(NAME NUMBER [FOLDERS …] [LINKS …] [TEST_LINKS …])
# A plug-in that adds itself to the road application. The instrument loads it, but no menu lists it.
function(house_variant NAME NUMBER)
  cmake_parse_arguments(ARG "" "" "FOLDERS;LINKS;TEST_LINKS" ${ARGN})
  house_application(${NAME} ${NUMBER} PLACE 61 TYPE 2 FOLDERS ${ARG_FOLDERS} LINKS Trellisk ${ARG_LINKS}
    TEST_LINKS RoadKit ${ARG_TEST_LINKS})
endfunction()

# house_menu_entry(LIBRARY NUMBER PLACE [TYPE]): lists the function StartNUMBER of a plug-in in applications.ini.
# The menus are in the order of the places. TYPE is 1 unless given; 2 is not offered on the start screens.
function(house_menu_entry LIBRARY NUMBER PLACE)
  set(TYPE 1)
  if(ARGN)
    set(TYPE ${ARGN})
  endif()
  set_property(GLOBAL APPEND PROPERTY MENU_ENTRIES "${PLACE}:[${NUMBER}]\nlibrary=${LIBRARY}\ntype=${TYPE}\nfamily=2\n")
endfunction()

# Writes applications.ini, once all folders have declared their applications.
function(write_application_list)
  get_property(ENTRIES GLOBAL PROPERTY MENU_ENTRIES)
  list(SORT ENTRIES COMPARE NATURAL)
  list(TRANSFORM ENTRIES REPLACE "^[0-9]+:" "")
  list(JOIN ENTRIES "" TEXT)
  file(GENERATE OUTPUT ${PLUGIN_FOLDER}/applications.ini CONTENT "${TEXT}")
endfunction()

# house_test(NAME [EACH_TEST_ALONE] SOURCES a.cpp ... LINKS x y ...): a GoogleTest program that ctest runs on fresh data.
# EACH_TEST_ALONE: each of its tests gets a process and data of its own, so that they run side by side; for tests of the
# whole instrument, which mostly wait for its sensors.
function(house_test NAME)
  if(NOT BUILD_TESTING)
    return()
  endif()
  cmake_parse_arguments(ARG "EACH_TEST_ALONE" "" "SOURCES;LINKS" ${ARGN})
  add_executable(${NAME} ${ARG_SOURCES})
  target_precompile_headers(${NAME} REUSE_FROM TestHeaders)
  target_include_directories(${NAME} PRIVATE ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/Platform)
  target_link_libraries(${NAME} PRIVATE ${ARG_LINKS} TestMain)
  # The texts, which are loaded by name.
  add_dependencies(${NAME} Phrasebook Registry)
  if(ARG_EACH_TEST_ALONE)
    configure_file(${CMAKE_SOURCE_DIR}/Tools/EachTestAlone.cmake.in ${NAME}.cmake @ONLY)
    set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${CMAKE_CURRENT_BINARY_DIR}/${NAME}.cmake)
  else()
    house_run(${NAME} $<TARGET_FILE:${NAME}>)
  endif()
endfunction()

# house_benchmark(NAME [WITH_SCREENS] LINKS x y ...): the Google Benchmark program made of NAME.cpp.
function(house_benchmark NAME)
  cmake_parse_arguments(ARG "WITH_SCREENS" "" "LINKS" ${ARGN})
  add_executable(${NAME} ${NAME}.cpp)
  if(ARG_WITH_SCREENS)
    target_sources(${NAME} PRIVATE ScreenMain.cpp)
    target_link_libraries(${NAME} PRIVATE Qt6::Gui)
  endif()
  use_standard_headers(${NAME})
  target_include_directories(${NAME} PRIVATE ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/Platform)
  target_link_libraries(${NAME} PRIVATE ${ARG_LINKS} benchmark::benchmark benchmark::benchmark_main)
endfunction()

# house_run(NAME COMMAND ...): a test that runs the command on fresh data, which it leaves in TestData/NAME.
function(house_run NAME)
  add_test(NAME ${NAME} COMMAND ${CMAKE_SOURCE_DIR}/Tools/fresh ${CMAKE_BINARY_DIR}/TestData/${NAME} ${ARGN})
endfunction()
