"""Volume, area and centre of a block with bores and bosses that run into each other, against the same solid made by the
kernel alone, and against its volume by sampling."""
import functools
import os
import pathlib
import re
import subprocess

from support.model import *
from support.session import FOLDER

LIBRARIES = 'TKPrim TKBO TKTopAlgo TKBRep TKMath TKernel TKG3d TKGeomBase'.split()


@functools.cache
def kernel():
    """solids.cpp, running."""
    program = f'{FOLDER}/solids-{os.getpid()}'
    subprocess.run(['g++', '-std=c++20', '-O2', '-isystem/usr/include/opencascade', '-o', program,
                    pathlib.Path(__file__).with_suffix('.cpp'), *['-l' + name for name in LIBRARIES]], check=True)
    process = subprocess.Popen([program], stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True, bufsize=1)
    os.remove(program)
    return process


def made_of(model):
    """The lines that solids.cpp takes."""
    def spaced(place): return text(place).replace(',', ' ')
    lines = ['add box 0 0 0 ' + spaced(model.size())]
    for name, form in model.forms.items():
        height = form.sign * sum(form.normal) * (model.values[form.height] if form.height else 900)
        lines.append(f'{"add" if form.kind == "Boss" else "cut"} cylinder {spaced(model.centre(name))} '
                     f'{[abs(n) for n in form.normal].index(1)} {text(model.radius(name))} {text(height)}')
    return lines


def check(s, model, when):
    answer = s('menu Measure Body', f'pick {model.block} body')
    s('press Cancel', 'unpick')
    got = re.search(rf'Volume=({NUMBER}) .*Surface Area=({NUMBER}) [\s\S]*?Centroid=\(({PLACE})\)', answer)
    if not got: return s.differs(f'No volume {when}: {answer}')
    kernel().stdin.write('\n'.join([*made_of(model), 'end\n']))
    volume, area, *centre, sampled = map(float, kernel().stdout.readline().split())
    # Where the kernel fails for itself, sampling has the last word.
    if abs(volume - sampled) > 5e-4 * sampled:
        s.compare(f'Volume {when}, by sampling', float(got[1]), sampled, tolerance=5e-4 * sampled)
    elif s.compare(f'Volume {when}', float(got[1]), volume, tolerance=4e-6 * volume + .03):
        s.compare(f'Area {when}', float(got[2]), area, tolerance=2e-5 * area + .03)
        s.compare(f'Centre {when}', numbers(got[3]), model.frame.place(centre), tolerance=3e-3)
    if s.found: s.lines += ['# ' + line for line in made_of(model)]


def session(s):
    r = s.random
    angles = [r.choice([0, 90, 180, 30, -40]) for _ in 'XYZ']
    model = Model(s, 'solids', [r.choice([0, 30, -70]) for _ in 'XYZ'], angles)
    model.populate(r.randint(3, 8), through=True)
    check(s, model, 'as made')
    owners = model.owners()
    for _ in range(15):
        name = r.choice(list(owners))
        is_place = name.endswith(('_x', '_y'))
        value = model.values[name] + model.u * (r.randint(-20, 20) if is_place else r.randint(-2, 12))
        if value == model.values[name] or value <= 0 and not is_place: continue
        if not edit(s, owners[name], {name: value}): continue
        model.values[name] = value
        check(s, model, f'after {name} = {text(value)}')
        if s.found: return
