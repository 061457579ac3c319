# A module is a folder of src/, built as an object library, so that the linker never drops types that register
# themselves. Every program links all modules.
set_property(GLOBAL PROPERTY MODULES "")

function(module FOLDER)
  string(REPLACE "/" "_" NAME ${FOLDER})
  file(GLOB_RECURSE SOURCES CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${FOLDER}/*.cpp)
  add_library(${NAME} OBJECT ${SOURCES})
  target_include_directories(${NAME} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${NAME} PUBLIC libraries)
  if(FOLDER STREQUAL "engine")
    target_precompile_headers(${NAME} PRIVATE <engine/precompiled.h>)
  else()
    target_precompile_headers(${NAME} REUSE_FROM engine)
  endif()
  set_property(GLOBAL APPEND PROPERTY MODULES ${NAME})
endfunction()

# Links every module into a program.
function(link_modules PROGRAM)
  get_property(NAMES GLOBAL PROPERTY MODULES)
  target_link_libraries(${PROGRAM} PRIVATE ${NAMES} libraries)
  target_include_directories(${PROGRAM} PRIVATE ${CMAKE_SOURCE_DIR}/src)
endfunction()
