# How the libraries, plug-ins, tests and benchmarks of this project are declared.

# Standard headers, compiled once for everything.
add_library(StandardHeaders OBJECT ${CMAKE_SOURCE_DIR}/Tools/StandardHeaders.cpp)
target_precompile_headers(StandardHeaders PRIVATE
  <algorithm> <array> <chrono> <cmath> <cstddef> <cstdint> <functional> <map> <memory> <mutex> <optional> <span>
  <string> <string_view> <vector>)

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
# A library that has headers only is an interface.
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
  if(TESTS)
    set(ALONE "")
    if(ARG_EACH_TEST_ALONE)
      set(ALONE EACH_TEST_ALONE)
    endif()
    house_test(${NAME}Test ${ALONE} SOURCES ${TESTS} LINKS ${ARG_TEST_LINKS})
    if(ARG_PLUGIN)
      add_dependencies(${NAME}Test ${NAME})
    else()
      target_link_libraries(${NAME}Test PRIVATE ${NAME} ${ARG_PRIVATE})
    endif()
  endif()
endfunction()

# house_application(NAME NUMBER [FOLDERS a b ...] [LINKS x y ...])
# The plug-in of an application on the station base layer. Its tests and other plug-ins can link it; the names of its
# texts are in "Registry/TextsNUMBER.h".
function(house_application NAME NUMBER)
  cmake_parse_arguments(ARG "" "" "FOLDERS;LINKS" ${ARGN})
  house_library(${NAME} EACH_TEST_ALONE FOLDERS ${ARG_FOLDERS} LINKS Stalwen ${ARG_LINKS} TEST_LINKS Qt6::Gui)
  set_target_properties(${NAME} PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${PLUGIN_FOLDER})
  add_dependencies(Plugins ${NAME})

  set(HEADER ${CMAKE_BINARY_DIR}/generated/Registry/Texts${NUMBER}.h)
  set(MAKER ${CMAKE_SOURCE_DIR}/Resources/make-ids.py)
  set(TABLE ${CMAKE_SOURCE_DIR}/Resources/Registry/application-texts.tsv)
  add_custom_command(OUTPUT ${HEADER} COMMAND ${Python3_EXECUTABLE} ${MAKER} ${HEADER} ${TABLE}
    DEPENDS ${MAKER} ${TABLE} VERBATIM)
  target_sources(${NAME} PRIVATE ${HEADER})
endfunction()

# house_test(NAME [EACH_TEST_ALONE] SOURCES a.cpp ... LINKS x y ...): a GoogleTest program that ctest runs on fresh data.
# EACH_TEST_ALONE: each of its tests gets a process and data of its own, so that they run side by side; for tests of the
# whole instrument, which mostly wait for its sensors.
function(house_test NAME)
  cmake_parse_arguments(ARG "EACH_TEST_ALONE" "" "SOURCES;LINKS" ${ARGN})
  add_executable(${NAME} ${ARG_SOURCES})
  use_standard_headers(${NAME})
  target_include_directories(${NAME} PRIVATE ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/Platform)
  target_link_libraries(${NAME} PRIVATE ${ARG_LINKS} GTest::gtest GTest::gmock GTest::gtest_main)
  # The texts, which are loaded by name.
  add_dependencies(${NAME} Phrasebook)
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
