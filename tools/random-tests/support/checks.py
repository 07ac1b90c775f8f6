"""What must hold after any session. Each check answers what doesn't."""
import difflib
import os
import re
import zipfile

from support.screen import waiting
from support.session import Program

SHOWING = ('Open', 'Displayed Part', 'Work Part', 'Layout', 'New Window', 'Close Window')  # redo may leave these out
VIEW = re.compile(r'(view|zoom|layout|synchronize|press "?Show Failure|menu "?(New Window|Close Window|Tile'
                  r'|Next Viewport|Preview|Viewport|Sample Drawings|Layer Visible|Shaded Views|Display WCS|WCS Disp'
                  r'|Show Analyses Through))', re.I)


def listing(program):
    """The displayed part's name and all that it has, without the warnings and panels that may follow."""
    listed = ('\n' + program.ask('objects')).split('\n-- ')[0]
    listed = re.sub(r' \*$', '', listed, flags=re.M)
    return '\n'.join(re.findall(r'\A\n\w.*|^  .*', listed, re.M)).strip('\n')


def without_files(listed):
    """Of components."""
    return re.sub(r'^(  [^(=]+)  \(.*\)$', r'\1', listed, flags=re.M)


def difference(before, after):
    lines = difflib.unified_diff(before.split('\n'), after.split('\n'), lineterm='', n=0)
    return '; '.join(line for line in lines if not line.startswith(('---', '+++', '@@')))


def picture(program):
    """What the graphics window shows, to the pixel, in two sizes."""
    program.ask('hover 9999,9999,9999')
    seen = []
    for size in ('800x600', '907x671'):
        if 'Wrote' not in program.ask(f'picture _seen.png {size}'): return [None]
        with open(program.folder + '/_seen.png', 'rb') as file: seen.append(file.read())
        os.remove(program.folder + '/_seen.png')
    return seen


def looks_different(before, after):
    """In each size: in one alone, an edge may lie between two pixels, where rounding decides."""
    return all(a != b for a, b in zip(before, after))


def close_dialogs(program, ways=('Cancel', 'Back', 'No', 'Discard', 'OK', 'Close', 'Undo', 'Yes', 'Continue')):
    """Answers the title of one that can't be closed."""
    for i in range(60):
        dialog = waiting(program)
        if not dialog: return None
        fit = [way for way in ways if way in dialog.buttons] if i < 8 else []
        program.ask('press ' + (fit[0] if fit else dialog.buttons[i % len(dialog.buttons)]))
    return dialog.title


def close_labels(program):
    for number in re.findall(r'^== Label (\d+)', program.ask('show'), re.M): program.ask(f'label {number} close')


def clear_sandbox(program):
    """Its bitmaps are meant to stay until then."""
    for line in ('menu GIT Sandbox', 'press Delete All Non-VTag Bitmaps', 'press Delete All Test VTags', 'press OK'):
        program.ask(line)


def undo_all(program, look=listing, count=400):
    """The name of each step that changed the part, and how that was then; the latest comes first."""
    steps, now = [], look(program)
    while len(steps) < count and (undone := re.search(r'^Undone: (.*)', program.ask('undo'), re.M)):
        close_dialogs(program)  # that came back
        before = look(program)
        if before != now and undone[1] not in SHOWING: steps.append((undone[1], now))
        now = before
    return steps


def redo_all(program, steps, look=listing):
    """Answers what doesn't come back."""
    now = look(program)
    for name, after in reversed(steps):
        redone = None
        while not redone or redone[1] in SHOWING or now == before:  # the steps between have changed nothing
            before, answer = now, program.ask('redo')
            redone = re.search(r'^Redone: (.*)', answer, re.M)
            if "can't be redone" in answer: return None  # commands may switch it off
            if not redone: return f'Redo of {name}: {answer}'
            now = look(program)
        if wrong := difference(after, now): return f'Redo of {name}: {wrong}'
    return None


def save_all(program):
    """Answers the displayed part's file, if all of it could be written."""
    name = listing(program).split('\n')[0].split('  (')[0]
    answer = program.ask('menu Save All')
    close_dialogs(program, ('OK', 'Yes', 'Cancel'))
    wrote = re.search(r'^Wrote (.*)\.$', answer, re.M)
    files = re.split(', | and ', wrote[1]) if wrote and 'saved: ' not in answer else []
    return next((os.path.join(program.folder, file) for file in files if os.path.basename(file) == name + '.prt'), None)


def plain(listed):
    """Without numbers that are given anew when a part is opened, and without its name."""
    listed = re.sub(r'^(  [A-Z][A-Za-z ]+) \d+(  .*)?$', r'\1 #\2', listed.replace(', last known)', ')'), flags=re.M)
    return '\n'.join(sorted(listed.split('\n')[1:]))


def reopen(program, looks_same):
    """Saves the part, and opens it in another process, where it may have to look the same."""
    file = save_all(program)
    if not file or re.search('work part|last known', listing(program)): return None  # it hangs on other parts
    other = Program([file])
    try:
        other.ask('show')  # what opening has to tell comes first
        if wrong := difference(plain(listing(program)), plain(listing(other))): return wrong
        if looks_same and looks_different(picture(program), picture(other)): return 'The picture differs'
        return other.quit()
    finally: other.end()


def read_objects(program, answer):
    """The bytes that were just saved, without the next free number before them, and without the views behind."""
    wrote = re.search(r'^Wrote (\w+)\.prt\.$', answer, re.M)
    if not wrote or 'refers to' in answer: return None  # saving has changed other references, too
    with zipfile.ZipFile(f'{program.folder}/{wrote[1]}.prt') as file: data = file.read('objects')
    return data[data.index(b'QDS::PART_part'):].partition(b'\x03Top\x01')[0]


class Start:
    """How a part is at first: all that is done to it later is undone at the end."""
    def __init__(self, s):
        close_dialogs(s.program, ['OK'])  # what opening has to tell comes first
        self.s, self.listing, self.picture = s, listing(s.program), picture(s.program)
        self.objects = read_objects(s.program, s.program.ask('menu Save'))

    def come_back(self):
        program, check = self.s.program, self.s.check
        has_turned = any(VIEW.match(line) for line in self.s.lines)  # which isn't undone
        check('It stays open', close_dialogs(program))
        close_labels(program)
        program.ask('unpick')
        if any('GIT Sandbox' in line for line in self.s.lines): clear_sandbox(program)
        check('Opened again', reopen(program, looks_same=not has_turned))
        steps = undo_all(program)
        check('Redo', redo_all(program, steps))
        undo_all(program)
        close_labels(program)  # that came back with their measures
        program.ask('unpick')
        before, after = [listed.partition('\n')[2] for listed in (self.listing, listing(program))]
        if any('save as' in line.lower() for line in self.s.lines):  # which isn't undone
            before, after = map(without_files, (before, after))
        left = difference(before, after)
        check('Undo', left)
        if not has_turned and not left:
            check('Undo', looks_different(self.picture, picture(program)) and 'The picture differs')
        for asked in ('view', 'handles', 'snap', 'highlighted'):
            answer = program.ask(asked)
            check(f'Left behind ({asked})', answer if answer.startswith('  ') else '')
        if not self.objects or left: return
        for line in ('menu Save As', 'set File Name undone', 'press OK'): answer = program.ask(line)
        check('Undo', read_objects(program, answer) not in (None, self.objects) and 'What is saved differs')
