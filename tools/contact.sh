#!/bin/sh
# Draws everything there is to look at: each file of content/art in all its colours, every kind of brick, explosions and
# windows moment by moment. Usage: tools/contact.sh [FOLDER]
set -e
cd "$(dirname "$0")/.."
to=${1:-build/looks}
plok=build/play/plok
[ -x $plok ] && [ -x build/play/plok_atlas ] || { echo "build the game first: ./play" >&2; exit 1; }
mkdir -p "$to"
build/play/plok_atlas content/art build/content/atlas --look "$to"
show() { # NAME SIZE MOMENTS PATH…
  name=$1 size=$2 at=$3; shift 3
  for path; do set -- "$@" --show "$path"; shift; done
  $plok "$@" --size "$size" --at "$at" --picture "$to/$name.png" >/dev/null 2>&1
  echo "$to/$name.png"
}
$plok --level content/Looks/Kinds.json --at 5 --picture "$to/all-bricks.png" >/dev/null 2>&1
echo "$to/all-bricks.png"
frames=0.05,0.12,0.2,0.3,0.45,0.7
for size in Small Medium Big Super; do
  show "explosions-$size" 540x540 $frames $(cd content && ls Explosions/$size?*.xml | sed 's/\.xml$//')
done
show blasters 540x540 $frames $(cd content && ls Explosions/*Blaster.xml | sed 's/\.xml$//')
for window in $(cd content && grep -l 'Common/[A-Za-z]*Window' UI/*.xml | sed 's/\.xml$//'); do
  show "window-${window#UI/}" 720x1280 0.05,0.12,0.2,0.3,1.2 "$window"
done
