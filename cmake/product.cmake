# z_add_product(NAME IDENTIFIER CATEGORY SIZE COLORS HEADER CLASS [FEATURE...])
# Makes the module of one product: a small source file that defines the product's record and exports its entry
# points, around the effect class that the header declares. The features are fields of ZProduct::Features, either a
# switch to turn on or NAME=VALUE.
function(z_add_product name identifier category size colors header class)
    string(HEX ${identifier} identifier)
    string(REPLACE x ", " size ${size})
    string(REGEX REPLACE "([0-9A-F]+) *" "\"\\1\", " colors ${colors})
    set(features)
    foreach(feature ${ARGN})
        if(NOT feature MATCHES "=")
            string(APPEND feature "=true")
        endif()
        string(APPEND features ".${feature}, ")
    endforeach()
    # The editor is a second source file beside the effect, which defines ZCreateEditor.
    set(editor nullptr)
    string(REGEX REPLACE "\\.h$" "_editor.cpp" editorSource ${CMAKE_SOURCE_DIR}/${header})
    if(EXISTS ${editorSource})
        set(editor ZCreateEditor)
    else()
        set(editorSource)
    endif()
    set(source ${CMAKE_BINARY_DIR}/products/${name}.cpp)
    configure_file(${CMAKE_SOURCE_DIR}/cmake/product.cpp.in ${source} @ONLY)
    z_add_module(${name} ${source} ${editorSource})
    # Some hosts look for the old name of the entry, which no C++ function can have.
    target_link_options(${name} PRIVATE -Wl,--defsym=main=VSTPluginMain)
    target_link_libraries(${name} PRIVATE z_vst2 z_vst3)
    if(editorSource)
        target_link_libraries(${name} PRIVATE z_editor)
    endif()
    if(header MATCHES "^plugins/([a-z]+)/")
        target_link_libraries(${name} PRIVATE z_effects_${CMAKE_MATCH_1})
    endif()
endfunction()

# z_install_product(NAME)
# Puts the module where Linux hosts look for it. Both formats get the same file: two copies would be two libraries in
# a host that uses both.
function(z_install_product name)
    install(TARGETS ${name} LIBRARY DESTINATION .vst)
    set(folder .vst3/${name}.vst3/Contents/${CMAKE_SYSTEM_PROCESSOR}-linux)
    install(DIRECTORY DESTINATION ${folder})
    install(CODE "cmake_path(ABSOLUTE_PATH CMAKE_INSTALL_PREFIX OUTPUT_VARIABLE prefix)
        file(CREATE_LINK \"\${prefix}/.vst/${name}.so\"
            \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/${folder}/${name}.so\" SYMBOLIC)")
endfunction()
