import { pressedLetter } from '@corvane/bridge/pressedLetter.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { File, Folder } from 'lucide';
import type { Platform } from '../messages.ts';
import { el, icon, isCommand } from './elements.ts';
import { type Entry, findTyped } from './entries.ts';
import { dateText, sizeText } from './format.ts';
import type { Selection } from './selection.ts';

interface FileListOptions {
  platform: Platform;
  selection: Selection;
  /** Whether the entry is there only to be seen. */
  isDimmed: (entry: Entry) => boolean;
  /** Brings the entries' sizes and dates up to date. */
  readDetails: (entries: readonly Entry[]) => Promise<void>;
  /** The user has moved the cursor or chosen other rows. */
  onSelect: () => void;
  /** Enter or a double click on a row. */
  onOpen: (entry: Entry) => void;
}

const rowHeight = 28;
/** Rows kept ready beyond the edges, so that scrolling shows no gap. */
const margin = 8;
/** After this pause, in milliseconds, typed letters begin a new name. */
const typingPause = 1000;

/** The rows of a folder. Only those in view are elements of the page, so a folder may hold very many. */
export class FileList {
  readonly element: HTMLElement;
  readonly #options: FileListOptions;
  readonly #space = el('div', { className: 'rows' });
  /** Each element shows every so-many-th row. */
  #elements: RowElement[] = [];
  #isReading = false;
  #typed = '';
  #typedAt = 0;

  constructor(options: FileListOptions) {
    this.#options = options;
    this.element = el(
      'div',
      { className: 'list', tabIndex: 0, role: 'listbox', ariaLabel: 'Files' },
      this.#space,
    );
    this.element.addEventListener('scroll', () => this.draw());
    this.element.addEventListener('keydown', (event) => this.#press(event));
    this.#space.addEventListener('mousedown', (event) => this.#click(event));
    this.#space.addEventListener('dblclick', (event) => this.#open(this.#indexAt(event)));
    new ResizeObserver(() => this.draw()).observe(this.element);
  }

  /** Shows the selection's rows as they are now. */
  draw(): void {
    const { rows, cursorIndex } = this.#options.selection;
    const { scrollTop, clientHeight } = this.element;
    this.#space.style.height = `${rows.length * rowHeight}px`;
    const count = Math.min(Math.ceil(clientHeight / rowHeight) + 2 * margin, rows.length);
    const first = Math.max(0, Math.min(Math.floor(scrollTop / rowHeight) - margin, rows.length - count));
    if (this.#elements.length !== count) {
      this.#elements = Array.from({ length: count }, () => new RowElement());
      this.#space.replaceChildren(...this.#elements.map(({ element }) => element));
    }
    for (let index = first; index < first + count; index++) {
      this.#elements[index % count]!.show(rows[index]!, index, rows.length, this.#options);
    }
    const cursorShown = cursorIndex >= first && cursorIndex < first + count;
    this.element.setAttribute('aria-activedescendant', cursorShown ? `row-${cursorIndex}` : '');
    void this.#readDetails(rows.slice(first, first + count));
  }

  /** Moves the list so that the row with the cursor can be seen. */
  reveal(): void {
    const { cursorIndex } = this.#options.selection;
    const { scrollTop, clientHeight } = this.element;
    const top = Math.max(cursorIndex, 0) * rowHeight;
    if (top < scrollTop) this.element.scrollTop = top;
    else if (top + rowHeight > scrollTop + clientHeight)
      this.element.scrollTop = top + rowHeight - clientHeight;
    this.draw();
  }

  /** Asks for the sizes and dates that are missing in view; one request at a time keeps up with fast scrolling. */
  async #readDetails(entries: readonly Entry[]): Promise<void> {
    const missing = entries.filter(({ isRead }) => !isRead);
    if (this.#isReading || missing.length === 0) return;
    this.#isReading = true;
    await this.#options.readDetails(missing);
    this.#isReading = false;
    this.draw();
  }

  #indexAt({ clientY }: MouseEvent): number {
    return Math.floor((clientY - this.#space.getBoundingClientRect().top) / rowHeight);
  }

  #click(event: MouseEvent): void {
    const { selection, platform } = this.#options;
    const index = this.#indexAt(event);
    if (event.shiftKey) selection.extendTo(index);
    else if (isCommand(event, platform)) selection.toggle(index);
    else selection.goTo(index);
    this.#changed();
  }

  #press(event: KeyboardEvent): void {
    const { selection, platform } = this.#options;
    const command = isCommand(event, platform);
    const cursor = selection.cursorIndex;
    const page = Math.max(1, Math.floor(this.element.clientHeight / rowHeight) - 1);
    const targets: Record<string, number> = {
      ArrowDown: cursor + 1,
      ArrowUp: cursor < 0 ? selection.rows.length - 1 : cursor - 1,
      PageDown: cursor + page,
      PageUp: cursor - page,
      Home: 0,
      End: selection.rows.length - 1,
    };
    const target = event.altKey || event.metaKey ? undefined : targets[event.key];
    if (target !== undefined && event.ctrlKey) selection.pointAt(target);
    else if (target !== undefined && event.shiftKey) selection.extendTo(target);
    else if (target !== undefined) selection.goTo(target);
    else if (event.key === 'Enter' && !command && cursor >= 0 && selection.chosen.length < 2)
      this.#open(cursor);
    else if (command && pressedLetter(event) === 'a') selection.selectAll();
    else if (event.key === ' ' && !this.#isTyping(event)) selection.toggle(cursor);
    else if (/^[^/~]$/u.test(event.key) && !command && !event.altKey) this.#type(event);
    else return;
    event.preventDefault();
    event.stopPropagation();
    this.#changed();
  }

  #isTyping({ timeStamp }: Event): boolean {
    return timeStamp - this.#typedAt < typingPause;
  }

  /** Goes to the name that begins with the letters typed in one go. */
  #type(event: KeyboardEvent): void {
    this.#typed = (this.#isTyping(event) ? this.#typed : '') + event.key;
    this.#typedAt = event.timeStamp;
    const { selection } = this.#options;
    const found = findTyped(selection.rows, this.#typed, Math.max(selection.cursorIndex, 0));
    if (found >= 0) selection.goTo(found);
  }

  #open(index: number): void {
    const entry = this.#options.selection.rows[index];
    if (entry && !this.#options.isDimmed(entry)) this.#options.onOpen(entry);
  }

  #changed(): void {
    this.reveal();
    this.#options.onSelect();
  }
}

/** One row, which shows another entry whenever the list moves. */
class RowElement {
  readonly #symbols = { folder: icon(Folder), file: icon(File) };
  readonly #start = el('span', { className: 'start' });
  readonly #end = el('span', { className: 'end' });
  readonly #size = el('span', { className: 'size' });
  readonly #date = el('span', { className: 'date' });
  readonly #name = el('span', { className: 'name' }, this.#symbols.folder, this.#start, this.#end);
  readonly element = el('div', { role: 'option' }, this.#name, this.#size, this.#date);

  show(entry: Entry, index: number, count: number, { selection, isDimmed, platform }: FileListOptions): void {
    const { name, isFolder, isHidden, details } = entry;
    const isCursor = selection.cursor === entry;
    const { element } = this;
    const shown = visibleName(name);
    const [, start = shown, end = ''] = splitName.exec(shown) ?? [];
    element.id = `row-${index}`;
    element.className = `row${isHidden ? ' hidden-file' : ''}${isDimmed(entry) ? ' dimmed' : ''}${isCursor ? ' cursor' : ''}`;
    element.style.top = `${index * rowHeight}px`;
    element.title = end && shown;
    element.ariaSelected = String(selection.has(entry));
    element.ariaPosInSet = String(index + 1);
    element.ariaSetSize = String(count);
    this.#name.firstChild!.replaceWith(isFolder ? this.#symbols.folder : this.#symbols.file);
    this.#start.textContent = start;
    this.#end.textContent = end;
    const size = details && !isFolder ? sizeText(details.size, platform) : '';
    const date = details ? dateText(details.modified) : '';
    this.#size.textContent = size;
    this.#date.textContent = date;
    element.ariaLabel = [shown, size, date].filter(Boolean).join(', ');
  }
}

/** The end of a long name stays in view when the middle must go: it often tells files apart. */
const splitName = /^(.{24,}?)([ -~]{1,12})$/su;
