/** An operation of S3 that a program can show. */
interface SnippetOperation {
  /** Its id. */
  value: string;
  label: string;
}

const labels = {
  listBucketObjects: 'List Bucket Objects',
  getObject: 'Get/Download Object',
  putObject: 'Put/Upload Object',
  deleteObject: 'Delete Object',
  copyObject: 'Copy Object',
  getObjectUrl: 'Generate Presigned URL',
  createBucket: 'Create Bucket',
  deleteBucket: 'Delete Bucket',
  getBucketPolicy: 'Get Bucket Policy',
  putBucketPolicy: 'Put/Update Bucket Policy',
  deleteBucketPolicy: 'Delete Bucket Policy',
  getBucketVersioning: 'Get Bucket Versioning',
  getLifecycleConfiguration: 'Get Lifecycle Rules',
  putLifecycleConfiguration: 'Set Lifecycle Rules',
  getBucketNotifications: 'Get Event Notifications',
  getBucketReplication: 'Get Replication Config',
  s3Select: 'S3 Select Query',
};

/** All operations, in the order in which they are offered. */
export function snippetOperations(): SnippetOperation[] {
  return Object.entries(labels).map(([value, label]) => ({ value, label }));
}

/** What is offered for a whole bucket, and for one object of it. Each begins with what is chosen first. */
export const snippetScopeOperations = {
  bucket: [
    'listBucketObjects',
    'createBucket',
    'deleteBucket',
    'getBucketPolicy',
    'putBucketPolicy',
    'deleteBucketPolicy',
  ],
  object: ['getObject', 'putObject', 'deleteObject', 'copyObject', 'getObjectUrl'],
};
