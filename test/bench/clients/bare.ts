/*
 * Signs requests on the main thread and has worker threads carry them out. Each method of the
 * client turns its files or keys into a list of `Move`s, and `moveAll` deals them out to workers
 * that run `bareThread.ts`. Only the time from the dealing to the last answer counts, so signing,
 * listing, starting the threads and completing an upload are left out.
 */
import { once } from 'node:events';
import { closeSync, openSync, readdirSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { Worker } from 'node:worker_threads';
import {
  CompleteMultipartUploadCommand,
  CreateMultipartUploadCommand,
  GetObjectCommand,
  HeadObjectCommand,
  PutObjectCommand,
  paginateListObjectsV2,
  type S3Client,
  UploadPartCommand,
} from '@aws-sdk/client-s3';
import { getSignedUrl } from '@aws-sdk/s3-request-presigner';
import type { TransferClient } from './transferClient.ts';

/** One request, and the place in a file that its bytes come from or go to. */
export interface Move {
  url: string;
  method: 'GET' | 'PUT';
  /**
   * For a GET this file must exist already, because the thread opens it without creating it.
   */
  file: string;
  /**
   * The offset in the file, and for a GET also in the object, since the range is made from it.
   */
  from: number;
  length: number;
}

const threadCount = 4;
const partSize = 8 * 1024 * 1024;

/**
 * Node.js threads that do nothing but move bytes, with requests that were signed beforehand. It shows what the server
 * and this computer can do.
 */
export function bareClient(client: S3Client, Bucket: string): TransferClient {
  // Cuts a size into parts of 8 MiB, of which the last takes the rest: 36 MiB make four full parts
  // and one of 4 MiB.
  const partsOf = (size: number) =>
    Array.from({ length: Math.ceil(size / partSize) }, (_, index) => ({
      from: index * partSize,
      length: Math.min(partSize, size - index * partSize),
    }));
  return {
    name: 'bare Node.js',
    async uploadFile(file, Key) {
      const { UploadId } = await client.send(new CreateMultipartUploadCommand({ Bucket, Key }));
      const moves = partsOf(statSync(file).size).map(async (part, index): Promise<Move> => {
        const command = new UploadPartCommand({ Bucket, Key, UploadId, PartNumber: index + 1 });
        return { ...part, url: await getSignedUrl(client, command), method: 'PUT', file };
      });
      // The ETags come back in the order of the moves, so the one at index 0 belongs to part 1.
      // Completing the upload depends on these pairs.
      const { time, etags } = await moveAll(await Promise.all(moves));
      const Parts = etags.map((ETag, index) => ({ ETag, PartNumber: index + 1 }));
      await client.send(
        new CompleteMultipartUploadCommand({ Bucket, Key, UploadId, MultipartUpload: { Parts } }),
      );
      return time;
    },
    async downloadFile(Key, file) {
      const { ContentLength = 0 } = await client.send(new HeadObjectCommand({ Bucket, Key }));
      // One URL serves all parts, as no range is signed with it; the thread adds its own range to
      // each request.
      const url = await getSignedUrl(client, new GetObjectCommand({ Bucket, Key }));
      // Creates the file or empties it, once and before any thread writes. The threads can then
      // open it side by side without cutting off each other's parts.
      closeSync(openSync(file, 'w'));
      const moves = partsOf(ContentLength).map((part): Move => ({ ...part, url, method: 'GET', file }));
      return (await moveAll(moves)).time;
    },
    async uploadFolder(folder, prefix) {
      const moves = readdirSync(folder).map(async (name): Promise<Move> => {
        const url = await getSignedUrl(client, new PutObjectCommand({ Bucket, Key: prefix + name }));
        const file = join(folder, name);
        return { url, method: 'PUT', file, from: 0, length: statSync(file).size };
      });
      return (await moveAll(await Promise.all(moves))).time;
    },
    async downloadFolder(Prefix, folder) {
      const moves: Promise<Move>[] = [];
      for await (const { Contents = [] } of paginateListObjectsV2({ client }, { Bucket, Prefix })) {
        const added = Contents.map(async ({ Key = '', Size = 0 }): Promise<Move> => {
          const url = await getSignedUrl(client, new GetObjectCommand({ Bucket, Key }));
          const file = join(folder, basename(Key));
          closeSync(openSync(file, 'w'));
          return { url, method: 'GET', file, from: 0, length: Size };
        });
        moves.push(...added);
      }
      return (await moveAll(await Promise.all(moves))).time;
    },
  };
}

/** Shares the moves out among threads, and answers how long they took and the ETags in the order of the moves. */
async function moveAll(moves: Move[]): Promise<{ time: number; etags: string[] }> {
  const threads = await Promise.all(
    Array.from({ length: threadCount }, async () => {
      const thread = new Worker(new URL('bareThread.ts', import.meta.url));
      // Waits for the thread's "ready", so that its start is not part of the time.
      await once(thread, 'message');
      return thread;
    }),
  );
  const start = performance.now();
  const shares = threads.map(async (thread, first) => {
    // Deals the moves out in turn: with four threads, thread 2 gets the moves 2, 6, 10 and so on.
    thread.postMessage(moves.filter((_, index) => index % threadCount === first));
    // `once` also rejects when the thread emits an error, so a failed move fails the whole
    // measurement.
    const [etags] = (await once(thread, 'message')) as [string[]];
    return etags;
  });
  const done = await Promise.all(shares);
  const time = performance.now() - start;
  await Promise.all(threads.map((thread) => thread.terminate()));
  // Undoes the dealing: the ETag of move 6 is at place 1 in the answer of thread 2.
  return {
    time,
    etags: moves.map((_, index) => done[index % threadCount]![Math.floor(index / threadCount)]!),
  };
}
