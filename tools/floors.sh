#!/bin/sh
# Refuses an include that looks up: engine, platform and framework know nothing of the game, and only engine and
# platform know the outside libraries.   floors.sh SRC
cd "$1" || exit 1
game='data|fx|shell|board|level|map|economy|store|backend|userservice|events|social|analytics|game'
outside='SDL|AL/|ft2build|freetype|hb|harfbuzz|fribidi|curl/|openssl/|stb'
wrong=$(
  grep -rnE "^#include \"(platform|framework|$game)/" engine
  grep -rnE "^#include \"(framework|$game)/" platform
  grep -rnE "^#include \"($game)/" framework
  grep -rnE "^#include [<\"]($outside)" /dev/null $(ls -d */ | grep -vE '^(engine|platform)/')
  grep -rnE '^#include <nlohmann' . | grep -v '^./framework/Json.cpp:'
)
[ -z "$wrong" ] && exit 0
echo "These includes look up, or past the engine:" >&2
echo "$wrong" >&2
exit 1
