# z_add_module(NAME SOURCE...)
# A module is what a host loads. Many of ours live in one process, each with its own copy of the library, beside
# those of other makers. So nothing but the entry points leaves it, it binds to its own symbols first, and its
# code stays mapped after unloading, since a host may still hold a callback. The entry points must be among the
# sources given here: those in a library would stay hidden with the rest of it.
function(z_add_module name)
    add_library(${name} MODULE ${ARGN})
    set(exports ${CMAKE_SOURCE_DIR}/cmake/exports.map)
    set_target_properties(${name} PROPERTIES PREFIX "" LINK_DEPENDS ${exports})
    target_link_options(${name} PRIVATE
        -Wl,--version-script=${exports} -Wl,-Bsymbolic -Wl,--exclude-libs,ALL -Wl,-z,nodelete -Wl,--no-undefined)
endfunction()
