/*
 * Checks that an upload survives the sudden death of the program, once for each storage in the
 * shared list. A folder is dropped on an empty bucket, parts are slowed down, and the process is
 * killed while the large film is under way. A second start with the same user data must finish the
 * rest without another drop. The server's list of requests then shows whether the same multipart
 * upload was continued and whether a part was sent twice.
 */
import { hash, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import {
  GetObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  ListPartsCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { describe, expect, it } from 'vitest';
import { dropFiles } from '../support/dropFiles.ts';
import { launchApp } from '../support/launchApp.ts';
import { storages } from '../support/storages.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const MiB = 2 ** 20;

/** Every object of the bucket with the hash of its content. */
async function objects(client: S3Client): Promise<Map<string, string>> {
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket: 'photos' }));
  return new Map(
    await Promise.all(
      Contents.map(async ({ Key }): Promise<[string, string]> => {
        const { Body } = await client.send(new GetObjectCommand({ Bucket: 'photos', Key }));
        return [Key!, hash('sha256', await Body!.transformToByteArray())];
      }),
    ),
  );
}

describe.each(storages)('on %s', (_, start) => {
  it('users drop a folder, pull the plug, start again, and it goes on where it stopped', async () => {
    await using storage = await start();
    const trip = join(temporaryFolder(), 'trip');
    // The sizes cover an empty file, small ones and one sent in parts. In parts of 5 MiB, the
    // smallest S3 allows before the last, the film would make nine, the last with 3 MiB and 11
    // bytes.
    const files = {
      'a film.mov': 43 * MiB + 11,
      'empty.txt': 0,
      'notes/day one.txt': 1000,
      'notes/day two.txt': 20_000,
      'z last.jpg': 3 * MiB,
    };
    for (const [name, size] of Object.entries(files)) {
      mkdirSync(dirname(join(trip, name)), { recursive: true });
      writeFileSync(join(trip, name), randomBytes(size));
    }
    // The name of the dropped folder becomes part of the key, so notes/day one.txt is expected as
    // trip/notes/day one.txt.
    const sent = new Map(
      Object.keys(files).map((name) => [`trip/${name}`, hash('sha256', readFileSync(join(trip, name)))]),
    );
    const userDataDir = temporaryFolder();
    const open = async () => {
      const app = await launchApp({ userDataDir, env: storage.env });
      await storage.signIn(app.page);
      return app;
    };

    const first = await open();
    await storage.openBucket(first.page);
    const empty = first.page.getByText('This bucket is empty');
    await empty.waitFor();
    await dropFiles(empty, [trip]);
    // Must come before the costs are approved, as the upload may start right after that.
    const speedUp = storage.slowDown('UploadPart');
    await storage.approveCosts(first.page);
    const film = { Bucket: 'photos', Key: 'trip/a film.mov' };
    const openUploads = async () =>
      (await storage.client.send(new ListMultipartUploadsCommand({ Bucket: 'photos' }))).Uploads ?? [];
    // Takes the first open upload to be the film's, and gives an empty list before it has begun.
    const partsThere = async () => {
      const [upload] = await openUploads();
      if (!upload) return [];
      const { Parts = [] } = await storage.client.send(
        new ListPartsCommand({ ...film, UploadId: upload.UploadId }),
      );
      return Parts.map(({ PartNumber }) => PartNumber!);
    };
    // At least one part must be stored before the kill, or there would be nothing to resume.
    await expect.poll(async () => (await partsThere()).length).toBeGreaterThan(0);
    first.main.kill('SIGKILL');
    await once(first.main, 'exit');
    // Read after the exit, when the program can send no more; these parts must not be sent again.
    const before = await partsThere();
    const sentBefore = storage.requests('UploadPart').length;
    // Fewer than nine parts means that the kill came before the film was complete.
    expect(before.length).toBeLessThan(9);
    speedUp();

    await using _second = await open();
    // Waits for the keys first and compares contents after. An object sent in parts appears under
    // its key when the upload is completed, not before.
    await expect
      .poll(async () => [...(await objects(storage.client)).keys()].sort())
      .toEqual([...sent.keys()].sort());
    expect(await objects(storage.client)).toEqual(sent);
    expect(await openUploads()).toEqual([]);
    // One request over both runs: the second start went on with the first upload and opened none
    // of its own.
    expect(storage.requests('CreateMultipartUpload')).toHaveLength(1);
    // Each part once. The server may have finished others after the end of the program, which are not sent again.
    const sentAgain = storage.requests('UploadPart').slice(sentBefore);
    const parts = [...before, ...sentAgain.map(({ query }) => Number(query.partNumber))];
    // sort() works in place, so both sides have the same order and differ just by repeats: [1, 2,
    // 2] would meet [1, 2] and fail.
    expect(parts.sort()).toEqual([...new Set(parts)]);
    expect(readdirSync(join(userDataDir, 'upload-sessions'))).toEqual([]);
  });
});
