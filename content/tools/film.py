#!/usr/bin/python3
"""Makes the films from drawings and tunes.

    film.py SOURCE OUTPUT        film.py content/streaming build/content

SOURCE/films.txt says which drawings make which film and what is said in it, SOURCE/films.abc has their music. All land in
OUTPUT/streaming/NativeMoviePlayer: NAME.mp4 without sound, NAME.mp3, NAME_fr.mp3 and so on where somebody speaks, and
Muted.mp3 for those who want none. Finished files of these names below content/streaming/NativeMoviePlayer take their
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
VOICE_BEGINS = 0.8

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


def Shot(number, seconds, way):
    """One drawing under a moving camera. The perspective filter takes places between pixels, so nothing trembles."""
    frames = round(seconds * RATE)
    begin, end = CAMERA[way]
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
        graph.append(Shot(number, seconds, way))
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


def Music(score, length, said, target):
    """The music alone, or one file a language with the storyteller over it. English is everybody's who has none."""
    with tempfile.TemporaryDirectory() as work:
        sound.play(work, score)
        music = f"{work}/music.wav"
        Leveled(f"{work}/raw.wav", sound.MUSIC, f"afade=out:st={length - 1.2}:d=1.2,apad=whole_dur={length}", music)
        if not said:
            Mp3(["-i", music, "-t", length], target)
        for language, text in said.items():
            if language == "en":
                sound.read_aloud({work: text})
            sound.speak(work, language, text, length - VOICE_BEGINS)
            voice = f"{work}/voice.wav"
            Leveled(f"{work}/raw.wav", sound.VOICE, f"adelay={VOICE_BEGINS * 1000:.0f}:all=1", voice)
            Mp3(["-i", music, "-i", voice, "-filter_complex", "amix=normalize=0,alimiter=limit=0.6:level=0", "-t", length],
                target if language == "en" else target.with_stem(f"{target.stem}_{language}"))


def Leveled(source, kind, filters, target):
    gain = kind.loudness - sound.measure([source])[0].loudness
    sound.run("ffmpeg", "-v", "error", "-y", "-i", source, "-af", f"volume={gain:.2f}dB,{filters}", "-ar", sound.RATE,
              "-ac", 2, target)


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
        said = dict(re.findall(r"^say (\w+): (.+)", paragraph, re.M))
        shots = [(drawing, float(seconds), way) for drawing, seconds, way in
                 (line.split() for line in lines if not line.startswith("say "))]
        sprites = [Sprite((source / f"{drawing}.svg").resolve(), shelf) for drawing, _, _ in shots]

        def Film(filled, name=name, shots=shots, said=said, sprites=sprites):
            with tempfile.TemporaryDirectory() as work:
                pictures = [f"{work}/{number}.png" for number in range(len(shots))]
                for picture, sprite in zip(pictures, sprites):
                    Paint(picture, 1, sprite.width, sprite.height, [sprite], border=0)
                (filled / folder).mkdir(parents=True)
                Pictures(shots, pictures, filled / folder / f"{name}.mp4")
                Music(music[name], Length(shots), said, filled / folder / f"{name}.mp3")

        makers[name] = (repr(shots) + repr(said) + music[name] + "".join(sprite.drawing.Text() for sprite in sprites), Film)

    def Muted(filled):
        (filled / folder).mkdir(parents=True)
        Mp3(["-f", "lavfi", "-i", "anullsrc=r=22050:cl=mono:d=1"], filled / folder / "Muted.mp3")

    makers["Muted"] = ("", Muted)
    with ThreadPoolExecutor() as workers:
        folders = list(workers.map(
            lambda name: made.Folder(KeyOf(made.TOOLS / "film.py", made.TOOLS / "sound.py", name, makers[name][0]),
                                     makers[name][1]), makers))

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
