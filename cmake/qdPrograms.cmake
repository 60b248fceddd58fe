# Each source below examples/ and benchmarks/ is one program. Examples are tests, too: they fail when a measure is wrong.
file(GLOB examples CONFIGURE_DEPENDS examples/*.cpp)
foreach(source IN LISTS examples)
  get_filename_component(name ${source} NAME_WE)
  add_executable(${name} ${source})
  target_link_libraries(${name} PRIVATE qdVerifier EGL GL)
  add_test(NAME ${name} COMMAND ${name})
endforeach()

# A benchmark names its folder by its place: benchmarks/foundation/streams.cpp measures foundation.
find_package(benchmark REQUIRED)
file(GLOB_RECURSE benchmarks CONFIGURE_DEPENDS benchmarks/*.cpp)
foreach(source IN LISTS benchmarks)
  get_filename_component(name ${source} NAME_WE)
  get_filename_component(folder ${source} DIRECTORY)
  get_filename_component(folder ${folder} NAME)
  add_executable(${name}_benchmark EXCLUDE_FROM_ALL ${source})
  target_include_directories(${name}_benchmark PRIVATE ${PROJECT_SOURCE_DIR})
  target_link_libraries(${name}_benchmark PRIVATE ${folder} recording benchmark::benchmark_main) # for whole engines
  list(APPEND benchmark_programs ${name}_benchmark)
endforeach()
add_custom_target(benchmarks ALL DEPENDS ${benchmark_programs})
