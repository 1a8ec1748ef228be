# Packs resources/ into the archive beside the program; see resources/README.md.
file(GLOB_RECURSE resource_files CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/*)
set(resource_archive ${CMAKE_BINARY_DIR}/bin/Resources/Resources.dll)
add_custom_command(OUTPUT ${resource_archive}
    COMMAND ${CMAKE_SOURCE_DIR}/tools/pack_resources.py ${CMAKE_SOURCE_DIR}/resources ${resource_archive}
    DEPENDS ${resource_files} ${CMAKE_SOURCE_DIR}/tools/pack_resources.py ${CMAKE_SOURCE_DIR}/tools/resource_formats.py
    COMMENT "Packing resources")
add_custom_target(resources ALL DEPENDS ${resource_archive})
