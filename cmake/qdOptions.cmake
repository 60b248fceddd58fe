# What every target is compiled with, and the libraries that sources may include.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_CXX_SCAN_FOR_MODULES OFF)

option(QD_SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)

find_package(Threads REQUIRED)
find_package(ZLIB REQUIRED)
find_package(BZip2 REQUIRED)
find_package(Boost REQUIRED)
find_package(GTest REQUIRED)

add_library(qd_options INTERFACE)
# Chains of cuts compare floats exactly, so no fused operations.
target_compile_options(qd_options INTERFACE -ffp-contract=off -fopenmp-simd -Wall -Wextra -Wno-unused-parameter)
target_link_options(qd_options INTERFACE -fuse-ld=lld)
target_link_libraries(qd_options INTERFACE Threads::Threads ZLIB::ZLIB BZip2::BZip2
  boost_filesystem boost_serialization boost_system boost_thread boost_chrono boost_date_time
  OpenMeshTools OpenMeshCore Wm5Mathematics Wm5Core polyclipping imgui stb GL EGL GLU SOIL ${CMAKE_DL_LIBS})

if(QD_SANITIZE)
  target_compile_options(qd_options INTERFACE -fsanitize=address,undefined -fno-sanitize-recover=undefined
    -fno-omit-frame-pointer)
  target_link_options(qd_options INTERFACE -fsanitize=address,undefined)
else()
  target_compile_options(qd_options INTERFACE -Werror)
endif()
