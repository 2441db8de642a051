import { allRequests } from '@corvane/bridge/api.ts';
import { notBuiltYet } from '@corvane/bridge/app/notBuiltYet.ts';
import type { RequestRegistry } from '@corvane/shell';

/** Gives each request that has no handler one that tells the user so. To be called when all features are registered. */
export function refuseUnbuilt(registry: RequestRegistry): void {
  for (const { channel } of allRequests) if (!registry.has(channel)) registry.handle(channel, refuse);
}

function refuse(): never {
  throw new Error(notBuiltYet);
}
