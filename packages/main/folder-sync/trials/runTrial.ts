import { PutBucketVersioningCommand } from '@aws-sdk/client-s3';
import type { LocalAws } from '../../../../test/aws/index.ts';
import { Computer } from './computer.ts';
import { Lots } from './lots.ts';
import { Trial } from './trial.ts';

export interface TrialOptions {
  seed: number;
  /** How often each user does something before all comes to rest, which it does three times. */
  length: number;
  log(text: string): void;
}

const day = 24 * 60 * 60_000;

/** Uses two computers at once on a bad line, one of them with its clock a day ahead. Answers what is wrong when they rest. */
export async function runTrial(aws: LocalAws, { seed, length, log }: TrialOptions): Promise<string[]> {
  const lots = new Lots(seed);
  const options = { keys: aws.credentials, endpoint: lots.isDrawn(0.5) ? aws.endpoint : undefined, log };
  if (lots.isDrawn(0.5)) {
    const VersioningConfiguration = { Status: 'Enabled' } as const;
    await aws.client().send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration }));
  }
  using desktop = new Computer({ ...options, name: 'desktop', seed: seed * 2 });
  using laptop = new Computer({ ...options, name: 'laptop', seed: seed * 2 + 1, form: 'NFD', ahead: day });
  const computers = [desktop, laptop];
  const trial = new Trial(aws, computers);
  for (let phase = 0; phase < 3; phase++) {
    disturb(aws, lots);
    await Promise.all(computers.map((computer) => computer.work(length)));
    aws.reset();
    log('All comes to rest');
    await trial.rest();
    const faults = await trial.findFaults();
    if (faults.length > 0) return faults;
  }
  return [];
}

/** Lets the line be slow, cut off requests and replies, and servers refuse. */
function disturb(aws: LocalAws, lots: Lots): void {
  const hit = (fault: Parameters<LocalAws['fault']>[1]) =>
    aws.fault({}, { share: 0.05, seed: lots.next(), ...fault });
  hit({ share: 0.3, delay: 40 });
  hit({ cutReplyAfter: 0 });
  hit({ cutReplyAfter: 40 });
  hit({ cutRequestAfter: 0 });
  hit({ status: 503, code: 'SlowDown' });
}
