"""A cache of generated files, by the hash of their sources. All clones on a machine share it, so nothing is generated twice. It
is in ${XDG_CACHE_HOME:-~/.cache}/bedtime-content, with a folder for each key."""
import hashlib
import os
import shutil
import subprocess
import sys
import tempfile
import time
from pathlib import Path

TOOLS = Path(__file__).resolve().parent
CACHE = Path(os.environ.get("XDG_CACHE_HOME") or Path.home() / ".cache") / "bedtime-content"
KEPT_DAYS = 30
LONGEST_DAYS = 1  # unfinished files that are older were left by an interrupted build


def Jobs():
    """The number of parallel jobs."""
    return int(os.environ.get("JOBS") or len(os.sched_getaffinity(0)))


def Key(*parts):
    """A hash of texts, bytes and files' contents."""
    digest = hashlib.sha256()
    for part in parts:
        data = part.read_bytes() if isinstance(part, Path) else part.encode() if isinstance(part, str) else part
        digest.update(b"%d:" % len(data) + data)
    return digest.hexdigest()[:32]


def Folder(key, make):
    """The cache's folder for that key. If it doesn't exist, make(folder) fills it; it appears only when it is complete."""
    folder = CACHE / key
    if not folder.is_dir():
        CACHE.mkdir(parents=True, exist_ok=True)
        with tempfile.TemporaryDirectory(prefix="making-", dir=CACHE) as making:
            filled = Path(making) / "filled"
            filled.mkdir()
            make(filled)
            try:
                filled.rename(folder)
            except OSError:
                if not folder.is_dir():  # else another process has created it meanwhile
                    raise
    os.utime(folder)
    return folder


def Deliver(folder, target, name):
    """Copies the files of a cache folder to the target, each atomically. Removes files that were copied under the same name
    before and are no longer in the folder."""
    files = sorted(file.relative_to(folder) for file in folder.rglob("*") if file.is_file())
    for file in files:
        WriteFile((folder / file).read_bytes(), target / file)
    list_file = target / "made" / name
    Remove(list_file, target, keep=files)
    WriteFile("".join(f"{file}\n" for file in files).encode(), list_file)


def WriteFile(data, file):
    file.parent.mkdir(parents=True, exist_ok=True)
    with tempfile.NamedTemporaryFile(dir=file.parent, prefix=".making-", delete=False) as copy:
        copy.write(data)
    os.chmod(copy.name, 0o644)
    os.replace(copy.name, file)


def Remove(list_file, target, keep=()):
    if list_file.exists():
        for line in list_file.read_text().splitlines():
            if Path(line) not in keep:
                (target / line).unlink(missing_ok=True)


def CleanUp(target, names):
    """Removes generated files whose sources were deleted, cache folders that weren't used for a month, and files of interrupted
    builds."""
    lists = target / "made"
    for list_file in [file for file in lists.rglob("*") if file.is_file()]:
        if str(list_file.relative_to(lists)) not in names:
            Remove(list_file, target)
            list_file.unlink()
    for folder in CACHE.glob("*"):
        if IsOlder(folder, LONGEST_DAYS if folder.name.startswith("making-") else KEPT_DAYS):
            shutil.rmtree(folder, ignore_errors=True)
    for file in [*CACHE.glob("*/.making-*"), *target.rglob(".making-*")]:
        if IsOlder(file, LONGEST_DAYS):
            file.unlink(missing_ok=True)


def IsOlder(path, days):
    try:
        return path.stat().st_mtime < time.time() - days * 86400
    except FileNotFoundError:  # another build has finished it meanwhile
        return False


def BuildProgram(source, packages):
    """The path of a small C++ program from this folder, which is compiled when it is first needed."""
    file = TOOLS / source

    def Compile(folder):
        flags = subprocess.run(["pkg-config", "--cflags", "--libs", *packages], check=True, text=True,
                               capture_output=True).stdout.split()
        subprocess.run(["g++", "-std=c++20", "-O2", file, "-o", folder / file.stem, *flags], check=True)

    return Folder(Key(file, os.uname().machine), Compile) / file.stem


if __name__ == "__main__":  # content_cache.py TARGET FILE-OF-NAMES
    CleanUp(Path(sys.argv[1]), set(Path(sys.argv[2]).read_text().splitlines()))
