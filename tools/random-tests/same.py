"""A model that is built elsewhere, turned, or in inches is the same; so it is after changes there and back, undo,
suppressing and opening again, and in copies and exports."""
import random
import re

from support.model import *

METRIC = {'in': 25.4, 'in^2': 25.4 ** 2, 'in^3': 25.4 ** 3, 'lbm': .45359237, 'lbf': 4.4482216152605}


def build(s, name, offset=(0, 0, 0), angles=(0, 0, 0), inches=False):
    """The same steps each time."""
    r = s.random
    r.seed(s.seed)
    model = Model(s, name, offset, angles, inches)
    model.populate(r.randint(3, 7), through=True)
    width, _, height = model.size()
    if r.random() < .4: model.add('Hole', model.block, 'top', 5, 3, [width / 2, 0, height])  # open to a side
    feet = [model.centre(name) for name, form in model.forms.items() if form.kind == 'Boss' and form.face == 'top']
    if feet:  # a groove across one leaves two arcs of its rim
        (x, y, _), *_ = feet
        model.add('Hole', model.block, 'side 1', 3, round(y / model.u) + 6, [x, 0, height])
    model.made = []
    sides = [f'{model.block} {face}' for face in FACES]
    edges = [f'{model.block} {a} / {b}' for a in ('bottom', 'side 1') for b in ('side 2', 'side 4')]
    listed = {row: kind for form in model.forms for row, (kind, *_) in sorted(rows(s, form).items())}
    walls = [row for row, kind in listed.items() if kind.endswith('cylinder')]
    twins = [row for row, kind in listed.items() if row.endswith(' (1)') and kind in ('line', 'arc')]
    for _ in range(12):
        kind = r.choice(['Minimum', 'Maximum', 'Projected Minimum', 'Projected Maximum', 'Diameter', 'Length', 'Angle',
                         'Face', 'Body', 'Axis', 'Plane', 'Point'])
        a, b = r.sample(sides + edges + walls * 2 + twins * 2, 2)
        side, other, edge, wall = r.choice(sides), r.choice(sides), r.choice(edges), r.choice(walls)
        measure = ['menu Measure Distance', f'set Type {kind}']
        if kind in ('Minimum', 'Maximum'): lines = [*measure, f'pick {a}', f'pick {b}']
        elif kind.startswith('Projected'): lines = [*measure, f'pick {a}', f'pick {b}', f'pick {side}']
        elif kind == 'Diameter': lines = [*measure, f'pick {wall}']
        elif kind == 'Length': lines = [*measure, f'pick {edge}']
        elif kind == 'Angle': lines = ['menu Measure Angle', 'set Type Objects', f'pick {side}', f'pick {other}']
        elif kind == 'Face': lines = ['menu Measure Face', f'pick {r.choice(sides + walls)}']
        elif kind == 'Body': lines = ['menu Measure Body', f'pick {model.block} body']
        elif kind == 'Axis': lines = ['menu Datum Axis', f'pick {r.choice(edges + walls)}']
        elif kind == 'Plane':
            lines = ['menu Datum Plane', f'pick {side}', f'set Distance {text(model.u * r.randint(0, 9))}']
        else:
            form = wall[:wall.index(')') + 1]
            rims = [row for row, (kind, *_) in sorted(rows(s, form).items()) if kind in ('circle', 'arc')]
            lines = ['menu Point', 'set Type Arc/Ellipse/Sphere Center', f'pick {r.choice(rims)}']
        if 'Measure' in lines[0]: lines.append('set Associative on')
        if len(set(lines)) == len(lines): model.made.append(s.make(*lines, 'press OK'))
    return model


def state(s, model):
    """All that is listed, in mm and in the block's own coordinates."""
    scale, found = 25.4 if model.u < 1 else 1, {}
    frame = Frame(times(scale, model.frame.origin), model.frame.axes)
    for i, name in enumerate([model.block, *model.forms, *model.made]):
        for row, (kind, size, place) in rows(s, name, scale).items():
            row = f'Point made in step {i}' if kind == 'point' else row
            found[f'{row} ({kind})'] = [size, *(frame.local(place) if place else [])]
    for name, formula, value, unit in re.findall(rf'^  (p\d+) = (.*)  \(({NUMBER}) ?(.*)\)$', s('objects'), re.M):
        found[name] = [float(formula if re.fullmatch(NUMBER, formula) else value) * METRIC.get(unit, 1)]
    return found


def is_same(s, wanted, got, when, inches=False):
    for name in sorted({*wanted, *got}):
        a, b = wanted.get(name), got.get(name)
        if a and b: s.compare(f'{name} {when}', b, a, tolerance=(1e-2 if inches else 2e-4) + 1e-6 * abs(a[0]))
        else: s.differs(f'{name} {when}: only {"before" if a else "then"}')
    return not s.found


def session(s):
    model = build(s, 'first')
    first = state(s, model)
    r = random.Random(s.seed)
    offset = [r.choice([0, 50, -160]) for _ in 'XYZ']
    square, slanting = [[r.choice(angles) for _ in 'XYZ'] for angles in ([0, 90, 180, 270], [0, 30, 17.3, -71, 128])]
    for name, angles, inches in (('square', square, False), ('slanting', slanting, False), ('inches', (0, 0, 0), True)):
        if not is_same(s, first, state(s, build(s, name, offset, angles, inches)), f'in {name}.prt', inches): return
    s('menu Displayed Part', 'set Part name first', 'press OK', 'unpick')
    s.part = 'first'
    model.made += tower(s, model)[0]
    first = state(s, model)
    owners = model.owners()
    for _ in range(5):
        done = []
        for name in r.sample(list(owners), r.randint(1, 3)):
            value = model.values[name] * r.choice([.8, .9, 1.1, 1.25]) or 3
            if edit(s, owners[name], {name: value}): done.append(name)
        is_undone = r.random() < .3
        for name in r.sample(done, len(done)):
            if is_undone: s('undo')
            else: edit(s, owners[name], {name: model.values[name]})
        if not is_same(s, first, state(s, model), f'after {" and ".join(done)} there and back'): return
    name = r.choice(list(model.forms))
    s(f'pick {name}', 'menu Suppress Features', 'press OK', 'unpick', 'undo')
    if not is_same(s, first, state(s, model), f'after {name} was suppressed, and that undone'): return
    s.reopen()
    if not is_same(s, first, state(s, model), 'opened again'): return
    copy(s, model)


# ---- Copies and exports ----
def ask_layer(s, body):
    told = s('unpick', f'pick {body}', 'menu Object Information')
    s('unpick')
    return float(re.search(r'^  Layer +(\d+)$', told, re.M)[1])


def add_up(s, names):
    """The volume of a solid, and the area of all its faces of a kind."""
    sums = {'solid': 0, 'plane': 0, 'cylinder': 0}
    for kind, size, _ in [row for name in names for row in rows(s, name).values()]:
        if kind in sums: sums[kind] += size
    return list(sums.values())


def copy(s, model):
    """With its layer and all that stands on it, whichever way it goes."""
    body, features, layer = f'{model.block} body', [model.block, *model.forms], s.random.randint(2, 200)
    model.made = []
    s(f'pick {body}', 'menu Move to Layer', f'set Destination Layer or Category {layer}', 'press OK', 'unpick')
    own = {name: found for name, found in state(s, model).items() if not re.match(r'p\d', name)}
    s(f'pick {model.block}')
    left = re.search(r"^(.+) didn't come along\.$", s('menu Copy'), re.M)
    left = set(re.findall(r'\w+\(\d+\)', left[1])) & {*model.forms} if left else ()
    s.compare('Number of features that are left behind', len(left), min(12, len(model.forms)))
    s('unpick')
    for name, picked in (('copy', features), ('body', [body])):
        s(*[f'pick {one}' for one in picked], 'menu Copy', 'unpick')
        s.new(name)
        s('menu Paste', 'unpick')
        if not is_same(s, own, state(s, model), f'in {name}.prt, by the clipboard'): return
        s('menu Displayed Part', 'set Part name first', 'press OK')
    s(f'pick {s.random.choice([body, model.block])}', 'menu Export Part', 'set File Name sent', 'press OK', 'unpick')
    s('menu Open', 'set File Name sent.prt', 'press OK')
    if not is_same(s, own, state(s, model), 'in sent.prt, exported'): return
    s.compare('Layer in sent.prt', ask_layer(s, body), layer)
    sums = add_up(s, features)
    s('menu Save As', 'set File Name sent.stp', 'press OK', 'menu Open', 'set File Name sent.stp', 'press OK')
    s.compare('Volume and areas in sent.stp', add_up(s, ['Body(1)']), sums, tolerance=1e-3 + 1e-6 * sums[0])
