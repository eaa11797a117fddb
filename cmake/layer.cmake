# The sources below a folder, without those of layers inside it: the adapters for host formats lie in the folder of
# the framework, but stand on it.
function(z_find_sources variable folder pattern)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/${pattern})
    list(FILTER sources EXCLUDE REGEX "/${folder}/vst[23]/")
    set(${variable} ${sources} PARENT_SCOPE)
endfunction()

# z_add_layer(NAME FOLDER [LIBRARY...])
# A layer is a static library made of all sources below a folder. It stands on the libraries named after the
# folder. The folder of the same name in tests/ is its test program: tests/core becomes core_tests. It also
# links what the variable `fixtures` names at the time.
function(z_add_layer name folder)
    z_find_sources(sources ${folder} *.cpp)
    z_add_library(${name} "${sources}" ${ARGN})

    string(REGEX REPLACE "^library/" "" mirror ${folder})
    z_find_sources(tests tests/${mirror} *_test.cpp)
    cmake_path(GET folder FILENAME last)
    z_add_tests(${last}_tests "${tests}" ${name} ${fixtures})
endfunction()

# z_add_family(FAMILY)
# A folder of plugins/ makes two layers, so that effects are built and tested without windows. The files named
# *_editor.cpp and all in a folder "editor" are the editors; the rest is sound. The tests are divided alike.
function(z_add_family family)
    z_find_sources(effects plugins/${family} *.cpp)
    z_take_editors(effects editors)
    z_add_library(z_effects_${family} "${effects}" z_plugin)
    z_add_library(z_editors_${family} "${editors}" z_effects_${family} z_editor)
    # The table of products adds their records.
    add_library(z_products_${family} STATIC)
    target_include_directories(z_products_${family} INTERFACE ${CMAKE_BINARY_DIR}/products)
    target_link_libraries(z_products_${family} PUBLIC z_editors_${family})

    z_find_sources(effects tests/plugins/${family} *_test.cpp)
    z_take_editors(effects editors)
    z_add_tests(${family}_tests "${effects}" z_effects_${family})
    z_add_tests(${family}_editors_tests "${editors}" z_products_${family} z_editor_fixture)
endfunction()

macro(z_take_editors from to)
    set(editorFiles "_editor(_test)?\\.cpp$|/editor/[^/]*$")
    set(${to} ${${from}})
    list(FILTER ${to} INCLUDE REGEX ${editorFiles})
    list(FILTER ${from} EXCLUDE REGEX ${editorFiles})
endmacro()

function(z_add_library name sources)
    add_library(${name} STATIC ${sources})
    z_merge_sources(${name} 8)
    # The loops over the samples are worth the compiler's full effort, except in sanitized and Debug builds.
    if(name MATCHES "^z_(dsp|effects)" AND NOT Z_SANITIZE AND NOT Z_TSAN)
        target_compile_options(${name} PRIVATE $<$<NOT:$<CONFIG:Debug>>:-O3>)
    endif()
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/library ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} PUBLIC ${ARGN})
endfunction()

# A unity build: `count` sources are compiled as one, which takes a fraction of the time. So names in the anonymous
# namespaces of a layer, or of a test program, must differ. The sanitized build merges nothing, which reveals missing
# includes.
function(z_merge_sources name count)
    if(Z_SANITIZE OR Z_TSAN)
        return()
    endif()
    set_target_properties(${name} PROPERTIES UNITY_BUILD ON UNITY_BUILD_BATCH_SIZE ${count})
    target_compile_options(${name} PRIVATE -Wno-subobject-linkage)
endfunction()

# What these programs test runs in one thread, so the thread sanitizer skips them.
string(JOIN "|" singleThreaded
    platform values raster richtext controls style lists help appearance graphs skin tools
    products equalizer generators modulation dynamics utilities)

# z_add_tests(NAME SOURCES LIBRARY...)
# One program, which CTest runs as one test.
function(z_add_tests name sources)
    if(NOT sources OR NOT Z_TESTS)
        return()
    endif()
    add_executable(${name} ${sources})
    # Fewer at once, so that a change to one test recompiles only few others.
    z_merge_sources(${name} 4)
    target_link_libraries(${name} PRIVATE z_test_main ${ARGN})
    # An expectation may stand after an if without braces.
    target_compile_options(${name} PRIVATE -Wno-dangling-else)
    if(Z_TSAN AND name MATCHES "^(${singleThreaded})_tests$")
        set_target_properties(${name} PROPERTIES EXCLUDE_FROM_ALL ON)
        return()
    endif()
    add_test(NAME ${name} COMMAND ${name} --gtest_brief=1)
    # The leak checker guesses the size of a loaded module's thread-local storage, and crashes when it is wrong.
    set_tests_properties(${name} PROPERTIES TIMEOUT 1500 ENVIRONMENT ASAN_OPTIONS=intercept_tls_get_addr=0)
endfunction()
