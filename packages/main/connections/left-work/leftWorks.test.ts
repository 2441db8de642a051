/*
 * Runs `LeftWorks` on a real `BackgroundWork`, with small fake owners that report the work.
 * `program` holds the signed-in owner in a variable, which `signIn` changes before it looks again,
 * so one test can see the same records from two accounts.
 */
import type { LeftWork } from '@corvane/bridge/connections/leftWork.ts';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { expect, it, vi } from 'vitest';
import { BackgroundWork, type OwnedWork, type RunningWork } from '../logout/backgroundWork.ts';
import { LeftWorks } from './leftWorks.ts';

/**
 * A second argument gives the same profile another identity, as new keys would.
 */
const ownerNamed = (profileName: string, identity = profileName): Owner => ({
  identity,
  endpoint: 'aws',
  profileName,
});

/** A program in which somebody has signed in as "home". */
function program(...owned: OwnedWork[]) {
  let current = ownerNamed('home');
  const work = new BackgroundWork();
  work.register({ name: 'uploads', listOwned: () => owned });
  const onChange = vi.fn<(works: readonly LeftWork[]) => void>();
  const leftWorks = new LeftWorks({ work, identity: { currentOwner: () => current }, onChange });
  const signIn = async (name: string) => {
    current = ownerNamed(name);
    return await leftWorks.look();
  };
  return { work, leftWorks, onChange, signIn };
}

it('tells what waits in other accounts, by their names, and each change of it once', async () => {
  // The damaged owner below makes `BackgroundWork` log an error.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const uploads = (owner: Owner, count: number): OwnedWork => ({ owner, kind: 'uploads', count });
  const { work, leftWorks, onChange, signIn } = program(
    uploads(ownerNamed('home'), 3),
    uploads(ownerNamed('work'), 30),
    // Of earlier keys of the same profile.
    uploads(ownerNamed('work', 'other keys'), 1),
    uploads(ownerNamed('lab'), 0),
  );
  work.register({ name: 'damaged', listOwned: () => Promise.reject(new Error('no disk')) });
  // 30 and 1 add up to 31, as grouping goes by endpoint and profile name, not by identity. The 3
  // of "home" belong to the current owner, and the 0 of "lab" is filtered out.
  const ofWork = { profileName: 'work', endpoint: 'aws', counts: { uploads: 31 } };
  expect(await leftWorks.look()).toEqual([ofWork]);
  await leftWorks.look();
  expect(leftWorks.known).toEqual([ofWork]);
  expect(onChange).toHaveBeenCalledOnce();
  // The upload under "other keys" is gone from the list as well: it counts as the signed-in
  // profile's own.
  expect(await signIn('work')).toEqual([{ profileName: 'home', endpoint: 'aws', counts: { uploads: 3 } }]);
});

it('tells when nothing waits any more', async () => {
  const owned: OwnedWork = { owner: ownerNamed('work'), kind: 'uploads', count: 2 };
  const { work, leftWorks, onChange } = program(owned);
  // Lets `tellOwnedChanged` reach `leftWorks` itself.
  work.register(leftWorks);
  await leftWorks.look();
  // Changes the very object that `listOwned` returns, so the next look finds nothing.
  owned.count = 0;
  work.tellOwnedChanged();
  // Polls because the look starts only after 500 ms. The outer array holds the call's arguments,
  // the inner one is the empty list.
  await expect.poll(() => onChange.mock.lastCall).toEqual([[]]);
});

it('names what a switch would leave half done, but for what ends in a moment', async () => {
  const { work, leftWorks } = program();
  const deletion = Promise.withResolvers<void>();
  const running: RunningWork[] = [
    { phrase: 'file uploads', rank: 1 },
    { phrase: 'deletions', rank: 10, ifLeft: 'They end halfway.', ended: deletion.promise },
  ];
  work.register({ name: 'any', describeWork: () => running });
  const found = leftWorks.findHalfDone();
  // Taken off the list before its promise settles, so whoever asks again finds only the uploads,
  // which have no `ifLeft`.
  running.pop();
  deletion.resolve();
  expect(await found).toBeUndefined();
  running.push({ phrase: 'folder moves', rank: 6, ifLeft: 'They stop halfway.' });
  expect(await leftWorks.findHalfDone()).toEqual({
    phrases: ['folder moves'],
    outcomes: ['They stop halfway.'],
  });
});
