/*
 * Runs the page in which the user picks files or folders, or names a file to save. The folder view
 * holds the open folder and the selection, and the rest follows it: its callbacks bring the path
 * bar, places, name field, buttons and status in line. Places, typed paths and new folders lead
 * back into the view through #goTo. The accepting button, Enter and a pick in the view all end in
 * #answer, which enters a folder, saves, or sends the chosen names to the main process. That
 * process settles the dialog; a refusal leaves the page open with its reason shown.
 */
import { pressedLetter } from '@corvane/bridge/pressedLetter.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ArrowUp, Eye, FolderPlus } from 'lucide';
import type { ChooserContent, FileFilter, Found } from '../messages.ts';
import { ask } from './ask.ts';
import { button, el, icon, isCommand } from './elements.ts';
import { filterField } from './filterField.ts';
import { FolderView } from './folderView.ts';
import { NameField } from './nameField.ts';
import { partsOf } from './parts.ts';
import { PathBar } from './pathBar.ts';
import { Places } from './places.ts';
import { answerRow, askForFolder, askToReplace } from './questions.ts';
import { showWindow } from './showWindow.ts';

const text = {
  selected: (count: number) => `${count.toLocaleString()} selected`,
  items: (count: number) => (count === 1 ? '1 item' : `${count.toLocaleString()} items`),
  folder: (name: string) => `Folder: ${name}`,
};

/** A page that lets the user choose files or folders, or name a file to save. */
export class Chooser {
  readonly #content: ChooserContent;
  readonly #saves: boolean;
  readonly #wantsFolders: boolean;
  readonly #view: FolderView;
  readonly #places = new Places((folder) => this.#goTo({ folder }));
  readonly #pathBar = new PathBar({
    onOpen: (folder) => this.#goTo({ folder }),
    onTyped: (found) => (found ? this.#goTo(found) : this.#refuse('There is nothing at this path.')),
    onLeave: () => {
      this.#refuse('');
      this.#focus();
    },
  });
  readonly #nameField = new NameField({
    onInput: () => this.#update(),
    // From here on the name counts, and not a folder that was about to be opened.
    onFocus: () => this.#view.deselect(),
  });
  readonly #problem = el('p', { className: 'problem', role: 'alert' });
  readonly #status = el('p', { className: 'status', role: 'status' });
  readonly #accept = button({ className: 'primary', onclick: () => this.#answer() });
  readonly #up = button({ className: 'flat', title: 'Up', onclick: () => this.#view.goUp() }, icon(ArrowUp));
  readonly #hidden = button(
    { className: 'flat', title: 'Hidden files', onclick: () => this.#toggleHidden() },
    icon(Eye),
  );
  #filter: FileFilter | undefined;
  /**
   * True from the press until #answer has finished, which includes the question whether to replace
   * a file.
   */
  #isAnswering = false;

  constructor(content: ChooserContent) {
    const { platform, select, filters, showHidden, start, places, listing } = content;
    this.#content = content;
    this.#saves = select === 'save';
    this.#wantsFolders = select === 'folder' || select === 'folders';
    // Undefined when the caller gave no filters; the view and the save request then get an empty
    // list of extensions.
    this.#filter = filters[0];
    this.#view = new FolderView({
      platform,
      wantsFolders: this.#wantsFolders,
      many: select === 'files' || select === 'folders',
      showHidden,
      extensions: this.#filter?.extensions ?? [],
      onOpen: () => this.#opened(),
      onSelect: () => this.#selected(),
      onChange: () => this.#update(),
      onPick: () => this.#answer(),
    });
    document.body.append(this.#build());
    addEventListener('keydown', (event) => this.#press(event));
    // A reason that was shown speaks of the old input, so typing in any field clears it.
    addEventListener('input', () => this.#refuse(''));
    // Files may have come or gone while the user was elsewhere.
    addEventListener('blur', () => addEventListener('focus', () => this.#view.reload(), { once: true }));

    // The main process waits half a second for the places before it fills the page. When they took
    // longer they are missing here, and the page asks for them itself.
    if (places) this.#places.fill(places);
    else void ask('places').then((found) => this.#places.fill(found));
    if (this.#saves) this.#nameField.name = start.name ?? '';
    this.#focus();
    void showWindow(580);
    // When saving, the proposed name may belong to no file yet, so it goes to the name field and
    // the view gets the folder alone.
    void this.#view.open(this.#saves ? { folder: start.folder } : start, listing);
  }

  #build(): HTMLElement {
    const { platform, message, filters } = this.#content;
    const cancel = button({ onclick: () => ask('cancel') }, 'Cancel');
    const newFolder = button(
      { className: 'flat', title: 'New folder', onclick: () => this.#makeFolder() },
      icon(FolderPlus),
    );
    // #press tests the same condition for the keyboard shortcut, so the two must change together.
    const mayMakeFolder = this.#saves || this.#wantsFolders;
    const filter = filterField(filters, (picked) => this.#pickFilter(picked));
    return el(
      'main',
      { className: 'chooser' },
      ...(message ? [el('p', { className: 'message' }, message)] : []),
      el(
        'div',
        { className: 'toolbar' },
        this.#up,
        this.#pathBar.element,
        ...(mayMakeFolder ? [newFolder] : []),
        this.#hidden,
      ),
      this.#places.element,
      this.#view.element,
      el(
        'footer',
        {},
        ...(this.#saves ? [this.#nameField.element] : []),
        ...(filter ? [filter] : []),
        this.#problem,
        this.#status,
        answerRow(platform, this.#accept, cancel),
      ),
    );
  }

  /**
   * The name is written after the view has opened, because #selected may put a selected file's
   * name into the field meanwhile. Without a name, as after making a folder, the field keeps what
   * the user typed.
   */
  async #goTo({ folder, name }: Found): Promise<void> {
    await this.#view.open(name === undefined ? { folder } : { folder, name });
    if (this.#saves && name !== undefined) this.#nameField.name = name;
    this.#focus();
  }

  /** Gives the keyboard to what the user is here for. */
  #focus(): void {
    if (this.#saves) this.#nameField.focus();
    else this.#view.focus();
  }

  #opened(): void {
    const { folder } = this.#view;
    this.#pathBar.show(folder);
    this.#places.mark(folder);
    // A path of a single part is a root, with nothing above it.
    this.#up.disabled = partsOf(folder).length < 2;
    this.#refuse('');
  }

  #selected(): void {
    const [file] = this.#view.selection.chosen;
    // With nothing chosen the field keeps its text, so deselecting does not wipe a typed name.
    if (this.#saves && file) this.#nameField.name = file.name;
    this.#refuse('');
    this.#update();
  }

  /** Brings the buttons and the status in line with what is selected. */
  #update(): void {
    const { selection, isRead, folder, showsHidden } = this.#view;
    const { passage, chosen, rows } = selection;
    this.#hidden.ariaPressed = String(showsHidden);
    // A passage is a selected entry that the button would enter instead of answering with it,
    // hence the other label.
    this.#accept.textContent = passage ? 'Open' : this.#content.buttonLabel;

    if (this.#saves) {
      this.#accept.disabled = !passage && this.#nameField.name === '';
    } else if (this.#wantsFolders) {
      // With nothing chosen the open folder itself is the answer, so the button needs no
      // selection, but the folder must have been read.
      this.#accept.disabled = !isRead;
      const name = chosen[0]?.name ?? partsOf(folder).at(-1)!.name;
      this.#status.textContent =
        chosen.length > 1 ? text.selected(chosen.length) : text.folder(visibleName(name));
    } else {
      // Of 12 rows with none chosen, the status says "12 items" and the button is disabled; with 3
      // chosen it says "3 selected".
      this.#accept.disabled = !passage && chosen.length === 0;
      this.#status.textContent = chosen.length > 0 ? text.selected(chosen.length) : text.items(rows.length);
    }
  }

  #refuse(reason: string): void {
    this.#problem.textContent = reason;
  }

  #toggleHidden(): void {
    this.#view.showsHidden = !this.#view.showsHidden;
  }

  #pickFilter(filter: FileFilter): void {
    // Looks for the old filter's extension, so this must run before #filter is replaced. Going
    // from "md" to "txt", "report.md" is cut by two characters to "report." and becomes
    // "report.txt". A name without the old extension stays as it is, as does any name when the new
    // filter is "*".
    const before = this.#filter?.extensions.find((extension) =>
      this.#nameField.name.endsWith(`.${extension}`),
    );
    const [extension] = filter.extensions;
    if (this.#saves && before && extension !== '*')
      this.#nameField.name = `${this.#nameField.name.slice(0, -before.length)}${extension}`;
    this.#filter = filter;
    this.#view.extensions = filter.extensions;
  }

  #makeFolder(): void {
    askForFolder(this.#content.platform, async (name) => {
      // A folder may still be opening; the new one belongs in that, not in the one being left.
      await this.#view.opening;
      const made = await ask('makeFolder', { folder: this.#view.folder, name });
      if ('refused' in made) return made.refused;
      await this.#goTo(made);
      return undefined;
    });
  }

  /** What the accepting button does; once at a time, however often it is pressed. */
  async #answer(): Promise<void> {
    if (this.#isAnswering) return;
    this.#isAnswering = true;
    try {
      // The folder on its way is the one that is meant.
      await this.#view.opening;
      const { folder, selection } = this.#view;
      // Enter and a pick in the view come here without the button, so its state is tested here,
      // and after the wait, as opening a folder can change it.
      if (this.#accept.disabled) return;
      if (selection.passage) await this.#view.enter(selection.passage);
      else if (this.#saves) await this.#save();
      else await ask('choose', { folder, names: selection.chosen.map(({ name }) => name) });
    } finally {
      this.#isAnswering = false;
    }
  }

  /**
   * Runs first without leave to replace. When the file exists and the user agrees, it calls itself
   * once more with `replace` set; when the user declines, the chooser stays as it was.
   */
  async #save(replace = false): Promise<void> {
    const { platform, start } = this.#content;
    const { name } = this.#nameField;
    // A backslash separates folders on Windows alone; elsewhere it is an ordinary character of a
    // name.
    if (name === '~' || (platform === 'windows' ? /[/\\]/ : /\//).test(name)) {
      const found = await ask('find', { folder: this.#view.folder, typed: name });
      if (!found) return this.#refuse('There is no such folder.');
      // A found name overrides the proposed one. If "../notes" is a folder and "report.txt" was
      // proposed, the view opens that folder and the field says "report.txt" again.
      await this.#goTo({ name: start.name ?? '', ...found });
      // The text named a folder, so nothing is saved until the user accepts again. Otherwise the
      // field now holds the bare name, and saving goes on in the folder just opened.
      if (found.name === undefined) return;
    }
    const extensions = this.#filter?.extensions ?? [];
    const reply = await ask('save', {
      folder: this.#view.folder,
      name: this.#nameField.name,
      extensions,
      replace,
    });
    if (reply === 'saved') return;
    if ('refused' in reply) this.#refuse(reply.refused);
    else if (await askToReplace(reply.exists, platform)) await this.#save(true);
  }

  #press(event: KeyboardEvent): void {
    const { key, target, altKey, shiftKey, metaKey } = event;
    // Enter may be finishing a composed character, and an open question on the page has its own
    // use for Enter and Escape.
    if (event.isComposing || document.querySelector('dialog[open]')) return;
    const command = isCommand(event, this.#content.platform);
    const letter = command ? pressedLetter(event) : '';
    // Fields need Backspace, "/" and "~" for typing, so the chain below stops for them before
    // those keys but after the shortcuts.
    const isInField = target instanceof HTMLElement && target.matches('input, select');
    if (key === 'Escape') void ask('cancel');
    else if (key === 'Enter' && (command || !(target instanceof HTMLButtonElement))) void this.#answer();
    else if (letter === 'l') this.#pathBar.edit();
    else if (letter === 'h' || (metaKey && shiftKey && key === '.')) this.#toggleHidden();
    else if (letter === 'r' || key === 'F5') void this.#view.reload();
    else if (letter === 'n' && shiftKey && (this.#saves || this.#wantsFolders)) this.#makeFolder();
    else if (key === 'ArrowUp' && (altKey || metaKey)) void this.#view.goUp();
    else if (isInField) return;
    else if (key === 'Backspace') void this.#view.goUp();
    else if (key === '/' || key === '~') this.#pathBar.edit(key);
    else return;
    // Reached by handled keys alone. Enter on a focused button returns earlier, so the browser
    // still presses that button.
    event.preventDefault();
  }
}
