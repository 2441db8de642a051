/*
 * Decides which IAM actions a handler's role needs. Regular expressions look for AWS calls in the
 * handler's text and yield actions, while actions typed by hand are trimmed, checked and sorted by
 * `normalizeIamActions`. Either list can then lead to the access level "read-write", as soon as it
 * holds one of `WRITE_ACTIONS`. The constant lists of S3 actions are kept apart because S3 matches
 * some against objects and others against the bucket itself.
 */
import type { AccessLevel } from '../deployParams.ts';

export const S3_READ_OBJECT_ACTIONS: readonly string[] = [
  's3:GetObject',
  's3:GetObjectTagging',
  's3:GetObjectVersion',
];
export const S3_WRITE_OBJECT_ACTIONS: readonly string[] = [
  's3:AbortMultipartUpload',
  's3:DeleteObject',
  's3:DeleteObjectVersion',
  's3:PutObject',
  's3:PutObjectTagging',
];
export const S3_BUCKET_ACTIONS: readonly string[] = ['s3:GetBucketLocation', 's3:ListBucket'];
/** What makes a handler one that writes. A role that may write gets `S3_WRITE_OBJECT_ACTIONS`. */
export const WRITE_ACTIONS: readonly string[] = [
  's3:PutObject',
  's3:DeleteObject',
  's3:PutObjectTagging',
  's3:PutObjectAcl',
  's3:RestoreObject',
];

/**
 * A "*" may stand only after the colon: "ec2:Describe*" passes, "*" alone does not.
 */
const ACTION_PATTERN = /^[a-z\d-]+:[A-Za-z\d*]+$/;

/** The actions that a user has typed, each once and sorted. Throws for what is no action, or would let a function widen its rights. */
export function normalizeIamActions(actions: readonly unknown[] = []): string[] {
  // Null and undefined become empty texts and are dropped, so blank entries do not throw.
  const texts = actions.map((action) => String(action ?? '').trim()).filter(Boolean);
  for (const action of texts) {
    if (!ACTION_PATTERN.test(action)) {
      throw new Error(`"${action}" is not a valid IAM action (expected service:Action).`);
    }
    // Lower case is enough here, since the pattern above has already turned down "IAM:PassRole".
    if (/^(iam|sts|organizations):/.test(action)) {
      throw new Error(`Refusing to grant "${action}" to a Lambda execution role.`);
    }
  }
  return [...new Set(texts)].sort();
}

/** What calls in Node.js and in Python need. */
const neededActions: readonly [calls: RegExp, ...actions: string[]][] = [
  [/\bGetObjectCommand\b|\.get_object\(|download_file/, 's3:GetObject'],
  [
    /\bPutObjectCommand\b|\bnew Upload\(|\.put_object\(|upload_file|CreateMultipartUploadCommand|create_multipart_upload/,
    's3:PutObject',
  ],
  [/\bCopyObjectCommand\b|\.copy_object\(/, 's3:GetObject', 's3:PutObject'],
  [/\bDeleteObjects?Command\b|\.delete_objects?\(/, 's3:DeleteObject'],
  [/\bPutObjectTaggingCommand\b|\.put_object_tagging\(/, 's3:PutObjectTagging'],
  [/\bPutObjectAclCommand\b|\.put_object_acl\(/, 's3:PutObjectAcl'],
  [/\bRestoreObjectCommand\b|\.restore_object\(/, 's3:RestoreObject'],
  [
    /@aws-sdk\/client-s3tables|S3TablesClient|["']s3tables["']/,
    's3tables:GetTable',
    's3tables:GetTableMetadataLocation',
    's3tables:UpdateTableMetadataLocation',
  ],
  [/\bSendMessageCommand\b|\.send_message\(/, 'sqs:SendMessage'],
  [/@aws-sdk\/client-sns|["']sns["']/, 'sns:Publish'],
  [/\b(PutItem|Put)Command\b|\.put_item\(/, 'dynamodb:PutItem'],
];

/** The actions that a handler's calls to AWS need, sorted. */
export function inferActionsFromCode(code: string): string[] {
  // The whole text is searched, comments and strings included. Several patterns can match, and two
  // may name the same action, hence the set.
  const actions = neededActions.flatMap(([calls, ...needed]) => (calls.test(code) ? needed : []));
  return [...new Set(actions)].sort();
}

export function codeWritesObjects(code: string): boolean {
  return writeObjects(inferActionsFromCode(code));
}

export function recommendedAccessLevel(code: string, extraActions: readonly string[] = []): AccessLevel {
  // Extra actions count too, so a handler without a recognizable write still gets "read-write" for
  // "s3:PutObject".
  return codeWritesObjects(code) || writeObjects(extraActions) ? 'read-write' : 'read';
}

function writeObjects(actions: readonly string[]): boolean {
  return actions.some((action) => WRITE_ACTIONS.includes(action));
}
