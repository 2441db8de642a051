/*
 * Tests when `DeepLinks` sends a link, with a plain object as the window whose page records what
 * it is sent.
 */
import { expect, test } from 'vitest';
import type { MainWindow } from '../mainWindow.ts';
import { DeepLinks } from './deepLinks.ts';

const [first, second] = ['mirelo://bucket/first', 'mirelo://bucket/second'];

test('a link waits for the interface, and the latest one arrives once', () => {
  const arrived: unknown[] = [];
  const mainWindow: Pick<MainWindow, 'get' | 'isLoaded' | 'onLoaded'> & { isLoaded: boolean } = {
    get: () => ({ page: { send: (...event: unknown[]) => arrived.push(event) } }) as never,
    isLoaded: false,
    onLoaded: undefined,
  };
  const load = () => {
    mainWindow.isLoaded = true;
    // Set by the constructor of `DeepLinks`, so loading has an effect only after that.
    mainWindow.onLoaded?.();
  };
  const links = new DeepLinks(mainWindow);
  links.take(['--flag', first]);
  links.take([second]);
  // A launch without a link leaves the waiting one in place.
  links.take([]);
  expect(arrived).toEqual([]);
  load();
  // The second load sends nothing, since delivery clears the waiting link.
  load();
  expect(arrived).toEqual([['mirelo:deep-link', second]]);
  links.take([first]);
  expect(arrived).toHaveLength(2);
  // The page is reloaded.
  mainWindow.isLoaded = false;
  links.take([second]);
  expect(arrived).toHaveLength(2);
  load();
  expect(arrived).toHaveLength(3);
});
