/*
 * Checks that a persisted store reads its saved state at the start, writes changes back, and goes
 * on in memory with a single warning once writing fails.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from './deviceStorage.ts';

afterEach(() => vi.unstubAllGlobals());

test('a store goes on when the device has no room for it', () => {
  // The form in which `persist` saves a store. Version 0 is the middleware's default, so the state
  // is taken over without a migration.
  const texts = new Map([['place', '{"state":{"folder":"a/"},"version":0}']]);
  let isFull = false;
  vi.stubGlobal('localStorage', {
    getItem: (name: string) => texts.get(name) ?? null,
    setItem(name: string, text: string) {
      if (isFull) throw new Error('full');
      texts.set(name, text);
    },
  });
  const store = createStore<{ folder: string }>()(
    persist(() => ({ folder: '' }), { name: 'place', storage: deviceStorage() }),
  );
  expect(store.getState().folder).toBe('a/');
  store.setState({ folder: 'b/' });
  expect(texts.get('place')).toContain('b/');

  isFull = true;
  // Set up after the write that succeeds, so the count below covers only the failing one.
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  store.setState({ folder: 'c/' });
  expect(store.getState().folder).toBe('c/');
  expect(warn).toHaveBeenCalledOnce();
});
