# zeq_windowed(TARGET DESCRIPTION): a program that Windows opens without a console, with the icon and the name that
# people see of it.
function(zeq_windowed target description)
  set_target_properties(${target} PROPERTIES WIN32_EXECUTABLE ON)
  if(WIN32)
    set(folder ${CMAKE_SOURCE_DIR}/cmake/windows)
    set(resource ${CMAKE_CURRENT_BINARY_DIR}/${target}.rc)
    configure_file(${folder}/program.rc.in ${resource} @ONLY)
    target_sources(${target} PRIVATE ${resource})
    set_property(SOURCE ${resource} PROPERTY OBJECT_DEPENDS ${folder}/zeq.ico ${folder}/program.manifest)
  endif()
endfunction()
