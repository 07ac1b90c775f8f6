"""A user who does anything that the screen offers."""
import re

from support import screen

NUMBERS = '5 10 2.5 20 1 3 12 15 30 0 45 90 -4 100 3*4 0.5 7.25'.split()
FORMULAS = ['height', 'width / 4', 'height + 1', 'diameter / 2', 'bore', 'p0', 'hole_diameter * 2']
NAMES = ['rib', 'top_1', 'two words', 'width', 'Ünit', 'a', '""', '*', 'h*']
FILES = 'one two bracket spacer stand shapes three.step four.igs again table.exp bracket.prt stack.prt'.split()

# They lead out of the program, or only tell of it.
DULL = re.compile(r'.*(Forum|Support Centre|Manuals|Contacts|Downloads|Upload|Certifications|Solutions|Incident|Help'
                  r'|What|Community|Technical|Coursewise|Documentation|Release|Welcome|On Context|Wait|Driver|Memory'
                  r'|System Inf|Session L)')

AT_ROWS = ['select {row}', 'select also {row}', 'popup {row}', 'open {row}', 'rename {row} to {value}', 'check {row}',
           'rename {row} in {column} to {value}', 'drop {row} on {row}', 'drop {row} before {row}', 'tip {row}',
           'pin {row}', 'expand {row}', 'collapse {row}', 'drag {row} to {place}', 'drag {row} to {thing}',
           'sort {column}', 'popup {column}']
IN_WINDOW = ['hover {thing}', 'double-click {thing}', 'drag {thing} to {place}', 'popup {thing}', 'label 1 to 40,60,12',
             'label 1 select', 'label 1 close', 'view top', 'view isometric', 'window 1', 'window 2', 'unpick', 'redo',
             'macro record m1', 'macro stop', 'macro play m1', 'menu Save', 'menu Save All', 'palette History',
             'menu Feature Library', 'menu Reuse Library', 'menu Part Navigator', 'menu Dependencies', 'menu Details',
             'menu Expression Navigator', 'menu Link Browser', 'menu Ribbon', 'menu New Window']


class User:
    def __init__(self, s):
        self.s, self.r = s, s.random
        self.dialog, self.age = None, 0  # the one that waits, and how many steps it has been open

    def ask(self, line): return self.s.program.ask(line)

    def do(self, line):
        """Puts something at random for each word in braces."""
        line = re.sub(r'\{(\w+)\}', lambda word: getattr(self, word[1])(), line)
        if line.startswith('popup '): line += self.entry(line)
        return self.s(line)

    # ---- What stands for the words ----
    def command(self): return self.r.choice(self.commands())
    def value(self): return self.r.choice(self.r.choice([NUMBERS, NUMBERS, FORMULAS, NAMES, FILES]))
    def row(self): return self.r.choice(self.dialog.rows)
    def column(self): return self.r.choice(self.dialog.columns or self.dialog.rows)

    def thing(self):
        """An object of the part, or one of its faces and edges."""
        def names(listed): return re.findall(r'^  (\S.*?)(?: \*|  \(.*)?$', self.ask(listed), re.M)
        listed = names('objects')
        if self.r.random() < .1: listed = [row.split(' = ')[0] for row in listed if ' = ' in row]  # expressions
        found = self.r.choice([row for row in listed if ' = ' not in row] or ['Hole(4)'])
        return self.r.choice(self.r.random() < .8 and names('objects ' + found) or [found])

    def place(self):
        if self.r.random() < .3: return f'{self.r.choice(["end", "start", "middle", "centre"])} of {self.thing()}'
        return ','.join(self.r.choice('0 10 12 25 40 60 -5 80'.split()) for _ in 'XYZ')

    def entry(self, popup):
        entries = re.findall(r'^  (?:\[x\] )?(\w.*)', self.ask(popup), re.M)
        entries = [entry for entry in entries if '(not now)' not in entry]
        return ' ' + self.r.choice(entries) if entries else ''

    def commands(self):
        """Those of the menu bar."""
        menus = re.sub(r'\n    ', ' ', self.ask('menu'))
        found = [name.strip() for names in re.findall(r'^\w.*?: (.*)', menus, re.M) for name in names.split(', ')]
        return [name for name in found if '(not now)' not in name and not DULL.match(name)]

    # ---- Steps ----
    def pick(self):
        for _ in range(self.r.choice([1, 2, 4, 8])):
            told = self.do('pick {thing} at {place}' if self.r.random() < .1 else 'pick {thing}')
            if 'Picked' in told and self.r.random() < .7: break

    def step(self):
        dialogs = screen.read(self.ask('show'))
        waiting = [dialog for dialog in dialogs if dialog.waits()]
        if waiting: return self.answer(waiting[-1])
        self.age = 0
        with_rows = [dialog for dialog in dialogs if dialog.rows]
        way = self.r.choices(['command', 'pick', 'undo', 'delete', 'row', 'window'], [8, 2, 2, 2, 5, 3])[0]
        if way == 'command':
            if self.r.random() < .6: self.pick()
            self.do('menu {command}')
        elif way == 'pick': self.pick()
        elif way == 'undo': self.s(*['undo'] * self.r.choice([1, 1, 2, 3, 6]))
        elif way == 'delete': self.do('delete {thing}')
        elif way == 'row' and with_rows:
            self.dialog = self.r.choice(with_rows)
            self.do(self.r.choice(AT_ROWS))
        else: self.do(self.r.choice(IN_WINDOW))

    def answer(self, dialog):
        """The longer a dialog is open, the more it gets on his nerves."""
        self.dialog, self.age = dialog, self.age + 1
        if self.r.random() < .1 + .02 * self.age:
            ways = [way for way in ['OK'] * 3 + ['Apply', 'Cancel', 'Back', 'Yes', 'No'] if way in dialog.buttons]
            return self.do('press ' + self.r.choice(ways if ways and self.age < 30 else dialog.buttons))
        if self.r.random() < .1: return self.do('press ' + self.r.choice(dialog.buttons))
        if dialog.rows and self.r.random() < .2: return self.do(self.r.choice(AT_ROWS))
        self.fill_in(dialog)

    def fill_in(self, dialog):
        """Picks, enters or drags something."""
        handles = re.findall(r'^  (.*?)(?:  |: | \(| at )', self.ask('handles'), re.M)
        way = self.r.random()
        if dialog.takes_picks and way < .4: self.pick()
        elif dialog.takes_picks and way < .5: self.do('click {place}')
        elif handles and way < .6: self.do(f'drag {self.r.choice(handles)} by {self.r.choice(NUMBERS)}')
        elif dialog.items: self.do(self.r.choice(self.r.choice(dialog.items)))
