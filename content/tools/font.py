#!/usr/bin/python3
"""Creates a subset of a font with the characters of the game's texts.

    font.py FONT OUT TEXT.json...

Latin letters, kana and punctuation are always included, for names and numbers that aren't in the files.
"""
import json
import subprocess
import sys
from pathlib import Path

import content_cache

ALWAYS = [(0x20, 0x7E), (0xA0, 0x17F), (0x2010, 0x2027), (0x2190, 0x2193), (0x3000, 0x30FF), (0xFF01, 0xFF65)]


def Texts(value):
    if isinstance(value, str):
        return value
    if isinstance(value, dict):
        return "".join(Texts(part) for pair in value.items() for part in pair)
    return "".join(Texts(part) for part in value) if isinstance(value, list) else ""


def Main(font, out, *files):
    characters = {code for first, last in ALWAYS for code in range(first, last + 1)}
    for file in files:
        text = Path(file).read_text()
        try:
            text = Texts(json.loads(text))
        except ValueError:  # JSON with comments, or invalid: the whole file's text counts
            pass
        characters.update(ord(character) for character in text)
    out = Path(out)
    out.parent.mkdir(parents=True, exist_ok=True)
    cutter = content_cache.BuildProgram("subset.cpp", ["harfbuzz-subset"])
    subprocess.run([cutter, font, out], input=" ".join(map(str, sorted(characters))), text=True, check=True)


if __name__ == "__main__":
    Main(*sys.argv[1:])
