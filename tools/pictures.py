#!/usr/bin/python3
"""tools/pictures.py BEFORE: what a change has done to the pictures that the tests keep.

    cp -r build/play build/pictures BEFORE/     after ./test without the change; then ./test with it

Pairs of what differs, as it was and as it is, lie on sheets in build/sheets, the most altered first. Hair, clocks and
whoever strolls differ by chance. A second folder takes the place of build/.
"""
import shutil
import sys
from concurrent.futures import ProcessPoolExecutor
from pathlib import Path

try:
    from PIL import Image, ImageChops, ImageDraw, ImageFont
except ImportError:
    sys.exit("This needs Pillow: apt-get install python3-pil")

HOME = Path(__file__).resolve().parent.parent
SHEETS = HOME / "build/sheets"
COLUMNS, ROWS = 4, 3
WIDE, HIGH = 240, 430  # one picture; a taller one is cut off below
TITLE, GAP = 20, 12
TELLABLE = 60  # of 255: nearer colours look alike
LEAST = 0.003  # of a picture: what is less comes by chance


def pictures(folder):
    found = [path for part in ("play", "pictures") for path in (folder / part).rglob("*.png")]
    if not found:
        sys.exit(f"{folder} has no pictures: after ./test, build/play and build/pictures hold them.")
    return {str(path.relative_to(folder)): path for path in found}


def small(path):
    try:
        with Image.open(path) as picture:
            return picture.convert("RGB").resize((WIDE, max(1, WIDE * picture.height // picture.width)))
    except OSError:  # a test was ended while it wrote
        return Image.new("RGB", (WIDE, HIGH))


def altered(before, after):
    """The share of the picture that has another colour, or is there on one side alone."""
    before, after = small(before), small(after)
    red, green, blue = ImageChops.difference(before, after).split()
    most = ImageChops.lighter(red, ImageChops.lighter(green, blue))
    dots = sum(most.histogram()[TELLABLE:]) + WIDE * abs(before.height - after.height)
    return dots / (WIDE * max(before.height, after.height))


def draw(number, pairs):
    font = ImageFont.truetype(str(HOME / "resources/Fonts/Manrope-Bold.ttf"), 13)
    sheet = Image.new("RGB", (COLUMNS * (2 * WIDE + GAP), ROWS * (TITLE + HIGH + GAP)), "white")
    for place, (share, name, *sides) in enumerate(pairs):
        left, top = place % COLUMNS * (2 * WIDE + GAP), place // COLUMNS * (TITLE + HIGH + GAP)
        ImageDraw.Draw(sheet).text((left, top), f"{share:.0%} {name[:-4][-60:]}", "black", font)
        for side, path in enumerate(sides):
            sheet.paste(small(path).crop((0, 0, WIDE, HIGH)), (left + side * WIDE, top + TITLE))
    sheet.save(SHEETS / f"{number:03}.png")


def main(before, after=HOME / "build"):
    before, after = pictures(Path(before)), pictures(Path(after))
    both = sorted(before.keys() & after.keys())
    with ProcessPoolExecutor() as pool:
        shares = pool.map(altered, [before[name] for name in both], [after[name] for name in both], chunksize=8)
        pairs = [(share, name, before[name], after[name]) for share, name in zip(shares, both) if share > LEAST]
        pairs.sort(key=lambda pair: -pair[0])
        sheets = [pairs[first : first + COLUMNS * ROWS] for first in range(0, len(pairs), COLUMNS * ROWS)]
        shutil.rmtree(SHEETS, ignore_errors=True)
        SHEETS.mkdir(parents=True)
        list(pool.map(draw, range(1, len(sheets) + 1), sheets))
    print(f"{len(pairs)} of {len(both)} pictures differ." + (f" They are in {SHEETS}." if pairs else ""))
    for what, names in (("new", after.keys() - before.keys()), ("gone", before.keys() - after.keys())):
        if names:
            print(f"{len(names)} {what}: " + ", ".join(sorted(names)[:10]) + (", …" if len(names) > 10 else ""))


if __name__ == "__main__":
    if len(sys.argv) not in (2, 3):
        sys.exit(__doc__)
    main(*sys.argv[1:])
