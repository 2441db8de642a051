/*
 * Runs `downloadSingleObject` against a storage in the test process and looks at the real files
 * that it leaves. Most cases put a partial file, a state or a broken disk in place first,
 * download, and then compare the error, the requests or the folder. The paths are shared
 * variables, made anew before each test and read by `download` when it is called, so a test that
 * changes `filePath` must do so before that call.
 */
import { randomBytes } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { downloadSingleObject, type SingleDownloadOptions } from './downloadSingleObject.ts';
import { singleObjectResumeStatePath } from './resumeState.ts';
import { TestStorage } from './testStorage.ts';

/**
 * Random, so that a piece written twice or at a wrong offset shows when the files are compared.
 */
const content = randomBytes(3_000_000);
/**
 * The `-3` is how S3 marks an upload in three parts. Such an ETag is no MD5 of the content, so the
 * random bytes need not match it.
 */
const eTag = '"0123456789abcdef0123456789abcdef-3"';
/** Of an earlier download, as it was written then. */
const state = {
  bucket: 'b',
  key: 'film.mp4',
  etag: eTag,
  totalBytes: content.length,
  createdAt: '2026-01-31',
};

let folder: string;
let filePath: string;
let partialPath: string;
let resumeStateDir: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-single-'));
  filePath = join(folder, 'film.mp4');
  partialPath = `${filePath}.mirelo-part`;
  // Only the path is set. The folder is not made here, which is why the test without room can
  // expect to find nothing at all.
  resumeStateDir = join(folder, 'states');
});

afterEach(() => rmSync(folder, { recursive: true }));

function download(storage: TestStorage, options: Partial<SingleDownloadOptions> = {}) {
  const client = storage.client();
  return downloadSingleObject({
    bucket: 'b',
    key: 'film.mp4',
    filePath,
    resumeStateDir,
    send: (command, sending) => client.send(command, sending),
    networkOptions: undefined,
    ...options,
  });
}

// The partial file has 2,000,000 bytes, the second half zeros, while the state vouches for
// 1,000,000. The file has to be cut to that length, and the one request begins there; going on
// from 2,000,000 would leave the zeros in the result.
test('takes nothing for received that a power cut may have lost', async () => {
  await using storage = await new TestStorage({ content, eTag }).start();
  // The file has its length, but its end never came onto the disk.
  writeFileSync(partialPath, Buffer.concat([content.subarray(0, 1_000_000), Buffer.alloc(1_000_000)]));
  // The state lies beside the partial file here, not in `resumeStateDir`, and has to be found
  // there all the same.
  const sidecar = `${partialPath}.json`;
  writeFileSync(sidecar, JSON.stringify({ ...state, flushedBytes: 1_000_000, bootedAt: 1 }));
  expect(await download(storage)).toMatchObject({ resumedFromOffset: 1_000_000 });
  expect(storage.requests).toMatchObject([{ start: 1_000_000 }]);
  expect(readFileSync(filePath).equals(content)).toBe(true);
  expect([existsSync(sidecar), readdirSync(resumeStateDir)]).toEqual([false, []]);
});

// With `.mirelo-part` (12 bytes) and `.json` (5), a name of 238 bytes comes to 255, the usual
// limit of a file system. 239 is one too many, and 255 leaves no room for any ending.
test.each([238, 239, 255])('a name may have %i bytes', async (length) => {
  await using storage = await new TestStorage({ content, eTag }).start();
  filePath = join(folder, `${'x'.repeat(length - 4)}.mp4`);
  await download(storage);
  expect(readdirSync(folder).sort()).toEqual(['states', basename(filePath)]);
  expect(readFileSync(filePath).equals(content)).toBe(true);
});

test('writes nothing when there is no room', async () => {
  await using storage = await new TestStorage({ content, eTag }).start();
  // Nothing is there to resume, so all 3,000,000 bytes are needed. The check comes before the
  // state is written, so not even its folder appears.
  await expect(download(storage, { freeBytes: async () => 1_234_567 })).rejects.toMatchObject({
    code: 'InsufficientDiskSpace',
    message: 'Not enough free disk space: 3,000,000 bytes are needed, 1,234,567 are available.',
  });
  expect(readdirSync(folder)).toEqual([]);
});

// Every write to `/dev/full` fails for lack of space. A link to it stands first where the state is
// written, then where the content goes, and each must name its own folder.
test.skipIf(!existsSync('/dev/full'))('says which disk is full', async () => {
  await using storage = await new TestStorage({ content, eTag }).start();
  const fullState = `${singleObjectResumeStatePath(filePath, resumeStateDir)}.tmp`;
  mkdirSync(resumeStateDir);
  symlinkSync('/dev/full', fullState);
  await expect(download(storage)).rejects.toMatchObject({
    code: 'InsufficientDiskSpace',
    message: `The disk with Corvane's own data (${resumeStateDir}) is full. Free some space there, then download the file again.`,
  });
  // Without this the second download would fail at the state again and never reach the partial
  // file.
  rmSync(fullState);
  symlinkSync('/dev/full', partialPath);
  await expect(download(storage)).rejects.toMatchObject({
    code: 'InsufficientDiskSpace',
    message: `The disk with ${folder} is full. What has arrived is kept: free some space there, then Retry the download in Transfers.`,
  });
});

test('uses no partial file that cannot be matched to the object', async () => {
  await using storage = await new TestStorage({ content, eTag: '' }).start();
  // Bytes that are not of the object: had they been kept, the comparison at the end would fail.
  writeFileSync(partialPath, randomBytes(1000));
  writeFileSync(`${partialPath}.json`, JSON.stringify(state));
  const reasons: string[] = [];
  await download(storage, { onDiscardPartial: (reason) => reasons.push(reason) });
  expect(reasons).toEqual(["The object's ETag is unknown, so the partial file cannot be matched to it"]);
  expect(readFileSync(filePath).equals(content)).toBe(true);
});

test('keeps what has arrived after a failure that can pass, and nothing after another', async () => {
  // Read at each request, so changing it later gives the second download another failure from the
  // same storage.
  let code = 'AccessDenied';
  await using storage = await new TestStorage({
    content,
    eTag,
    misbehave(_, response) {
      response.writeHead(code === 'NoSuchKey' ? 404 : 403).end(`<Error><Code>${code}</Code></Error>`);
      return true;
    },
  }).start();
  const statePath = singleObjectResumeStatePath(filePath, resumeStateDir);
  const left = () => [existsSync(partialPath), existsSync(statePath)];
  // A true beginning of the object with a fitting state. It can be resumed, so only the kind of
  // failure decides whether it stays.
  writeFileSync(partialPath, content.subarray(0, 1000));
  writeFileSync(`${partialPath}.json`, JSON.stringify(state));
  await expect(download(storage)).rejects.toMatchObject({ name: code });
  expect(left()).toEqual([true, true]);
  code = 'NoSuchKey';
  await expect(download(storage)).rejects.toMatchObject({ name: code });
  expect(left()).toEqual([false, false]);
});
