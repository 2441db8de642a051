/** What a statement is mostly about, by what policies call it. */
export const iamActionOptions: Readonly<Record<string, string>> = {
  's3:GetObject': 'GetObject',
  's3:PutObject': 'PutObject',
  's3:DeleteObject': 'DeleteObject',
  's3:ListBucket': 'ListBucket',
  's3:GetBucketLocation': 'GetBucketLocation',
  's3:GetObjectAcl': 'GetObjectAcl',
  's3:PutObjectAcl': 'PutObjectAcl',
  's3:AbortMultipartUpload': 'AbortMultipartUpload',
  's3:ListMultipartUploadParts': 'ListMultipartUploadParts',
  's3:GetBucketPolicy': 'GetBucketPolicy',
  's3:PutBucketPolicy': 'PutBucketPolicy',
  's3:GetBucketVersioning': 'GetBucketVersioning',
  's3:PutBucketVersioning': 'PutBucketVersioning',
  's3:*': 's3:* (All Actions)',
};
