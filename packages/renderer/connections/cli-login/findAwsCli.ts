import { messageOf } from '../../answers/messageOf.ts';

/** The AWS CLI's version, or why it cannot be used. */
export type CliCheck = { version: string } | { problem: string };

/** Looks for an AWS CLI that can sign in through the browser. */
export async function findAwsCli(): Promise<CliCheck> {
  try {
    const reply = await api.checkCLIVersion();
    return reply.success
      ? { version: reply.version || 'unknown' }
      : { problem: reply.error || 'AWS CLI not found' };
  } catch (error) {
    return { problem: messageOf(error, 'Failed to check AWS CLI version') };
  }
}
