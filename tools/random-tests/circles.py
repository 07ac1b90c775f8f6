"""How much Circular Grid shows of each circle, on a flat face with bores and bosses."""
import math
import re

from support.model import *


def length_on_face(radius, centre, size, rims):
    """Of a circle: what lies on a rectangle with round holes, given by their centres and radii."""
    def crossings(towards, cosine):
        if abs(cosine) >= 1: return []
        return [(towards + side * math.degrees(math.acos(cosine))) % 360 for side in (1, -1)]
    (x, y), (width, height) = centre, size
    ends = [0, 360]
    for towards, away in ((0, width - x), (90, height - y), (180, x), (270, y)):
        ends += crossings(towards, away / radius)
    for at, rim in rims:
        way = minus(at, centre)
        away = length(way)
        if away: ends += crossings(math.degrees(math.atan2(*reversed(way))),
                                   (radius ** 2 + away ** 2 - rim ** 2) / (2 * radius * away))

    def is_on(angle):
        place = plus(centre, circle(angle), radius)
        return all(0 < v < end for v, end in zip(place, size)) and all(distance(place, at) > rim for at, rim in rims)
    ends.sort()
    return sum(math.radians(b - a) * radius for a, b in zip(ends, ends[1:]) if is_on((a + b) / 2))


def choose(s, model, size, rims):
    """A centre and two radii. What only touches a rim, a side or a corner may be missed: the drawing of the face allows
    for as much."""
    r = s.random
    while True:
        centre = [r.choice([0, .5, r.uniform(-.2, 1.2)]) * v for v in size]
        radii = sorted(round(model.u * r.uniform(1, 60), 3) for _ in range(2))
        if radii[0] == radii[1]: continue
        spots = [([x, y], 0) for x in (0, centre[0], size[0]) for y in (0, centre[1], size[1])]
        if all(abs(distance(at, centre) - abs(radius + side * rim)) > .2 * model.u
               for radius in radii for at, rim in rims + spots for side in (1, -1)): return centre, radii


def arcs(s): return set(re.findall(r'^  (Arc \d+)$', s('objects'), re.M))


def draw(s, face, place, radii):
    """Radius and length of each arc that the grid leaves."""
    before = arcs(s)
    s('menu Section Analysis', f'pick {face}', 'press Circular Grid', 'press Reset', 'set Type Full Circle',
      'set Angle Number 0', 'set Radius Number 2', *[f'set {axis}c {text(v)}' for axis, v in zip('XYZ', place)],
      'pick dot 4', f'set Radius 1 {text(radii[0])}', 'pick dot 2', f'set Radius 2 {text(radii[1])}',
      'press Create Section Curves', 'press OK', 'unpick')
    for arc in arcs(s) - before:
        told = s(f'pick {arc}', 'menu Object Information')
        s('unpick')
        yield [float(re.search(rf'^ *{name} +({NUMBER})', told, re.M)[1]) for name in ('Radius', 'Arc Length')]


def session(s):
    r = s.random
    angles = [r.choice([0, 90, 180]) for _ in 'XYZ']
    model = Model(s, 'circles', [r.choice([0, 30, -70]) for _ in 'XYZ'], angles, r.random() < .3)
    model.populate(r.randint(0, 6))
    for face, (axis, far) in r.sample(list(FACES.items()), 3):
        across = [i for i in range(3) if i != axis]
        size = [model.size()[i] for i in across]
        rims = [([model.centre(name)[i] for i in across], model.radius(name))
                for name, form in model.forms.items() if form.face == face]
        centre, radii = choose(s, model, size, rims)
        place = list(centre)
        place.insert(axis, far * model.size()[axis])
        shown = dict.fromkeys(radii, 0)
        for radius, size_of_arc in draw(s, f'{model.block} {face}', place, radii):
            shown[min(radii, key=lambda known: abs(known - radius))] += size_of_arc
        for radius in radii:
            s.compare(f'Circle of radius {text(radius)} about {text(centre)} on {face}', shown[radius],
                      length_on_face(radius, centre, size, rims), tolerance=1e-4)
