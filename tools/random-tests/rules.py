"""Which faces and edges the selection rules take."""
import itertools
import re

from support.model import *


def key(name):
    """The two faces that an edge lies between: "Block(1) side 1 / top" is "Block(1) side 1" and "Block(1) top"."""
    first, second = re.sub(r' at .*', '', name).split(' / ')
    return frozenset((first, second if ')' in second else first[:first.index(')') + 2] + second))


def edges_of(model):
    block = model.block
    edges = {frozenset((f'{block} {f}', f'{block} {g}'))
             for (f, (i, _)), (g, (j, _)) in itertools.combinations(FACES.items(), 2) if i != j}
    for name, form in model.forms.items():
        ground = f'{block} {form.face}' if form.face else f'{form.base} {model.forms[form.base].end}'
        edges |= {frozenset((f'{name} {form.wall}', face)) for face in (ground, f'{name} {form.end}')}
    return edges


def session(s):
    r = s.random
    model = Model(s, 'rules', [r.randint(-40, 40) for _ in 'XYZ'], [r.choice([0, 90, 30, -45]) for _ in 'XYZ'])
    model.populate(r.randint(2, 6))
    edges = edges_of(model)
    faces = set().union(*edges)
    listed = {key(row): row for feature in (model.block, *model.forms) for row in rows(s, feature) if ' / ' in row}
    s.compare('Number of edges', len(listed), len(edges))

    def around(face): return {edge for edge in edges if face in edge}
    def beside(face): return set().union(*around(face)) - {face}
    def of_its_feature(face): return {other for other in faces if other.split(')')[0] == face.split(')')[0]}

    def check(rule, pick, wanted):
        answer = s(f'pick {pick}')
        picked = re.search(r'\d+ selected\n(?:  \w+ Rule: .*\n)?  (.*?)\n', s('show'))
        s('unpick')
        got = {key(name) if ' / ' in name else name for name in picked[1].split(', ')} if picked else set()
        s.check(f'{rule} at {pick}', got != wanted and f'{answer} instead of {[listed.get(w, w) for w in wanted]}')

    s('menu Measure Distance', 'set Type Length')
    for rule, wanted in {'Face Edges': around, 'Body Edges': lambda _: edges}.items():
        s(f'set Curve Rule {rule}')
        for face in r.sample(sorted(faces), 3): check(rule, face, wanted(face))
    s('set Curve Rule Single Curve')
    for edge in r.sample(sorted(listed.values()), 3): check('Single Curve', edge, {key(edge)})
    s('press Cancel', 'menu Measure Face')
    for rule, wanted in {'Single Face': lambda face: {face}, 'Tangent Faces': lambda face: {face},
                         'Adjacent Face': beside, 'Body Faces': lambda _: faces,
                         'Feature Faces': of_its_feature}.items():
        s(f'set Face Rule {rule}')
        for face in r.sample(sorted(faces), 3): check(rule, face, wanted(face))
    s('press Cancel')
