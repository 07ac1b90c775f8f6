"""Volume, area and centre of a block with bores and bosses that run into each other, against the same solid made by the
kernel alone, and against its volume by sampling."""
import functools
import os
import pathlib
import re
import subprocess

from support.model import *
from support.session import FOLDER

LIBRARIES = 'TKSTEP TKXSBase TKPrim TKBO TKTopAlgo TKBRep TKMath TKernel TKG3d TKGeomBase'.split()


@functools.cache
def kernel():
    """solids.cpp, running."""
    program = f'{FOLDER}/solids-{os.getpid()}'
    subprocess.run(['g++', '-std=c++20', '-O2', '-isystem/usr/include/opencascade', '-o', program,
                    pathlib.Path(__file__).with_suffix('.cpp'), *['-l' + name for name in LIBRARIES]], check=True)
    process = subprocess.Popen([program], stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True, bufsize=1)
    os.remove(program)
    return process


def words(*values): return ' '.join(text(v).replace(',', ' ') for v in values)


def made_of(model):
    """The lines that solids.cpp takes."""
    lines = ['add box ' + words([0, 0, 0], model.size())]
    for name, form in model.forms.items():
        height = model.values[form.height] if form.height else 900
        lines.append(f'{"add" if form.kind == "Boss" else "cut"} cylinder '
                     + words(model.centre(name), times(form.sign, form.normal), model.radius(name), height))
    return lines


def build(lines):
    """Volume, area, centre and the sampled volume; zeros where the kernel crashes or goes on for ever."""
    kernel().stdin.write('\n'.join([*lines, 'end\n']))
    answer = kernel().stdout.readline()
    if not answer: kernel.cache_clear()
    volume, area, *centre, sampled = map(float, (answer or '0 0 0 0 0 0').split())
    return volume, area, centre, sampled


def check(s, bodies, lines, frame, when, share=4e-6):
    answer = s('menu Measure Body', f'pick {bodies}')
    s('press Cancel', 'unpick')
    got = re.search(rf'Volume=({NUMBER}) .*Surface Area=({NUMBER}) [\s\S]*?Centroid=\(({PLACE})\)', answer)
    if not got: return s.differs(f'No volume {when}: {answer}')
    volume, area, centre, sampled = build(lines)
    if not sampled: return
    # Where the kernel fails for itself, sampling has the last word.
    rough = 1e-3 * sampled + .05
    if abs(volume - sampled) > rough:
        s.compare(f'Volume {when}, by sampling', float(got[1]), sampled, tolerance=rough)
    elif s.compare(f'Volume {when}', float(got[1]), volume, tolerance=share * volume + .03):
        s.compare(f'Area {when}', float(got[2]), area, tolerance=5 * share * area + .03)
        s.compare(f'Centre {when}', numbers(got[3]), frame.place(centre), tolerance=3e-3)
    if s.found: s.lines += ['# ' + line for line in lines]


def session(s):
    r = s.random
    angles = [r.choice([0, 90, 180, 30, -40]) for _ in 'XYZ']
    model = Model(s, 'solids', [r.choice([0, 30, -70]) for _ in 'XYZ'], angles)
    model.populate(r.randint(3, 8), through=True)
    check(s, f'{model.block} body', made_of(model), model.frame, 'as made')
    owners = model.owners()
    for _ in range(15):
        name = r.choice(list(owners))
        is_place = name.endswith(('_x', '_y'))
        value = model.values[name] + model.u * (r.randint(-20, 20) if is_place else r.randint(-2, 12))
        if value == model.values[name] or value <= 0 and not is_place: continue
        if not edit(s, owners[name], {name: value}): continue
        model.values[name] = value
        check(s, f'{model.block} body', made_of(model), model.frame, f'after {name} = {text(value)}')
        if s.found: return
