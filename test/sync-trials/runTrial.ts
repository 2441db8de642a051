import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PutBucketVersioningCommand } from '@aws-sdk/client-s3';
import type { LocalAws } from '../aws/index.ts';
import { Computer } from './computer.ts';
import { disturb } from './disturb.ts';
import { Journal } from './journal.ts';
import { Lots } from './lots.ts';
import { clone, type Place, setBack } from './setBack.ts';
import { Stranger } from './stranger.ts';
import { Trial, type TrialParts } from './trial.ts';
import { useUntilKilled } from './useUntilKilled.ts';

export interface TrialOptions {
  /** With an even one, much also happens by accident; the others show best what the program does wrong without. */
  seed: number;
  /** How often each user does something, or each program is killed, before all comes to rest. */
  length: number;
  /** How often it does. */
  rests: number;
  log(text: string): void;
}

const program = new URL('./computerProcess.ts', import.meta.url);
const day = 24 * 60 * 60_000;
/** How often the users end their programs before all comes to rest. */
const sessions = 3;

/** Uses two computers at once on a bad line, one of them with its clock a day ahead. Answers what is wrong when they rest. */
export async function runTrial(aws: LocalAws, options: TrialOptions): Promise<string[]> {
  const { length, log } = options;
  return await run(aws, options, async (places, lots) => {
    const journal = new Journal(join(places[0].home, 'journal of a stranger'));
    const stranger = new Stranger(aws.client(), { journal, lots, log });
    for (let session = 0; session < sessions; session++) {
      {
        using desktop = new Computer({ ...places[0], seed: lots.draw(), isSlow: true });
        using laptop = new Computer({ ...places[1], seed: lots.draw(), isSlow: true });
        const works = [desktop, laptop].map((computer) => computer.work(length / sessions));
        await Promise.all([...works, stranger.work(length / sessions / 5)]);
      }
      for (const place of places) await setBack(place, lots);
    }
    return { others: [journal] };
  });
}

/** Does as `runTrial` with programs that are killed again and again. */
export async function runKilledTrial(aws: LocalAws, options: TrialOptions): Promise<string[]> {
  const { length, log } = options;
  const use = async (place: Place, lots: Lots) => {
    for (let kill = 0; kill < length; kill++) {
      const options = { ...place, seed: lots.draw() };
      await useUntilKilled(aws, { program, name: place.name, options, log }, lots);
      await setBack(place, lots);
    }
  };
  return await run(aws, options, async (places, lots) => {
    await Promise.all(places.map((place) => use(place, lots)));
    return { areKilled: true };
  });
}

async function run(
  aws: LocalAws,
  { seed, rests, log }: TrialOptions,
  use: (places: [Place, Place], lots: Lots) => Promise<TrialParts>,
): Promise<string[]> {
  const lots = new Lots(seed);
  const places = await prepare(aws, lots, { seed, log });
  const homes = places.map(({ home }) => home);
  const unanswered = new Set<string>();
  try {
    if (places[0].accidents && lots.isDrawn(0.3)) await clone(places[0], places[1]);
    for (let rest = 0; rest < rests; rest++) {
      disturb(aws, lots, [
        // Files change while they arrive.
        [{ share: 0.4, delay: 150 }, 'GetObject'],
        [{ share: 0.3, delay: 40 }],
      ]);
      const parts = await use(places, lots);
      using desktop = new Computer(places[0]);
      using laptop = new Computer(places[1]);
      const trial = new Trial(aws, [desktop, laptop], { ...parts, unanswered });
      log('All comes to rest');
      await trial.rest();
      const faults = await trial.findFaults();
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

async function prepare(
  aws: LocalAws,
  lots: Lots,
  { seed, log }: Pick<TrialOptions, 'seed' | 'log'>,
): Promise<[Place, Place]> {
  const endpoint = lots.isDrawn(0.5) ? aws.endpoint : undefined;
  const place = (name: string): Place => ({
    ...{ name, keys: aws.credentials, endpoint, log, seed: lots.draw() },
    accidents: seed % 2 === 0 ? 0.3 : 0,
    home: mkdtempSync(join(tmpdir(), `corvane-${name}-`)),
    settings: {
      autoSync: false,
      deleteRemoteOnLocalDelete: lots.isDrawn(0.7),
      preserveFileMetadata: lots.isDrawn(0.5),
    },
  });
  if (lots.isDrawn(0.5)) {
    const VersioningConfiguration = { Status: 'Enabled' } as const;
    await aws.client().send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration }));
  }
  return [place('desktop'), { ...place('laptop'), form: 'NFD', ahead: day }];
}
