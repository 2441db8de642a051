import {
  type BatchJobConfig,
  type BatchOperation,
  type BatchOperationType,
  CSV_MANIFEST_FORMAT,
  INVENTORY_MANIFEST_FORMAT,
} from '@corvane/bridge/bucket-settings/batchJobs.ts';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { bucketArn } from '../../../text/s3Addresses.ts';

/** What the user fills in for a job, as it was typed. */
export interface BatchJobDraft {
  operation: BatchOperationType;
  priority: string;
  roleArn: string;
  manifestArn: string;
  eTag: string;
  reportArn: string;
  description: string;
  /** One to a line, as in "key=value". */
  tags: string;
  copyTarget: string;
  functionArn: string;
  restoreDays: string;
  restoreTier: 'BULK' | 'STANDARD';
}

export function newBatchJobDraft(bucketName: string): BatchJobDraft {
  const bucket = bucketArn(bucketName);
  return {
    operation: 'S3PutObjectTagging',
    priority: '10',
    roleArn: '',
    manifestArn: `${bucket}/manifest.csv`,
    eTag: '',
    reportArn: bucket,
    description: '',
    tags: 'batch=true',
    copyTarget: '',
    functionArn: '',
    restoreDays: '7',
    restoreTier: 'STANDARD',
  };
}

/** The job that was filled in. It always waits to be confirmed. */
export function toBatchJobConfig(draft: BatchJobDraft): BatchJobConfig {
  const isInventory = draft.manifestArn.endsWith('manifest.json');
  return {
    roleArn: draft.roleArn,
    description: draft.description,
    priority: Number(draft.priority),
    confirmationRequired: true,
    manifest: {
      spec: isInventory
        ? { format: INVENTORY_MANIFEST_FORMAT }
        : { format: CSV_MANIFEST_FORMAT, fields: ['Bucket', 'Key'] },
      location: { objectArn: draft.manifestArn, eTag: draft.eTag },
    },
    operation: toOperation(draft),
    report: {
      bucket: draft.reportArn,
      // AWS puts a slash behind it.
      prefix: 'batch-reports',
      format: 'Report_CSV_20180820',
      enabled: true,
      reportScope: 'AllTasks',
    },
  };
}

function toOperation(draft: BatchJobDraft): BatchOperation {
  const type = draft.operation;
  switch (type) {
    case 'S3PutObjectTagging':
      return { type, tagSet: parseTags(draft.tags) };
    case 'S3DeleteObjectTagging':
      return { type };
    case 'S3PutObjectCopy':
      return { type, targetResource: draft.copyTarget, metadataDirective: 'COPY' };
    case 'S3InitiateRestoreObject':
      return { type, expirationInDays: Number(draft.restoreDays), glacierJobTier: draft.restoreTier };
    case 'LambdaInvoke':
      return { type, functionArn: draft.functionArn };
  }
}

/** Reads tags that stand on lines of their own, or behind commas. What follows the first "=" is the value. */
export function parseTags(text: string): Tag[] {
  return text
    .split(/[\n,]/)
    .map((piece) => piece.trim())
    .filter(Boolean)
    .map((piece) => {
      const [key = '', ...value] = piece.split('=');
      return { key, value: value.join('=') };
    });
}
