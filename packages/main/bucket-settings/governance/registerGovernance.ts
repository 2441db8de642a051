import { bulkGovernanceRequests } from '@corvane/bridge/bucket-settings/governance.ts';
import type { RequestRegistry } from '@corvane/shell';
import { registerHandlers } from '../../bridge.ts';
import { answerRun, changeEach } from '../../changeEach.ts';
import { codedError } from '../../codedError.ts';
import { holdClient } from '../../connections/index.ts';
import { requireConfirmation, requireInput } from '../../inputs.ts';
import { logged } from '../../loggedHandlers.ts';
import { beginRewriting, rewriteObject } from '../../objects/index.ts';
import type { BucketSettingsServices } from '../services.ts';
import { setLegalHold, setRetention } from './changeLocks.ts';
import { applyPatch, normalizeMetadataPatch } from './metadataPatch.ts';
import { previewObjects } from './previewObjects.ts';
import { parseRetainUntil } from './retainUntil.ts';
import { normalizeBulkTargets } from './targets.ts';

/** How many objects are worked on at a time. */
const lanes = 6;

/** Answers the window's requests for the metadata, legal holds and retention of many objects. */
export function registerGovernance(requests: RequestRegistry, services: BucketSettingsServices): void {
  const takeClient = () => {
    const client = holdClient(
      services,
      'Connection changed during the bulk operation. Retry with the current profile.',
    );
    client(); // With keys that have expired, no run begins.
    return client;
  };

  const handlers = logged<typeof bulkGovernanceRequests>({
    preview: answerRun(async ({ bucketName, targets }) => {
      const checked = normalizeBulkTargets(targets);
      return await previewObjects(takeClient(), bucketName, checked, lanes);
    }),

    applyMetadata: answerRun(async ({ bucketName, targets, patch, confirm }) => {
      requireConfirmation(confirm, 'Review and confirm the metadata rewrite');
      const checked = normalizeBulkTargets(targets);
      const normalized = normalizeMetadataPatch(patch);
      const [client, run] = [takeClient(), beginRewriting()];
      const outcome = await changeEach(
        checked,
        { lanes, otherwise: 'Metadata rewrite failed' },
        async (target) => {
          const { warning } = await rewriteObject(
            client,
            { bucketName, ...target },
            (found) => applyPatch(normalized, found),
            run,
          );
          if (warning) throw codedError('TagsNotKept', warning);
        },
      );
      return {
        ...outcome,
        note: 'Versioned buckets create a new object version for each metadata rewrite.',
      };
    }),

    setLegalHold: answerRun(async ({ bucketName, targets, status, confirm }) => {
      requireConfirmation(confirm, 'Review and confirm the legal-hold change');
      const isStatus = status === 'ON' || status === 'OFF';
      requireInput(isStatus, 'Legal hold status must be ON or OFF', 'ValidationError');
      const checked = normalizeBulkTargets(targets);
      const client = takeClient();
      return await changeEach(
        checked,
        { lanes, otherwise: 'Legal-hold change failed' },
        ({ key, versionId }) =>
          setLegalHold(client, { Bucket: bucketName, Key: key, VersionId: versionId }, status),
      );
    }),

    setRetention: answerRun(async ({ bucketName, targets, mode, confirm, ...choice }) => {
      requireConfirmation(confirm, 'Review and confirm the retention change');
      const isMode = mode === 'GOVERNANCE' || mode === 'COMPLIANCE';
      requireInput(isMode, 'Retention mode must be GOVERNANCE or COMPLIANCE', 'ValidationError');
      const retainUntil = parseRetainUntil(choice.retainUntilDate);
      const checked = normalizeBulkTargets(targets);
      const client = takeClient();
      return await changeEach(
        checked,
        { lanes, otherwise: 'Retention change failed' },
        ({ key, versionId }) =>
          setRetention(
            client,
            { Bucket: bucketName, Key: key, VersionId: versionId },
            { Mode: mode, RetainUntilDate: retainUntil },
            choice.bypassGovernanceRetention === true,
          ),
      );
    }),
  });
  registerHandlers(requests, bulkGovernanceRequests)(handlers);
}
