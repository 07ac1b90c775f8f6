"""A block whose bores touch its sides and each other, with what STEP and IGES files make of it, written twice; and with
what the same bore and healing do to it there."""
from support.model import *


def bore(r, size, bores):
    """Touches a side or an earlier bore, or neither."""
    axis = r.randrange(3)
    across, other = [i for i in range(3) if i != axis]
    radius, depth = r.randint(2, 10) / 2, r.choice([size[axis], r.randint(2, size[axis])])
    place = [r.randint(1, v - 1) for v in size]
    place[axis] = size[axis]
    before = r.choice(bores or [None])
    kind = r.choice(['low', 'high', 'bore', 'free'])
    if kind == 'low': place[across] = radius
    elif kind == 'high': place[across] = size[across] - radius
    elif kind == 'bore' and before and before[0] != axis:  # beside it, or within the other's breadth
        way = 3 - axis - before[0]
        place[way] = before[1][way] + r.choice([radius + before[2], radius - before[2], before[2] - radius])
    elif kind == 'bore' and before:
        place[across], place[other] = before[1][across] + radius + before[2], before[1][other]
    is_on_floor = any(i != axis and place[i] == size[i] - deep for i, _, _, deep in bores)  # a pick may take that
    if is_on_floor or not all(0 < place[i] < size[i] for i in (across, other)): return bore(r, size, bores)
    bores.append((axis, place, radius, depth))
    return ['menu Hole', f'pick {text(place)}', f'set Diameter {text(2 * radius)}', f'set Depth {text(depth)}',
            'press OK']


def solids(s):
    """The volume of each."""
    features = re.findall(r'^  (\w+\(\d+\))', s('unpick', 'objects'), re.M)
    return [size for name in features for kind, size, _ in rows(s, name).values() if kind == 'solid']


def is_made(s, lines):
    if re.search(r'^Made ', s(*lines), re.M): return True
    s('press OK', 'press Cancel')  # what it says, and the dialog
    return False


def drilled(s, lines):
    """The volume after one more bore, or None where the program says why there can't be one. It is undone."""
    if not is_made(s, lines): return None
    found = sum(solids(s))
    s('undo')
    return found


def is_written(s, file):
    """Whether it could be; else the program says why."""
    if 'would change the geometry' not in s('menu Save As', f'set File Name {file}', 'press OK'): return True
    s('press OK')
    return False


def session(s):
    r = s.random
    s.new('plate')
    size = [r.randint(16, 40), r.randint(10, 30), r.randint(6, 20)]
    wizard(s, 'Block', **dict(zip(('width', 'depth', 'height'), size)))
    bores = []
    for _ in range(r.randint(1, 4)):
        if not is_made(s, bore(r, size, bores)): bores.pop()
    more = bore(r, size, bores)
    wanted = sum(solids(s))
    wanted_more = drilled(s, more)
    for form, ending in (('step', 'stp'), ('iges', 'igs')):
        s('menu Displayed Part', 'set Part name plate', 'press OK')
        for name in (f'{form}_once', f'{form}_twice'):
            file = f'{name}.{ending}'
            if not is_written(s, file): break
            s('menu Open', f'set File Name {file}', 'press OK')
            if not s.compare(f'Volume in {file}', sum(solids(s)), wanted, tolerance=1e-3): return
            found = wanted_more and len(solids(s)) == 1 and drilled(s, more)  # a bore cuts one body
            if found: s.compare(f'Volume in {file}, drilled', found, wanted_more, tolerance=1e-3)
        else:
            s('menu Save', 'menu Heal Geometry', 'press OK', 'press OK')
            s('menu Open', f'set File Name {name}_hg.prt', 'press OK')
            s.compare(f'Volume in {name}_hg.prt, healed', sum(solids(s)), wanted,
                      tolerance=1e-3 * wanted)  # it may collapse a tiny edge
