"""Points on the two edges of a bore that is open to a side stay on theirs, whatever slots divide both."""
from support.model import *


def bore(model, face, place, diameter, depth):
    """Its name, and those of its expressions; nothing else of the model heeds it."""
    name = model.add('Hole', model.block, face, diameter, depth, times(model.u, place))
    return name, model.forms.pop(name).names


def attach(s, model, name, middle):
    """A point on each piece of the edges; answers on which side it is."""
    edge, sides = f'{model.block} side 1 / {name} wall', {}
    for row, (_, _, place) in rows(s, name).items():
        if not row.startswith(edge): continue
        point = s.make('menu Point', 'set Type Point on Curve/Edge', f'pick {row}', 'set Location % Arc Length',
                       f'set Curve Percentage {s.random.choice([10, 50, 80])}', 'press OK')
        sides[point] = 1 if model.frame.local(place)[0] > middle else -1
    return sides


def check(s, model, names, sides, when):
    now, listed = values(s), s('objects')
    x, y, diameter = (now[names[n]] for n in ('x', 'y', 'diameter'))
    if diameter / 2 <= y: return  # it is closed
    for point, side in sides.items():
        if re.search(rf'^  {point}  .*out of date', listed, re.M): continue  # its piece is away
        told = s(f'pick {point}', 'menu Object Information')
        s('unpick')
        place = model.frame.local([float(v) for v in re.findall(rf' [XYZ] = ({NUMBER})', told)[:3]])
        s.compare(f'{point} {when}', place[:2], [x + side * math.sqrt(diameter ** 2 / 4 - y ** 2), 0])


def session(s):
    r = s.random
    model = Model(s, 'twins', angles=[r.choice([0, 90, 30]) for _ in 'XYZ'], inches=r.random() < .3)
    width, _, height = (round(v / model.u) for v in model.size())
    name, names = bore(model, 'top', [r.randint(20, 40), 1, height], r.randint(5, 8), r.choice([None, 20, 35]))
    slots, level = [], r.randint(6, 12)
    for _ in range(r.randint(1, 3)):
        face, x = r.choice([('side 2', width), ('side 4', 0)])
        slots.append(bore(model, face, [x, 1, level], r.choice([3, 3.5]), r.choice([12, 30, width + 4])))
        level += r.choice([2, 8])  # some meet
    sides = attach(s, model, name, values(s)[names['x']])
    for _ in range(14):
        if r.random() < .6: (changed, its), sizes = r.choice(slots), {'diameter': [3, 4, 5], 'depth': [5, 12, 20, 40]}
        else: changed, its, sizes = name, names, {'x': range(12, 49), 'diameter': range(4, 10), 'depth': range(4, 46)}
        role = r.choice([role for role in sizes if role in its])
        value = model.u * r.choice(sizes[role])
        if abs(values(s)[its[role]] - value) < 1e-6 or not edit(s, changed, {its[role]: value}): continue
        when = f'after {its[role]} = {text(value)}'
        check(s, model, names, sides, when)
        if r.random() < .2:
            s('undo')
            check(s, model, names, sides, when + ', undone')
        if r.random() < .2:
            s.reopen()
            check(s, model, names, sides, when + ', opened again')
