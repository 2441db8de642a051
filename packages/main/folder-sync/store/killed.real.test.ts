/*
 * Pits a child program, which stores the same rising number as a profile, an upload and 200 hash
 * entries, against being killed, then opens a new store on its folder. The child reports a number
 * only after all three writes have returned, so the last number reported is the least that each
 * place must hold.
 */
import { readdirSync } from 'node:fs';
import { expect, test } from 'vitest';
import { countUntilKilled } from '../../../../test/support/countUntilKilled.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { inLanes } from '../../async/inLanes.ts';
import { openSyncStore } from './syncStore.ts';

/** Counts up until it is killed, and writes each number to all that is stored. */
const program = `
  import { writeSync } from 'node:fs';
  import { openSyncStore } from ${JSON.stringify(import.meta.resolve('./syncStore.ts'))};
  const store = openSyncStore({ userDataFolder: process.argv[1], onError: console.error });
  const place = { localPath: '/x', bucketName: 'photos', s3Key: 'x', bucket: 'photos', region: 'x' };
  for (let number = 1; ; number++) {
    store.profiles.saveProfile({ ...place, id: 'photos', number });
    const upload = { ...place, profileId: 'photos', uploadId: 'x', totalBytes: number, createdAt: '' };
    await store.pendingUploads.addPendingUpload({ ...upload, relPath: 'new' });
    const entry = { size: number, mtimeMs: 0, md5: 'x' };
    store.hashCaches.applyHashCacheChanges('photos', Array.from({ length: 200 }, (_, i) => ['' + i, entry]), []);
    writeSync(1, number + '\\n');
  }
`;

test('nothing that was stored is lost, and nothing is half there, when the program is killed in the middle', async () => {
  await inLanes(4, Array(20).keys(), async () => {
    const folder = temporaryFolder();
    const last = await countUntilKilled(program, folder);
    const store = openSyncStore({ userDataFolder: folder, onError: expect.unreachable });
    // All 200 entries of a change carry one size, so a whole change leaves one number in the set.
    // Had only part of change 8 been kept over 7, the set would hold both and `stored` would have
    // four items.
    const sizes = new Set([...store.hashCaches.getHashCache('photos').values()].map(({ size }) => size));
    const stored = [
      ...store.profiles.getProfiles().map((profile) => (profile as unknown as { number: number }).number),
      ...store.pendingUploads.getPendingUploads().map(({ totalBytes }) => totalBytes),
      ...sizes,
    ];
    // The next number may have come as far.
    expect(stored).toHaveLength(3);
    // If 7 was reported last, the kill may have come during round 8, after the profile was written
    // but before the entries: 8, 8 and 7 are fine, 6 is a loss.
    for (const number of stored) expect([last, last + 1]).toContain(number);
    // Looked at after the reads, since a damaged database is put aside only once its use fails.
    expect(readdirSync(folder).filter((name) => name.endsWith('.damaged'))).toEqual([]);
    store.close();
  });
});
