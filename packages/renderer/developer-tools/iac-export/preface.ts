import { joinList } from '@corvane/bridge/joinList.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { IacBucketConfig } from './bucketConfig.ts';

/** Nothing of this is read. */
const neverWritten = [
  'tags',
  'Object Lock',
  'Object Ownership',
  'ACLs',
  'server access logging',
  'website redirects',
  'inventory',
  'metrics',
  'Intelligent-Tiering',
  'transfer acceleration',
  'Requester Pays',
  'MFA delete',
  'blocked encryption types',
  'storage class analysis',
  'metadata tables',
];

/** Tells that a text lacks what could not be read; empty when all was. */
export function unreadSettingsWarning(settings: readonly string[] = []): string {
  if (settings.length === 0) return '';
  const [pronoun, phrase] = settings.length === 1 ? ['it', 'that setting'] : ['them', 'those settings'];
  return `WARNING: Corvane couldn't read ${settings.join(', ')} with the current profile, so this template leaves ${pronoun} out. Deploying it as is could change ${phrase} on the bucket. Export again with a profile that can read ${pronoun}.`;
}

/** For the formats that give a notification no name of its own. */
export const notificationIds = 'the ids of notifications';

/**
 * What a text says at its top, as comments. `leftOut` is what the bucket has, but the format cannot say, and `neverThere` what
 * the format never says.
 */
export function prefaceOf(
  { bucketName, unreadSettings }: IacBucketConfig,
  mark: '#' | '//',
  leftOut: readonly string[],
  neverThere: readonly string[] = [],
): string {
  const lines = [
    unreadSettingsWarning(unreadSettings),
    leftOut.length > 0 && `WARNING: Left out, as it cannot be written here: ${joinList(leftOut)}.`,
    `The bucket ${bucketName} exists already: import it, or give the new one another name.`,
    `Never exported, whatever the bucket has: ${joinList([...neverWritten, ...neverThere])}.`,
  ];
  return lines
    .filter((line) => typeof line === 'string' && line !== '')
    .map((line) => `${mark} ${visibleName(String(line))}`)
    .join('\n');
}
