#!/usr/bin/env python3
"""The storyteller's lines. Checks that all are recorded.

  content/sound/voices/en.txt   NAME: text   -> content/resources/Audio/VO/NAME.ogg
  content/sound/voices/fr.txt   the same     -> content/resources/Audio/VO/fr/NAME.ogg, and so on

Lists each line without a recording or with an outdated one, each recording without a line, and each line that is missing in a
language, and fails if there is any. The title tag of a recording has its words. record.py creates the recordings.
"""
import re
import sys
from pathlib import Path

TEXTS = Path(__file__).resolve().parent
ROOT = TEXTS.parents[2]
RECORDINGS = ROOT / "content/resources/Audio/VO"


def lines():
    """(language, name, words, length) of every line. Words between slashes are phonemes for the child's voice."""
    for file in sorted(TEXTS.glob("*.txt")):
        said_as = {}
        for line in file.read_text(encoding="utf-8").splitlines():
            if rule := re.match(r"say (\S+) = (.+)", line):
                said_as[rule[1]] = rule[2]
            elif entry := re.match(r"([^#:()]+?)(?: \((\d+)\))?: (.+)", line):
                words = re.sub("|".join(said_as) or "$^", lambda name: said_as[name[0]], entry[3])
                yield file.stem, entry[1], words, float(entry[2] or 0)
            elif line and not line.startswith("#"):
                sys.exit(f"{file}: this is no line: {line}")


def title(recording):
    """The title tag of an Ogg file, which is in the first page, after its length."""
    start = recording.read_bytes()[:4096] if recording.exists() else b""
    at = start.lower().find(b"title=")
    return start[at + 6:at + int.from_bytes(start[at - 4:at], "little")].decode() if at > 0 else None


def compare():
    """The lines that have to be recorded, by file, and the recordings that no line uses."""
    wanted = {RECORDINGS / ("" if language == "en" else language) / f"{name}.ogg": (language, words, length)
              for language, name, words, length in lines()}
    return ({file: line for file, line in wanted.items() if title(file) != line[1]},
            [file for file in sorted(RECORDINGS.rglob("*.ogg")) if file not in wanted])


if __name__ == "__main__":
    names = {}
    for language, name, _, _ in lines():
        names.setdefault(language, []).append(name)
    for language, said in names.items():
        if said != names["en"]:
            sys.exit(f"{language}.txt and en.txt differ in {sorted(set(said) ^ set(names['en'])) or 'their order'}")
    missing, unused = compare()
    for file, (_, words, _) in missing.items():
        print(f"{file.relative_to(ROOT)} does not say: {words}")
    for file in unused:
        print(f"{file.relative_to(ROOT)} has no line")
    if missing or unused:
        sys.exit("To record what is new or changed: content/sound/voices/record.py")
