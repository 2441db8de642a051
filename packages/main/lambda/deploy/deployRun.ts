import { setTimeout as pause } from 'node:timers/promises';
import type { DeployStep } from '@corvane/bridge/lambda/deployment.ts';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import type { DeployResult, ResourceOutcome, TriggerResources } from '@corvane/bridge/lambda/deployResult.ts';
import { attemptsOf, hasCode, httpStatusOf, isTransientTransferError } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { DeployClients } from './deployClients.ts';
import type { DeployNames } from './deployNames.ts';

/** What takes one change at AWS back. It does no harm where the change was not made. */
export interface UndoAction {
  /** Such as "delete function". */
  label: string;
  type: string;
  identifier: string;
  run: () => Promise<unknown>;
}

export const deleteFunctionLabel = 'delete function';

/** What a deploy knows of itself so far. */
type Made = Pick<
  DeployResult,
  'functionArn' | 'roleArn' | 'roleName' | 'targetArn' | 'version' | 'aliasArn' | 'statementId'
>;

/** For how long a rollback waits in all for a lost connection and for what AWS is busy with, in milliseconds. */
const patience = 5 * 60_000;

/** One deploy: what it has told, what it has made, and how each change is taken back. */
export class DeployRun {
  readonly params: DeployParams;
  readonly clients: DeployClients;
  readonly progress: string[] = [];
  readonly warnings: string[] = [];
  readonly made: Made = {};
  readonly triggerResources: TriggerResources = {};
  /** Known from the first answer of AWS on. */
  names!: DeployNames;
  /** Whether the role is this deploy's own. */
  hasCreatedRole = false;
  readonly #undos: { action: UndoAction; outcome: ResourceOutcome }[] = [];
  readonly #onStep: (step: DeployStep) => void;
  /** Says that the deploy has to end, and take back what it has made. */
  readonly signal: AbortSignal | undefined;
  #stepId: DeployStep['stepId'] = 'account';

  constructor(
    params: DeployParams,
    clients: DeployClients,
    { onStep, signal }: { onStep: (step: DeployStep) => void; signal?: AbortSignal | undefined },
  ) {
    this.params = params;
    this.clients = clients;
    this.#onStep = onStep;
    this.signal = signal;
  }

  get resources(): ResourceOutcome[] {
    return this.#undos.map(({ outcome }) => outcome);
  }

  /** Tells how far the deploy is. Fails once it has to end. */
  step(stepId: DeployStep['stepId'], status: DeployStep['status'], message?: string): void {
    this.signal?.throwIfAborted();
    this.#tell(stepId, status, message);
  }

  /** Tells more about the step that was begun last. */
  readonly log = (message: string): void => this.step(this.#stepId, 'in_progress', message);

  /** Waits, but not for a deploy that has to end. */
  async wait(milliseconds: number): Promise<void> {
    await pause(milliseconds, undefined, { signal: this.signal }).catch(() => this.signal?.throwIfAborted());
  }

  /**
   * Makes a change, and remembers how to take it back. An answer may get lost after the change was made: `find` then looks for
   * what is new by its name. Where it finds nothing, `undo` gets nothing and looks again when its turn comes.
   */
  async change<Reply>({
    send,
    find,
    undo,
  }: {
    send: () => Promise<Reply>;
    find?: () => Promise<Reply | undefined>;
    undo: (reply: Reply | undefined) => UndoAction | undefined;
  }): Promise<Reply> {
    let reply: Reply | undefined;
    try {
      reply = await send();
    } catch (error) {
      if (isRefused(error)) throw error;
      reply = await find?.().catch(() => undefined);
      if (reply === undefined) {
        this.#addUndo(undo(undefined));
        throw error;
      }
    }
    this.#addUndo(undo(reply));
    this.signal?.throwIfAborted();
    return reply;
  }

  #addUndo(action: UndoAction | undefined): void {
    if (!action) return;
    const { label, type, identifier } = action;
    const cleanup = `Review and perform: ${label}. Verify ${identifier} in AWS before removing any shared resource.`;
    this.#undos.push({ action, outcome: { type, identifier, action: label, rollback: 'pending', cleanup } });
  }

  /** How the deploy has ended, with all that it has made. */
  succeed(): DeployResult {
    return { success: true, ...this.#report(), rollbackStatus: 'not-needed', manualCleanup: [] };
  }

  /** Takes back all that was changed, the last change first, and tells what could not be. */
  async rollBack(reason: unknown): Promise<DeployResult> {
    const error = reasonOf(reason);
    this.#tell(this.#stepId, 'failed', error);
    if (this.#undos.length > 0) this.progress.push('Rolling back...');
    const rollbackFailures: string[] = [];
    let hasFunctionStayed = false;
    const waitsUntil = performance.now() + patience;
    for (const { action, outcome } of this.#undos.toReversed()) {
      try {
        if (hasFunctionStayed && this.hasCreatedRole && outcome.type === 'role') {
          throw new Error(
            'Created function could not be deleted; retaining its execution role for manual cleanup.',
          );
        }
        await takeBack(action, waitsUntil);
        outcome.rollback = 'completed';
        this.progress.push(`Rolled back: ${action.label}`);
      } catch (failure) {
        outcome.rollback = 'failed';
        outcome.error = messageOf(failure);
        rollbackFailures.push(`${action.label}: ${outcome.error}`);
        hasFunctionStayed ||= action.label === deleteFunctionLabel;
      }
    }
    const manualCleanup = this.resources.filter(({ rollback }) => rollback === 'failed');
    const isComplete = manualCleanup.length === 0;
    return {
      success: false,
      error,
      ...this.#report(),
      rollbackStatus: !isComplete ? 'incomplete' : this.#undos.length > 0 ? 'completed' : 'not-needed',
      ...(!isComplete && { rollbackFailures }),
      manualCleanup,
    };
  }

  #tell(stepId: DeployStep['stepId'], status: DeployStep['status'], message?: string): void {
    if (status === 'in_progress') this.#stepId = stepId;
    if (message) this.progress.push(message);
    this.#onStep({ stepId, status, message });
  }

  #report() {
    return {
      ...this.made,
      triggerMode: this.params.triggerMode ?? 's3',
      triggerResources: this.triggerResources,
      warnings: this.warnings,
      progress: this.progress,
      resources: this.resources,
    };
  }
}

/** Whether a change was certainly not made: the first try was refused. */
function isRefused(error: unknown): boolean {
  const status = httpStatusOf(error);
  return status !== undefined && status < 500 && attemptsOf(error) === 1;
}

/** What AWS answers while a resource is still being changed. */
const busy = [
  'ResourceConflictException',
  'ResourceInUseException',
  'ConcurrentModificationException',
  'ConcurrentModification',
  'OperationAborted',
];

/** Tries again what may pass by itself: the next changes are of no use to take back as long as this one stands. */
async function takeBack({ run }: UndoAction, waitsUntil: number): Promise<void> {
  for (let milliseconds = 2000; ; milliseconds = Math.min(2 * milliseconds, 30_000)) {
    try {
      await run();
      return;
    } catch (error) {
      const reasons = [error, (error as Error).cause];
      const mayPass = reasons.some((each) => hasCode(each, ...busy) || isTransientTransferError(each));
      if (!mayPass || performance.now() + milliseconds > waitsUntil) throw error;
    }
    await pause(milliseconds);
  }
}

function reasonOf(error: unknown): string {
  if (hasCode(error, 'ResourceConflictException')) {
    return 'Another update to this function is in progress. Wait a moment and deploy again.';
  }
  return messageOf(error) || 'The deployment failed.';
}
