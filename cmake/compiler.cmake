# How everything here is compiled: once, position-independent, with symbols hidden by default.

if(NOT CMAKE_CXX_COMPILER_ID STREQUAL GNU OR CMAKE_CXX_COMPILER_VERSION VERSION_LESS 12)
    message(FATAL_ERROR "The loops of the sound are written for GCC 12 or later, "
        "and this is ${CMAKE_CXX_COMPILER_ID} ${CMAKE_CXX_COMPILER_VERSION}. Name another one in the variable CXX.")
endif()

option(Z_SANITIZE "Check addresses and undefined behaviour while running" OFF)
option(Z_TSAN "Check for data races while running" OFF)

if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE RelWithDebInfo CACHE STRING "" FORCE)
endif()

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Without -fno-gnu-unique the statics of templates would be shared by all modules of a process. Without
# -ffp-contract=off the same sound could differ between two builds. No code reads errno after a square root or relies
# on floating-point traps, and loops vectorise without them.
add_compile_options(-fno-gnu-unique -ffp-contract=off -fno-math-errno -fno-trapping-math)
# Rows of tables may leave out their last fields.
add_compile_options(-Wall -Wextra -Wsuggest-override -Wno-missing-field-initializers)

# CMAKE_COMPILE_WARNING_AS_ERROR makes errors of warnings. Only .ci/run asks for that: the next compiler will warn of
# other things than this one.
if(Z_SANITIZE OR Z_TSAN)
    # The sanitizers' own code makes the compiler see faults that are not there.
    set(CMAKE_COMPILE_WARNING_AS_ERROR OFF)
    set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O1 -g1")
    add_compile_definitions(_GLIBCXX_ASSERTIONS)
    set(sanitizers $<IF:$<BOOL:${Z_TSAN}>,thread,address$<COMMA>undefined>)
    add_compile_options(-fsanitize=${sanitizers} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${sanitizers})
else()
    # An assertion must not end a musician's session: they hold in the sanitized build, and in one of type Debug.
    set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O2 -g1")
    add_compile_definitions($<$<NOT:$<CONFIG:Debug>>:NDEBUG>)
endif()

add_link_options(-Wl,--as-needed)
