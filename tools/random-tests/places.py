"""Where bores and bosses stand by their X and Y, and by dimensions from edges: after changes of sizes, undo and redo,
when the part is opened again, and from an assembly."""
from support.model import *


def check(s, model, when):
    def compare(listed, row, place):
        found = listed[row][2] if row in listed else None
        s.compare(f'{row} {when}', found, model.frame.place(place), tolerance=1e-4)
    for name, form in model.forms.items():
        listed, centre, wall = rows(s, name), model.centre(name), f'{name} {form.wall}'
        compare(listed, next((row for row in listed if row.endswith(' / ' + wall)), f'Rim of {wall}'), centre)
        compare(listed, f'{name} side / top' if form.kind == 'Boss' else f'{name} bottom / wall',
                plus(centre, form.normal, form.sign * model.values[form.height]))
    if model.tower:
        (*_, name), edges = model.tower
        listed = rows(s, name)
        for row, place in edges().items(): compare(listed, row, place)


def into_assembly(s, model):
    """From here on the part is changed from an assembly, where it stands turned."""
    s('unpick', 'menu Save')
    s.new('assembly', model.u < 1)
    frame = orient(s, [s.random.choice([0, 3, -8]) for _ in 'XYZ'], [s.random.choice([0, 90, 30, -50]) for _ in 'XYZ'])
    s('menu Add Component', 'set Part name places', 'press OK', 'unpick', 'pick PLACES', 'menu Work Part', 'unpick')
    model.frame = Frame(frame.place(model.frame.origin), [frame.direction(a) for a in model.frame.axes])


def session(s):
    r = s.random
    is_turned = r.random() < .7
    angles = [r.choice([0, 90, 180, 30, -40]) if is_turned else 0 for _ in 'XYZ']
    model = Model(s, 'places', [r.choice([0, 30, -70]) for _ in 'XYZ'], angles, r.random() < .3)
    model.populate(r.randint(4, 8))
    model.tower = None if is_turned else tower(s, model)
    check(s, model, 'as made')
    for name in r.sample(list(model.forms), 3): model.dimension(name)
    check(s, model, 'with dimensions')
    in_assembly = r.random() < .3
    if in_assembly:
        into_assembly(s, model)
        check(s, model, 'in an assembly')
    owners = model.owners()
    for _ in range(10):
        before = dict(model.values)
        changed = model.change()
        when = f'after {changed} = {text(model.values[changed])}'
        if not edit(s, owners[changed], {changed: model.values[changed]}): return s.differs(f'Refused {when}')
        check(s, model, when)
        if r.random() < .2:
            after, model.values = model.values, before
            s('undo')
            check(s, model, when + ', undone')
            model.values = after
            s('redo')
            check(s, model, when + ', done again')
        if r.random() < .2 and not in_assembly:
            s.reopen()
            check(s, model, when + ', opened again')
        if s.found: return
