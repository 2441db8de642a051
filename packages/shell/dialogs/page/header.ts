/*
 * Builds one button per column and hands a press to `onSort` without changing anything itself. The
 * buttons take on a new order only when the owner calls `show` with it.
 */
import { ChevronUp } from 'lucide';
import { button, el, icon } from './elements.ts';
import type { Order } from './entries.ts';

const columns = { name: 'Name', size: 'Size', modified: 'Modified' } as const;

/** The heads of the list's columns; pressing one sorts by it, and once more the other way round. */
export class Header {
  readonly element: HTMLElement;
  readonly #buttons: [Order['by'], HTMLButtonElement][];

  constructor(onSort: (by: Order['by']) => void) {
    this.#buttons = (Object.keys(columns) as Order['by'][]).map((by) => [
      by,
      button({ className: `flat ${by}`, onclick: () => onSort(by) }, columns[by], icon(ChevronUp)),
    ]);
    this.element = el('div', { className: 'header' }, ...this.#buttons.map(([, each]) => each));
  }

  show({ by, descending }: Order): void {
    for (const [column, each] of this.#buttons) {
      // With size descending, the size button gets `descending` and the label "Size, descending",
      // while the others go back to their plain names.
      const order = column !== by ? '' : descending ? 'descending' : 'ascending';
      each.dataset.order = order;
      each.ariaLabel = order ? `${columns[column]}, ${order}` : columns[column];
    }
  }
}
