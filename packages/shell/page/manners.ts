import { pressedLetter } from '@corvane/bridge/pressedLetter.ts';
import type { PageNotice } from '../windows/messages.ts';
import { offerEditMenu } from './editMenu.ts';

/** Keys that would call up the browser's own interface, pressed with Ctrl (Cmd on a Mac). */
const browserKeys = new Set('ntpsouhjdlgfr');
/** Keys that do so alone: help, reload, caret browsing. */
const browserFunctionKeys = new Set(['F1', 'F3', 'F5', 'F7']);

/**
 * Makes the page behave as a window of its own and not as a page in a browser. Who develops it keeps the browser's menu
 * and tools.
 */
export function keepManners(notify: (notice: PageNotice) => void, hasDeveloperTools: boolean): void {
  stayHere(notify);
  tellScheme(notify);
  // The close button is asked about first: with this in place the browser turns to the main process.
  addEventListener('beforeunload', (event) => event.preventDefault());
  addEventListener('focus', () => notify({ kind: 'focus' }));
  document.addEventListener('visibilitychange', () =>
    notify({ kind: 'visible', visible: document.visibilityState === 'visible' }),
  );

  addEventListener('keydown', (event) => {
    const command = event.ctrlKey || event.metaKey;
    if (browserFunctionKeys.has(event.key) || (command && browserKeys.has(pressedLetter(event)))) {
      event.preventDefault();
    }
  });
  if (!hasDeveloperTools) {
    hideDeveloperTools();
    offerEditMenu((command) => notify({ kind: 'edit', command }));
  }
  // A file dropped beside every target would otherwise be opened in place of the interface.
  for (const type of ['dragover', 'drop'] as const) {
    addEventListener(type, (event) => {
      if (event.defaultPrevented) return;
      event.preventDefault();
      if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
    });
  }
}

/** What mouse and keyboard do to a page. */
const inputs = ['pointer', 'mouse', 'key']
  .flatMap((device) => [`${device}down`, `${device}up`])
  .concat('click', 'auxclick', 'dblclick', 'contextmenu', 'dragenter', 'dragover', 'drop');

/** Makes a switch that keeps all input from the page, whose own scripts come after this one. */
export function inputHolder(): (isHeld: boolean) => void {
  let held = false;
  for (const type of inputs) {
    addEventListener(
      type,
      (event) => {
        if (!held) return;
        event.stopImmediatePropagation();
        // Prevented, a press of the pointer would take the mouse's events with it until the button is released.
        if (type !== 'pointerdown') event.preventDefault();
      },
      true,
    );
  }
  return (isHeld) => {
    held = isHeld;
  };
}

/** Tells whenever the page chooses between light and dark: the program's other windows follow it. */
function tellScheme(notify: (notice: PageNotice) => void): void {
  // The empty document that a window opens with has its colours from there.
  if (location.protocol === 'data:') return;
  addEventListener('DOMContentLoaded', () => {
    const root = document.documentElement;
    let told = '';
    const tell = () => {
      const { colorScheme } = getComputedStyle(root);
      if (colorScheme === told || (colorScheme !== 'light' && colorScheme !== 'dark')) return;
      told = colorScheme;
      notify({ kind: 'scheme', scheme: colorScheme });
    };
    tell();
    new MutationObserver(tell).observe(root, { attributeFilter: ['class', 'style'] });
  });
}

/** Holds back every navigation to another document; the main process hears where the page wanted to go. */
function stayHere(notify: (notice: PageNotice) => void): void {
  navigation.addEventListener('navigate', (event) => {
    if (event.destination.sameDocument || event.downloadRequest !== null) return;
    event.preventDefault();
    if (event.navigationType === 'reload') notify({ kind: 'reload' });
    else notify({ kind: 'leave', url: event.destination.url });
  });
}

/** Keeps back the keys that open the browser's tools for developers. */
function hideDeveloperTools(): void {
  addEventListener('keydown', (event) => {
    const { key, code, ctrlKey, metaKey, shiftKey, altKey } = event;
    // With Alt, a Mac's keys write something else.
    const isTool = ['KeyI', 'KeyJ', 'KeyC'].includes(code) || 'ijc'.includes(pressedLetter(event) || '-');
    if (key === 'F12' || (isTool && (ctrlKey || metaKey) && (shiftKey || altKey))) event.preventDefault();
  });
}
