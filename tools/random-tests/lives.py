"""The long life of a model: much is attached to it, then it is changed at random, and has to come back.

- back: a life that ends where it began, with all as it was
- way: one that ends with other sizes, and a model that gets them at once: both are the same
- undo: one whose every step is taken back, and done again"""
import re

from support.checks import close_dialogs, difference, listing, redo_all, undo_all
from support.session import cause, play, shorten

# A line is a command: console lines, and at its end "press OK". All models begin with the sample bracket.
PART = '''
menu Datum Plane; pick Extrude(3) side 2; set Distance 5
menu Sketch; pick Datum Plane(9); set Width 6; set Depth 4
pick Sketch(10); menu Position Sketch; press Angular; pick Extrude(3) side 2 / top; pick Sketch(10) side 1;\
 set Formula 20; press OK
menu Extrude; pick Sketch(10); set Height 3
menu Boss; pick Extrude(3) side 1 at 30,0,6; set Diameter 4; press OK; press Perpendicular;\
 pick Extrude(3) side 1 / top; set Formula 6; press OK; press Perpendicular;\
 pick Extrude(3) side 1 / Edge Blend(6) (Extrude(3) side 1 / side 4); set Formula 24
menu Boss; pick Extrude(3) top at 40,33,12; set Diameter 5; press OK; press Perpendicular;\
 pick Extrude(3) side 3 / top; set Formula 7; press OK; press Perpendicular; pick Extrude(3) side 4 / top;\
 set Formula 40
menu Hole; pick Boss(13) top; set Method Arc/Ellipse/Sphere Center; pick Boss(13) side / top; set Diameter 2;\
 set Limit Through Body
menu Hole; pick Extrude(3) bottom at 36,8,0; set Method Inferred Point; set Diameter 3; set Limit Depth; set Depth 4
menu Groove; pick Boss(13) side; set Width 1; set Depth 0.5; press OK; pick Boss(13) side / top;\
 pick Boss(13) side / Groove(16) top; set Formula 1
pick Extrude(3) top; menu Edit Object Color; set Color red
pick Extrude(3) side 1; menu Edit Object Color; set Color green
pick Extrude(3) side 2; menu Edit Object Color; set Color blue
pick Hole(5) wall; menu Edit Object Color; set Color yellow
pick Boss(12) side; menu Edit Object Color; set Color cyan
pick Extrude(3) top / Hole(5) wall; menu Edit Object Color; set Color magenta
menu Measure Distance; set Type Minimum; pick Hole(4) wall; pick Hole(5) wall; set Associative on; set Annotation Label
menu Measure Distance; set Type Radius; pick Edge Blend(6) (Extrude(3) side 1 / side 4); set Associative on;\
 set Annotation Label
menu Measure Distance; set Type Length; pick Extrude(3) side 3 / top; set Associative on; set Annotation None
menu Measure Angle; pick Extrude(3) side 2; pick Extrude(3) top; set Associative on
menu Measure Face; pick Extrude(3) top; set Associative on
menu Measure Body; pick Extrude(3) body; set Associative on
menu Point; set Type Point on Face; pick Extrude(3) top; set U Parameter 0.25; set V Parameter 0.5
menu Point; set Type Point on Curve/Edge; pick Extrude(3) side 1 / top; set Location Arc Length; set Curve Length 17
menu Point; set Type Arc/Ellipse/Sphere Center; pick Extrude(3) top / Hole(5) wall
menu Point; set Type Intersection Point; pick Extrude(3) side 1 / top; pick Extrude(3) side 2 / top
menu Point; set Type End Point; pick Extrude(3) side 3 / top at 10,40,12
menu Point; set Type Quadrant Point; pick Boss(12) side / top
menu Vector; set Type Face/Plane Normal; pick Extrude(3) side 2 at 80,15,3
menu Vector; set Type On Curve Vector; pick Extrude(3) side 1 / top at 20,0,12
menu Coordinate System; set Type Origin, X-point, Y-point; set Point Method Arc/Ellipse/Sphere Center;\
 pick Extrude(3) top / Hole(5) wall; pick Boss(13) side / top; pick Extrude(3) side 1 / Boss(12) side
menu Datum Axis; pick Extrude(3) side 2 / top
'''
SIMPLIFIED = '''
menu Simplify Body; pick Extrude(3) top; set Automatic Hole Removal on; set Hole Dia Less Than 6; press OK;\
 press Apply; press Cancel
'''
LINKS = '''
pick BRACKET: Extrude(3) top; pick BRACKET: Hole(4) wall; pick BRACKET: Sketch(2) side 1;\
 pick BRACKET: Datum Axis(7) axis; menu Interpart Copy; press OK; pick SHAPES
pick BRACKET: Extrude(3) body; menu Interpart Copy; press OK; pick SHAPES
menu Measure Distance; set Type Minimum; pick BRACKET: Hole(4) wall; pick SHAPES: Cylinder(1) body; set Associative on
menu Measure Distance; pick BRACKET: Hole(5) wall; pick BRACKET 2: Hole(4) wall; set Associative on
menu Work Part; pick SHAPES
menu Interpart Expressions; set Expressions hole_diameter=8
menu Displayed Part; set Part name shapes
pick Linked Body(13) face 9; menu Edit Object Color; set Color red
pick Linked Body(13) face 6; menu Edit Object Color; set Color green
menu Hole; pick Linked Body(13) face 6 at 20,140,12; set Diameter 4; set Limit Through Body
menu Measure Distance; set Type Minimum; pick Linked Body(13) face 7; pick Linked Body(13) face 9; set Associative on
menu Point; set Type Arc/Ellipse/Sphere Center; pick Linked Body(13) face 6 / face 7
menu Vector; set Type Face/Plane Normal; pick Linked Face(10) face 1
menu Displayed Part; set Part name bracket
'''
PIECES = '''
menu Hole; pick Extrude(3) side 1 at 60,0,10; set Diameter 2; set Limit Through Body
menu Boss; pick Extrude(3) top at 40,6,12; set Diameter 8; set Height 30
menu Groove; pick Boss(10) side; set Width 4; set Depth 1
menu Groove; pick Boss(10) side at Extrude(3) top; set Width 2; set Depth 0.5
menu Measure Face; pick Hole(9) wall at Extrude(3) side 1; set Associative on
menu Measure Face; pick Hole(9) wall at Extrude(3) side 3; set Associative on
menu Measure Face; pick Boss(10) side at top; set Associative on
menu Measure Face; pick Boss(10) side at Extrude(3) top; set Associative on
pick Hole(9) wall at Extrude(3) side 1; menu Edit Object Color; set Color green
pick Boss(10) side at top; menu Edit Object Color; set Color red
'''
MODELS = {'part': PART, 'simplified': PART + SIMPLIFIED, 'assembly': LINKS + PART, 'pieces': PIECES}


def command(s, line, answer='Accept Remaining'):
    """Plays a command, and answers what it asks: each update that fails with the same button."""
    told = s(*line.split('; '))
    while line == 'undo' and 'Undone' in told and ('Open' in told or not listing(s.program).startswith('bracket')):
        told = s('undo')  # opening again was several steps
    close_dialogs(s.program, (answer, 'OK', 'Yes', 'Undo', 'Cancel'))
    return told


def build(s, model, setup):
    """Attaches all to the sample bracket, which is shown in the end."""
    if model == 'assembly': s('menu Sample Assembly')
    for line in setup:
        command(s, line + '; press OK')
        if line.startswith('pick'): s('unpick')
    s('menu Expression Navigator')


# ---- What is compared ----
def describe(s, part='bracket'):
    """All that the part lists, and what the program tells of each object, face and edge."""
    ask, found = s.program.ask, []
    listed = re.findall('^  (.*)', listing(s.program), re.M)
    for row in [row for row in listed if re.match(r'[^=]*\(\d+\)', row)]:
        listed += re.findall(r'^  (.*?)(?: \*)?$', ask('objects ' + re.sub('  .*', '', row)), re.M)
    for row in dict.fromkeys(listed):
        found.append(row)
        name = re.sub(r'  \(.*', '', row)
        if ' = ' in row or 'Picked' not in ask('pick ' + name): continue
        told = ask('menu Object Information').split('Object Dependency')[0].partition('\n')[2]
        ask('unpick')
        if re.search('^  Type +(Face|Edge|Body)', told, re.M): told = ''.join(re.findall('Color.*', told))
        found.append(f'about {name}: ' + re.sub(r'\s+', ' ', told))
    return '\n'.join(sorted({f'{part}: {plain(line)}' for line in found}))


def plain(line):
    """Without what may change: numbers given anew when a part is opened, last digits, and the place named for a flat
    face, which on a ring is any."""
    line = re.sub(r'\b(Point|Vector|Axis|Coordinate System|Plane) \d+', r'\1 #', line)
    line = re.sub(r'\d+\.\d{6,}', lambda digits: f'{float(digits[0]):.6g}', line)
    return re.sub(r'(plane, area [\d.]+), at [^)]*', r'\1', line)


def describe_all(s, model):
    """The parts of the assembly; the bracket is shown in the end."""
    if model != 'assembly': return describe(s)
    described = []
    for part in ('stand', 'shapes', 'bracket'):
        for line in ('menu Displayed Part', f'set Part name {part}', 'press OK'): s.program.ask(line)
        described.append(describe(s, part))
    return '\n'.join(described)


def lost_colours(first, now):
    """The pieces of a divided face that don't have its colour."""
    colours = dict(re.findall(r'about (.*): Color (.*)', first))
    divided = re.findall(r'about (.*?) at .*: Color (.*)', now)
    return '; '.join(f'{face} is {colour}' for face, colour in divided if colours.get(face, colour) != colour)


# ---- Sizes ----
def sizes(s):
    """The formulas that can be changed; those of measures are locked."""
    locked = re.findall(r'\[lock\] (\S+)', s.program.ask('show'))
    formulas = re.findall(r'^  (\S+) = (.*?)  \(', listing(s.program), re.M)
    return {name: formula for name, formula in formulas if name not in locked}


def random_size(s):
    name = s.random.choice(list(sizes(s)) or ['width'])
    value = re.search(rf'^  {name} = .*?  \((-?[\d.]+)', listing(s.program), re.M)
    return name, f'{float(value[1] if value else 0) * s.random.choice([0, .25, .5, .8, 1.25, 2, 4]):.6g}'


def reach(s, wanted):
    """Ends a delayed update, brings back what is suppressed, and gives the sizes these formulas."""
    for _ in range(8):
        if 'out of date' in listing(s.program) and 'Changed values wait' in command(s, 'menu Delay Model Update'):
            command(s, 'menu Delay Model Update')
        is_suppressed = '(suppressed)' in listing(s.program)
        offered = is_suppressed and re.search(r'^  List: (.*)', s('menu Unsuppress Features'), re.M)
        if offered: command(s, f'set List {" and ".join(offered[1].split(" | "))}; press OK')
        now = sizes(s)
        wrong = [name for name in wanted if now.get(name) != wanted[name]]
        for name in wrong: command(s, f'rename {name} in Formula to {wanted[name]}')
        if not offered and not wrong: break


# ---- A life ----
def random_step(s, kind):
    """Commands, and the button for updates that fail."""
    r, listed = s.random, listing(s.program)
    features = re.findall(r'^  ([A-Z].*\((?!1\)|2\)|3\))\d+\))', listed, re.M) or ['Hole(4)']  # not the plate itself
    gone = re.findall(r'^  (.*?)  \(.*suppressed', listed, re.M)
    def change(): return 'rename {} in Formula to {}'.format(*random_size(s))
    ways = {'size': 9, 'suppress': 2, 'bring back': 1 if gone else 0, 'delete': 1}
    if kind != 'undo': ways.update({'undo': 1, 'open': 1, 'delay': 1})
    what = r.choices(list(ways), ways.values())[0]
    if what == 'size': lines = [change()]
    if what == 'suppress': lines = [f'menu Suppress Features; set List {r.choice(features)}; press OK']
    if what == 'bring back': lines = [f'menu Unsuppress Features; set List {r.choice(gone)}; press OK']
    if what == 'delete': lines = ['delete ' + r.choice(features), *['undo'] * (kind != 'undo')]
    if what == 'undo': lines = [change(), 'undo']
    if what == 'open': lines = ['reopen']
    if what == 'delay': lines = ['menu Delay Model Update', change(), change(), 'menu Delay Model Update']
    return lines, r.choice(['Undo', 'Undo', 'Suppress', 'Accept', 'Suppress Remaining', 'Accept Remaining'])


def reopen(s, model):
    top = 'stand' if model == 'assembly' else 'bracket'
    show = 'menu Displayed Part; set Part name {}; press OK'
    if top != 'bracket': command(s, show.format(top))
    command(s, f'menu Save All; menu Close; menu Open; set File Name {top}; press OK')
    if top != 'bracket': command(s, show.format('bracket'))


def play_step(s, model, lines, answer):
    before = listing(s.program)
    for line in lines:
        if line == 'undo' and listing(s.program) == before: continue  # nothing came of the change before it
        if line == 'reopen': reopen(s, model)
        else: command(s, line, answer)


def live(s, kind, model, setup, steps=None, wanted=None):
    """Without steps, it plays random ones."""
    build(s, model, setup)
    first, start = describe_all(s, model), sizes(s)
    if wanted is None: wanted = dict(random_size(s) for _ in range(4)) if kind == 'way' else {}
    played, states = [], [describe(s)]
    s.life = kind, model, setup, played, wanted
    for i in range(15 if steps is None else len(steps)):
        played.append(random_step(s, kind) if steps is None else steps[i])
        play_step(s, model, *played[-1])
        if kind != 'undo': continue
        states.append(describe(s))
        s.check('Colours', lost_colours(first, states[-1]))
    if kind == 'undo': return undo_and_redo(s, states)
    reach(s, {**start, **wanted})
    last = describe_all(s, model)
    if kind == 'way': first = take_straight_way(s, model, setup) or last
    s.check(kind, difference(first, last))


def undo_and_redo(s, states):
    def look(_): return describe(s)
    states = [state for state, before in zip(states, [None, *states]) if state != before]
    undone = undo_all(s.program, look, len(states) - 1)
    for (name, after), wanted in zip(undone, reversed(states)):
        if not s.check(f'Undone to {name}', difference(wanted, after)): return
    if s.check('Undone', difference(states[0], look(s.program))): s.check('Redo', redo_all(s.program, undone, look))


def take_straight_way(s, model, setup):
    """What a model is like that gets these sizes at once; None where they don't fit."""
    def session(other):
        build(other, model, setup)
        reach(other, sizes(s))
        other.described = describe_all(other, model)
    other = play(s.seed, session)
    s.lines += ['# The straight way, in another session:', *other.lines]
    return None if re.search(r'out of date\)|\((suppressed|failed)\)', other.described) else other.described


def session(s):
    model = s.random.choice(list(MODELS))
    live(s, s.random.choice(['back', 'way', 'undo']), model, MODELS[model].strip().split('\n'))


def shorter(s):
    """The same difference in a shorter life."""
    kind, model, setup, steps, sizes = s.life
    wanted = cause(s.found[0])
    def again(*life): return play(s.seed, lambda other: live(other, kind, model, *life))
    def differs(*life): return wanted in map(cause, again(*life).found)
    steps = shorten(steps, lambda less: differs(setup, less, sizes))
    sizes = dict(shorten(list(sizes.items()), lambda less: differs(setup, steps, dict(less))))
    setup = shorten(setup, lambda less: differs(less, steps, sizes))
    return again(setup, steps, sizes)
