import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PutBucketVersioningCommand } from '@aws-sdk/client-s3';
import type { LocalAws } from '../aws/index.ts';
import { Computer, type ComputerOptions } from './computer.ts';
import { Journal } from './journal.ts';
import { Lots } from './lots.ts';
import { Stranger } from './stranger.ts';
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

const program = new URL('./computerProcess.ts', import.meta.url);
const day = 24 * 60 * 60_000;

/** Uses two computers at once on a bad line, one of them with its clock a day ahead. Answers what is wrong when they rest. */
export async function runTrial(aws: LocalAws, options: TrialOptions): Promise<string[]> {
  const { length, rests } = options;
  const { lots, places } = await prepare(aws, options);
  using desktop = new Computer({ ...places[0], isSlow: true });
  using laptop = new Computer({ ...places[1], isSlow: true });
  const computers = [desktop, laptop];
  const journal = new Journal(join(desktop.sync.home, 'journal of a stranger'));
  const stranger = new Stranger(aws.client(), { journal, lots, log: options.log });
  const trial = new Trial(aws, computers, { others: [journal] });
  for (let rest = 0; rest < rests; rest++) {
    disturb(aws, lots);
    await Promise.all([...computers.map((computer) => computer.work(length)), stranger.work(length / 5)]);
    const faults = await restAndLook(trial, options);
    if (faults.length > 0) return faults;
  }
  return [];
}

/** Does as `runTrial` with programs that are killed again and again. */
export async function runKilledTrial(aws: LocalAws, options: TrialOptions): Promise<string[]> {
  const { length, rests, log } = options;
  const { lots, places } = await prepare(aws, options);
  const homes = places.map(({ name }) => mkdtempSync(join(tmpdir(), `corvane-${name}-`)));
  try {
    for (let rest = 0; rest < rests; rest++) {
      disturb(aws, lots);
      const use = async (place: ComputerOptions, index: number) => {
        for (let kill = 0; kill < length; kill++) {
          const seed = Math.floor(lots.next() * 1e9);
          const options = { ...place, seed, home: homes[index] };
          await useUntilKilled(aws, { program, name: place.name, options, log }, lots);
        }
      };
      await Promise.all(places.map(use));
      using desktop = new Computer({ ...places[0], home: homes[0] });
      using laptop = new Computer({ ...places[1], home: homes[1] });
      const faults = await restAndLook(new Trial(aws, [desktop, laptop], { areKilled: true }), options);
      const left = homes.flatMap((home) =>
        readdirSync(join(home, 'folder'), { recursive: true, encoding: 'utf8' }),
      );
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
  const choose = () => ({
    settings: { deleteRemoteOnLocalDelete: lots.isDrawn(0.8), preserveFileMetadata: lots.isDrawn(0.5) },
  });
  const places: [ComputerOptions, ComputerOptions] = [
    { ...common, ...choose(), name: 'desktop', seed: seed * 2 },
    { ...common, ...choose(), name: 'laptop', seed: seed * 2 + 1, form: 'NFD', ahead: day },
  ];
  if (lots.isDrawn(0.5)) {
    const VersioningConfiguration = { Status: 'Enabled' } as const;
    await aws.client().send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration }));
  }
  return { lots, places };
}

async function restAndLook(trial: Trial, { log }: TrialOptions) {
  log('All comes to rest');
  await trial.rest();
  return await trial.findFaults();
}

/** Lets the line be slow, cut off requests and replies, and servers refuse. */
function disturb(aws: LocalAws, lots: Lots): void {
  const hit = (fault: Parameters<LocalAws['fault']>[1], match = {}) =>
    aws.fault(match, { share: 0.05, seed: lots.next(), ...fault });
  // Files change while they arrive.
  hit({ share: 0.4, delay: 150 }, { operation: 'GetObject' });
  hit({ share: 0.3, delay: 40 });
  hit({ cutReplyAfter: 0 });
  hit({ cutReplyAfter: 40 });
  hit({ cutRequestAfter: 0 });
  hit({ status: 503, code: 'SlowDown' });
}
