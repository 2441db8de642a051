import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ChevronRight } from 'lucide';
import type { Found } from '../messages.ts';
import { ask } from './ask.ts';
import { button, el, icon, makeOneStop } from './elements.ts';
import { partsOf } from './parts.ts';

interface PathBarOptions {
  onOpen: (folder: string) => void;
  /** A path was typed: a folder, or a name in a folder. Null when there is no such thing. */
  onTyped: (found: Found | null) => void;
  /** The user is done with typing and goes back to the list. */
  onLeave: () => void;
}

/** The folder's path: its parts can be pressed, and it can be typed. */
export class PathBar {
  readonly element: HTMLElement;
  readonly #options: PathBarOptions;
  readonly #parts = el('div', { className: 'parts', role: 'group', ariaLabel: 'Path' });
  readonly #field = el('input', { ariaLabel: 'Path', spellcheck: false, autocomplete: 'off', hidden: true });
  #folder = '';

  constructor(options: PathBarOptions) {
    this.#options = options;
    this.element = el('div', { className: 'path-bar' }, this.#parts, this.#field);
    makeOneStop(this.#parts);
    new ResizeObserver(() => this.#showEnd()).observe(this.#parts);
    this.#parts.addEventListener('click', ({ target }) => target === this.#parts && this.edit());
    this.#field.addEventListener('keydown', (event) => this.#press(event));
    this.#field.addEventListener('input', (event) => void this.#complete(event as InputEvent));
    this.#field.addEventListener('blur', () => this.#close());
  }

  show(folder: string): void {
    this.#folder = folder;
    const parts = partsOf(folder);
    const buttons = parts.map((part, index) =>
      button(
        {
          className: 'flat',
          title: visibleName(part.folder),
          tabIndex: index === parts.length - 1 ? 0 : -1,
          ariaCurrent: index === parts.length - 1 ? 'location' : 'false',
          onclick: () => this.#options.onOpen(part.folder),
        },
        visibleName(part.name),
      ),
    );
    this.#parts.replaceChildren(
      ...buttons.flatMap((each, index) => (index === 0 ? [each] : [icon(ChevronRight), each])),
    );
    this.#showEnd();
  }

  #showEnd(): void {
    this.#parts.scrollLeft = this.#parts.scrollWidth;
  }

  /** Lets the user type a path, which can begin with the key just pressed. */
  edit(begin?: string): void {
    this.#parts.hidden = true;
    this.#field.hidden = false;
    this.#field.value = begin ?? this.#folder;
    this.#field.focus();
    if (begin === undefined) this.#field.select();
  }

  #close(): void {
    this.#field.hidden = true;
    this.#parts.hidden = false;
    this.#field.ariaInvalid = 'false';
  }

  #press(event: KeyboardEvent): void {
    const { selectionStart, selectionEnd, value } = this.#field;
    if (event.isComposing) return;
    if (event.key === 'Enter') void this.#go(value);
    else if (event.key === 'Escape') this.#options.onLeave();
    else if (
      event.key === 'Tab' &&
      !event.shiftKey &&
      selectionStart !== selectionEnd &&
      selectionEnd === value.length
    )
      this.#field.setSelectionRange(value.length, value.length);
    else return;
    event.preventDefault();
    event.stopPropagation();
  }

  async #go(typed: string): Promise<void> {
    const found = await ask('find', { folder: this.#folder, typed });
    this.#field.ariaInvalid = String(found === null);
    this.#options.onTyped(found);
  }

  /** Adds the rest of a name that begins as typed, selected, so that typing on replaces it. */
  async #complete({ inputType }: InputEvent): Promise<void> {
    this.#field.ariaInvalid = 'false';
    const { value: typed, selectionEnd } = this.#field;
    if (!inputType.startsWith('insert') || selectionEnd !== typed.length) return;
    const completed = await ask('complete', { folder: this.#folder, typed });
    if (completed === null || this.#field.value !== typed) return;
    this.#field.value = completed;
    this.#field.setSelectionRange(typed.length, completed.length);
  }
}
