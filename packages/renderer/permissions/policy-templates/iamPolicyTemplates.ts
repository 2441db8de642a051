/*
 * Offers ready-made IAM policies as plain data, each with a function that turns a bucket name and
 * a prefix into policy JSON. Templates that support a prefix build their statements with onObjects
 * and listing, which both pass the scope through literal first, so a wildcard or policy variable
 * throws instead of widening the grant. The remaining templates ignore the prefix and work on
 * everything, on one bucket with its objects, or on the bucket alone. All of them end in
 * policyText, and none keeps state between calls.
 */
import { bucketArn } from '../../text/s3Addresses.ts';
import { bucketAndObjects } from './bucketAndObjects.ts';
import { assertLiteralBucket, assertLiteralPrefix } from './literalScope.ts';
import { policyText } from './policyText.ts';

/**
 * The prefix is put into the policy as typed, with a * added behind it. End it with a slash to
 * mean a folder: docs also matches docs-old/a.txt, docs/ doesn't.
 */
interface Scope {
  bucketName: string;
  /** Empty for the whole bucket. */
  prefix: string;
}

/** A policy for people and roles. */
export interface IamPolicyTemplate {
  id: string;
  name: string;
  description: string;
  useCase: string;
  /** Whether it can be kept to the objects under a prefix. */
  supportsPrefix?: boolean;
  /** The policy's text. Throws with the reason when the scope does not suit it. */
  template: (scope: Scope) => string;
}

export const iamPolicyTemplates: readonly IamPolicyTemplate[] = [
  {
    id: 's3-full-access',
    name: 'S3 Full Access',
    description: 'Grants full access to all S3 operations on all buckets.',
    useCase: 'Useful for administrators who need complete S3 management capabilities.',
    // Takes no scope, so it gives the same text whatever bucket is selected and never throws over
    // a prefix.
    template: () => policyText({ Effect: 'Allow', Action: 's3:*', Resource: '*' }),
  },
  {
    id: 's3-read-only',
    name: 'S3 Read-Only Access',
    description: 'Grants read-only access to the selected bucket and optional literal prefix.',
    useCase: 'Useful for users who need to view/download objects but not modify them.',
    supportsPrefix: true,
    // Reading needs both statements: one on the objects for fetching, one on the bucket for
    // listing.
    template: (scope) =>
      policyText(onObjects(scope, 'Allow', ['s3:GetObject', 's3:GetObjectVersion']), listing(scope)),
  },
  {
    id: 's3-list-only',
    name: 'List Only',
    description:
      'Lets a user see the bucket list and browse keys in the selected bucket (optionally only under a literal prefix). Grants no object read or write.',
    useCase:
      'Useful for console-style users who need to browse what exists without downloading or changing anything.',
    supportsPrefix: true,
    template: (scope) => {
      // Built first because its Resource, the checked bucket ARN, is reused for the location
      // statement below. A bad scope therefore throws before any text is made.
      const ListBucketKeys = listing(scope);
      // s3:ListAllMyBuckets can't be limited to one bucket, hence the * as its resource. The
      // prefix narrows only the last statement; the bucket list and the bucket's location stay
      // visible with any prefix.
      return policyText(
        { Sid: 'ListAllBuckets', Effect: 'Allow', Action: 's3:ListAllMyBuckets', Resource: '*' },
        {
          Sid: 'BucketLocation',
          Effect: 'Allow',
          Action: 's3:GetBucketLocation',
          Resource: ListBucketKeys.Resource,
        },
        { Sid: 'ListBucketKeys', ...ListBucketKeys },
      );
    },
  },
  {
    id: 's3-bucket-full-access',
    name: 'Single Bucket Full Access',
    description: 'Grants full access to a specific S3 bucket.',
    useCase: 'Useful for users who need complete control over a specific bucket.',
    // s3:* holds actions on the bucket as well as on objects, so both kinds of resource are
    // needed.
    template: ({ bucketName }) =>
      policyText({ Effect: 'Allow', Action: 's3:*', Resource: bucketAndObjects(bucketName) }),
  },
  {
    id: 's3-bucket-read-write',
    name: 'Single Bucket Read/Write',
    description: 'Grants read and write access to a specific S3 bucket.',
    useCase: 'Useful for users who need to upload and download objects from a specific bucket.',
    template: ({ bucketName }) =>
      policyText({
        Effect: 'Allow',
        Action: ['s3:GetObject', 's3:PutObject', 's3:DeleteObject', 's3:ListBucket'],
        Resource: bucketAndObjects(bucketName),
      }),
  },
  {
    id: 's3-prefix-access',
    name: 'Prefix (Folder) Access',
    description: 'Grants access to a specific prefix (folder) within a bucket.',
    useCase: 'Useful for restricting access to a specific folder while keeping the rest private.',
    supportsPrefix: true,
    template: (scope) => {
      // Elsewhere an empty prefix means the whole bucket. Here it would turn a grant for one
      // folder into read, write and delete on every object, so it is refused.
      if (!scope.prefix) throw new Error('Enter the prefix to grant access to, for example docs/.');
      return policyText(
        onObjects(scope, 'Allow', ['s3:GetObject', 's3:PutObject', 's3:DeleteObject']),
        listing(scope),
      );
    },
  },
  {
    id: 's3-upload-only',
    name: 'Upload Only Access',
    description: 'Grants permission to upload objects but not read or delete them.',
    useCase: 'Useful for applications that need to upload files but should not access existing files.',
    supportsPrefix: true,
    // There is no listing statement, so the policy doesn't reveal which keys exist. s3:PutObject
    // also covers writing to a key that is already there.
    template: (scope) => policyText(onObjects(scope, 'Allow', ['s3:PutObject'])),
  },
  {
    id: 's3-delete-deny',
    name: 'Delete-Deny Access',
    description:
      'Explicitly denies deleting objects and object versions in the selected bucket or prefix. Does not grant access or deny bucket deletion.',
    useCase: 'Combine with a separately reviewed allow policy to protect objects from deletion.',
    supportsPrefix: true,
    // Both actions are needed for a versioned bucket: s3:DeleteObject covers a plain delete,
    // s3:DeleteObjectVersion the permanent removal of one version.
    template: (scope) => policyText(onObjects(scope, 'Deny', ['s3:DeleteObject', 's3:DeleteObjectVersion'])),
  },
  {
    id: 's3-bucket-management',
    name: 'Bucket Management Only',
    description: 'Grants permission to manage bucket settings but not objects.',
    useCase: 'Useful for administrators who need to configure buckets but not access objects.',
    template: ({ bucketName }) =>
      policyText({
        Effect: 'Allow',
        Action: [
          's3:GetBucketLocation',
          's3:GetBucketVersioning',
          's3:GetBucketAcl',
          's3:GetBucketPolicy',
          's3:PutBucketAcl',
          's3:PutBucketPolicy',
          's3:DeleteBucketPolicy',
          's3:ListBucket',
        ],
        Resource: bucketArn(bucketName),
      }),
  },
];

/** Allows or denies something for each object under the prefix. */
function onObjects(scope: Scope, Effect: 'Allow' | 'Deny', Action: string[]) {
  const { prefix, arn } = literal(scope);
  return { Effect, Action, Resource: `${arn}/${prefix}*` };
}

/** Allows listing the keys under the prefix. */
function listing(scope: Scope) {
  // The resource is the bucket even when there is a prefix, because s3:ListBucket doesn't match
  // object ARNs. The prefix goes into the condition instead.
  const { prefix, arn } = literal(scope);
  const Condition = { StringLike: { 's3:prefix': `${prefix}*` } };
  // Spreading an empty string adds no property, so without a prefix the statement has no Condition
  // and the whole bucket can be listed.
  return { Effect: 'Allow', Action: 's3:ListBucket', Resource: arn, ...(prefix && { Condition }) };
}

/** What would stand for more than itself in a policy is refused. */
function literal({ bucketName, prefix }: Scope) {
  // The prefix is checked before the bucket's name, so when both are bad the user sees the message
  // about the prefix. The tests rely on this order.
  return { prefix: assertLiteralPrefix(prefix), arn: bucketArn(assertLiteralBucket(bucketName)) };
}
