import type { LogoutResult } from '@corvane/bridge/connections/signIn.ts';
import { withinTime } from '../../async/withinTime.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { attemptAll } from './attemptAll.ts';
import type { SessionOperationBarrier } from './sessionOperationBarrier.ts';

export interface LogoutDependencies {
  barrier: SessionOperationBarrier;
  /** Stops every owner of background work; fails when one does not stop. */
  stopWork(): Promise<unknown>;
  /** Fails while any work is still reported. */
  verifyStopped(): void;
  clearAwsSession(): unknown;
  clearAccount(): unknown;
  /** Tells the window how the account stands afterwards. */
  publish(): unknown;
  /** How long each stage may be waited for. */
  timeoutMs?: number;
}

/** Makes the one logout of the process. Calls while it runs share its result; it never fails itself. */
export function createSessionLogout(deps: LogoutDependencies): () => Promise<LogoutResult> {
  let inFlight: Promise<LogoutResult> | undefined;
  return () => {
    inFlight ??= logOut(deps, () => {
      inFlight = undefined;
    });
    return inFlight;
  };
}

function logOut(deps: LogoutDependencies, onRelease: () => void): Promise<LogoutResult> {
  const { barrier, timeoutMs = 30_000 } = deps;
  const stages = new Set<Promise<unknown>>();
  const bounded = async (stage: Promise<unknown>) => {
    const settled = stage.finally(() => stages.delete(settled));
    stages.add(settled);
    await withinTime(settled, timeoutMs, 'Logout did not finish in time. Check the current state and retry.');
  };
  const run = async (): Promise<LogoutResult> => {
    try {
      // Owners first, so that requests which wait for them can end; again, for what those requests still started.
      await bounded(deps.stopWork());
      await bounded(barrier.drain());
      await bounded(deps.stopWork());
      deps.verifyStopped();
    } catch (error) {
      return { success: false, signedOut: false, mode: 'account', error: messageOf(error) };
    }
    const errors = await attemptAll([deps.clearAwsSession, deps.clearAccount, deps.publish]);
    return errors.length === 0
      ? { success: true, signedOut: true, mode: 'account' }
      : { success: false, signedOut: true, mode: 'account', error: errors.join('; ') };
  };
  // A stage that timed out still runs: admission reopens only after it, so that it cannot touch a new sign-in.
  const release = async () => {
    await Promise.allSettled(stages);
    barrier.end();
    onRelease();
  };

  barrier.begin();
  const result = Promise.resolve().then(run);
  void result.then(release);
  return result;
}
