import { join } from 'node:path';
import type { awsProfileRequests } from '@corvane/bridge/connections/awsProfiles.ts';
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import type { ReplyOf } from '@corvane/bridge/declare.ts';
import type { Failure } from '@corvane/bridge/failure.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { Session } from '../session/session.ts';
import { removeIniSections } from './editIni.ts';
import { validateAwsProfileName } from './profileNames.ts';
import { readFileToChange, replaceFiles } from './replaceFiles.ts';

type Reply = ReplyOf<typeof awsProfileRequests.deleteAwsProfile>;

/** Work between two saved accounts. */
interface CrossProfileWork {
  source: { accountId: string };
  destination: { accountId: string };
}

interface CrossProfileTransfer extends CrossProfileWork {
  status: string;
}

export interface ProfileDeletion {
  /** The folder of the AWS files. */
  folder: string;
  session: Readonly<Pick<Session, 'activeAuthMode' | 'currentProfileName'>>;
  listStoredAccounts(): readonly SavedAccount[];
  listTransfers(): readonly CrossProfileTransfer[];
  listSyncs(): readonly CrossProfileWork[];
  /** Stops the session's uploads and folder syncs; fails with what did not stop. */
  stopTransfers(): Promise<unknown>;
  /** Signs out and forgets the keys that the next start would sign in with. */
  endSession(): unknown;
}

/** Deletes a profile unless something needs it. The session ends when it is the profile's. */
export async function deleteAwsProfileSafely(
  profileName: unknown,
  deletion: ProfileDeletion,
): Promise<Reply> {
  const name = typeof profileName === 'string' ? profileName.trim() : profileName;
  const checked = validateAwsProfileName(name);
  if (!checked.valid) return refuse(checked.error);
  try {
    return await deleteProfile(String(name), deletion);
  } catch (error) {
    console.error(`[IPC deleteAwsProfile] Failed to remove profile ${name}:`, error);
    return {
      ...refuse(messageOf(error) || 'Unable to remove AWS profile.'),
      code: extractAwsErrorCode(error),
    };
  }
}

async function deleteProfile(name: string, deletion: ProfileDeletion): Promise<Reply> {
  const { folder, session } = deletion;
  const blockers = findAwsProfileDeletionBlockers(
    name,
    deletion.listStoredAccounts(),
    deletion.listTransfers(),
    deletion.listSyncs(),
  );
  if (blockers.length > 0)
    return refuse(
      `AWS profile "${name}" is still used by ${blockers.join(' and ')}. Cancel or remove those dependencies before deleting the profile.`,
    );

  const isSignedIn = () => session.activeAuthMode === 'accessKey' && session.currentProfileName === name;
  if (isSignedIn()) {
    try {
      await deletion.stopTransfers();
    } catch (error) {
      const reason = messageOf(error) || 'Unknown cancellation error';
      return refuse(`Active transfers could not be stopped: ${reason}`);
    }
  }
  const { removedCredentials, removedConfig } = deleteAwsProfileFiles(folder, name);
  if (!removedCredentials && !removedConfig) return refuse(`AWS profile "${name}" was not found.`);
  // Asked again, as another sign-in may have taken its place while the transfers stopped.
  const deactivated = isSignedIn();
  if (deactivated) await deletion.endSession();
  console.log(`[IPC deleteAwsProfile] Removed profile: ${name}`);
  return { success: true, deactivated };
}

function refuse(error: string): Failure {
  return { success: false, error };
}

/** Takes a profile out of the AWS files of a folder, out of both or out of none. */
export function deleteAwsProfileFiles(
  folder: string,
  profileName: string,
): { removedCredentials: boolean; removedConfig: boolean } {
  const name = validateAwsProfileName(profileName);
  if (!name.valid) throw new Error(name.error);
  const plan = (file: string, sections: string[]) => {
    const read = readFileToChange(join(folder, file));
    const { text: newText, removed } = removeIniSections(read.text ?? '', sections);
    return { ...read, newText, removed };
  };
  const config = plan(
    'config',
    profileName === 'default' ? ['default'] : [`profile ${profileName}`, `profile "${profileName}"`],
  );
  const credentials = plan('credentials', [profileName]);
  // Should the process end in between, the keys are still whole and only lack their settings.
  replaceFiles(
    [config, credentials].filter(({ removed }) => removed),
    'deleting',
  );
  return { removedCredentials: credentials.removed, removedConfig: config.removed };
}

/** The states in which a transfer may still go on. */
export const RESUMABLE_TRANSFER_STATUSES: readonly string[] = [
  'queued',
  'preflighting',
  'running',
  'pausing',
  'paused',
  'canceling',
  'interrupted',
];

/** What would fail without a profile: unfinished transfers and syncs of saved accounts that get their keys from it. */
export function findAwsProfileDeletionBlockers(
  profileName: string,
  accounts: readonly SavedAccount[],
  transfers: readonly CrossProfileTransfer[],
  syncs: readonly CrossProfileWork[],
): string[] {
  const dependent = accounts
    .filter((account) => account.authMethod === 'accessKey' && account.profileName?.trim() === profileName)
    .map(({ id }) => id);
  const usesProfile = ({ source, destination }: CrossProfileWork) =>
    dependent.includes(source.accountId) || dependent.includes(destination.accountId);
  const unfinished = transfers.filter(
    (transfer) => RESUMABLE_TRANSFER_STATUSES.includes(transfer.status) && usesProfile(transfer),
  );
  const count = (work: readonly CrossProfileWork[], what: string) =>
    work.length > 0 ? [`${work.length} ${what}${work.length === 1 ? '' : 's'}`] : [];
  return [
    ...count(unfinished, 'resumable cross-profile transfer'),
    ...count(syncs.filter(usesProfile), 'cross-profile sync relationship'),
  ];
}
