"""Distances, angles, volumes, areas and moments of inertia, against formulas; after changes, and opened again, too."""
import itertools
import math
import re

from support.model import *

STEEL = {False: 7.85e-6, True: 7.85e-6 * 25.4 ** 3 / .45359237}   # kg/mm^3, lbm/in^3
NAMES = {'Block': ('width', 'depth', 'height'), 'Cylinder': ('diameter', 'height'), 'Sphere': ('diameter',)}


class Solid:
    """A block, cylinder or sphere."""
    def __init__(self, s, frame):
        self.kind, self.frame = s.random.choice(list(NAMES)), frame
        self.size = [s.random.choice([5, 8, 10, 12, 16, 20, 25, 30]) for _ in NAMES[self.kind]]
        self.name, self.expressions = wizard(s, self.kind, **dict(zip(NAMES[self.kind], self.size)))

    def nearest(self, place):
        """The place in the solid that is nearest to this one."""
        p = self.frame.local(place)
        radius, height = self.size[0] / 2, self.size[-1]
        if self.kind == 'Block': p = [min(max(v, 0), size) for v, size in zip(p, self.size)]
        elif self.kind == 'Sphere': p = times(min(1, radius / (length(p) or 1)), p)
        else: p = [*times(min(1, radius / (math.hypot(*p[:2]) or 1)), p[:2]), min(max(p[2], 0), height)]
        return self.frame.place(p)

    def outermost(self, direction):
        """The place that lies farthest in a direction."""
        d = Frame(axes=self.frame.axes).local(direction)
        if self.kind == 'Block': p = [size if v > 0 else 0 for v, size in zip(d, self.size)]
        elif self.kind == 'Sphere': p = times(self.size[0] / 2, unit(d))
        else: p = [*times(self.size[0] / 2 / (math.hypot(*d[:2]) or 1), d[:2]), self.size[1] if d[2] > 0 else 0]
        return self.frame.place(p)

    def volume(self):
        d, h = self.size[0], self.size[-1]
        if self.kind == 'Block': return math.prod(self.size)
        return math.pi * d * d / 4 * h if self.kind == 'Cylinder' else math.pi * d ** 3 / 6

    def area(self):
        a, b, c = (self.size * 3)[:3]
        if self.kind == 'Block': return 2 * (a * b + a * c + b * c)
        return math.pi * a * (a / 2 + b if self.kind == 'Cylinder' else a)


def least(nearest, other, place):
    """The distance of two convex things, by going to and fro between them."""
    last = math.inf
    for _ in range(100000):
        there = other(place)
        place = nearest(there)
        if last - distance(place, there) < 1e-14: break
        last = distance(place, there)
    return distance(place, there)


def most(outermost, other, flat=lambda d: d):
    """The largest distance of two solids; `flat` takes out of a direction what doesn't count."""
    best = 0
    for start in itertools.product((-1, -.4, .1, .5, 1), repeat=3):  # some lead to a lesser peak
        way, last = flat(start), -1
        for _ in range(2000):
            way = flat(minus(outermost(way), other(times(-1, way))))
            if length(way) <= last + 1e-14: break
            last = length(way)
        best = max(best, length(way))
    return best


def measure(s, menu, *lines):
    """The expressions of a new measure."""
    before = values(s)
    s.make(f'menu Measure {menu}', *lines, 'set Associative on', 'press OK')
    return sorted(set(values(s)) - set(before), key=lambda n: int(n[1:]))


def pairs(s):
    """Two solids apart from each other, a datum axis and a datum plane."""
    r = s.random
    inches = r.random() < .3
    s.new('measures', inches)
    a = Solid(s, orient(s, (0, 0, 0), [r.choice([0, 90, 30, 45]) for _ in 'XYZ']))
    away = [r.choice([-80, 75, 90]), r.choice([0, 7, 60]), r.choice([0, 5, 70])]
    b = Solid(s, orient(s, away, [r.choice([0, 90, 20, 45]) for _ in 'XYZ']))
    frame = orient(s, [r.choice([0, 10]) for _ in 'XYZ'], [r.choice([0, 30, 90]), r.choice([0, 45]), 0])
    z, origin = frame.axes[2], frame.origin
    plane = s.make('menu Datum Plane', 'set Distance 0', 'press OK')
    wanted = []  # expression, what it is, formula

    def above(solid): return dot(minus(solid.outermost(z), origin), z)
    def below(solid): return dot(minus(solid.outermost(times(-1, z)), origin), z)
    def expect(what, names, *formulas): wanted.extend((names[i], what, f) for i, f in enumerate(formulas))

    for kind, formula in (('Minimum', lambda: least(a.nearest, b.nearest, a.frame.origin)),
                          ('Maximum', lambda: most(a.outermost, b.outermost))):
        expect(kind, measure(s, 'Distance', f'set Type {kind}', f'pick {a.name} body', f'pick {b.name} body'), formula)
    for solid in (a, b):
        expect('Area, volume, mass', measure(s, 'Body', f'pick {solid.name} body'), solid.area, solid.volume,
               lambda solid=solid: solid.volume() * STEEL[inches])
        for kind, formula in (('Minimum', lambda solid=solid: max(0, below(solid), -above(solid))),
                              ('Maximum', lambda solid=solid: max(abs(below(solid)), abs(above(solid))))):
            expect(kind + ' to a plane',
                   measure(s, 'Distance', f'set Type {kind}', f'pick {solid.name} body', f'pick {plane}'), formula)
    for kind, formula in (('Projected Minimum', lambda: max(0, below(a) - above(b), below(b) - above(a))),
                          ('Projected Maximum', lambda: max(above(a) - below(b), above(b) - below(a)))):
        expect(kind, measure(s, 'Distance', f'set Type {kind}', f'pick {a.name} body', f'pick {b.name} body',
                             f'pick {plane}'), formula)
    if a.kind != 'Sphere':
        row = 'side' if a.kind == 'Cylinder' else 'side 1 / side 4'
        axis = s.make('menu Datum Axis', f'pick {a.name} {row}', 'press OK')
        along, start = a.frame.axes[2], a.frame.origin
        def flat(d): return minus(d, times(dot(d, along), along))
        expect('Minimum to an axis',
               measure(s, 'Distance', 'set Type Minimum', f'pick {b.name} body', f'pick {axis}'),
               lambda: least(lambda p: plus(start, along, dot(minus(p, start), along)), b.nearest, start))
        expect('Maximum to an axis',
               measure(s, 'Distance', 'set Type Maximum', f'pick {b.name} body', f'pick {axis}'),
               lambda: most(b.outermost, lambda d: start, flat))
        if b.kind != 'Sphere':
            expect('Angle', measure(s, 'Angle', 'set Type Objects', f'pick {a.name} top', f'pick {b.name} top'),
                   lambda: math.degrees(math.acos(max(-1, min(1, dot(along, b.frame.axes[2]))))))

    def check(when):
        now = values(s)
        for name, what, formula in wanted:
            right = formula()
            s.compare(f'{what} ({name}) {when}', now.get(name), right, tolerance=1e-6 * right if right > .01 else 1e-3)
    check('as made')
    for solid in (a, b):
        i = r.randrange(len(solid.size))
        solid.size[i] *= r.choice([.5, .8, .9])
        edit(s, solid.name, {solid.expressions[i]: solid.size[i]})
    check('after changes')
    s.reopen()
    check('opened again')


def inertia(s):
    """A block with bores and bosses that don't meet inside: each adds or takes off its part."""
    r = s.random
    inches = r.random() < .3
    angles = [r.choice([0, 90, 30, -40]) for _ in 'XYZ']
    model = Model(s, 'inertia', [r.choice([0, 30, -70]) for _ in 'XYZ'], angles, inches)
    model.populate(r.randint(2, 6))
    w, d, h = model.size()
    area = 2 * (w * d + w * h + d * h)
    parts = [(w * d * h, [w / 2, d / 2, h / 2], times(w * d * h / 12, [d * d + h * h, w * w + h * h, w * w + d * d]))]
    for name, form in model.forms.items():
        radius, height = model.radius(name), model.values[form.height]
        v = form.sign * math.pi * radius ** 2 * height
        area += 2 * math.pi * radius * height
        parts.append((v, plus(model.centre(name), form.normal, form.sign * height / 2),
                      [v * radius ** 2 / 2 if n else v * (3 * radius ** 2 + height ** 2) / 12 for n in form.normal]))
    volume = sum(v for v, _, _ in parts)
    centre = [sum(v * c[i] for v, c, _ in parts) / volume for i in range(3)]

    def moment(a, b):
        """Of inertia, along two directions of the block."""
        total = 0
        for v, c, own in parts:
            away = minus(c, centre)
            total += v * (dot(away, away) * dot(a, b) - dot(away, a) * dot(away, b))
            total += sum(m * x * y for m, x, y in zip(own, a, b))
        return total * STEEL[inches]
    # Mass properties go by the WCS.
    wcs = orient(s, [r.choice([0, 1, -3]) for _ in 'XYZ'], [r.choice([0, 90, 20]) for _ in 'XYZ'])
    x, y, z = [Frame(axes=model.frame.axes).local(a) for a in wcs.axes]
    at = wcs.local(model.frame.place(centre))
    s('menu Mass Properties', f'pick {model.block} body')
    answer = s('press OK')
    for key, right in {'Area': area, 'Volume': volume, 'Mass': volume * STEEL[inches],
                       'Xcbar': at[0], 'Ycbar': at[1], 'Zcbar': at[2],
                       'Ixx': moment(x, x), 'Iyy': moment(y, y), 'Izz': moment(z, z),
                       'Pyz': -moment(y, z), 'Pxz': -moment(x, z), 'Pxy': -moment(x, y)}.items():
        got = re.search(rf'^\s*{key} +({NUMBER})', answer, re.M)
        s.compare(key, float(got[1]) if got else None, right, tolerance=2e-5 + 1e-6 * abs(right))


def pin(s):
    """A pin that moves about in a wider bore: the gap beside it."""
    r = s.random
    s.new('pin')
    plate, _ = wizard(s, 'Block', width=60, depth=40, height=10)
    bore, radius = r.choice([8, 10, 12]), r.choice([3, 5])
    hole = s.make('menu Hole', f'pick {plate} top at 30,20,10', f'set Diameter {2 * bore}', 'set Limit Through Body',
                  'press OK')
    orient(s, [30, 20, r.choice([0, -3])])
    name, _ = wizard(s, 'Cylinder', diameter=2 * radius, height=15)
    measures = {kind: measure(s, 'Distance', f'set Type {kind}', f'pick {hole} wall', f'pick {name} side')[0]
                for kind in ('Minimum', 'Local Minimum')}
    names = [n for n in parameters(s, hole) if n.endswith(('_x', '_y'))]
    for _ in range(8):
        away = r.uniform(0, bore - radius - .5)
        x, y = times(away, circle(r.choice([0, 90, 180, 270, r.randint(0, 359)])))[:2]
        edit(s, hole, dict(zip(names, (30 + x, 20 + y))))
        now = values(s)
        for kind, expression in measures.items():
            s.compare(f'{kind} where the bore is {text([x, y])} beside the pin', now.get(expression),
                      bore - radius - away, tolerance=1e-6)


def session(s): (inertia, pairs, pairs, pairs, pin)[s.seed % 5](s)
