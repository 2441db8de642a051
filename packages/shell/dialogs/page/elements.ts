import { createElement, type IconNode } from 'lucide';
import type { Platform } from '../messages.ts';

type Properties<Tag extends keyof HTMLElementTagNameMap> = Partial<HTMLElementTagNameMap[Tag]>;

/** Makes an element with these properties and children. Text stays text, whatever it holds. */
export function el<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Properties<Tag> = {},
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const element = Object.assign(document.createElement(tag), properties);
  element.append(...children);
  return element;
}

/** A button that shows a text, an icon or both. */
export function button(properties: Properties<'button'>, ...children: (Node | string)[]): HTMLButtonElement {
  return el('button', { type: 'button', ...properties }, ...children);
}

export function icon(node: IconNode): SVGElement {
  return createElement(node, { class: 'icon', 'aria-hidden': 'true' });
}

/** Whether the key that makes commands on this system is held down. */
export function isCommand({ ctrlKey, metaKey }: MouseEvent | KeyboardEvent, platform: Platform): boolean {
  return platform === 'mac' ? metaKey : ctrlKey;
}

/** The buttons that answer a dialog. */
export function buttonRow(...buttons: HTMLButtonElement[]): HTMLElement {
  const row = el('div', { className: 'buttons' }, ...buttons);
  walkByArrows(row);
  return row;
}

/** Lets the arrow keys walk through the buttons of a group. */
function walkByArrows(group: HTMLElement): void {
  const steps: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };
  group.addEventListener('keydown', (event) => {
    const step = steps[event.key];
    if (!step || event.altKey || event.ctrlKey || event.metaKey) return;
    const buttons = [...group.querySelectorAll('button')];
    buttons[buttons.indexOf(event.target as HTMLButtonElement) + step]?.focus();
    event.preventDefault();
    event.stopPropagation();
  });
}

/** Makes a group of buttons a single stop of the Tab key, at the button used last. */
export function makeOneStop(group: HTMLElement): void {
  walkByArrows(group);
  group.addEventListener('focusin', ({ target }) => {
    for (const each of group.querySelectorAll('button')) each.tabIndex = each === target ? 0 : -1;
  });
}
