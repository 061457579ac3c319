# A room is a module: a folder of src/, built as an object library, so that the linker never drops types that register
# themselves. Every program links all rooms.
set_property(GLOBAL PROPERTY ROOMS "")

function(room FOLDER)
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
  set_property(GLOBAL APPEND PROPERTY ROOMS ${NAME})
endfunction()

# Links every room into a program.
function(link_rooms PROGRAM)
  get_property(NAMES GLOBAL PROPERTY ROOMS)
  target_link_libraries(${PROGRAM} PRIVATE ${NAMES} libraries)
  target_include_directories(${PROGRAM} PRIVATE ${CMAKE_SOURCE_DIR}/src)
endfunction()
