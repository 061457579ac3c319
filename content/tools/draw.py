#!/usr/bin/python3
"""Renders the game's pictures from the drawings in content/art.

    draw.py atlas OUT DEPFILE FOLDER                 resources/Atlases/FOLDER.json with its pictures at 1x, 2x and 4x
    draw.py backdrop OUT DEPFILE DRAWING.svg         resources/Backdrops/NAME@1x.webp and @2x.webp
    draw.py preview DRAWING.svg OUT.png [SCALE]

Errors end the program, with file and line. Probable mistakes are printed as warnings and saved in OUT/warnings/, which a test
checks.
"""
import json
import math
import os
import re
import subprocess
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

import content_cache
from svg import ExpandedDrawing, ContentError, DrawingCache

SCALES = {4: 3, 2: 2, 1: 1}  # pixels per unit, by the screen's scale: the largest tablets have 2.8
PAGE = 1024  # the largest page in units: 3072 pixels, which every phone supports
QUALITY = {4: 95, 2: 95, 1: 100}  # of opaque pictures, which are compressed with losses
BACKDROP_QUALITY = 92
NEAR_LOSSLESS = {4: 60, 2: 60, 1: 100}  # of all others. Lossless at 1x, where activities count the pixels of dishes
BORDER = 2   # units around each sprite in the atlas
GRID = 4     # positions are multiples of this, so that mipmaps down to a quarter of the size don't mix neighbours
ANCHORS = [f"{row}_{column}" for row in ("TOP", "MIDDLE", "BOTTOM") for column in ("LEFT", "CENTER", "RIGHT")]


class Sprite:
    def __init__(self, file, cache):
        self.name, self.drawing = file.stem, ExpandedDrawing(file, cache)
        self.width, self.height = math.ceil(self.drawing.width), math.ceil(self.drawing.height)
        self.page = self.x = self.y = 0
        self.anchor = self.drawing.anchor
        if self.anchor in ANCHORS:
            index = ANCHORS.index(self.anchor)
            self.pivot = (index % 3 / 2 * self.width, index // 3 / 2 * self.height)
        elif re.fullmatch(r"-?[\d.]+[ ,]+-?[\d.]+", self.anchor):
            self.pivot = tuple(float(part) for part in re.split("[ ,]+", self.anchor))
            self.anchor = "CUSTOM"
        else:
            self.drawing.source.Fail(self.drawing.source.root, f'data-anchor "{self.anchor}" is neither a point, '
                                     f'such as "60 12", nor one of {", ".join(ANCHORS)}')
        borders = self.drawing.borders  # "left right top bottom": the parts that aren't stretched with the sprite
        self.borders = [float(part) for part in borders.split()] if borders else []
        if borders and len(self.borders) != 4:
            self.drawing.source.Fail(self.drawing.source.root, "data-borders are four widths: left, right, top, bottom")

    def Data(self, material, page):
        """The sprite's mesh: y points up, the pivot is its origin."""
        left, top = -self.pivot[0], self.pivot[1]
        right, bottom = left + self.width, top - self.height
        u, v = self.x / page[0], 1 - self.y / page[1]
        right_u, bottom_v = (self.x + self.width) / page[0], 1 - (self.y + self.height) / page[1]
        data = {"name": self.name,
                "vertices": [[left, top], [right, top], [left, bottom], [right, bottom]],
                "uvs": [[u, v], [right_u, v], [u, bottom_v], [right_u, bottom_v]],
                "indices": [0, 3, 1, 2, 3, 0], "material": material, "anchor": self.anchor}
        return {**data, "borders": self.borders} if self.borders else data


def Pack(sprites, width, height):
    """Packs sprites with the skyline algorithm. Returns the sprites that don't fit, and the used height."""
    skyline, left_over = [(0, width, 0)], []  # (x, width, y) from left to right
    for sprite in sprites:
        w = math.ceil((sprite.width + 2 * BORDER) / GRID) * GRID
        h = math.ceil((sprite.height + 2 * BORDER) / GRID) * GRID
        best = None
        for index, (x, _, _) in enumerate(skyline):
            if x + w > width:
                break
            y = max(part[2] for part in skyline[index:] if part[0] < x + w)
            if y + h <= height and (best is None or y < best[1]):
                best = (x, y)
        if best is None:
            left_over.append(sprite)
            continue
        x, y = best
        sprite.x, sprite.y = x + BORDER, y + BORDER
        parts = []
        for px, pw, py in skyline:
            if px < x:
                parts.append((px, min(pw, x - px), py))
            if px + pw > x + w:
                start = max(px, x + w)
                parts.append((start, px + pw - start, py))
        skyline = sorted(parts + [(x, w, y + h)])
    return left_over, max(part[2] for part in skyline)


def Pages(atlas, sprites):
    """Distributes sprites over as few pages as possible. Returns the sizes of the pages."""
    for sprite in sprites:
        if max(sprite.width, sprite.height) + 2 * BORDER > PAGE:
            raise ContentError(f"{sprite.drawing.source.name}:1: {sprite.width} x {sprite.height} is too large for an atlas "
                               f"({PAGE - 2 * BORDER} at most); what fills the screen belongs to content/art/backdrops")
    waiting, pages = sorted(sprites, key=lambda sprite: (-sprite.height, -sprite.width, sprite.name)), []
    while waiting:
        # The width with the smallest area, or a full page if no width is enough for all.
        sizes = []
        for width in range(64, PAGE + 1, 64):
            left_over, height = Pack(waiting, width, PAGE)
            if not left_over:
                sizes.append((width * height, max(width, height), width))
        width = min(sizes)[2] if sizes else PAGE
        left_over, height = Pack(waiting, width, PAGE)
        for sprite in waiting:
            if sprite not in left_over:
                sprite.page = len(pages)
        pages.append((width, height))
        waiting = left_over
    return pages


def Paint(file, scale, width, height, sprites, quality=100, border=BORDER):
    """Renders packed sprites into one picture. Returns warnings."""
    job = [f"picture {file} {round(width * scale)} {round(height * scale)} {quality} {NEAR_LOSSLESS.get(scale, 100)}\n".encode()]
    for number, sprite in enumerate(sprites):
        svg = sprite.drawing.Text(border).encode()
        place = " ".join(str(round(side * scale)) for side in (sprite.x, sprite.y, sprite.width, sprite.height, border))
        job.append(f"drawing {number} {place} {len(svg)}\n".encode() + svg + b"\n")
    painter = content_cache.BuildProgram("paint.cpp", ["librsvg-2.0", "libpng", "libwebp"])
    process = subprocess.run([painter], input=b"".join(job) + b"end\n", stdout=subprocess.PIPE, stderr=subprocess.PIPE,
                          env={"RSVG_LOG": "1"})
    output = re.split(r"^drawing (\d+)\n", process.stdout.decode(errors="replace"), flags=re.M)
    if process.returncode:
        name = sprites[int(output[-2])].drawing.source.name + ": " if len(output) > 1 else ""
        raise ContentError(name + (process.stderr.decode(errors="replace").strip() or f"paint.cpp failed with exit code {process.returncode}"))
    return [warning for number, text in zip(output[1::2], output[2::2])
            for warning in Warnings(sprites[int(number)].drawing, text)]


def Warnings(drawing, output):
    """Converts the output of the SVG library and paint.cpp for one drawing to warnings with line numbers."""
    warnings = []
    for name, value in re.findall(r'invalid presentation attribute (\S+)\n\s+value="(.*?)"\n', output):
        warnings += [f'{line}: {name}="{value}" is invalid'
                     for line in drawing.Lines(lambda n, v: n.split(":")[-1] == name and v == value)]
    for text in re.findall(r'^Invalid declaration.*, "(?!-)(.*)"\)$', output, flags=re.M):  # "-inkscape-..." is an editor's own
        warnings += [f'{line}: "{text}" is invalid' for line in drawing.Lines(lambda n, v: n == "style" and text in v)]
    if "could not parse path" in output:
        warnings += [f"{line}: this path has an invalid part"
                     for line in drawing.Lines(lambda n, v: n == "d" and re.search(r"[^\sMLHVCSQTAZmlhvcsqtaz\d.,+eE-]", v))
                     ] or [f"{drawing.source.name}: a path has an invalid part"]
    warnings += [f"{drawing.source.name}: {text}" for text in re.findall(r"^\((not .* in error)\)$", output, flags=re.M)]
    for sides in re.findall(r"^cut (.*)$", output, flags=re.M):
        warnings.append(f'{drawing.source.name}:1: cut off by its own box ({sides}): enlarge it, or set overflow="hidden" '
                        f"in <svg> if that is intended")
    return warnings


def Finish(out, name, key, make, warnings):
    """Generates files with make(folder), which returns warnings, or takes them from the cache. Prints the warnings."""
    def Make(folder):
        found = "".join(f"{warning}\n" for warning in dict.fromkeys(warnings + make(folder)))
        if found:
            file = folder / "warnings" / f"{name}.txt"
            file.parent.mkdir(parents=True)
            file.write_text(found)

    folder = content_cache.Folder(key, Make)
    content_cache.Deliver(folder, out, name)
    for file in folder.glob("warnings/**/*.txt"):
        print(file.read_text(), end="", file=sys.stderr)


def KeyOf(*parts):
    return content_cache.Key(*parts, *(content_cache.TOOLS / name for name in ("draw.py", "svg.py", "paint.cpp")))


def MakeAtlas(out, name, files, cache):
    sprites = [Sprite(file, cache) for file in files]
    pages = Pages(name, sprites)
    titles = [name if not number else f"{name}-{number + 1}" for number in range(len(pages))]

    def Make(folder):
        place = folder / "resources/Atlases"
        place.mkdir(parents=True)
        jobs = [(place / f"{titles[number]}@{scale}x.webp", pixels, *page,
                 [sprite for sprite in sprites if sprite.page == number], QUALITY[scale])
                for scale, pixels in SCALES.items() for number, page in enumerate(pages)]
        with ThreadPoolExecutor(3) as threads:  # each picture is rendered by a process of its own
            output = list(threads.map(lambda job: Paint(*job), jobs))
        warnings = sum(output[-len(pages):], [])  # the same at every scale
        resolutions = []
        for scale in SCALES:
            data = [sprite.Data(f"Atlases/{titles[sprite.page]}@{scale}x", pages[sprite.page]) for sprite in sprites]
            resolutions.append({"m_Scale": scale, "m_SpriteDataList": {
                "m_Keys": [sprite.name for sprite in sprites], "m_Values": data}})
        atlas = {"type": "PlumoSpriteAtlasData", "m_AtlasName": name, "m_Sprites": [sprite.name for sprite in sprites],
                 "m_Resolutions": resolutions}
        (place / f"{name}.json").write_text(json.dumps(atlas, separators=(",", ":")))
        return warnings

    drawn = [part for sprite in sprites for part in (sprite.name, sprite.anchor + str(sprite.borders or ""), sprite.drawing.Text(BORDER))]
    warnings = [warning for sprite in sprites for warning in sprite.drawing.Warnings()]
    Finish(out, f"Atlases/{name}", KeyOf("atlas", name, *drawn, *warnings), Make, warnings)


def MakeBackdrop(out, file, cache):
    sprite = Sprite(file, cache)
    if max(sprite.width, sprite.height) > 2 * PAGE:
        sprite.drawing.source.Fail(sprite.drawing.source.root,
                                   f"{sprite.width} x {sprite.height} is too large, {2 * PAGE} is the most")

    def Make(folder):
        place = folder / "resources/Backdrops"
        place.mkdir(parents=True)
        for scale in (2, 1):
            warnings = Paint(place / f"{sprite.name}@{scale}x.webp", scale, sprite.width, sprite.height, [sprite],
                             BACKDROP_QUALITY, border=0)
        return warnings

    warnings = sprite.drawing.Warnings()
    Finish(out, f"Backdrops/{sprite.name}", KeyOf("backdrop", sprite.name, sprite.drawing.Text(), *warnings), Make, warnings)


def Preview(source, out, scale):
    cache = DrawingCache()
    if source.startswith("noto:"):
        with tempfile.NamedTemporaryFile("w", suffix=".svg") as file:
            file.write(f'<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128"><use href="{source}"/></svg>')
            file.flush()
            sprite = Sprite(Path(file.name), cache)
    else:
        sprite = Sprite(Path(source).resolve(), cache)
    Paint(out, scale, sprite.width, sprite.height, [sprite], border=0)
    # Renders a second picture with a border, to find parts outside the box.
    sprite.x = sprite.y = BORDER
    warnings = Paint(os.devnull, 1, sprite.width + 2 * BORDER, sprite.height + 2 * BORDER, [sprite])
    print("".join(f"{warning}\n" for warning in dict.fromkeys(sprite.drawing.Warnings() + warnings)), end="")


def Main(command, *arguments):
    if command == "preview":
        return Preview(arguments[0], arguments[1], float(arguments[2]) if len(arguments) > 2 else 1)
    cache, out, depfile, source = DrawingCache(), Path(arguments[0]), Path(arguments[1]), Path(arguments[2]).resolve()
    if command == "atlas":
        drawings = sorted(source.glob("*.svg"))
        MakeAtlas(out, source.name, drawings, cache)
        target = f"resources/Atlases/{source.name}.json"
    else:
        drawings = [source]
        MakeBackdrop(out, source, cache)
        target = f"resources/Backdrops/{source.stem}@1x.webp"
    # The list must not be empty: CMake would ignore the depfile and run this each time.
    files = " ".join(str(file).replace(" ", "\\ ") for file in [*cache.files, drawings[-1]])
    depfile.parent.mkdir(parents=True, exist_ok=True)
    depfile.write_text(f"{str(out / target).replace(' ', chr(92) + ' ')}: {files}\n")


if __name__ == "__main__":
    try:
        Main(*sys.argv[1:])
    except ContentError as error:
        sys.exit(str(error))
