/*
 * Puts into sentences what a change will do, so that the user can weigh it beforehand. The kind of
 * change picks the sentences: a legal hold needs just its status, a retention its mode, end and
 * number of objects, and a metadata rewrite looks at the objects one by one. For a rewrite two
 * sources are combined, as locks come from the inspected objects and storage classes from the
 * listed items.
 */
import { archiveClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import type { GovernedObject } from '@corvane/bridge/bucket-settings/governance.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { isLocked } from '../object-metadata/isLocked.ts';
import { formatRetainUntil } from './formatRetainUntil.ts';
import type { GovernanceChange } from './governanceForm.ts';

/**
 * Picks the one member of the union with this kind, so each helper can take apart fields that the
 * other kinds lack.
 */
type ChangeOf<Kind> = Extract<GovernanceChange, { kind: Kind }>;

/** What a change brings with it for these objects, in sentences. `items` has them as they were listed. */
export function consequencesOf(
  change: GovernanceChange,
  objects: readonly GovernedObject[],
  items: readonly ObjectListItem[],
): string[] {
  // There is no default: with each kind returning, the compiler can point here when a new kind is
  // added to GovernanceChange.
  switch (change.kind) {
    case 'metadata':
      return ofRewrite(change, objects, items);
    case 'legal-hold':
      return [
        change.status === 'ON'
          ? 'Nobody can delete these versions before their hold is removed.'
          : 'These versions can be deleted again, unless a retention still keeps them.',
      ];
    case 'retention':
      return ofRetention(change, objects.length);
  }
}

/**
 * Compliance returns early and never mentions a bypass, since that mode has none.
 */
function ofRetention({ mode, until, bypassGovernance }: ChangeOf<'retention'>, count: number): string[] {
  const end = formatRetainUntil(until);
  if (mode === 'COMPLIANCE')
    return [
      `Nobody can delete ${count === 1 ? 'this version' : `these ${pluralizeCount(count, 'version')}`} until ${end}.`,
      'Nobody can take this lock back or shorten it, not even the root user.',
    ];
  // Said only when the bypass is asked for, because without it S3 refuses to shorten a retention.
  const shortened = 'A longer Governance retention is shortened to that, if this profile may do so.';
  return [
    `Only profiles that may bypass it can delete these versions until ${end}.`,
    ...(bypassGovernance ? [shortened] : []),
  ];
}

/** S3 changes metadata only by writing the object anew. */
function ofRewrite(
  { patch }: ChangeOf<'metadata'>,
  objects: readonly GovernedObject[],
  items: readonly ObjectListItem[],
): string[] {
  // The listed items can include objects that are not among the inspected ones, so the archived
  // ones are counted by key against this set.
  const keys = new Set(objects.map(({ key }) => key));
  const locked = objects.filter(({ legalHold, retention }) =>
    isLocked(legalHold, retention?.retainUntilDate),
  );
  const archived = items.filter(
    ({ key, storageClass }) => archiveClasses.includes(storageClass ?? '') && keys.has(key),
  );
  // Matters for replacing only: with {} as the new metadata, the sentence ends with "and none
  // takes its place".
  const isEmpty = !Object.keys(patch.userMetadata).length;
  // A sentence that does not apply is false here and is filtered out at the end. The one about
  // writing anew applies to each rewrite, so the list is never empty.
  return [
    patch.mode === 'replace' &&
      `The present custom metadata is removed${isEmpty ? ', and none takes its place' : ''}.`,
    'S3 writes each object anew for this. A bucket with versions keeps the old one too, and bills it.',
    locked.length > 0 &&
      `Locked now: ${pluralizeCount(locked.length, 'object')}. The new version has neither the legal hold nor the retention of the old one, only the bucket’s default retention if there is any.`,
    archived.length > 0 &&
      `Archived: ${pluralizeCount(archived.length, 'object')}. S3 refuses this before a restore, and puts a restored object back into the archive.`,
  ].filter((text) => text !== false);
}
