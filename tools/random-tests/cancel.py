"""Each command of the menu bar in turn, ended by Cancel: the part is as it was, and there is nothing to save."""
from support.checks import Start, close_dialogs, difference, listing
from support.screen import waiting
from support.user import User

AT_ONCE = ('WCS Dynamics', 'Units Manager', 'Manipulator Test')  # what is done there stays, whatever ends the dialog


def session(s):
    user, start = User(s), Start(s)
    commands = [command for command in user.commands() if command not in AT_ONCE]
    command = commands[s.seed % len(commands)]
    if s.random.random() < .7: user.pick()
    s('menu Save All')
    before = listing(s.program)
    s('menu ' + command)
    if not waiting(s.program): return  # done without a question
    for _ in range(s.random.randrange(8)):
        if dialog := waiting(s.program): user.fill_in(dialog)
    while dialog := waiting(s.program): s('press ' + ('Cancel' if 'Cancel' in dialog.buttons else dialog.buttons[-1]))
    s.check(command, difference(before, listing(s.program)))
    saved = s('menu Save All')
    s.check(command, 'No part' not in saved and saved)
    close_dialogs(s.program)
    start.come_back()
