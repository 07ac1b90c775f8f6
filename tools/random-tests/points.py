"""Points, directions and coordinate systems of many types, as they are made and after changes."""
import itertools
import re

from support.model import *


class Scene:
    """A block with a bore, a cylinder and a sphere, each turned its own way, and the WCS somewhere else."""
    def __init__(self, s):
        self.s, self.r = s, s.random
        self.model = model = Model(s, 'points', self.offset(), self.angles(), s.random.random() < .3)
        self.block, self.values, self.u = model.block, model.values, model.u
        self.bore = model.add('Hole', model.block, 'top', 5)
        self.cylinder, self.cylinder_frame, self.cylinder_names = self.solid('Cylinder', 'diameter', 'height')
        self.sphere, self.sphere_frame, self.sphere_names = self.solid('Sphere', 'diameter')
        self.wcs = orient(s, times(self.u, self.offset()), self.angles())

    def offset(self): return [self.r.randint(-40, 40) for _ in 'XYZ']
    def angles(self): return [self.r.choice([0, 90, 30, -45, 117]) for _ in 'XYZ']
    def length(self): return self.u * self.r.randint(2, 12)

    def solid(self, kind, *sizes):
        frame = orient(self.s, times(self.u, self.offset()), self.angles())
        sizes = {n: self.u * self.r.randint(8, 30) for n in sizes}
        name, names = wizard(self.s, kind, **sizes)
        self.values.update(zip(names, sizes.values()))
        return name, frame, names

    def edges(self):
        """The block's, with both ends."""
        found, size = {}, self.model.size()
        for (f, (i, a)), (g, (j, b)) in itertools.combinations(FACES.items(), 2):
            if i == j: continue
            ends = [[{i: a, j: b}.get(k, far) * size[k] for k in range(3)] for far in (0, 1)]
            found[f'{self.block} {f} / {g}'] = [self.model.frame.place(p) for p in ends]
        return found

    def edge(self):
        """One of them, and a place on it, as a share of its length."""
        return self.r.choice(list(self.edges())), self.r.choice([.08, .2, .35, .65, .8, .92])

    def on(self, edge, t): return between(*self.edges()[edge], t)
    def near(self, edge, t): return f'pick {edge} at {text(self.on(edge, t))}'

    def end(self):
        """Picks an end of an edge; answers where that is, too."""
        edge, t = self.edge()
        return self.near(edge, round(t)), lambda: self.on(edge, round(t))

    def along(self, edge, t=1): return times(1 if t > .5 else -1, unit(minus(*reversed(self.edges()[edge]))))
    def face(self): return self.r.choice(list(FACES))
    def normal(self, face): return self.model.frame.direction(self.model.normal(face))

    def rim(self):
        """A round edge, with its centre, radius and frame."""
        m = self.model
        def bore(): return m.frame.place(m.centre(self.bore)), m.radius(self.bore), m.frame
        def low(): return self.cylinder_frame.origin, self.values[self.cylinder_names[0]] / 2, self.cylinder_frame
        def high(): return self.cylinder_frame.place([0, 0, self.values[self.cylinder_names[1]]]), *low()[1:]
        return self.r.choice([(f'{self.block} top / {self.bore} wall', bore), (f'{self.cylinder} bottom / side', low),
                              (f'{self.cylinder} side / top', high)])


def round_place(rim, degrees):
    centre, radius, frame = rim()
    return plus(centre, frame.direction(circle(degrees)), radius)


# ---- Points. Each case answers what to do in the dialog, and a function for where it may lead ----
def end_point(c):
    e, t = c.edge()
    return ['set Type End Point', c.near(e, t)], lambda: [c.on(e, round(t))]


def control_point(c):
    e, t = c.edge()
    return ['set Type Control Point', c.near(e, t)], lambda: [c.on(e, 0 if t < .25 else 1 if t > .75 else .5)]


def arc_center(c):
    name, rim = c.rim()
    return ['set Type Arc/Ellipse/Sphere Center', f'pick {name}'], lambda: [rim()[0]]


def sphere_center(c):
    return ['set Type Arc/Ellipse/Sphere Center', f'pick {c.sphere} side'], lambda: [c.sphere_frame.origin]


def angle_on_arc(c):
    (name, rim), a = c.rim(), c.r.randint(0, 359)
    lines = ['set Type Angle on Arc/Ellipse', f'pick {name}', f'set Angle {a}']
    return lines, lambda: [round_place(rim, a), round_place(rim, -a)]


def quadrant_point(c):
    (name, rim), a = c.rim(), 90 * c.r.randint(0, 3)
    near = round_place(rim, a + c.r.randint(-40, 40))
    return ['set Type Quadrant Point', f'pick {name} at {text(near)}'], lambda: [round_place(rim, a)]


def point_on_edge(c):
    (e, _), percent = c.edge(), c.r.randint(0, 100)
    lines = ['set Type Point on Curve/Edge', f'pick {e}', 'set Location % Arc Length',
             f'set Curve Percentage {percent}']
    return lines, lambda: [c.on(e, percent / 100), c.on(e, 1 - percent / 100)]


def length_on_edge(c):
    (e, _), l = c.edge(), c.length()
    lines = ['set Type Point on Curve/Edge', f'pick {e}', 'set Location Arc Length', f'set Curve Length {text(l)}']
    return lines, lambda: [plus(a, unit(minus(b, a)), l) for a, b in (c.edges()[e], c.edges()[e][::-1])]


def point_on_bore(c):
    a, t = c.r.randint(0, 359), c.r.choice([.2, .4, .7])

    def place():
        x, y, _ = plus(c.model.centre(c.bore), circle(a), c.model.radius(c.bore))
        return c.model.frame.place([x, y, t * c.model.size()[2]])
    return ['set Type Point on Face', f'pick {c.bore} wall at {text(place())}'], lambda: [place()]


def point_on_face(c):
    face, share = c.face(), [c.r.choice([.05, .3, .6, .9]) for _ in 'XYZ']
    axis, share[axis] = FACES[face]
    def local(): return [v * t for v, t in zip(c.model.size(), share)]
    def place(): return c.model.frame.place(local())
    if axis == 2 and distance(local()[:2], c.model.centre(c.bore)[:2]) <= c.model.radius(c.bore):
        return point_on_face(c)  # nothing is there but the bore
    return ['set Type Point on Face', f'pick {c.block} {face} at {text(place())}'], lambda: [place()]


def point_on_sphere(c):
    way = unit([c.r.uniform(-1, 1) for _ in 'XYZ'])
    def place(): return c.sphere_frame.place(times(c.values[c.sphere_names[0]] / 2, way))
    return ['set Type Point on Face', f'pick {c.sphere} side at {text(place())}'], lambda: [place()]


def between_two_points(c):
    (first, a), (second, b), percent = c.end(), c.end(), c.r.randint(0, 100)
    lines = ['set Type Between Two Points', first, second, f'set % Location {percent}']
    return lines, lambda: [between(a(), b(), percent / 100)]


def intersection_point(c):
    def shared(e, f): return [p for p in c.edges()[e] if min(distance(p, q) for q in c.edges()[f]) < 1e-6]
    e, f = c.r.choice([pair for pair in itertools.permutations(c.edges(), 2) if shared(*pair)])
    return ['set Type Intersection Point', f'pick {e}', f'pick {f}'], lambda: shared(e, f)


def offset(c, kind, delta, **fields):
    (pick, place), from_wcs = c.end(), c.r.random() < .5
    lines = ['set Type End Point', pick, f'set Reference {"WCS" if from_wcs else "Absolute - Work Part"}',
             f'set Offset {kind}', *[f'set {name.replace("_", " ")} {text(v)}' for name, v in fields.items()]]
    if not from_wcs: return lines, lambda: [plus(place(), delta)]
    there = plus(place(), c.wcs.direction(delta))
    return lines, lambda: [there]  # it stays


def offset_rectangular(c):
    x, y, z = [c.length() for _ in 'XYZ']
    return offset(c, 'Rectangular', [x, y, z], Delta_X=x, Delta_Y=y, Delta_Z=z)


def offset_cylindrical(c):
    radius, a, z = c.length(), c.r.randint(-179, 179), c.length()
    return offset(c, 'Cylindrical', plus(times(radius, circle(a)), [0, 0, z]), Radius=radius, Offset_Angle=a, Delta_Z=z)


def offset_spherical(c):
    radius, a, b = c.length(), c.r.randint(-179, 179), c.r.randint(-80, 80)
    flat, up, _ = circle(b)
    way = times(radius, plus(times(flat, circle(a)), [0, 0, up]))
    return offset(c, 'Spherical', way, Radius=radius, Angle_1=a, Angle_2=b)


def offset_along_edge(c):
    (pick, place), (e, t), l = c.end(), c.edge(), c.length()
    lines = ['set Type End Point', pick, 'set Offset Along Vector', c.near(e, t), f'set Distance {text(l)}']
    return lines, lambda: [plus(place(), c.along(e, t), l)]


def formulas(c):
    def place():
        w, d, h = c.model.size()
        return [w / 2, d + h, -h]
    w, d, h = c.model.sizes
    return [f'set X {w} / 2', f'set Y {d} + {h}', f'set Z -{h}'], lambda: [place()]


# ---- Directions ----
def edge_direction(c):
    e, t = c.edge()
    return [*c.r.choice([[], ['set Type Curve/Axis Vector']]), c.near(e, t)], lambda: [c.along(e, t)]


def face_normal(c):
    f, is_back = c.face(), c.r.random() < .5
    lines = ['set Type Face/Plane Normal', f'pick {c.block} {f}', *['press Reverse Direction'] * is_back]
    return lines, lambda: [times(-1 if is_back else 1, c.normal(f))]


def bore_normal(c):
    (_, pick), place = point_on_bore(c)
    x, y, _ = minus(c.model.centre(c.bore), c.model.frame.local(place()[0]))
    return ['set Type Face/Plane Normal', pick], lambda: [c.model.frame.direction(unit([x, y, 0]))]


def rim_axis(c):
    name, rim = c.rim()
    axis = rim()[2].axes[2]
    return ['set Type Curve/Axis Vector', f'pick {name}'], lambda: [axis, times(-1, axis)]


def rim_tangent(c):
    (name, rim), a = c.rim(), c.r.randint(0, 359)
    way = rim()[2].direction(circle(a + 90))
    lines = ['set Type On Curve Vector', f'pick {name} at {text(round_place(rim, a))}', 'set Location % Arc Length']
    return lines, lambda: [way, times(-1, way)]


def two_points(c):
    (first, a), (second, b) = c.end(), c.end()
    if distance(a(), b()) < 1e-6: return two_points(c)
    return ['set Type Two Points', first, second], lambda: [unit(minus(b(), a()))]


def angle_to_xc(c):
    a = c.r.randint(-179, 179)
    way = c.wcs.direction(circle(a))
    return ['set Type At Angle to XC', f'set Angle {a}'], lambda: [way]


def coefficients(c):
    d = [c.r.randint(1, 9) for _ in 'IJK']
    way = c.wcs.direction(unit(d))
    return ['set Type By Coefficients', *[f'set {name} {v}' for name, v in zip('IJK', d)]], lambda: [way]


# ---- Coordinate systems, as one list: the origin and the three axes ----
def system(origin, first, second, order='XYZ'):
    """The first axis as given, the second towards the way given, the third square to both."""
    first = unit(first)
    second = unit(minus(second, times(dot(first, second), first)))
    axes = dict(zip(order, (first, second)))
    third = 'XYZ'.index(order[2])
    axes[order[2]] = cross(axes['XYZ'[third - 2]], axes['XYZ'[third - 1]])
    return [*origin, *axes['X'], *axes['Y'], *axes['Z']]


def three_points(c):
    (first, o), (second, x), (third, y) = c.end(), c.end(), c.end()
    if length(cross(minus(x(), o()), minus(y(), o()))) < 1e-3: return three_points(c)
    lines = ['set Type Origin, X-point, Y-point', 'set Point Method End Point', first, second, third]
    return lines, lambda: [system(o(), minus(x(), o()), minus(y(), o()))]


def origin_and_axes(c):
    (pick, place), (e, t), (f, u), order = c.end(), c.edge(), c.edge(), c.r.choice(['XYZ', 'ZXY', 'ZYX'])
    if length(cross(c.along(e), c.along(f))) < .5: return origin_and_axes(c)
    lines = [f'set Type {order[0]}-axis, {order[1]}-axis, Origin', 'set Point Method End Point', pick, c.near(e, t),
             c.near(f, u)]
    return lines, lambda: [system(place(), c.along(e, t), c.along(f, u), order)]


def three_planes(c):
    faces = [c.r.choice([f for f, (i, _) in FACES.items() if i == axis]) for axis in c.r.sample(range(3), 3)]
    share = dict(FACES[f] for f in faces)
    def corner(): return c.model.frame.place([share[i] * v for i, v in enumerate(c.model.size())])
    return (['set Type Three Planes', *[f'pick {c.block} {f}' for f in faces]],
            lambda: [system(corner(), c.normal(faces[0]), c.normal(faces[1]))])


def offset_system(c):
    d, a, from_wcs = [c.length() for _ in 'XYZ'], c.angles(), c.r.random() < .5
    base = c.wcs if from_wcs else Frame()
    right = [*base.place(d), *itertools.chain(*base.turned(a).axes)]
    lines = ['set Type Offset CSYS', f'set From {"WCS" if from_wcs else "Absolute"}',
             *[f'set {axis} Offset {text(v)}' for axis, v in zip('XYZ', d)],
             *[f'set Angle {axis} {v}' for axis, v in zip('XYZ', a)]]
    return lines, lambda: [right]


def euler_angles(c):
    (pick, place), a = c.end(), c.angles()
    order = c.r.choice('ZXZ ZYZ XYX XYZ XZY YXZ YZX ZXY ZYX'.split())
    lines = ['set Type Euler/Tait-Bryan Angles', 'set From Absolute', 'set Point Method End Point', pick,
             f'set Sequence {order}', *[f'set Angle {i + 1} {v}' for i, v in enumerate(a)]]
    return lines, lambda: [[*place(), *itertools.chain(*Frame().turned(a, order).axes)]]


CASES = {
    'Point': [end_point, control_point, arc_center, sphere_center, angle_on_arc, quadrant_point, point_on_edge,
              length_on_edge, point_on_face, point_on_bore, point_on_sphere, between_two_points, intersection_point,
              offset_rectangular, offset_cylindrical, offset_spherical, offset_along_edge, formulas],
    'Vector': [edge_direction, face_normal, bore_normal, rim_axis, rim_tangent, two_points, angle_to_xc, coefficients],
    'Coordinate System': [three_points, origin_and_axes, three_planes, offset_system, euler_angles]}


def information(s, name):
    """A point's place, a direction, or a coordinate system's origin and axes, as one list."""
    answer = s('unpick', f'pick {name}', 'menu Object Information')
    s('unpick')
    place = [float(v) for v in re.findall(rf' [XYZ] = ({NUMBER})', answer)[:3]]
    axes = re.findall(rf'(?:Axis|Direction)\s+I = ({NUMBER}), J = ({NUMBER}), K = ({NUMBER})', answer)
    axes = [[float(v) for v in axis] for axis in axes]
    return axes[0] if name.startswith('Vector') and axes else place + sum(axes, [])


class Made:
    """What a case has made."""
    def __init__(self, menu, name, what, formula, got):
        self.menu, self.name, self.what, self.formula = menu, name, what, formula
        wanted = formula()
        self.way = min(range(len(wanted)), key=lambda i: distance(got, wanted[i]))  # which it must keep to


def make_all(s, scene):
    made = []
    for menu, cases in CASES.items():
        for case in cases:
            lines, formula = case(scene)
            what = case.__name__.replace('_', ' ')
            try: name = s.make(f'menu {menu}', *lines, 'press OK')
            except Refused as e:
                s.differs(f'{what}: {e}')
                s('press Cancel', 'unpick')
                continue
            got = information(s, name)
            if s.compare(what, got, *formula()): made.append(Made(menu, name, what, formula, got))
    return made


def session(s):
    c = Scene(s)
    made = make_all(s, c)
    grown = 0

    def check(when):
        for m in list(made):
            # A face's own directions needn't be those of its edges: a point may wander there as far as the face grows,
            # but not jump.
            tolerance = grown if m.what == 'point on face' else 2e-5
            got, wanted = information(s, m.name), m.formula()[m.way]
            if not s.compare(f'{m.what} ({m.name}) {when}', got, wanted, tolerance=tolerance): made.remove(m)
    for _ in range(2):
        before = dict(c.values)
        for feature, names in ((c.block, c.model.sizes), (c.cylinder, c.cylinder_names), (c.sphere, c.sphere_names)):
            changes = {n: c.values[n] + c.length() for n in names}
            if edit(s, feature, changes): c.values.update(changes)
        grown += sum(c.values[n] - before[n] for n in c.model.sizes)
        check('after changes')
        after = dict(c.values)
        c.values.update(before)
        s('undo', 'undo', 'undo')
        check('undone')
        c.values.update(after)
        s('redo', 'redo', 'redo')
        check('done again')
        for m in made: s(f'pick {m.name}', f'menu Edit {m.menu}', 'press OK', 'unpick')
        check('after its dialog was opened and closed by OK')
        s.reopen()
        check('opened again')
