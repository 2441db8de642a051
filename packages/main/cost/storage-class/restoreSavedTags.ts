/*
 * Writes saved tag sets back to S3 objects and sorts the outcomes into restored, failed and
 * skipped. Each key passes a chain of comparisons, from existence and version through fingerprint
 * to current tags, and the write comes last. The run's map is shared with the caller and shrinks
 * here as keys are settled, so its size afterwards is what can still be tried.
 */
import { PutObjectTaggingCommand, type S3Client } from '@aws-sdk/client-s3';
import type { RestoredTags } from '@corvane/bridge/cost/storageClass.ts';
import { changeEach } from '../../requests/changeEach.ts';
import { readTags } from '../../s3/copying/readTags.ts';
import { findObject } from '../../s3/findObject.ts';
import {
  changedFingerprintFields,
  fingerprintFromHead,
  type SavedRun,
  type SavedTags,
  sameTagSet,
} from './savedTags.ts';

const lanes = 8;

type Skipped = RestoredTags['skipped'][number];

/** Gives objects back the tags that a change has cost them, unless somebody has changed the object or its tags since. */
export async function restoreSavedTags(
  client: () => S3Client,
  { bucketName, items }: SavedRun,
  keys: string[],
): Promise<RestoredTags> {
  const skipped: Skipped[] = [];
  // A key given twice is worked on once, so two tasks do not race for the same entry.
  const targets = [...new Set(keys)].map((key) => ({ key }));
  const options = { lanes, otherwise: 'PutObjectTagging failed' };
  const { success, successCount, failed } = await changeEach(targets, options, async ({ key }) => {
    const item = items.get(key);
    if (!item) return;
    const reason = await restoreOne(client, { bucketName, key }, item);
    // Reached only when restoreOne has returned. If it throws, the entry stays and the key can be
    // tried again.
    items.delete(key);
    if (reason) skipped.push({ key, ...reason });
  });
  // Skipped keys end without an error and so count as successes: two skipped and one failed give 2
  // - 2 = 0 restored.
  return {
    success,
    restored: successCount - skipped.length,
    failed: failed.map(({ key, error, code }) => ({ key, error, code })),
    skipped,
    remaining: items.size,
  };
}

/** Answers why an object was left as it is. */
async function restoreOne(
  client: () => S3Client,
  address: { bucketName: string; key: string },
  { saved, after, versionId, fingerprint }: SavedTags,
): Promise<Omit<Skipped, 'key'> | undefined> {
  const found = await findObject(client(), address.bucketName, address.key);
  if (!found) return changed('it no longer exists');
  // Without a version ID on both sides this says nothing, and the fingerprint below has to decide.
  if (versionId && found.VersionId && versionId !== found.VersionId)
    return { reason: 'The object was replaced after the transition' };
  if (!fingerprint)
    return changed(
      "its ETag, size and last-modified time could not be recorded after the transition, so it can't be confirmed unchanged",
    );
  const fields = changedFingerprintFields(fingerprint, fingerprintFromHead(found));
  if (fields.length) return changed(`its ${fields.join(', ')} changed`);
  const current = await readTags(client(), address);
  // Tags that are already back need no write, and the key counts as restored.
  if (sameTagSet(current, saved)) return undefined;
  if (after && !sameTagSet(current, after)) return { reason: 'Its tags were changed after the transition' };
  await client().send(
    new PutObjectTaggingCommand({
      Bucket: address.bucketName,
      Key: address.key,
      // Whoever replaces the object now does not get the tags of the one before.
      ...(found.VersionId && { VersionId: found.VersionId }),
      Tagging: { TagSet: saved },
    }),
  );
  return undefined;
}

const changed = (what: string) =>
  ({ reason: `Object changed since plan: ${what}`, code: 'ObjectChangedSincePlan' }) as const;
