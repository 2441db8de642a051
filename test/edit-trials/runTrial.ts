import { hash } from 'node:crypto';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { PutBucketVersioningCommand } from '@aws-sdk/client-s3';
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import type { LocalAws } from '../aws/index.ts';
import { disturb, takeNetworkAway } from '../sync-trials/disturb.ts';
import { Lots } from '../sync-trials/lots.ts';
import { useUntilKilled } from '../sync-trials/useUntilKilled.ts';
import { Colleague } from './colleague.ts';
import { findFaults } from './findFaults.ts';
import { readHistory } from './history.ts';
import { Typist } from './typist.ts';
import { journalIn, localFilesIn, objectKeys, Writer, type WriterOptions } from './writer.ts';

export const others = {
  accessKeyId: 'AKIACORVANEOTHERTEST',
  secretAccessKey: 'other+secret/for+corvane/tests+only/0002',
};

const program = new URL('./writerProcess.ts', import.meta.url);

export interface TrialOptions {
  seed: number;
  /** How much the person does who edits objects. */
  length: number;
  log(text: string): void;
}

/** Edits objects in place on a bad line, while a colleague changes them too. Answers what is wrong when all has settled. */
export async function runTrial(aws: LocalAws, options: TrialOptions): Promise<string[]> {
  return await tryOut(aws, options, async (place) => {
    const writer = new Writer(place);
    await writer.work(options.length);
    return writer;
  });
}

/** Does as `runTrial` with a program that is killed or quits again and again, while the editors go on. */
export async function runKilledTrial(aws: LocalAws, { length, ...options }: TrialOptions): Promise<string[]> {
  return await tryOut(aws, options, async ({ lots, log, ...place }) => {
    const typist = new Typist(journalIn(place.home), lots);
    for (let run = 0; run < length; run++) {
      const seed = Math.floor(lots.next() * 1e9);
      const signal = lots.pick(['SIGKILL', 'SIGTERM'] as const);
      const details = { program, name: 'The program', options: { ...place, seed }, signal, log };
      await useUntilKilled(aws, details, lots);
      for (const path of localFilesIn(place.home))
        if (lots.isDrawn(0.3)) log(`${path} ${await typist.save(path)}`);
    }
    return new Writer({ ...place, lots, log });
  });
}

/** Lets somebody edit objects, goes on with the program that this leaves until all has settled, and looks what has become of them. */
async function tryOut(
  aws: LocalAws,
  { seed, log }: Omit<TrialOptions, 'length'>,
  edit: (place: WriterOptions) => Promise<Writer>,
): Promise<string[]> {
  const lots = new Lots(seed);
  // Copies of objects that came in parts have a wrong checksum here.
  const client = aws.client({ responseChecksumValidation: 'WHEN_REQUIRED' });
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await client.send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration }));
  const colleague = new Colleague(client, new Lots(seed + 1), log);
  for (const key of objectKeys) await colleague.write(key);
  const home = mkdtempSync(join(tmpdir(), 'corvane-edits-'));
  const endpoint = lots.isDrawn(0.5) ? aws.endpoint : undefined;
  const place = { lots, keys: [aws.credentials, others], endpoint, home, log };
  try {
    const delays = [[{ share: 0.3, delay: 60 }], [{ share: 0.2, delay: 300 }, 'PutObject']] as const;
    disturb(aws, lots, delays, [[{ status: 403, code: 'AccessDenied' }]]);
    const isOffline = lots.isDrawn(0.3);
    let isWorking = true;
    const work = edit(place).finally(() => {
      isWorking = false;
    });
    const [last] = await Promise.all([
      work,
      colleague.work(() => isWorking),
      isOffline && takeNetworkAway(aws, lots, () => isWorking),
    ]);
    using writer = last;
    log('All comes to rest');
    aws.reset();
    const sessions = await settle(writer);
    const history = await readHistory(client, colleague);
    for (const [key, versions] of history)
      log(`${key}: ${versions.map(({ text, id }) => `${text} (${id})`).join(', ')}`);
    return findFaults({ entries: writer.journal.read(), sessions, history });
  } finally {
    rmSync(home, { recursive: true, maxRetries: 3 });
  }
}

const longestSettling = 60_000;

/** Goes on with all sessions until each has its last text in the bucket, or cannot bring it there. */
async function settle(writer: Writer) {
  const end = performance.now() + longestSettling;
  const isAtRest = ({ status, pendingChange, localPath, synced }: EditSession) =>
    // An editor was killed while it saved.
    !existsSync(localPath) ||
    (status === 'watching' && !pendingChange && synced?.sha256 === hash('sha256', readFileSync(localPath)));
  for (const index of [1, 0]) {
    writer.signIn(index);
    for (;;) {
      const sessions = await writer.ownSessions();
      if (sessions.every(isAtRest) || performance.now() > end) break;
      for (const session of sessions) await writer.goOn(session);
      await sleep(20);
    }
  }
  return await writer.sessions();
}
