"""Repeats every image operation with SciPy and compares: checkWithScipy.py FOLDER
The folder holds source.pbm, seed.pbm, a result <operation>.pbm for each operation, and components.txt."""
import sys
from pathlib import Path

import numpy as np
from scipy import ndimage as nd

folder = Path(sys.argv[1])
FAR = 64  # blank pixels around the image, so that its edges are like any other place


def read(name):
    _, size, rows = (folder / f"{name}.pbm").read_bytes().split(b"\n", 2)
    width, height = map(int, size.split())
    packed = np.frombuffer(rows, np.uint8).reshape(height, -1)
    return np.unpackbits(packed, axis=1)[:, :width].astype(bool)


def element(cells, value="1"):
    return np.array([[cell == value for cell in row] for row in cells.split("/")])


def at(structure, x, y):
    """An origin counted from the top left cell, as SciPy wants it."""
    return y - structure.shape[0] // 2, x - structure.shape[1] // 2


def halved(image, least):
    height, width = (side // 2 for side in image.shape)
    blocks = image[: 2 * height, : 2 * width].reshape(height, 2, width, 2)
    return blocks.sum(axis=(1, 3)) >= least


def pattern(image, cells, x, y):
    hit, miss = element(cells), element(cells, "2")
    return nd.binary_hit_or_miss(image, hit, miss, at(hit, x, y), at(hit, x, y))


ALL, CROSS = np.ones((3, 3)), nd.generate_binary_structure(2, 1)
DISC = element("001100/011110/111111/111111/011110/001100")
LINE = np.ones((1, 40))
OPERATIONS = {
    "erodeSquare": lambda image, seed: nd.binary_erosion(image, ALL),
    "dilateDisc": lambda image, seed: nd.binary_dilation(image, DISC, origin=at(DISC, 2, 2)),
    "closeLine": lambda image, seed: nd.binary_erosion(
        nd.binary_dilation(image, LINE, origin=at(LINE, 19, 0)), LINE, origin=at(LINE, 19, 0)),
    "openColumn": lambda image, seed: nd.binary_opening(image, np.ones((9, 1))),
    "matchCorner": lambda image, seed: pattern(image, "011/200/020", 1, 1),
    "fill4": lambda image, seed: nd.binary_propagation(seed & image, CROSS, image),
    "fill8": lambda image, seed: nd.binary_propagation(seed & image, ALL, image),
    "holes4": lambda image, seed: nd.binary_fill_holes(image, ALL),
    "holes8": lambda image, seed: nd.binary_fill_holes(image, CROSS),
}

source, seed = read("source"), read("seed")
wide, wideSeed = np.pad(source, FAR), np.pad(seed, FAR)
wrong = [name for name, operation in OPERATIONS.items()
         if not np.array_equal(read(name), operation(wide, wideSeed)[FAR:-FAR, FAR:-FAR])]
if not np.array_equal(read("halved"), halved(source, 2)):
    wrong.append("halved")

labels, _ = nd.label(source, ALL)
pixels = np.bincount(labels.ravel())
expected = sorted((box[1].start, box[0].start, box[1].stop - box[1].start, box[0].stop - box[0].start, pixels[i + 1])
                  for i, box in enumerate(nd.find_objects(labels)))
found = sorted(tuple(map(int, line.split())) for line in (folder / "components.txt").open())
if found != expected:
    wrong.append("components")
sys.exit("differs from SciPy: " + ", ".join(wrong) if wrong else 0)
