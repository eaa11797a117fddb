# z_add_resources(NAME INDEX)
# Packs the resources of an index, which lie in its folder, into a library. Whatever links it finds them in memory
# through `std::span<const uint8_t> NAME();`.
function(z_add_resources name index)
    cmake_path(ABSOLUTE_PATH index)
    cmake_path(GET index PARENT_PATH folder)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${folder}/*)
    set(pack ${CMAKE_CURRENT_BINARY_DIR}/${name}.zrf)
    add_custom_command(OUTPUT ${pack} COMMAND pack_resources ${index} ${pack} DEPENDS pack_resources ${files})

    set(source ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
    configure_file(${CMAKE_SOURCE_DIR}/cmake/resources.cpp.in ${source} @ONLY)
    set_source_files_properties(${source} PROPERTIES OBJECT_DEPENDS ${pack})
    add_library(${name} STATIC ${source})
endfunction()
