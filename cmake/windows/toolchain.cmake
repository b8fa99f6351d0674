# The till's own build for Windows: the compilers, and the libraries whose folders dev/windows-libraries printed.
# Everything is linked statically, so that a program is one file.
include(${CMAKE_CURRENT_LIST_DIR}/compiler.cmake)
list(APPEND CMAKE_TRY_COMPILE_PLATFORM_VARIABLES ZEQ_WINDOWS_LIBRARIES)
list(APPEND CMAKE_FIND_ROOT_PATH ${ZEQ_WINDOWS_LIBRARIES})
set(CMAKE_EXE_LINKER_FLAGS_INIT "-static -s")

# Clang with MinGW's headers and libraries, whose thread-local variables are GCC's emulated ones. LLVM's linker: with
# GNU's, exceptions end some programs that Clang has compiled.
set(CMAKE_CXX_COMPILER clang++-19)
set(CMAKE_CXX_COMPILER_TARGET x86_64-w64-mingw32)
set(CMAKE_CXX_FLAGS_INIT "-femulated-tls")
set(CMAKE_CXX_STANDARD_LIBRARIES "-lkernel32 -luser32 -lgdi32 -lshell32 -lole32 -loleaut32 -luuid -ladvapi32 \
-lstdc++ -lpthread" CACHE STRING "")

set(QT_HOST_PATH /usr)
set(QT_HOST_PATH_CMAKE_DIR /usr/lib/x86_64-linux-gnu/cmake)

list(TRANSFORM ZEQ_WINDOWS_LIBRARIES APPEND /lib/pkgconfig OUTPUT_VARIABLE folders)
list(JOIN folders ":" folders)
set(ENV{PKG_CONFIG_LIBDIR} ${folders}:/usr/x86_64-w64-mingw32/lib/pkgconfig)
set(PKG_CONFIG_ARGN --static)

set(CMAKE_CROSSCOMPILING_EMULATOR /usr/bin/wine)
