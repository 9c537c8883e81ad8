#!/bin/sh
# Draws the pictures that the server hands out, content/Server/pictures/*.svg, as PNG files.   pictures.sh CONTENT OUT
# A picture may show any sprite of content/art: <image href="sprites/NAME.png" …/>.
set -e
content=$1 out=$2
# A drawing may only use files below its own folder: so it is drawn from a copy, beside its sprites.
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir -p "$out" "$work/sprites"
cp "$content"/Server/pictures/*.svg "$work"

names=$(grep -oh 'sprites/[A-Za-z0-9]*' "$work"/*.svg | cut -d/ -f2 | sort -u)

# It takes seconds, and most changes of the art touch none of these sprites.
sum=$(for name in $names; do grep -rl "<svg id=\"$name\"" "$content/art"; done | sort -u |
  xargs -d '\n' cat "$0" "$work"/*.svg | cksum)
[ "$sum" != "$(cat "$out/stamp" 2>/dev/null)" ] || { touch "$out/stamp"; exit; }

for name in $names; do
  drawing=$(grep -rl "<svg id=\"$name\"" "$content/art") || { echo "no drawing has a sprite $name" >&2; exit 1; }
  # The whole sheet, moved so that the sprite's frame fills the page.
  set -- $(grep -o "<svg id=\"$name\"[^>]*" "$drawing" |
    sed -E 's/.* x="([0-9]+)" y="([0-9]+)" width="([0-9]+)" height="([0-9]+)".*/\1 \2 \3 \4/')
  rsvg-convert --zoom 3 --left=$((-3 * $1)) --top=$((-3 * $2)) --page-width $((3 * $3)) --page-height $((3 * $4)) \
    --output "$work/sprites/$name.png" "$drawing"
done
for picture in "$work"/*.svg; do
  rsvg-convert --output "$out/$(basename "$picture" .svg).png" "$picture"
done
echo "$sum" >"$out/stamp"
