import {
  DeleteObjectCommand,
  GetBucketVersioningCommand,
  PutBucketVersioningCommand,
} from '@aws-sdk/client-s3';
import { type VersionAddress, versionRequests } from '@corvane/bridge/bucket-settings/versions.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded, refuse } from '../../answer.ts';
import { registerHandlers } from '../../bridge.ts';
import { holdClient } from '../../connections/index.ts';
import { isKey } from '../../inputs.ts';
import { logged } from '../../loggedHandlers.ts';
import type { BucketSettingsServices } from '../services.ts';
import { listVersions } from './listVersions.ts';
import { restoreVersion } from './restoreVersion.ts';

/** Answers the window's requests for the versions of objects, and for whether a bucket keeps them. */
export function registerVersions(requests: RequestRegistry, services: BucketSettingsServices): void {
  const client = () => holdClient(services)();

  const handlers = logged<typeof versionRequests>({
    getBucketVersioning: ({ bucketName }) =>
      answerCoded('Failed to get versioning', async () => {
        const reply = await client().send(new GetBucketVersioningCommand({ Bucket: bucketName }));
        return { status: reply.Status || 'Disabled', mfaDelete: reply.MFADelete || 'Disabled' };
      }),

    async putBucketVersioning({ bucketName, status }) {
      if (status !== 'Enabled' && status !== 'Suspended') {
        const text = `Invalid versioning status: '${status}'. Must be 'Enabled' or 'Suspended'.`;
        return refuse(text, 'InvalidParameter');
      }
      return await answerCoded('Failed to set versioning', async () => {
        const VersioningConfiguration = { Status: status };
        await client().send(new PutBucketVersioningCommand({ Bucket: bucketName, VersioningConfiguration }));
        return {};
      });
    },

    listObjectVersions: (input) =>
      answerCoded('Failed to list versions', () => listVersions(client(), input)),

    async restoreObjectVersion(address) {
      if (!isComplete(address)) return incomplete;
      return await answerCoded('Failed to restore version', () =>
        restoreVersion(holdClient(services), address),
      );
    },

    async deleteObjectVersion(address) {
      if (!isComplete(address)) return incomplete;
      return await answerCoded('Failed to delete version', async () => {
        const { bucketName, key, versionId } = address;
        await client().send(new DeleteObjectCommand({ Bucket: bucketName, Key: key, VersionId: versionId }));
        return {};
      });
    },
  });
  registerHandlers(requests, versionRequests)(handlers);
}

/** Without a version, S3 would take the object as it is now for the one that is meant. */
function isComplete({ key, versionId }: VersionAddress): boolean {
  return isKey(key) && isKey(versionId);
}

const incomplete = refuse('key and versionId are required.', 'InvalidParameter');
