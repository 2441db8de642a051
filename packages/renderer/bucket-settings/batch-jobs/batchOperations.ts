import type { BatchOperationType } from '@corvane/bridge/bucket-settings/batchJobs.ts';

/** What the operations of a job are called, in the order in which they are offered. */
export const batchOperations: Record<BatchOperationType, string> = {
  S3PutObjectTagging: 'Replace object tags',
  S3DeleteObjectTagging: 'Delete object tags',
  S3PutObjectCopy: 'Copy objects',
  S3InitiateRestoreObject: 'Restore archived objects',
  LambdaInvoke: 'Invoke Lambda',
};

/** What AWS calls an operation, in words; those that are not offered here keep their name. */
export function nameOfOperation(operation: string): string {
  return Object.hasOwn(batchOperations, operation)
    ? batchOperations[operation as BatchOperationType]
    : operation;
}
