# One folder is one static library with the files it finds, and one test program with the files below tests/.
# ARGN names the folders right below it. A folder that ends in src takes its parent's name.
function(qd_folder path)
  get_filename_component(name ${path} NAME)
  if(name STREQUAL "src")
    get_filename_component(parent ${path} DIRECTORY)
    get_filename_component(name ${parent} NAME)
  endif()

  # Includes begin at the root. For each folder there is a root that holds nothing else, and whoever names the folder
  # gets that one: a header from above isn't found.
  set(root ${PROJECT_BINARY_DIR}/roots/${name})
  get_filename_component(parent ${root}/${path} DIRECTORY)
  file(MAKE_DIRECTORY ${parent})
  file(CREATE_LINK ${PROJECT_SOURCE_DIR}/${path} ${root}/${path} SYMBOLIC)

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${path}/*.cpp)
  if(NOT sources)
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${root})
    target_link_libraries(${name} INTERFACE qd_options ${ARGN})
    return()
  endif()
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${root})
  target_link_libraries(${name} PUBLIC qd_options ${ARGN})
  set_property(GLOBAL APPEND PROPERTY QD_OBJECTS $<TARGET_OBJECTS:${name}>)

  file(GLOB_RECURSE tests CONFIGURE_DEPENDS tests/${path}/*.cpp)
  if(tests AND BUILD_TESTING) # whole objects: what registers itself is there
    add_executable(${name}_tests ${tests} tests/OwnTemporaryFolder.cpp ${QD_SHARED_TESTS} $<TARGET_OBJECTS:${name}>)
    target_include_directories(${name}_tests PRIVATE ${PROJECT_SOURCE_DIR}) # for what tests share
    target_link_libraries(${name}_tests PRIVATE ${name} GTest::gtest_main)
    add_test(NAME ${name} COMMAND ${name}_tests)
  endif()
endfunction()

# Runs the tests of a folder in so many parts, side by side.
function(qd_divide_tests name count)
  set_tests_properties(${name} PROPERTIES ENVIRONMENT "GTEST_TOTAL_SHARDS=${count};GTEST_SHARD_INDEX=0")
  math(EXPR last "${count} - 1")
  foreach(part RANGE 1 ${last})
    add_test(NAME ${name}_${part} COMMAND ${name}_tests)
    set_tests_properties(${name}_${part} PROPERTIES
      ENVIRONMENT "GTEST_TOTAL_SHARDS=${count};GTEST_SHARD_INDEX=${part}")
  endforeach()
endfunction()
