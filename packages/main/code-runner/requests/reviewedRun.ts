import type { CodeReply, RunRefusal } from '@corvane/bridge/code-runner/requests.ts';
import { messageOf } from '../../errors/messageOf.ts';
import {
  type DeveloperExecutionContext,
  type PreflightServices,
  prepareDeveloperExecutionContext,
} from '../preflight/prepareDeveloperExecutionContext.ts';
import type { Described } from '../review/describeSource.ts';
import type { ExecutionReviews } from '../review/executionReviews.ts';
import type { RunHandle } from './runsUnderWay.ts';

export interface ReviewServices extends PreflightServices {
  reviews: Pick<ExecutionReviews, 'confirmDeveloperExecution'>;
}

/** Answers as whom to run, with keys that last so many milliseconds where AWS gives such. */
export type RunIdentity = (lifetime: number) => Promise<DeveloperExecutionContext>;

/** Nothing has run, and this is why. */
class RunRefused extends Error {
  readonly code: RunRefusal;

  constructor(message: string, code: RunRefusal) {
    super(message);
    this.code = code;
  }
}

/** Finds out as whom something would run, and has the user decide on it. Fails unless it was approved. */
export async function approveRun(
  services: ReviewServices,
  { signal, onApproved }: RunHandle,
  { description, region, canceled }: { description: Described; region: string; canceled: string },
): Promise<RunIdentity> {
  const identify = async () => {
    try {
      return await prepareDeveloperExecutionContext(services, region, signal);
    } catch (error) {
      signal.throwIfAborted();
      throw new RunRefused(`AWS identity preflight failed: ${messageOf(error)}`, 'IDENTITY_PREFLIGHT_FAILED');
    }
  };
  let context = await identify();
  const { account, arn } = context.identity;
  const profileName = services.session.currentProfileName;
  const isApproved = await services.reviews.confirmDeveloperExecution(
    { ...description, profileName, context },
    signal,
  );
  signal.throwIfAborted();
  if (!isApproved) throw new RunRefused(canceled, 'USER_CANCELED');
  onApproved();
  return async (lifetime) => {
    signal.throwIfAborted();
    if (!context.expiresAt || context.expiresAt - Date.now() >= lifetime) return context;
    // The user may have read for long. Lasting keys must not take the place of the session that was approved.
    context = await identify();
    const { identity, credentials } = context;
    if (identity.account === account && identity.arn === arn && credentials.sessionToken) return context;
    throw new RunRefused(
      'The session that you have approved has ended, and AWS gave no other one like it.',
      'IDENTITY_PREFLIGHT_FAILED',
    );
  };
}

/** The reply to a request that something has kept from running. */
export function refusalOf(error: unknown, otherwise: string): CodeReply & { success: false } {
  return {
    success: false,
    error: messageOf(error) || otherwise,
    ...(error instanceof RunRefused && { code: error.code }),
  };
}
