"""Places, directions and coordinate systems. Places and directions are lists of three numbers."""
import math
import re

NUMBER = r'-?\d+(?:\.\d+)?(?:e[-+]?\d+)?'
PLACE = rf'{NUMBER}, ?{NUMBER}, ?{NUMBER}'


def dot(a, b): return sum(x * y for x, y in zip(a, b))
def plus(a, b, k=1): return [x + k * y for x, y in zip(a, b)]
def minus(a, b): return plus(a, b, -1)
def times(k, a): return [k * x for x in a]
def length(a): return math.sqrt(dot(a, a))
def unit(a): return times(1 / length(a), a)
def cross(a, b): return [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]]
def between(a, b, t): return plus(a, minus(b, a), t)
def circle(degrees): return [math.cos(math.radians(degrees)), math.sin(math.radians(degrees)), 0]


def distance(a, b):
    """Of two numbers, places or longer lists. It is infinite where one of them lacks something."""
    if not isinstance(a, (list, tuple)): return abs(a - b)
    return length(minus(a, b)) if len(a) == len(b) else math.inf


def text(value):
    """A number or place as the console takes it."""
    if value in (None, []): return 'nothing'
    if isinstance(value, (list, tuple)): return ','.join(map(text, value))
    digits = f'{value:.9f}'.rstrip('0').rstrip('.')
    return '0' if digits == '-0' else digits


def numbers(words): return [float(n) for n in re.findall(NUMBER, words)]


class Frame:
    """A coordinate system."""
    def __init__(self, origin=(0, 0, 0), axes=((1, 0, 0), (0, 1, 0), (0, 0, 1))):
        self.origin, self.axes = list(origin), axes

    def direction(self, d): return [sum(d[i] * self.axes[i][k] for i in range(3)) for k in range(3)]
    def place(self, p): return plus(self.origin, self.direction(p))
    def local(self, p): return [dot(minus(p, self.origin), a) for a in self.axes]

    def turned(self, angles, sequence='XYZ'):
        """By degrees about its own axes, one after the other."""
        axes = [list(a) for a in self.axes]
        for letter, angle in zip(sequence, angles):
            i = 'XYZ'.index(letter)
            j, k = (i + 1) % 3, (i + 2) % 3
            c, s, _ = circle(angle)
            axes[j], axes[k] = plus(times(c, axes[j]), axes[k], s), plus(times(c, axes[k]), axes[j], -s)
        return Frame(self.origin, axes)
