# The sources below a folder, without those of rooms inside it: the adapters for host formats lie in the room of all
# plug-ins, but stand on it.
function(z_find_sources variable folder pattern)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/${pattern})
    list(FILTER sources EXCLUDE REGEX "/${folder}/vst[23]/")
    set(${variable} ${sources} PARENT_SCOPE)
endfunction()

# z_add_room(NAME FOLDER [LIBRARY...])
# A room is a static library made of all sources below a folder. It stands on the libraries named after the
# folder. The folder of the same name in tests/ is its test program: tests/core becomes core_tests.
function(z_add_room name folder)
    z_find_sources(sources ${folder} *.cpp)
    if(folder MATCHES "^plugins/")
        # Effects are tested without windows; their editors are added to the finished modules.
        list(FILTER sources EXCLUDE REGEX "_editor\\.cpp$")
    endif()

    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/library ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} PUBLIC ${ARGN})

    string(REGEX REPLACE "^library/" "" mirror ${folder})
    cmake_path(GET folder FILENAME last)
    z_add_tests(${last}_tests tests/${mirror} ${name})
endfunction()

# z_add_tests(NAME FOLDER LIBRARY...)
# One program of all *_test.cpp below a folder. CTest runs it as one test.
function(z_add_tests name folder)
    z_find_sources(sources ${folder} *_test.cpp)
    if(NOT sources)
        return()
    endif()
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE z_test_main ${ARGN})
    # An expectation may stand after an if without braces.
    target_compile_options(${name} PRIVATE -Wno-dangling-else)
    add_test(NAME ${name} COMMAND ${name} --gtest_brief=1)
    set_tests_properties(${name} PROPERTIES TIMEOUT 600)
endfunction()
