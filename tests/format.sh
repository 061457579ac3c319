#!/bin/sh
# Tells where the code isn't laid out as .clang-format says. `tests/format.sh -i` lays it out so. Needs clang-format 19, which
# `./test -R format` installs.
cd "$(dirname "$0")/.." || exit
find bench content src tests tools \( -name '*.h' -o -name '*.cpp' \) -print0 |
    xargs -0 clang-format-19 "${1:---dry-run}" --Werror
