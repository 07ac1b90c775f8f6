"""Volume, area and centre of bodies out of STEP files, with balls, cones and rings that run into each other, against
what wrote them; after bores into them, too."""
import math
import re

from solids import build, check, words
from support.model import *

SHARE = 1e-4  # where faces are tangent, the kernel's edges lie a little beside them


def part(r):
    """A line for solids.cpp. The sizes are such that much is coaxial, flush or tangent."""
    place, size = [r.choice([0, 5, 10, 20]) for _ in 'XYZ'], r.choice([10, 15, 20, 30])
    way = r.choice([[0, 0, 1], [0, 0, -1], [1, 0, 0], [0, 1, 0], [0, -1, 0]])
    kind, sizes = r.choice([('box', []), ('cylinder', [size, 15]), ('cone', [size, r.choice([0, 5]), 20]),
                            ('sphere', [size]), ('torus', [size, 4])])
    if kind == 'box': way = [r.choice([10, 15, 20, 30]) for _ in 'XYZ']
    return f'{kind} {words(place, way, *sizes)}'


def is_right(lines):
    """Whether the kernel's volume is about what sampling says."""
    volume, _, _, sampled = build(lines)
    return volume and abs(volume - sampled) < 1e-3 * sampled


def session(s):
    r = s.random
    lines = ['add ' + part(r), *[r.choice(['add ', 'cut ']) + part(r) for _ in range(r.randint(1, 2))]]
    if not is_right([*lines, f'step {s.program.folder}/given.step']): return  # then the file is wrong, if there is one
    s('menu Open', 'set File Name given.step', 'press OK')
    bodies = re.findall(r'^  (Body\(\d+\))$', s('objects'), re.M)
    check(s, ' '.join(bodies), lines, Frame(), 'as opened', SHARE)
    bores = []
    for _ in range(3):
        faces = re.findall(rf'^  Body.* face \d+  \(plane, area .* at ({PLACE})\)$', s('objects Body(1)'), re.M)
        if s.found or len(bodies) > 1 or not faces: return
        place, radius, depth = numbers(r.choice(faces)), r.choice([1, 2, 5]), r.choice([5, 10, 15])
        if any(abs(math.dist(place, other) - size) < 1e-3 for other, size in bores): return  # a rim is of two faces
        bores.append((place, radius))
        bore = f'drill {words(place, radius, depth)}'
        if not is_right([*lines, bore]): return
        if 'Picked Body(1) face' not in s('menu Hole', f'pick {text(place)}'): return  # an edge is there
        if 'Made ' not in s(f'set Diameter {2 * radius}', f'set Depth {depth}', 'press OK'): return  # it says why
        s('unpick')
        lines.append(bore)
        check(s, 'Body(1)', lines, Frame(), f'after a bore at {text(place)}', SHARE)
