import type { CopyObjectCommandInput, S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import type { ObjectHead } from '../findObject.ts';
import { type AclReader, createAclReader } from './accessRights.ts';

/** An object as it was seen: only that one is rewritten. */
export interface RewriteTarget extends ObjectAddress {
  versionId?: string | undefined;
  /** With its quotes. */
  expectedETag?: string | undefined;
}

/** What a rewrite may change. What is missing stays as it is; the empty text removes a header. */
export type RewrittenHeaders = Pick<
  CopyObjectCommandInput,
  'CacheControl' | 'ContentDisposition' | 'ContentEncoding' | 'ContentLanguage' | 'ContentType' | 'Metadata'
>;

/**
 * Gives an object other metadata, which S3 only does by copying it onto itself. Everything else about it stays, and a newer
 * one that has taken its key is left alone. Answers what could not be kept, for the user.
 */
export async function rewriteObject(
  _client: () => S3Client,
  _target: RewriteTarget,
  _change: (found: ObjectHead) => RewrittenHeaders,
  _readAcl: AclReader = createAclReader(),
): Promise<{ warning?: string }> {
  throw new Error('To be written');
}
