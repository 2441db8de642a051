/*
 * Runs two computers against one local S3 on a disturbed line and reports what is wrong once they
 * have come to rest. Both kinds of trial prepare the bucket and the places from the seed, then go
 * through rounds: set the faults, use the computers, reset the server, let all settle and look.
 * The first round with faults ends the trial, and an empty array means that no round had one.
 * Folders live on from round to round, so later rounds start from what earlier ones left.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PutBucketVersioningCommand } from '@aws-sdk/client-s3';
import type { LocalAws } from '../../../../test/aws/index.ts';
import { Computer, type ComputerOptions } from './computer.ts';
import { Lots } from './lots.ts';
import { Trial } from './trial.ts';
import { useUntilKilled } from './useUntilKilled.ts';

export interface TrialOptions {
  seed: number;
  /** How often each user does something, or each program is killed, before all comes to rest. */
  length: number;
  /** How often it does. */
  rests: number;
  log(text: string): void;
}

const day = 24 * 60 * 60_000;

/** Uses two computers at once on a bad line, one of them with its clock a day ahead. Answers what is wrong when they rest. */
export async function runTrial(aws: LocalAws, options: TrialOptions): Promise<string[]> {
  const { length, rests } = options;
  const { lots, places } = await prepare(aws, options);
  using desktop = new Computer(places[0]);
  using laptop = new Computer(places[1]);
  const computers = [desktop, laptop];
  for (let rest = 0; rest < rests; rest++) {
    disturb(aws, lots);
    await Promise.all(computers.map((computer) => computer.work(length)));
    const faults = await restAndLook(aws, computers, options);
    if (faults.length > 0) return faults;
  }
  return [];
}

/** The same with programs that are killed again and again. */
export async function runKilledTrial(aws: LocalAws, options: TrialOptions): Promise<string[]> {
  const { length, rests, log } = options;
  const { lots, places } = await prepare(aws, options);
  const homes = places.map(({ name }) => mkdtempSync(join(tmpdir(), `corvane-${name}-`)));
  try {
    for (let rest = 0; rest < rests; rest++) {
      disturb(aws, lots);
      const use = async (place: ComputerOptions, index: number) => {
        for (let kill = 0; kill < length; kill++) {
          // A new seed for each start, so that a restarted program is not bound to the choices of
          // the one before. Both places draw from the same lots at once: which of them gets which
          // number depends on timing.
          const seed = Math.floor(lots.next() * 1e9);
          await useUntilKilled(aws, { ...place, seed, log, home: homes[index] }, lots);
        }
      };
      await Promise.all(places.map(use));
      // Opened only when the programs of both places have ended, and disposed at the end of the
      // round, before the next programs use the same homes.
      using desktop = new Computer({ ...places[0], home: homes[0] });
      using laptop = new Computer({ ...places[1], home: homes[1] });
      const faults = await restAndLook(aws, [desktop, laptop], options);
      const left = homes.flatMap((home) =>
        readdirSync(join(home, 'folder'), { recursive: true, encoding: 'utf8' }),
      );
      // A kill may interrupt a file half written. After the rest, such a temporary file counts as
      // a fault too, though no content is lost by it.
      faults.push(...left.filter((path) => path.includes('.tmp')).map((path) => `${path} is left`));
      if (faults.length > 0) return faults;
    }
    return [];
  } finally {
    for (const home of homes) rmSync(home, { recursive: true, maxRetries: 3 });
  }
}

async function prepare(aws: LocalAws, { seed, log }: TrialOptions) {
  const lots = new Lots(seed);
  const common = { keys: aws.credentials, endpoint: lots.isDrawn(0.5) ? aws.endpoint : undefined, log };
  // Twice the seed keeps the seeds of different trials apart: trial 3 uses 6 and 7, trial 4 uses 8
  // and 9.
  const places: [ComputerOptions, ComputerOptions] = [
    { ...common, name: 'desktop', seed: seed * 2 },
    { ...common, name: 'laptop', seed: seed * 2 + 1, form: 'NFD', ahead: day },
  ];
  if (lots.isDrawn(0.5)) {
    const VersioningConfiguration = { Status: 'Enabled' } as const;
    await aws.client().send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration }));
  }
  return { lots, places };
}

async function restAndLook(aws: LocalAws, computers: readonly Computer[], { log }: TrialOptions) {
  // Has to come before the rest, which is meant to run without the faults that disturb has set for
  // the round.
  aws.reset();
  log('All comes to rest');
  const trial = new Trial(aws, computers);
  await trial.rest();
  return await trial.findFaults();
}

/** Lets the line be slow, cut off requests and replies, and servers refuse. */
function disturb(aws: LocalAws, lots: Lots): void {
  // The fault is spread last, so its own share wins: the delay hits with 0.3, the others with
  // 0.05.
  const hit = (fault: Parameters<LocalAws['fault']>[1]) =>
    aws.fault({}, { share: 0.05, seed: lots.next(), ...fault });
  hit({ share: 0.3, delay: 40 });
  hit({ cutReplyAfter: 0 });
  hit({ cutReplyAfter: 40 });
  hit({ cutRequestAfter: 0 });
  hit({ status: 503, code: 'SlowDown' });
}
