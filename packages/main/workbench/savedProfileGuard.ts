import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import type { Workbench } from './mutationGuard.ts';

/** A saved account that a job changes something in. */
export interface MutationTarget {
  accountId: string;
  role: 'source' | 'destination';
}

/** Fails with `code`, `profile`, `profileLabel` and `role` at the first account whose profile is read-only. */
export type SavedProfileGuard = (targets: readonly MutationTarget[], operation: string) => void;

interface Saved {
  listStoredAccounts(): Pick<SavedAccount, 'id' | 'label' | 'profileName'>[];
}

/** Guards the saved accounts that jobs change, whoever is signed in. */
export function createSavedProfileGuard(
  { profiles, audit }: Pick<Workbench, 'profiles' | 'audit'>,
  saved: Saved,
): SavedProfileGuard {
  return function assertSavedProfileMutationsAllowed(targets, operation) {
    const accounts = saved.listStoredAccounts();
    for (const { accountId, role } of targets) {
      const { label = '', profileName } = accounts.find(({ id }) => id === accountId) ?? {};
      const profile = profileName || label || accountId;
      if (!profiles.blocks(profile)) continue;
      const profileLabel = label || profile;
      const message = `The ${role} profile “${profileLabel}” is read-only in Corvane. Turn read-only off for it in Operate → Guardrails, then try again.`;
      audit.append({ profile, operation, resource: profileLabel, status: 'blocked', detail: message });
      throw Object.assign(new Error(message), { code: 'READ_ONLY_PROFILE', profile, profileLabel, role });
    }
  };
}
