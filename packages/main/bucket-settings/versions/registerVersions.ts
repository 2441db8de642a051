/*
 * Connects the requests for versions to the functions that list, restore and delete them, and
 * reads or sets the versioning of a bucket. Every handler runs its work within answerCoded, under
 * a message of its own. Reads take a client at once, while changes are given the function that
 * holdClient returns, so that they can ask for the client again at each step.
 */
import { PutBucketVersioningCommand } from '@aws-sdk/client-s3';
import { type VersionAddress, versionRequests } from '@corvane/bridge/bucket-settings/versions.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isKey, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { describeUndoing } from '../../s3/places/mirrors.ts';
import { inTurn } from '../../s3/settings/inTurn.ts';
import { replaceSetting } from '../../s3/settings/replaceSetting.ts';
import type { BucketSettingsServices } from '../services.ts';
import { deleteVersion } from './deleteVersion.ts';
import { listVersions } from './listVersions.ts';
import { readVersioning } from './readVersioning.ts';
import { restoreVersion } from './restoreVersion.ts';

/** Answers the window's requests for the versions of objects, and for whether a bucket keeps them. */
export function registerVersions(requests: RequestRegistry, services: BucketSettingsServices): void {
  const client = () => holdClient(services)();

  const handlers = logged<typeof versionRequests>({
    getBucketVersioning: ({ bucketName }) =>
      answerCoded('Failed to get versioning', () => readVersioning(client(), bucketName)),

    putBucketVersioning: ({ bucketName, status }) =>
      answerCoded('Failed to set versioning', async () => {
        // S3 has no way back to "Disabled", so only these two can be set.
        requireInput(
          status === 'Enabled' || status === 'Suspended',
          `Invalid versioning status: '${status}'. Must be 'Enabled' or 'Suspended'.`,
        );
        const put = new PutBucketVersioningCommand({
          Bucket: bucketName,
          VersioningConfiguration: { Status: status },
        });
        const held = holdClient(services);
        // Lets replaceSetting find out whether a change has arrived though its answer was lost:
        // the status read back must equal the one sent.
        const isMade = async () => (await readVersioning(held(), bucketName)).status === status;
        // Changes to the versioning of one bucket take turns, so that the look above does not meet
        // the status of another request from here.
        await inTurn('versioning', { bucketName }, () => replaceSetting(held, put, { isMade }));
        return {};
      }),

    listObjectVersions: (input) =>
      answerCoded('Failed to list versions', () => listVersions(client(), input)),

    restoreObjectVersion: (address) =>
      answerCoded('Failed to restore version', async () => {
        // Must come before the copy, as a missing id would not name an earlier version.
        requireVersion(address);
        const { warning } = await restoreVersion(holdClient(services), address);
        const place = placeOf(services, address.bucketName, address.key);
        // Two things can be worth telling: what the copy lacks, and a mirror that would undo it.
        // Either may be absent, and if both are, the answer has no `warning` at all.
        const warnings = [warning, describeUndoing(services.work.listMirrors(), place)].filter(Boolean);
        return warnings.length > 0 ? { warning: warnings.join(' ') } : {};
      }),

    deleteObjectVersion: (version) =>
      answerCoded('Failed to delete version', async () => {
        requireVersion(version);
        await deleteVersion(holdClient(services), version);
        return {};
      }),
  });
  registerHandlers(requests, versionRequests)(handlers);
}

/** Without a version, S3 would take the object as it is now for the one that is meant. */
function requireVersion({ key, versionId }: VersionAddress): void {
  // Empty texts and missing values are both refused, before any request goes to S3.
  requireInput(isKey(key) && isKey(versionId), 'key and versionId are required.');
}
