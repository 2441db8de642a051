import type { CopiedAcl } from './access-rights/copiedAcl.ts';

/** What a write keeps of the object that it replaces. It is stored, so fields keep their names. */
export interface PreserveSet {
  contentType?: string | undefined;
  metadata?: Record<string, string> | undefined;
  storageClass?: string | undefined;
  serverSideEncryption?: string | undefined;
  sseKmsKeyId?: string | undefined;
  bucketKeyEnabled?: boolean | undefined;
  cacheControl?: string | undefined;
  contentDisposition?: string | undefined;
  contentEncoding?: string | undefined;
  contentLanguage?: string | undefined;
  /** ISO text. */
  expires?: string | undefined;
  websiteRedirectLocation?: string | undefined;
  tagging?: string | undefined;
  /** The rights that others have to it. */
  acl?: CopiedAcl | undefined;
}
