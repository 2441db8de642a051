/*
 * Registers the handlers that scan, list and abort unfinished multipart uploads and that set a
 * lifecycle rule to abort them. The handlers take their S3 client from holdClient, and failures
 * become answers through answerCoded or, for many uploads, answerRun. Before an abort, the uploads
 * that the program itself needs are looked up and handed to abortUpload, unless the caller forces
 * it. A bulk abort turns its list of failures back into one result for each target.
 */
import type { FailedObject } from '@corvane/bridge/bucket-settings/bulk.ts';
import {
  type AbortedMany,
  type AbortResult,
  multipartWasteRequests,
  type UploadTarget,
} from '@corvane/bridge/cost/multipartWaste.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { answerRun, changeEach } from '../../requests/changeEach.ts';
import { requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { tellProgress } from '../../requests/tellProgress.ts';
import { abortUpload } from '../../s3/half-uploads/abortUpload.ts';
import { findOwnedUploads, type OwnedUploads, ownedUploadKey } from '../../s3/half-uploads/ownedUploads.ts';
import type { CostServices } from '../services.ts';
import { applyAutoAbortRule } from './autoAbortRule.ts';
import { listParkedParts } from './parkedParts.ts';
import { scanUploads } from './scanUploads.ts';
import { explained } from './uploadFailure.ts';

/** Answers the window's requests for uploads that were begun and never finished: what they cost, and their end. */
export function registerHalfUploads(requests: RequestRegistry, services: CostServices): void {
  const { clients, work } = services;
  // The flag arrives as unknown, so only a literal true lifts the protection; 1 or 'true' still
  // leads to the lookup. If the lookup fails, the handler fails before it aborts anything.
  const findProtected = async (bucketName: string, forceOwned: unknown): Promise<OwnedUploads> =>
    forceOwned === true ? new Map() : await findOwnedUploads(work, bucketName);

  const handlers = logged<typeof multipartWasteRequests>({
    multipartScanBucket: ({ bucketName, includePartSizes, prefix }) =>
      answerCoded('Scan failed', () =>
        explained('list', async () =>
          scanUploads({
            client: holdClient(services),
            bucketName,
            prefix,
            region: await clients.findRegionOf(bucketName),
            readsSizes: includePartSizes !== false,
            // Handed over as a function, because scanUploads has to run it after its listing and
            // not before.
            findOwned: () => findOwnedUploads(work, bucketName),
          }),
        ),
      ),

    multipartListParts: (upload) =>
      answerCoded('Failed to list parts', async () => {
        const { parts, truncated } = await listParkedParts(holdClient(services), upload);
        // Fields that S3 left out become 0 or empty text, and the date becomes ISO text; without a
        // date, lastModified stays undefined.
        return {
          parts: parts.map(({ PartNumber = 0, Size = 0, ETag = '', LastModified }) => ({
            partNumber: PartNumber,
            size: Size,
            eTag: ETag,
            lastModified: LastModified?.toISOString(),
          })),
          truncated,
        };
      }),

    // Taking forceOwned out here keeps it from reaching abortUpload as if it were a field of the
    // upload.
    multipartAbortOne: ({ forceOwned, ...upload }) =>
      answerCoded('Abort failed', () =>
        explained('abort', async () => {
          const client = holdClient(services);
          await abortUpload(client, upload, await findProtected(upload.bucketName, forceOwned));
          return {};
        }),
      ),

    async multipartAbortMany({ bucketName, targets, forceOwned, runId }, event) {
      const run = answerRun(async (): Promise<AbortedMany> => {
        // The targets come from the window, so they are checked before their length is read or the
        // run begins.
        requireInput(Array.isArray(targets), 'targets must be an array');
        const client = holdClient(services);
        // One lookup serves the whole run; it is not repeated for each target.
        const owned = await findProtected(bucketName, forceOwned);
        const progress = { lanes: 8, otherwise: 'Abort failed', onProgress: tellProgress(event, runId) };
        // Each target is explained on its own, so one failure does not hide the others, and the
        // code on its error is what isSkipped and resultsOf go by afterwards.
        const { failed, successCount } = await changeEach(targets, progress, (target) =>
          explained('abort', () => abortUpload(client, { bucketName, ...target }, owned)),
        );
        const isSkipped = ({ code }: { code: string }) => code === 'OwnedUpload';
        const skippedOwnedCount = failed.filter(isSkipped).length;
        // One abort is enough for success, and so is a run where every target was skipped. Of
        // three targets, one aborted and two failed is a success, as are three skipped; two
        // skipped and one failed is not. An empty list is no success either.
        return {
          success: successCount > 0 || (skippedOwnedCount > 0 && skippedOwnedCount === targets.length),
          successCount,
          failedCount: failed.length - skippedOwnedCount,
          skippedOwnedCount,
          results: resultsOf(targets, failed),
        };
      });
      return await run();
    },

    multipartApplyAutoAbortLifecycle: ({ bucketName, days = 7 }) =>
      answerCoded('Failed to apply lifecycle rule', () =>
        explained('lifecycle', async () => {
          // The default of 7 stands in only for undefined. Null, 0 and 1.5 are refused here,
          // before any request is sent.
          requireInput(
            Number.isInteger(days) && days >= 1,
            'DaysAfterInitiation must be a positive integer (≥1).',
            'InvalidArgument',
          );
          return await applyAutoAbortRule({ client: holdClient(services), bucketName }, days);
        }),
      ),
  });
  registerHandlers(requests, multipartWasteRequests)(handlers);
}

/** What became of each: those that the program needs come first. */
function resultsOf(
  targets: readonly UploadTarget[],
  failed: readonly (UploadTarget & FailedObject)[],
): AbortResult[] {
  // Failures are found by key and upload id together, since one key can have several unfinished
  // uploads at once. A target that is listed twice gets the same result both times.
  const failures = new Map(failed.map((failure) => [ownedUploadKey(failure), failure]));
  const results = targets.map(({ key, uploadId }): AbortResult => {
    const failure = failures.get(ownedUploadKey({ key, uploadId }));
    if (!failure) return { key, uploadId, success: true };
    return failure.code === 'OwnedUpload'
      ? { key, uploadId, success: false, skippedOwned: true, error: 'Skipped: in progress in Corvane.' }
      : { key, uploadId, success: false, error: failure.error };
  });
  // Two passes keep the order of the targets within each group: of a, b and c with only c skipped,
  // the answer is c, a, b.
  return [
    ...results.filter(({ skippedOwned }) => skippedOwned),
    ...results.filter(({ skippedOwned }) => !skippedOwned),
  ];
}
