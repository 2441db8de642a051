/*
 * Times the program's export of a vector index beside a loop that reads the pages one by one
 * through the same client. The server runs in a worker and sends its port as a message, which has
 * to arrive before the client can be made. The two take turns for three rounds and write to
 * separate files in one temporary folder.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { S3Vectors } from '@aws-sdk/client-s3vectors';
import { exportVectors } from '../../packages/main/workbench/vectors/transfer/exportVectors.ts';
import { readVectorPage } from '../../packages/main/workbench/vectors/transfer/vectorPages.ts';
import { median, printComparison } from './figures.ts';
import type { VectorServerData } from './vectorServer.ts';

const workerData: VectorServerData = { vectors: 20_000, dimension: 1024, delay: 30 };
const index = { region: 'us-east-1', bucketName: 'embeddings', indexName: 'manuals' };

// Measures how much faster an index is exported than by who reads one page after the other.
console.log(`
Corvane exports ${workerData.vectors} vectors with ${workerData.dimension} numbers each from a server ${workerData.delay} ms away.
`);
const folder = mkdtempSync(join(tmpdir(), 'corvane-bench-'));
/**
 * In a thread of its own, the server doesn't hold up the event loop whose work is being timed.
 */
const server = new Worker(new URL('./vectorServer.ts', import.meta.url), { workerData });
/**
 * If the worker fails before it has sent a message, `once` rejects with its error instead of
 * waiting on.
 */
const [port] = await once(server, 'message');
const client = new S3Vectors({
  region: index.region,
  endpoint: `http://127.0.0.1:${port}`,
  credentials: { accessKeyId: 'bench', secretAccessKey: 'bench' },
});
/**
 * Both ways of reading ask for a signal. Nothing keeps the controller, so this one never aborts.
 */
const { signal } = new AbortController();

async function exportAll(): Promise<void> {
  const path = join(folder, 'all.jsonl');
  const transfer = {
    ask: <Reply>(work: (client: S3Vectors) => Promise<Reply>) => work(client),
    index,
    signal,
  };
  await exportVectors(path, { ...transfer, onProgress() {} });
}

async function onePageAfterTheOther(): Promise<void> {
  await using file = await open(join(folder, 'pages.jsonl'), 'w');
  let nextToken: string | undefined;
  do {
    // One segment is the whole index, so the pages form a single chain in which each token comes
    // from the page before. No two can be asked for at once.
    const page = await readVectorPage(client, index, { segmentCount: 1, segmentIndex: 0, nextToken }, signal);
    // The empty string at the end gives the last line its line break too: `a` and `b` become
    // "a\nb\n". A page without lines adds nothing.
    await file.appendFile([...page.lines, ''].join('\n'), 'latin1');
    nextToken = page.nextToken;
  } while (nextToken);
  // Counts the time until the bytes are on the disk, not just handed to the system.
  await file.sync();
}

async function timeOf(work: () => Promise<void>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

try {
  const times = { program: [] as number[], pages: [] as number[] };
  for (let round = 0; round < 3; round += 1) {
    times.program.push(await timeOf(exportAll));
    times.pages.push(await timeOf(onePageAfterTheOther));
  }
  printComparison('Exporting an index of vectors', [
    ['Corvane', median(times.program)],
    ['One page after the other', median(times.pages)],
  ]);
  // To be held against the ratio printed above: 2 s beside 8 s shows 0.25 and meets it.
  console.log('    at most 0.33 times as long is the goal');
} finally {
  client.destroy();
  await server.terminate();
  rmSync(folder, { recursive: true });
}
