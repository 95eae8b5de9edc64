/*
 * Draws a dialog for saving, opening or choosing a folder, and ends it with absolute paths. Every
 * way into a folder runs through open() and show(), which list it, filter the entries and draw
 * path and list anew. Every way of confirming runs through accept() and choose(), which first wait
 * for the listing under way and then check the typed or selected names against the disk. Because
 * listings can overtake each other, the folder shown and the one wanted are kept apart. Only
 * finish() gives the frame a choice, and it remembers the folder for next time.
 */
import { baseName, extensionOf, folderOf, isAbsolute, joinPath, rootOf, stemOf } from '../../../lib/paths';
import type { OpenDialogOptions, OpenDialogResult, SaveDialogResult } from '../../types';
import { callDesktop } from '../calls';
import { element, icon } from '../element';
import { folders, makeFolder, stat } from '../files';
import { shortcutKey } from '../shortcutKey';
import { allowedExtensions, completeName, dateText, type Entry, shownEntries } from './fileList';
import { type Frame, openDialog } from './frame';
import { drawMessage } from './messageBox';

type FileDialogMode = 'save' | 'open' | 'folder';

/**
 * The keys "folder" and "file" are also the kinds of entries, by which drawList() looks up the
 * icon.
 */
const icons = {
  computer:
    '<path d="M22 12H2M5.5 5.1 2 12v6a2 2 0 0 0 2 2h16a2 2 0 0 0 2-2v-6l-3.5-6.9A2 2 0 0 0 16.8 4H7.2a2 2 0 0 0-1.7 1.1zM6 16h.01M10 16h.01"/>',
  home: '<path d="M3 10a2 2 0 0 1 .7-1.5l7-6a2 2 0 0 1 2.6 0l7 6A2 2 0 0 1 21 10v9a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2zM15 21v-8a1 1 0 0 0-1-1h-4a1 1 0 0 0-1 1v8"/>',
  next: '<path d="m9 18 6-6-6-6"/>',
  newFolder:
    '<path d="M12 10v6M9 13h6M20 20a2 2 0 0 0 2-2V8a2 2 0 0 0-2-2h-8L10 3H4a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2z"/>',
  folder: '<path d="M20 20a2 2 0 0 0 2-2V8a2 2 0 0 0-2-2h-8L10 3H4a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2z"/>',
  file: '<path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8l6 6v12a2 2 0 0 1-2 2zM14 2v5a1 1 0 0 0 1 1h5M8 13h8M8 17h8"/>',
};

const words: Readonly<Record<FileDialogMode, { title: string; button: string }>> = {
  save: { title: 'Save File', button: 'Save' },
  open: { title: 'Open File', button: 'Open' },
  folder: { title: 'Choose Folder', button: 'Choose' },
};

/** The next dialog without a wish of its own begins where the user last was for files of that kind. */
const LAST_FOLDER = 'desktop.lastFolder';

/** Chooses where to save, files to open, or a folder. */
export class FileDialog {
  /**
   * The folder whose entries are shown; empty until the first listing has arrived.
   */
  private folder = '';
  /** Where the user went last; what lies there may still be on its way. */
  private wanted = '';
  /**
   * Only what passed the filter. The index in here is also the number in an element's id and the
   * value of current.
   */
  private entries: readonly Entry[] = [];
  /** Why there are none. */
  private emptyNote = '';
  /**
   * Names, not indices, all from the folder shown; show() empties it.
   */
  private selected: ReadonlySet<string> = new Set();
  /**
   * Index of the entry that the arrow keys move from and where a range with Shift begins, or -1
   * for none.
   */
  private current = -1;
  /**
   * The first one is shown behind the name when saving and tells which remembered folder applies.
   */
  private readonly allowed: readonly string[];
  private readonly multiple: boolean;
  /** Resolves when the folder that the user went to last is listed. */
  private opened: Promise<void>;
  private readonly name = element('input', {
    'aria-label': 'Name',
    autofocus: true,
    spellcheck: false,
    autocomplete: 'off',
    // Answering false would keep the key from the field.
    onkeydown: (event: KeyboardEvent) => {
      if (event.key === 'Enter') this.accept();
    },
  });
  private readonly path = element('div', { className: 'path' });
  private readonly fault = element('div', { className: 'fault', role: 'alert' });
  private readonly list = element('div', {
    className: 'files',
    role: 'listbox',
    'aria-label': 'Files',
    tabIndex: 0,
    onkeydown: (event: KeyboardEvent) => this.handleListKey(event),
  });

  constructor(
    private readonly frame: Frame<SaveDialogResult & OpenDialogResult>,
    private readonly mode: FileDialogMode,
    private readonly options: OpenDialogOptions,
  ) {
    this.allowed = allowedExtensions(options.filters);
    this.multiple = mode === 'open' && (options.properties?.includes('multiSelections') ?? false);
    this.draw();
    // Set at once, so that a press of Enter before the first listing waits for the start folder
    // too.
    this.opened = this.begin(options.defaultPath ?? '');
  }

  private draw(): void {
    const { dialog } = this.frame;
    const { title, button } = words[this.mode];
    dialog.setAttribute('aria-label', this.options.title ?? title);
    // The Cancel button merely closes the dialog; this is the answer that then counts.
    this.frame.cancelled = () => ({ canceled: true, filePaths: [] });
    // Stands behind the field, which is why the field itself holds the name without it.
    const extension = this.mode === 'save' && this.allowed[0];
    dialog.append(
      element('h2', {}, this.options.title ?? title),
      this.options.message ? element('p', {}, this.options.message) : '',
      element(
        'div',
        { className: 'row' },
        element('span', { className: 'caption' }, 'Name'),
        element(
          'div',
          { className: 'field' },
          this.name,
          extension && element('span', { className: 'extension' }, extension),
        ),
      ),
      element(
        'div',
        { className: 'row' },
        element('span', { className: 'caption' }, 'Folder'),
        this.path,
        this.mode !== 'open' && tool('New Folder', icons.newFolder, () => this.makeFolder()),
      ),
      this.list,
      this.fault,
      element(
        'div',
        { className: 'buttons' },
        element(
          'button',
          { className: 'main', onclick: () => this.accept() },
          this.options.buttonLabel ?? button,
        ),
        element('button', { onclick: () => dialog.close() }, 'Cancel'),
      ),
    );
  }

  /** A wish can name a folder, a file in it, or only a file. */
  private async begin(wish: string): Promise<void> {
    const { documents, home } = await folders();
    // Only an absolute wish is looked up: a bare name like "Badge" says nothing about a folder.
    const isFolder = isAbsolute(wish) && (await stat(wish))?.kind === 'folder';
    const named = isFolder ? '' : baseName(wish);
    // Some type faster than a disk answers.
    if (this.name.value === '') {
      this.name.value = this.mode === 'save' ? withoutExtension(named, this.allowed) : named;
      this.name.select();
    }
    const wished = isFolder ? wish : isAbsolute(wish) ? folderOf(wish) : null;
    // The first of these that still exists is opened. A remembered folder may have been deleted or
    // its disk removed.
    for (const folder of [wished, localStorage.getItem(this.lastFolder), documents, home])
      if (folder && (await stat(folder))?.kind === 'folder') return this.open(folder);
  }

  /** What was clicked is gone, and a name is typed next. */
  private goTo(folder: string): void {
    this.open(folder);
    this.name.focus();
  }

  /**
   * Keeps the promise of the listing, so that choose() can wait for it. The focus stays where it
   * is, which suits the keys of the list; goTo() moves it to the name.
   */
  private open(folder: string): Promise<void> {
    this.opened = this.show(folder);
    return this.opened;
  }

  private async show(folder: string): Promise<void> {
    this.wanted = folder;
    const listed = callDesktop('list', { path: folder }).then((response) => response.json());
    // A failure becomes a value, so that the check below comes first: a folder that the user has
    // left shows no error either.
    const all: Entry[] | Error = await listed.catch((error) => error);
    // Another computer may answer when the user has long gone elsewhere.
    if (this.wanted !== folder) return;
    if (all instanceof Error) {
      this.fault.textContent = all.message;
      // The old folder is still the one shown, and further steps start from there.
      this.wanted = this.folder;
      return;
    }
    this.folder = folder;
    // What was chosen in the folder before lies there.
    if (this.mode !== 'save' && this.selected.has(this.name.value)) this.name.value = '';
    this.entries = shownEntries(all, this.mode === 'folder' ? 'folders' : this.allowed);
    const others =
      this.mode === 'folder' ? 'There is no folder in here.' : 'There are no such files in here.';
    // Filtered a second time without extensions, to tell a folder that holds only other things
    // from one that is empty.
    this.emptyNote = shownEntries(all, []).length > 0 ? others : 'This folder is empty.';
    this.selected = new Set();
    this.current = -1;
    this.fault.textContent = '';
    await this.drawPath();
    this.drawList();
  }

  private async drawPath(): Promise<void> {
    const { home } = await folders();
    const steps: string[] = [];
    // Collects the folders from the one shown up to home, which has a button of its own. With home
    // at /home/u, the folder /home/u/a/b gives the steps /home/u/a and /home/u/a/b.
    for (let at = this.folder; at !== home; at = folderOf(at)) {
      steps.unshift(at);
      // Outside of home the walk ends at the root, which is its own parent; without this it would
      // never end.
      if (folderOf(at) === at) break;
    }
    this.path.replaceChildren(
      // Memory sticks and shared folders lie beside the user's own.
      tool('Computer', icons.computer, () => this.goTo(rootOf(home))),
      tool('Home', icons.home, () => this.goTo(home)),
      ...steps.flatMap((step) => [
        icon(icons.next, 14),
        element('button', { onclick: () => this.goTo(step) }, baseName(step) || step),
      ]),
    );
  }

  private drawList(): void {
    this.list.replaceChildren(
      ...this.entries.map((entry, index) =>
        element(
          'div',
          {
            id: `entry-${index}`,
            role: 'option',
            className: `${entry.kind}${index === this.current ? ' current' : ''}`,
            'aria-selected': this.selected.has(entry.name),
            // With Shift the range runs from the current entry, which stays the same, so a second
            // click with Shift changes the range instead of adding to it.
            onclick: (event: MouseEvent) =>
              event.shiftKey && this.multiple
                ? this.selectFiles(this.current, index)
                : this.select(index, event.ctrlKey || event.metaKey),
            ondblclick: () => {
              this.enter(entry);
              // Entering a folder redraws the list and the clicked element is gone. When saving,
              // the name is what comes next.
              if (this.mode === 'save') this.name.focus();
            },
          },
          icon(icons[entry.kind]),
          element('span', { className: 'name' }, entry.name),
          element('span', { className: 'date' }, dateText(entry.mtimeMs, Date.now())),
        ),
      ),
    );
    const isEmpty = this.entries.length === 0;
    if (isEmpty) this.list.append(element('div', { className: 'note' }, this.emptyNote));
    // A list to choose from has something in it.
    this.list.role = isEmpty ? 'group' : 'listbox';
    if (this.current < 0) this.list.removeAttribute('aria-activedescendant');
    else this.list.setAttribute('aria-activedescendant', `entry-${this.current}`);
    this.list.querySelector('.current')?.scrollIntoView({ block: 'nearest' });
  }

  /**
   * Makes one entry current and selects it, or with adds switches it on or off. An index outside
   * the list, such as -1 from a search without a hit, changes nothing.
   */
  private select(index: number, adds = false): void {
    const entry = this.entries[index];
    if (!entry) return;
    this.current = index;
    // Where only one can be chosen the set starts empty, so a click with Ctrl replaces the
    // selection or, on the selected entry, clears it.
    const next = new Set(this.multiple && adds ? this.selected : []);
    if (this.selected.has(entry.name) && adds) next.delete(entry.name);
    else next.add(entry.name);
    this.selected = next;
    // A click on a folder leaves the name alone unless folders are chosen: a typed file name
    // survives the way to its folder.
    if (entry.kind === 'file' || this.mode === 'folder')
      this.name.value =
        this.mode === 'save' ? withoutExtension(entry.name, this.allowed) : [...next].join('; ');
    this.drawList();
  }

  /** All files from one entry to another. */
  private selectFiles(from: number, to: number): void {
    // Works in both directions: from 5 to 2 gives entries 2 to 5. Without a current entry, -1, the
    // range begins at the top.
    const range = this.entries.slice(Math.max(0, Math.min(from, to)), Math.max(from, to) + 1);
    const names = range.filter(({ kind }) => kind === 'file').map(({ name }) => name);
    this.selected = new Set(names);
    this.name.value = names.join('; ');
    this.drawList();
  }

  /**
   * A file counts as confirmed at once, with the name that its selection put into the field.
   */
  private enter(entry: Entry): void {
    if (entry.kind === 'folder') this.open(joinPath(this.folder, entry.name));
    else this.accept();
  }

  private handleListKey(event: KeyboardEvent): void {
    const last = this.entries.length - 1;
    // On an empty list last is -1, and select() ignores the index that comes out.
    const moves: Readonly<Record<string, () => void>> = {
      ArrowDown: () => this.select(Math.min(this.current + 1, last)),
      ArrowUp: () => this.select(Math.max(this.current - 1, 0)),
      Home: () => this.select(0),
      End: () => this.select(last),
      Enter: () => this.entries[this.current] && this.enter(this.entries[this.current]),
      Backspace: () => this.open(folderOf(this.folder)),
    };
    const letter = event.key.toLowerCase();
    // Has to come before the search by letter, which leaves out keys pressed with Ctrl or Cmd.
    if (shortcutKey(event) === 'a' && (event.ctrlKey || event.metaKey) && this.multiple)
      this.selectFiles(0, last);
    else if (Object.hasOwn(moves, event.key)) moves[event.key]();
    else if (letter.length === 1 && !event.ctrlKey && !event.metaKey)
      this.select(this.entries.findIndex(({ name }) => name.toLowerCase().startsWith(letter)));
    else return;
    // Reached only by keys that did something here; the others, such as Tab, keep their usual
    // effect.
    event.preventDefault();
  }

  private async makeFolder(): Promise<void> {
    const taken = new Set(this.entries.map((entry) => entry.name));
    let name = 'New Folder';
    // Counts up until the name is free among the entries shown: with "New Folder" and "New Folder
    // 2" there it suggests "New Folder 3".
    for (let number = 2; taken.has(name); number++) name = `New Folder ${number}`;
    const field = element('input', { value: name, 'aria-label': 'Name of the new folder' });
    const row = element('div', { role: 'option', className: 'folder' }, icon(icons.folder), field);
    // Ends the typing in either case. An empty name counts as giving up, and a new folder is
    // opened right away.
    const finish = async (keep: boolean) => {
      row.remove();
      if (!keep || !field.value.trim()) return this.list.focus();
      const path = joinPath(this.folder, field.value.trim());
      try {
        await makeFolder(path);
        await this.open(path);
        this.name.focus();
      } catch (error) {
        this.fault.textContent = (error as Error).message;
      }
    };
    field.addEventListener('keydown', (event) => {
      // The field lies within the list, whose key handler would otherwise take the typed letters
      // for a search and keep them from the field.
      event.stopPropagation();
      if (event.key === 'Enter') finish(true);
      if (event.key !== 'Escape') return;
      // Escape gives up only the new folder; by default it would close a modal dialog as a whole.
      event.preventDefault();
      finish(false);
    });
    this.list.prepend(row);
    this.list.scrollTop = 0;
    field.select();
  }

  /**
   * For Enter, double clicks and the main button alike. An error on the way is shown in the
   * dialog, which stays open.
   */
  private accept(): void {
    this.choose().catch((error: Error) => this.fail(error.message));
  }

  private async choose(): Promise<void> {
    // Noted before waiting, because show() sets the field back when a listing fails. Compared
    // afterwards, the two would be equal and the file would go to the old folder.
    const { wanted } = this;
    await this.opened;
    // The user was on the way to a folder that can't be opened, or has gone elsewhere since.
    if (wanted && wanted !== this.folder) return;
    const typed = this.name.value.trim();
    const several = this.selected.size > 1;
    // With several selected the selection itself counts, since the field shows them joined by "; "
    // and that text is no path.
    const names = several ? [...this.selected] : typed ? [typed] : [];
    const paths = names.map((name) => (isAbsolute(name) ? name : joinPath(this.folder, name)));
    // Without a name the folder shown is the one chosen.
    if (this.mode === 'folder') return this.acceptFolder(paths[0] ?? this.folder);
    if (paths.length === 0) return this.name.focus();
    // A typed folder is entered rather than answered, so a path can be typed in steps.
    if (!several && (await stat(paths[0]))?.kind === 'folder') {
      this.name.value = '';
      return this.open(paths[0]);
    }
    if (this.mode === 'save') return this.acceptSave(completeName(paths[0], this.allowed));
    // One missing file stops the whole choice; no shorter list is answered.
    for (const path of paths) if (!(await stat(path))) return this.fail(`${baseName(path)} was not found.`);
    this.finish(paths);
  }

  /**
   * One key for each first extension, so pictures and designs don't move each other's folder.
   * Without filters the mode takes its place, as in "desktop.lastFolder.folder".
   */
  private get lastFolder(): string {
    return `${LAST_FOLDER}${this.allowed[0] ?? `.${this.mode}`}`;
  }

  private async acceptFolder(path: string): Promise<void> {
    if ((await stat(path))?.kind === 'folder') this.finish([path]);
    else this.fail(`There is no folder ${path}.`);
  }

  /**
   * The folder is checked first, as a typed path can name one that doesn't exist. An existing file
   * is given up only after a question.
   */
  private async acceptSave(path: string): Promise<void> {
    if ((await stat(folderOf(path)))?.kind !== 'folder')
      return this.fail(`There is no folder ${folderOf(path)}.`);
    if (await stat(path)) {
      const { response } = await openDialog(drawMessage, {
        type: 'warning',
        title: `Replace ${baseName(path)}?`,
        message: 'A file of this name exists in the folder. Replacing it loses its content.',
        buttons: ['Replace', 'Cancel'],
        defaultId: 1,
        cancelId: 1,
      });
      // Anything but "Replace", index 0, leads back to this dialog, where another name can be
      // typed.
      if (response !== 0) return;
    }
    this.finish([path]);
  }

  private fail(sentence: string): void {
    this.fault.textContent = sentence;
    this.name.focus();
  }

  private finish(filePaths: readonly string[]): void {
    // A chosen folder is remembered itself; for files it is the folder of the first, which need
    // not be the one shown when a path was typed.
    localStorage.setItem(this.lastFolder, this.mode === 'folder' ? filePaths[0] : folderOf(filePaths[0]));
    this.frame.answer({ canceled: false, filePath: filePaths[0], filePaths });
  }
}

/**
 * Takes off only an extension that the dialog would add again: with .tqc allowed, "Shelf.tqc"
 * becomes "Shelf", while "Shelf.v2" stays whole.
 */
const withoutExtension = (name: string, allowed: readonly string[]): string =>
  allowed.includes(extensionOf(name)) ? stemOf(name) : name;

/**
 * A button that shows only an icon, so its name goes to screen readers and into the tooltip.
 */
const tool = (name: string, paths: string, onclick: () => void): HTMLElement =>
  element('button', { className: 'tool', 'aria-label': name, title: name, onclick }, icon(paths));
