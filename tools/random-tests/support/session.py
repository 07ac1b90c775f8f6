"""The program, spoken to line by line, and a session that compares what it says with what is right."""
import functools
import os
import random
import re
import select
import shutil
import signal
import subprocess
import tempfile
import time
import traceback

from support.space import distance, text

FOLDER = os.path.abspath('build/random-tests')


class Died(Exception): pass
class Hung(Exception): pass
class Refused(Exception): pass


class Program:
    """One run of the console, in a folder of its own that is also its home."""
    path = 'build/release/application/orvane'
    patience = 150  # seconds without a word

    def __init__(self, arguments=(), files=None):
        self.folder = tempfile.mkdtemp(prefix='.', dir=FOLDER)
        if files: shutil.copytree(files, self.folder, dirs_exist_ok=True)
        environment = {name: value for name, value in os.environ.items() if name not in ('DISPLAY', 'WAYLAND_DISPLAY')}
        environment.update(HOME=self.folder, TMPDIR=self.folder, XDG_CONFIG_HOME=self.folder + '/.config', TZ='UTC',
                           LC_ALL='C.UTF-8', ASAN_OPTIONS='handle_abort=1')
        self.errors = tempfile.TemporaryFile()
        self.process = subprocess.Popen([os.path.abspath(self.path), *arguments], bufsize=0, cwd=self.folder,
                                        env=environment, stdin=subprocess.PIPE, stdout=subprocess.PIPE,
                                        stderr=self.errors)
        self.unread, self.asked = b'', 0

    def ask(self, line):
        """Sends a line; answers what it prints."""
        self.asked += 1
        mark = f'# {self.asked}\n'  # a comment, which is only repeated
        try: self.process.stdin.write(f'{line}\n{mark}'.encode())
        except BrokenPipeError: raise Died(line) from None
        end = f'> {mark}'.encode()
        while end not in self.unread:
            if not select.select([self.process.stdout], [], [], self.patience)[0]: self.abort(line)
            piece = os.read(self.process.stdout.fileno(), 1 << 16)
            if not piece: raise Died(line)
            self.unread += piece
        answer, _, self.unread = self.unread.partition(end)
        answer = re.split('^> .*\n', answer.decode(errors='replace'), maxsplit=1, flags=re.M)[-1]  # behind the line
        return re.sub('^A translation job has ended.*\n', '', answer, flags=re.M)  # told whenever it has

    def abort(self, line):
        self.process.send_signal(signal.SIGABRT)  # the sanitizers tell where it hangs
        self.process.wait()
        raise Hung(line)

    def quit(self):
        """Answers what went wrong, to the last moment."""
        failed = re.findall(r'.*(?:Assertion failed|Internal error|std::|bad_).*', self.ask('log'))
        try: self.process.communicate(b'quit\n', self.patience)
        except subprocess.TimeoutExpired: self.abort('quit')
        status = self.process.returncode
        return '\n'.join([*failed, self.told_errors(), f'Exit status {status}' if status else '']).strip()

    def told_errors(self):
        self.errors.seek(0)
        return self.errors.read().decode(errors='replace')

    def end(self):
        self.process.kill()
        self.process.communicate()
        self.errors.close()
        shutil.rmtree(self.folder, ignore_errors=True)


class Session:
    """What is done with one seed. Its lines are kept, with a comment where something differs."""
    def __init__(self, seed):
        self.seed, self.random = seed, random.Random(seed)
        self.lines, self.compared, self.found = [], 0, []

    @functools.cached_property
    def program(self): return Program()

    def __call__(self, *lines):
        """Sends the lines; answers what came of the last one."""
        answer = ''
        for line in lines:
            self.lines.append(line)
            answer = self.program.ask(line)
        return answer

    def make(self, *lines):
        """The name of what the lines make."""
        answer = self(*lines)
        made = re.search(r'^Made (.+?)\.$', answer, re.M)
        if not made: raise Refused(f'"{lines[-1]}" made nothing: {answer}')
        self('unpick')
        return made[1]

    def compare(self, what, got, *wanted, tolerance=2e-5):
        """Compares a number or a place with what it may be; answers whether it is right."""
        is_right = got is not None and any(distance(got, w) <= tolerance for w in wanted)
        return self.check(what, '' if is_right else f'{text(got)} instead of {" or ".join(map(text, wanted))}')

    def check(self, what, wrong):
        """Counts a comparison that has found something wrong, or nothing."""
        self.compared += 1
        if wrong: self.differs(f'{what}: {wrong}')
        return not wrong

    def differs(self, message):
        self.found.append(re.sub(r'\s+', ' ', message))
        self.lines.append('# DIFFERS: ' + self.found[-1])

    def new(self, name, inches=False):
        self.part = name
        self('menu New', f'set Name {name}', 'set Units ' + ('Inches' if inches else 'Millimeters'), 'press OK')

    def reopen(self):
        self('unpick', 'menu Save', 'menu Close', 'menu Open', f'set File Name {self.part}.prt', 'press OK')


def play(seed, test):
    """A session of the test, with what went wrong in it up to its end."""
    s = Session(seed)
    try:
        test(s)
        if wrong := s.program.quit(): s.differs(wrong)
    except Refused as e: s.differs(str(e))
    except (Died, Hung) as e: s.differs(f'The program {type(e).__name__.lower()} at "{e}": {s.program.told_errors()}')
    except Exception: s.differs(traceback.format_exc(limit=-1))  # it answers as no test expects
    finally: s.program.end()
    return s


def cause(message): return re.sub(r'-?\d[\d.,-]*', 'N', message)[:80]


def shorten(items, differs, minutes=3):
    """Leaves out what a difference doesn't need: halves, quarters, and at last single ones."""
    until, size = time.time() + 60 * minutes, max(1, len(items) // 2)
    while size and time.time() < until:
        i = 0
        while i < len(items) and time.time() < until:
            less = items[:i] + items[i + size:]
            if differs(less): items = less
            else: i += size
        size //= 2
    return items
