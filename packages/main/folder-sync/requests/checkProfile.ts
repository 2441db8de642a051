/*
 * Checks a profile of unknown shape field by field and builds the form to be stored. The folder is
 * tested first, on disk, then the destination, the patterns and the optional settings. The first
 * fault throws, so a caller learns of one at a time. Some checks also return a value, the
 * canonical prefix or a list of patterns, and these replace what was sent.
 */
import { isAbsolute } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { isAwsRegionName } from '../../connections/index.ts';
import { bucketNameFault, isFilled, isKey, isText, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { findStats } from '../policies/folderPlace.ts';
import { forbiddenFolder } from '../policies/forbiddenFolders.ts';
import type { FolderSyncServices } from '../services.ts';
import { canonicalizeS3Prefix } from '../store/canonicalizeS3Prefix.ts';

type Services = Pick<FolderSyncServices, 'clients'> & {
  shell: Pick<FolderSyncServices['shell'], 'userDataFolder'>;
};
type Sent = Record<string, unknown>;

/**
 * Optional fields that must be real booleans when present; texts such as 'true' are refused.
 */
const switches = [
  'enabled',
  'autoSync',
  'autoPullEnabled',
  'deleteRemoteOnLocalDelete',
  'requirePreviewOnEverySync',
  'notificationsEnabled',
  'preserveFileMetadata',
];
const choices = {
  initialSyncMode: ['push', 'pull', 'merge'],
  symlinkPolicy: ['skip', 'follow-internal'],
  remoteDeletePolicy: ['preserve', 'review', 'mirror'],
};
/**
 * Anchored at both ends, so the whole text must match. A host and at least one character of path
 * are required, and a port, a query or a user name has no place in it.
 */
const queueUrl = /^https:\/\/[A-Za-z0-9.-]+\/[A-Za-z0-9_./-]+$/;

/** The profile that the window has sent, in the form in which it is stored. Fails with what is wrong with it. */
export async function checkProfile(sent: unknown, services: Services): Promise<FolderSyncProfile> {
  // Anything but an object becomes an empty profile, so it fails with the message about the id and
  // not with a TypeError.
  const profile: Sent = isRecord(sent) ? sent : {};
  requireInput(isKey(profile.id), 'Profile id is required and must be a non-empty string');
  await checkFolder(profile.localPath, services);
  const s3Prefix = checkDestination(profile, services);
  const excludePatterns = checkPatterns(profile, 'exclude');
  const includePatterns = checkPatterns(profile, 'include');
  checkOptions(profile);
  // Tags are removed before the cut, so markup does not use up the 200 characters. A missing name
  // becomes empty and is not refused.
  const name = String(profile.name ?? '')
    .replace(/<[^>]*>/g, '')
    .slice(0, 200);
  // The spread must come first, or the sent values would overwrite the cleaned ones. Other fields
  // go through as they were sent.
  return {
    ...(profile as unknown as FolderSyncProfile),
    name,
    s3Prefix,
    excludePatterns,
    includePatterns,
  };
}

async function checkFolder(path: unknown, { shell }: Services): Promise<void> {
  requireInput(isKey(path), 'localPath is required and must be a non-empty string');
  requireInput(isAbsolute(path), 'localPath must be an absolute path');
  // The disk is read only once the path is known to be absolute, since a relative one would depend
  // on the working directory of the process.
  const found = await findStats(path);
  requireInput(found, 'localPath does not exist or is not accessible');
  requireInput(found.isDirectory(), 'localPath must be an existing directory');
  const reason = await forbiddenFolder(path, shell.userDataFolder);
  if (reason) throw new Error(reason);
}

/** Answers the prefix in the form in which it is stored. */
function checkDestination({ bucketName, region, s3Prefix }: Sent, { clients }: Services): string {
  requireInput(isKey(bucketName), 'bucketName is required and must be a non-empty string');
  requireInput(isKey(region), 'region is required and must be a non-empty string');
  // Compatible servers call their Regions what they like.
  const isRegion = isAwsRegionName(region) || clients.getEndpointConfig() !== null;
  // With an endpoint configured, any non-empty region passes; without one it must be an AWS name.
  requireInput(isRegion, 'region format is invalid (expected e.g. us-east-1)');
  requireInput(!bucketNameFault(bucketName), 'bucketName format is invalid');
  requireInput(isFilled(s3Prefix), 's3Prefix is required');
  const prefix = canonicalizeS3Prefix(s3Prefix);
  requireInput(prefix, "s3Prefix is invalid (contains '..', absolute path, or is empty after normalization)");
  return prefix;
}

function checkPatterns(profile: Sent, kind: 'include' | 'exclude'): string[] {
  const field = `${kind}Patterns`;
  // A missing or null list becomes an empty one, so the stored profile holds an array in either
  // case. Exactly 100 entries still pass; 101 do not.
  const patterns = profile[field] ?? [];
  requireInput(Array.isArray(patterns), `${field} must be an array`);
  requireInput(patterns.length <= 100, `${field} limited to 100 entries`);
  const areShort = patterns.every((pattern) => isText(pattern) && pattern.length <= 500);
  requireInput(areShort, `Each ${kind} pattern must be a string under 500 chars`);
  return patterns;
}

function checkOptions(profile: Sent): void {
  // Only undefined counts as left out. A field sent as null is checked like any other value.
  const check = (field: string, holds: (value: unknown) => boolean, message: string) =>
    requireInput(profile[field] === undefined || holds(profile[field]), `${field} ${message}`);
  // Number.isFinite does not convert, so the text '30000' fails, as do NaN and Infinity.
  // Number(value) merely satisfies the type checker.
  const isAtLeast = (least: number) => (value: unknown) => Number.isFinite(value) && Number(value) >= least;

  check('bandwidthLimitBps', isAtLeast(0), 'must be zero or a positive finite number');
  check('downloadBandwidthLimitBps', isAtLeast(0), 'must be zero or a positive finite number');
  check('autoPullIntervalMs', isAtLeast(30_000), 'must be at least 30000');
  for (const field of switches) check(field, (value) => typeof value === 'boolean', 'must be a boolean');
  for (const [field, allowed] of Object.entries(choices)) {
    // Builds the end of the message from the list: three choices give 'push, pull, or merge', and
    // two give 'skip or follow-internal' without a comma.
    const names = `${allowed.slice(0, -1).join(', ')}${allowed.length > 2 ? ',' : ''} or ${allowed.at(-1)}`;
    check(field, (value) => allowed.includes(value as string), `must be ${names}`);
  }
  for (const field of ['transferWindowStartHour', 'transferWindowEndHour']) {
    // Both ends count. The two hours are not compared with each other, so a start of 22 with an
    // end of 6 passes.
    const isHour = (value: unknown) => Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 23;
    check(field, isHour, 'must be an integer from 0 to 23');
  }
  const isQueue = (value: unknown) => value === '' || (isText(value) && queueUrl.test(value));
  check('remoteEventQueueUrl', isQueue, 'must be a valid HTTPS SQS queue URL');
}
