import { visibleName } from '@corvane/bridge/visibleText.ts';
import { el } from './elements.ts';

/** Where the name of the file to save is written. */
export class NameField {
  readonly element: HTMLElement;
  readonly #input = el('input', { id: 'name', spellcheck: false, autocomplete: 'off' });
  #given = '';

  constructor({ onInput, onFocus }: { onInput: () => void; onFocus: () => void }) {
    this.element = el('label', { className: 'name-field' }, el('span', {}, 'Name'), this.#input);
    this.#input.addEventListener('input', onInput);
    this.#input.addEventListener('focus', onFocus);
  }

  /** The name as given, unless the user has changed it: the field itself cannot hold every character. */
  get name(): string {
    return this.#input.value === visibleName(this.#given) ? this.#given : this.#input.value;
  }

  set name(name: string) {
    this.#given = name;
    this.#input.value = visibleName(name);
  }

  /** Gives the field the keyboard, ready for another name with the same extension. */
  focus(): void {
    const end = this.#input.value.lastIndexOf('.');
    this.#input.focus();
    this.#input.setSelectionRange(0, end > 0 ? end : this.#input.value.length);
  }
}
