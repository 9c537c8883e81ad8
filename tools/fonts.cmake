# Cuts the faces of the game's fonts out of Debian's: only the scripts that its languages are written in.
# Any other letter that a player writes shows as the face's box, rather than as nothing. A running game reads its faces
# from the disk, so a new one takes the old one's name and leaves its bytes.
set(latin U+0020-024F,U+0259,U+02C6-02DD,U+0300-0328,U+1E00-1EFF,U+2000-206F,U+20A0-20BF,U+2122,U+2212)
set(greek_cyrillic U+0370-03FF,U+0400-052F)
set(arabic U+0020-0040,U+0600-06FF,U+0750-077F,U+08A0-08FF,U+200C-200F,U+FB50-FDFF,U+FE70-FEFF)
set(japanese U+2010-2026,U+2190-2193,U+25A0-2606,U+3000-30FF,U+31F0-31FF,U+4E00-9FFF,U+FF01-FFEF)
set(korean U+2010-2026,U+3000-3015,U+3130-318F,U+AC00-D7A3,U+FF01-FF5E)
set(chinese U+2010-2026,U+3000-3015,U+4E00-9FFF,U+FF01-FF5E)

find_program(FONT_CUTTER hb-subset REQUIRED)

# face(NAME SOURCE LETTERS [NUMBER of the face in a collection])
function(face name source letters)
  set(number ${ARGN} 0)
  list(GET number 0 number)
  set(made ${content_dir}/Fonts/${name})
  add_custom_command(
    OUTPUT ${made}
    COMMAND ${CMAKE_COMMAND} -E make_directory ${content_dir}/Fonts
    COMMAND ${FONT_CUTTER} --face-index=${number} --notdef-outline --unicodes=${letters} --output-file=${made}.new /usr/share/fonts/${source}
    COMMAND ${CMAKE_COMMAND} -E rename ${made}.new ${made}
    DEPENDS /usr/share/fonts/${source} ${CMAKE_SOURCE_DIR}/tools/fonts.cmake
    COMMENT "Cutting ${name}"
    VERBATIM)
  set_property(GLOBAL APPEND PROPERTY PLOK_FACES ${made})
endfunction()

face(Latin.ttf truetype/quicksand/Quicksand-Bold.ttf ${latin})
face(Greek.ttf truetype/open-sans/OpenSans-Bold.ttf ${greek_cyrillic})
face(Arabic.ttf truetype/noto/NotoSansArabic-Bold.ttf ${arabic})
face(Japanese.otf opentype/mplus/Mplus1-ExtraBold.otf ${japanese})
face(Korean.ttf truetype/nanum/NanumSquareRoundB.ttf ${korean})
face(Chinese.otf opentype/noto/NotoSansCJK-Bold.ttc ${chinese} 2)

get_property(faces GLOBAL PROPERTY PLOK_FACES)
add_custom_target(fonts DEPENDS ${faces})
add_dependencies(content fonts)
