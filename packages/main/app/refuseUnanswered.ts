import { allRequests } from '@corvane/bridge/api.ts';
import { joinList } from '@corvane/bridge/joinList.ts';
import type { RequestRegistry } from '@corvane/shell';

/**
 * Gives each request that has no handler one that tells the user which features could not be started. The log has the
 * reason, and the diagnostics have the end of the log.
 */
export function refuseUnanswered(registry: RequestRegistry, failedFeatures: readonly string[]): void {
  const refuse = () => {
    throw new Error(
      `${joinList(failedFeatures)} could not be started. Close Corvane and start it again. If that does not help, “Copy diagnostics” in the command palette tells why.`,
    );
  };
  for (const { channel } of allRequests) if (!registry.has(channel)) registry.handle(channel, refuse);
}
