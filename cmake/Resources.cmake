# Packs resources/ into the archive beside the program; see resources/README.md.
file(GLOB_RECURSE resource_files CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/*)
set(resource_archive ${CMAKE_BINARY_DIR}/bin/Resources/Resources.dll)
add_custom_command(OUTPUT ${resource_archive}
    COMMAND ${CMAKE_SOURCE_DIR}/tools/pack_resources.py ${CMAKE_SOURCE_DIR}/resources ${resource_archive}
    DEPENDS ${resource_files} ${CMAKE_SOURCE_DIR}/tools/pack_resources.py ${CMAKE_SOURCE_DIR}/tools/resource_formats.py
        ${CMAKE_SOURCE_DIR}/src/commands/command_records.inc ${CMAKE_SOURCE_DIR}/src/commands/command.h
    COMMENT "Packing resources")
add_custom_target(resources ALL DEPENDS ${resource_archive})

# The code asks for texts by their names: "texts/score.h" has those of resources/texts/score.txt.
set(generated_headers ${CMAKE_BINARY_DIR}/generated)
file(GLOB text_files CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/texts/*.txt)
list(TRANSFORM text_files REPLACE ".*/(.*)\\.txt$" "${generated_headers}/texts/\\1.h" OUTPUT_VARIABLE text_headers)
add_custom_command(OUTPUT ${text_headers}
    COMMAND ${CMAKE_SOURCE_DIR}/tools/text_names.py ${CMAKE_SOURCE_DIR}/resources/texts ${generated_headers}/texts
    DEPENDS ${text_files} ${CMAKE_SOURCE_DIR}/tools/text_names.py ${CMAKE_SOURCE_DIR}/tools/resource_formats.py
    COMMENT "Naming texts")
add_custom_target(text_names DEPENDS ${text_headers})

# Modules with texts and dialogs of their own, which the program can do without.
file(GLOB module_folders LIST_DIRECTORIES true ${CMAKE_SOURCE_DIR}/resource-modules/*)
foreach(folder ${module_folders})
    get_filename_component(name ${folder} NAME)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${folder}/*)
    set(archive ${CMAKE_BINARY_DIR}/bin/Resources/${name}.dll)
    add_custom_command(OUTPUT ${archive}
        COMMAND ${CMAKE_SOURCE_DIR}/tools/pack_resources.py ${folder} ${archive}
        DEPENDS ${files} ${CMAKE_SOURCE_DIR}/tools/pack_resources.py ${CMAKE_SOURCE_DIR}/tools/resource_formats.py
        COMMENT "Packing ${name}")
    add_custom_target(resources_${name} DEPENDS ${archive})
    add_dependencies(resources resources_${name})
endforeach()
