#!/bin/sh
# Draws each file of content/art, in all its colours, as one PNG to look at. Usage: tools/contact.sh [FOLDER]
set -e
cd "$(dirname "$0")/.."
to=${1:-build/looks}
for tool in build/play/plok_atlas build/test/plok_atlas; do
  [ -x "$tool" ] && "$tool" content/art build/content/atlas --look "$to" && echo "$to" && exit
done
echo "build the game first: ./play" >&2
exit 1
