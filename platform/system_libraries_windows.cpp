#include <windows.h>

/// The linker finds it by its name. Windows loads the libraries that the program needs from its own folder
/// only: beside an installer among downloads may lie others of the same names, which would get its rights.
extern "C" const IMAGE_LOAD_CONFIG_DIRECTORY _load_config_used;
const IMAGE_LOAD_CONFIG_DIRECTORY _load_config_used = {
    .Size = sizeof _load_config_used,
    // Newer headers call it DependentLoadFlags.
    .Reserved1 = LOAD_LIBRARY_SEARCH_SYSTEM32,
};
