/*
 * Shows the side list of places as buttons and passes the folder of a pressed one to `onOpen`.
 * `fill` replaces the buttons, keyed by folder, and `mark` highlights the current one. The marked
 * folder is remembered, so the two can be called in either order.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Clock, Download, FileText, HardDrive, House, type IconNode, Image, Monitor, Server } from 'lucide';
import type { Place } from '../messages.ts';
import { button, el, icon, makeOneStop } from './elements.ts';

const icons: Record<Place['kind'], IconNode> = {
  recent: Clock,
  home: House,
  desktop: Monitor,
  documents: FileText,
  downloads: Download,
  pictures: Image,
  computer: Server,
  volume: HardDrive,
};

/** The folders at the side, from which most ways begin. */
export class Places {
  readonly element = el('nav', { className: 'places', ariaLabel: 'Places' });
  readonly #onOpen: (folder: string) => void;
  #buttons = new Map<string, HTMLButtonElement>();
  #folder = '';

  constructor(onOpen: (folder: string) => void) {
    this.#onOpen = onOpen;
    makeOneStop(this.element);
  }

  fill(places: readonly Place[]): void {
    // Of two places with the same folder, only the later one keeps a button, since the folder is
    // the key.
    this.#buttons = new Map(
      places.map(({ kind, name, folder }) => [
        folder,
        button(
          { className: 'flat', title: visibleName(folder), onclick: () => this.#onOpen(folder) },
          icon(icons[kind]),
          el('span', {}, visibleName(name)),
        ),
      ]),
    );
    this.element.replaceChildren(...this.#buttons.values());
    this.mark(this.#folder);
  }

  /** Marks the place that is shown now, if it is one of them. */
  mark(shown: string): void {
    this.#folder = shown;
    // When no place matches, the first button takes the tab stop, so that the list can still be
    // reached by keyboard.
    const stop = this.#buttons.get(shown) ?? this.#buttons.values().next().value;
    for (const [folder, each] of this.#buttons) {
      each.ariaCurrent = String(folder === shown);
      each.tabIndex = each === stop ? 0 : -1;
    }
  }
}
