#!/usr/bin/python3
"""Makes the films from drawings and tunes.

    film.py SOURCE OUTPUT        film.py content/streaming build/content

SOURCE/films.txt says which drawings make which film, SOURCE/films.abc has their music. All land in
OUTPUT/streaming/NativeMoviePlayer: NAME.mp4 without sound, NAME.mp3, NAME_fr.mp3 and so on where the storyteller is heard
(the recordings NAME.ogg of content/resources/Audio/VO), and Muted.mp3 for those who want none. Finished files of these names below content/streaming/NativeMoviePlayer take their
place.
"""
import re
import shutil
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

import made
import sound
from draw import KeyOf, Paint, Sprite
from svg import Fault, Shelf

WIDTH, HEIGHT, RATE = 1280, 720, 25
MELT = 1.0       # seconds that two shots share
NIGHT = "0x141b45"
WAY = 0.07       # how far the camera goes, of the picture's width
RECORDINGS = made.TOOLS.parent / "resources/Audio/VO"

# Where the picture's corners are taken from, at the beginning and at the end: left, right, top, bottom of the drawing.
CAMERA = {
    "still": ((0, 1, 0, 1), (0, 1, 0, 1)),
    "in": ((0, 1, 0, 1), (WAY, 1 - WAY, WAY, 1 - WAY)),
    "out": ((WAY, 1 - WAY, WAY, 1 - WAY), (0, 1, 0, 1)),
    "up": ((WAY, 1 - WAY, 2 * WAY, 1), (WAY, 1 - WAY, 0, 1 - 2 * WAY)),
    "down": ((WAY, 1 - WAY, 0, 1 - 2 * WAY), (WAY, 1 - WAY, 2 * WAY, 1)),
    "left": ((2 * WAY, 1, WAY, 1 - WAY), (0, 1 - 2 * WAY, WAY, 1 - WAY)),
    "right": ((0, 1 - 2 * WAY, WAY, 1 - WAY), (2 * WAY, 1, WAY, 1 - WAY)),
}


def Shot(number, seconds, begin, end):
    """One drawing under a moving camera. The perspective filter takes places between pixels, so nothing trembles."""
    frames = round(seconds * RATE)
    # From rest to rest.
    part = f"(0.5-0.5*cos(PI*min(on/{frames}\\,1)))"
    left, right, top, bottom = (f"({a:.3f}+({b - a:.3f})*{part})" for a, b in zip(begin, end))
    corners = zip((left, right, left, right), (top, top, bottom, bottom))
    places = ":".join(f"x{i}=W*{x}:y{i}=H*{y}" for i, (x, y) in enumerate(corners))
    return (f"[{number}]loop=loop={frames}:size=1,setpts=N/{RATE}/TB,fps={RATE},trim=end_frame={frames},format=yuv420p,"
            f"perspective={places}:interpolation=linear:sense=source:eval=frame,"
            f"scale={WIDTH}:{HEIGHT},setsar=1,settb=1/{RATE}[s{number}]")


def Pictures(shots, pictures, target):
    graph, last = [], "s0"
    for number, (_, seconds, way) in enumerate(shots):
        begin, end = (end, end) if way == "stay" else CAMERA[way]
        graph.append(Shot(number, seconds, begin, end))
        if number:
            begin = Length(shots[:number]) - MELT
            graph.append(f"[{last}][s{number}]xfade=duration={MELT}:offset={begin:.2f}[x{number}]")
            last = f"x{number}"
    graph.append(f"[{last}]fade=in:d=0.6:color={NIGHT},fade=out:st={Length(shots) - 0.8:.2f}:d=0.8:color={NIGHT},"
                 "format=yuv420p[film]")
    inputs = [part for picture in pictures for part in ("-i", picture)]
    sound.run("ffmpeg", "-v", "error", "-y", *inputs, "-filter_complex", ";".join(graph), "-map", "[film]",
              "-c:v", "libx264", "-preset", "fast", "-tune", "animation", "-crf", 24, "-g", RATE * 2,
              "-movflags", "+faststart", "-map_metadata", -1, "-fflags", "+bitexact", "-flags:v", "+bitexact", target)


def Length(shots):
    return sum(seconds for _, seconds, _ in shots) - MELT * (len(shots) - 1)


def Music(score, length, lines, begins, target):
    """The music alone, or one file a language with the storyteller over it. English is everybody's who has none."""
    with tempfile.TemporaryDirectory() as work:
        sound.play(work, score)
        gain = sound.MUSIC.loudness - sound.measure([f"{work}/raw.wav"])[0].loudness
        music = f"[0]volume={gain:.2f}dB,afade=out:st={length - 1.2}:d=1.2,apad=whole_dur={length}"
        if not lines:
            Mp3(["-i", f"{work}/raw.wav", "-filter_complex", music, "-t", length], target)
        for line in lines:
            voice = f"[1]pan=stereo|c0=c0|c1=c0,aresample={sound.RATE},adelay={begins * 1000:.0f}:all=1"
            Mp3(["-i", f"{work}/raw.wav", "-i", line, "-filter_complex",
                 f"{music}[m];{voice}[v];[m][v]amix=normalize=0,alimiter=limit=0.6:level=0", "-t", length],
                target if line.parent == RECORDINGS else target.with_stem(f"{target.stem}_{line.parent.name}"))


def Mp3(source, target):
    sound.run("ffmpeg", "-v", "error", "-y", *source, "-c:a", "libmp3lame", "-q:a", 6, "-map_metadata", -1,
              "-fflags", "+bitexact", "-flags:a", "+bitexact", target)


def Main(source, output):
    shelf, folder = Shelf(), "streaming/NativeMoviePlayer"
    text = re.sub(r"^#.*\n", "", (source / "films.txt").read_text(), flags=re.M)
    music = {name: score for name, score in sound.tunes(source / "films.abc")}
    makers = {}  # a name: what it is made from, and how
    for paragraph in re.split(r"\n\s*\n", text.strip()):
        name, *lines = paragraph.splitlines()
        said = re.search(r"^say ([\d.]+)", paragraph, re.M)
        begins = float(said[1]) if said else 0
        recorded = sorted(RECORDINGS.rglob(f"{name}.ogg")) if said else []
        shots = [(drawing, float(seconds), way) for drawing, seconds, way in
                 (line.split() for line in lines if not line.startswith("say "))]
        sprites = [Sprite((source / f"{drawing}.svg").resolve(), shelf) for drawing, _, _ in shots]

        def Film(filled, name=name, shots=shots, recorded=recorded, begins=begins, sprites=sprites):
            with tempfile.TemporaryDirectory() as work:
                pictures = [f"{work}/{number}.png" for number in range(len(shots))]
                for picture, sprite in zip(pictures, sprites):
                    Paint(picture, 1, sprite.width, sprite.height, [sprite], border=0)
                (filled / folder).mkdir(parents=True)
                Pictures(shots, pictures, filled / folder / f"{name}.mp4")
                Music(music[name], Length(shots), recorded, begins, filled / folder / f"{name}.mp3")

        makers[name] = (Film, repr(shots), str(begins), music[name], *recorded, *(sprite.drawing.Text() for sprite in sprites))

    def Muted(filled):
        (filled / folder).mkdir(parents=True)
        Mp3(["-f", "lavfi", "-i", "anullsrc=r=22050:cl=mono:d=1"], filled / folder / "Muted.mp3")

    makers["Muted"] = (Muted,)
    with ThreadPoolExecutor(made.Jobs()) as workers:
        folders = list(workers.map(
            lambda name: made.Folder(KeyOf(made.TOOLS / "film.py", made.TOOLS / "sound.py", name, *makers[name][1:]),
                                     makers[name][0]), makers))

    def Together(filled):
        for one in folders:
            shutil.copytree(one, filled, dirs_exist_ok=True)

    made.Deliver(made.Folder(made.Key(*(one.name for one in folders)), Together), output, "Films")


if __name__ == "__main__":
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    try:
        Main(Path(sys.argv[1]), Path(sys.argv[2]))
    except (Fault, sound.Fault, made.subprocess.CalledProcessError) as fault:
        sys.exit(f"films: {fault}")
