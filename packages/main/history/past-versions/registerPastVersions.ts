/*
 * Connects three requests of the window with the functions that preview a version, restore it, or
 * read its text for a comparison. Each handler checks the address with `requireVersion` before it
 * takes a client of the signed-in connection, so a malformed request reaches no S3 call. Failures
 * are turned into answers that carry a message for the request at hand.
 */
import { pastVersionRequests } from '@corvane/bridge/history/pastVersions.ts';
import type { RequestRegistry } from '@corvane/shell';
import { restoreVersion } from '../../bucket-settings/index.ts';
import type { SignedIn } from '../../connections/index.ts';
import { previewObject } from '../../objects/index.ts';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdHistoryClient } from '../holdHistoryClient.ts';
import { requireVersioning } from '../snapshot/requireVersioning.ts';
import { readVersionText } from './readVersionText.ts';
import { requireVersion } from './requireVersion.ts';

/** Answers the window's requests for single past versions of an object. */
export function registerPastVersions(requests: RequestRegistry, services: SignedIn): void {
  const handlers = logged<typeof pastVersionRequests>({
    timeTravelPreviewAtVersion: async ({ bucketName, key, versionId }) => {
      try {
        requireVersion({ bucketName, key, versionId });
        // Without `await`, a rejected preview would leave this function past the `catch` and reach
        // the window without the failure answer.
        return await previewObject(holdHistoryClient(services), { bucketName, key, versionId });
      } catch (error) {
        return failureOf(error, 'Failed to preview version');
      }
    },

    timeTravelRestoreSingleObject: (address) =>
      answerCoded('Failed to restore object', async () => {
        requireVersion(address);
        const client = holdHistoryClient(services);
        // This has to pass before the restore: if the bucket's versioning does not meet the
        // requirement, the error ends the request with nothing written.
        await requireVersioning(client(), address.bucketName);
        return await restoreVersion(client, address);
      }),

    versionDiffGetVersionText: (address) =>
      answerCoded("Couldn't read the version.", async () => {
        requireVersion(address);
        return { text: await readVersionText(holdHistoryClient(services), address) };
      }),
  });
  registerHandlers(requests, pastVersionRequests)(handlers);
}
