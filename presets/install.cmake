# Runs at every installation. From its first day a collection belongs to the musician, who changes it as he likes, so
# each product gets its presets only where it has none. Beyond his home they lie ready to be imported.

file(GLOB collections ${CMAKE_CURRENT_LIST_DIR}/*.zpresets)
file(REAL_PATH "${CMAKE_INSTALL_PREFIX}" prefix)
file(REAL_PATH "$ENV{HOME}" home)
if(NOT prefix STREQUAL home OR NOT "$ENV{DESTDIR}" STREQUAL "")
    file(INSTALL ${collections} DESTINATION "${CMAKE_INSTALL_PREFIX}/share/ZLibrary/presets")
    return()
endif()

set(folder "$ENV{XDG_CONFIG_HOME}")
if(NOT IS_ABSOLUTE "${folder}")
    set(folder "${home}/.config")
endif()
file(MAKE_DIRECTORY "${folder}")
foreach(collection ${collections})
    cmake_path(GET collection STEM product)
    set(own "${folder}/${product}presets.xml")
    if(EXISTS "${own}" OR IS_SYMLINK "${own}")
        message(STATUS "Left as it is: ${own}")
    else()
        message(STATUS "Installing: ${own}")
        # Not file(INSTALL), which lists what may be removed with the plug-ins. What a full disk cuts short must not
        # pass for the musician's.
        file(COPY_FILE ${collection} "${own}.new" RESULT failure)
        if(failure)
            file(REMOVE "${own}.new")
            message(FATAL_ERROR "Could not install ${own}: ${failure}")
        endif()
        file(RENAME "${own}.new" "${own}")
    endif()
endforeach()
