# Sound recipes become clips.
add_executable(plok_synth EXCLUDE_FROM_ALL tools/synth.cpp)
target_link_libraries(plok_synth PRIVATE Threads::Threads)
target_compile_options(plok_synth PRIVATE -O2 -fno-sanitize=all)
target_link_options(plok_synth PRIVATE -fno-sanitize=all)

file(GLOB recipes CONFIGURE_DEPENDS content/sounds/*.txt)
foreach(recipe ${recipes})
  get_filename_component(name ${recipe} NAME_WE)
  add_custom_command(
    OUTPUT ${content_dir}/Sounds/${name}.stamp
    COMMAND plok_synth ${content_dir}/Sounds ${recipe}
    COMMAND ${CMAKE_COMMAND} -E touch ${content_dir}/Sounds/${name}.stamp
    DEPENDS plok_synth ${recipe}
    COMMENT "Synthesising ${name}"
    VERBATIM)
  list(APPEND sound_stamps ${content_dir}/Sounds/${name}.stamp)
endforeach()
add_custom_target(sounds DEPENDS ${sound_stamps})
add_dependencies(content sounds)
