import type { EditCommand } from '../windows/messages.ts';

const labels: Record<EditCommand, string> = {
  cut: 'Cut',
  copy: 'Copy',
  paste: 'Paste',
  selectAll: 'Select all',
};

const style = `
  :host { all: initial; color-scheme: inherit; position: fixed; inset: 0; margin: 0; width: auto; height: auto; border: 0; padding: 0;
    background: none; pointer-events: auto; }
  [role=menu] { position: absolute; min-width: 132px; padding: 4px; border-radius: 8px; user-select: none;
    font: 13px/20px "IBM Plex Sans Variable", system-ui, sans-serif; color: light-dark(#172023, #e6ecec);
    background: light-dark(#ffffff, #222b2f); border: 1px solid light-dark(#dae0e0, #2a3438);
    box-shadow: 0 8px 24px light-dark(rgb(23 32 35 / 0.16), rgb(0 0 0 / 0.5)); }
  [role=menuitem] { padding: 4px 10px; border-radius: 5px; cursor: default; }
  [role=menuitem].chosen { background: light-dark(#e3e8e8, #2b353a); }
  [role=menuitem][aria-disabled=true] { opacity: 0.45; }
`;

/**
 * Gives text its own menu for the right mouse button, in place of the browser's, which also offers what belongs to a
 * browser. The main process does what is chosen, as only it can paste.
 */
export function offerEditMenu(edit: (command: EditCommand) => void): void {
  let close: (() => void) | undefined;
  addEventListener('contextmenu', (event) => {
    // Only the user opens it: with it, a script could read the clipboard.
    if (event.defaultPrevented || !event.isTrusted) return;
    event.preventDefault();
    close?.();
    const offered = offersFor(event.composedPath()[0]);
    if (offered) close = openMenu(event, offered, edit);
  });
}

type Offers = Partial<Record<EditCommand, boolean>>;

/** The commands for what was clicked, and whether each can be used now; nothing where there is no text. */
function offersFor(target: EventTarget | undefined): Offers | undefined {
  const hasMarked = getSelection()?.isCollapsed === false;
  if (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) {
    // Numbers have a selection, too, but do not tell.
    const isMarked = target.selectionStart === null || target.selectionStart !== target.selectionEnd;
    const isWritable = !target.readOnly && !target.disabled;
    const canCopy = isMarked && target.type !== 'password';
    return { cut: canCopy && isWritable, copy: canCopy, paste: isWritable, selectAll: target.value !== '' };
  }
  if (target instanceof HTMLElement && target.isContentEditable)
    return { cut: hasMarked, copy: hasMarked, paste: true, selectAll: true };
  return hasMarked ? { copy: true } : undefined;
}

/** Shows the menu at the pointer; the focus stays in the field. Answers how to close it. */
function openMenu(at: MouseEvent, offers: Offers, edit: (command: EditCommand) => void): () => void {
  const host = document.createElement('div');
  host.popover = 'manual';
  const menu = document.createElement('div');
  menu.role = 'menu';
  menu.ariaLabel = 'Edit';
  const items = (Object.keys(offers) as EditCommand[]).map((command) => {
    const item = document.createElement('div');
    item.role = 'menuitem';
    item.ariaDisabled = String(!offers[command]);
    item.textContent = labels[command];
    item.dataset.command = command;
    return item;
  });
  menu.append(...items);
  const root = host.attachShadow({ mode: 'closed' });
  const sheet = document.createElement('style');
  sheet.textContent = style;
  root.append(sheet, menu);

  const usable = items.filter(({ ariaDisabled }) => ariaDisabled === 'false');
  let chosen: HTMLDivElement | undefined;
  const choose = (item: HTMLDivElement | undefined) => {
    chosen = item;
    for (const each of items) each.classList.toggle('chosen', each === item);
  };
  const end = new AbortController();
  const close = () => {
    end.abort();
    host.remove();
  };
  const run = () => {
    close();
    if (chosen) edit(chosen.dataset.command as EditCommand);
  };
  const itemOf = ({ target }: Event) => usable.find((item) => item === target);

  menu.addEventListener('pointermove', (event) => choose(itemOf(event)));
  menu.addEventListener('pointerup', (event) => event.isTrusted && itemOf(event) && run());
  // What lies behind, such as a dialog, would take the press for one beside it; and the field would lose the focus.
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'contextmenu'])
    host.addEventListener(type, (event) => {
      event.stopPropagation();
      event.preventDefault();
      if (type === 'pointerdown' && event.composedPath()[0] === host) close();
    });
  const press = (event: KeyboardEvent) => {
    event.stopImmediatePropagation();
    event.preventDefault();
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) {
      const from = chosen || step > 0 ? usable.indexOf(chosen!) : 0;
      choose(usable.at((from + step) % usable.length));
    } else if (event.key === 'Enter' && event.isTrusted) run();
    else if (event.key === 'Escape' || event.key === 'Tab') close();
  };
  addEventListener('keydown', press, { capture: true, signal: end.signal });
  for (const type of ['blur', 'resize', 'wheel']) addEventListener(type, close, { signal: end.signal });

  document.documentElement.append(host);
  host.showPopover();
  const { width, height } = menu.getBoundingClientRect();
  menu.style.left = `${Math.max(0, Math.min(at.clientX, innerWidth - width))}px`;
  menu.style.top = `${Math.max(0, Math.min(at.clientY, innerHeight - height))}px`;
  return close;
}
