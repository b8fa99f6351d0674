# Clang 19 for every system: GCC 12 destroys temporaries of coroutines twice, silently.
if(NOT CMAKE_TOOLCHAIN_FILE)
  set(CMAKE_C_COMPILER clang-19)
  set(CMAKE_CXX_COMPILER clang++-19)
endif()
