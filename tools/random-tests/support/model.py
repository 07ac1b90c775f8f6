"""What the console tells of a part, and a model of which it is known where everything stands."""
import re

from support.session import Refused
from support.space import *


# ---- What the console tells ----
def parameters(s, name):
    """The names of a feature's expressions, in the order of Edit Parameters; its text is kept in s.told."""
    s.told = s('unpick', f'pick {name}', 'menu Edit Parameters')
    s('press Cancel', 'unpick')
    return re.findall(r'^  (\w+): .* \[\w+\]', s.told, re.M)


def values(s):
    """All expressions of the work part."""
    return {name: numbers(formula if re.fullmatch(NUMBER, formula) else value)[0]
            for name, formula, value in re.findall(r'^  (\w+) = (.*)  \((.*)\)$', s('objects'), re.M) if numbers(value)}


def rows(s, name, scale=1):
    """Faces, edges and bodies of a feature, by name: kind, size and place. A scale of 25.4 turns inches into mm. Flat
    faces and free curves are without a place, since what is told of them is any place there."""
    found = {}
    for row, about in re.findall(r'^  (.+?)  \((.*)\)$', s(f'objects {name}'), re.M):
        size = re.search(rf'(area|volume|length|radius) ({NUMBER})', about)
        place = None if about.startswith(('plane', 'curve')) else re.search(rf'\bat ({PLACE})', about)
        found[row] = (about.split(',')[0],
                      float(size[2]) * scale ** {'area': 2, 'volume': 3}.get(size[1], 1) if size else 0.,
                      times(scale, numbers(place[1])) if place else None)
    return found


# ---- What is done in many tests ----
def orient(s, offset=(0, 0, 0), angles=(0, 0, 0)):
    """Moves the WCS, and answers where it is then."""
    s('menu Orient WCS', 'set Type Offset CSYS', 'set From Absolute',
      *[f'set {axis} Offset {text(v)}' for axis, v in zip('XYZ', offset)],
      *[f'set Angle {axis} {text(v)}' for axis, v in zip('XYZ', angles)], 'press OK')
    return Frame(offset).turned(angles)


def wizard(s, kind, **sizes):
    """A block, cylinder or sphere at the WCS; answers its name and those of its expressions."""
    name = s.make('menu Solid Wizard', f'set Kind {kind}', 'press Next',
                  *[f'set {size} {text(v)}' for size, v in sizes.items()], 'press Next', 'press Finish')
    return name, parameters(s, name)


def edit(s, name, changes):
    """Gives a feature's expressions other values; False if that can't be and was taken back."""
    answer = s('unpick', f'pick {name}', 'menu Edit Parameters', *[f'set {n} {text(v)}' for n, v in changes.items()],
               'press OK')
    failed = '== Edit During Update ==' in answer
    if failed: s('press Undo', 'press OK', 'press Cancel')  # OK to what it says about it
    s('unpick')
    return not failed


# ---- The model ----
FACES = {'bottom': (2, 0), 'side 1': (1, 0), 'side 2': (0, 1), 'side 3': (1, 1), 'side 4': (0, 0), 'top': (2, 1)}


class Form:
    """A bore or boss. Its centre is X and Y from a corner of the block, or from the centre of what it stands on."""
    def __init__(self, kind, base, face, normal):
        self.kind, self.base, self.face, self.normal = kind, base, face, normal
        self.sign, self.wall, self.end = (1, 'side', 'top') if kind == 'Boss' else (-1, 'wall', 'bottom')
        self.names = {}     # of its expressions
        self.height = None  # the name of that one; None: a bore goes through
        self.corner = None
        self.x = self.y = None  # directions


class Model:
    """A block with bores and bosses on its faces, and on each other. Lengths are whole sixteenths of an inch, which are
    exact in both units. `values` are the program's expressions; all places here are the block's own."""
    def __init__(self, s, name='model', offset=(0, 0, 0), angles=(0, 0, 0), inches=False):
        self.s, self.u = s, .0625 if inches else 1.5875
        s.new(name, inches)
        self.frame = orient(s, times(self.u, offset), angles)
        r = s.random
        size = times(self.u, [r.randint(60, 90), r.randint(50, 70), r.randint(40, 50)])
        self.block, self.sizes = wizard(s, 'Block', **dict(zip(('width', 'depth', 'height'), size)))
        self.values = dict(zip(self.sizes, size))
        self.forms = {}

    def size(self): return [self.values[n] for n in self.sizes]

    def normal(self, face):
        axis, far = FACES[face]
        return [(1 if far else -1) if i == axis else 0 for i in range(3)]

    def start(self, form):
        """Where X and Y of a form begin."""
        if form.base == self.block: return [c * v for c, v in zip(form.corner, self.size())]
        base = self.forms[form.base]
        return plus(self.centre(form.base), base.normal, base.sign * self.values[base.height])

    def centre(self, name):
        form = self.forms[name]
        return plus(plus(self.start(form), form.x, self.values[form.names['x']]), form.y, self.values[form.names['y']])

    def radius(self, name): return self.values[self.forms[name].names['diameter']] / 2

    def owners(self):
        """Whose each expression is."""
        owners = {n: self.block for n in self.sizes}
        for name, form in self.forms.items(): owners.update((n, name) for n in form.names.values())
        return owners

    def fits(self):
        """Whether all forms stand on their faces, apart from each other."""
        for name, form in self.forms.items():
            centre, radius = self.centre(name), self.radius(name)
            if form.base != self.block:
                if distance(centre, self.start(form)) + radius > self.radius(form.base) - self.u / 4: return False
                continue
            if any(not 9 * self.u < c < v - 9 * self.u for c, v, n in zip(centre, self.size(), form.normal) if not n):
                return False
            if any(distance(centre, self.centre(n)) < radius + self.radius(n) + self.u / 2
                   for n, other in self.forms.items() if n != name and other.face == form.face): return False
        return True

    def change(self):
        """Changes one of the values, so that all still fits; answers its name."""
        r, owners, before = self.s.random, self.owners(), dict(self.values)
        while True:
            name = r.choice(list(owners))
            is_place = name.endswith(('_x', '_y'))
            if name in self.sizes: by = r.randint(-12, 20)
            elif is_place or re.match(r'p\d', name): by = r.randint(-20, 20)
            else: by = r.choice([-1, -.5, .5, 1])
            self.values[name] += by * self.u
            if by and (self.values[name] > 0 or is_place) and self.fits(): return name
            self.values.update(before)

    def free(self, face, radius):
        """A place on a face of the block, away from its edges and other forms, and from bores that come through."""
        r, (axis, far) = self.s.random, FACES[face]
        taken = [(self.centre(n), self.radius(n)) for n, form in self.forms.items()
                 if form.face == face or (form.normal[axis] and not form.height)]
        for centre, _ in taken: centre[axis] = self.size()[axis] * far
        for _ in range(50):
            place = [self.u * r.randint(12, int(v / self.u + .5) - 12) for v in self.size()]
            place[axis] = self.size()[axis] * far
            if all(distance(place, centre) > radius + other + .9 * self.u for centre, other in taken): return place
        return None

    def add(self, kind, base, face, diameter, height=None, place=None):
        """Diameter and height in sixteenths of an inch; without a height, a bore goes through. Without a place, any
        free one is taken. Answers the form's name, or None where there is no free place."""
        s = self.s
        if base == self.block:
            form = Form(kind, base, face, self.normal(face))
            place = place or self.free(face, self.u * diameter / 2)
            if not place: return None
        else:
            form = Form(kind, base, None, self.forms[base].normal)
            place = self.start(form)
        extent = 'Limit Through Body'
        if height: extent = f'{"Height" if kind == "Boss" else "Depth"} {text(self.u * height)}'
        name = s.make(f'menu {kind}', f'pick {base} {face} at {text(self.frame.place(place))}',
                      f'set Diameter {text(self.u * diameter)}', f'set {extent}', 'press OK',
                      *['press OK'] * (kind == 'Boss'))
        form.names = {n.split('_')[-1]: n for n in parameters(s, name)}
        form.height = form.names.get('height' if kind == 'Boss' else 'depth')
        told = re.search(rf'X and Y from .* at ({PLACE}), along (\S+) and (\S+)', s.told)
        if not told: raise Refused(f'{name} has no X and Y: {s.told}')
        if base == self.block:
            form.corner = [round(c / v) for c, v in zip(self.frame.local(numbers(told[1])), self.size())]
        form.x, form.y = self.axis(told[2]), self.axis(told[3])
        self.forms[name] = form
        now = values(s)
        self.values.update((n, now[n]) for n in form.names.values())
        return name

    def dimension(self, name):
        """A dimension from an edge of the block takes the place of X or Y."""
        s, form = self.s, self.forms[name]
        old = s.random.choice([n for n in 'xy' if form.names[n].endswith('_' + n)] or [None])
        if form.base != self.block or not old: return
        axis = [abs(v) for v in getattr(form, old)].index(1)
        side = s.random.choice([f for f, (i, _) in FACES.items() if i == axis])
        edge = ' / '.join(sorted((side, form.face), key=list(FACES).index))
        s('menu Edit Positioning', f'pick {name}')
        if '<Add Dimension>' in s('press OK'): s('press Add Dimension')
        answer = s('press Perpendicular', f'pick {self.block} {edge}')
        if 'Select tool edge' in answer:
            answer = s(f'pick {self.block} {form.face} / {name} {form.wall}', 'press Arc Center')
        told = re.search(rf'Name: (p\d+)\s+Formula .*: ({NUMBER})\s+.*, along (\S+)', answer)
        if not told: raise Refused(f'{name} got no dimension: {answer}')
        s('press OK', 'press OK', 'press OK', 'unpick')
        form.names[old] = told[1]
        form.corner[axis] = FACES[side][1]
        setattr(form, old, self.axis(told[3]))
        self.values[told[1]] = float(told[2])

    def axis(self, words):
        """The axis of the block that a printed direction means."""
        if words[-1] in 'XYZ': printed = [(-1 if words[0] == '-' else 1) * (words[-1] == a) for a in 'XYZ']
        else: printed = numbers(words)
        direction = Frame(axes=self.frame.axes).local(printed)
        if max(map(abs, direction)) < .995: raise Refused(f'X and Y go along {words}, which is no edge of the block')
        return [round(v) for v in direction]

    def populate(self, count, through=False):
        """Forms on random faces, some of which carry another."""
        r = self.s.random
        for _ in range(count):
            kind, face = r.choice(['Hole', 'Boss']), r.choice(list(FACES))
            deep = not (through and kind == 'Hole' and r.random() < .4)
            name = self.add(kind, self.block, face, r.randint(4, 7), r.randint(3, 5) if deep else None)
            if name and deep and r.random() < .4:
                self.add(r.choice(['Hole', 'Boss']), name, self.forms[name].end, 2, 2)


def tower(s, model):
    """A second solid on top of a block that isn't turned; two edges of the block hold its sketch by dimensions. Answers
    its features, and a function for the places of two of its edges."""
    x, y, width, depth, height = [model.u * s.random.randint(8, 20) for _ in range(5)]
    plane = s.make('menu Datum Plane', f'pick {model.block} top', 'set Distance 0', 'press OK')
    sketch = s.make('menu Sketch', f'pick {plane}', f'set Width {text(width)}', f'set Depth {text(depth)}', 'press OK')
    s('menu Position Sketch', f'pick {sketch}', 'press OK')
    away = []
    for side, value, inwards in (('side 4', x, 'X'), ('side 3', y, '-Y')):
        answer = s('press Perpendicular', f'pick {model.block} {side} / top', f'pick {sketch} {side}')
        away.append(value if f', along {inwards}\n' in answer else -value)  # on the side where the sketch stood
        s(f'set Formula {text(value)}', 'press OK')
    s('press OK', 'unpick')
    name = s.make('menu Extrude', f'pick {sketch}', f'set Height {text(height)}', 'press OK')

    def edges():
        _, far, top = model.size()
        return {f'{name} side 3 / side 4': [away[0], far - away[1], top + height / 2],
                f'{name} side 1 / side 2': [away[0] + width, far - away[1] - depth, top + height / 2]}
    return [plane, sketch, name], edges
