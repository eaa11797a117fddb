# z_add_product(NAME IDENTIFIER CATEGORY SIZE COLORS HEADER CLASS [FEATURE...])
# Makes the record of one product, NAMEProduct, around the effect class that the header declares, and its module,
# which exports the entry points. The features are fields of ZProduct::Features in their order, either a switch to
# turn on or NAME=VALUE; pictures=PACK and window=FUNCTION replace the usual ones.
# The record goes into the library z_products_FAMILY, where tests find it too.
function(z_add_product name identifier category size colors header class)
    get_property(taken GLOBAL PROPERTY z_identifiers)
    if(identifier IN_LIST taken)
        message(FATAL_ERROR "${name} has the identifier of another product, ${identifier}, so hosts would mix them up.")
    endif()
    set_property(GLOBAL APPEND PROPERTY z_identifiers ${identifier})
    string(HEX ${identifier} identifier)
    string(REPLACE x ", " size ${size})
    string(REGEX REPLACE "([0-9A-F]+) *" "\"\\1\", " colors ${colors})
    set(pictures zpictures)
    set(window ZCreateEditor)
    z_read_features(${ARGN})

    set(record ${CMAKE_BINARY_DIR}/products/${name}.cpp)
    set(entries ${CMAKE_BINARY_DIR}/products/${name}_module.cpp)
    configure_file(${CMAKE_SOURCE_DIR}/cmake/product.cpp.in ${record} @ONLY)
    configure_file(${CMAKE_SOURCE_DIR}/cmake/product_module.cpp.in ${entries} @ONLY)
    z_add_module(${name} ${entries})
    # Some hosts look for the old name of the entry, which no C++ function can have.
    target_link_options(${name} PRIVATE -Wl,--defsym=main=VSTPluginMain)
    target_link_libraries(${name} PRIVATE z_vst2 z_vst3)

    if(NOT header MATCHES "^plugins/([a-z]+)/")
        target_sources(${name} PRIVATE ${record})
        target_link_libraries(${name} PRIVATE z_editor ${pictures})
        return()
    endif()
    set(family z_products_${CMAKE_MATCH_1})
    target_sources(${family} PRIVATE ${record})
    target_link_libraries(${family} PRIVATE ${pictures})
    target_link_libraries(${name} PRIVATE ${family})
    set(products ${products} ${name} PARENT_SCOPE)
endfunction()

# Makes `features` the designated initializers, and `declarations` those of the window code that they name.
macro(z_read_features)
    set(editorType ZEffectEditorMaker)
    set(modulatorButtonsType ZModulatorButtonsMaker)
    set(features)
    set(declarations)
    foreach(feature ${ARGN})
        if(feature MATCHES "^(pictures|window)=(.*)")
            set(${CMAKE_MATCH_1} ${CMAKE_MATCH_2})
            continue()
        elseif(feature MATCHES "^(editor|modulatorButtons)=(.*)")
            string(APPEND declarations "${${CMAKE_MATCH_1}Type} ${CMAKE_MATCH_2};\n")
        elseif(NOT feature MATCHES "=")
            string(APPEND feature "=true")
        endif()
        string(APPEND features ".${feature}, ")
    endforeach()
endmacro()

# z_list_products(NAME...)
# Writes "products.h", which declares their records and lists them as ZProducts. Programs that load the finished
# modules link z_product_names, where "product_names.h" lists them as ZProductNames.
function(z_list_products)
    list(TRANSFORM ARGN APPEND Product OUTPUT_VARIABLE records)
    list(JOIN records ", " declarations)
    list(JOIN records ", &" addresses)
    list(JOIN ARGN "\", \"" names)
    foreach(header products product_names)
        configure_file(${CMAKE_SOURCE_DIR}/cmake/${header}.h.in ${CMAKE_BINARY_DIR}/products/${header}.h @ONLY)
    endforeach()
    add_library(z_product_names INTERFACE)
    target_include_directories(z_product_names INTERFACE ${CMAKE_BINARY_DIR}/products)
endfunction()

# z_install_product(NAME)
# Puts the module where Linux hosts look for it. Both formats get the same file: two copies would be two libraries in
# a host that uses both. The link in .vst3 is relative, so both folders can be copied together.
function(z_install_product name)
    install(TARGETS ${name} LIBRARY DESTINATION .vst)
    set(folder .vst3/${name}.vst3/Contents/${CMAKE_SYSTEM_PROCESSOR}-linux)
    install(DIRECTORY DESTINATION ${folder})
    install(CODE "file(CREATE_LINK ../../../../.vst/${name}.so
        \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/${folder}/${name}.so\" SYMBOLIC)")
endfunction()
