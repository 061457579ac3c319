#!/usr/bin/python3
"""Records the films from scenes with the game's own characters, and generates their music.

    film.py SOURCE OUTPUT GAME        film.py content/streaming build/content build/dev/src/game
    film.py preview SCENE.json OUT.png [SECOND]        one picture of a scene, also of the game's own (tools/preview)

SOURCE/films.txt lists the scenes (SOURCE/scenes) of each film. The game plays them by script and saves each frame. They use the
game's own content; backdrops for films only are the drawings in SOURCE/stage, which scenes use as "Stage/NAME". SOURCE/films.abc
has the music. The output is in OUTPUT/streaming/NativeMoviePlayer: NAME.mp4 without sound, NAME.mp3, also NAME_fr.mp3 and so on
for films with the storyteller (the recordings NAME.ogg of content/resources/Audio/VO), and the silent Muted.mp3. Files of these
names below content/streaming/NativeMoviePlayer replace the generated ones.
"""
import re
import shutil
import subprocess
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

import content_cache
import sound
from draw import KeyOf, Paint, Sprite
from svg import ContentError, DrawingCache

WIDTH, HEIGHT, RATE = 1920, 1080, 30  # the game has 60 frames per second: every other one is saved
CROSSFADE = 1.0  # seconds of overlap between two shots
NIGHT = "0x141b45"
TOOLS = content_cache.TOOLS
CONTENT = TOOLS.parent
RECORDINGS = CONTENT / "resources/Audio/VO"


def Sources(file, output, found):
    """Adds the file and everything that it refers to: templates, clips, and generated pictures."""
    if file in found:
        return
    found.add(file)
    text = file.read_text()
    for name in sorted(set(re.findall(r'"((?:\w+/)+\w+)', text))):
        for other in (CONTENT / f"resources/{name}.json", CONTENT / f"resources/{name}.clip.json"):
            if other.is_file():
                Sources(other, output, found)
        atlas = f"Atlases/{name.split('/')[-2]}"
        found.update(picture for picture in (output / f"resources/{name}@2x.webp", output / f"resources/{atlas}@4x.webp")
                     if picture.is_file())


def Play(game, source, output, stage, height, script, folder):
    """Runs the game with the script, without a window, and with the films' scenes and backdrops."""
    folder.mkdir(exist_ok=True)
    file = folder / "script.txt"
    file.write_text(script)
    contents = [part for content in (CONTENT, output, source, stage) for part in ("--content", content)]
    process = subprocess.run([game, *contents, "--data", folder / "data", "--rehearse", file, "--pictures", folder,
                           "--size", f"{WIDTH}x{height}"], text=True, stdout=subprocess.PIPE, stderr=subprocess.STDOUT)
    if process.returncode:
        raise ContentError(f"{script.splitlines()[0]} can't be recorded: {process.stdout[-2000:]}")


def Record(game, source, output, stage, height, scene, seconds, folder):
    # Loads the scene again before recording, when all pictures are loaded.
    Play(game, source, output, stage, height, f"scene {scene}\nwait 0.5\nscene {scene}\nfilm shot {1 / RATE:.6f}\n"
         f"wait {seconds + 0.1:.2f}\nfilm stop\n", folder)
    return folder / "shot/%04d.png"


def PaintStage(drawings, height, folder):
    painted = folder / "resources/Stage"
    painted.mkdir(parents=True)
    for place, sprite in drawings.items():
        Paint(painted / f"{place}.png", height / 768, sprite.width, sprite.height, [sprite], border=0)


def Preview(scene, picture, second="1"):
    source, build, scene, cache = CONTENT / "streaming", CONTENT.parent / "build", Path(scene), DrawingCache()
    stage = {name: Sprite(source / f"stage/{name}.svg", cache) for name in re.findall(r'"Stage/(\w+)"', scene.read_text())}
    with tempfile.TemporaryDirectory() as work:
        PaintStage(stage, HEIGHT, Path(work))
        Play(build / "dev/src/game", source, build / "content", work, HEIGHT,
             f"scene {scene.stem}\nwait 0.5\nscene {scene.stem}\nwait {second}\npicture preview.png\n", Path(work) / "shot")
        shutil.copy(Path(work) / "shot/preview.png", picture)


def Pictures(shots, recorded, comes_from_night, target):
    graph, last = [], "s0"
    for number, (_, seconds) in enumerate(shots):
        graph.append(f"[{number}]trim=end_frame={round(seconds * RATE)},format=yuv420p,setsar=1,settb=1/{RATE}[s{number}]")
        if number:
            begin = Length(shots[:number]) - CROSSFADE
            graph.append(f"[{last}][s{number}]xfade=duration={CROSSFADE}:offset={begin:.2f}[x{number}]")
            last = f"x{number}"
    fades = f"fade=in:d=0.6:color={NIGHT},fade=out:st={Length(shots) - 0.8:.2f}:d=0.8:color={NIGHT}," if comes_from_night else ""
    graph.append(f"[{last}]{fades}format=yuv420p[film]")
    inputs = [part for pictures in recorded for part in ("-framerate", RATE, "-i", pictures)]
    sound.run("ffmpeg", "-v", "error", "-y", *inputs, "-filter_complex", ";".join(graph), "-map", "[film]",
              "-c:v", "libx264", "-preset", "medium", "-tune", "animation", "-crf", 28, "-g", RATE * 2,
              "-movflags", "+faststart", "-map_metadata", -1, "-fflags", "+bitexact", "-flags:v", "+bitexact", target)


def Length(shots):
    return sum(seconds for _, seconds in shots) - CROSSFADE * (len(shots) - 1)


def Music(score, length, lines, begins, target):
    """The music alone, or with the storyteller in one file for each language. English is the fallback for all others."""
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


def Main(source, output, game):
    folder = "streaming/NativeMoviePlayer"
    text = re.sub(r"^#.*\n", "", (source / "films.txt").read_text(), flags=re.M)
    music = {name: score for name, score in sound.tunes(source / "films.abc")}
    cache = DrawingCache()
    drawings = {file.stem: Sprite(file.resolve(), cache) for file in sorted((source / "stage").glob("*.svg"))}
    recipes = {}  # {name: (function that generates it, *sources)}
    for paragraph in re.split(r"\n\s*\n", text.strip()):
        name, *lines = paragraph.splitlines()
        said = re.search(r"^say ([\d.]+)", paragraph, re.M)
        begins = float(said[1]) if said else 0
        recorded = sorted(RECORDINGS.rglob(f"{name}.ogg")) if said else []
        comes_from_night = "night" in lines
        if name not in music:
            raise ContentError(f"films.abc has no tune of the name {name}")
        shots = [(scene, float(seconds)) for scene, seconds in
                 (line.split() for line in lines if line not in ("night", "wide") and not line.startswith("say "))]
        height = WIDTH * 9 // 20 if "wide" in lines else HEIGHT
        sources = set()
        for scene, _ in shots:
            if not (file := source / f"scenes/{scene}.json").is_file():
                raise ContentError(f"{name} shows {scene}, but there is no {file.relative_to(CONTENT.parent)}")
            Sources(file, output, sources)
        scenes = "".join(file.read_text() for file in sorted(sources) if file.parent == source / "scenes")
        stage = {place: drawing for place, drawing in drawings.items() if f'"Stage/{place}"' in scenes}

        def Film(filled, name=name, shots=shots, recorded=recorded, begins=begins, stage=stage, night=comes_from_night, height=height):
            with tempfile.TemporaryDirectory() as work, ThreadPoolExecutor(len(shots)) as cameras:
                PaintStage(stage, height, Path(work))
                pictures = cameras.map(lambda shot: Record(game, source, output, work, height, *shot, Path(work) / shot[0]), shots)
                (filled / folder).mkdir(parents=True)
                Pictures(shots, list(pictures), night, filled / folder / f"{name}.mp4")
                Music(music[name], Length(shots), recorded, begins, filled / folder / f"{name}.mp3")

        recipes[name] = (Film, paragraph, music[name], *recorded, *sorted(sources), *(sprite.drawing.Text() for sprite in stage.values()))

    def Muted(filled):
        (filled / folder).mkdir(parents=True)
        Mp3(["-f", "lavfi", "-i", "anullsrc=r=22050:cl=mono:d=1"], filled / folder / "Muted.mp3")

    recipes["Muted"] = (Muted,)
    with ThreadPoolExecutor(content_cache.Jobs()) as workers:
        folders = list(workers.map(
            lambda name: content_cache.Folder(KeyOf(TOOLS / "film.py", TOOLS / "sound.py", name, *recipes[name][1:]),
                                              recipes[name][0]), recipes))

    def CollectFilms(filled):
        for one in folders:
            shutil.copytree(one, filled, dirs_exist_ok=True)

    content_cache.Deliver(content_cache.Folder(content_cache.Key(*(one.name for one in folders)), CollectFilms), output, "Films")


if __name__ == "__main__":
    if len(sys.argv) < 4:
        sys.exit(__doc__)
    try:
        if sys.argv[1] == "preview":
            Preview(*sys.argv[2:])
        else:
            Main(*(Path(argument).resolve() for argument in sys.argv[1:]))
    except (ContentError, sound.ContentError, content_cache.subprocess.CalledProcessError, OSError) as error:
        sys.exit(f"films: {error}")
