import { setTimeout as sleep } from 'node:timers/promises';
import type { Fault, LocalAws, Match } from '../aws/index.ts';
import type { Lots } from './lots.ts';

/** Lets the line cut off requests and replies, and the server be busy; before and after that what else goes wrong, and where. */
export function disturb(
  aws: LocalAws,
  lots: Lots,
  before: readonly (readonly [Fault, Match?])[],
  after: readonly (readonly [Fault, Match?])[] = [],
): void {
  const usual = [
    [{ cutReplyAfter: 0 }],
    [{ cutReplyAfter: 40 }],
    [{ cutRequestAfter: 0 }],
    [{ status: 503, code: 'SlowDown' }],
  ] as const;
  for (const [fault, match = {}] of [...before, ...usual, ...after])
    aws.fault(match, { share: 0.05, seed: lots.next(), ...fault });
}

/** Lets the network be gone for a moment, again and again. */
export async function takeNetworkAway(aws: LocalAws, lots: Lots, isWorking: () => boolean): Promise<void> {
  while (isWorking()) {
    await sleep(lots.next() * 3000);
    const reconnect = await aws.disconnect();
    await sleep(lots.next() * 400);
    await reconnect();
  }
}
