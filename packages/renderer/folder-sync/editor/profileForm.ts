import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';

/** A folder of a bucket. Both are empty while none is open. */
export interface BucketPlace {
  bucket: string;
  prefix: string;
}

/** A profile as it is filled in: lists a line each, numbers as they were typed. */
export interface ProfileForm
  extends Required<
    Pick<
      FolderSyncProfile,
      | 'name'
      | 'localPath'
      | 'bucketName'
      | 's3Prefix'
      | 'region'
      | 'autoSync'
      | 'deleteRemoteOnLocalDelete'
      | 'requirePreviewOnEverySync'
      | 'symlinkPolicy'
      | 'preserveFileMetadata'
      | 'notificationsEnabled'
      | 'initialSyncMode'
      | 'autoPullEnabled'
      | 'remoteDeletePolicy'
      | 'remoteEventQueueUrl'
    >
  > {
  includePatterns: string;
  excludePatterns: string;
  /** In minutes. */
  pullInterval: string;
  /** In MiB a second; none when it is empty. */
  uploadLimit: string;
  downloadLimit: string;
  startHour: string;
  endHour: string;
}

const mebibyte = 1024 ** 2;
const minute = 60_000;
const usualInterval = 5;

/** A saved profile to be edited, or a new one that keeps its copy in the place. */
export function formOf(
  profile: FolderSyncProfile | undefined,
  place: BucketPlace,
  region: string,
): ProfileForm {
  const interval = profile?.autoPullIntervalMs;
  return {
    name: profile?.name ?? '',
    localPath: profile?.localPath ?? '',
    bucketName: profile?.bucketName ?? place.bucket,
    s3Prefix: profile?.s3Prefix ?? withoutSlashes(place.prefix),
    region: profile?.region ?? region,
    includePatterns: profile?.includePatterns?.join('\n') ?? '',
    excludePatterns: profile?.excludePatterns.join('\n') ?? '',
    autoSync: profile?.autoSync ?? true,
    deleteRemoteOnLocalDelete: profile?.deleteRemoteOnLocalDelete ?? false,
    requirePreviewOnEverySync: profile?.requirePreviewOnEverySync ?? false,
    symlinkPolicy: profile?.symlinkPolicy ?? 'skip',
    preserveFileMetadata: profile?.preserveFileMetadata ?? true,
    notificationsEnabled: profile?.notificationsEnabled ?? true,
    initialSyncMode: profile?.initialSyncMode ?? 'push',
    autoPullEnabled: profile?.autoPullEnabled ?? false,
    pullInterval: String(interval ? Math.max(1, Math.round(interval / minute)) : usualInterval),
    remoteDeletePolicy: profile?.remoteDeletePolicy ?? 'review',
    remoteEventQueueUrl: profile?.remoteEventQueueUrl ?? '',
    uploadLimit: limitText(profile?.bandwidthLimitBps),
    downloadLimit: limitText(profile?.downloadBandwidthLimitBps),
    startHour: String(profile?.transferWindowStartHour ?? 0),
    endHour: String(profile?.transferWindowEndHour ?? 0),
  };
}

/** Whether the form says all that a profile needs. */
export function isComplete(form: ProfileForm): boolean {
  const { name, localPath, bucketName, region, s3Prefix } = form;
  return [name, localPath, bucketName, region, typedPrefix(s3Prefix)].every((text) => text.trim() !== '');
}

/** The profile as it is saved. What the form does not show stays as it is in the stored one. */
export function profileOf(
  form: ProfileForm,
  initial: ProfileForm,
  stored: FolderSyncProfile | undefined,
): FolderSyncProfile {
  const { includePatterns, excludePatterns, pullInterval, startHour, endHour, ...others } = form;
  const { uploadLimit, downloadLimit, ...fields } = others;
  return {
    ...(stored ?? {
      id: crypto.randomUUID(),
      enabled: true,
      lastSyncAt: null,
      lastSyncStatus: null,
      lastSyncError: null,
      createdAt: new Date().toISOString(),
    }),
    ...fields,
    // The local folder stays as it was typed: its name may begin or end with a blank.
    name: form.name.trim(),
    bucketName: form.bucketName.trim(),
    s3Prefix: form.s3Prefix === initial.s3Prefix ? form.s3Prefix : typedPrefix(form.s3Prefix),
    region: form.region.trim(),
    includePatterns: linesOf(includePatterns),
    excludePatterns: linesOf(excludePatterns),
    autoPullIntervalMs: Math.round(Math.max(1, Number(pullInterval) || usualInterval) * minute),
    remoteEventQueueUrl: form.remoteEventQueueUrl.trim(),
    bandwidthLimitBps: bytesOf(uploadLimit, 'Bandwidth'),
    downloadBandwidthLimitBps: bytesOf(downloadLimit, 'Download'),
    transferWindowStartHour: Number(startHour),
    transferWindowEndHour: Number(endHour),
  };
}

function limitText(bytes: number | undefined): string {
  return bytes ? String(bytes / mebibyte) : '';
}

function bytesOf(limit: string, name: string): number {
  const amount = Number(limit);
  if (!Number.isFinite(amount) || amount < 0)
    throw new Error(`${name} limit must be a positive number or blank for unlimited.`);
  return Math.round(amount * mebibyte);
}

function typedPrefix(text: string): string {
  return withoutSlashes(text.trim().replaceAll('\\', '/'));
}

function withoutSlashes(text: string): string {
  return text.replace(/^\/+|\/+$/g, '');
}

function linesOf(text: string): string[] {
  return text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
}
