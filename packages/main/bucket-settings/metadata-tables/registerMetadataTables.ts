/*
 * Connects the requests about a bucket's S3 Metadata to the code that reads, creates and changes
 * its tables. A handler first checks the bucket name, the confirmation and its other inputs, and
 * then hands a held client to the function that talks to AWS. Reading and enabling leave their
 * failures to answerCoded. The change of the annotation table catches its own, because adviceFor
 * may put a more useful text in place of the usual one.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { metadataTableRequests } from '@corvane/bridge/bucket-settings/metadataTables.ts';
import type { RequestRegistry } from '@corvane/shell';
import { hasCode, httpStatusOf } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isKey, requireBucketName, requireConfirmation, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAwsClient } from '../heldAwsClient.ts';
import type { BucketSettingsServices } from '../services.ts';
import { annotationTable } from './annotationTable.ts';
import { metadataQueries } from './metadataQueries.ts';
import { changeAnnotationTable, createTables, hasNoTables, readMetadataStatus } from './metadataTables.ts';

/** Answers the window's requests for the tables that AWS keeps about a bucket. */
export function registerMetadataTables(requests: RequestRegistry, services: BucketSettingsServices): void {
  // Checks the name before a client is held, so a handler that starts with this goes no further
  // with a bad bucket name.
  const clientFor = (bucketName: unknown): (() => S3Client) => {
    requireBucketName(bucketName);
    return holdAwsClient(services, 'S3 Metadata tables');
  };

  const handlers = logged<typeof metadataTableRequests>({
    getS3MetadataStatus: ({ bucketName, annotationKey }) =>
      answerCoded('Failed to get S3 Metadata status', async () => {
        const client = clientFor(bucketName);
        // The key is optional. When it is undefined, isObject is false, the check below still
        // passes, and the queries are built without an object. A key of 1025 characters is refused
        // rather than ignored.
        const isObject = isKey(annotationKey) && annotationKey.length <= 1024;
        requireInput(annotationKey === undefined || isObject, 'annotationKey must be an object key');
        try {
          const status = await readMetadataStatus(client(), bucketName);
          const object = isObject ? { bucketName, key: annotationKey } : undefined;
          return { status, ...metadataQueries(status, object) };
        } catch (error) {
          // A bucket without tables is an ordinary state, so it is answered as not configured.
          // Other errors go on to answerCoded and become a failure.
          if (!hasNoTables(error)) throw error;
          return { status: { configured: false } };
        }
      }),

    enableS3Metadata: ({ bucketName, confirm, annotationTable: wanted }) =>
      answerCoded('Failed to enable S3 Metadata', () => {
        const client = clientFor(bucketName);
        requireConfirmation(confirm, 'Review and confirm the recurring metadata-table and query costs first');
        // Without a wish for annotations this stays undefined, and createTables is called without
        // a configuration for them.
        const annotations = wanted ? annotationTable(true, wanted.roleArn) : undefined;
        return createTables(client, bucketName, annotations);
      }),

    async updateS3MetadataAnnotationTable({ bucketName, confirm, enabled, roleArn }) {
      try {
        // The checks stand inside the try, so a refused input becomes an answer in the same way as
        // a refusal by AWS.
        const client = clientFor(bucketName);
        requireConfirmation(confirm, 'Review and confirm the annotation-table change first');
        requireInput(typeof enabled === 'boolean', 'Choose whether the annotation table is enabled');
        const wanted = annotationTable(enabled, roleArn);
        return { success: true, ...(await changeAnnotationTable(client, bucketName, wanted)) };
      } catch (error) {
        // The order of the spreads matters: an error text from adviceFor replaces the one from
        // failureOf, while the other fields of the failure stay. An empty object from adviceFor
        // changes nothing.
        return { ...failureOf(error, 'Failed to update the annotation table'), ...adviceFor(error) };
      }
    },
  });
  registerHandlers(requests, metadataTableRequests)(handlers);
}

/** What to do about a refused change of the table of annotations, where that is known. */
function adviceFor(error: unknown): { error?: string } {
  if (hasNoTables(error)) {
    return {
      error:
        'S3 Metadata is not enabled on this bucket. Enable live metadata (optionally with the annotation table) first.',
    };
  }
  // Either sign is enough, the code or the bare status 403. The text from AWS is kept at the end,
  // since it may say which permission was missing.
  if (hasCode(error, 'AccessDenied') || httpStatusOf(error) === 403) {
    return {
      error: `Access denied. The profile needs permission for UpdateBucketMetadataAnnotationTableConfiguration and, when a role is supplied, iam:PassRole on that role. AWS: ${messageOf(error)}`,
    };
  }
  return {};
}
