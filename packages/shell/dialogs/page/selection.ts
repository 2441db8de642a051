import type { Entry } from './entries.ts';

interface SelectionOptions {
  /** Other rows are no answer; folders among them can be opened. */
  canChoose: (entry: Entry) => boolean;
  many: boolean;
}

/** Which rows of the list are selected, and which one the keyboard is at. */
export class Selection {
  readonly #options: SelectionOptions;
  #rows: readonly Entry[] = [];
  #selected = new Set<Entry>();
  /** Where a selection of several rows began. */
  #anchor: Entry | undefined;
  #cursor: Entry | undefined;

  constructor(options: SelectionOptions) {
    this.#options = options;
  }

  get rows(): readonly Entry[] {
    return this.#rows;
  }

  get cursor(): Entry | undefined {
    return this.#cursor;
  }

  get cursorIndex(): number {
    return this.#cursor ? this.#rows.indexOf(this.#cursor) : -1;
  }

  /** What is selected and can be chosen, in the order of the rows. */
  get chosen(): Entry[] {
    const { canChoose } = this.#options;
    return this.#selected.size > 0 ? this.#rows.filter((entry) => this.has(entry) && canChoose(entry)) : [];
  }

  /** The selected folder that cannot be chosen, only opened. */
  get passage(): Entry | undefined {
    const [entry] = this.#selected;
    return entry && !this.#options.canChoose(entry) ? entry : undefined;
  }

  has(entry: Entry): boolean {
    return this.#selected.has(entry);
  }

  /** Takes other rows; what is still among them stays selected. */
  show(rows: readonly Entry[]): void {
    this.#rows = rows;
    const shown = new Set(rows);
    this.#selected = new Set([...this.#selected].filter((entry) => shown.has(entry)));
    if (this.#cursor && !shown.has(this.#cursor)) this.#cursor = undefined;
    if (this.#anchor && !shown.has(this.#anchor)) this.#anchor = undefined;
  }

  /** Moves the keyboard to a row and leaves the selection; beyond the ends, to the last row there. */
  pointAt(index: number): Entry | undefined {
    this.#cursor = this.#rows[Math.max(0, Math.min(index, this.#rows.length - 1))];
    return this.#cursor;
  }

  /** Moves the keyboard to a row and selects it alone. */
  goTo(index: number): void {
    const entry = this.pointAt(index);
    this.#anchor = entry;
    this.#selected = new Set(entry && (entry.isFolder || this.#options.canChoose(entry)) ? [entry] : []);
  }

  /** Selects all rows from the one where the selection began. */
  extendTo(index: number): void {
    if (!this.#options.many || !this.#anchor) {
      this.goTo(index);
      return;
    }
    this.pointAt(index);
    const [from = 0, to = 0] = [this.#rows.indexOf(this.#anchor), this.cursorIndex].sort((a, b) => a - b);
    this.#selected = new Set(this.#rows.slice(from, to + 1).filter(this.#options.canChoose));
  }

  /** Selects a row beside the others, or no longer. */
  toggle(index: number): void {
    if (!this.#options.many) {
      this.goTo(index);
      return;
    }
    const entry = this.pointAt(index);
    const others = this.chosen;
    this.#anchor = entry;
    this.#selected = new Set(others);
    if (entry && !this.#selected.delete(entry) && this.#options.canChoose(entry)) this.#selected.add(entry);
  }

  selectAll(): void {
    if (this.#options.many) this.#selected = new Set(this.#rows.filter(this.#options.canChoose));
  }

  clear(): void {
    this.#selected.clear();
    this.#cursor = undefined;
    this.#anchor = undefined;
  }
}
