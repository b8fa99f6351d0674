# windows_details(NAME): the icon, name and version that Windows shows of a program.
set(icon ${CMAKE_BINARY_DIR}/zeq.ico)
foreach(size 16 24 32 48 64 256)
  set(picture ${CMAKE_BINARY_DIR}/icon/${size}.png)
  file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/icon)
  execute_process(COMMAND rsvg-convert -w ${size} -h ${size} -o ${picture} ${CMAKE_CURRENT_LIST_DIR}/icon.svg
                  COMMAND_ERROR_IS_FATAL ANY)
  list(APPEND pictures ${picture})
endforeach()
execute_process(COMMAND icotool -c -o ${icon} ${pictures} COMMAND_ERROR_IS_FATAL ANY)

function(windows_details name)
  configure_file(${CMAKE_SOURCE_DIR}/cmake/windows/program.rc.in ${CMAKE_BINARY_DIR}/icon/${name}.rc @ONLY)
  target_sources(${name} PRIVATE ${CMAKE_BINARY_DIR}/icon/${name}.rc)
endfunction()
