import type { Details, Found, Listing, Platform } from '../messages.ts';
import { ask } from './ask.ts';
import { el } from './elements.ts';
import { type Entry, entriesOf, type Order, sortEntries, visibleEntries } from './entries.ts';
import { FileList } from './fileList.ts';
import { Header } from './header.ts';
import { partsOf } from './parts.ts';
import { Selection } from './selection.ts';

interface FolderViewOptions {
  platform: Platform;
  /** Whether folders are chosen and files only seen, or the other way round. */
  wantsFolders: boolean;
  many: boolean;
  showHidden: boolean;
  extensions: readonly string[];
  /** Another folder is shown. */
  onOpen: () => void;
  /** The user has moved the cursor or chosen other rows. */
  onSelect: () => void;
  /** The rows are others: the folder was read anew, or shows more or less of what it holds. */
  onChange: () => void;
  /** Enter or a double click on a file. */
  onPick: () => void;
}

/** What a folder holds, with its selection, order and filter. */
export class FolderView {
  readonly element: HTMLElement;
  readonly selection: Selection;
  readonly #options: FolderViewOptions;
  readonly #list: FileList;
  readonly #header = new Header((by) => this.#sortBy(by));
  readonly #notice = el('div', { className: 'notice', role: 'status' });
  #folder = '';
  #listing: Listing = { state: 'gone' };
  #entries: Entry[] = [];
  #order: Order = { by: 'name', descending: false };
  #showHidden: boolean;
  #extensions: readonly string[];
  /** The folder asked for last, which is shown as soon as it has been read. */
  #wanted = '';
  #opening: Promise<void> = Promise.resolve();
  /** Counts what was asked for: an answer that comes too late is not shown. */
  #turn = 0;

  constructor(options: FolderViewOptions) {
    this.#options = options;
    this.#showHidden = options.showHidden;
    this.#extensions = options.extensions;
    const { wantsFolders, many } = options;
    this.selection = new Selection({ canChoose: ({ isFolder }) => isFolder === wantsFolders, many });
    this.#list = new FileList({
      platform: options.platform,
      selection: this.selection,
      isDimmed: ({ isFolder }) => wantsFolders && !isFolder,
      readDetails: (entries) => this.#readDetails(entries),
      onSelect: options.onSelect,
      onOpen: (entry) => (entry.isFolder ? void this.enter(entry) : options.onPick()),
    });
    this.#header.show(this.#order);
    // A click beside the rows leaves the keyboard with them.
    this.#notice.addEventListener('mousedown', (event) => event.preventDefault());
    this.element = el(
      'section',
      { className: 'sheet' },
      this.#header.element,
      this.#list.element,
      this.#notice,
    );
  }

  get folder(): string {
    return this.#folder;
  }

  get isRead(): boolean {
    return this.#listing.state === 'listed';
  }

  get showsHidden(): boolean {
    return this.#showHidden;
  }

  set showsHidden(showHidden: boolean) {
    this.#showHidden = showHidden;
    this.#arrange();
  }

  set extensions(extensions: readonly string[]) {
    this.#extensions = extensions;
    this.#arrange();
  }

  focus(): void {
    this.#list.element.focus();
  }

  /** Settles when the folder that was asked for last is shown. */
  get opening(): Promise<void> {
    return this.#opening;
  }

  /** Shows a folder, beginning at the entry of that name; at once when its listing is there. */
  open(found: Found, listing?: Listing): Promise<void> {
    this.#wanted = found.folder;
    this.#opening = this.#read(found, listing);
    return this.#opening;
  }

  reload(): Promise<void> {
    return this.open({ folder: this.#wanted });
  }

  /** Shows the folder around this one, beginning at the one just left. */
  async goUp(): Promise<void> {
    const [parent, left] = partsOf(this.#wanted).slice(-2);
    if (parent && left) await this.open({ folder: parent.folder, name: left.name });
  }

  /** Shows a folder in this one. */
  async enter({ name }: Entry): Promise<void> {
    await this.open({ folder: partsOf(this.#folder, name).at(-1)!.folder });
  }

  /** Leaves no row selected. */
  deselect(): void {
    this.selection.clear();
    this.#list.draw();
    this.#options.onChange();
  }

  async #read({ folder, name }: Found, given?: Listing): Promise<void> {
    const turn = ++this.#turn;
    const late = setTimeout(() => turn === this.#turn && this.#say('Reading the folder…'), 300);
    const isOther = folder !== this.#folder;
    const listing = given ?? (await ask('list', folder));
    const entries = listing.state === 'listed' ? entriesOf(listing, isOther ? [] : this.#entries) : [];
    if (this.#order.by !== 'name') await this.#readDetails(entries, folder);
    clearTimeout(late);
    if (turn !== this.#turn) return;

    this.#folder = folder;
    this.#listing = listing;
    this.#entries = entries;
    if (isOther) this.selection.clear();
    this.#arrange();
    if (isOther) {
      this.#list.element.scrollTop = 0;
      this.#options.onOpen();
    }
    if (name !== undefined) this.#pointAt(name);
  }

  #pointAt(name: string): void {
    const index = this.selection.rows.findIndex((entry) => entry.name === name);
    if (index < 0) return;
    // A folder gets the cursor only: whoever goes up from it has not chosen it.
    if (this.selection.rows[index]!.isFolder) this.selection.pointAt(index);
    else this.selection.goTo(index);
    this.#list.reveal();
    this.#options.onSelect();
  }

  async #sortBy(by: Order['by']): Promise<void> {
    const { by: before, descending } = this.#order;
    // The largest and the latest are what one looks for.
    this.#order = { by, descending: by === before ? !descending : by !== 'name' };
    this.#header.show(this.#order);
    await this.reload();
    this.#list.reveal();
  }

  /** Brings the rows in line with the entries, the filter and the order. */
  #arrange(): void {
    const visible = visibleEntries(this.#entries, {
      extensions: this.#extensions,
      showHidden: this.#showHidden,
    });
    this.selection.show(sortEntries(visible, this.#order));
    this.#list.draw();
    this.#say(...this.#absence());
    this.#options.onChange();
  }

  async #readDetails(entries: readonly Entry[], folder = this.#folder): Promise<void> {
    const details: (Details | null)[] = await ask('details', {
      folder,
      names: entries.map(({ name }) => name),
    });
    for (const [index, entry] of entries.entries()) {
      entry.details = details[index] ?? null;
      entry.isRead = true;
    }
  }

  #say(...lines: string[]): void {
    this.#notice.replaceChildren(...lines.map((line) => el('p', {}, line)));
  }

  /** Why there are no rows, if there are none. */
  #absence(): string[] {
    switch (this.#listing.state) {
      case 'gone':
        return ['This folder is not there any more.'];
      case 'forbidden':
        return ['You have no permission to see this folder.'];
      case 'failed':
        return ['This folder cannot be read.', this.#listing.reason];
    }
    if (this.selection.rows.length > 0) return [];
    if (this.#entries.length === 0) return ['This folder is empty.'];
    return this.#entries.every(({ isHidden }) => isHidden)
      ? ['This folder holds hidden files only.']
      : ['There are no files of this type here.'];
  }
}
