# What every folder's build file shares: the compiler's settings, and functions that turn folders
# into libraries, programs and tests. Sources are found by name: *_test.cpp is a test, the rest
# belongs to the folder's library or program.

option(SUITE_TESTS "Build the tests too, which need packages of their own" ON)
option(SUITE_UNITY_BUILD "Compile the sources of each folder together" ON)
set(SUITE_SANITIZERS "" CACHE STRING "As -fsanitize takes them: address,undefined or thread")

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE RelWithDebInfo)
endif()
set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O2 -g1")
set(TEST_TIMEOUT 300)
if(SUITE_SANITIZERS)
  # Saves the tests much more time than it costs the compiler.
  set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O1 -g1")
  set(TEST_TIMEOUT 900)
  # What the sanitizers add misleads GCC's warnings. The other build gives them all.
  add_compile_options(-fsanitize=${SUITE_SANITIZERS} -fno-sanitize-recover=all -w)
  add_compile_definitions(_GLIBCXX_ASSERTIONS)
  add_link_options(-fsanitize=${SUITE_SANITIZERS})
endif()

find_program(CCACHE ccache)
if(CCACHE)
  # Without its own path in the commands, a second clone finds what the first has compiled.
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD)
  # The tests are a hundred programs, each with most of the suite in it.
  add_link_options(-fuse-ld=mold)
endif()

# Records are filled by naming the fields that matter.
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers)
# Libraries that are loaded and unloaded keep their own statics, and let go of them.
add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-fno-gnu-unique>)
include_directories(${CMAKE_SOURCE_DIR})

# Everything that a user would install.
set(PROGRAM_FOLDER ${CMAKE_BINARY_DIR}/program)
set(TEST_FOLDER ${CMAKE_BINARY_DIR}/tests)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)

find_package(PkgConfig REQUIRED)
if(SUITE_TESTS)
  enable_testing()
  include(GoogleTest)
  find_package(GTest REQUIRED)
endif()

# suite_folders(<variable>): the folders below this one that hold code, except those for testing.
function(suite_folders variable)
  file(GLOB_RECURSE folders CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp)
  list(FILTER folders INCLUDE REGEX "/")
  list(FILTER folders EXCLUDE REGEX "(^|/)testing/")
  list(TRANSFORM folders REPLACE "/[^/]*$" "")
  list(REMOVE_DUPLICATES folders)
  set(${variable} ${folders} PARENT_SCOPE)
endfunction()

# suite_sources(<variable> <folder>...): the sources of the folders, tests left out.
function(suite_sources variable)
  set(found)
  foreach(folder ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "_test\\.cpp$")
    list(APPEND found ${sources})
  endforeach()
  set(${variable} ${found} PARENT_SCOPE)
endfunction()

# suite_unity_build(<target>): parsing headers is four fifths of compiling a file, so the files of a
# folder are compiled together, a few at a time. What they keep in unnamed namespaces must therefore
# have different names within the folder.
function(suite_unity_build target)
  set(files_per_unit 10)
  set_target_properties(${target} PROPERTIES UNITY_BUILD ${SUITE_UNITY_BUILD} UNITY_BUILD_MODE GROUP)
  get_target_property(sources ${target} SOURCES)
  foreach(source ${sources})
    cmake_path(ABSOLUTE_PATH source NORMALIZE OUTPUT_VARIABLE path)
    cmake_path(RELATIVE_PATH path BASE_DIRECTORY ${CMAKE_SOURCE_DIR})
    cmake_path(GET path PARENT_PATH folder)
    string(MAKE_C_IDENTIFIER ${folder} folder)
    list(LENGTH files_of_${folder} earlier)
    list(APPEND files_of_${folder} ${source})
    math(EXPR unit "${earlier} / ${files_per_unit}")
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${folder}_${unit})
  endforeach()
endfunction()

# suite_library(<target> [WHOLE] SOURCES ... LINKS ...): code that becomes part of whatever links it.
# Nothing of it is seen outside, so every program and module has its own statics and registries.
# The linker leaves out files that nobody calls, unless the library is WHOLE: that is for classes
# that register themselves.
function(suite_library target)
  cmake_parse_arguments(PARSE_ARGV 1 library "WHOLE" "" "SOURCES;LINKS")
  if(library_WHOLE)
    set(code ${target}-objects)
    add_library(${code} OBJECT ${library_SOURCES})
    add_library(${target} INTERFACE)
    target_link_libraries(${target} INTERFACE ${code} $<TARGET_OBJECTS:${code}>)
  else()
    set(code ${target})
    add_library(${code} STATIC ${library_SOURCES})
  endif()
  suite_unity_build(${code})
  target_link_libraries(${code} PUBLIC platform ${library_LINKS})
  set_target_properties(${code} PROPERTIES CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON)
endfunction()

# suite_module(<target> <file name> [FOR_TESTS] [VERSION 7.1.2.500] SOURCES ... LINKS ...): a library
# that programs load by name at run time, such as "Ostrel.dll". Only what it marks with MODULE_ENTRY
# can be found in it. One for tests stands beside their programs and is not installed.
#
# With REGISTERED the build enters its classes into the registry that comes with the program. With
# PLUGIN <ProgID> it also enters it into the launcher's list of plug-ins. INTO names a folder below
# the program's.
function(suite_module target file_name)
  cmake_parse_arguments(PARSE_ARGV 2 module "FOR_TESTS;REGISTERED" "VERSION;PLUGIN;INTO" "SOURCES;LINKS")
  if(module_FOR_TESTS AND NOT SUITE_TESTS)
    return()
  endif()
  add_library(${target} MODULE ${module_SOURCES})
  target_link_libraries(${target} PRIVATE platform ${module_LINKS})
  set(root ${PROGRAM_FOLDER})
  if(module_FOR_TESTS)
    set(root ${TEST_FOLDER})
  endif()
  if(module_INTO)
    cmake_path(APPEND root ${module_INTO})
  endif()
  set_target_properties(${target} PROPERTIES
    PREFIX "" SUFFIX "" OUTPUT_NAME ${file_name}
    CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON
    LIBRARY_OUTPUT_DIRECTORY ${root})
  if(module_REGISTERED OR module_PLUGIN)
    string(JOIN "/" path ${module_INTO} ${file_name})
    string(JOIN "=" component ${path} ${module_PLUGIN})
    set_property(GLOBAL APPEND PROPERTY SUITE_REGISTERED_MODULES ${target})
    set_property(GLOBAL APPEND PROPERTY SUITE_COMPONENTS ${component})
  endif()
  if(module_VERSION)
    file(GENERATE OUTPUT $<TARGET_FILE:${target}>.version CONTENT "${module_VERSION}\n")
  endif()
endfunction()

# suite_language(<folder> [INTO <folder below the program's>] [FOR_TESTS]): the texts and pictures of
# each language, written in a folder named by its code, as a library: "ENU" becomes "MainrENU.dll".
# SHARED <entry>=<file>... are pictures that every language gets. See docs/languages.md.
function(suite_language folder)
  cmake_parse_arguments(PARSE_ARGV 1 language "FOR_TESTS" "INTO" "SHARED")
  if(language_FOR_TESTS AND NOT SUITE_TESTS)
    return()
  endif()
  set(root ${PROGRAM_FOLDER})
  if(language_FOR_TESTS)
    set(root ${TEST_FOLDER})
  endif()
  cmake_path(APPEND root ${language_INTO})
  get_filename_component(source ${folder} ABSOLUTE)
  file(GLOB codes CONFIGURE_DEPENDS RELATIVE ${source} ${source}/*)
  set(libraries)
  foreach(code ${codes})
    file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${source}/${code} ${source}/${code}/*)
    list(TRANSFORM files PREPEND ${source}/${code}/ OUTPUT_VARIABLE inputs)
    set(library ${root}/Mainr${code}.dll)
    string(MAKE_C_IDENTIFIER ${folder}/${code} name)
    set(gathered ${CMAKE_CURRENT_BINARY_DIR}/${name}.library)
    set(add_shared)
    foreach(shared ${language_SHARED})
      string(REGEX MATCH "^(.*)=(.*)$" shared ${shared})
      set(file ${CMAKE_CURRENT_SOURCE_DIR}/${CMAKE_MATCH_2})
      list(APPEND files ${CMAKE_MATCH_1})
      list(APPEND inputs ${file})
      list(APPEND add_shared COMMAND ${CMAKE_COMMAND} -E copy ${file} ${gathered}/${CMAKE_MATCH_1})
    endforeach()
    add_custom_command(OUTPUT ${library}
      COMMAND ${CMAKE_COMMAND} -E make_directory ${root}
      COMMAND ${CMAKE_COMMAND} -E copy_directory ${source}/${code} ${gathered}
      ${add_shared}
      COMMAND ${CMAKE_COMMAND} -E chdir ${gathered}
        ${CMAKE_COMMAND} -E tar cf ${library} --format=zip -- ${files}
      DEPENDS ${inputs} VERBATIM)
    list(APPEND libraries ${library})
  endforeach()
  file(RELATIVE_PATH target ${CMAKE_SOURCE_DIR} ${source})
  string(REPLACE "/" "-" target ${target})
  add_custom_target(${target} ALL DEPENDS ${libraries})
endfunction()

# suite_skin(<name> [FOR_TESTS] [INTO <folder below the program's>] FOLDERS ...): the files of these
# folders as the skin package "Skins/<name>.skn". No two of them may have the same name.
function(suite_skin name)
  cmake_parse_arguments(PARSE_ARGV 1 skin "FOR_TESTS" "INTO" "FOLDERS")
  if(skin_FOR_TESTS AND NOT SUITE_TESTS)
    return()
  endif()
  set(root ${PROGRAM_FOLDER})
  if(skin_FOR_TESTS)
    set(root ${TEST_FOLDER})
  endif()
  cmake_path(APPEND root ${skin_INTO})
  string(JOIN "-" target skin ${skin_INTO} ${name})
  set(package ${root}/Skins/${name}.skn)
  set(files)
  foreach(folder ${skin_FOLDERS})
    get_filename_component(folder ${folder} ABSOLUTE)
    file(GLOB found CONFIGURE_DEPENDS ${folder}/*.svg ${folder}/*.png ${folder}/*.xml)
    list(APPEND files ${found})
  endforeach()
  list(TRANSFORM files REPLACE ".*/" "" OUTPUT_VARIABLE names)
  set(gathered ${CMAKE_CURRENT_BINARY_DIR}/${name}.skin)
  add_custom_command(OUTPUT ${package}
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${gathered}
    COMMAND ${CMAKE_COMMAND} -E make_directory ${gathered} ${root}/Skins
    COMMAND ${CMAKE_COMMAND} -E copy ${files} ${gathered}
    COMMAND ${CMAKE_COMMAND} -E chdir ${gathered}
      ${CMAKE_COMMAND} -E tar cf ${package} --format=zip -- ${names}
    DEPENDS ${files} VERBATIM)
  add_custom_target(${target} ALL DEPENDS ${package})
endfunction()

# suite_tests(<folder> [SOURCES ...] [LINKS ...] [NEEDS target...] [DEFINES ...]): the folder's
# tests as one program. They carry the folder's path as label, so that "./test <any folder in it>"
# runs them. Whatever else only tests need stands under if(SUITE_TESTS).
function(suite_tests folder)
  cmake_parse_arguments(PARSE_ARGV 1 tests "" "" "SOURCES;LINKS;NEEDS;DEFINES")
  file(GLOB sources CONFIGURE_DEPENDS ${folder}/*_test.cpp)
  if(NOT sources OR NOT SUITE_TESTS)
    return()
  endif()
  get_filename_component(path ${folder} ABSOLUTE)
  file(RELATIVE_PATH label ${CMAKE_SOURCE_DIR} ${path})
  string(REPLACE "/" "-" target ${label}-tests)
  add_executable(${target} ${sources} ${tests_SOURCES})
  target_link_libraries(${target} PRIVATE suite-test-main ${tests_LINKS})
  target_compile_definitions(${target} PRIVATE ${tests_DEFINES})
  set_target_properties(${target} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${TEST_FOLDER}
    CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON)
  # They run once, and would take longer to optimise than that saves.
  target_compile_options(${target} PRIVATE -O0)
  if(SUITE_SANITIZERS MATCHES address)
    # Each test starts the program anew. Most of the time would go into the millions of addresses
    # that the sanitizers keep in it, and which are known before if it is always at the same place.
    target_link_options(${target} PRIVATE -no-pie)
  endif()
  if(tests_NEEDS)
    add_dependencies(${target} ${tests_NEEDS})
  endif()
  # The longest tests start first, so that no core waits for them at the end.
  set(cost 0)
  if(label MATCHES "^plugins/")
    set(cost 1000)
  endif()
  gtest_discover_tests(${target} TEST_PREFIX "${label}: "
    DISCOVERY_TIMEOUT 60 PROPERTIES LABELS ${label} TIMEOUT ${TEST_TIMEOUT} COST ${cost})
endfunction()
