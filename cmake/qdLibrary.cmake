# The shared library that a host links, and its installation for find_package(qdVerifier).
get_property(objects GLOBAL PROPERTY QD_OBJECTS)
add_library(qdVerifier SHARED ${objects})
target_link_libraries(qdVerifier PRIVATE qd_options)
