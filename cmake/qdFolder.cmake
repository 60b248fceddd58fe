# One folder is one static library with the files it finds, and one test program with the files below tests/.
# ARGN names the folders whose code it calls. A folder that ends in src takes its parent's name.
function(qd_folder path)
  get_filename_component(name ${path} NAME)
  if(name STREQUAL "src")
    get_filename_component(parent ${path} DIRECTORY)
    get_filename_component(name ${parent} NAME)
  endif()
  list(REMOVE_ITEM ARGN ${name})

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${path}/*.cpp)
  if(NOT sources)
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE qd_options ${ARGN})
    return()
  endif()
  add_library(${name} STATIC ${sources})
  target_link_libraries(${name} PUBLIC qd_options ${ARGN})
  set_property(GLOBAL APPEND PROPERTY QD_OBJECTS $<TARGET_OBJECTS:${name}>)

  file(GLOB_RECURSE tests CONFIGURE_DEPENDS tests/${path}/*.cpp)
  if(tests) # whole objects: what registers itself is there
    add_executable(${name}_tests ${tests} $<TARGET_OBJECTS:${name}>)
    target_link_libraries(${name}_tests PRIVATE ${name} GTest::gtest_main)
    add_test(NAME ${name} COMMAND ${name}_tests)
  endif()
endfunction()
