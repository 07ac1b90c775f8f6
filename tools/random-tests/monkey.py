"""Random steps, and recorded sessions with changes. In the end all is undone, done again, and opened again."""
import pathlib

from support.checks import Start
from support.session import Program, cause, play, shorten
from support.user import User

RECORDED = pathlib.Path('application/sessions')


def recorded_lines(name):
    text = (RECORDED / f'{name}.txt').read_text(encoding='utf-8')
    lines = [line.strip().removeprefix('! ') for line in text.split('\n')]
    return [line for line in lines if line and not line.startswith(('#', 'picture', 'log', 'journal', 'quit'))]


def play_recorded(s, user, name):
    """Leaves out lines, and puts others between."""
    often = s.random.choice([10, 20, 50])
    for line in recorded_lines(name):
        change = s.random.random() * often
        if change < 1: continue
        if change < 1.5: s('undo')
        elif change < 2: [user.step() for _ in range(s.random.choice([2, 5, 12]))]
        elif change < 2.3: s(line)
        s(line)


def begin(s, name):
    """As the recorded session does."""
    s.name = name
    text = (RECORDED / f'{name}.txt').read_text(encoding='utf-8') if name else ''
    arguments = ' '.join(line[13:] for line in text.split('\n') if line.startswith('# start with ')).split()
    files = RECORDED / name if name and (RECORDED / name).is_dir() else None
    s.program = Program(arguments, files)
    s.lines = [f'# Begins as the recorded session {name}'] if arguments or files else []
    return Start(s)


def session(s):
    names = sorted(file.stem for file in RECORDED.glob('*.txt'))
    start = begin(s, s.random.choice(names) if s.random.random() < .5 else None)
    user = User(s)
    if s.name: play_recorded(s, user, s.name)
    else:
        s(*s.random.choice([[], [], ['menu Sample Assembly', 'menu Save All']]))
        for _ in range(s.random.choice([15, 30, 50, 80])): user.step()
    start.come_back()


def shorter(s):
    """The same fault in fewer lines."""
    def again(lines):
        def session(other):
            start = begin(other, s.name)
            for line in lines: other(line)
            start.come_back()
        return play(s.seed, session)
    wanted = cause(s.found[0])
    lines = [line for line in s.lines if not line.startswith('#')]
    return again(shorten(lines, lambda less: wanted in map(cause, again(less).found)))
