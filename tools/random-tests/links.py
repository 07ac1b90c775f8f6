"""What is linked between two parts, in an assembly that turns both, is where its source is; after changes, too."""
from support.model import *


def show(s, part): s('menu Displayed Part', f'set Part name {part}', 'press OK', 'unpick')


def add_open_bore(plate):
    """A bore that is open to a side, so it stands on no face as the others do."""
    width, _, height = plate.size()
    name = plate.add('Hole', plate.block, 'top', 5, 3, [width / 2, 0, height])
    plate.open.append(name)
    del plate.forms[name]
    return name


def change(s, plate, way):
    """Another size of the plate or one of its forms, given in the plate alone or from the assembly, or another bore."""
    r = s.random
    show(s, 'plate' if way == 'alone' else 'assembly')
    if way != 'alone': s('pick PLATE', 'menu Work Part', 'unpick')
    if way == 'alone' and r.random() < .2 and (name := plate.add('Hole', plate.block, r.choice(list(FACES)), 3, 3)):
        return f'after {name} was added'
    if way == 'alone' and r.random() < .1: return f'after {add_open_bore(plate)} was added, which is open to a side'
    name = plate.change()
    value = text(plate.values[name])
    answer = s('menu Edit Expression', f'set Expressions {name}', 'press OK', f'set {name} {value}', 'press OK')
    if 'Closed' not in answer: raise Refused(f'{name} = {value}: {answer}')
    return f'after {name} = {value}, given {way}'


def check(s, plate, links, scales, move, when):
    """Each piece of a link has a piece of its source in the same place."""
    show(s, 'plate')
    source = {}
    for name in (plate.block, *plate.forms, *plate.open): source.update(rows(s, name, scales[0]))
    show(s, 'jig')
    for name, link in links.items():
        if name not in source: continue  # divided, or gone
        pieces = rows(s, link, scales[1])
        is_body, is_edge = name.endswith(' body'), ' / ' in name
        if is_body: wanted = source
        elif is_edge: wanted = {name: source[name]}
        else: wanted = {n: v for n, v in source.items() if n == name or ' / ' in n}
        if is_body or is_edge:
            s.compare(f'Number of pieces of {link} ({name}) {when}',
                      sum(kind not in ('solid', 'sheet') for kind, _, _ in pieces.values()),
                      sum(kind != 'solid' for kind, _, _ in wanted.values()))
        for piece, (kind, size, place) in pieces.items():
            if kind == 'sheet': continue
            like = [[v, *(move(p) if p else [])] for k, v, p in wanted.values() if k == kind]
            got = [size, *(place or [])]
            nearest = min(like, key=lambda w: distance(w, got), default=[0] * len(got))
            # Inches are printed more roughly.
            tolerance = 8e-3 + 2e-6 * size if max(scales) > 1 else 2e-4 + 1e-6 * size
            s.compare(f'{piece} ({name}) {when}', got, nearest, tolerance=tolerance)


def session(s):
    r = s.random
    inches = [r.random() < .3 for _ in ('plate', 'jig', 'assembly')]
    plate = Model(s, 'plate', inches=inches[0])
    plate.populate(r.randint(3, 7))
    plate.open = []
    listed = [row for name in (plate.block, *plate.forms) for row in rows(s, name)]
    edges = [row for row in listed if ' / ' in row]
    faces = [row for row in listed if ' / ' not in row and not row.endswith(' body')]
    s.new('jig', inches[1])
    s.new('assembly', inches[2])
    scales = [25.4 if i else 1 for i in inches]
    frames = []
    for part in ('plate', 'jig'):
        frame = orient(s, [r.choice([0, 2, -5]) for _ in 'XYZ'], [r.choice([0, 90, 180, 30, -71]) for _ in 'XYZ'])
        frames.append(Frame(times(scales[2], frame.origin), frame.axes))
        s('menu Add Component', f'set Part name {part}', 'press OK', 'unpick')
    def move(place): return frames[1].local(frames[0].place(place))
    links = {}
    for name in [f'{plate.block} body', *r.sample(faces, 4), *r.sample(edges, 4)]:
        link = s.make('pick PLATE', 'menu Interpart Copy', f'set Filter {"Edge" if " / " in name else "Any"}',
                      'set At Timestamp off', f'pick PLATE: {name}', 'press OK', 'pick JIG', 'press OK')
        links[name] = link.replace(' in jig', '')
    check(s, plate, links, scales, move, 'as made')
    for _ in range(6):
        when = change(s, plate, r.choice(['alone', 'from the assembly']))
        check(s, plate, links, scales, move, when)
        if r.random() < .3:
            show(s, 'assembly')
            s('menu Save All', 'menu Close', 'menu Open', 'set File Name assembly.prt', 'press OK')
            check(s, plate, links, scales, move, when + ', opened again')
        if s.found: return
