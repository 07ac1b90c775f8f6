"""What stands on the screen, read from what `show` prints."""
import re

PANELS = re.compile(r'Part Navigator|Dependencies$|Details$|Expression Navigator|Ribbon$|Memory Monitor$|Label \d')


class Dialog:
    """`items` has a list for each item: the lines by which the user may change it. {value} stands for any value."""
    def __init__(self, title):
        self.title, self.items, self.buttons, self.rows, self.columns = title, [], [], [], []
        self.takes_picks = False

    def waits(self): return bool(self.buttons) and not PANELS.match(self.title) and 'View Type' not in str(self.items)

    def read(self, line):
        if re.match(r'      [(!]', line): return  # a remark
        if re.match(r'    |  [-+] ', line): return self.read_row(line)
        label = ''
        for part in re.split(r'  +(?!\()', line.strip()):
            is_locked = re.search(r'\((not now|read only)\)$', part)
            if button := re.match(r'<([^:>]+).*>', part):
                if is_locked: continue
                if ':' in part or button[1] == 'menu': self.items.append([f'popup {label or button[1]}'])
                else: self.buttons.append(button[1])
            elif toggle := re.match(r'\[([ x-])\] (.*)', part):
                if not is_locked: self.items.append([f'set {toggle[2]} {"off" if toggle[1] == "x" else "on"}'])
            elif re.search(r'\d selected|waits for a place|\(active\)', part): self.takes_picks = True
            elif field := re.match(r'(.*?):(?: (.*))?$', part):
                label = field[1]
                lines = self.read_field(label, field[2] or '')
                if lines and not is_locked: self.items.append(lines)

    def read_field(self, name, value):
        value, _, remark = value.partition('  (')
        if remark.startswith('slides'): return [f'slide {name} {{value}}']
        if remark.startswith('spins'): return [f'spin {name} up', f'spin {name} down', f'set {name} {{value}}']
        if remark.startswith('offers '): choices = ['{value}', *remark[7:-1].split(' | ')]
        elif ' | ' in value or value.startswith('['): choices = value.split(' | ')
        else: choices = ['{value}']
        choices = [choice.strip('[]') for choice in choices if not choice.endswith('(not now)')]
        return [f'set {name} {choice}' for choice in choices if choice != '..']  # it stays in the session's folder

    def read_row(self, line):
        cells = [re.sub(r' \((a|de)scending\)$', '', cell).strip() for cell in line.split(' | ')]
        if len(cells) > 1 and not self.rows and not self.columns: self.columns = cells
        elif name := re.sub(r'^([-+] )?(\[[^]]*\] )?| \*$|  \(being edited\)', '', cells[0]): self.rows.append(name)


def read(text):
    dialogs = []
    for line in text.split('\n'):
        if title := re.match(r'== (.*) ==$', line): dialogs.append(Dialog(title[1]))
        elif dialogs and line.strip() not in ('', '(empty)'): dialogs[-1].read(line)
    return dialogs


def waiting(program):
    """The dialog that waits for an answer, if there is one."""
    return next((dialog for dialog in reversed(read(program.ask('show'))) if dialog.waits()), None)
