/*
 * Checks how long the stash keeps a package, which function gets it back, and how many it holds. A
 * reference from stashing is handed back to the resolving methods while a faked clock moves on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PackageStash } from './packageStash.ts';

// The stash reads the time from Date alone, so timers can stay real.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

const zip = Buffer.from('PK');

test('a package goes back to its own function alone, for half an hour, and as often as it is needed', () => {
  const stash = new PackageStash();
  const redeployPackage = stash.stashRedeployPackage('thumbs', zip);
  const params = { functionName: 'thumbs', redeployPackage } as never;
  const resolved = { functionName: 'thumbs', redeployPackage, codeZipBase64: zip.toString('base64') };
  expect(stash.withResolvedRedeployPackage(params)).toEqual(resolved);
  // At exactly 30 minutes the package is still there, because it expires when its time lies before
  // now, not at it.
  vi.advanceTimersByTime(30 * 60_000);
  expect(stash.withResolvedRedeployPackage(params)).toEqual(resolved);

  const foreign =
    'The redeploy package was downloaded for thumbs, not index. Click Redeploy on the function again.';
  expect(() => stash.resolveRedeployPackage(redeployPackage, 'index')).toThrow(foreign);
  expect(() => stash.resolveRedeployPackage({ ...redeployPackage, sha256: '' }, 'thumbs')).toThrow(
    'was downloaded for thumbs',
  );
  // One millisecond later it is gone.
  vi.advanceTimersByTime(1);
  expect(() => stash.resolveRedeployPackage(redeployPackage, 'thumbs')).toThrow('is no longer available');
});

test('only the last three packages are kept', () => {
  const stash = new PackageStash();
  // Stashing the fourth package, d, pushes out a, the oldest, while b stays.
  const [first, second] = ['a', 'b', 'c', 'd'].map((name) => stash.stashRedeployPackage(name, zip));
  expect(() => stash.resolveRedeployPackage(first!, 'a')).toThrow('no longer available');
  expect(stash.resolveRedeployPackage(second!, 'b')).toEqual(zip);
});
