/*
 * Plays one seeded trial and returns a line for each text that the ledger finds lost. It sets up
 * two storages, a home folder and a ledger, lets a colleague make some changes, and only then
 * turns on the faults. After that the program's process is started, and killed and started anew as
 * often as asked, while the colleague, the network cuts and the crowding of the drive go on beside
 * it, until isWorking turns false. The ledger is asked once all of them have ended, and the
 * temporary folder is removed also after a failure.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CreateBucketCommand, PutBucketVersioningCommand, type S3Client } from '@aws-sdk/client-s3';
import type { LocalAws } from '../aws/index.ts';
import { notImplemented, usesAny } from '../aws/missing/lacks.ts';
import { canMakeExt4Drives, Ext4Drive } from '../support/ext4Drive.ts';
import { disturb, takeNetworkAway } from '../sync-trials/disturb.ts';
import { Lots } from '../sync-trials/lots.ts';
import { startProcess, useUntilKilled } from '../sync-trials/useUntilKilled.ts';
import { backUp, CrowdedDrive } from './accidents.ts';
import { Colleague } from './colleague.ts';
import { Ledger } from './ledger.ts';
import { journalOf, ownFolderIn } from './person.ts';
import type { PersonRun } from './personProcess.ts';
import { bucket, Places, type Storage } from './places.ts';

const program = new URL('./personProcess.ts', import.meta.url);

export interface TrialOptions {
  seed: number;
  /** How much the person does. */
  length: number;
  /** How often the program is killed before. */
  kills: number;
  log(text: string): void;
}

/** Lets somebody and a colleague work on the same folders at AWS and at a compatible server. Answers what is lost. */
export async function runTrial(
  aws: LocalAws,
  server: LocalAws,
  { seed, length, kills, log }: TrialOptions,
): Promise<string[]> {
  const lots = new Lots(seed);
  const temporary = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-features-')));
  // Where no such drive can be made, no lot is drawn here, so the same seed then gives other lots
  // from this line on.
  const drive = canMakeExt4Drives && lots.isDrawn(0.15) ? new Ext4Drive(temporary) : undefined;
  const home = drive?.path ?? join(temporary, 'home');
  mkdirSync(home, { recursive: true });
  const folder = ownFolderIn(home);
  mkdirSync(folder);
  const storages = [await open(aws, 'here'), await open(server, 'there')];
  const places = new Places(storages, folder);
  const ledger = new Ledger(journalOf(home), places);
  try {
    for (const client of places.clients.values()) await prepare(client, lots);
    // The colleague gets lots of its own, seeded by one draw, so its draws do not shift those of
    // the trial while both run.
    const colleague = new Colleague(ledger, places, new Lots(lots.draw()), log);
    for (let count = 0; count < 12; count++) await colleague.change();
    const knows = lots.pick(['knows', 'refuses', 'ignores'] as const);
    log(`The compatible server ${knows} conditions`);
    // Users are told to let nobody else write where a server cannot refuse that.
    if (knows !== 'knows') colleague.storages = ['here'];
    if (knows === 'refuses') server.fault(usesAny(['conditions']), notImplemented);
    for (const storage of [aws, server]) {
      // Only the compatible server can ignore conditions; for the other storage this stays false.
      const ignoreConditions = storage === server && knows === 'ignores';
      disturb(
        storage,
        lots,
        [[{ share: 0.3, delay: 60, ignoreConditions }]],
        [[{ share: 1, ignoreConditions }]],
      );
    }

    let isWorking = true;
    const crowded = drive && new CrowdedDrive(drive, lots);
    const logUse = (text: string) => {
      crowded?.beginUse();
      log(text);
    };
    const use = async () => {
      // A function, so that every start draws a new seed. Without a length the person goes on
      // until killed.
      const options = (): PersonRun => ({ home, storages, seed: lots.draw() });
      const useForMoment = async () => {
        const signal = lots.pick(['SIGKILL', 'SIGTERM'] as const);
        const details = { program, name: 'The program', options: options(), signal, longest: 6000 };
        await useUntilKilled(aws, { ...details, log: logUse }, lots);
        crowded?.endUse();
      };
      // With kills at 2, two runs are cut short, perhaps a third between the backup and putting it
      // back, and the run with a length comes last.
      for (let kill = 0; kill < kills; kill++) await useForMoment();
      if (kills > 0 && lots.isDrawn(0.25)) {
        const putBack = backUp(home, ledger);
        await useForMoment();
        await putBack();
        log('An earlier copy of the data of the program takes their place');
      }
      await startProcess(aws, { program, options: { ...options(), length }, log: logUse }).ended;
    };
    // The flag falls also when a run fails, or the others would still be told that work goes on.
    const used = use().finally(() => {
      isWorking = false;
    });
    const offline = [aws, server].filter(() => lots.isDrawn(0.2));
    await Promise.all([
      used,
      colleague.work(() => isWorking),
      ...offline.map((storage) => takeNetworkAway(storage, lots, () => isWorking)),
      crowded?.crowd(() => isWorking),
    ]);
    const lost = await ledger.findLost();
    for (const id of lost) log(`${id}: ${ledger.historyOf(id).join(', ')}`);
    return lost.map((id) => `${id} is lost`);
  } finally {
    // The drive was made with the temporary folder, so it is released before that folder is
    // removed.
    drive?.[Symbol.dispose]();
    rmSync(temporary, { recursive: true, maxRetries: 3 });
  }
}

async function open(aws: LocalAws, name: Storage['name']): Promise<Storage> {
  const { protocol, hostname, port } = await aws.client().config.endpoint!();
  return {
    name,
    quietEndpoint: `${protocol}//${hostname}:${port}`,
    endpoint: aws.endpoint,
    keys: aws.credentials,
  };
}

/** Makes the bucket, which mostly keeps versions. */
async function prepare(client: S3Client, lots: Lots): Promise<void> {
  await client.send(new CreateBucketCommand({ Bucket: bucket }));
  // Each bucket draws for itself; about one in five stays without versions, and there an
  // overwritten object cannot be brought back from the storage.
  if (lots.isDrawn(0.2)) return;
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await client.send(new PutBucketVersioningCommand({ Bucket: bucket, VersioningConfiguration }));
}
