import { visibleText } from '@corvane/bridge/visibleText.ts';
import { CircleAlert, CircleHelp, type IconNode, Info, TriangleAlert } from 'lucide';
import type { MessageBoxContent, MessageType } from '../messages.ts';
import { ask } from './ask.ts';
import { button, buttonRow, el, icon } from './elements.ts';
import { showWindow } from './showWindow.ts';

const icons: Record<MessageType, IconNode | undefined> = {
  none: undefined,
  info: Info,
  question: CircleHelp,
  warning: TriangleAlert,
  error: CircleAlert,
};

/** Fills the page with a message and its buttons. */
export function showMessageBox({
  platform,
  type,
  width,
  message,
  detail,
  buttons,
  defaultId,
  cancelId,
}: MessageBoxContent): void {
  const made = buttons.map((label, index) =>
    button({ className: index === defaultId ? 'primary' : '', onclick: () => ask('answer', index) }, label),
  );
  // The first button stands at the right end on a Mac, and at the left elsewhere.
  const row = buttonRow(...(platform === 'mac' ? made.toReversed() : made));

  const text = el('div', { className: 'text' }, el('h1', { id: 'message' }, visibleText(message)));
  if (detail) text.append(el('p', { id: 'detail', className: 'detail' }, visibleText(detail)));
  const sign = icons[type];
  const box = el(
    'main',
    { className: `message-box ${type}`, role: 'alertdialog' },
    ...(sign ? [icon(sign)] : []),
    text,
    row,
  );
  box.setAttribute('aria-labelledby', 'message');
  if (detail) box.setAttribute('aria-describedby', 'detail');
  document.body.append(box);

  addEventListener('keydown', (event) => {
    if (event.key === 'Escape') ask('answer', cancelId);
    else if (event.key === 'Enter' && !(event.target instanceof HTMLButtonElement)) ask('answer', defaultId);
  });
  made[defaultId]?.focus();
  addEventListener('resize', () => fitWindow(box), { once: true });
  // In another typeface the text could need another height.
  void document.fonts.ready.then(() => {
    // The window has its frame already, but neither its width nor its height.
    const frame = outerHeight - innerHeight;
    void showWindow(Math.min(heightAt(width, box), screen.availHeight * 0.7) + frame);
  });
}

/** How high the box is when it is as wide as this and nothing in it scrolls. */
function heightAt(width: number, box: HTMLElement): number {
  box.style.width = `${width}px`;
  box.classList.add('whole');
  const height = box.offsetHeight;
  box.style.width = '';
  box.classList.remove('whole');
  return height;
}

/** Gives the text the height that it needs after all, if the user has enlarged the program's pages. */
function fitWindow(box: HTMLElement): void {
  const zoom = outerWidth / innerWidth;
  const needed = Math.min(heightAt(innerWidth, box), (screen.availHeight * 0.7) / zoom);
  const missing = Math.ceil((needed - innerHeight) * zoom);
  if (missing === 0) return;
  resizeBy(0, missing);
  moveBy(0, -missing / 3);
}
