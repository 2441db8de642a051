/*
 * Wires the bulk governance requests to the code that does the work. Each handler checks its input
 * first, then takes a client and goes through the targets a few at a time. Legal holds and
 * retention share one path, which changes a version in place and then looks whether a newer one
 * has appeared. Metadata takes another path, since it means rewriting the object. The three
 * requests that change something also need a confirmation, which the preview does not.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { bulkGovernanceRequests } from '@corvane/bridge/bucket-settings/governance.ts';
import type { InputOf } from '@corvane/bridge/declare.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { answerRun, changeEach } from '../../requests/changeEach.ts';
import { requireConfirmation, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { tellProgress } from '../../requests/tellProgress.ts';
import { beginRewriting, rewriteObject } from '../../s3/copying/rewriteObject.ts';
import { headObject } from '../../s3/findObject.ts';
import type { BucketSettingsServices } from '../services.ts';
import { setLegalHold, setRetention } from './changeLocks.ts';
import { applyPatch, normalizeMetadataPatch } from './metadataPatch.ts';
import type { LockedVersion } from './objectLocks.ts';
import { previewObjects } from './previewObjects.ts';
import { parseRetainUntil } from './retainUntil.ts';
import { normalizeBulkTargets } from './targets.ts';

/** How many objects are worked on at a time. */
const lanes = 6;

/** Answers the window's requests for the metadata, legal holds and retention of many objects. */
export function registerGovernance(requests: RequestRegistry, services: BucketSettingsServices): void {
  // Hands back the function and not the client it gives, so that the work on each object asks for
  // the client anew instead of keeping the one from the start.
  const takeClient = () => {
    const client = holdClient(
      services,
      'Connection changed during the bulk operation. Retry with the current profile.',
    );
    client(); // With keys that have expired, no run begins.
    return client;
  };
  /** For what belongs to one version of an object, and is changed without writing the object. */
  const changeVersions = (
    { bucketName, targets }: InputOf<typeof bulkGovernanceRequests.preview>,
    { otherwise, onProgress }: { otherwise: string; onProgress: (done: number) => void },
    change: (client: () => S3Client, version: LockedVersion) => Promise<unknown>,
  ) => {
    const checked = normalizeBulkTargets(targets);
    const client = takeClient();
    return changeEach(checked, { lanes, otherwise, onProgress }, async ({ key, versionId, expectedETag }) => {
      // This has to be finished before the look below: if it throws, the error is the outcome for
      // this object and no newer version is looked for. Without a versionId, S3 applies the change
      // to the current version.
      await change(client, { Bucket: bucketName, Key: key, VersionId: versionId });
      // Only who has seen the object means the one that is there, and not just this version.
      if (!versionId || !expectedETag) return;
      // Whatever comes of this look, the change was made.
      const now = await Promise.try(() => headObject(client(), bucketName, key)).catch(() => undefined);
      // If v1 was changed and v2 is now current, the object is reported with this error although
      // the lock on v1 stands. A look that failed leaves now undefined and reports nothing.
      if (now?.VersionId && now.VersionId !== versionId)
        throw codedError(
          'NewerVersion',
          'This was done to the version that you saw. Somebody has written a newer one since, which is as it was.',
        );
    });
  };

  const handlers = logged<typeof bulkGovernanceRequests>({
    preview: answerRun(async ({ bucketName, targets }) => {
      const checked = normalizeBulkTargets(targets);
      return await previewObjects(takeClient(), bucketName, checked, lanes);
    }),

    applyMetadata: answerRun(async ({ bucketName, targets, patch, confirm, runId }, event) => {
      requireConfirmation(confirm, 'Review and confirm the metadata rewrite');
      const checked = normalizeBulkTargets(targets);
      // Done once, ahead of the client and the run, so a patch that is refused stops the request
      // before an object is rewritten.
      const normalized = normalizeMetadataPatch(patch);
      // One run is begun for the request and passed to the rewrite of each target.
      const [client, run] = [takeClient(), beginRewriting()];
      const outcome = await changeEach(
        checked,
        { lanes, otherwise: 'Metadata rewrite failed', onProgress: tellProgress(event, runId) },
        async (target) => {
          // The patch is laid over the head that the rewrite itself found, not over the metadata
          // sent with the preview, so a merge doesn't depend on what the window still shows.
          const { warning } = await rewriteObject(
            client,
            { bucketName, ...target },
            (found) => applyPatch(normalized, found),
            run,
          );
          // By now the rewrite has returned, so this error doesn't mean that the object is
          // unchanged. Throwing is how the warning gets into the outcome for this one object.
          if (warning) throw codedError('TagsNotKept', warning);
        },
      );
      return {
        ...outcome,
        note: 'Versioned buckets create a new object version for each metadata rewrite.',
      };
    }),

    setLegalHold: answerRun(async ({ status, confirm, runId, ...objects }, event) => {
      requireConfirmation(confirm, 'Review and confirm the legal-hold change');
      // The match is exact, so 'on' is refused.
      const isStatus = status === 'ON' || status === 'OFF';
      requireInput(isStatus, 'Legal hold status must be ON or OFF', 'ValidationError');
      const told = { otherwise: 'Legal-hold change failed', onProgress: tellProgress(event, runId) };
      return await changeVersions(objects, told, (client, version) => setLegalHold(client, version, status));
    }),

    setRetention: answerRun(
      async ({ mode, confirm, retainUntilDate, bypassGovernanceRetention, runId, ...objects }, event) => {
        requireConfirmation(confirm, 'Review and confirm the retention change');
        const isMode = mode === 'GOVERNANCE' || mode === 'COMPLIANCE';
        requireInput(isMode, 'Retention mode must be GOVERNANCE or COMPLIANCE', 'ValidationError');
        // Parsed once, so that all targets of the request get the same date.
        const retention = { mode, until: parseRetainUntil(retainUntilDate) };
        const told = { otherwise: 'Retention change failed', onProgress: tellProgress(event, runId) };
        // Only a real true asks for the bypass. A missing value, 1 or the text 'true' counts as
        // false.
        return await changeVersions(objects, told, (client, version) =>
          setRetention(client, version, retention, bypassGovernanceRetention === true),
        );
      },
    ),
  });
  registerHandlers(requests, bulkGovernanceRequests)(handlers);
}
