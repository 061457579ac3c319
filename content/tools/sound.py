#!/usr/bin/env python3
"""Generates the game's music and effects from the sources in content/sound.

    sound.py SOURCE OUTPUT        sound.py content/sound build/content

  SOURCE/music/NAME.abc      a score               -> OUTPUT/resources/Audio/Music/NAME.ogg
  SOURCE/chimes.abc          tunes, titled NAME    -> OUTPUT/resources/Audio/SFX/NAME.ogg
  SOURCE/effects.txt         sox recipes           -> OUTPUT/resources/Audio/SFX/NAME.ogg

A recording at the same path below content/resources replaces the generated sound. The storyteller's lines are such recordings
(content/sound/voices).

Each sound has a key: the hash of its recipe and of this program. Generated sounds are cached by their keys, and files in OUTPUT
that are up to date aren't written again. The loudness of every file is checked: speech is at -20 LUFS, music 14 dB below, and no
peak is above -3 dB.
"""
import array
import collections
import concurrent.futures
import fcntl
import json
import os
import re
import subprocess
import sys
import tempfile
import wave
from pathlib import Path

from content_cache import CACHE, Jobs, Key, WriteFile

RATE = 44100
SOUND_FONT = "/usr/share/sounds/sf3/MuseScore_General_Lite.sf3"
HIGHEST_PEAK = -3.0

# Loudness and encoding by type of sound. Effects may be softer: some can't be louder without clipping.
Kind = collections.namedtuple("Kind", "loudness may_be_softer rate channels quality")
MUSIC = Kind(-34, False, RATE, 2, 1)
EFFECT = Kind(-25, True, RATE, 1, 1)

# `make` writes raw.wav into a folder.
Sound = collections.namedtuple("Sound", "path kind recipe make")


class ContentError(Exception):
    pass


def run(*command):
    process = subprocess.run([str(part) for part in command], capture_output=True, text=True)
    if process.returncode != 0:
        raise ContentError(f"{' '.join(map(str, command))[:300]}\n{process.stderr.strip()[-1500:]}")
    return process.stdout + process.stderr


# --- Sources: each function yields the sounds of a file or a folder


def scores(folder):
    for name in sorted(os.listdir(folder)):
        if name.endswith(".abc"):
            score = read(os.path.join(folder, name))
            yield tune(f"Audio/Music/{name[:-4]}", MUSIC, score)


def chimes(file):
    for name, score in tunes(file):
        yield tune(f"Audio/SFX/{name}", EFFECT, score)


def tune(path, kind, score):
    # "N:louder 6": for songs that are more than background music.
    if louder := re.search(r"^N:louder (-?\d+)", score, re.M):
        kind = kind._replace(loudness=kind.loudness + int(louder[1]))
    return Sound(path, kind, score, lambda work: play(work, score))


def tunes(file):
    """The tunes of one file by their titles. The header before the first one applies to all."""
    head, *found = re.split(r"^(?=X:)", read(file), flags=re.M)
    head = "".join(line for line in head.splitlines(True) if line.startswith("%%"))
    for tune in found:
        title = re.search(r"^T:(.*)$", tune, re.M)[1].strip()
        yield title, re.sub(r"^K:.*\n", r"\g<0>" + head, tune, count=1, flags=re.M)


def effects(file):
    text = re.sub(r"^#.*\n", "", read(file), flags=re.M)
    for paragraph in re.split(r"\n\s*\n", text.strip()):
        head, *layers = paragraph.splitlines()
        name, *options = head.split()
        change = 0
        for option, amount in zip(options, options[1:] + [""]):
            change += {"softer": -1, "louder": 1}.get(option, 0) * float(amount if option != "loop" and amount else 0)
        kind = EFFECT._replace(loudness=EFFECT.loudness + change)
        yield Sound(f"Audio/SFX/{name}", kind, paragraph,
                    lambda work, layers=layers, loop="loop" in options: mix(work, layers, loop))


def read(file):
    with open(file, encoding="utf-8") as opened:
        return opened.read()


# --- Generators: each writes raw.wav into a folder of its own. sox -R makes noise reproducible.


def play(work, score):
    with open(f"{work}/score.abc", "w", encoding="utf-8") as file:
        file.write(score)
    output = run("abc2midi", f"{work}/score.abc", "-o", f"{work}/score.mid")
    if re.search(r"^(Error|Warning)", output, re.M):
        raise ContentError(output)
    run("fluidsynth", "-ni", "-q", "-F", f"{work}/played.wav", "-r", RATE, "-g", 1.5, "-C", "no",
        "-o", "synth.dynamic-sample-loading=1",  # loads only the instruments that are used
        "-o", "synth.reverb.room-size=0.7", "-o", "synth.reverb.damp=0.5", "-o", "synth.reverb.level=0.6",
        SOUND_FONT, f"{work}/score.mid")
    # Softens the treble. The inaudible end of the reverb is cut below.
    soften = ["highpass", 60, "lowpass", 7000, "treble", -3, 4000]
    if length := re.search(r"^N:loop ([\d.]+)", score, re.M):
        # The score is played twice. The second repetition begins with the reverb of the first one, as it should in a loop.
        run("sox", "-R", f"{work}/played.wav", f"{work}/soft.wav", *soften)
        cut_loop(f"{work}/soft.wav", f"{work}/raw.wav", float(length[1]), float(length[1]), 0.03)
    else:
        run("sox", "-R", f"{work}/played.wav", f"{work}/raw.wav", *soften, "reverse", "silence", 1, 0.02, "-58d",
            "fade", "q", 0.15, "reverse")


def mix(work, layers, loop):
    inputs = []
    for number, layer in enumerate(layers):
        start, recipe = layer.split(None, 1)
        part = f"{work}/{number}.wav"
        run("sox", "-R", "-n", "-r", RATE, "-c", 1, "-b", 16, part, *recipe.split(), "pad", start)
        inputs.append(part)
    mixed = f"{work}/mixed.wav"
    together = ["-m", *inputs] if len(inputs) > 1 else inputs
    run("sox", "-R", *together, "-b", 16, mixed, "lowpass", 5000, *([] if loop else ["pad", 0, 0.12, "reverb", 18, 60, 40, 0, 0]))
    if loop:
        with wave.open(mixed) as file:
            length = file.getnframes() / RATE
        cut_loop(mixed, f"{work}/raw.wav", 0.2, length - 0.2, 0.2)
    else:
        run("sox", "-R", mixed, f"{work}/raw.wav", "reverse", "silence", 1, 0.01, "-55d", "fade", "q", 0.03, "reverse")


def cut_loop(source, target, start, length, overlap):
    """Cuts out a seamless loop: cross-fades its end with the samples before its beginning."""
    with wave.open(source) as file:
        form, samples = file.getparams(), array.array("h", file.readframes(file.getnframes()))
    channels = form.nchannels
    start, length, overlap = (round(part * form.framerate) * channels for part in (start, length, overlap))
    cut = samples[start:start + length]
    if len(cut) < length:
        raise ContentError(f"{(len(cut) - length) / RATE:.2f} s too short for its loop")
    for place in range(overlap):
        after = (place + 1) / overlap
        end = length - overlap + place
        cut[end] = round(cut[end] * (1 - after) ** 0.5 + samples[start - overlap + place] * after ** 0.5) \
            if overlap > 0.1 * RATE * channels else \
            round(cut[end] * (1 - after) + samples[start - overlap + place] * after)
    with wave.open(target, "w") as file:
        file.setparams(form)
        file.writeframes(cut.tobytes())


# --- Loudness, encoding and checks. ffmpeg processes sounds in groups, since starting it takes longer than its work.

Measured = collections.namedtuple("Measured", "loudness peak")


def measure(files):
    """Loudness and peak of each file, with mono sounds on two loudspeakers, as the game plays them."""
    graph, inputs, outputs = [], [], []
    for number, file in enumerate(files):
        inputs += ["-i", file]
        # A short sound is repeated: loudness isn't defined below 0.4 s.
        again = f"aloop=loop=20:size={RATE * 2},atrim=end=4," if os.path.getsize(file) < SHORT[file[-3:]] else ""
        graph.append(f"[{number}:a]{again}ebur128@{number}=dualmono=true:peak=sample:framelog=verbose[o{number}]")
        outputs += ["-map", f"[o{number}]", "-f", "null", "-"]
    output = run("ffmpeg", "-nostats", "-hide_banner", *inputs, "-filter_complex", ";".join(graph), *outputs)
    measured = []
    for number in range(len(files)):
        # Uses the last summary: ffmpeg initialises the filters twice.
        summary = re.findall(rf"\[ebur128@{number} @ \w+\] Summary:.*?I: +(\S+) LUFS.*?Peak: +(\S+) dBFS",
                             output, re.S)[-1]
        measured.append(Measured(float(summary[0]), float(summary[1])))
    return measured


# Smaller files, in bytes, may be shorter than 2 s.
SHORT = {"wav": RATE * 2 * 2, "ogg": 16000}


def encode(works, kinds, gains):
    inputs, outputs = [], []
    for number, (work, kind, gain) in enumerate(zip(works, kinds, gains)):
        inputs += ["-i", f"{work}/raw.wav"]
        outputs += ["-map", f"{number}:a", "-af", f"volume={gain:.2f}dB,alimiter=limit=0.56:level=disabled:release=50:latency=1",
                    "-ar", kind.rate, "-ac", kind.channels, "-c:a", "libvorbis", "-q:a", kind.quality,
                    "-map_metadata", -1, "-fflags", "+bitexact", "-flags:a", "+bitexact", f"{work}/done.ogg"]
    run("ffmpeg", "-v", "error", "-y", *inputs, *outputs)


def find_errors(sound, measured):
    kind = sound.kind
    if measured.loudness > kind.loudness + 1 or measured.loudness < kind.loudness - 1 and not kind.may_be_softer:
        yield f"loudness {measured.loudness:.1f} LUFS in place of {kind.loudness}"
    if measured.peak > HIGHEST_PEAK:
        yield f"peak {measured.peak:.1f} dB"


def make(sounds, cached):
    """Generates a group of sounds into the cache, {path: file}. Returns one error text for each sound that failed."""
    errors = []
    with tempfile.TemporaryDirectory(prefix="sound-") as folder:
        works = {}
        for number, sound in enumerate(sounds):
            works[sound.path] = f"{folder}/{number}"
            os.mkdir(works[sound.path])
        ready = []
        for sound in sounds:
            try:
                sound.make(works[sound.path])
                ready.append(sound)
            except ContentError as error:
                errors.append(f"{sound.path}: {error}")
        if not ready:
            return errors

        gains = {sound.path: sound.kind.loudness - measured.loudness
                 for sound, measured in zip(ready, measure([f"{works[sound.path]}/raw.wav" for sound in ready]))}
        left = ready
        for last in (False, False, True):
            encode([works[sound.path] for sound in left], [sound.kind for sound in left],
                   [gains[sound.path] for sound in left])
            again = []
            for sound, measured in zip(left, measure([f"{works[sound.path]}/done.ogg" for sound in left])):
                wrong = list(find_errors(sound, measured))
                if not wrong:
                    WriteFile(Path(works[sound.path], "done.ogg").read_bytes(), cached[sound.path])
                elif last:
                    errors.append(f"{sound.path}: {', '.join(wrong)}")
                else: # the limiter has reduced the loudness
                    gains[sound.path] += min(0, HIGHEST_PEAK - 0.5 - measured.peak) or \
                        sound.kind.loudness - measured.loudness
                    again.append(sound)
            left = again
            if not left:
                break
    return errors


# --- Main program


def main(source, output):
    output.mkdir(parents=True, exist_ok=True)
    lock = open(output / ".sound.lock", "w")
    fcntl.flock(lock, fcntl.LOCK_EX)  # two builds of one checkout share the output

    sounds = [*scores(f"{source}/music"), *chimes(f"{source}/chimes.abc"), *effects(f"{source}/effects.txt")]
    keys = {sound.path: Key(Path(__file__), repr(sound.kind), sound.recipe) for sound in sounds}
    if len(keys) < len(sounds):
        raise ContentError("two sounds share a name")
    cached = {path: CACHE / key / "sound.ogg" for path, key in keys.items()}

    missing = [sound for sound in sounds if not cached[sound.path].exists()]
    # Music first, each piece in a group of its own, so that no long job remains at the end.
    groups = [[sound] for sound in missing if sound.path.startswith("Audio/Music/")]
    others = [sound for sound in missing if [sound] not in groups]
    size = max(1, min(24, -(-len(others) // Jobs())))
    groups += [others[start:start + size] for start in range(0, len(others), size)]
    with concurrent.futures.ThreadPoolExecutor(Jobs()) as workers:
        errors = sum(workers.map(lambda group: make(group, cached), groups), [])

    list_file = output / ".sounds.json"  # the files in the output folder: {path: key}
    made = json.loads(list_file.read_text()) if list_file.exists() else {}
    for path, key in keys.items():
        file = output / f"resources/{path}.ogg"
        if cached[path].exists():
            os.utime(cached[path].parent)  # still in use
            if made.get(path) != key or not file.exists():
                WriteFile(cached[path].read_bytes(), file)
                made[path] = key
    for path in set(made) - set(keys):
        (output / f"resources/{path}.ogg").unlink(missing_ok=True)
        del made[path]
    WriteFile(json.dumps(made, indent=0, sort_keys=True).encode(), list_file)

    if missing:
        print(f"sounds: made {len(missing) - len(errors)} of {len(sounds)}")
    if errors:
        raise ContentError("\n".join(errors))


if __name__ == "__main__":
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    try:
        main(Path(sys.argv[1]), Path(sys.argv[2]))
    except ContentError as error:
        sys.exit(f"sounds: {error}")
