/*
 * Asks two questions in modal dialogs over the page: whether to overwrite a file, and what to call
 * a new folder. Both go through `openDialog`, which removes a dialog from the page once it closes,
 * and `answerRow`, which orders the buttons. The first question answers through a promise, while
 * the second calls `make` on each submit until a name is accepted.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { Platform } from '../messages.ts';
import { button, buttonRow, el } from './elements.ts';

/** The accepting and the declining button, in the order of the system. */
export function answerRow(
  platform: Platform,
  accept: HTMLButtonElement,
  decline: HTMLButtonElement,
): HTMLElement {
  return platform === 'windows' ? buttonRow(accept, decline) : buttonRow(decline, accept);
}

/** Asks over the chooser whether a file is to be replaced. */
export function askToReplace(name: string, platform: Platform): Promise<boolean> {
  return new Promise((resolve) => {
    const replace = button({ onclick: () => dialog.close('replace') }, 'Replace');
    const cancel = button({ className: 'primary', autofocus: true, onclick: () => dialog.close() }, 'Cancel');
    const dialog = openDialog(
      el('h1', {}, `Replace “${visibleName(name)}”?`),
      el('p', {}, 'A file with this name is there already. Replacing it overwrites what it holds.'),
      answerRow(platform, replace, cancel),
    );
    // Cancel and the Escape key close the dialog without setting a return value, so both resolve
    // to false and the promise settles however the dialog ends.
    dialog.addEventListener('close', () => resolve(dialog.returnValue === 'replace'));
  });
}

/** Asks for the name of a new folder until `make` has made it; it answers what speaks against a name. */
export function askForFolder(platform: Platform, make: (name: string) => Promise<string | undefined>): void {
  const field = el('input', {
    value: 'New Folder',
    ariaLabel: 'Name',
    spellcheck: false,
    autocomplete: 'off',
  });
  const problem = el('p', { className: 'problem', role: 'alert' });
  const create = el('button', { type: 'submit', className: 'primary' }, 'Create');
  const cancel = button({ onclick: () => dialog.close() }, 'Cancel');
  const form = el(
    'form',
    {
      async onsubmit(event) {
        // Otherwise the browser would submit the form itself and navigate away from the page.
        event.preventDefault();
        // While `make` runs, neither a second press nor Enter can submit the name again.
        create.disabled = true;
        const refused = await make(field.value);
        create.disabled = false;
        if (refused === undefined) dialog.close();
        else problem.textContent = refused;
      },
    },
    el('h1', {}, 'New folder'),
    field,
    problem,
    answerRow(platform, create, cancel),
  );
  const dialog = openDialog(form);
  // Typing then replaces the suggested name at once.
  field.select();
}

function openDialog(...children: Node[]): HTMLDialogElement {
  const dialog = el('dialog', {}, ...children);
  document.body.append(dialog);
  dialog.addEventListener('close', () => dialog.remove());
  dialog.showModal();
  return dialog;
}
