import { visibleText } from '@corvane/bridge/visibleText.ts';
import { CircleAlert, CircleHelp, type IconNode, Info, TriangleAlert } from 'lucide';
import type { MessageBoxContent, MessageType } from '../messages.ts';
import { ask } from './ask.ts';
import { button, buttonRow, el, icon } from './elements.ts';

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
  fitWindow(box);
}

/** Makes the window as high as the text needs, as far as the screen allows; a longer detail scrolls. */
function fitWindow(box: HTMLElement): void {
  // The user may have enlarged the program's pages, whose pixels are then larger than the screen's.
  const zoom = outerWidth / innerWidth;
  box.style.height = 'auto';
  const needed = Math.min(box.offsetHeight, (screen.availHeight * 0.7) / zoom);
  box.style.height = '';
  const missing = Math.ceil((needed - innerHeight) * zoom);
  resizeBy(0, missing);
  moveBy(0, -missing / 3);
}
