find_program(Z_RSVG_CONVERT rsvg-convert REQUIRED)

# z_add_resources(NAME INDEX [FILE...])
# Packs the resources of an index into a library. Code that links it finds them in memory through
# `std::span<const uint8_t> NAME();`. The index names files in its own folder and the further files given here. For
# a drawing x.svg it names x.png, the picture that is made of it, or x_2x.png, which is twice as large.
function(z_add_resources name index)
    cmake_path(ABSOLUTE_PATH index)
    cmake_path(GET index PARENT_PATH folder)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${folder}/*)
    set(folders ${CMAKE_CURRENT_BINARY_DIR}/${name})
    z_render_drawings(pictures ${folder} ${folders})
    foreach(file ${ARGN})
        cmake_path(GET file PARENT_PATH other)
        list(APPEND folders ${other})
    endforeach()
    set(pack ${CMAKE_CURRENT_BINARY_DIR}/${name}.zrf)
    add_custom_command(OUTPUT ${pack}
        COMMAND pack_resources ${index} ${pack} ${folders}
        DEPENDS pack_resources ${files} ${pictures} ${ARGN}
        VERBATIM)

    set(source ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
    configure_file(${CMAKE_SOURCE_DIR}/cmake/resources.cpp.in ${source} @ONLY)
    # Link-time optimisation would put the assembly of all packs into one file.
    set_source_files_properties(${source} PROPERTIES OBJECT_DEPENDS ${pack} COMPILE_OPTIONS -fno-lto)
    add_library(${name} STATIC ${source})
    # A compiler cache would not see that the pack has changed.
    set_target_properties(${name} PROPERTIES CXX_COMPILER_LAUNCHER "")
endfunction()

# Makes both PNG pictures of every SVG drawing below a folder, and lists them in the variable.
function(z_render_drawings variable folder destination)
    file(GLOB_RECURSE drawings CONFIGURE_DEPENDS RELATIVE ${folder} ${folder}/*.svg)
    file(GLOB_RECURSE styleSheets CONFIGURE_DEPENDS ${folder}/*.css)
    set(pictures)
    foreach(drawing ${drawings})
        cmake_path(REMOVE_EXTENSION drawing OUTPUT_VARIABLE stem)
        set(picture ${destination}/${stem})
        add_custom_command(OUTPUT ${picture}.png ${picture}_2x.png
            COMMAND ${Z_RSVG_CONVERT} --output ${picture}.png ${folder}/${drawing}
            COMMAND ${Z_RSVG_CONVERT} --output ${picture}_2x.png --zoom 2 ${folder}/${drawing}
            DEPENDS ${folder}/${drawing} ${styleSheets}
            VERBATIM)
        cmake_path(GET picture PARENT_PATH inner)
        file(MAKE_DIRECTORY ${inner})
        list(APPEND pictures ${picture}.png ${picture}_2x.png)
    endforeach()
    set(${variable} ${pictures} PARENT_SCOPE)
endfunction()
