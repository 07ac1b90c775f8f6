# What one worktree has compiled, the others take from ccache. So no worktree's path may get into an object or its key:
# a -D with an absolute path, for one, would end the sharing.
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1
        CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()
add_compile_options(-ffile-prefix-map=${PROJECT_SOURCE_DIR}/= -ffile-prefix-map=${PROJECT_BINARY_DIR}=.
                    $<$<CXX_COMPILER_ID:Clang>:-fsanitize-undefined-strip-path-components=-2>)

set(CMAKE_LINK_DEPENDS_NO_SHARED ON)  # a changed library doesn't link its users again

# CMake's own options also name the header's text, by a path that ccache doesn't make relative.
set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -Xclang -include-pch -Xclang <PCH_FILE>)

# precompile(TARGET [<header>]...): the standard library and those headers are parsed once for the whole target.
# None of our own belongs here: each change to it would compile everything again.
function(precompile target)
    if(NOT CMAKE_CXX_COMPILER_ID STREQUAL Clang)
        return()  # GCC gains little, and without it finds the includes that a file has forgotten
    endif()
    set(headers <algorithm> <array> <charconv> <cmath> <filesystem> <fstream> <functional> <list> <map> <memory>
        <optional> <ranges> <set> <sstream> <string> <unordered_map> <variant> <vector> ${ARGN})
    target_precompile_headers(${target} PRIVATE ${headers})
    target_compile_options(${target} PRIVATE "SHELL:-Xclang -fno-pch-timestamp")
    # The precompiled file holds its own path; ccache hashes this list in its place, and the headers themselves.
    file(CONFIGURE OUTPUT CMakeFiles/${target}.dir/cmake_pch.hxx.pch.sum CONTENT "@headers@")
endfunction()
