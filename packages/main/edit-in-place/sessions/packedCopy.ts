import { createHash } from 'node:crypto';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { FileContent } from '@corvane/bridge/edit-in-place/editSession.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { knownPackingOf, type Packing, pack, unpack } from '../../text/packing.ts';
import { readContent } from './fileContent.ts';
import { lookOf } from './fileWatch.ts';

/** In bytes. A small object may unpack to a thousand times as much. */
const largestUnpacked = 100 * 1024 ** 2;

/** Unpacks a local copy as browsers do, for its program. Answers whether the object is packed. */
export async function unpackCopy(path: string, contentEncoding: string | undefined): Promise<boolean> {
  const packing = knownPackingOf(contentEncoding);
  if (!packing) return false;
  try {
    const { size = 0 } = (await lookOf(path)) ?? {};
    if (size > largestUnpacked) throw codedError('TooLarge', '');
    await writeFile(path, await unpack(await readFile(path), packing, largestUnpacked));
    return true;
  } catch (error) {
    // Many an object is marked as compressed and is not.
    if (hasCode(error, 'NotPacked')) return false;
    if (!hasCode(error, 'TooLarge')) throw error;
    throw new Error('it is compressed, and unpacked it has more than 100 MB, too much to edit it in place.');
  }
}

/** A file that holds a local copy as its object is stored, until it is disposed of. */
interface PackedCopy extends AsyncDisposable {
  path: string;
  content: Required<FileContent>;
}

/** Packs a local copy in the way of its object. Nothing when it does not hold that `content` any more. */
export async function packCopy(
  localPath: string,
  packing: Packing,
  { sha256 }: FileContent,
): Promise<PackedCopy | undefined> {
  const bytes = await readFile(localPath);
  if (createHash('sha256').update(bytes).digest('hex') !== sha256) return undefined;
  // With its own name, as the list of transfers shows that.
  const folder = join(dirname(localPath), '.packed');
  const path = join(folder, basename(localPath));
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await writeFile(path, await pack(bytes, packing), { mode: 0o600 });
  return {
    path,
    content: await readContent(path),
    [Symbol.asyncDispose]: () => rm(folder, { recursive: true, force: true }),
  };
}
