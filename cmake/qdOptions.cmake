# What every target is compiled with, and the libraries that sources may include.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_CXX_SCAN_FOR_MODULES OFF)

set(QD_SANITIZE "" CACHE STRING "Sanitizers to build with: address,undefined or thread")
option(QD_WARNINGS_ARE_ERRORS "For who develops the library: other compilers warn of other things" OFF)

find_package(Threads REQUIRED)
find_package(ZLIB REQUIRED)
find_package(BZip2 REQUIRED)
find_package(Boost REQUIRED)

add_library(qd_options INTERFACE)
# Chains of cuts compare floats exactly, so no fused operations.
target_compile_options(qd_options INTERFACE -ffp-contract=off -fopenmp-simd -Wall -Wextra -Wno-unused-parameter)
if(QD_WARNINGS_ARE_ERRORS)
  target_compile_options(qd_options INTERFACE -Werror)
endif()
target_link_options(qd_options INTERFACE -fuse-ld=lld)
target_link_libraries(qd_options INTERFACE Threads::Threads ZLIB::ZLIB BZip2::BZip2
  boost_serialization
  polyclipping imgui stb turbojpeg GL EGL GLU ${CMAKE_DL_LIBS})

if(QD_SANITIZE)
  target_compile_options(qd_options INTERFACE -fsanitize=${QD_SANITIZE} -fno-sanitize-recover=all
    -fno-omit-frame-pointer -D_GLIBCXX_ASSERTIONS)
  target_link_options(qd_options INTERFACE -fsanitize=${QD_SANITIZE})
  if(QD_SANITIZE STREQUAL "thread")
    # What chooses among clones runs before the program is linked, but would call the sanitizer.
    target_compile_options(qd_options INTERFACE "-Dtarget_clones(...)=")
    add_library(tsan STATIC cmake/ShowLocksToTsan.cpp)
    target_link_libraries(qd_options INTERFACE tsan)
    target_link_options(qd_options INTERFACE -Wl,--wrap=pthread_mutex_clocklock)
  endif()
endif()
