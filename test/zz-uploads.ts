/*
 * Compares the time and the event loop's load of ordinary uploads with those of sync uploads, for
 * the same small files. Each of the four rounds sends the folder the ordinary way, then file by
 * file in lanes, and then once more under the same prefix. The server runs in a thread of its own,
 * so the load measured here leaves out its work.
 */
import { makeTransferFiles } from './bench/transferFiles.ts';
import { startServerThread } from './bench/serverThread.ts';
import { inLanes } from '../packages/main/inLanes.ts';
import { TestUploads } from '../packages/main/folder-sync/steps/testUploads.ts';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { performance } from 'node:perf_hooks';

const delay = Number(process.argv[2] ?? 0);
const lanes = Number(process.argv[3] ?? 12);
const count = 2000;
using files = makeTransferFiles(1, count);
await using server = await startServerThread({ delay, buckets: { photos: {} } });
process.env.TMPDIR = files.folder;
const sync = new TestUploads(server.credentials, server.endpoint);
const names = readdirSync(files.small);
/**
 * Sizes and hashes are taken once before the rounds, so reading and hashing here is in none of the
 * times.
 */
const plans = names.map((relPath) => {
  const absolutePath = join(files.small, relPath);
  const { size, mtimeMs } = statSync(absolutePath);
  return { relPath, absolutePath, size, mtimeMs, md5: createHash('md5').update(readFileSync(absolutePath)).digest('hex') };
});
const uploads: any = sync.services.transfers.uploads;
for (let round = 0; round < 4; round++) {
  // Without this, the completion event of the round before would end the wait below at once.
  sync.events.length = 0;
  let start = performance.now();
  let cpu = performance.eventLoopUtilization();
  uploads.startFileUploads({ bucketName: 'photos', s3BasePrefix: '', items: [{ path: files.small, name: `ordinary-${round}` }] });
  while (!sync.events.some(([channel]) => /complete/i.test(String(channel)) && /session/i.test(String(channel)))) await new Promise((r) => setTimeout(r, 2));
  const last: any = sync.events.at(-1); if (!last[1].overallSuccess) console.log(JSON.stringify(last).slice(0, 400));
  const ordinary = performance.now() - start;
  const elu1 = performance.eventLoopUtilization(cpu).utilization;
  start = performance.now();
  cpu = performance.eventLoopUtilization();
  const scope = sync.scope({ prefix: `sync-${round}` });
  let written = 0;
  await inLanes(lanes, plans, async (plan) => { const r: any = await sync.upload(plan, scope); if (r.isWritten) written++; });
  const synced = performance.now() - start;
  const elu2 = performance.eventLoopUtilization(cpu).utilization;
  start = performance.now();
  // With this emptied, the second pass can't rely on what the first one noted there.
  sync.known.clear();
  await inLanes(lanes, plans, async (plan) => { const r: any = await sync.upload(plan, scope); if (r.isWritten) written++; });
  const again = performance.now() - start;
  // With 1000 ms ordinary and 1500 ms synced the ratio is 1.50. The last number adds up the writes
  // of both passes, so 2000 means that the second wrote nothing if the first wrote every file.
  console.log(round, 'ordinary', ordinary.toFixed(0), elu1.toFixed(2), 'sync', synced.toFixed(0), elu2.toFixed(2), 'ratio', (synced / ordinary).toFixed(2), 'identical', again.toFixed(0), written);
}
process.exit(0);
