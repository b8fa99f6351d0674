set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
# -O2 takes two thirds longer to compile and makes nothing faster that a cashier could feel.
set(CMAKE_CXX_FLAGS_RELEASE "-O1")
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Checkouts in several folders share one cache: paths below them are made relative, and a precompiled
# header counts by the list that it was made from (cmake/precompiled) and by the headers in it, not by its bytes. What
# was compiled while somebody changed one of its headers isn't kept.
find_program(CCACHE ccache)
if(CCACHE)
  # CMake would name the header, too, by a path that ccache doesn't make relative.
  set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -Xclang -include-pch -Xclang <PCH_FILE>)
  get_filename_component(above ${CMAKE_SOURCE_DIR} DIRECTORY)
  set(CMAKE_CXX_COMPILER_LAUNCHER
      env CCACHE_BASEDIR=${above} CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1 CCACHE_DEPEND=1
      CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()

if(NOT WIN32)
  # The tests' own sources compile in two thirds of the time. The linker takes the first of equal templates: with the
  # libraries before a program's own objects a test runs on what the till is made of, as quick as ever.
  set(ZEQ_TEST_OPTIONS -O0)
  string(REPLACE "<OBJECTS> -o <TARGET> <LINK_LIBRARIES>" "-o <TARGET> <LINK_LIBRARIES> <OBJECTS>"
         CMAKE_CXX_LINK_EXECUTABLE "${CMAKE_CXX_LINK_EXECUTABLE}")
endif()

add_library(zeq_flags INTERFACE)
target_compile_options(zeq_flags INTERFACE -Wall -Wextra -Werror -Wno-missing-field-initializers
                       -Wno-deprecated-declarations)  # GCC's own headers use what they call deprecated
# Failures are told by the path below the project, also where the cache has the object of another checkout.
target_compile_options(zeq_flags INTERFACE -fmacro-prefix-map=${CMAKE_SOURCE_DIR}/=)
# The checks of the JSON library run for every value that is made or moved: they stay, as short as they can be.
target_compile_options(zeq_flags INTERFACE "-DJSON_ASSERT(holds)=((holds)?void():__builtin_trap())")
target_compile_definitions(zeq_flags INTERFACE QT_NO_FOREACH QT_NO_CAST_TO_ASCII
                           ZEQ_VERSION="${PROJECT_VERSION}")
target_include_directories(zeq_flags INTERFACE ${CMAKE_SOURCE_DIR})
target_link_options(zeq_flags INTERFACE -fuse-ld=lld-19)
if(ZEQ_FUZZ)
  target_compile_options(zeq_flags INTERFACE -fsanitize=fuzzer-no-link)
endif()
if(ZEQ_SANITIZE)
  target_compile_options(zeq_flags INTERFACE -fsanitize=address,undefined -fno-omit-frame-pointer -g1 -O1)
  target_link_options(zeq_flags INTERFACE -fsanitize=address,undefined)
endif()
