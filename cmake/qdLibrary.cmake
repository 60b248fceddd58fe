# The shared library that a host links, and its installation for find_package(qdVerifier).
include(CMakePackageConfigHelpers)

get_property(objects GLOBAL PROPERTY QD_OBJECTS)
add_library(qdVerifier SHARED ${objects})
target_link_libraries(qdVerifier PRIVATE qd_options)
target_compile_features(qdVerifier INTERFACE cxx_std_20)
# A host may bring its own versions of the static libraries.
target_link_options(qdVerifier PRIVATE -Wl,--exclude-libs,ALL)
# Its threads sleep in it to the end of the process, also when a host has no more use for it.
target_link_options(qdVerifier PRIVATE -Wl,-z,nodelete)
# The library's own headers include each other from their root. Programs of this tree include them as hosts do.
file(MAKE_DIRECTORY ${PROJECT_BINARY_DIR}/include)
file(CREATE_LINK ${PROJECT_SOURCE_DIR} ${PROJECT_BINARY_DIR}/include/qdVerifier SYMBOLIC)
target_include_directories(qdVerifier INTERFACE
  $<BUILD_INTERFACE:${PROJECT_BINARY_DIR}/include>
  $<BUILD_INTERFACE:${PROJECT_BINARY_DIR}/include/qdVerifier>
  $<INSTALL_INTERFACE:${CMAKE_INSTALL_INCLUDEDIR}>
  $<INSTALL_INTERFACE:${CMAKE_INSTALL_INCLUDEDIR}/qdVerifier>)
set_target_properties(qdVerifier PROPERTIES VERSION ${PROJECT_VERSION} SOVERSION ${PROJECT_VERSION_MAJOR})

install(TARGETS qdVerifier EXPORT qdVerifierTargets)
install(EXPORT qdVerifierTargets DESTINATION ${CMAKE_INSTALL_LIBDIR}/cmake/qdVerifier)
install(CODE "set(source \"${PROJECT_SOURCE_DIR}\")\nset(destination \"${CMAKE_INSTALL_INCLUDEDIR}/qdVerifier\")")
install(SCRIPT cmake/InstallHeaders.cmake)

configure_package_config_file(cmake/qdVerifierConfig.cmake.in qdVerifierConfig.cmake
  INSTALL_DESTINATION ${CMAKE_INSTALL_LIBDIR}/cmake/qdVerifier)
write_basic_package_version_file(qdVerifierConfigVersion.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${CMAKE_CURRENT_BINARY_DIR}/qdVerifierConfig.cmake ${CMAKE_CURRENT_BINARY_DIR}/qdVerifierConfigVersion.cmake
  DESTINATION ${CMAKE_INSTALL_LIBDIR}/cmake/qdVerifier)

# A host outside the tree, built against the installed library; the sanitizers' library can't serve a plain host.
if(NOT QD_SANITIZE)
  add_test(NAME package COMMAND ${PROJECT_SOURCE_DIR}/tests/package/run.sh ${CMAKE_BINARY_DIR} ${CMAKE_CXX_COMPILER})
endif()
