/*
 * Checks the store against real localStorage, where a second createInterfaceModeStore stands for a
 * restart of the program. Each test drives the actions in the order a window would and compares
 * the state, because whether a store counts as fresh is settled once, when it is created.
 */
import { beforeEach, expect, test } from 'vitest';
import { createInterfaceModeStore } from './interfaceModeStore.ts';

// Without this, a record left by one test would make the next store start as not fresh.
beforeEach(() => localStorage.clear());

/**
 * Leaves out the actions and firstRunBuild, so toEqual can compare plain values.
 */
const seen = (store: ReturnType<typeof createInterfaceModeStore>) => {
  const { mode, useCases, alwaysShow, firstRunComplete, origin, pickerOpen } = store.getState();
  return { mode, useCases, alwaysShow, firstRunComplete, origin, pickerOpen };
};

const fresh = {
  mode: 'essentials',
  useCases: ['files'],
  alwaysShow: [],
  firstRunComplete: false,
  origin: 'new-install',
  pickerOpen: false,
};

test('what the user chose is there after a restart', () => {
  const store = createInterfaceModeStore();
  expect(seen(store)).toEqual(fresh);

  store.getState().openPicker();
  store.getState().applySelection({ useCases: ['data', 'ai', 'data'], showEverything: false });
  // Adds nothing, as data is already a chosen use case; security is then added only once.
  store.getState().revealArea('data');
  store.getState().revealArea('security');
  store.getState().revealArea('security');
  const chosen = { ...fresh, useCases: ['data', 'ai'], alwaysShow: ['security'], firstRunComplete: true };
  expect(seen(store)).toEqual(chosen);
  expect(seen(createInterfaceModeStore())).toEqual(chosen);
  expect(JSON.parse(localStorage.getItem('mirelo:interface-mode')!)).toMatchObject({
    state: { useCases: ['data', 'ai'] },
    version: 1,
  });
});

test('closing the picker takes the default on the first run, and changes nothing later', () => {
  const { getState } = createInterfaceModeStore();
  getState().openPicker();
  getState().closePicker();
  expect(getState()).toMatchObject({ ...fresh, firstRunComplete: true });

  getState().showEverything();
  // showEverything has already completed the first run, so closing now only hides the picker and
  // the mode stays.
  getState().openPicker();
  getState().closePicker();
  expect(getState()).toMatchObject({ mode: 'everything', pickerOpen: false });
  getState().enableEssentials();
  expect(getState()).toMatchObject({ mode: 'essentials', useCases: ['files'] });
});

test('who had profiles before the program asked sees everything and is not asked', () => {
  const upgraded = createInterfaceModeStore();
  upgraded.getState().reconcileWithExistingProfiles(true);
  upgraded.getState().recordFirstRunBuild(true, '');
  expect(seen(upgraded)).toEqual({ ...fresh, mode: 'everything', firstRunComplete: true, origin: 'upgrade' });
  expect(upgraded.getState().firstRunBuild).toBeUndefined();
});

test('a new installation keeps the version of its first run, and is no upgrade once it has profiles', () => {
  const first = createInterfaceModeStore();
  first.getState().reconcileWithExistingProfiles(false);
  first.getState().recordFirstRunBuild(false, ' 1.2.0 ');
  // Ignored, because a store records at most once; the first version was kept with its spaces
  // trimmed.
  first.getState().recordFirstRunBuild(false, '9.9.9');
  const record = { version: '1.2.0', at: expect.any(Number) };
  expect(first.getState().firstRunBuild).toEqual(record);

  const second = createInterfaceModeStore();
  second.getState().recordFirstRunBuild(false, '1.3.0');
  // The first store has saved its state, so this one is not fresh and profiles no longer make it
  // an upgrade.
  second.getState().reconcileWithExistingProfiles(true);
  expect(second.getState()).toMatchObject({ ...fresh, firstRunBuild: record });
});
