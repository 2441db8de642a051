import { ask } from './ask.ts';

const nextPaint = () => new Promise(requestAnimationFrame);

/** Shows the window, which is out of the way until then. Nothing in it can be clicked before it stands. */
export async function showWindow(height: number): Promise<void> {
  await ask('show', height);
  await nextPaint();
  await nextPaint();
  document.body.classList.remove('away');
}
