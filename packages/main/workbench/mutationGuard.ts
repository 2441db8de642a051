import type { ReadOnlyRefusal } from '@corvane/bridge/declare.ts';
import type { RequestRegistry } from '@corvane/shell';
import { messageOf } from '../errors/messageOf.ts';
import { isRecord } from '../requests/isRecord.ts';
import type { AuditLog } from './auditLog.ts';
import { onlyStops, usesActiveProfileMutationGuard } from './channelEffect.ts';
import type { ReadOnlyProfiles } from './readOnlyProfiles.ts';
import type { RecentWrites } from './undo/recentWrites.ts';

/** What guards and records the changes made at AWS. */
export interface Workbench {
  readonly audit: AuditLog;
  readonly profiles: ReadOnlyProfiles;
  /** The signed-in profile, or null. */
  getProfileName(): string | null;
  /** Keeps what can be taken back. */
  readonly writes?: Pick<RecentWrites, 'during'> | undefined;
}

/** The name under which the signed-in profile is guarded, also when it has none. */
export function activeProfile({ getProfileName }: Pick<Workbench, 'getProfileName'>): string {
  return getProfileName() || 'active profile';
}

/** Whether who is signed in may change nothing now. For work that begins by itself: the audit log hears nothing of it. */
export function isReadOnly(workbench: Workbench): boolean {
  return workbench.profiles.blocks(activeProfile(workbench));
}

const guarded = new WeakSet<RequestRegistry>();

/**
 * Lets every change that is registered from now on ask first whether the active profile may be written to. A
 * refusal is the request's reply, in its handler's place; what runs is written to the audit log. What only stops
 * something is written there too, but always runs.
 */
export function installGlobalMutationGuard(ipc: RequestRegistry, workbench: Workbench): void {
  if (guarded.has(ipc)) return;
  guarded.add(ipc);
  const { profiles, audit, writes } = workbench;
  const register = ipc.handle;
  ipc.handle = (channel, handler) => {
    if (!usesActiveProfileMutationGuard(channel)) {
      register(channel, handler);
      return;
    }
    register(channel, async (event, input) => {
      const profile = activeProfile(workbench);
      const resource = resourceOf(input) ?? channel;
      if (!onlyStops(channel)) {
        const check = profiles.check(profile, channel, resource);
        if (!check.allowed) return { success: false, ...check } satisfies ReadOnlyRefusal;
      }
      const record = (status: 'success' | 'failed', detail?: string) =>
        audit.append({ profile, operation: channel, resource, status, detail });
      try {
        const answer = () => handler(event, input);
        const reply = await (writes ? writes.during(channel, answer) : answer());
        const { success, error } = (reply ?? {}) as { success?: unknown; error?: unknown };
        if (success === false) record('failed', typeof error === 'string' ? error : undefined);
        else record('success');
        return reply;
      } catch (error) {
        record('failed', messageOf(error));
        throw error;
      }
    });
  };
}

/** What a request's input says that it changes. */
function resourceOf(input: unknown): string | undefined {
  if (!isRecord(input)) return undefined;
  const { bucketName, bucket, key, name } = input;
  return [bucketName, bucket, key, name].find((each) => typeof each === 'string' && each !== '') as
    | string
    | undefined;
}
