# What the game loads and someone made by hand in another form: drawings become atlas pages. The result is shared by
# all presets. Other kinds of content add their own step with add_dependencies(content …).
add_custom_target(content ALL)

set(content_dir ${CMAKE_SOURCE_DIR}/build/content)

add_executable(plok_atlas EXCLUDE_FROM_ALL tools/atlas.cpp)
target_link_libraries(plok_atlas PRIVATE PkgConfig::TEXTS Threads::Threads)
target_compile_options(plok_atlas PRIVATE -O2 -fno-sanitize=all)  # quick in every preset
target_link_options(plok_atlas PRIVATE -fno-sanitize=all)

file(GLOB_RECURSE drawings CONFIGURE_DEPENDS content/art/*.svg content/art/*.css content/art/*.sheet)
file(GLOB groups CONFIGURE_DEPENDS content/art/*)  # folders: a drawing may come or go without being newer
add_custom_command(
  OUTPUT ${content_dir}/atlas/stamp
  COMMAND plok_atlas ${CMAKE_SOURCE_DIR}/content/art ${content_dir}/atlas
  DEPENDS plok_atlas ${drawings} ${groups}
  COMMENT "Drawing sprites"
  VERBATIM)
# The window's icon is wanted before there is a renderer.
add_custom_command(
  OUTPUT ${content_dir}/icon.png
  COMMAND rsvg-convert --output ${content_dir}/icon.png ${CMAKE_SOURCE_DIR}/content/art/icons/appIcon.svg
  DEPENDS ${CMAKE_SOURCE_DIR}/content/art/icons/appIcon.svg ${content_dir}/atlas/stamp
  VERBATIM)
add_custom_target(atlas DEPENDS ${content_dir}/atlas/stamp ${content_dir}/icon.png)
add_dependencies(content atlas)

file(GLOB pictures CONFIGURE_DEPENDS content/Server/pictures/*.svg)
add_custom_command(
  OUTPUT ${content_dir}/Server/pictures/stamp
  COMMAND ${CMAKE_SOURCE_DIR}/tools/pictures.sh ${CMAKE_SOURCE_DIR}/content ${content_dir}/Server/pictures
  DEPENDS tools/pictures.sh ${pictures} ${drawings}
  COMMENT "Drawing the server's pictures"
  VERBATIM)
add_custom_target(server_pictures DEPENDS ${content_dir}/Server/pictures/stamp)
add_dependencies(content server_pictures)
add_dependencies(plok-server server_pictures)

include(tools/fonts.cmake)
include(tools/sounds.cmake)
